// The menus on the screen, in the order in which they came there. Each has a slot from 0 on, which keeps what the
// screen needs to know of it; menus.h has the calls that others make.
#pragma once
#include "graphics/menus.h"

constexpr int most_active_menus = 30;

void set_menu_number(int slot, int menu);
int update_number_active_menus(int top_slot); // answers it
void set_qel_menu_type(int slot, unsigned type);

int get_menu_items(int slot); // how many rows it shows
void set_menu_items(int slot, int rows);

void set_highlite(int slot, int row); // -1 for none
void initialize_highlite();

// How far the lowest row stands above the frame's bottom.
double get_qel_menu_offset(int slot);
void set_qel_menu_offset(int slot, double offset);
