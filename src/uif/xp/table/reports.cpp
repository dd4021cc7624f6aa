/*
 * Moves the current cell and runs the application's callbacks for edits, changes, selection and
 * activation. An edit is reported through is_edit_accepted, whether the user leaves a changed cell
 * or XpTableProcessValidEdit asks for it. A callback can end the table, so a component_watch is
 * set up before it and the table is touched afterwards only while the watch holds. Two static
 * pointers tell code that runs inside a callback which cell it is about.
 */
#include "uif/xp/table/reports.h"

#include "uif/callbacks.h"
#include "uif/components/component_watch.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"

#include <Xm/PushB.h>

// --- the current cell ---

cell_place xp_current_cell(const xp_table &table) {
    const cell_place cell{table.data->current_row, table.data->current_column};
    return has_cell(table, cell) ? cell : cell_place{};
}

cell_place xp_framed_cell(const xp_table &table) {
    return table.marks_current && XtIsSensitive(table.scrolling.view) ? xp_current_cell(table) : cell_place{};
}

static struct {
    const xp_table *table;
    const cell_place *cell;
} edited;
static const cell_place *activated;

static bool is_edit_accepted(xp_table *table, cell_place cell) {
    // Cleared before the callback, so that a move to another cell from inside it doesn't report
    // the same edit again.
    table->is_changed = table->keys_stay_in_text = false;
    // The address is that of this call's own parameter, so it has to be taken back before the
    // return. Restoring the outer value lets edits be reported from inside each other's callbacks.
    const auto outer = std::exchange(edited, {table, &cell});
    const int result = _uif_table_process_edit_cell(table->component, &cell);
    edited = outer;
    return result != 0;
}

bool xp_go_to_cell(xp_table *table, cell_place cell, bool by_user) {
    const component_watch watch(table->component);
    if (const cell_place before = xp_current_cell(*table); table->is_changed && before.row >= 0) {
        if (!is_edit_accepted(table, before) || !watch) return false;
    }
    // Read again, because the callback for the edit may have moved the current cell, and the one
    // to redraw is where it is now.
    const cell_place before = xp_current_cell(*table);
    if (!has_cell(*table, cell)) cell = {-1, 0};
    table->data->current_row = cell.row;
    table->data->current_column = cell.column;
    table->is_changed = table->keys_stay_in_text = false;
    xp_draw_cell(table, before);
    xp_draw_cell(table, cell);
    XpTableSetText(table);
    // Comes last, when the current cell, its drawing and the editor's text have been updated;
    // after it nothing but the watch is read.
    _uifTableNavigateCB(table->component, cell.row, cell.column, by_user);
    return watch;
}

// --- what happens to cells ---

bool XpTableProcessValidModify(xp_table *table, cell_place cell) {
    const component_watch watch(table->component);
    table->modified.add(cell);
    uif_id_callback(table->component, reason::modify, &cell);
    return watch;
}

bool XpTableProcessValidEdit(xp_table *table, cell_place cell, bool changed) {
    const component_watch watch(table->component);
    // Without a change, or without such a cell, this passes as accepted and no callback runs. A
    // refusal just leaves the focus where it is; the answer is still true, as it tells whether the
    // table exists.
    const bool is_accepted = !changed || !has_cell(*table, cell) || is_edit_accepted(table, cell);
    if (!watch) return false;
    if (is_accepted) XmProcessTraversal(table->focus_gadget, XmTRAVERSE_CURRENT);
    return true;
}

bool xp_report_selection(xp_table *table) {
    const component_watch watch(table->component);
    table_cells selected = table->selected.cells(); // the callbacks may change it
    uif_id_callback(table->component, reason::select, &selected);
    return watch;
}

bool xp_report_activation(xp_table *table, cell_place cell) {
    if (table->selection_policy == table_policy::none) return true;
    const component_watch watch(table->component);
    table_cells selected = table->selected.cells();
    const cell_place *const outer = std::exchange(activated, &cell);
    uif_id_callback(table->component, reason::activate, &selected);
    activated = outer;
    return watch;
}

bool xp_activate_cell(xp_table *table, cell_place cell, XEvent *event) {
    xp_end_drag(table);
    if (!xp_report_activation(table, cell)) return false;
    if (!table->return_button || table->selection_policy == table_policy::none) return true;
    // The callbacks of the activation are over and the table is still there; this watch covers
    // those of the button.
    const component_watch watch(table->component);
    XmPushButtonCallbackStruct press{XmCR_ACTIVATE, event, 1};
    XtCallCallbacks(table->return_button, XmNactivateCallback, &press);
    return watch;
}

const cell_place *xp_edited_cell(const xp_table *table) {
    return table == edited.table ? edited.cell : nullptr;
}
const cell_place *xp_activated_cell() {
    return activated;
}

int XpTableSetEditorNavigationMode(uif_component *component, int in_text) {
    const auto *const data = class_data_of<TableData>(component);
    if (data && data->xp_table) data->xp_table->keys_stay_in_text = in_text != 0;
    return 1;
}
