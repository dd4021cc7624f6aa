// What the class InputTable keeps of a table beyond what its widget reads. What was given with the table, in its
// resource file, stays as it was given, whatever the application sets later.
#pragma once
#include "uif/classes/table/column_settings.h"
#include "uif/xp_table.h"

struct table_record : TableData {
    bool is_sensitive = true;
    int selection_type = selection_type::cell;
    std::vector<table_column_type> column_types;                  // one for each column
    std::vector<int> file_columns, file_headers, file_row_labels; // whose texts are file names; they count from 1
    table_display_hook display{};
    wchar_t **row_names = nullptr, **column_names = nullptr; // growable arrays, for trails

    // What was given with the table.
    struct {
        int columns = 0, visible_rows = 0, visible_columns = 0, locked_columns = 0; // 0 where nothing was given
        std::vector<number_pair> column_widths, column_just, header_just;
        std::vector<std::wstring> row_labels;
        std::vector<table_column_type> column_types;
        std::vector<int> file_columns, file_headers, file_row_labels;
    } given;
};

// Null while the component has no widget, or is no table.
inline table_record *table_of(const uif_component *component) {
    const bool is_table = component && component->class_id == component_class::input_table;
    return is_table ? static_cast<table_record *>(class_data_of<TableData>(component)) : nullptr;
}

// What the class takes beyond the attributes of the widget (uif/xp_table.h).
namespace table_setting {
enum : int {
    row_label_count = 272,   // int, with row_label_texts
    row_label_texts = 273,   // const wchar_t *const *
    new_column_count = 280,  // int, with column_position: columns to add; -1 for as many as the items need
    editor_navigation = 284, // int: do left and right stay inside the text that is being edited
    display_function = 285,  // table_display_hook *
};
}

// --- table_reports.cpp ---

// What kind of thing {row, column} is: a row has column -1, a column row -1.
int _uifTableIsValidCoord(int rows, int columns, int row, int column, int selection_type);

// The table whose edit is being reported. Whoever changes its structure or contents takes the lock away, and the edit
// fails.
void _uif_table_set_lock(uif_component *table);
uif_component *_uif_table_query_lock();
void _uif_table_update_lock(uif_component *table); // takes it away from this table
