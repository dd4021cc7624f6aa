// Menus leave the screen: one by one, or all that an error has cut short.
#include "graphics/menus/making.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/cascading.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/stack.h"
#include "graphics/menus/table.h"
#include "graphics/menus/user_items.h"

int kovmenu_done() {
    const int menu = index_of_active_menu(number_active_menus());
    if (number_active_menus() < 0) return 0;
    const int column = get_menu_column(menu);
    const bool has_wishes = get_menu_changed_status(menu) > 0;
    const std::wstring key = key_text_of_menu(menu);
    clean_command_path_until(menu);
    delete_menu_(0, 1);
    if (has_wishes && key == key_text_of_menu(menu)) make_run_time_menu_change(key.c_str(), apply_user_items);
    release_menu_screen_place(menu, column);
    return 1;
}

int kovmenu_exit_up() {
    return kovmenu_done();
}

int kovmenu_exit_action_up(int value) {
    set_exit_value(value);
    kovmenu_done();
    return value;
}

int kovmenu_exit_action_up2(std::intptr_t dummy, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                            std::intptr_t) {
    if (dummy && !user_run_mode()) {
        kov_printf("kovmenu_exit_action_up2: dummy not NULL!\n");
        crash();
    }
    return kovmenu_exit_action_up(static_cast<int>(value));
}

int kovmenu_no_exit(int value) {
    while (kovmenu_clear_top_command()) {
    }
    if (kovexit_()) kovmenu_done();
    return value;
}

// The first menu always stays.
void trp_exit_menu() {
    const int menu = find_last_commands_menu();
    if (num_of_commands_menu() > 0) {
        if (menu == index_of_active_menu(number_active_menus()))
            delete_menu(0);
        else
            clear__menus_(1);
        clean_last_command_entry();
    }
    kovmenu_no_exit(0);
    return_exit_value();
}
