// Settings that tables keep for each of their columns: plain data, without a widget.
#pragma once
#include "uif/xp_table.h"

#include <algorithm>

// A justification for each column: left, or as the pairs {column from 0, justification} say. Those that were given with
// the table count more.
std::vector<int> justify_columns(int columns, const std::vector<number_pair> &pairs,
                                 const std::vector<number_pair> &given);

// The same for pairs {column from 1, width}.
std::vector<number_pair> merge_widths(std::vector<number_pair> pairs, const std::vector<number_pair> &given);

// One type for each column: text, or what the types say. Those that were given with the table count more.
std::vector<table_column_type> merge_types(int columns, const std::vector<table_column_type> &types,
                                           const std::vector<table_column_type> &given);

// Where something at the index is after change elements have come (change > 0) or gone (change < 0) at the position,
// which leaves count of them. What has gone moves to its neighbour.
int shift_index(int index, int change, int position, int count);

// Columns come or go at the position, and take their settings with them: a vector with one element for each column, and
// one of {column from 1, ...}.
template <class T> void shift_columns(std::vector<T> *settings, int change, int position, const T &of_new) {
    const auto at = settings->begin() + std::min<std::size_t>(position, settings->size());
    if (change > 0)
        settings->insert(at, change, of_new);
    else
        settings->erase(at, at + std::min<std::ptrdiff_t>(-change, settings->end() - at));
}
void shift_column_numbers(std::vector<number_pair> *pairs, int change, int position);
void shift_column_numbers(std::vector<int> *columns, int change, int position);

// Columns come or go at the end: the first ones keep their settings, and the rest has what was given with the table.
template <class T> void renew_columns(std::vector<T> *settings, int kept, const std::vector<T> &given) {
    settings->resize(kept);
    settings->insert(settings->end(), given.begin() + kept, given.end());
}
void renew_column_numbers(std::vector<number_pair> *pairs, int kept, const std::vector<number_pair> &given);
void renew_column_numbers(std::vector<int> *columns, int kept, const std::vector<int> &given);
