// Iconifying the base window takes all windows and menus off the screen; others are iconified one by one.
#include "graphics/toolkit/windows/iconify.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "files/system/shell_commands.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit/windows/current.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/tools.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr int trace_iconify = -22; // a run mode

std::vector<int> singly_iconified, iconified_windows, iconified_menus; // ids of windows, slots of menus
int window_to_restore = -1;
int global_iconify = 1;

bool contains(const std::vector<int> &ids, int id) {
    return std::ranges::find(ids, id) != ids.end();
}

void trace(const char *message) {
    if (get_run_mode() == trace_iconify) kov_printf("%s\n", message);
}

void unmap_menu(int slot) {
    if (graph_window *const window = get_current_window_address()) window->functions.unmap_window(nullptr, slot);
}

void iconify_all() {
    window_to_restore = get_window_id(get_current_window_ptr());
    iconified_windows.clear();
    iconified_menus.clear();
    for (graph_window *window = get_first_window(); window; window = window->next) {
        if (contains(singly_iconified, window->id)) continue;
        iconified_windows.push_back(window->id);
        window->functions.unmap_window(window, -1);
    }
    for (int menu = 0; menu < number_of_menus(); menu++) {
        const int slot = find_active_of_menu_num(menu);
        if (slot < 0 || kovmenu_is_plchldr(menu)) continue;
        iconified_menus.push_back(slot);
        unmap_menu(slot);
    }
    bound::toolkit_dialog_iconify_func(1);
}

} // namespace

int iconify_kov(window_ref *window) {
    if (window && txttool_closed(window)) return 0;
    if (!window || window == get_base_window_ptr() || is_base_window_ptr(window))
        iconify_all();
    else
        singly_iconified.push_back(get_window_id(window));
    return 1;
}

int uniconify_kov(int id) {
    trace("uniconify_kov: start");
    if (singly_iconified.empty() && iconified_windows.empty() && iconified_menus.empty()) return 0;
    if (is_window_id_valid(id) && contains(singly_iconified, id)) {
        trace("Other window: only uniconify specific window.");
        std::erase(singly_iconified, id);
        return 1;
    }
    trace("base_window: uniconifying all windows");
    const std::vector<int> windows = std::exchange(iconified_windows, {}), menus = std::exchange(iconified_menus, {});
    for (const int mapped : windows) {
        if (!is_window_id_valid(mapped)) continue;
        graph_window *const window = get_window_address(mapped);
        if (txttool_closed(window)) continue;
        window->functions.map_window(window, 0);
        if (mapped == get_message_window()) pop_window(get_base_window_address(), 0);
    }
    window_ref *raised = is_window_id_valid(window_to_restore) ? get_window_address(window_to_restore) : nullptr;
    if (!raised) trace("uniconify_kov: NULL popped_window");
    if (!raised) raised = get_current_window_address();
    if (raised && id != -1 && get_window_id(raised) != get_message_window()) pop_window(raised, 0);
    if (graph_window *const drawing = drawing_window(raised))
        for (const int slot : menus)
            drawing->functions.map_window(nullptr, slot);
    return bound::toolkit_dialog_iconify_func(0);
}

int kov_iconify_kovr() {
    return iconify_kov(get_base_window_ptr());
}
int kov_uniconify_kovr() {
    return uniconify_kov(-1);
}

int dcl_com_iconify(const char *command) {
    iconify_kov(nullptr);
    const int result = dcl_com(command);
    uniconify_kov(-1);
    return result;
}

int set_global_iconify_kov(int value) {
    return global_iconify = value;
}
int get_global_iconify_kov() {
    return global_iconify;
}

void forget_iconified(const graph_window *window) {
    std::erase(singly_iconified, window->id);
    std::erase(iconified_windows, window->id);
    if (window_to_restore == window->id) window_to_restore = -1;
}
