// What of a table is selected, and how a range of it grows and shrinks: cells, whole rows {row, -1}, and whole columns
// {-1, column}. Nothing here asks the display; what the user does is in user_selection.h.
#pragma once
#include "uif/class_data.h"

// Cells in the order in which they came, each once.
class table_selection {
public:
    void add(cell_place cell);
    void remove(cell_place cell);
    void set(cell_place cell, bool selected) { selected ? add(cell) : remove(cell); }
    void clear();

    bool has(cell_place cell) const;
    bool covers(cell_place cell) const; // by itself, or with its row or column
    const table_cells &cells();

    // Rows or columns have come (count above 0) or gone (below 0) at one of them. What is selected moves with them.
    void rows_changed(int row, int count);
    void columns_changed(int column, int count);

private:
    std::size_t index_of(cell_place cell) const { return std::size_t(cell.row + 1) * (columns + 1) + cell.column + 1; }
    void replace(const table_cells &cells);

    int columns = 0;         // as far as they were needed
    int count = 0;           // of what is selected
    table_cells order;       // also has cells that have been removed since
    std::vector<int> places; // of each cell in order, from 1; 0 when it isn't selected
};

// A rectangle of cells that the user extends from one corner. What it leaves again gets back the state that it had.
class range_selection {
public:
    // What the range reaches is selected, or with selects false loses its selection.
    void begin(const table_selection &selection, cell_place anchor, bool selects);
    void extend(table_selection *selection, cell_place to);
    void end() { *this = {}; }

private:
    cell_place anchor, last; // both -1 for none
    bool selects = true;
    table_selection before;
};
