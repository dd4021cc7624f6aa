#include "base/searching.h"

#include "base/chunked_array.h"
#include "base/diagnostics.h"
#include "base/pointer_lists.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

auto record_access(const void *records, int size) {
    return [records, size](std::ptrdiff_t k) { return static_cast<const char *>(records) + k * size; };
}

} // namespace

int binary_srch_array_low(int n, compare_records compare, int size, const void *key, const void *records, int *pos) {
    auto record = record_access(records, size);
    return binary_search_access(
        n, [&](std::ptrdiff_t k) { return compare(key, record(k)); }, pos);
}

int binary_search_low(int n, compare_records compare, const void *key, const void *const *array, int *pos) {
    return binary_search_access(
        n, [&](std::ptrdiff_t k) { return compare(key, array[k]); }, pos);
}

int binary_srch_array(int n, compare_records compare, int size, const void *key, const void *records) {
    int pos;
    return binary_srch_array_low(n, compare, size, key, records, &pos) ? pos : -1;
}
int binary_search(int n, compare_records compare, const void *key, const void *const *array) {
    int pos;
    return binary_search_low(n, compare, key, array, &pos) ? pos : -1;
}
int binary_search_obj(int n, compare_records compare, const void *key, const void *records, int size) {
    return binary_srch_array(n, compare, size, key, records);
}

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

int binary_search_har(compare_records compare, const void *key, void **har, int size, int *chunk, int *pos) {
    const int length = xar_count_func(har); // every chunk but the last is as long as the first
    auto order = [=](std::ptrdiff_t k) {
        return compare(key, static_cast<const char *>(har[k / length]) + k % length * size);
    };
    int index;
    if (!binary_search_access(har_total(&har), order, &index)) return -1;
    if (chunk) *chunk = index / length;
    if (pos) *pos = index % length;
    return index;
}

int merge_sorted_arrays(int size, const void *a, int na, const void *b, int nb, compare_with_data compare, void *data,
                        const void **out, int *sides, int *count) {
    auto a_record = record_access(a, size), b_record = record_access(b, size);
    int i = 0, j = 0, merged = 0;
    while (i < na || j < nb) {
        const int order = i >= na ? 1 : j >= nb ? -1 : compare(a_record(i), b_record(j), data);
        out[merged] = order <= 0 ? a_record(i) : b_record(j);
        if (sides) sides[merged] = order;
        merged++;
        i += order <= 0;
        j += order >= 0;
    }
    *count = merged;
    return size;
}

namespace {

struct array_to_merge {
    explicit array_to_merge(void *array) : records(array) {
        if (array) xar_params(&records, &size, &step, &count, nullptr);
    }
    void *records;
    int size = 0, step = 1, count = 0;
};

void require_equal_sizes(const array_to_merge &a, const array_to_merge &b) {
    if (!a.records || !b.records || a.size == b.size) return;
    char message[60];
    std::snprintf(message, sizeof message, "unequal size %d != %d.", a.size, b.size);
    err_crash("merge_sorted_xarrays", message);
}

} // namespace

int merge_sorted_xarrays(void *a, void *b, compare_with_data compare, void *data, void ***pout, int **psides) {
    const array_to_merge first(a), second(b);
    require_equal_sizes(first, second);
    const int most = first.count + second.count;
    xar_alloc_or_resize(pout, most, std::max(first.step, second.step));
    if (psides) xar_alloc_or_resize(psides, most, 1);

    int merged;
    merge_sorted_arrays(std::max(first.size, second.size), a, first.count, b, second.count, compare, data,
                        const_cast<const void **>(*pout), psides ? *psides : nullptr, &merged);
    xar_resize(pout, merged);
    if (psides) xar_resize(psides, merged);
    return merged;
}

void *make_merged_xarray(void *a, void *b, compare_with_data compare, void *data, void **pout) {
    const array_to_merge first(a), second(b);
    require_equal_sizes(first, second);
    const int size = first.size ? first.size : second.size ? second.size : 4;
    scratch<const void *> merged(std::ptrdiff_t{first.count} + second.count);
    int count;
    merge_sorted_arrays(size, a, first.count, b, second.count, compare, data, merged, nullptr, &count);

    *pout = xar_alloc(count, size, 1);
    for (int k = 0; k < count; k++)
        std::memcpy(static_cast<char *>(*pout) + std::ptrdiff_t{k} * size, merged[k], size);
    return a;
}

int reverse_obj_array(void *records, int n, int size) {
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
void **swap_pointers(void **a, void **b) {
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
