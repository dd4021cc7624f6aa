// Stands in for the parts of the X11 back end that nobody brings yet.
#include "graphics/backends/x11/devices.h"
#include "graphics/backends/x11/input_method.h"
#include "graphics/backends/x11/menus.h"

static menu_constants sizes{3, 0.5, 0.1, 0.1, 0.5};

[[gnu::weak]] menu_constants x11_menu_constants() {
    return sizes;
}
[[gnu::weak]] void x11_set_default_menu_cons(const menu_constants &constants) {
    sizes = constants;
}
[[gnu::weak]] void x11_set_win_cons(int, int) {}
[[gnu::weak]] void x_check_extensions_supported(Display *) {}
[[gnu::weak]] void x_find_input_devices(Display *) {}
[[gnu::weak]] void x_open_input_devices(Display *) {}
[[gnu::weak]] int x11_kanji_bind() {
    return 0;
}
