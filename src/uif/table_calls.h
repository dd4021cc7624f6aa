// Tables of texts that the user edits. An application names a table by its window and its own name; rows and columns
// count from 0. Calls answer 0 when done and 4 when refused, with a message, unless it is said otherwise. Texts and
// arrays that a call hands out are valid until the next call of the same function.
//
// The line of a resource file says how many columns the table begins with, which are 5 without ActualColumns. Each row
// takes as many texts:
//
//     list "" InputTable ActualColumns 2 Headers ( Part Number ) Editable
//
//     const wchar_t *const texts[] = {L"Bolt", L"120", L"Washer", L"400", L"Seal", L"16"};
//     uif_table_set_rows("parts", "list", 3, texts);
//
// Attributes in that line count columns from 1. Widths and justifications are pairs, with a comma:
//
//     ColumnWidths ( 1, 16 2, 8 ) ColumnJustify ( 2, right )
//
// With SelectionType Row the user selects whole rows, which are cells of column -1. Tables don't sort.
//
// A cell has the new text while the user still types. reason::edit comes after Return, or on the way to another cell;
// to refuse the text, put the old one back. When the user presses a button instead, it doesn't come: there,
// uif_table_get_mod_cells tells what was changed.
//
// When its window shows, a table is as large as its cells, so fill it before. VisibleRows and VisibleColumns ask for
// another size, in lines and in characters.
#pragma once
#include "uif/attribute_values.h"
#include "uif/class_data.h"
#include "uif/types.h"

#include <concepts>
#include <span>

// --- structure and contents; classes/table/structure_calls.cpp ---

// Takes all rows away, and leaves as many columns as there are headers.
int uif_table_set_headers(const char *window, const char *component, int count, const wchar_t *const *headers,
                          uif_attr *attributes = nullptr, int n = 0);
int uif_table_set_row_labels(const char *window, const char *component, int count, const wchar_t *const *labels);

// The texts of cells, row by row; null for empty cells. An array, a vector or a span tells how many there are, and a
// call that needs more is refused with an error. Of a mere pointer (wchar_t **) nobody knows it.
struct table_items {
    const void *texts;
    int count = -1; // unknown

    table_items(const void *texts) : texts(texts) {}
    table_items(std::span<const wchar_t *const> given) : texts(given.data()), count(static_cast<int>(given.size())) {}
    template <std::convertible_to<std::span<const wchar_t *const>> Texts>
    table_items(const Texts &given) : table_items(std::span<const wchar_t *const>(given)) {}
};

// Fill the whole table, or add to it. With a count of -1 the items are the narrow name of a file that has them. Row or
// column -1 is the end.
int uif_table_set_items(const char *window, const char *component, int count, table_items items,
                        uif_attr *attributes = nullptr, int n = 0);
int uif_table_set_rows(const char *window, const char *component, int rows, table_items items,
                       uif_attr *attributes = nullptr, int n = 0);
int uif_table_append_rows(const char *window, const char *component, int rows, table_items items,
                          uif_attr *attributes = nullptr, int n = 0);
int uif_table_insert_rows(const char *window, const char *component, int row, int rows, table_items items,
                          uif_attr *attributes = nullptr, int n = 0);
int uif_table_append_columns(const char *window, const char *component, int columns, table_items items,
                             uif_attr *attributes = nullptr, int n = 0);
int uif_table_insert_columns(const char *window, const char *component, int column, int columns, table_items items,
                             uif_attr *attributes = nullptr, int n = 0);

// From the row or column on; -1 takes the last ones.
int uif_table_delete_rows(const char *window, const char *component, int row, int count);
int uif_table_delete_columns(const char *window, const char *component, int column, int count);

int uif_table_row_count(const char *window, const char *component); // -1 when there is no such table
int uif_table_column_count(const char *window, const char *component);

// These two answer how many there are, -1 when there is no such table.
int uif_table_get_headers(const char *window, const char *component, const wchar_t *const **headers);
int uif_table_get_row_labels(const char *window, const char *component, const wchar_t *const **labels);

// --- cells; classes/table/cell_calls.cpp ---

int uif_table_set_value(const char *window, const char *component, int row, int column, const wchar_t *text);
int uif_table_query_value(const char *window, const char *component, int row, int column, const wchar_t **text);

// One line of a cell's text; null where there is none.
wchar_t *uif_table_get_line_(const char *window, const char *component, int row, int column, int line);

// What a cell holds. Attributes to ask for, with the addresses of the caller's variables: the kind of its column (int,
// a column_kind), and how many options it has (int), with their names and labels (const wchar_t *const *, null for
// text). To modify: the text; it has the number of the kind, which nobody can modify.
namespace table_cell_attribute {
enum : int { option_count = 10260, option_names = 10261, option_labels = 10262, kind = 10263, text = 10263 };
}
int uif_table_query_cell(const char *window, const char *component, int row, int column, const uif_attr *attributes,
                         int n);
int uif_table_modify_cell(const char *window, const char *component, int row, int column, const uif_attr *attributes,
                          int n);

// None clears the selection. The last two answer how many cells there are, and -1 when there is no such table.
int uif_table_set_selections(const char *window, const char *component, const cell_place *cells, int count);
int uif_table_get_selections(const char *window, const char *component, const cell_place **cells);
int uif_table_get_mod_cells(const char *window, const char *component, const cell_place **cells); // by the user
int uif_table_reset_mod_cells(const char *window, const char *component);                         // 0

// The cell that the user is at; -1 and -1 for none.
int uif_table_get_current_cell(const char *window, const char *component, int *row, int *column);
int uif_table_set_current_cell(const char *window, const char *component, int row, int column);

// The cell whose callbacks of reason::activate run, or which is to be activated as if the user did it.
int uif_table_get_active_cell(const char *window, const char *component, int *row, int *column);
int _uif_table_set_active_cell(const char *window, const char *component, int row, int column);

// For callbacks of reason::edit: the cell and its new text.
int uif_table_get_edited_cell(uif_callback_info *info, int *row, int *column, const wchar_t **text);
int _uif_table_get_edited_cell(const char *window, const char *component, int *row, int *column, const wchar_t **text);

// While a text is edited, left and right move in it (1), or to other cells (0).
int uif_table_set_editor_navigation(const char *window, const char *component, int mode);

// --- names in trails; classes/table/table_names.cpp ---

// Trails call rows and columns by these names, so that they find them in another order too.
int uif_table_set_row_names(const char *window, const char *component, int count, const wchar_t *const *names);
int uif_table_set_col_names(const char *window, const char *component, int count, const wchar_t *const *names);

// --- a whole table in one call; classes/table/table_config.cpp ---

// A description that is filled step by step, and then applied. Both calls that apply it free it, and clear the caller's
// variable, whatever happens.
//
//     table_config *parts = uif_table_init_info(3, 0);
//     uif_table_set_info(parts, 0, table_info::header, L"Part");
//     uif_table_set_info(parts, 2, table_info::check, labels);
//     uif_table_configure("parts", "list", &parts);
struct table_config;
namespace table_info {
enum : int {
    header = 100,       // const wchar_t *
    editable = 101,     // int
    multi_line = 103,   // int
    justify = 104,      // a justification
    row_label = 105,    // const wchar_t *; the index is a row
    file_column = 106,  // 1: its texts are file names
    file_header = 107,  // 1
    file_label = 108,   // 1; the index is a row
    visible_rows = 109, // int; no index, as with visible_columns, display and locked_columns
    visible_columns = 110,
    width = 111,          // int, in characters
    justify_header = 112, // a justification
    display = 113,        // table_display_function *, and its data
    locked_columns = 114, // int: how many stay in place while the others scroll
    text = 115,
    check = 116,  // const wchar_t *const *: what stands for off and on
    option = 117, // int, const wchar_t *const * and const wchar_t *const *: options, their names, and null or labels
};
}
table_config *uif_table_init_info(int columns, int rows);
table_config *uif_table_init_column_info(int columns); // without row labels
int uif_table_set_info(table_config *config, int index, int type, uif_data value = 0, uif_data second = 0,
                       uif_data third = 0);
int uif_table_set_column_info(table_config *config, int column, int type, uif_data value = 0, uif_data second = 0,
                              uif_data third = 0);

// The first makes a new table without rows, the second changes headers, labels, widths and what is editable.
int uif_table_configure(const char *window, const char *component, table_config **config,
                        uif_attr *attributes = nullptr, int n = 0);
int uif_table_update(const char *window, const char *component, table_config **config, uif_attr *attributes = nullptr,
                     int n = 0);

// Rewrites each text before the user sees it. Kind becomes a justification, or a cell_justification (uif/xp_table.h).
// The info names the table.
using table_display_function = const wchar_t *(const wchar_t *text, uif_word data, uif_callback_info *info, int *kind);
struct table_display_hook {
    table_display_function *function;
    uif_word data;
};

// --- for the framework itself: navigation; classes/table/table_reports.cpp ---

// The call data of a table's reason::navigate.
struct table_navigation {
    cell_place cell;
    int kind;
    enum { by_user = 1, by_application = 2 };
};
int _uif_table_navigate_cb_source(const table_navigation *navigation); // its kind

// --- trails; classes/table/cell_calls.cpp ---

int _uif_table_update_mods(uif_component *table, const cell_place *cell, const wchar_t *text);
int _uif_table_set_edited_cell(uif_component *table, const cell_place *cell);
int _uif_table_set_begin_edit_cell(uif_component *table, const cell_place *cell);
int _uif_id_table_set_current_cell(uif_component *table, int row, int column, int kind, int from_trail);

// --- names; classes/table/table_names.cpp ---

// Growable arrays; null for none.
int _uif_id_table_set_row_names(uif_component *table, int count, const wchar_t *const *names);
int _uif_id_table_set_col_names(uif_component *table, int count, const wchar_t *const *names);
wchar_t **_uif_id_table_row_names(uif_component *table);
wchar_t **_uif_id_table_col_names(uif_component *table);

// --- items; classes/table/structure_calls.cpp ---

// The cells that uif_manage_text has gathered.
int uif_table_set_items_low(const char *window, const char *component, int count, const wchar_t *const *items,
                            const uif_attr *attributes, int n);
