// The cells of a table on the screen. Nothing is drawn of those that can't be seen.
#pragma once
#include "uif/xp/table/table.h"

void xp_draw_cell(const xp_table *table, cell_place cell);
void xp_draw_rows(const xp_table *table, int first, int last);
void xp_draw_selection(const xp_table *table); // the cells that have been selected, or aren't any more

// The widget of a cell; null when it can't be seen. A new one isn't managed yet.
Widget xp_widget_of(const xp_table &table, cell_place cell);
Widget xp_create_cell(xp_table *table, Widget board);
void xp_place_cell(Widget widget, cell_place cell, int first_x); // the board begins at first_x
xp_table *xp_table_of_cell(Widget widget);

void xp_make_table_pens(xp_table *table);
void xp_free_table_pens(xp_table *table);
