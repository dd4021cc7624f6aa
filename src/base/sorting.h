// Sorting moves pointers, never records: records are sorted by sorting their addresses and then moving each of them
// once. compare(a, b) answers below 0 when a belongs before b, 0 when they are level, above 0 otherwise; it receives
// the pointers of a pointer array, or the addresses of two records.
#pragma once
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

// Records whose size is only known at run time.
using compare_records = int (*)(const void *a, const void *b);
int sort_objects(int n, compare_records compare, void *records, int size);
int sort_objects_same_order(int n, compare_records compare, void *records, int size); // stable
int sort_pointers_same_order(int n, compare_records compare, void **array);           // stable

// Moves the records so that position k receives the one that array[k] pointed to.
void order_array(int n, void *records, void **array, int size);

template <class T, class Compare> int sort_objects(int n, Compare compare, T *records) {
    if (n < 2) return n;
    scratch<T *> pointers(n);
    for (int k = 0; k < n; k++)
        pointers[k] = records + k;
    sort_pointers(n, compare, pointers.begin());
    order_array(n, records, reinterpret_cast<void **>(pointers.begin()), sizeof(T));
    return n;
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

// Chunked arrays of pointers, and of records.
void **sort_har_pointers(void **har, compare_records compare);
void **sort_har_objects(void **har, compare_records compare, int size);
