// A menagerie with something in every field.
#pragma once
#include "menagerie.h"

#include "base/chunked_array.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/wide_strings.h"
#include "support/leaks.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <vector>

inline animal make_animal(const char *name, std::vector<int> ages) {
    animal made = {"", 4, nullptr};
    std::strcpy(made.name, name);
    if (!ages.empty()) made.ages = array_to_xarray(ages.data(), static_cast<int>(ages.size()), 1);
    return made;
}

template <class Value> Value *new_block(std::initializer_list<Value> values) {
    Value *block = getmem_records<Value>(static_cast<std::ptrdiff_t>(values.size()));
    std::copy(values.begin(), values.end(), block);
    return block;
}

inline menagerie make_sample() {
    const expected_leaks nobody_releases_it;
    menagerie all = {.whole = -5,
                     .whole_9 = 2147483647,
                     .whole_11 = 11,
                     .real = 1234.5678,
                     .rough = 0.25f,
                     .letter = 'x',
                     .small = -32768,
                     .port = 65535,
                     .byte = 255,
                     .word = "a b, c",
                     .wide_word = L"größer",
                     .text = mknewstr("2*text, with a comma "),
                     .wide_text = mknewwstr(L""),
                     .growable = array_to_xarray(std::vector{1, 1, 1, 2}.data(), 4, 2),
                     .fixed = {{1, 1, 1}, {1, 2, 3}},
                     .allocated = new_block({0.5f, 0.5f, 1.5f}),
                     .counted_length = 2,
                     .used_length = 1,
                     .inside_length = 3,
                     .counted = new_block({1.0, 1e20}),
                     .used = new_block({7, 0, 0, 0, 0, 0}),
                     .inside = {3, 4, 4},
                     .letters = {'*', ' ', 'b', '\0'},
                     .words = {"a,b", "2*4", ""},
                     .pet = make_animal("cat", {3}),
                     .home = new_block<pond>({{2, 2, new_block({1.5, 2.5})}})};
    const double rows[][3] = {{1, 2, 3}, {3, 3, 3}};
    all.growable_rows = static_cast<double(*)[3]>(xar_alloc(0, sizeof rows[0], 4));
    xar_append(&all.growable_rows, 2, rows);
    all.chunked = har_alloc<int>(10);
    for (int i = 0; i < 100; i++)
        har_append(&all.chunked, 1, &i);
    char *texts[] = {mknewstr("one"), nullptr, mknewstr("")};
    all.texts = array_to_xarray(texts, 3, 1);
    const animal herd[] = {make_animal("cow", {}), make_animal("calf", {1, 2})};
    all.herd = array_to_xarray(herd, 2, 1);
    animal *guests[] = {new_block({make_animal("tick", {9})}), nullptr, new_block({make_animal("bird", {})})};
    all.guests = array_to_xarray(guests, 3, 1);
    return all;
}
