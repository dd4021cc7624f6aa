// Sets of numbered attributes. Attribute n, from 1, is bit (n - 1) mod 32 of word (n - 1) / 32.
#include "graphics/toolkit/windows/view_attributes.h"

#include "base/diagnostics.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int words = view_attribute_words;

unsigned mask_of(int n) {
    return 1u << ((n - 1) & 31);
}

} // namespace

int get_index_and_mask(int n, int *index, unsigned *mask, int count) {
    *index = (n - 1) / 32;
    *mask = mask_of(n);
    if (*index >= 0 && *index < count) return 1;
    dbg_err_crash("get_index_and_mask", "invalid index of attribute arr");
    return 0;
}

unsigned *put_attribute(unsigned *word, int n) {
    *word |= mask_of(n);
    return word;
}
unsigned *clear_attribute(unsigned *word, int n) {
    *word &= ~mask_of(n);
    return word;
}
int is_attribute(unsigned word, int n) {
    return (word & mask_of(n)) != 0;
}

int is_attribute_set(const unsigned *set, int n, int count) {
    int index;
    unsigned mask;
    return get_index_and_mask(n, &index, &mask, count) && (set[index] & mask);
}

int is_any_attribute_in_list(const unsigned *set, const int *list, int length, int count) {
    return std::any_of(list, list + length, [=](int n) { return is_attribute_set(set, n, count); });
}

int is_any_attribute(const unsigned *set, int count) {
    return std::any_of(set, set + count, [](unsigned word) { return word != 0; });
}

int is_any_attribute_in_both(const unsigned *a, const unsigned *b, int count) {
    for (int i = 0; i < count; i++)
        if (a[i] & b[i]) return 1;
    return 0;
}

int add_attribute(unsigned *set, int n, int count) {
    int index;
    unsigned mask;
    if (!get_index_and_mask(n, &index, &mask, count)) return 0;
    const int was_set = (set[index] & mask) != 0;
    set[index] |= mask;
    return was_set;
}

int del_attribute(unsigned *set, int n, int count) {
    int index;
    unsigned mask;
    if (!get_index_and_mask(n, &index, &mask, count)) return 0;
    const int was_set = (set[index] & mask) != 0;
    set[index] &= ~mask;
    return was_set;
}

unsigned *set_attribute_list(unsigned *set, const int *list, int length, int on, int count) {
    for (int i = 0; i < length; i++)
        set_attribute(set, list[i], on, count);
    return set;
}
unsigned *add_attribute_list(unsigned *set, const int *list, int length, int count) {
    return set_attribute_list(set, list, length, 1, count);
}
unsigned *del_attribute_list(unsigned *set, const int *list, int length, int count) {
    return set_attribute_list(set, list, length, 0, count);
}

int set_attribute(unsigned *set, int n, int on, int count) {
    return on ? add_attribute(set, n, count) : del_attribute(set, n, count);
}

void del_all_attributes(unsigned *set, int count) {
    std::fill_n(set, count, 0);
}
void copy_attributes(const unsigned *from, unsigned *to, int count) {
    std::copy_n(from, count, to);
}
void b_or_attributes(const unsigned *a, const unsigned *b, unsigned *result, int count) {
    std::transform(a, a + count, b, result, std::bit_or{});
}
void b_and_attributes(const unsigned *a, const unsigned *b, unsigned *result, int count) {
    std::transform(a, a + count, b, result, std::bit_and{});
}

int is_view_attribute_low(const unsigned *set, int n) {
    return is_attribute_set(set, n, words);
}
int is_view_attribute(const view *which, int n) {
    return is_view_attribute_low(which->attributes, n);
}
int is_any_view_attribute_low(const unsigned *set, const int *list, int count) {
    return is_any_attribute_in_list(set, list, count, words);
}
int is_any_view_attribute(const view *which, const int *list, int count) {
    return is_any_view_attribute_low(which->attributes, list, count);
}

int add_view_attribute_low(unsigned *set, int n) {
    return add_attribute(set, n, words);
}
int add_view_attribute(view *which, int n) {
    return add_view_attribute_low(which->attributes, n);
}
int del_view_attribute_low(unsigned *set, int n) {
    return del_attribute(set, n, words);
}
int del_view_attribute(view *which, int n) {
    return del_view_attribute_low(which->attributes, n);
}
int del_view_attribute_list_low(unsigned *set, const int *list, int count) {
    del_attribute_list(set, list, count, words);
    return 0;
}
int del_view_attribute_list(view *which, const int *list, int count) {
    return del_view_attribute_list_low(which->attributes, list, count);
}

void clear_all_view_attributes_low(unsigned *set) {
    del_all_attributes(set, words);
}
void clear_all_view_attributes(view *which) {
    clear_all_view_attributes_low(which->attributes);
}
void set_all_view_attr_low(unsigned *set) {
    std::fill_n(set, words, ~0u);
}

int any_view_attribute_set_low(const unsigned *set) {
    return is_any_attribute(set, words);
}
int any_view_attribute_set(const view *which) {
    return any_view_attribute_set_low(which->attributes);
}
int any_view_attr_in_view(const view *which, const unsigned *set) {
    return is_any_attribute_in_both(which->attributes, set, words);
}

void copy_view_attribute(const view *from, view *to) {
    copy_attributes(from->attributes, to->attributes, words);
}
const view *backup_view_attribute(const view *which, unsigned *set) {
    copy_attributes(which->attributes, set, words);
    return which;
}
view *restore_view_attribute(view *which, const unsigned *set) {
    copy_attributes(set, which->attributes, words);
    return which;
}
view *add_view_attr_rec_to_view(view *which, const unsigned *set) {
    b_or_attributes(which->attributes, set, which->attributes, words);
    return which;
}

const unsigned *intersect_view_attr_w_list(const unsigned *set, const int *list, int count, unsigned *result) {
    unsigned listed[words] = {};
    add_attribute_list(listed, list, count, words);
    b_and_attributes(set, listed, result, words);
    return set;
}
