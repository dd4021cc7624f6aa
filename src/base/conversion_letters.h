// What the formatter and the scanner share: reading the conversions of a format. Only they include this.
#pragma once
#include "base/narrow_strings.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

// Of formats of both kinds, in bytes.
constexpr int longest_format = 500;

struct conversion_letters {
    char letters[3]; // in lower case
    int kind;
};

template <std::size_t N> class conversion_table {
public:
    constexpr conversion_table(const conversion_letters (&list)[N]) {
        std::ranges::fill(first_rows, N);
        std::ranges::copy(list, rows);
        for (std::size_t row = N; row-- > 0;)
            first_rows[rows[row].letters[0] - 'a'] = row;
    }

    // The row whose letters fmt begins with, in either case; null when there is none.
    const conversion_letters *find(const char *fmt) const {
        const unsigned first = lowercase(*fmt) - 'a';
        if (first >= std::size(first_rows)) return nullptr;
        for (std::size_t row = first_rows[first]; row < N; row++) {
            const char *letters = rows[row].letters;
            if (letters[0] - 'a' == static_cast<int>(first) && (!letters[1] || letters[1] == lowercase(fmt[1])))
                return &rows[row];
        }
        return nullptr;
    }

private:
    conversion_letters rows[N];
    std::size_t first_rows[26]; // by the first letter
};

// A width or precision. What is beyond a million is cut, so that no sum with it overflows.
inline const char *read_number(const char *fmt, int *number) {
    for (*number = 0; *fmt >= '0' && *fmt <= '9'; fmt++)
        *number = std::min(10 * *number + (*fmt - '0'), 1000000);
    return fmt;
}
