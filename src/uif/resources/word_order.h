// Finds the words of resource files in arrays that are sorted by name, whatever the case of their letters.
#pragma once
#include "base/narrow_strings.h"

#include <algorithm>
#include <string_view>

// Below 0 when the word stands before the name, 0 when it is the name.
inline int compare_words(std::wstring_view word, const char *name) {
    for (const wchar_t letter : word) {
        if (const int difference = uppercase(letter) - uppercase(static_cast<unsigned char>(*name))) return difference;
        name++;
    }
    return *name ? -1 : 0;
}

// Rows are pointers to records with a name. The first that has it; null for none.
template <class Rows> typename Rows::value_type find_word(const Rows &rows, std::wstring_view word) {
    const auto found =
        std::ranges::partition_point(rows, [&](const auto *row) { return compare_words(word, row->name) > 0; });
    return found != rows.end() && compare_words(word, (*found)->name) == 0 ? *found : nullptr;
}
