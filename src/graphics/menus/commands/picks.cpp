// Picks and choices for applications.
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/records.h"
#include "graphics/window_calls.h"

namespace {

class windows_stay_put {
public:
    windows_stay_put() : before(set_auto_window_pop(0)) {}
    ~windows_stay_put() { set_auto_window_pop(before); }
    windows_stay_put(const windows_stay_put &) = delete;

private:
    int before;
};

} // namespace

int kovmenu_get_pick(double *point, int *button, int mask) {
    double x, y;
    int event;
    const int is_pick = kovmenu_select_pick(&x, &y, &event, mask);
    if (point) point[0] = x, point[1] = y, point[2] = 0;
    if (button) *button = event;
    return is_pick;
}

int kovmenu_pick_with_pop_ctrl(double *point, int *button, int mask, int raising_buttons) {
    const windows_stay_put during_pick;
    int event;
    const int is_pick = kovmenu_get_pick(point, &event, mask);
    if (button) *button = event;
    if (event & raising_buttons) pop_window(get_current_window_ptr(), 0);
    return is_pick;
}

int kovmenu_set_int(std::intptr_t target, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                    std::intptr_t) {
    *reinterpret_cast<int *>(target) = static_cast<int>(value);
    return 1;
}

int kovmenu_set_int_n_exit_up(std::intptr_t target, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                              std::intptr_t) {
    kovmenu_set_int(target, value, 0, 0, 0, 0);
    return kovmenu_exit_action_up2(0, value, 0, 0, 0, 0);
}

int get_pick_from_user(const char *menu, const wchar_t *const *keys, const wchar_t *const *helps, const wchar_t *title,
                       const wchar_t *const *labels) {
    const int number = kovmenu_create_from_strings(menu, keys, helps ? helps : keys, labels, title);
    if (number < 0) return -1;
    const std::wstring name = key_text_of_menu(number);
    kovmenu_on_button_ws(name.c_str(), name.c_str(), kovmenu_exit_action_up2, 0, -1);
    for (int i = 0; i < items_count_of_menu(number); i++)
        kovmenu_on_button_ws(name.c_str(), key_text_of_menu_item(number, i), kovmenu_exit_action_up2, 0, i);
    if (kovmenu_make(0, menu) < 0) return -1;
    const int picked = kovmenu_action(menu);
    return picked == no_exit_value ? -1 : picked;
}
