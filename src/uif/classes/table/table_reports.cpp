// What the widget of a table reports, and what it asks: the callbacks of navigation and editing, and the form in which
// a text shows.
#include "uif/callbacks.h"
#include "uif/classes/component_access.h"
#include "uif/classes/table/table_record.h"

int _uifTableIsValidCoord(int rows, int columns, int row, int column, int type) {
    // With 5 rows and 3 columns, {4,2} is a cell, {4,-1} a row and {-1,2} a column; {-1,-1} is
    // none of them.
    const bool is_row = row >= 0 && row < rows, is_column = column >= 0 && column < columns;
    switch (type) {
    case selection_type::cell:
        return is_row && is_column;
    case selection_type::row:
        return is_row && column == -1;
    case selection_type::column:
        return row == -1 && is_column;
    }
    return 0;
}

// --- navigation ---

void _uifTableNavigateCB(uif_component *component, int row, int column, int by_user) {
    table_record *const table = table_of(component);
    if (!table) return;
    // Kept before the application is called, and also when it isn't called, because
    // move_current_cell starts from these numbers.
    table->current_row = row;
    table->current_column = column;
    table_navigation target{{row, column}, by_user ? table_navigation::by_user : table_navigation::by_application};
    // Row -1 means that no cell is current any more, which the application isn't told.
    if (table->is_sensitive && row != -1) uif_id_callback(component, reason::navigate, &target);
}

int _uif_table_navigate_cb_source(const table_navigation *navigation) {
    return navigation->kind;
}

// --- editing ---

static uif_component *edited_table;

void _uif_table_set_lock(uif_component *table) {
    edited_table = table;
}
uif_component *_uif_table_query_lock() {
    return edited_table;
}
void _uif_table_update_lock(uif_component *table) {
    // The edit of another table keeps its lock.
    if (edited_table == table) edited_table = nullptr;
}

int _uif_table_process_begin_edit(uif_component *table, cell_place *cell) {
    return uif_id_callback(table, reason::begin_edit, cell);
}

int _uif_table_process_edit_cell(uif_component *table, cell_place *cell) {
    // Has to be set before the callback: if it is gone afterwards, the application has changed the
    // table in the meantime and the edit fails.
    _uif_table_set_lock(table);
    uif_id_callback(table, reason::edit, cell);
    if (_uif_table_query_lock()) return 1;
    uif_warning(warning_type::error, "Structure Change to table:  within UIF_EDIT callback");
    return 0;
}

// --- texts ---

const wchar_t *_uif_table_display_string(uif_component *component, const wchar_t *text, int *kind) {
    const table_record *const table = table_of(component);
    // Holds unless the display function chooses otherwise.
    int shown_as = cell_justification::by_column;
    if (table && table->display.function) {
        uif_callback_info info{component, -1, nullptr};
        text = table->display.function(text, table->display.data, &info, &shown_as);
        // Null from the function shows as an empty text; without a function, the text passes as it
        // came.
        if (!text) text = L"";
    }
    if (kind) *kind = shown_as;
    return text;
}
