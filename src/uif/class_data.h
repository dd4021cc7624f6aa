// What component classes keep of each component (its class_data) as far as the core and the widget layer read it, and
// the records that go along with their attributes. A class makes its record when the component gets its widget, and
// frees it with the widget.
#pragma once
#include "uif/xp_types.h"

#include <compare>
#include <string>
#include <vector>

// The record of a component whose class keeps a T; null while it has no widget.
template <class T> T *class_data_of(const uif_component *component) {
    return component ? static_cast<T *>(component->class_data) : nullptr;
}

namespace orientation {
enum : int { vertical = 1, horizontal = 2 };
}

// Of labels, and of the columns of tables and their headers.
namespace justification {
enum : int { left = 101, center = 102, right = 103 };
}

struct GaugeData {
    int position = 0; // to 100
    int rows = 1, columns = 1;
    int orientation = orientation::horizontal;
};

namespace scroll_reason {
enum : int {
    increment = 1,
    decrement = 2,
    page_increment = 3,
    page_decrement = 4,
    to_top = 5,
    to_bottom = 6,
    drag = 7,
    value_changed = 8,
};
}

// Also the call data of a scroll bar's reason::activate.
struct ScrollbarData {
    int value = 0;
    int reason = 0; // a scroll_reason while the callbacks run
    int minimum = 0, maximum = 99;
    int increment = 1, page_increment = 10;
};

// Each button of a tool bar may press an entry of the menu bar: then it shows whether the entry is on.
struct uif_old_command;
struct toolbar_button {
    uif_component *button;
    Pixel off_color, on_color;
    uif_old_command *command; // names the entry; null for none
};

struct ToolbarData {
    std::vector<toolbar_button> buttons;
    int side = attribute::attach_top_to_form; // or attach_bottom_to_form, attach_left_to_form, attach_right_to_form
    bool bound = false;                       // have the buttons been linked with their entries
    bool shown = false;
};

struct PopupData {
    int reuse = 1; // a blocking popup is hidden when it is closed, and shown again when it is asked for
};

namespace panel_type {
enum : int { unset = 0, integer = 1, real = 2, string = 3 };
}

// Of InputPanel, Prompt and DisplayPanel.
struct PanelData {
    int data_type = panel_type::string;
    std::string output_format; // empty for "%d" and "%lf"
    std::wstring shown_text;   // how the value that was last set is shown
    double double_value = 0;   // the value that was last set
    int int_value = 0;
};

namespace selection_policy {
enum : int { single = 0, extended = 1, browse = 4 };
}

// Items of a list, with their positions from 0: the value of attribute::value and the call data of a list's reasons.
// To select something, names or positions are enough. Then both arrays of count elements are filled in where they are
// there, names with the list's own texts.
struct list_selection {
    int count;
    wchar_t **names;
    int *positions;
};

struct xp_list;

struct ListData {
    uif_component *component;
    struct xp_list *xp_list = nullptr; // belongs to the widget layer
    bool managed = false;
    std::vector<std::wstring> items;               // what the application works with
    std::vector<std::wstring> labels;              // what the user sees, as many
    int label_position = attribute::label_to_left; // or label_above, label_to_right, label_below, no_label
    std::wstring label;
    int visible_items = 8;
    int columns = 0; // 0 for the width of the items
    int selection_policy = selection_policy::extended;
    XmFontList user_font = nullptr; // null for the widget's own
    XmFontList label_font = nullptr;
};

// What an option menu offers; the option cells of tables use it as well.
struct OptionButtonData {
    int visible_items = 8;
    int columns = 0;                  // 0 for the width of the options
    int selection = -1;               // -1 for none
    int highlighted = -1;             // the row that the keyboard moves while the list is open
    std::vector<std::wstring> names;  // what the application works with
    std::vector<std::wstring> labels; // what the user sees, as many
    std::vector<wchar_t> keys;        // the character that finds each option, in lower case; 0 for none
};

// An option that was picked: the call data of reason::option_pick, and what attribute::value sets. The name is the text
// of the option itself; setting fills in the index, or for old trails the name.
struct option_choice {
    int index;
    wchar_t *name;
};

// The record behind attribute::item_at and attribute::option_label: which item is asked for, and the answer.
struct item_query {
    int selector; // 0
    int index;
    wchar_t *result; // null where there is none
};

// The record behind attribute::cell_line: a line of a text, which is valid until the next inquiry.
struct line_query {
    int found;
    int line; // from 0
    wchar_t *text;
};

// Pairs of ints in growable arrays: changed lines and selections {0, number}, columns with a width or a flag.
struct number_pair {
    int first, second;
    bool operator==(const number_pair &) const = default;
};

// A cell of a table, in attributes and call data as well. Rows and columns count from 0. Column -1 stands for the whole
// row, row -1 for the whole column, or for no cell.
struct cell_place {
    int row = -1, column = -1;
    auto operator<=>(const cell_place &) const = default;
};
using table_cells = std::vector<cell_place>; // the call data of a table's reason::select and activate
