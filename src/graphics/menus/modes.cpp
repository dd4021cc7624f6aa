/*
 * Switches menus between running commands and holding a choice, and moves that choice. A toggle
 * menu gets a single row, and the item scrolled into it is its state: shown_item reads it from
 * there, and set_menu_toggle_item changes it by scrolling. The calls that take names look up the
 * menu and end in that function. Stepping also goes through the trail, so that a replay reaches
 * the same item.
 */
#include "graphics/menus/modes.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/display.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/making.h"
#include "graphics/trail.h"

namespace {

int shown_item(int menu) {
    return menu_is_toggle_menu(menu) ? menu_item_of_visible_index(menu, first_regular_item_in(menu)) : -1;
}

// The next item that can be picked. The one that is shown ends the search, so that there always is one.
int item_behind(int menu, int item, int shown) {
    // The remainder wraps the search round: of four items with 1 shown and 2 and 3 greyed, it
    // tries 2 and 3 and ends at 0. If 0 is greyed too, it comes back to 1.
    const int count = items_count_of_menu(menu);
    do
        item = (item + 1) % count;
    while (item != shown && !accessible_of_menu_item(menu, item));
    return item;
}

} // namespace

int kovmenu_set_mode(const char *menu, int mode) {
    return menu ? kovmenu_set_mode_ws(to_wide(menu).c_str(), mode, 0) : 0;
}

int kovmenu_set_mode_ws(const wchar_t *menu, int mode, int force) {
    const int number = find_menu_(menu);
    if (number < 0 || mode < normal_menu || mode > stepping_toggle_menu) return 0;
    if (!force && is_menu_open(number)) {
        if (!user_run_mode()) kov_printf("kovmenu_set_mode : attempt to change mode while menu is active\n");
        return 0;
    }
    // In a data menu items 0, 1 and 2 get the sets -1, -2 and -3. Each is alone in its set, so
    // picking one switches off no other. Toggle modes leave the sets as they are.
    if (mode == normal_menu || mode == data_menu)
        for (int i = 0; i < items_count_of_menu(number); i++)
            set_set_of_menu_item(number, i, mode == data_menu ? -(i + 1) : 0);
    set_screen_menu_items_number(number, mode >= first_toggle_menu ? 1 : -1);
    set_mode_of_menu(number, mode);
    return 1;
}

// The answer repeats the argument, so it doesn't tell whether the mode was set.
int kovmenu_set_data_mode(const char *menu, int checked) {
    if (kovmenu_set_mode(menu, data_menu)) kovmenu_set_highlight_type(menu, checked != 0);
    return checked != 0;
}

int kovmenu_set_toggle_mode(const char *menu, int stepping) {
    return kovmenu_set_mode(menu, stepping ? stepping_toggle_menu : first_toggle_menu);
}

int kovmenu_reset_mode(const char *menu, int mode) {
    const int number = find_menu_named(menu);
    if (number < 0) return 0;
    // To or from a toggle mode the number of rows would change, so an open menu refuses that.
    if (is_menu_open(number) && (mode > data_menu || mode_of_menu(number) > data_menu)) return 0;
    // Forced, because the menu may be open; the test above has already ruled out the toggle modes
    // for that case.
    if (!kovmenu_set_mode_ws(key_text_of_menu(number), mode, 1)) return 0;
    reset_menu(number);
    if (find_active_of_menu_num(number) >= 0) display_menu_items(number);
    return 1;
}

int menu_is_datamenu(int menu) {
    return mode_of_menu(menu) == data_menu;
}

int menu_is_toggle_menu(int menu) {
    return mode_of_menu(menu) >= first_toggle_menu;
}

// If several items of the set are active, the last one is reported. `active` may be null when only
// the count is wanted.
int inquire_set_of_items(int menu, int set, int *active) {
    int count = 0, last_active = -1;
    for (int i = 0; i < items_count_of_menu(menu); i++) {
        if (set_of_menu_item(menu, i) != set) continue;
        count++;
        if (active_of_menu_item(menu, i)) last_active = i;
    }
    if (active) *active = last_active;
    return count;
}

int next_active_of_menu_item(int menu, int index) {
    return menu_is_datamenu(menu) ? !active_of_menu_item(menu, index) : 1;
}

const char *kovmenu_get_toggle_item(const char *menu) {
    static std::string key;
    const int number = find_menu_named(menu), shown = shown_item(number);
    if (shown < 0) return nullptr;
    return (key = to_narrow(key_text_of_menu_item(number, shown))).c_str();
}

int kovmenu_set_toggle_item(const char *menu, const char *item) {
    return item ? kovmenu_set_toggle_item_(menu, item, 0) : 0;
}

int kovmenu_set_toggle_item_(const char *menu, const char *item, int advance) {
    const int number = find_menu_named(menu);
    // -1 stands both for the current item and for one that wasn't found, so the next test looks at
    // `item` too.
    const int index = item ? find_item_in_menu_num(number, item_name_to_ws(item).c_str()) : -1;
    if (number < 0 || (item && index < 0)) return 0;
    return set_menu_toggle_item(number, index, advance).to >= 0;
}

toggle_step set_menu_toggle_item(int menu, int item, int advance) {
    const int shown = shown_item(menu);
    if (shown < 0) return {-1, item};
    const int from = item < 0 ? shown : item;
    const int to = advance ? item_behind(menu, from, shown) : from;
    // An item without a row can't be scrolled to, so the menu stays as it is.
    const int place = visible_index_of_menu_item(menu, to);
    if (place < 0) return {-1, from};
    // The distance is the shown row less the wanted one: from row 1 to row 3 it is -2, from row 3
    // back to row 0 it is 3.
    if (to != shown) _scroll_menu_num_(menu, visible_index_of_menu_item(menu, shown) - place);
    return {to, from};
}

int kovmenu_next_toggle_item(const char *menu) {
    trail_line line;
    // The line is taken from the trail only once it is known to start with @. Otherwise it stays
    // there and the menu steps in the usual way.
    if (get_input_mode() == input_modes::trail && trl_look_ws(line) && line[0] == L'@') {
        trl_getw(line);
        std::wstring item = line + 1;
        if (item.ends_with(L'\n')) item.pop_back();
        const int result = kovmenu_set_toggle_item(menu, to_narrow(item.c_str()).c_str());
        trl_putw((L"@" + item + L"\n").c_str());
        return result;
    }
    const int result = kovmenu_set_toggle_item_(menu, nullptr, 1);
    // Read after the step, so the trail names the item that was reached, which is what a replay
    // then sets.
    if (const char *item = kovmenu_get_toggle_item(menu)) trl_putw((L"@" + to_wide(item) + L"\n").c_str());
    if (get_input_mode() != input_modes::trail) enter_item_kov(get_current_menu());
    return result;
}

// The flag changes first and the menu's item follows it, so `picked` finds both in their new
// state.
int toggle_list_pick(toggle_list *list, int index) {
    list->flags[index] = !list->flags[index];
    const char *item = list->commands[index];
    list->flags[index] ? kovmenu_set_item(list->menu, item) : kovmenu_reset_item(list->menu, item);
    return list->picked ? list->picked(list->data, index) : 0;
}
