// What the user selects: cells, rows or columns, one at a time or in ranges, as the table allows. Only
// xp_toggle_selected reports it; the others are steps of what the user does.
#pragma once
#include "uif/xp/table/table.h"

bool xp_toggle_selected(xp_table *table, cell_place cell); // as the calls of reports.h answer

// A range begins in place of what was selected, or besides it; then it selects, or takes back, what it reaches.
void xp_begin_range(xp_table *table, cell_place cell);
void xp_begin_further_range(xp_table *table, cell_place cell, bool selects);
void xp_extend_range(xp_table *table, cell_place cell);

bool xp_is_selected(const xp_table &table, cell_place cell); // in the units of the table's selection
void xp_select_all(xp_table *table);
void xp_clear_selection(xp_table *table);
