// What the mouse does to the rows of menus.
#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/device_shims.h"
#include "graphics/input.h"
#include "graphics/menus/access.h"
#include "graphics/menus/commands/action_lookup.h"
#include "graphics/menus/commands/browse_actions.h"
#include "graphics/menus/display.h"
#include "graphics/menus/menu_device.h"
#include "graphics/window_calls.h"

namespace {

int ignores_interrupts;
int picking_button = pick_code::left;

struct {
    void (*enter_item)(const menu_row &item);
    void (*exit_item)();
    void (*right_button)(const menu_row &item);
} hooks;

bool button_enabled(int button) {
    return button == pick_code::left || button == pick_code::right;
}

bool is_current(const menu_row &row) {
    return row.row == get_current_menu_item() && row.slot == get_current_menu_num();
}

bool can_be_picked(const menu_row &row) {
    return s_m_item_exists(row.slot, row.row) && s_m_item_accessible(row.slot, row.row);
}

// What the device makes of a click. Nothing else is clicked on meanwhile.
int process_click(const menu_row &row, int button, int *answer) {
    const ignored_interrupts during_click;
    return device_shim<&graph_fns::process_click>(get_current_window_ptr(), button, &row, answer);
}

// Hands it to whoever waits for it. An item that runs at once may open menus, which are clicked on in their turn.
void answer_wait(const menu_row &row, int answer) {
    if (s_m_item_priority(row.slot, row.row) == asynchronous_priority)
        device_shim<&graph_fns::process_async_command>(get_current_window_ptr(), answer);
    else if (call_nlo_hook(0, row.row) && call_dcm_hook())
        set_current_cmd(answer);
    else
        kovmenu_no_exit(0);
}

// The browse action of a row, as a copy: what runs before it may change the menu.
browse_action action_at(const menu_row &row, browse_action item::*which) {
    const item *found = get_s_m_item(row.slot, row.row);
    return found && kovmenu_browse_action_enabled(index_of_active_menu(row.slot)) ? found->*which : browse_action{};
}

bool heeds_pointer() {
    return !ignores_interrupts && get_input_mode() == input_modes::interactive;
}

} // namespace

int click_item(const menu_row &row, int forced) {
    if (ignores_interrupts || get_current_cmd() != input_command::waiting || !can_be_picked(row)) return 0;
    if (!forced && (!button_enabled(picking_button) || !is_current(row))) return 0;
    const browse_action exit_action = action_at(row, &item::exit_action);
    int answer = input_command::waiting;
    if (!process_click(row, forced ? pick_code::left : picking_button, &answer)) return 0;
    if (answer != input_command::waiting) answer_wait(row, answer);
    kovmenu_exec_browse_action(&exit_action);
    return 1;
}

int click_left_button(const menu_row &row, int *answer) {
    push_command_on_stack_ws(form_cur_command_string(row).c_str(), 1);
    *answer = input_command::typed;
    return 1;
}

int click_right_button(const menu_row &row) {
    if (hooks.right_button) hooks.right_button(row);
    return 0;
}

int click_mid_button() {
    return 1;
}

void set_key_buffer(int button) {
    picking_button = button;
}

int set_ignore_interrupts(int on) {
    return ignores_interrupts = on;
}

int get_ignore_interrupts() {
    return ignores_interrupts;
}

void enter_menu_item(const menu_row &row) {
    if (!heeds_pointer() || !can_be_picked(row) || is_current(row)) return;
    exit_menu_item(get_current_menu());
    set_current_menu_num(row.slot);
    set_current_menu_item(row.row);
    display_one_menu_item(row);
    const browse_action enter_action = action_at(row, &item::enter_action);
    if (hooks.enter_item) hooks.enter_item(row);
    kovmenu_exec_browse_action(&enter_action);
}

void exit_menu_item(const menu_row &row) {
    const menu_row left = row; // perhaps the current one itself, which changes
    if (!heeds_pointer() || !s_m_item_exists(left.slot, left.row)) return;
    set_current_menu_item(-1);
    display_one_menu_item(left);
    const browse_action exit_action = action_at(left, &item::exit_action);
    if (hooks.exit_item) hooks.exit_item();
    kovmenu_exec_browse_action(&exit_action);
}

void set_enter_item_func(void (*function)(const menu_row &item)) {
    hooks.enter_item = function;
}

void set_exit_item_func(void (*function)()) {
    hooks.exit_item = function;
}

void set_right_button_func(void (*function)(const menu_row &item)) {
    hooks.right_button = function;
}
