// Binary searches, the merging of sorted arrays, and small helpers on arrays. compare(key, element) answers below 0
// when the key belongs before the element; like the comparisons of sorting.h, it takes addresses of any type.
#pragma once
#include "base/sorting.h"

#include <concepts>

// The search itself: order(k) compares the key with element k. 1 when found. pos (which may be null) receives the place
// of the match, or the place where the key belongs.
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

// Records of size bytes, and arrays of pointers.
template <class Compare, class Key, class T>
int binary_srch_array_low(int n, Compare compare, int size, const Key *key, const T *records, int *pos) {
    return binary_search_access(
        n, [&](std::ptrdiff_t k) { return compare(key, record_at(records, k, size)); }, pos);
}
template <class Compare, class Key, class T>
int binary_search_low(int n, Compare compare, const Key *key, T *const *array, int *pos) {
    return binary_search_access(
        n, [&](std::ptrdiff_t k) { return compare(key, array[k]); }, pos);
}

// Records whose comparison takes them, and the key, by their values.
template <class Key, class T, class Compare>
int binary_search_records(int n, Compare compare, const Key &key, const T *records, int *pos) {
    return binary_search_access(
        n, [&](std::ptrdiff_t k) { return compare(key, records[k]); }, pos);
}

// The index of the match, -1 when there is none.
template <class Compare, class Key, class T>
int binary_srch_array(int n, Compare compare, int size, const Key *key, const T *records) {
    int pos;
    return binary_srch_array_low(n, compare, size, key, records, &pos) ? pos : -1;
}
template <class Compare, class Key, class T>
int binary_search(int n, Compare compare, const Key *key, T *const *array) {
    int pos;
    return binary_search_low(n, compare, key, array, &pos) ? pos : -1;
}
template <class Compare, class Key, class T>
int binary_search_obj(int n, Compare compare, const Key *key, const T *records, int size) {
    return binary_srch_array(n, compare, size, key, records);
}
int binary_search_int(int n, const int *values, int key);
int search_double(int n, const double *values, double x); // the interval that holds x, from 0 to n - 2

// In a chunked array; chunk and pos (which may be null) receive where the match lies.
template <class Compare, class Key, class T>
int binary_search_har(Compare compare, const Key *key, T **har, int size, int *chunk, int *pos) {
    if (!har) return -1;
    const int length = xar_count_func(har); // every chunk but the last is as long as the first
    auto order = [&](std::ptrdiff_t k) { return compare(key, record_at(har[k / length], k % length, size)); };
    int index;
    if (!binary_search_access(har_total(&har), order, &index)) return -1;
    if (chunk) *chunk = index / length;
    if (pos) *pos = index % length;
    return index;
}

// Merging. Records that are equal appear once, from a. sides receives which array gave each output, when not null.
// compare(a, b, data) may do without the data.
template <class Compare, class T, class Data>
int compare_with_data(Compare compare, const T *a, const T *b, Data data) {
    if constexpr (std::invocable<Compare, const T *, const T *, Data>)
        return compare(a, b, data);
    else
        return compare(a, b);
}

template <class Compare, class Data, class T>
int merge_sorted_arrays(int size, std::type_identity_t<T> *a, int na, std::type_identity_t<T> *b, int nb,
                        Compare compare, Data data, T **out, int *sides, int *count) {
    int i = 0, j = 0, merged = 0;
    while (i < na || j < nb) {
        T *from_a = record_at(a, i, size), *from_b = record_at(b, j, size);
        const int order = i >= na ? 1 : j >= nb ? -1 : compare_with_data(compare, from_a, from_b, data);
        out[merged] = order <= 0 ? from_a : from_b;
        if (sides) sides[merged] = order;
        merged++;
        i += order <= 0;
        j += order >= 0;
    }
    *count = merged;
    return size;
}

// What is to be merged; either array may be absent.
struct arrays_to_merge {
    arrays_to_merge(const void *a, const void *b);
    int size, step; // the larger ones
    int first_count, second_count;
};

template <class T, class Compare, class Data>
int merge_sorted_xarrays(std::type_identity_t<T> *a, std::type_identity_t<T> *b, Compare compare, Data data, T ***pout,
                         int **psides) {
    const arrays_to_merge both(a, b);
    const int most = both.first_count + both.second_count;
    xar_alloc_or_resize(pout, most, both.step);
    if (psides) xar_alloc_or_resize(psides, most, 1);

    int merged;
    merge_sorted_arrays(both.size, a, both.first_count, b, both.second_count, compare, data, *pout,
                        psides ? *psides : nullptr, &merged);
    xar_resize(pout, merged);
    if (psides) xar_resize(psides, merged);
    return merged;
}

// The merged records themselves, as a new array.
template <class T, class Compare, class Data>
const T *make_merged_xarray(const std::type_identity_t<T> *a, const std::type_identity_t<T> *b, Compare compare,
                            Data data, T **pout) {
    const arrays_to_merge both(a, b);
    scratch<const T *> merged(std::ptrdiff_t{both.first_count} + both.second_count);
    int count;
    merge_sorted_arrays(both.size, a, both.first_count, b, both.second_count, compare, data, merged.begin(), nullptr,
                        &count);
    *pout = static_cast<T *>(xar_alloc(count, both.size, 1));
    for (int k = 0; k < count; k++)
        std::memcpy(record_at(*pout, k, both.size), merged[k], both.size);
    return a;
}

int reverse_obj_array(void *records, int n, int size);
int shift_elem_array(void *records, int size, int k, int n); // the first k records move to the end
void *swap_objects(void *a, void *b, int size);
double *swap_doubles(double *a, double *b);
int *swap_ints(int *a, int *b);
template <class T> T **swap_pointers(T **a, T **b) {
    std::swap(*a, *b);
    return a;
}

// Growable arrays of owned strings.
void rls_string_xarray(char ***pvar);
void resize_string_xarray(char ***pvar, int n);

// Byte order: kov_swab swaps the bytes of each pair, kov_swaw turns round each 32-bit word.
const void *kov_swab(const void *src, void *dst, int n);
const void *kov_swaw(const void *src, void *dst, int n);
