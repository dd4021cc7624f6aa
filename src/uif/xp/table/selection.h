// What of a table is selected, and how a range of it grows and shrinks. Everything is a pair {column, row} from 1: a
// cell, a whole row {0, row} or a whole column {column, 0}. Nothing here asks the display.
#pragma once
#include "uif/class_data.h"

// Pairs in the order in which they came, each once.
class table_selection {
public:
    void add(number_pair pair);
    void remove(number_pair pair);
    void set(number_pair pair, bool selected) { selected ? add(pair) : remove(pair); }
    void clear();

    bool has(number_pair pair) const;
    bool covers(number_pair cell) const; // by itself, or with its row or column
    const table_cells &pairs();

    // Rows or columns have come (count above 0) or gone (below 0) at one of them, which counts from 1. What is
    // selected moves with them.
    void rows_changed(int row, int count);
    void columns_changed(int column, int count);

private:
    std::size_t place_of(number_pair pair) const { return std::size_t(pair.second) * (columns + 1) + pair.first; }
    void replace(const table_cells &pairs);

    int columns = 0;         // as far as they were needed
    int count = 0;           // of what is selected
    table_cells order;       // also has pairs that have been removed since
    std::vector<int> places; // of each pair in order, from 1; 0 when it isn't selected
};

// A rectangle of pairs that the user extends from one corner. What it leaves again gets back the state that it had.
class range_selection {
public:
    // What the range reaches is selected, or with selects false loses its selection.
    void begin(const table_selection &selection, number_pair anchor, bool selects);
    void extend(table_selection *selection, number_pair to);
    void end() { *this = {}; }

private:
    number_pair anchor{-1, -1}, last{-1, -1}; // -1 for none
    bool selects = true;
    table_selection before;
};
