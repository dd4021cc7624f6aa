// The widget of tables: cells in rows and columns, with headers, labels beside the rows, columns that stay in place
// while the others scroll, and editors for what the cells hold. The widget keeps the cells, the class InputTable what
// stands in TableData; the widget reads it there, and tells the class what the user does.
#pragma once
#include "uif/class_data.h"
#include "uif/table_calls.h"

namespace column_kind {
enum : int { text = 115, check = 116, option = 117 };
}

// What the cells of a column hold: any text, or the name of one of its options. A check column has two, "0" and "1".
struct table_column_type {
    int column = 0; // from 0
    int kind = column_kind::text;
    std::vector<std::wstring> names;
    std::vector<std::wstring> labels; // what the user sees in place of the names; empty where that is the same
};

namespace selection_type {
enum : int { cell = 1, row = 2, column = 3 };
}

struct xp_table;

// What the widget reads. The class changes it, and then tells the widget.
struct TableData {
    uif_component *component = nullptr;
    struct xp_table *xp_table = nullptr; // belongs to the widget layer; null while there is no widget

    int rows = 0, columns = 5;
    int current_row = -1, current_column = 0;  // the cell that the user is at; row -1 for none
    int visible_rows = 0, visible_columns = 0; // how large the table is at first, in characters; 0 for all of it
    bool auto_size = true;                     // are columns as wide, and rows as high, as their texts need
    std::vector<number_pair> column_widths;    // {column from 1, characters}, where they aren't as DefaultCell says
    std::vector<int> column_just, header_just; // a justification for each column
    std::vector<std::wstring> row_labels;      // may be fewer than rows
    bool labels_shown = false;                 // does the table have row labels
};

// What the widget's calls take beyond the attributes of ids.h. attribute::cell says which cell the attributes behind it
// mean.
namespace table_attribute {
enum : int {
    header_texts = 53,       // const wchar_t *const *, one for each column
    editable_cells = 74,     // number_pair *, growable: {column from 1, 0 or 1}, before what Editable says
    multi_line_columns = 75, // number_pair *, growable: {column from 1, 0 or 1}
    all_headers = 77,        // inquiry: const std::vector<std::wstring> *
    relayout = 85,           // the texts or sizes have changed
    active_cell = 87,        // cell_place *: acts as if the user had activated the cell; inquiry: pointer, null outside
                             // of the callbacks of reason::activate
    inserted_texts = 279,    // const wchar_t *const *: the cells of columns that actual_columns adds, row by row
    column_position = 281,   // int, from 0: where actual_columns adds or removes columns
    some_headers = 282,      // table_headers *
    column_types = 287,      // const std::vector<table_column_type> *, one for each column
    edited_cell = 4109,      // cell_place *: reports the cell as edited; inquiry: table_edit, only while that happens
};
}

// The others take:
//   cell             cell_place *
//   value            const wchar_t *, of one cell; inquiry: pointer to the widget's own text, null outside of the table
//   row_count        int; at attribute::cell when that is given, else at the end
//   actual_columns   int
//   line_count       int, and then lines: const wchar_t *const *, the texts from attribute::cell on, or of new rows. A
//                    missing text is an empty one. Inquiry: the lines of a cell's text, or without a cell the rows
//   selected_cells   table_cells *, null for none
//   selected_pairs, modified_cells  inquiry: const table_cells *; modifying modified_cells empties it
//   cell_modified    marks the cell as modified
//   current_cell     table_navigation *
//   set_selection_policy  0 one cell at a time, 2 nothing, 1 and 3 any number
//   row_heights      number_pair *, growable: {row from 1, lines}; before the table is shown
struct table_headers {
    int count;
    const wchar_t *const *texts;
};
struct table_edit {
    cell_place cell;
    const wchar_t *text;
};

// --- the widget; xp/table/create.cpp ---

// The component's class data is its TableData from before the creation until after the destruction.
Widget XpTableCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpTableDestroy(Widget widget);
uif_component *XpTableWidgetToID(Widget widget); // null for null

// --- xp/table/modify.cpp ---

// Modifying and inquiring report what is wrong, go on with the other attributes, and answer 0.
int XpTableModify(uif_component *component, Widget widget, uif_attr *attributes, int n);

// --- xp/table/inquire.cpp ---

int XpTableInquire(uif_component *component, Widget widget, uif_attr *attributes, int n);

// --- what shows; xp/table/layout.cpp ---

int XpTableManage(Widget widget);
int XpTableUnmanage(Widget widget); // also forgets the selection, what was modified, and the current cell
int XpTableSetSensitive(uif_component *component, int sensitive);
void XpTableUpdateTexts(TableData *data);     // they show otherwise than before
void XpTableUpdateRowLabels(TableData *data); // row_labels or labels_shown has changed

// --- xp/table/reports.cpp ---

int XpTableSetEditorNavigationMode(uif_component *component, int in_text); // do left and right stay inside the text

// --- what the class does with it; classes/table/table_reports.cpp ---

// The callbacks that run may change the table, or destroy it.
void _uifTableNavigateCB(uif_component *table, int row, int column, int by_user); // from 0; row -1 for no cell
int _uif_table_process_begin_edit(uif_component *table, cell_place *cell);        // may the user edit it
int _uif_table_process_edit_cell(uif_component *table, cell_place *cell);         // 0 when the edit is refused

// The text as the user gets to see it. Kind becomes a justification, cell_justification::repeat, or by_column.
namespace cell_justification {
enum : int { repeat = 104, by_column = 105 };
}
const wchar_t *_uif_table_display_string(uif_component *table, const wchar_t *text, int *kind);
