#include "base/sorting.h"

#include "base/diagnostics.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

template <class T> int three_way(T a, T b) {
    return (a > b) - (a < b);
}

// Copies the records that the pointers name, in their order.
void copy_records(std::ptrdiff_t n, void *const *pointers, int size, char *to) {
    constexpr std::ptrdiff_t ahead = 16; // asking early hides how long a record takes to come
    for (std::ptrdiff_t k = 0; k < n; k++) {
        __builtin_prefetch(pointers[std::min(k + ahead, n - 1)]);
        std::memcpy(to + k * size, pointers[k], size);
    }
}

bool names_each_record_once(int n, const void *records, void *const *pointers, int size) {
    scratch<char> is_named(n);
    std::fill_n(is_named.begin(), n, 0);
    for (int k = 0; k < n; k++) {
        const std::ptrdiff_t offset = static_cast<const char *>(pointers[k]) - static_cast<const char *>(records);
        const std::ptrdiff_t index = offset / size;
        if (offset < 0 || index >= n || offset % size != 0 || is_named[index]) return false;
        is_named[index] = true;
    }
    return true;
}

} // namespace

void order_array(int n, void *records, void **array, int size) {
    if (n < 0 || size < 1) {
        err_syserr("ORDER_ARRAY", "invalid input");
        return;
    }
    if (!names_each_record_once(n, records, array, size)) {
        err_syserr("ORDER_ARRAY", "invalid data");
        return;
    }
    char *first = static_cast<char *>(records);
    const std::ptrdiff_t bytes = std::ptrdiff_t{n} * size;
    scratch<char> ordered(bytes);
    copy_records(n, array, size, ordered);
    std::copy_n(ordered.begin(), bytes, first);
    for (int k = 0; k < n; k++)
        array[k] = first + std::ptrdiff_t{k} * size;
}

int sort_double(int n, double *values) {
    // What is not a number has no order and would spoil that of the others.
    double *end = std::partition(values, values + std::max(n, 0), [](double value) { return !std::isnan(value); });
    quick_sort_access(0, end - values - 1, three_way<double>, [values](std::ptrdiff_t k) { return values + k; });
    return n;
}

int *sort_ints(int *values, int n) {
    quick_sort_access(0, n - 1, three_way<int>, [values](std::ptrdiff_t k) { return values + k; });
    return values;
}

int compare_xyz_points(const double *a, const double *b, double tolerance) {
    for (int axis = 0; axis < 3; axis++) {
        if (a[axis] < b[axis] - tolerance) return -1;
        if (a[axis] > b[axis] + tolerance) return 1;
    }
    return 0;
}

int sort_xyz_points(int n, double (*points)[3], double (**array)[3], double tolerance) {
    using point = double[3];
    auto compare = [tolerance](const point *a, const point *b) { return compare_xyz_points(*a, *b, tolerance); };
    if (!array) return sort_objects(n, compare, points);
    for (int k = 0; k < n; k++)
        array[k] = points + k;
    return quick_sort(0, n - 1, compare, array);
}

int sort_partial_order(void *records, int n, int size, int (*compare)(const void *, const void *, void *), void *data) {
    if (n < 2) return 0;
    auto record = [records, size](int k) { return static_cast<char *>(records) + std::ptrdiff_t{k} * size; };
    const std::ptrdiff_t row = n;
    scratch<char> is_before(row * n); // at i * row + j: record i must come before record j
    scratch<int> unplaced_before(n);
    std::fill_n(is_before.begin(), row * n, 0);
    std::fill_n(unplaced_before.begin(), n, 0);

    for (int i = 0; i < n; i++)
        for (int j = i + 1; j < n; j++) {
            const int order = compare(record(i), record(j), data);
            if (order == 0) continue;
            is_before[order < 0 ? i * row + j : j * row + i] = 1;
            unplaced_before[order < 0 ? j : i]++;
        }

    constexpr int placed = -1;
    scratch<void *> ordered(n);
    int count = 0;
    for (int count_before = -1; count < n && count != count_before;) {
        count_before = count;
        for (int i = 0; i < n; i++) {
            if (unplaced_before[i] != 0) continue;
            unplaced_before[i] = placed;
            ordered[count++] = record(i);
            for (int j = 0; j < n; j++)
                unplaced_before[j] -= is_before[i * row + j];
        }
    }
    if (count < n) return 1;
    order_array(n, records, ordered, size);
    return 0;
}

void order_chunks(void **har, void *const *pointers, int size) {
    const std::ptrdiff_t total = har_total(&har);
    scratch<char> sorted(total * size);
    copy_records(total, pointers, size, sorted);
    const char *next = sorted;
    for (void *&chunk : xar_elements(har)) {
        const std::ptrdiff_t bytes = std::ptrdiff_t{xar_count_func(&chunk)} * size;
        std::memcpy(chunk, next, bytes);
        next += bytes;
    }
}
