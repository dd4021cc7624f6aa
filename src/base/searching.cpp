#include "base/searching.h"

#include "base/diagnostics.h"
#include "base/pointer_lists.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

int binary_search_int(int n, const int *values, int key) {
    int pos;
    auto compare = [](int a, int b) { return (a > b) - (a < b); };
    return binary_search_records(n, compare, key, values, &pos) ? pos : -1;
}

int search_double(int n, const double *values, double x) {
    if (n <= 2) return 0;
    // Only the inner limits decide: what lies outside belongs to the first or the last interval.
    return static_cast<int>(std::upper_bound(values + 1, values + n - 1, x) - (values + 1));
}

arrays_to_merge::arrays_to_merge(const void *a, const void *b) {
    void *arrays[] = {xar_untyped(a), xar_untyped(b)};
    int sizes[2] = {}, steps[2] = {1, 1}, counts[2] = {};
    for (int k = 0; k < 2; k++)
        if (arrays[k]) xar_params(&arrays[k], &sizes[k], &steps[k], &counts[k], nullptr);
    if (a && b && sizes[0] != sizes[1]) {
        char message[60];
        std::snprintf(message, sizeof message, "unequal size %d != %d.", sizes[0], sizes[1]);
        err_crash("merge_sorted_xarrays", message);
    }
    constexpr int size_of_nothing = 4;
    size = a || b ? std::max(sizes[0], sizes[1]) : size_of_nothing;
    step = std::max(steps[0], steps[1]);
    first_count = counts[0];
    second_count = counts[1];
}

int reverse_obj_array(void *records, int n, int size) {
    if (n < 2) return 1;
    char *low = static_cast<char *>(records), *high = low + std::ptrdiff_t{n - 1} * size;
    for (; low < high; low += size, high -= size)
        swap_objects(low, high, size);
    return 1;
}

int shift_elem_array(void *records, int size, int k, int n) {
    if (!records || k < 0 || k >= n) return 0;
    const std::ptrdiff_t moved = std::ptrdiff_t{k} * size, kept = std::ptrdiff_t{n - k} * size;
    scratch<char> spare(moved);
    char *first = static_cast<char *>(records);
    std::memcpy(spare, first, moved);
    std::memmove(first, first + moved, kept);
    std::memcpy(first + kept, spare, moved);
    return 1;
}

void *swap_objects(void *a, void *b, int size) {
    std::swap_ranges(static_cast<char *>(a), static_cast<char *>(a) + std::max(size, 0), static_cast<char *>(b));
    return a;
}

double *swap_doubles(double *a, double *b) {
    std::swap(*a, *b);
    return a;
}
int *swap_ints(int *a, int *b) {
    std::swap(*a, *b);
    return a;
}

void rls_string_xarray(char ***pvar) {
    if (*pvar) xar_pblock_free(pvar);
}

void resize_string_xarray(char ***pvar, int n) {
    if (!*pvar || n < 0) {
        crash();
        return;
    }
    const int count = xar_count_func(pvar);
    if (n < count)
        xar_pblock_delete(pvar, n, count - n);
    else
        xar_resize(pvar, n);
}

const void *kov_swab(const void *src, void *dst, int n) {
    auto *from = static_cast<const unsigned char *>(src);
    auto *to = static_cast<unsigned char *>(dst);
    for (int i = 0; i + 1 < n; i += 2) {
        const unsigned char first = from[i];
        to[i] = from[i + 1];
        to[i + 1] = first;
    }
    return src;
}

const void *kov_swaw(const void *src, void *dst, int n) {
    kov_swab(src, dst, n);
    auto *halves = static_cast<unsigned char *>(dst);
    for (int i = 0; i + 3 < n; i += 4)
        std::swap_ranges(halves + i, halves + i + 2, halves + i + 2);
    return src;
}
