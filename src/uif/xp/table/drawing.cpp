/*
 * Paints the table's visible cells, each of them a Motif drawn button whose record tells which
 * table and cell it stands for at the moment. Expose events, the placing of a widget and the calls
 * that redraw a cell, some rows or the selection all end in one function, which clears the cell,
 * frames it if it has the frame and puts the text on top. The cells share two pens, which have to
 * be made before anything is drawn and which change roles for a selected cell. What an empty cell
 * shows can depend on the cells to its left.
 */
#include "uif/xp/table/drawing.h"

#include "uif/xp/app/arguments.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/labels.h"
#include "uif/xp/table/layout.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/text_lines.h"
#include "uif/xp_drawing.h"

#include <X11/IntrinsicP.h>
#include <Xm/DrawnB.h>

// --- what shows in a cell ---

namespace {
struct cell_text {
    std::wstring text;
    int kind = cell_justification::by_column;
    int x = cell_margin; // where it begins; it may begin in a cell further left
    bool is_too_long = false;
};
} // namespace

static int width_of(const xp_table &table, cell_place cell) {
    return table.column_axis.size(cell.column);
}

static cell_text own_text(xp_table *table, cell_place cell) {
    cell_text own;
    own.text = shown_text(*table, cell, &own.kind);
    // Repeated text and text of several lines never count as too long, so they don't run on into
    // the next cells.
    if (own.kind == cell_justification::repeat || own.text.find(L'\n') != own.text.npos) return own;
    own.is_too_long = table->cell_texts.of_line(own.text) > width_of(*table, cell) - 2 * cell_margin;
    return own;
}

// A text that is too long for its cell goes on in the empty ones behind it, but not from the columns that stay in place
// into those that scroll.
static cell_text text_in(xp_table *table, cell_place cell) {
    const cell_text own = own_text(table, cell);
    if (!own.text.empty() || own.kind != cell_justification::by_column || table->data->auto_size) return own;
    const int locked = locked_count(*table), first = cell.column < locked ? 0 : locked;
    // The test sees the old column and the body the one before it: from column 3 with first 0 it
    // visits 2, 1 and 0.
    for (cell_place before = cell; before.column-- > first;) {
        cell_text text = own_text(table, before);
        // Empty cells are passed over. The first other one decides: its text runs on to here if it
        // is too long, otherwise it ends the search.
        if (text.text.empty() && text.kind == cell_justification::by_column) continue;
        if (!text.is_too_long) break;
        // The beginning becomes relative to the cell being drawn: if the text's column starts at 0
        // and this one at 120, x is cell_margin - 120.
        text.x += table->column_axis.start(before.column) - table->column_axis.start(cell.column);
        return text;
    }
    return own;
}

static unsigned char alignment_of(const xp_table &table, cell_place cell, const cell_text &text) {
    int kind = text.kind;
    // A text that is too long doesn't take the column's justification. It may fit into a wider
    // cell that it runs on into, and centring it there would tear it from its beginning. Columns
    // behind the end of the list are justified left.
    if (kind == cell_justification::by_column && !text.is_too_long) {
        const std::vector<int> &columns = table.data->column_just;
        kind = cell.column < static_cast<int>(columns.size()) ? columns[cell.column] : justification::left;
    }
    return xp_alignment_of(kind);
}

// --- drawing ---

static constexpr int frame_width = 4; // half of it is inside of the cell

static GC make_pen(const xp_table &table, Pixel foreground, Pixel background) {
    XGCValues values{};
    values.foreground = foreground;
    values.background = background;
    // Dashes and gaps are both 8 pixels long. The gaps of a double dash are drawn in the
    // background colour, which is why a pen needs both colours.
    values.dashes = 8;
    return XCreateGC(XtDisplay(table.top), RootWindowOfScreen(XtScreen(table.top)),
                     GCForeground | GCBackground | GCDashList, &values);
}

// The second pen is the first with its colours exchanged. Pens from an earlier call aren't freed
// here, so xp_free_table_pens has to come before another call.
void xp_make_table_pens(xp_table *table) {
    const auto foreground = xp_get<Pixel>(table->scrolling.board, XmNforeground);
    const auto background = xp_get<Pixel>(table->scrolling.board, XmNbackground);
    table->ink = make_pen(*table, foreground, background);
    table->paper = make_pen(*table, background, foreground);
}

void xp_free_table_pens(xp_table *table) {
    // Each pen is set to null as it is freed, so a second call does nothing.
    for (GC *pen : {&table->ink, &table->paper})
        if (GC old = std::exchange(*pen, nullptr)) XFreeGC(XtDisplay(table->top), old);
}

static std::wstring repeated(text_widths *widths, const std::wstring &text, int width) {
    std::wstring line;
    const int once = widths->of_line(text);
    // The last copy may stick out: a text of 7 in a width of 20 is taken three times, which makes
    // 21, and the clip cuts off the rest. A text without width would never fill the cell, so it
    // gives an empty line.
    for (int x = 0; once > 0 && x < width; x += once)
        line += text;
    return line;
}

// Takes away what of a line stands left or right of the cell: X counts places in 16 bits.
static std::wstring_view part_inside(text_widths *widths, std::wstring_view line, int *x, int width) {
    // Drops characters that end at or before the left edge and moves x along. With x at -25 and
    // characters of 10, two go and x becomes -5.
    while (!line.empty()) {
        const int first = widths->of_line(line.substr(0, 1));
        if (*x + first > 0) break;
        *x += first;
        line.remove_prefix(1);
    }
    std::size_t length = 0;
    // The character that crosses the right edge is still taken: from -5 in a width of 30, four
    // characters of 10 are kept, and the clip cuts the last.
    for (int end = *x; length < line.size() && end < width; length++)
        end += widths->of_line(line.substr(length, 1));
    return line.substr(0, length);
}

static void draw_text(xp_table *table, Widget widget, cell_place cell, GC pen) {
    const int width = width_of(*table, cell), height = table->row_axis.size(cell.row);
    const int width_for_text = std::max(width - 2 * cell_margin, 1);
    cell_text text = text_in(table, cell);
    if (text.kind == cell_justification::repeat) text.text = repeated(&table->cell_texts, text.text, width);
    // Without auto_size the clip reaches to the right edge, so that a long text joins up with its
    // continuation in the next cell.
    const int free_at_right = table->data->auto_size ? cell_margin : 0;
    XRectangle clip{0, cell_margin, static_cast<Dimension>(std::max(width - free_at_right, 0)),
                    static_cast<Dimension>(std::max(height - 2 * cell_margin, 0))};
    const int alignment = alignment_of(*table, cell, text);
    int y = cell_margin;
    for_each_line(text.text, [&](std::wstring_view line) {
        const bool fits = table->cell_texts.of_line(line) <= width_for_text;
        int x = text.x;
        if (!fits) line = part_inside(&table->cell_texts, line, &x, width);
        if (!line.empty() && y < height)
            XmStringDraw(XtDisplay(widget), XtWindow(widget), table->cell_font,
                         wstrtoXpStringLen(line.data(), static_cast<int>(line.size())).get(), pen,
                         static_cast<Position>(x), static_cast<Position>(y), static_cast<Dimension>(width_for_text),
                         fits ? alignment : XmALIGNMENT_BEGINNING, XmSTRING_DIRECTION_L_TO_R, &clip);
        // Empty lines move y on too, so they keep their height between the others.
        y += table->line_height;
    });
}

namespace {
struct cell_widget {
    xp_table *table;
    cell_place cell;
    bool is_selected; // as it was drawn
};
} // namespace

static void draw(Widget widget) {
    auto *const own = xp_user_data<cell_widget>(widget);
    xp_table *const table = own->table;
    const cell_place cell = own->cell;
    // An unrealized widget has no window to draw in, and the cell may have gone from the table
    // since the widget was placed.
    if (!XtIsRealized(widget) || !table->data || !has_cell(*table, cell)) return;
    own->is_selected = table->selected.covers(cell);
    GC ink = own->is_selected ? table->paper : table->ink, paper = own->is_selected ? table->ink : table->paper;

    Display *const display = XtDisplay(widget);
    const auto width = static_cast<unsigned>(width_of(*table, cell));
    const auto height = static_cast<unsigned>(table->row_axis.size(cell.row));
    // Drawing text with a clip can leave it set in the pen. As the cells share the pens, the fill
    // and the frame could otherwise be cut to the text area of the cell before.
    for (GC pen : {ink, paper})
        XSetClipMask(display, pen, 0);
    XFillRectangle(display, XtWindow(widget), paper, 0, 0, width, height);
    if (cell == xp_framed_cell(*table)) {
        const int style = table->adds_to_selection ? LineDoubleDash : LineSolid;
        XSetLineAttributes(display, ink, frame_width, style, CapButt, JoinMiter);
        XDrawRectangle(display, XtWindow(widget), ink, 0, 0, width, height);
    }
    draw_text(table, widget, cell, ink);
}

Widget xp_widget_of(const xp_table &table, cell_place cell) {
    return (cell.column < locked_count(table) ? table.locked : table.scrolling).cells.find(cell);
}

void xp_draw_cell(const xp_table *table, cell_place cell) {
    if (Widget widget = xp_widget_of(*table, cell)) draw(widget);
}

void xp_draw_rows(const xp_table *table, int first, int last) {
    // Goes through the widgets rather than the rows, so a long range costs no more than what is on
    // the screen. Both ends belong to the range.
    for (const widget_pool *cells : {&table->locked.cells, &table->scrolling.cells})
        for (const auto &[cell, widget] : cells->shown())
            if (cell.row >= first && cell.row <= last) draw(widget);
}

void xp_draw_selection(const xp_table *table) {
    for (const widget_pool *cells : {&table->locked.cells, &table->scrolling.cells})
        for (const auto &[cell, widget] : cells->shown())
            if (xp_user_data<cell_widget>(widget)->is_selected != table->selected.covers(cell)) draw(widget);
}

// --- the widgets ---

static void exposed(Widget widget, XtPointer, XtPointer call_data) {
    const XEvent *const event = static_cast<const XmDrawnButtonCallbackStruct *>(call_data)->event;
    // One exposure can arrive as several events, with count telling how many are still to come. As
    // the whole cell is drawn, the last one is enough.
    const bool more_follow = event && event->type == Expose && event->xexpose.count > 0;
    if (!more_follow) draw(widget);
}

Widget xp_create_cell(xp_table *table, Widget board) {
    // Without highlight and shadow the button leaves its whole area to the cell, and its border
    // serves as the grid line. Managing it doesn't map it; that is a separate step.
    xp_arguments arguments{{XmNhighlightThickness, 0},    {XmNshadowThickness, 0},
                           {XmNborderWidth, table->grid}, {XmNborderColor, XpBlackPixel(board)},
                           {XmNrecomputeSize, False},     {XmNfillOnArm, False},
                           {XmNtraversalOn, False},       {XmNmappedWhenManaged, False}};
    Widget cell = arguments.add_string(XmNlabelString, L" ")
                      .add_input_colors(table->component)
                      .create(XmCreateDrawnButton, board, "text");
    xp_keep_record(cell, new cell_widget{table, {}, false});
    XtAddCallback(cell, XmNexposeCallback, exposed, nullptr);
    XtOverrideTranslations(cell, xp_translations("<Btn3Down>: XpTablePopupPress()\n<Btn3Up>: XpTablePopupRelease()"));
    return cell;
}

xp_table *xp_table_of_cell(Widget widget) {
    return xp_user_data<cell_widget>(widget)->table;
}

void xp_place_cell(Widget widget, cell_place cell, int first_x) {
    auto *const own = xp_user_data<cell_widget>(widget);
    const xp_table &table = *own->table;
    // The record has to change before the drawing below, which reads the cell from it.
    own->cell = cell;
    XtConfigureWidget(widget, static_cast<Position>(table.column_axis.start(cell.column) - first_x),
                      static_cast<Position>(table.row_axis.start(cell.row) - table.board_rows.origin),
                      static_cast<Dimension>(width_of(table, cell)),
                      static_cast<Dimension>(table.row_axis.size(cell.row)), static_cast<Dimension>(table.grid));
    // A widget that only moves may get no expose event, and would go on showing the cell it stood
    // for before.
    draw(widget);
}
