#include "graphics/menus/modes.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/menus/access.h"
#include "graphics/menus/display.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/making.h"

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
    if (mode == normal_menu || mode == data_menu)
        for (int i = 0; i < items_count_of_menu(number); i++)
            set_set_of_menu_item(number, i, mode == data_menu ? -(i + 1) : 0);
    set_screen_menu_items_number(number, mode >= first_toggle_menu ? 1 : -1);
    set_mode_of_menu(number, mode);
    return 1;
}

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
    if (is_menu_open(number) && (mode > data_menu || mode_of_menu(number) > data_menu)) return 0;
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
