// Answers for the parts of the framework that aren't built yet. Whatever is there goes before these; the file goes with
// the last of them.
#include "uif/callbacks.h"
#include "uif/xp_drawing.h"
#include "uif/xp_table.h"

#define absent [[gnu::weak]]

// Tables.
absent int uif_table_set_items(const char *, const char *, int, const void *, uif_attr *, int) {
    return 4;
}

absent int _uif_table_navigate_cb_source(const table_navigation *navigation) {
    return navigation->kind;
}
absent int _uif_table_update_mods(uif_component *, const number_pair *, const wchar_t *) {
    return 0;
}
absent int _uif_table_set_edited_cell(uif_component *, const number_pair *) {
    return 0;
}
absent int _uif_table_set_begin_edit_cell(uif_component *, const number_pair *) {
    return 0;
}
absent int _uif_id_table_set_current_cell(uif_component *, int, int, int, int) {
    return 0;
}
absent int _uif_id_table_set_row_names(uif_component *, int, wchar_t **) {
    return 0;
}
absent int _uif_id_table_set_col_names(uif_component *, int, wchar_t **) {
    return 0;
}
absent wchar_t **_uif_id_table_row_names(uif_component *) {
    return nullptr;
}
absent wchar_t **_uif_id_table_col_names(uif_component *) {
    return nullptr;
}
absent wchar_t *uif_table_get_line_(const char *, const char *, int, int, int) {
    return nullptr;
}

absent void _uifTableNavigateCB(uif_component *table, int row, int column, int by_user) {
    table_navigation target{row, column, by_user ? 1 : 2};
    if (row >= 0) uif_id_callback(table, reason::navigate, &target);
}
absent int _uif_table_process_begin_edit(uif_component *table, number_pair *cell) {
    return uif_id_callback(table, reason::begin_edit, cell);
}
absent int _uif_table_process_edit_cell(uif_component *table, number_pair *cell) {
    return uif_id_callback(table, reason::edit, cell);
}
absent const wchar_t *_uif_table_display_string(uif_component *, const wchar_t *text, int *kind) {
    *kind = cell_justification::by_column;
    return text;
}

// The server, for programs without the widget layer.
absent const char *XpServerVendor() {
    return nullptr;
}
absent int XpAllocColor(int, const wchar_t *, const int *, int **) {
    return 1;
}
