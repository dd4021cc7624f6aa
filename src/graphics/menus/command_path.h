// The command path: the menus that are open, in the order in which they were opened, each with the item that was picked
// in it. Menus that were taken off the screen for a while stay in it.
//
// Calls take the number of a menu. One that isn't open answers -1 where a number is asked for, else 0.
#pragma once
#include "graphics/menus/records.h"
#include "graphics/menus/rows.h"

#include <array>

constexpr int most_open_menus = 131, most_menu_rows = 24;

struct menu_frame {
    double bottom = 0, x = 0, width = 0, height = 0;
};

struct open_menu {
    int menu = -1;
    int item = -1; // the current one, -1 for none
    int previous_item = -1;
    bool has_waited = false; // the current item has, for a pick
    unsigned type = 0;       // menu_types.h
    int on_screen = 1;
    int mapped = 0; // its window exists
    int column = 0;
    int rows = 0;
    int total_items = 0; // of all parts of a compound menu
    int total_menus = 0; // how many parts that has
    menu_frame frame;
    std::array<row_content, most_menu_rows> contents{};
    std::array<action, 3> button_actions{}; // of the left, middle and right button
    int default_mark = 0;                   // its default item has been offered
    int changed_status = 0;                 // what users want changed in it waits until it is left
    std::wstring information;               // at most 21 characters, shown with the menu
};

open_menu *get_open_menu(int menu);      // the newest entry of a menu; null when there is none
open_menu *get_command_level(int level); // from 0 on

// Opening and leaving.
int add_menu_command(int menu, unsigned type); // 0 when the path is full
int clean_command_path_until(int menu);        // takes it and all that are newer out; the new top level
void clean_last_command_entry();               // but not the first one

// The menus in it.
int num_of_commands_menu(); // the top level, -1 without menus
int find_last_commands_menu();
int command_path_menu_id(int level);
int get_command_ids(int *menu, int *item, int level);  // 0 without that level
int find_main_menu_for_menu(int menu, unsigned *type); // the one that an auxiliary menu belongs to
int find_last_mapped_menu(int column, int below_menu); // in any column for -1; -1 begins with the newest menu
int find_first_unmapped_menu();
int find_last_menu_on_screen_(bool (*accepts)(const open_menu &open));
int is_menu_below_menu(int menu, int other); // whether the other was opened after it
int get_menu_level(int level);               // how many menus lead to this one in which something was picked

// What is known of a menu.
void mark_menu_on_screen(int menu, int on_screen);
void makr_menu_mapped(int menu, int mapped);
void mark_menu_column(int menu, int column);
int get_menu_column(int menu);
unsigned find_menu_type(int menu);
void set_menu_type(int menu, unsigned type);
int get_menu_default_mark(int menu);
void set_menu_default_mark(int menu, int mark);
int get_menu_changed_status(int menu);
void set_menu_changed_status(int menu, int status);
int num_active_items(int menu);
void set_num_active_items_in(int menu, int rows);
int get_total_menus_and_items(int menu, int *menus, int *items);
void set_total_menus_and_items(int menu, int menus, int items);
const wchar_t *kovmenu_get_info_string(int menu);      // null without one
action *get_mouse_button_action(int menu, int button); // from 0 on
