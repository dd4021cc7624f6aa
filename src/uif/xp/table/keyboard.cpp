// The keys of a table, while the user is in its cells.
#include "uif/help.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/user_selection.h"
#include "uif/xp/table/view.h"
#include "uif/xp/widgets/list_rows.h"

#include <algorithm>
#include <string_view>

// Null also when the table has no data; the actions below then do nothing.
static xp_table *table_of(Widget view) {
    auto *const table = xp_user_data<xp_table>(view);
    return table && table->data ? table : nullptr;
}

// --- from cell to cell ---

static cell_place cell_after(const xp_table &table, cell_place cell, char move) {
    // The last indexes, at which single steps stop: with 10 rows, 'd' in row 9 gives min(10, 9) =
    // 9, the same cell again. A table without rows would give -1 here, but the caller has returned
    // by then, as it has no current cell.
    const int last_row = table.row_axis.count() - 1, last_column = table.column_axis.count() - 1;
    auto [row, column] = cell;
    switch (move) {
    case 'u':
        return {std::max(row - 1, 0), column};
    case 'd':
        return {std::min(row + 1, last_row), column};
    case 'l':
        return {row, std::max(column - 1, 0)};
    case 'r':
        return {row, std::min(column + 1, last_column)};
    case 'U':
        return {table.row_axis.item_before_page(row, table.view_height), column};
    case 'D':
        return {table.row_axis.item_after_page(row, table.view_height), column};
    case 'L':
        return {row, table.column_axis.item_before_page(column, table.view_width)};
    case 'R':
        return {row, table.column_axis.item_after_page(column, table.view_width)};
    case 'b':
        return {0, 0};
    }
    // An unknown letter doesn't move, which the caller takes as nothing to do.
    return cell;
}

// Moves the current cell first and selects afterwards, because going to the cell can be refused
// and then the selection has to stay as it was. Just the extended policy lets the selection follow
// the keys, and going to the beginning leaves it alone even there.
void XpTableTraversalAction(Widget view, XEvent *event, String *parameters, Cardinal *count) {
    xp_table *const table = table_of(view);
    if (!table || *count != 1 || event->type != KeyPress) return;
    const char move = parameters[0][0];
    const cell_place before = xp_current_cell(*table);
    if (before.row < 0) return;
    const cell_place cell = cell_after(*table, before, move);
    if (cell == before) return;
    if (!xp_go_to_cell(table, cell, true)) return;
    XpTableShowEditCell(table, cell);
    if (table->selection_policy != table_policy::extended || move == 'b') return;

    // Without Shift a new range begins and ends at the new cell. With Shift no range is begun, so
    // the one there is gets extended: from a start in row 2, two steps down with Shift select rows
    // 2 to 4. In add mode a step without Shift just moves, and the selection stays.
    if (!(event->xkey.state & ShiftMask)) {
        if (table->adds_to_selection) return;
        xp_begin_range(table, cell);
    }
    xp_extend_range(table, cell);
    xp_report_selection(table);
}

// --- others ---

static void select_current(xp_table *table, cell_place cell, XEvent *event) {
    // Outside the extended policy there are no ranges to extend, so Shift makes no difference and
    // the key toggles the cell.
    if (table->selection_policy != table_policy::extended) {
        xp_toggle_selected(table, cell);
        return;
    }
    // With Shift the start of the range stays where it was, and the range is extended to the
    // current cell.
    if (!(event->xkey.state & ShiftMask)) {
        // In add mode the other ranges stay, and the new one takes the opposite of the cell's
        // present state: on a selected cell the key deselects, on another it selects.
        if (table->adds_to_selection)
            xp_begin_further_range(table, cell, !xp_is_selected(*table, cell));
        else
            xp_begin_range(table, cell);
    }
    xp_extend_range(table, cell);
    xp_report_selection(table);
}

// With the single policy, all can be no more than the current cell, which is picked unless it is
// selected already. Other policies change nothing here, but the selection is still reported.
static void select_all(xp_table *table, cell_place cell, XEvent *) {
    if (table->selection_policy == table_policy::extended)
        xp_select_all(table);
    else if (table->selection_policy == table_policy::single && !xp_is_selected(*table, cell))
        xp_begin_range(table, cell), xp_extend_range(table, cell);
    xp_report_selection(table);
}

// The current cell stays selected, unless the user picks cells one by one.
static void deselect_all(xp_table *table, cell_place cell, XEvent *) {
    xp_clear_selection(table);
    if (table->selection_policy == table_policy::extended) {
        if (!table->adds_to_selection) xp_begin_range(table, cell), xp_extend_range(table, cell);
        // In both modes a range that doesn't select is begun at the current cell, after the
        // selection above is done. This gives a later key with Shift a start at this cell rather
        // than at one from before the clearing.
        xp_begin_further_range(table, cell, false);
    }
    xp_report_selection(table);
}

// Switches between the keys replacing the selection and adding to it, which the extended policy
// alone knows.
static void change_mode(xp_table *table, cell_place cell, XEvent *) {
    if (table->selection_policy != table_policy::extended) return;
    table->adds_to_selection = !table->adds_to_selection;
    xp_draw_cell(table, cell);
    // When add mode begins and the current cell is the whole selection, it is dropped, so that the
    // user starts from nothing. A selection of two cells, or of one elsewhere, stays, and so does
    // any selection when the mode ends.
    if (!table->adds_to_selection || table->selected.cells().size() != 1 || !xp_is_selected(*table, cell)) return;
    xp_clear_selection(table);
    xp_report_selection(table);
}

// The cell is made current and shown before its editor opens, since the editor needs a cell that
// shows. When going there is refused, no editor opens.
static void edit(xp_table *table, cell_place cell, XEvent *event) {
    if (!xp_go_to_cell(table, cell, true)) return;
    XpTableShowEditCell(table, cell);
    xp_edit_cell(table, cell, *event);
}

namespace {
// The cell handed to act is the current one, and its row is never negative.
struct key_action {
    std::string_view name; // the parameter in the translations
    void (*act)(xp_table *table, cell_place current, XEvent *event);
};
} // namespace

// The names have to match the parameters in xp_add_table_keys to the letter; one that isn't found
// here is ignored without a warning. Both names for selecting lead to the same function, because
// it reads Shift from the event itself.
static constexpr key_action key_actions[] = {
    {"*", [](xp_table *table, cell_place cell, XEvent *event) { xp_type_in_editor(table, cell, *event); }},
    {"Select", select_current},
    {"ShiftSelect", select_current},
    {"activate", [](xp_table *table, cell_place cell, XEvent *event) { xp_activate_cell(table, cell, event); }},
    {"cancel", [](xp_table *table, cell_place, XEvent *) { xp_cancel_drag(table); }},
    {"deselectAll", deselect_all},
    {"edit", edit},
    {"insert", [](xp_table *table, cell_place cell, XEvent *) { xp_enter_editor(table, cell); }},
    {"mode", change_mode},
    {"paste", [](xp_table *table, cell_place cell, XEvent *) { xp_paste_in_editor(table, cell); }},
    {"selectAll", select_all},
};

// Without a current cell nothing is done, not even for actions that make no use of it, such as
// cancel.
void XpTableKeypressAction(Widget view, XEvent *event, String *parameters, Cardinal *count) {
    xp_table *const table = table_of(view);
    if (!table || *count != 1 || event->type != KeyPress) return;
    const cell_place current = xp_current_cell(*table);
    const auto action = std::ranges::find(key_actions, std::string_view(parameters[0]), &key_action::name);
    if (action != std::end(key_actions) && current.row >= 0) action->act(table, current, event);
}

// Follows the focus with the border and the help text. Focus events with another detail, such as
// NotifyInferior or NotifyPointer, change nothing.
void XpTableFocusInOut(Widget view, XEvent *event, String *parameters, Cardinal *count) {
    xp_table *const table = table_of(view);
    if (!table || *count != 1 || event->xfocus.detail != NotifyAncestor) return;
    const bool has_focus = parameters[0][0] == 'i';
    // The keys are set on the scrolling view alone, but both borders change, so that the two panes
    // look like one table.
    for (const table_pane *pane : {&table->scrolling, &table->locked})
        xp_set(pane->view, {{XmNborderColor, has_focus ? table->highlight : table->background}});
    _uif_display_help_text(table->component, has_focus ? help_display::enter : help_display::leave);
}

// With Num Lock the keypad's digits come from the keys of the arrows; the colon tells them apart.
void xp_add_table_keys(xp_table *table) {
    // The order of the lines matters. One without modifiers matches whatever modifiers are held,
    // so the line with c has to stand before the plain one for the same arrow, or Ctrl would move
    // by a cell instead of a page. For the same reason Shift with an arrow arrives at the plain
    // line, and XpTableTraversalAction looks at Shift itself. The last line takes the keys that
    // are left as typed text, except with Meta or Alt, and has to stay last.
    XtOverrideTranslations(
        table->scrolling.view,
        xp_translations("<FocusIn>Normal: XpTableFocusInOut(in)\n"
                        "<FocusOut>Normal: XpTableFocusInOut(out)\n"
                        ":<Key>KP_8: XpTableKeypressAction(*)\n"
                        ":<Key>KP_4: XpTableKeypressAction(*)\n"
                        ":<Key>KP_6: XpTableKeypressAction(*)\n"
                        ":<Key>KP_2: XpTableKeypressAction(*)\n"
                        "c<Key>osfUp: XpTableTraversalAction(Up)\n"
                        "<Key>osfUp: XpTableTraversalAction(up)\n"
                        "c<Key>osfDown: XpTableTraversalAction(Down)\n"
                        "<Key>osfDown: XpTableTraversalAction(down)\n"
                        "c<Key>osfLeft: XpTableTraversalAction(Left)\n"
                        "<Key>osfLeft: XpTableTraversalAction(left)\n"
                        "c<Key>osfRight: XpTableTraversalAction(Right)\n"
                        "<Key>osfRight: XpTableTraversalAction(right)\n"
                        "Ctrl<Key>Home: XpTableTraversalAction(begin)\n"
                        ":Ctrl<Key>osfBeginLine: XpTableTraversalAction(begin)\n"
                        "~Shift<Key>Tab: ManagerGadgetNextTabGroup()\n"
                        "Shift<Key>Tab: ManagerGadgetPrevTabGroup()\n"
                        "Button3<Key>osfCancel: XpTablePopupRelease(cancel) XpTableKeypressAction(cancel)\n"
                        ":<Key>osfCancel: XpTableKeypressAction(cancel)\n"
                        "<Key>osfPaste: XpTableKeypressAction(paste)\n"
                        "~Shift Ctrl ~Meta ~Alt<Key>slash: XpTableKeypressAction(selectAll)\n"
                        "~Shift Ctrl ~Meta ~Alt<Key>backslash: XpTableKeypressAction(deselectAll)\n"
                        "~Shift ~Meta ~Alt<Key>Return: XpTableKeypressAction(activate)\n"
                        ":<Key>osfActivate: XpTableKeypressAction(activate)\n"
                        ":<Key>KP_Enter: XpTableKeypressAction(activate)\n"
                        ":<Key>osfAddMode: XpTableKeypressAction(mode)\n"
                        ":<Key>osfInsert: XpTableKeypressAction(insert)\n"
                        "None<Key>osfMenu: XpTableKeypressAction(edit)\n"
                        "Shift <Key>osfMenu: XpTableKeypressAction(edit)\n"
                        "~s <Key>osfSelect: XpTableKeypressAction(Select)\n"
                        "~s ~m ~a <Key>space: XpTableKeypressAction(Select)\n"
                        "s <Key>osfSelect: XpTableKeypressAction(ShiftSelect)\n"
                        "s ~m ~a <Key>space: XpTableKeypressAction(ShiftSelect)\n"
                        "~m ~a<Key>: XpTableKeypressAction(*)"));
}
