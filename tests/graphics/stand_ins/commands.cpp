// Stands in for whoever brings the calls of graphics/commands.h.
#include "graphics/commands.h"

[[gnu::weak]] int process_mouse_pick(const double *, int) {
    return 0;
}
[[gnu::weak]] int kovmenu_select_inquire_files(const file_question &, file_name **files) {
    *files = nullptr;
    return 0;
}
