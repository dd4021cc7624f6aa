// Binary searches, the merging of sorted arrays, and small helpers on arrays. compare(key, element) answers below 0
// when the key belongs before the element.
#pragma once
#include "base/sorting.h"

// 1 when found. pos (which may be null) receives the place of the match, or the place where the key belongs.
int binary_srch_array_low(int n, compare_records compare, int size, const void *key, const void *records, int *pos);
int binary_search_low(int n, compare_records compare, const void *key, const void *const *array, int *pos);

// The search itself: order(k) compares the key with element k.
template <class Order> int binary_search_access(std::ptrdiff_t n, Order order, int *pos) {
    std::ptrdiff_t low = 0, high = n > 0 ? n : 0;
    while (low < high) {
        const std::ptrdiff_t middle = low + (high - low) / 2;
        const int side = order(middle);
        if (side == 0) {
            if (pos) *pos = static_cast<int>(middle);
            return 1;
        }
        if (side < 0)
            high = middle;
        else
            low = middle + 1;
    }
    if (pos) *pos = static_cast<int>(low);
    return 0;
}

template <class Key, class T, class Compare>
int binary_search_records(int n, Compare compare, const Key &key, const T *records, int *pos) {
    return binary_search_access(
        n, [&](std::ptrdiff_t k) { return compare(key, records[k]); }, pos);
}

// The index of the match, -1 when there is none.
int binary_srch_array(int n, compare_records compare, int size, const void *key, const void *records);
int binary_search(int n, compare_records compare, const void *key, const void *const *array);
int binary_search_obj(int n, compare_records compare, const void *key, const void *records, int size);
int binary_search_int(int n, const int *values, int key);
int search_double(int n, const double *values, double x); // the interval that holds x, from 0 to n - 2
int binary_search_har(compare_records compare, const void *key, void **har, int size, int *chunk, int *pos);

// Merging. Records that are equal appear once, from a. sides receives which array gave each output, when not null.
using compare_with_data = int (*)(const void *a, const void *b, void *data);
int merge_sorted_arrays(int size, const void *a, int na, const void *b, int nb, compare_with_data compare, void *data,
                        const void **out, int *sides, int *count);
int merge_sorted_xarrays(void *a, void *b, compare_with_data compare, void *data, void ***pout, int **psides);
void *make_merged_xarray(void *a, void *b, compare_with_data compare, void *data, void **pout);

int reverse_obj_array(void *records, int n, int size);
int shift_elem_array(void *records, int size, int k, int n); // the first k records move to the end
void *swap_objects(void *a, void *b, int size);
double *swap_doubles(double *a, double *b);
int *swap_ints(int *a, int *b);
void **swap_pointers(void **a, void **b);

// Growable arrays of owned strings.
void rls_string_xarray(char ***pvar);
void resize_string_xarray(char ***pvar, int n);

// Byte order: kov_swab swaps the bytes of each pair, kov_swaw turns round each 32-bit word.
const void *kov_swab(const void *src, void *dst, int n);
const void *kov_swaw(const void *src, void *dst, int n);
