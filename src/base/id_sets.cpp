#include "base/id_sets.h"

#include "base/growable_array.h"
#include "base/searching.h"

#include <algorithm>
#include <climits>
#include <cstdint>

namespace {

int find_id(int *set, int id, int *place) {
    return binary_search_records(xar_count_func(&set), int_cmp, id, set, place);
}

int int_difference(int a, int b) {
    return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{a} - b, INT_MIN, INT_MAX));
}

} // namespace

int id_insert(int **pvar, int id) {
    int place;
    if (find_id(*pvar, id, &place)) return 1;
    if (!*pvar) *pvar = xar_alloc<int>(0, 2);
    xar_insert(pvar, place, 1, &id);
    return 0;
}

int id_remove(int **pvar, int id) {
    int place;
    if (!find_id(*pvar, id, &place)) return 0;
    xar_remove(pvar, place, 1);
    return 1;
}

int id_search(int *set, int id) {
    return find_id(set, id, nullptr);
}

int **subtract_int_sets(int **pvar, int *b) {
    const auto set = xar_elements(*pvar), others = xar_elements(b);
    std::size_t kept = 0, k = 0, j = 0;
    while (k < set.size() && j < others.size()) {
        if (set[k] < others[j]) {
            set[kept++] = set[k++];
        } else {
            if (set[k] == others[j]) k++;
            j++;
        }
    }
    std::copy(set.begin() + k, set.end(), set.begin() + kept);
    xar_resize(pvar, static_cast<int>(set.size() - (k - kept)));
    return pvar;
}

int *intersect_int_sets(int *a, int *b, int **pout) {
    const auto first = xar_elements(a), second = xar_elements(b);
    // pout may hold a or b.
    scratch<int> common(second.size());
    int count = 0;
    for (std::size_t i = 0, j = 0; i < first.size() && j < second.size();) {
        if (first[i] < second[j]) {
            i++;
        } else {
            if (first[i] == second[j]) common[count++] = second[j];
            j++;
        }
    }
    xar_alloc_or_resize(pout, count, 4);
    std::copy_n(common.begin(), count, *pout);
    return a;
}

int sort_and_clean_ids(int **pvar) {
    if (!pvar || !*pvar) return 0;
    const auto ids = xar_elements(simple_sort_int_list(*pvar));
    const auto end = std::remove(ids.begin(), std::unique(ids.begin(), ids.end()), -1);
    const int count = static_cast<int>(end - ids.begin());
    xar_resize(pvar, count);
    return count;
}

int int_in_list(int value, int *list) {
    return find_index_in_int_array(list, xar_count_func(&list), value);
}

int list_in_list(int *a, int *b) {
    const auto wanted = xar_elements(a), list = xar_elements(b);
    return list.size() >= wanted.size() &&
           std::all_of(wanted.begin(), wanted.end(), [b](int value) { return int_in_list(value, b) >= 0; });
}

int cmpr_int_lists(int *a, int *b) {
    const auto first = xar_elements(a), second = xar_elements(b);
    if (first.size() != second.size()) return static_cast<int>(second.size()) - static_cast<int>(first.size());
    const auto [in_a, in_b] = std::mismatch(first.begin(), first.end(), second.begin());
    return in_a == first.end() ? 0 : int_difference(*in_b, *in_a);
}

int *fill_int_list(int *list, int value) {
    std::ranges::fill(xar_elements(list), value);
    return list;
}

int *simple_sort_int_list(int *list) {
    return sort_ints(list, xar_count_func(&list));
}

int is_member_int_array(int **pvar, int value) {
    return int_in_list(value, *pvar) >= 0;
}

void free_int_array(int **pvar) {
    if (*pvar) xar_free(pvar);
}

int find_array_in_array_xar(int **arrays, int *list) {
    const auto all = xar_elements(arrays);
    const auto found = std::ranges::find_if(all, [list](int *array) { return cmpr_int_lists(array, list) == 0; });
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

int int_cmp(int a, int b) {
    return (a > b) - (a < b);
}
int int_element_cmp(const int *a, const int *b) {
    return int_cmp(*a, *b);
}

int is_equal_int_array(const int *a, const int *b, int n) {
    return n <= 0 || std::equal(a, a + n, b);
}
int find_index_in_int_array(const int *array, int n, int value) {
    for (int i = 0; i < n; i++)
        if (array[i] == value) return i;
    return -1;
}
int int_in_array(const int *array, int value, int n) {
    return find_index_in_int_array(array, n, value) >= 0;
}
int arr_is_substr_of_arr(const int *a, int na, const int *b, int nb) {
    return na < nb && is_equal_int_array(a, b, na);
}
