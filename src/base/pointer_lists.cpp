#include "base/pointer_lists.h"

#include "base/sorting.h"

#include <algorithm>

int find_ptr_in_array(const void *const *array, const void *value, int n) {
    for (int i = 0; i < n; i++)
        if (array[i] == value) return i;
    return -1;
}
int is_ptr_in_array(const void *const *array, const void *value, int n) {
    return find_ptr_in_array(array, value, n) >= 0;
}
int pointer_in_array(const void *const *array, const void *value, int n) {
    return is_ptr_in_array(array, value, n);
}

// A difference of addresses would not fit the result.
int compare_ptrs(const void *a, const void *b) {
    return (a > b) - (a < b);
}

int compress_pointer_array(void ***pvar) {
    const auto elements = xar_elements(*pvar);
    const auto end = std::remove(elements.begin(), elements.end(), nullptr);
    const int count = static_cast<int>(end - elements.begin());
    xar_resize(pvar, count);
    return count;
}

int uniquify_pointer_array(void ***pvar, int (*compare)(const void *, const void *)) {
    const auto elements = xar_elements(*pvar);
    const int count = static_cast<int>(elements.size());
    sort_pointers(count, compare, *pvar);
    for (int i = 0; i + 1 < count; i++)
        if (elements[i] == elements[i + 1]) elements[i] = nullptr;
    return compress_pointer_array(pvar);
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
