/*
 * Finds out which cells show, places boards and widgets for them, and keeps the scroll bars in
 * step. Scrolling, resizing and showing a given cell take the same path: xp_table_scroll stores a
 * position within the bars' limits, then xp_table_show_view derives the visible area from it,
 * moves the boards and has the widget pools show the cells. Positions on the column axis include
 * the locked columns but view_x doesn't, so locked_width is added on the way to the axis and
 * subtracted on the way back.
 */
#include "uif/xp/table/view.h"

#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/labels.h"
#include "uif/xp/table/reports.h"

#include <Xm/ScrollBar.h>

#include <algorithm>

// --- which cells show ---

// The items of an axis that a view shows, as the first and the last one; the last one is smaller when there are none.
static std::pair<int, int> items_in_view(const table_axis &axis, int first, int position, int view, int border) {
    if (first >= axis.count()) return {0, -1};
    // At position 50, with a view of 100 and a border of 1, the last pixel asked for is 148. The
    // lower bound of 1 keeps it from falling before position in a tiny view.
    return {std::max(axis.at(position), first), axis.at(position + std::max(view - border, 1) - 1)};
}

static cell_area cells_in_view(const xp_table &table) {
    const auto [first_row, last_row] = items_in_view(table.row_axis, 0, table.view_y, table.view_height, table.grid);
    const auto [first_column, last_column] = items_in_view(
        table.column_axis, locked_count(table), locked_width(table) + table.view_x, table.view_width, table.grid);
    return {first_row, last_row, first_column, last_column};
}

// Moves the boards so far that they reach what shows. True when cells have another place on their board.
static bool move_windows(xp_table *table) {
    const cell_area &visible = table->visible;
    const table_axis &columns = table->column_axis, &rows = table->row_axis;
    bool moved = false;
    if (visible.last_column >= 0)
        moved = table->board_columns.cover(locked_width(*table), columns.total(), columns.start(visible.first_column),
                                           columns.end(visible.last_column));
    // An axis with nothing visible keeps its window, as it has no items to reach. The |= runs this
    // cover even when the columns have moved already, which || would not.
    if (visible.last_row >= 0)
        moved |= table->board_rows.cover(0, rows.total(), rows.start(visible.first_row), rows.end(visible.last_row));
    return moved;
}

static void place_board(Widget board, int x, int y, int width, int height) {
    // A new size or offset can make the parent lay out its children again, so values that are
    // right already aren't set.
    if (xp_get<Dimension>(board, XmNwidth) != width || xp_get<Dimension>(board, XmNheight) != height)
        xp_set(board, {{XmNwidth, width}, {XmNheight, height}});
    if (xp_get<int>(board, XmNleftOffset) != x || xp_get<int>(board, XmNtopOffset) != y)
        xp_set(board, {{XmNleftOffset, x}, {XmNtopOffset, y}});
}

// Places the boards of cells and labels so that the view shows what it stands at.
static void place_boards(const xp_table &table) {
    // With 100 pixels locked, view_x 5000 and a board that begins at 4600, x is -500: the board
    // starts 500 pixels left of the view. Headers share x and row labels share y, which keeps them
    // in line with the cells.
    const int x = table.board_columns.origin - locked_width(table) - table.view_x;
    const int y = table.board_rows.origin - table.view_y;
    const int width = table.board_columns.size, height = table.board_rows.size;
    place_board(table.scrolling.board, x, y, width, height);
    place_board(table.scrolling.header_board, x, 0, width, table.header_height);
    // X has no windows of width 0.
    place_board(table.row_label_board, 0, y, std::max(table.row_label_width, 1), height);
    if (locked_count(table) == 0) return;
    const int locked = std::min(locked_width(table) + table.grid, axis_window::largest);
    place_board(table.locked.board, 0, y, locked, height);
    place_board(table.locked.header_board, 0, 0, locked, table.header_height);
}

void xp_table_show_view(xp_table *table, bool anew) {
    // The view has no size yet; view_resized comes back here when it gets one.
    if (table->view_width == 0) return;
    table->visible = cells_in_view(*table);
    // Widgets are placed relative to their board's origin, so once that has moved, those that keep
    // their cell need a new place too.
    anew |= move_windows(table);
    place_boards(*table);

    const cell_area &visible = table->visible;
    const int x = table->board_columns.origin;
    // first_x is where the board begins on the axis: the window's origin for the columns that
    // scroll, 0 for the locked ones.
    const auto place_cells_from = [=](int first_x) {
        return [=](Widget widget, cell_place cell) { xp_place_cell(widget, cell, first_x); };
    };
    const auto place_headers_from = [=](int first_x) {
        return [=](Widget widget, cell_place cell) { xp_place_header(table, widget, cell.column, first_x); };
    };
    table->scrolling.cells.show(visible, anew, place_cells_from(x));
    table->scrolling.headers.show({0, 0, visible.first_column, visible.last_column}, anew, place_headers_from(x));

    // The locked board is cut off at axis_window::largest, so the columns end there as well. A
    // last column of -1 makes the range empty.
    const int last_locked = locked_count(*table) == 0
                                ? -1
                                : table->column_axis.at(std::min(locked_width(*table), axis_window::largest) - 1);
    table->locked.cells.show({visible.first_row, visible.last_row, 0, last_locked}, anew, place_cells_from(0));
    table->locked.headers.show({0, 0, 0, last_locked}, anew, place_headers_from(0));

    const bool has_labels = table->data->labels_shown;
    table->row_labels.show({visible.first_row, has_labels ? visible.last_row : -1, 0, 0}, anew,
                           [=](Widget widget, cell_place cell) { xp_place_row_label(table, widget, cell.row); });
}

// --- scrolling ---

static int set_bar(Widget bar, int position, int view, int total) {
    // Motif wants a slider of at least 1 that fits into the range, even for an empty table. With a
    // total of 1000 and a view of 300 the position ends at 700, so 900 becomes 700.
    const int slider = std::clamp(view, 1, std::max(total, 1));
    position = std::clamp(position, 0, std::max(total - slider, 0));
    // All in one call, since the scroll bar checks these values against each other.
    xp_set(bar,
           {{XmNminimum, 0}, {XmNmaximum, std::max(total, slider)}, {XmNsliderSize, slider}, {XmNvalue, position}});
    XtSetSensitive(bar, view < total);
    return position;
}

// Stores the positions and sets the bars but moves no cells; xp_table_show_view has to follow.
void xp_table_scroll(xp_table *table, int x, int y) {
    const int width = table->column_axis.total() - locked_width(*table);
    table->view_x = set_bar(table->horizontal_bar, x, table->view_width, width);
    table->view_y = set_bar(table->vertical_bar, y, table->view_height, table->row_axis.total());
}

// Where a scroll bar's step leads, from the position that the view has on the axis.
static int position_after(int reason, const table_axis &axis, int position, int view, int line) {
    switch (reason) {
    case XmCR_INCREMENT:
        return axis.step_forward(position, line);
    case XmCR_DECREMENT:
        return axis.step_back(position, line);
    case XmCR_PAGE_INCREMENT:
        return axis.page_forward(position, view);
    }
    // A page back is what remains, as scrolled handles drags and changed values itself.
    return axis.page_back(position, view);
}

static void scrolled(Widget bar, XtPointer data, XtPointer call_data) {
    auto *const table = static_cast<xp_table *>(data);
    const auto &change = *static_cast<const XmScrollBarCallbackStruct *>(call_data);
    if (!table->data) return;
    // With 120 locked and view_x 30, a step starts at 150 on the axis; when it leads to 200,
    // view_x becomes 80.
    const int locked = locked_width(*table);
    // For steps and pages the bar's own value is ignored: the axis gives the position, which
    // xp_table_scroll then writes to the bar.
    const bool is_free = change.reason == XmCR_VALUE_CHANGED || change.reason == XmCR_DRAG;
    if (bar == table->vertical_bar)
        xp_table_scroll(table, table->view_x,
                        is_free ? change.value
                                : position_after(change.reason, table->row_axis, table->view_y, table->view_height,
                                                 table->line_height));
    else
        xp_table_scroll(
            table,
            is_free ? change.value
                    : position_after(change.reason, table->column_axis, locked + table->view_x, table->view_width, 0) -
                          locked,
            table->view_y);
    xp_table_show_view(table, false);
}

void XpTableShowEditCell(xp_table *table, cell_place cell) {
    if (table->view_width == 0 || !has_cell(*table, cell) || !table->is_measured) return;
    const int locked = locked_width(*table);
    int x = table->view_x, y = table->view_y;
    // Locked columns don't move sideways, so for them just the row may need scrolling.
    if (cell.column >= locked_count(*table))
        x = table->column_axis.position_to_show(cell.column, locked + x, table->view_width) - locked;
    y = table->row_axis.position_to_show(cell.row, y, table->view_height);
    if (x == table->view_x && y == table->view_y) return;
    xp_table_scroll(table, x, y);
    xp_table_show_view(table, false);
}

bool xp_read_view_size(xp_table *table) {
    Widget view = table->scrolling.view;
    // Until the view has a window, the stored size stays as it was.
    if (!XtIsRealized(view)) return false;
    const int width = xp_get<Dimension>(view, XmNwidth), height = xp_get<Dimension>(view, XmNheight);
    const bool is_new = width != table->view_width || height != table->view_height;
    table->view_width = width;
    table->view_height = height;
    return is_new;
}

static void view_resized(Widget, XtPointer data, XEvent *, Boolean *) {
    auto *const table = static_cast<xp_table *>(data);
    // Has to be read before xp_read_view_size stores the new width.
    const bool is_first = table->view_width == 0;
    if (!table->data || !table->has_size || !xp_read_view_size(table)) return;
    // The same position again, to fit it to the new size: at 700 of 1000, a view that grows from
    // 300 to 500 goes back to 500.
    xp_table_scroll(table, table->view_x, table->view_y);
    xp_table_show_view(table, false);
    // While the width was 0, XpTableShowEditCell returned at once, so the current cell is brought
    // into view now.
    if (is_first) XpTableShowEditCell(table, xp_current_cell(*table));
}

void xp_add_table_scrolling(xp_table *table) {
    for (Widget bar : {table->horizontal_bar, table->vertical_bar})
        for (const char *callback : {XmNvalueChangedCallback, XmNdragCallback, XmNincrementCallback,
                                     XmNdecrementCallback, XmNpageIncrementCallback, XmNpageDecrementCallback})
            XtAddCallback(bar, callback, scrolled, table);
    // Structure events report the new size of the view's own window.
    XtAddEventHandler(table->scrolling.view, StructureNotifyMask, False, view_resized, table);
}
