// Running what items do.
#pragma once
#include "graphics/menus/commands/action_lookup.h"

// All that is bound to an item, in the order of action_set (records.h); without functions there is no head or tail of
// its menu.
int execute_item_action(const action_set &actions, const action &menu_head, const action &menu_tail);

// Says that nothing is bound, which ends unattended runs. Where an exit action was due, the newest menu is left.
void report_missing_action(const wchar_t *command, bool is_exit);

// Items that run at once, inside whatever loop picks them: not as current item of their menu, and without its head and
// tail. Whether the item of a command may do so now.
bool runs_at_once(int priority);
void run_immediate(const found_action &found, const wchar_t *command);
int next_command_is_immediate(int *priority); // the address may be null

int kovmenu_async_action(const wchar_t *command);  // while a pick is awaited; 0 for an item that isn't for that
bool run_internal_command(const wchar_t *command); // scrolls a menu; false for other commands
