// Growable arrays whose elements are pointers that the array owns, searches in plain pointer arrays, and tables of
// functions.
//
// release takes the address of a variable that holds one element; relmem is the usual one.
#pragma once
#include "base/growable_array.h"
#include "base/sorting.h"

#include <algorithm>
#include <cstdint>

template <class T> using release_function = int (*)(T **element);

template <class T> T ***xar_ptr_reset(T ***pvar, std::type_identity_t<release_function<T>> release) {
    for (T *element : xar_elements(*pvar))
        if (element) release(&element);
    xar_resize(pvar, 0);
    return pvar;
}

template <class T> void xar_ptr_free(T ***pvar, std::type_identity_t<release_function<T>> release) {
    xar_ptr_reset(pvar, release);
    xar_free(pvar);
}

// The same for functions that take the element itself.
template <class T, class Release> void reset_pointer_xar(T ***pvar, Release release) {
    for (T *element : xar_elements(*pvar))
        if (element) release(element);
    xar_resize(pvar, 0);
}
template <class T, class Release> void release_pointer_xar(T ***pvar, Release release) {
    reset_pointer_xar(pvar, release);
    xar_free(pvar);
}

template <class T> T ***xar_ptr_delete(T ***pvar, int index, int n, std::type_identity_t<release_function<T>> release) {
    if (index < 0 || n < 0 || n > xar_count_func(pvar) - index)
        return xar_remove(pvar, index, n); // reports the bad request
    for (T *element : xar_elements(*pvar).subspan(index, n))
        if (element) release(&element);
    return xar_remove(pvar, index, n);
}

// A copy of the array in which copy(element, array) replaces each element; null elements stay.
template <class T, class Copy> T **xar_ptr_copy(T **array, Copy copy) {
    T **copies = xar_cpy(&array);
    for (T *&element : xar_elements(copies))
        if (element) element = copy(element, array);
    return copies;
}

template <class T> T ***xar_pblock_reset(T ***pvar) {
    return xar_ptr_reset(pvar, relmem);
}
template <class T> void xar_pblock_free(T ***pvar) {
    xar_ptr_free(pvar, relmem);
}
template <class T> T ***xar_pblock_delete(T ***pvar, int index, int n) {
    return xar_ptr_delete(pvar, index, n, relmem);
}

// A copy with blocks of its own, each holding the size bytes that the original element points to.
template <class T> T **xar_pblock_copy(T **array, int size) {
    return xar_ptr_copy(
        array, [size](T *element, T **) { return static_cast<T *>(bytcpy_func(getmem(size), element, size)); });
}

// Plain arrays of n pointers. The index is -1 when the value is absent.
template <class T> int find_ptr_in_array(T *const *array, const void *value, int n) {
    for (int i = 0; i < n; i++)
        if (array[i] == value) return i;
    return -1;
}
template <class T> int is_ptr_in_array(T *const *array, const void *value, int n) {
    return find_ptr_in_array(array, value, n) >= 0;
}
template <class T> int pointer_in_array(T *const *array, const void *value, int n) {
    return is_ptr_in_array(array, value, n);
}
int compare_ptrs(const void *a, const void *b);

// Drops the null elements of a growable array and returns the new count.
template <class T> int compress_pointer_array(T ***pvar) {
    const auto elements = xar_elements(*pvar);
    const auto end = std::remove(elements.begin(), elements.end(), nullptr);
    const int count = static_cast<int>(end - elements.begin());
    xar_resize(pvar, count);
    return count;
}

// Drops repeated pointers too, which compare must order next to each other.
template <class T, class Compare> int uniquify_pointer_array(T ***pvar, Compare compare) {
    const auto elements = xar_elements(*pvar);
    sort_pointers(static_cast<int>(elements.size()), compare, *pvar);
    for (std::size_t i = 0; i + 1 < elements.size(); i++)
        if (elements[i] == elements[i + 1]) elements[i] = nullptr;
    return compress_pointer_array(pvar);
}

// Function tables: rows ended by one without a function. A row with functab_null_func, which returns its argument,
// counts as having none.
using plain_function = std::intptr_t (*)(std::intptr_t argument);

struct function_row {
    int key;
    plain_function function;
};

std::intptr_t functab_null_func(std::intptr_t argument);
plain_function find_func_in_functab_by_key(const function_row *table, int key);
function_row *functab_to_xarray(const function_row *table);

// A function with the arguments it will be called with.
struct function_and_data {
    std::intptr_t (*function)(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t);
    std::intptr_t data[6];
};
std::intptr_t func_data_call(const function_and_data *record);
