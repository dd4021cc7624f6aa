// Picks and choices for applications.
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/toolkit.h"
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
