// Stands in for whoever brings the calls of graphics/menus.h.
#include "graphics/menus.h"

[[gnu::weak]] int kovmenu_is_plchldr(int) {
    return 0;
}
[[gnu::weak]] int pop_menu_immediate() {
    return -1;
}
