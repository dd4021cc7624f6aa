// Sorting moves pointers, never records: records are sorted by sorting their addresses and then moving each of them
// once. compare(a, b) answers below 0 when a belongs before b, 0 when they are level, above 0 otherwise; it receives
// the pointers of a pointer array, or the addresses of two records. It may take them by their own type or as addresses
// of anything.
//
// Records have a size of their own where their type does not tell it.
#pragma once
#include "base/chunked_array.h"
#include "base/quick_sort.h"
#include "base/scratch.h"

template <class Compare, class T> int quick_sort(int lo, int hi, Compare compare, T **array) {
    return static_cast<int>(quick_sort_access(lo, hi, compare, [array](std::ptrdiff_t k) { return array + k; }));
}

template <class Compare, class T> void sort_pointers(int n, Compare compare, T **array) {
    quick_sort(0, n - 1, compare, array);
}
template <class Compare, class Access> void sort_pointers_access(std::ptrdiff_t n, Compare compare, Access access) {
    quick_sort_access(0, n - 1, compare, access);
}

// Moves the records so that position k receives the one that array[k] pointed to.
void order_array(int n, void *records, void **array, int size);

template <class T> T *record_at(T *records, std::ptrdiff_t k, int size) {
    using byte = std::conditional_t<std::is_const_v<T>, const char, char>;
    return reinterpret_cast<T *>(reinterpret_cast<byte *>(records) + k * size);
}

template <class T, class Compare> int sort_records(int n, Compare compare, T *records, int size) {
    if (n < 2) return n;
    scratch<T *> pointers(n);
    for (int k = 0; k < n; k++)
        pointers[k] = record_at(records, k, size);
    sort_pointers(n, compare, pointers.begin());
    order_array(n, records, reinterpret_cast<void **>(pointers.begin()), size);
    return n;
}

// Orders records that compare level by their addresses, which is the order in which they came.
template <class Compare> auto with_ties_by_address(Compare compare) {
    return [compare](auto *a, auto *b) {
        const int order = compare(a, b);
        return order ? order : (a > b) - (a < b);
    };
}

// Not for arrays of pointers, where sort_pointers is meant.
template <class T>
concept sortable_record = !std::is_pointer_v<T>;

template <sortable_record T, class Compare> int sort_objects(int n, Compare compare, T *records, int size = sizeof(T)) {
    return sort_records(n, compare, records, size);
}

// What compares level stays in its order.
template <sortable_record T, class Compare>
int sort_objects_same_order(int n, Compare compare, T *records, int size = sizeof(T)) {
    return sort_records(n, with_ties_by_address(compare), records, size);
}
template <class T, class Compare> int sort_pointers_same_order(int n, Compare compare, T **array) {
    sort_records(n, with_ties_by_address([compare](T **a, T **b) { return compare(*a, *b); }), array, sizeof(T *));
    return 0;
}

int sort_double(int n, double *values);
int *sort_ints(int *values, int n);

// Points are three doubles; coordinates within the tolerance count as level. With an array, only the array is filled
// and sorted and the points stay where they are.
int sort_xyz_points(int n, double (*points)[3], double (**array)[3], double tolerance);
int compare_xyz_points(const double *a, const double *b, double tolerance);

// Orders records by compare(a, b, data), which answers 0 where two have no order. 1 when the order has a cycle; the
// records then stay as they are.
int sort_partial_order(void *records, int n, int size, int (*compare)(const void *, const void *, void *), void *data);

// Chunked arrays of pointers, and of records. Every chunk but the last is as long as the first.
template <class T, class Compare> T ***sort_har_pointers(T ***har, Compare compare) {
    if (!har) return har;
    const int length = xar_count_func(har);
    if (xar_count_func(&har) == 1)
        sort_pointers(length, compare, har[0]);
    else
        sort_pointers_access(har_total(&har), compare,
                             [har, length](std::ptrdiff_t k) { return har[k / length] + k % length; });
    return har;
}

// Moves the records of a chunked array into the order of the pointers.
void order_chunks(void **har, void *const *pointers, int size);

template <class T, class Compare> T **sort_har_objects(T **har, Compare compare, int size = sizeof(T)) {
    scratch<T *> pointers(har_total(&har));
    T **pointer = pointers;
    for (T *chunk : xar_elements(har))
        for (int k = 0; k < xar_count_func(&chunk); k++)
            *pointer++ = record_at(chunk, k, size);
    quick_sort_access(0, pointer - pointers.begin() - 1, compare,
                      [&pointers](std::ptrdiff_t k) { return &pointers[k]; });
    order_chunks(reinterpret_cast<void **>(har), reinterpret_cast<void *const *>(pointers.begin()), size);
    return har;
}
