// How large columns and rows are, and where the parts of a table stand around them. From left to right there are the
// row labels, the columns that stay in place, and those that scroll; from top to bottom the edit area, the headers and
// the cells.
#include "uif/xp/table/layout.h"

#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/text_lines.h"
#include "uif/xp/table/user_selection.h"
#include "uif/xp/table/view.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"
#include "uif/xp_windows.h"

#include <algorithm>

constexpr int largest_cell = 8000; // pixels: a view with one at each edge stays below X's 32767

// --- sizes ---

static int widest_text(xp_table *table, const table_column &column) {
    // The widths are the keys and are sorted, so the last one is the widest. The labels of the
    // options count too, as the user may choose any of them.
    int widest = column.text_widths.empty() ? 0 : column.text_widths.rbegin()->first;
    if (has_options(column)) {
        int kind;
        for (const std::wstring &label : column.options.labels)
            widest = std::max(
                widest, table->cell_texts.of_text(_uif_table_display_string(table->component, label.c_str(), &kind)));
    }
    return widest;
}

static table_axis measure_columns(xp_table *table) {
    const int count = static_cast<int>(table->columns.size());
    // Widths in characters: the default for all columns, then those the component wants. Its
    // columns count from 1, so column 1 sets characters[0]; numbers outside the table are ignored.
    std::vector<int> characters(count, table->default_cell.first);
    for (const auto &[column, wanted] : table->data->column_widths)
        if (column >= 1 && column <= count) characters[column - 1] = wanted;

    table_axis axis;
    // The widest demand wins: 10 characters of 8 pixels ask for 80, a header of 95 makes it 95,
    // and the margins on both sides come on top. The cells' own texts count just with auto_size.
    axis.measure(0, count, table->grid, [&](int index) {
        const table_column &column = table->columns[index];
        int width = characters[index] * table->character_width;
        if (table->data->auto_size) width = std::max(width, widest_text(table, column));
        width = std::max(width, table->label_texts.of_text(column.header));
        return std::clamp(width + 2 * cell_margin, 1, largest_cell);
    });
    return axis;
}

static void measure_rows(xp_table *table) {
    // Measures from measured_rows on and keeps what is known of the rows before: with 50 measured
    // and 53 there, rows 50 to 52 are done. Whoever changes the height of an earlier row has to
    // lower measured_rows first.
    const int count = static_cast<int>(table->rows.size());
    table->row_axis.measure(table->measured_rows, count, table->grid, [&](int index) {
        int &lines = table->rows[index].lines;
        // 0 means not counted yet. The count is kept in the row, so measuring again doesn't go
        // through its text again.
        if (lines == 0) lines = count_lines(*table, index);
        // The grid line is taken out of the height: two lines of 16 pixels with a grid of 1 leave
        // 31 for the cell.
        return std::clamp(lines * table->line_height - table->grid, 1, largest_cell);
    });
    table->measured_rows = count;
}

// Answers whether columns or rows have moved, so that the parts must be placed again.
static bool measure(xp_table *table) {
    // Both are read before measure_rows, which overwrites them.
    const int first_moved_row = table->measured_rows, rows_before = table->row_axis.count();
    measure_rows(table);
    table_axis columns = measure_columns(table);
    // The old columns are compared before they are replaced below. For rows it's enough that some
    // were measured again or that their number changed; their heights aren't compared.
    const bool moved = columns != table->column_axis || first_moved_row < table->row_axis.count() ||
                       rows_before != table->row_axis.count();
    table->column_axis = std::move(columns);

    // All headers are as high as the one with the most lines.
    int header_lines = 1;
    for (const table_column &column : table->columns)
        header_lines = std::max(header_lines, line_count(column.header));
    unsigned short height;
    XpGetFontDims(table->label_font, nullptr, &height);
    table->header_height = header_lines * height + 2 * cell_margin;
    return moved;
}

// --- where the parts stand ---

constexpr int line_width = 2;
constexpr int view_border = 2;             // shows in another colour when the table has the focus
constexpr int view_edge = view_border + 2; // with the scroll bars' highlight beside it

// Their sizes come first: Motif drops one that comes along with offsets.
static void put(Widget part, int x, int y, int width, int height) {
    // A negative size leaves the part's own alone. A size of 0 becomes 1, since X has no empty
    // windows.
    if (width >= 0) xp_set(part, {{XmNwidth, std::max(width, 1)}});
    if (height >= 0) xp_set(part, {{XmNheight, std::max(height, 1)}});
    xp_set(part, {{XmNleftOffset, x}, {XmNtopOffset, y}});
}

// A size of -1 follows the form.
static void place_parts(const xp_table &table) {
    // Adds up from left to right. With row labels 60 wide, labels_end is 62; locked columns of 100
    // with a grid of 1 make 101, so locked_end is 62 + 101 + 4 = 167 and the cells begin at 171.
    // Without labels and locked columns they begin at 0.
    constexpr int free = -1;
    const bool has_labels = table.data->labels_shown, has_locked = locked_count(table) > 0;
    const int labels_end = has_labels ? table.row_label_width + line_width : 0;
    const int locked = std::min(locked_width(table) + table.grid, axis_window::largest);
    const int locked_end = labels_end + locked + 2 * view_border;
    const int cells_x = has_locked ? locked_end + 2 * line_width : labels_end;
    const int header_y = table.edit_height;
    const int cells_y = header_y + table.header_height + line_width;

    put(table.row_label_view, 0, cells_y + view_edge, table.row_label_width, free);
    put(table.row_label_line, labels_end - line_width, header_y, free, free);
    // Stands higher than the row labels by its border, so that its contents begin level with them,
    // at cells_y + view_edge.
    put(table.locked.view, labels_end, cells_y + view_edge - view_border, locked, free);
    put(table.locked.header_view, labels_end + view_border, header_y, locked, table.header_height);
    put(table.locked_line, locked_end + line_width / 2, header_y, free, free);
    put(table.scrolling.header_view, cells_x + view_edge, header_y, free, table.header_height);
    put(table.edit_line, 0, std::max(header_y - line_width, 0), free, free);
    put(table.header_line, 0, cells_y - line_width, free, free);
    put(table.scrolled_window, cells_x, cells_y, free, free);
}

static void show_part(Widget part, bool shows) {
    if (shows)
        XtManageChild(part);
    else
        XtUnmanageChild(part);
}

// Goes by the same conditions as place_parts. A part that isn't wanted may get an odd offset
// there, such as -2 for the line beside absent row labels, but it isn't managed.
static void show_parts(const xp_table &table) {
    show_part(table.edit_line, table.edit_height > 0);
    for (Widget part : {table.row_label_view, table.row_label_line})
        show_part(part, table.data->labels_shown);
    for (Widget part : {table.locked.view, table.locked.header_view, table.locked_line})
        show_part(part, locked_count(table) > 0);
}

// The table is as large as its cells, or as the component wants, but no larger than the screen.
static void set_first_size(const xp_table &table) {
    // The least size holds for the scrolled window, the largest for the whole form. The offsets of
    // the scrolled window, which place_parts has set, already include the locked columns; that's
    // why their width is taken off here and why xp_table_update has to run before.
    constexpr int least_width = 100, least_height = 50;
    const TableData &data = *table.data;
    const int chrome = view_edge + table.bar_space, locked = locked_width(table);
    // The visible columns count in characters, not in columns of the table: 80 of 8 pixels make
    // 640, plus the grid.
    const int width = data.visible_columns ? data.visible_columns * table.character_width + table.grid - locked
                                           : table.column_axis.total() - locked;
    const int height = data.visible_rows ? data.visible_rows * table.line_height + table.grid : table.row_axis.total();
    const int around_x = xp_get<int>(table.scrolled_window, XmNleftOffset);
    const int around_y = xp_get<int>(table.scrolled_window, XmNtopOffset);
    int most_width, most_height;
    XpGetScreenSize(&most_width, &most_height);
    // Limits of the application, if there are any, can lower the screen's size but not raise it.
    if (unsigned short limit_width, limit_height; XpGetSizeLimits(&limit_width, &limit_height)) {
        most_width = std::min<int>(most_width, limit_width);
        most_height = std::min<int>(most_height, limit_height);
    }
    xp_set(table.form, {{XmNwidth, std::min(std::max(width + chrome, least_width) + around_x, most_width)},
                        {XmNheight, std::min(std::max(height + chrome, least_height) + around_y, most_height)}});
}

// Does what has become due since the last time. A change clears is_measured or is_placed, or notes
// the changed rows, and then calls this. Placing draws everything, so changed rows are drawn by
// themselves just when nothing had to be placed. Before the table is first managed nothing
// happens, and the flags keep what is due.
void xp_table_update(xp_table *table) {
    if (!table->has_size) return;
    // Measuring can make placing necessary but never cancels it: when is_placed was false already,
    // it stays false.
    if (!std::exchange(table->is_measured, true)) table->is_placed &= !measure(table);
    if (!std::exchange(table->is_placed, true)) {
        show_parts(*table);
        place_parts(*table);
        // The size of the view can be read once the parts have their places, and scrolling and
        // showing rely on it.
        xp_read_view_size(table);
        xp_table_scroll(table, table->view_x, table->view_y);
        xp_table_show_view(table, true);
    } else if (table->last_changed_row >= 0) {
        xp_draw_rows(table, table->first_changed_row, table->last_changed_row);
    }
    // An empty range, for the next changes.
    table->first_changed_row = INT_MAX;
    table->last_changed_row = -1;
}

void XpTableUpdateTexts(TableData *data) {
    xp_table *const table = data->xp_table;
    if (!table) return;
    // Comes first, because the columns are measured with these widths. Placing is asked for as
    // well, since other texts have to be drawn even if they leave the sizes as they were.
    measure_texts(table);
    table->is_measured = table->is_placed = false;
    xp_table_update(table);
}

void XpTableUpdateRowLabels(TableData *data) {
    xp_table *const table = data->xp_table;
    if (!table) return;
    // Starts at 1, so that the width is valid without any labels. Columns and rows don't depend on
    // it, so it's enough to place the parts again.
    table->row_label_width = 1;
    for (const std::wstring &label : data->row_labels)
        table->row_label_width = std::max(table->row_label_width, table->label_texts.of_text(label));
    table->row_label_width += 2 * cell_margin;
    table->is_placed = false;
    xp_table_update(table);
}

int XpTableManage(Widget widget) {
    auto *const table = xp_user_data<xp_table>(widget);
    if (!table || !table->data) return 0;
    // The first time, the order matters: has_size lets xp_table_update work at all, the edit area
    // has to be there before since its height moves everything below it, and the first size needs
    // the offsets that come out of the update.
    const bool is_first = !std::exchange(table->has_size, true);
    if (is_first) XpTableInvokeEditArea(table);
    xp_table_update(table);
    if (is_first) set_first_size(*table);
    table->modified.clear();
    XpTableSetText(table);
    XtManageChild(widget);
    return 1;
}

int XpTableUnmanage(Widget widget) {
    auto *const table = xp_user_data<xp_table>(widget);
    if (!table || !table->data) return 0;
    // The editor goes while the table still has its current cell and selection, which are reset
    // below.
    xp_close_editor(table);
    XtUnmanageChild(widget);
    xp_clear_selection(table);
    table->modified.clear();
    // Row -1 means no current cell. An edit that was under way is dropped here and not reported.
    table->data->current_row = -1;
    table->data->current_column = 0;
    table->is_changed = false;
    // Goes back to the first column but keeps the rows where they were. As is_placed is cleared
    // afterwards, managing the table again places and draws it anew.
    xp_table_scroll(table, 0, table->view_y);
    table->is_placed = false;
    return 1;
}

int XpTableSetSensitive(uif_component *component, int sensitive) {
    const auto *const data = class_data_of<TableData>(component);
    xp_table *const table = data ? data->xp_table : nullptr;
    if (!table) return 1;
    if (!sensitive) xp_close_editor(table);
    const bool ends_edit = !sensitive && table->is_changed; // the callbacks may close the window
    // An unfinished edit is reported before the views become insensitive. When that fails, the
    // table isn't touched any more, and the views stay as they were.
    if (ends_edit && !XpTableProcessValidEdit(table, xp_current_cell(*table), true)) return 1;
    for (const table_pane *pane : {&table->scrolling, &table->locked})
        XtSetSensitive(pane->view, sensitive != 0);
    xp_draw_rows(table, 0, data->rows);
    XpTableSetText(table);
    return 1;
}
