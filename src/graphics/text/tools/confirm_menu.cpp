/*
 * Asks for a Confirm or Cancel through a menu, with kovmenu_confirm_low behind all three forms. A
 * waiting command that belongs to neither this menu nor one with "done" is remembered and the
 * commands are forgotten before the menu opens. Only after Confirm is it pushed back, to run next.
 */
#include "graphics/text/tools/confirm_menu.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/wide_strings.h"
#include "graphics/commands.h"
#include "graphics/messages.h"

#include <string>

namespace {

// The message travels as a bare pointer, so it must stay valid until the question is answered.
int show_again(std::intptr_t message, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    msg_put(reinterpret_cast<const char *>(message));
    return kovmenu_no_exit(0);
}

// Whether the next command was meant for a menu that is to be left before it. One that has "done" goes on waiting for
// its commands.
bool next_command_is_stale() {
    const std::wstring next = what_is_next_command_ws();
    if (next.empty() || wu_strcmp(next.c_str(), L"Confirm") == 0 || wu_strncmp(next.c_str(), L"Done", 4) == 0)
        return false;
    int item;
    const int menu = find_menu_of_item_in_cmd_path(next.c_str(), &item);
    if (menu >= 0) return find_trunc_item_in_menu_num(menu, L"done") < 0;
    if (!user_run_mode()) kov_printf("W-couldn't find item %s in cmdpath menus\n", next.c_str());
    return true;
}

void forget_commands() {
    const int count = how_many_command_on_stack() + 1;
    if (count <= 0) return;
    dbg_err_syserr("kovmenu_confirm_low", "%s %d %s\n", "W: will erase", count, "commands from stack.");
    kovmenu_no_exit(0);
}

// A menu that exists but isn't in the command path is free, and create_menu makes it anew.
bool is_in_use(const wchar_t *menu) {
    const int number = find_menu_(menu);
    return number >= 0 && find_menu_in_command_path(number, nullptr, nullptr) >= 0;
}

// A question may be asked while another one waits for its answer. Users can go on to a third, which isn't confirmed.
const char *create_menu() {
    if (!is_in_use(L"CONFIRMATION")) {
        kovmenu_create("CONFIRMATION", "confirm.mnu");
        return "CONFIRMATION";
    }
    // The blank at the end of the name is what tells the second menu from the first.
    if (!is_in_use(L"CONFIRMATION ")) {
        kovmenu_create("CONFIRMATION ", "confirm_alt.mnu");
        return "CONFIRMATION ";
    }
    kov_printf("E-kovmenu_confirm_low: Too many confirm menus\n");
    if (!user_run_mode()) crash();
    return nullptr;
}

} // namespace

int kovmenu_confirm() {
    return kovmenu_confirm_low(kovmenu_exit_action_up2, 0);
}

int kovmenu_confirm_exclusive(const char *message) {
    msg_put(message);
    return kovmenu_confirm_low(show_again, reinterpret_cast<std::intptr_t>(message));
}

int kovmenu_confirm_low(menu_action title_action, std::intptr_t data) {
    // Read before forget_commands, after which it could no longer be had.
    const std::wstring next = what_is_next_full_command();
    const bool is_stale = next_command_is_stale();
    if (is_stale) forget_commands();

    const char *const menu = create_menu();
    if (!menu) return 0;
    // The last argument is the answer that kovmenu_action is compared with below: 1 for Confirm, 0
    // for Cancel.
    kovmenu_on_button(menu, "Confirm", kovmenu_exit_action_up2, 0, 1);
    kovmenu_on_button(menu, "Cancel", kovmenu_exit_action_up2, 0, 0);
    kovmenu_on_button(menu, menu, title_action, data, 0);
    kovmenu_make(0, menu);
    const int is_confirmed = kovmenu_action(menu) == 1;
    if (is_confirmed && is_stale) push_command_on_stack_ws(next.c_str(), 0);
    return is_confirmed;
}
