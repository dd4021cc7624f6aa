/*
 * Combines column settings from two sources and keeps them with their columns when columns come or
 * go. In the merges the second source wins, and columns out of range are dropped where a vector
 * with one element per column is built. The shifting functions first remove what belongs to lost
 * columns and then renumber the rest. No state is kept between calls.
 */
#include "uif/classes/table/column_settings.h"

#include <algorithm>
#include <iterator>

std::vector<int> justify_columns(int columns, const std::vector<number_pair> &pairs,
                                 const std::vector<number_pair> &given) {
    std::vector<int> result(columns, justification::left);
    for (const std::vector<number_pair> *list : {&pairs, &given})
        for (const auto &[column, justification] : *list)
            if (column >= 0 && column < columns) result[column] = justification;
    return result;
}

std::vector<number_pair> merge_widths(std::vector<number_pair> pairs, const std::vector<number_pair> &given) {
    // Replaced pairs go before the given ones are added: {1,50} {2,60} with {2,80} given becomes
    // {1,50} {2,80}.
    std::erase_if(pairs, [&](const number_pair &pair) {
        return std::ranges::find(given, pair.first, &number_pair::first) != given.end();
    });
    pairs.insert(pairs.end(), given.begin(), given.end());
    return pairs;
}

std::vector<table_column_type> merge_types(int columns, const std::vector<table_column_type> &types,
                                           const std::vector<table_column_type> &given) {
    std::vector<table_column_type> result(columns);
    // Numbers every column first, so that those without a type in either list still know their
    // own.
    for (int column = 0; column < columns; column++)
        result[column].column = column;
    for (const std::vector<table_column_type> *list : {&types, &given})
        for (const table_column_type &type : *list)
            if (type.column >= 0 && type.column < columns) result[type.column] = type;
    return result;
}

int shift_index(int index, int change, int position, int count) {
    if (change > 0 && index >= position) index += change;
    // With change -2 at position 3, index 4 stops at 3 and index 6 becomes 4.
    if (change < 0 && index >= position) index = std::max(index + change, position);
    // Without elements the result is 0, not -1.
    return std::clamp(index, 0, std::max(count - 1, 0));
}

// Numbers count from 1, positions from 0.
static bool has_gone(int number, int change, int position) {
    // With change -2 at position 3, numbers 4 and 5 have gone.
    return change < 0 && number > position && number <= position - change;
}

void shift_column_numbers(std::vector<number_pair> *pairs, int change, int position) {
    // Must come before the renumbering: with change -2 at position 3, number 6 becomes 4, which
    // this test would then remove.
    std::erase_if(*pairs, [=](const number_pair &pair) { return has_gone(pair.first, change, position); });
    for (number_pair &pair : *pairs)
        if (pair.first > position) pair.first += change;
}

void shift_column_numbers(std::vector<int> *columns, int change, int position) {
    std::erase_if(*columns, [=](int column) { return has_gone(column, change, position); });
    for (int &column : *columns)
        if (column > position) column += change;
}

void renew_column_numbers(std::vector<number_pair> *pairs, int kept, const std::vector<number_pair> &given) {
    std::erase_if(*pairs, [=](const number_pair &pair) { return pair.first > kept; });
    std::ranges::copy_if(given, std::back_inserter(*pairs), [=](const number_pair &pair) { return pair.first > kept; });
}

void renew_column_numbers(std::vector<int> *columns, int kept, const std::vector<int> &given) {
    std::erase_if(*columns, [=](int column) { return column > kept; });
    std::ranges::copy_if(given, std::back_inserter(*columns), [=](int column) { return column > kept; });
}
