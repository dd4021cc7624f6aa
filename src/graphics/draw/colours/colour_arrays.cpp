/*
 * Compares, copies and collects colours by the straight distance between their red, green and
 * blue; the other fields are copied but don't count in comparisons. min_color_dist is the search
 * behind looking up, replacing, adding and sorting. Growable tables are passed by address, since a
 * call may replace the array.
 */
#include "graphics/draw/colours/colour_arrays.h"

#include "base/growable_array.h"

#include <algorithm>
#include <cmath>
#include <utility>

static constexpr color white = {1, 1, 1, 0.9, 0.9, 0.8, 0.5, 0, 0, 90};
static constexpr color fake = {-1, -1, -1, -1, 0, 0, 0, 0, 0, 0};

const color *get_default_color() {
    return &white;
}
const color *put_default_color(color *out) {
    color_copy(out, nullptr);
    return out;
}

// A null source gives white, so this also resets a colour. 0 comes back only without a target.
int color_copy(color *to, const color *from) {
    if (!to) return 0;
    *to = from ? *from : white;
    return 1;
}

const color *get_fake_color() {
    return &fake;
}
int is_fake_color(const color *which) {
    return !which || which->red < 0;
}

double color_dist(const color *a, const color *b) {
    return std::hypot(a->red - b->red, a->green - b->green, a->blue - b->blue);
}
int is_default_color(const color *which) {
    return is_same_color(which, &white);
}
int is_same_color(const color *a, const color *b) {
    return a && b && color_dist(a, b) < same_color_distance;
}

double min_color_dist(const color *table, int count, const color *wanted, int *index) {
    nearest_color nearest;
    for (int i = 0; i < count; i++)
        nearest.offer(i, color_dist(&table[i], wanted));
    if (index) *index = nearest.index;
    return nearest.distance;
}

int color_in_table(const color *table, int count, const color *wanted) {
    int index;
    return min_color_dist(table, count, wanted, &index) <= same_color_distance ? index : -1;
}

int replace_color_in_table(color *table, int count, const color *old, const color *replacement) {
    const int index = color_in_table(table, count, old);
    return index >= 0 && color_copy(&table[index], replacement);
}
int replace_color_prop_color(color **colors, const color *old, const color *replacement) {
    return replace_color_in_table(*colors, xar_count_func(colors), old, replacement);
}

int add_color_to_tab(const color *added, color **colors) {
    if (!added) return -1;
    int index;
    const int count = xar_count_func(colors);
    // Red 0.95 beside red 1, with equal green and blue, is 0.05 away and gets the index of the
    // colour that is there. A new colour's index is the old count, so earlier indices stay valid.
    if (min_color_dist(*colors, count, added, &index) < same_color_distance) return index;
    xar_alloc_or_append(colors, 1, 1, added);
    return count;
}

int add_color_tabs(color **to, color *const *from) {
    for (const color &added : xar_elements(*from))
        add_color_to_tab(&added, to);
    return xar_count_func(to);
}

void initialize_color_tab(color **colors) {
    if (*colors)
        xar_resize(colors, 0);
    else
        *colors = xar_alloc<color>(0, 10);
}

void sort_major_colors(color **colors) {
    color *const table = *colors;
    const int count = xar_count_func(colors);
    // Each round swaps into place i the colour whose nearest one among the first i is farthest
    // away. Reds of 0, 0.1, 1 and 0.5, with the rest 0, end as 0, 1, 0.5, 0.1. The last place
    // needs no round, as one colour is left.
    for (int i = 1; i < count - 1; i++) {
        const auto difference = [=](const color &other) { return min_color_dist(table, i, &other, nullptr); };
        std::swap(table[i], *std::ranges::max_element(table + i, table + count, {}, difference));
    }
}

// A table within the limit keeps its order. Otherwise sorting moves colours, and indices taken
// before no longer hold.
int compress_colors(color **colors, int limit) {
    const int count = xar_count_func(colors);
    if (count <= limit) return count;
    sort_major_colors(colors);
    xar_resize(colors, std::max(limit, 0));
    return xar_count_func(colors);
}
