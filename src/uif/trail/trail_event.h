// One action of the user, as a trail holds it:
//
//     # select "files" "names"
//       "a.txt" "First file"
//
// an operation, a window and a component, and data in a line for each piece.
#pragma once
#include <string>
#include <vector>

namespace trail_operation {
enum : int {
    focus,
    pick,
    cr,
    select,
    modify,
    option,
    on,
    off,
    notify,
    edit,
    input,
    ext,
    shortcut, // has the keys in place of the window, and no component
    navigate,
    scroll,
    begin_edit,
    count,
};
}
const char *uif_trl_operation_name(int operation);
int find_trail_operation(std::string_view word); // also takes the beginning of a name; -1 for none

struct uif_trl_event {
    std::string device, component;
    int operation = 0;
    std::vector<std::wstring> data; // as it stands between the blanks that each line has around it
    int reason = 0;                 // only trails of the first version say it
};

// The names of scroll_reason in trails; null or 0 for others.
const char *scroll_step_name(int reason);
int find_scroll_step(std::wstring_view name);
