// Tables, as far as the core records and replays what the user does in them.
#pragma once
#include "uif/class_data.h"
#include "uif/types.h"

// The call data of a table's reason::navigate; it counts from 0.
struct table_navigation {
    int row, column;
    int kind;
};
int _uif_table_navigate_cb_source(const table_navigation *navigation); // its kind

// Cells are {column, row} from 1 in these, {row, column} from 0 in the others.
int _uif_table_update_mods(uif_component *table, const number_pair *cell, const wchar_t *text);
int _uif_table_set_edited_cell(uif_component *table, const number_pair *cell);
int _uif_table_set_begin_edit_cell(uif_component *table, const number_pair *cell);

int _uif_id_table_set_current_cell(uif_component *table, int row, int column, int kind, int from_trail);

// Names by which trails call rows and columns; growable arrays, null for none.
int _uif_id_table_set_row_names(uif_component *table, int count, wchar_t **names);
int _uif_id_table_set_col_names(uif_component *table, int count, wchar_t **names);
wchar_t **_uif_id_table_row_names(uif_component *table);
wchar_t **_uif_id_table_col_names(uif_component *table);

// The cells row by row, as with uif_manage_text; none empties the table.
int uif_table_set_items(const char *window, const char *component, int count, const void *items, uif_attr *attributes,
                        int n);

// One line of a cell's text, valid until the next call; null where there is none.
wchar_t *uif_table_get_line_(const char *window, const char *component, int row, int column, int line);
