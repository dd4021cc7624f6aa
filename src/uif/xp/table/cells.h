// What the cells of a table hold, and how rows and columns come and go. What is changed here shows with the next
// xp_table_update.
#pragma once
#include "uif/xp/table/table.h"

inline bool has_cell(const xp_table &table, cell_place cell) {
    return cell.row >= 0 && cell.row < static_cast<int>(table.rows.size()) && cell.column >= 0 &&
           cell.column < static_cast<int>(table.columns.size());
}
inline bool has_options(const table_column &column) {
    return column.kind != column_kind::text;
}

// Of cells that are there. The value is what the application works with, the label what stands for it; both may show
// in yet another form, which is valid until the next call. The kind is a justification or cell_justification.
const std::wstring &cell_value(const xp_table &table, cell_place cell);
const std::wstring &cell_label(const xp_table &table, cell_place cell);
const wchar_t *shown_text(const xp_table &table, cell_place cell, int *kind);

// The text must name one of the column's options, if it has any; else it is reported and the cell keeps its choice.
void set_cell_value(xp_table *table, cell_place cell, const wchar_t *text);
void set_cell_choice(xp_table *table, cell_place cell, int choice);

// Rows and columns come or go at a place, -1 for the end. Texts are those of the cells in new columns, row by row; any
// of them, or all, may be null.
void set_row_count(xp_table *table, int count, int at);
void set_column_count(xp_table *table, int count, int at, const wchar_t *const *texts);
void set_column_types(xp_table *table, const std::vector<table_column_type> &types);

void measure_texts(xp_table *table);             // all of them, after they show otherwise than before
int count_lines(const xp_table &table, int row); // that the row is high
