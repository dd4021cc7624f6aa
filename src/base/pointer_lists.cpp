#include "base/pointer_lists.h"

// A difference of addresses would not fit the result.
int compare_ptrs(const void *a, const void *b) {
    return (a > b) - (a < b);
}

std::intptr_t functab_null_func(std::intptr_t argument) {
    return argument;
}

plain_function find_func_in_functab_by_key(const function_row *table, int key) {
    for (const function_row *row = table; row && row->function; row++)
        if (row->key == key) return row->function == functab_null_func ? nullptr : row->function;
    return nullptr;
}

function_row *functab_to_xarray(const function_row *table) {
    if (!table) return nullptr;
    const function_row *end = table;
    while (end->function)
        end++;
    return array_to_xarray(table, static_cast<int>(end - table) + 1, 1);
}

std::intptr_t func_data_call(const function_and_data *record) {
    if (!record || !record->function) return 0;
    const auto &data = record->data;
    return record->function(data[0], data[1], data[2], data[3], data[4], data[5]);
}
