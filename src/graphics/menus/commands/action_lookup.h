// From a command to what it does.
#pragma once
#include "graphics/menus/records.h"

// The actions are copies: an item of a list menu has its own only until another item of that menu is looked at, and
// what runs may change the menu.
struct found_action {
    bool is_found = false;
    action_set actions; // of an item or a title
    action head, tail;  // of its menu
    int menu = -1;
    int item = -1;            // -1 for a title, whose action leaves the menu
    bool is_ordinary = false; // it becomes the current item of its menu
};

// For a loop that runs commands of the newest menu. One that belongs to another menu, or "#", leaves this menu: it goes
// back on the stack, so that the loop outside sees it again.
found_action find_action_for_command(const wchar_t *command);

found_action find_command_action(const wchar_t *command);          // on the whole screen
found_action find_internal_command_action(const wchar_t *command); // of an item that scrolls a menu

std::wstring form_cur_command_string(const menu_row &row); // the command that a row stands for
