// The current cell, and what the application hears of what the user does. Its callbacks may close the window with the
// table: what answers a bool answers false then, and there is no table any more.
#pragma once
#include "uif/xp/table/table.h"

cell_place xp_current_cell(const xp_table &table); // row -1 for none
cell_place xp_framed_cell(const xp_table &table);  // the current one, when the user can see which it is

// Goes to a cell, or with row -1 to none. Before that a changed cell is reported as edited; when the application
// refuses the edit, the user stays there and the answer is false as well.
bool xp_go_to_cell(xp_table *table, cell_place cell, bool by_user);

bool XpTableProcessValidModify(xp_table *table, cell_place cell);

// Reports a changed cell as edited. Unless the application refuses that, the keyboard goes back to the cells.
bool XpTableProcessValidEdit(xp_table *table, cell_place cell, bool changed);

bool xp_report_selection(xp_table *table);
bool xp_report_activation(xp_table *table, cell_place cell);
bool xp_activate_cell(xp_table *table, cell_place cell, XEvent *event); // and presses the Return button

// The cells that are being reported as edited and as activated; null outside of their callbacks.
const cell_place *xp_edited_cell(const xp_table *table);
const cell_place *xp_activated_cell();
