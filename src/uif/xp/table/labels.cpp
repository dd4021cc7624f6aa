/*
 * Creates the labels for headers and rows once without a text, and gives them text, alignment and
 * place later, whenever they are to stand for a certain column or row.
 */
#include "uif/xp/table/labels.h"

#include "uif/xp/app/arguments.h"

#include <X11/IntrinsicP.h>
#include <Xm/Label.h>

Widget xp_create_table_label(const xp_table *table, Widget board) {
    // The label must not resize itself when its text changes, because place gives it the size of
    // its column or row. It also stays unmapped when it is managed, until someone maps it.
    xp_arguments arguments{{XmNhighlightThickness, 0},
                           {XmNshadowThickness, 0},
                           {XmNmarginWidth, 2},
                           {XmNmarginHeight, 2},
                           {XmNrecomputeSize, False},
                           {XmNmappedWhenManaged, False},
                           {XmNfontList, table->label_font}};
    Widget label = arguments.add_window_colors(table->component).create(XmCreateLabel, board, " ");
    XtOverrideTranslations(label, xp_translations(xp_no_drag));
    return label;
}

static void place(Widget label, const std::wstring &text, int justification, int x, int y, int width, int height) {
    xp_arguments({{XmNalignment, xp_alignment_of(justification)}}).add_string(XmNlabelString, text.c_str()).set(label);
    XtConfigureWidget(label, static_cast<Position>(x), static_cast<Position>(y), static_cast<Dimension>(width),
                      static_cast<Dimension>(height), 0);
}

// Columns without a justification of their own are left-aligned. The place is relative to first_x:
// a start of 100 with a grid of 1 and first_x 60 gives x = 41.
void xp_place_header(const xp_table *table, Widget label, int column, int first_x) {
    const std::vector<int> &kinds = table->data->header_just;
    const int kind = column < static_cast<int>(kinds.size()) ? kinds[column] : justification::left;
    place(label, table->columns[column].header, kind, table->column_axis.start(column) + table->grid - first_x, 0,
          table->column_axis.size(column), table->header_height);
}

// There may be fewer labels than rows; the rows behind them get an empty one, which also removes
// the text of an earlier row.
void xp_place_row_label(const xp_table *table, Widget label, int row) {
    const std::vector<std::wstring> &labels = table->data->row_labels;
    place(label, row < static_cast<int>(labels.size()) ? labels[row] : L"", justification::left, 0,
          table->row_axis.start(row) + table->grid - table->board_rows.origin, table->row_label_width,
          table->row_axis.size(row));
}
