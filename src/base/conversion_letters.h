// What the formatter and the scanner share: reading the conversions of a format. Only they include this.
#pragma once
#include <algorithm>

// Of formats of both kinds, in bytes.
constexpr int longest_format = 500;

struct conversion_letters {
    char letters[3]; // in lower case
    int kind;
};

inline char lower_case(char ch) {
    return ch >= 'A' && ch <= 'Z' ? static_cast<char>(ch + ('a' - 'A')) : ch;
}

// The row whose letters fmt begins with, in either case; null when there is none.
template <std::size_t N>
const conversion_letters *find_conversion(const conversion_letters (&table)[N], const char *fmt) {
    const char first = lower_case(*fmt);
    for (const conversion_letters &row : table)
        if (row.letters[0] == first && (!row.letters[1] || row.letters[1] == lower_case(fmt[1]))) return &row;
    return nullptr;
}

// A width or precision. What is beyond a million is cut, so that no sum with it overflows.
inline const char *read_number(const char *fmt, int *number) {
    for (*number = 0; *fmt >= '0' && *fmt <= '9'; fmt++)
        *number = std::min(10 * *number + (*fmt - '0'), 1000000);
    return fmt;
}
