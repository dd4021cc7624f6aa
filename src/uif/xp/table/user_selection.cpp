/*
 * Turns what the user picks into changes of the table's selection, mostly through its range.
 * unit_of first maps a cell to what is selected with it, so that the same code serves cells, rows
 * and columns. A range has to be begun before it is extended, and it is the extending that draws.
 */
#include "uif/xp/table/user_selection.h"

#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/reports.h"

// What is selected along with a cell.
static cell_place unit_of(const xp_table &table, cell_place cell) {
    // When rows are selected, {3, 5} becomes {3, -1}.
    return {table.selection_type == selection_type::column ? -1 : cell.row,
            table.selection_type == selection_type::row ? -1 : cell.column};
}

bool xp_is_selected(const xp_table &table, cell_place cell) {
    return table.selected.has(unit_of(table, cell));
}

void xp_begin_range(xp_table *table, cell_place cell) {
    table->selected.clear();
    xp_begin_further_range(table, cell, true);
}

void xp_begin_further_range(xp_table *table, cell_place cell, bool selects) {
    table->range.begin(table->selected, unit_of(*table, cell), selects);
}

void xp_extend_range(xp_table *table, cell_place cell) {
    table->range.extend(&table->selected, unit_of(*table, cell));
    xp_draw_selection(table);
}

bool xp_toggle_selected(xp_table *table, cell_place cell) {
    if (table->selection_policy == table_policy::none) return true;
    const bool selects = !xp_is_selected(*table, cell);
    // This has to come before the range begins, which copies the selection as the state to go back
    // to.
    if (selects && table->selection_policy == table_policy::single) table->selected.clear();
    xp_begin_further_range(table, cell, selects);
    xp_extend_range(table, cell);
    return xp_report_selection(table);
}

void xp_select_all(xp_table *table) {
    const cell_place last{static_cast<int>(table->rows.size()) - 1, static_cast<int>(table->columns.size()) - 1};
    // Without rows or without columns, last has a -1 here.
    if (!has_cell(*table, last)) return;
    xp_begin_further_range(table, {0, 0}, true);
    xp_extend_range(table, last);
    xp_begin_further_range(table, {0, 0}, true); // which takes nothing back
}

void xp_clear_selection(xp_table *table) {
    table->selected.clear();
    table->range.end();
    xp_draw_selection(table);
}
