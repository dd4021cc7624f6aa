// Texts of the documentation without regard to case. Only the letters "A" to "Z" are folded; accented ones never are.
#pragma once
#include "base/narrow_strings.h"

#include <algorithm>
#include <string>
#include <string_view>

// Standard strings.
template <class Character> std::basic_string<Character> in_lower_case(std::basic_string<Character> text) {
    std::ranges::transform(text, text.begin(), [](Character c) { return static_cast<Character>(lowercase(c)); });
    return text;
}

template <class Character> std::basic_string<Character> in_upper_case(std::basic_string<Character> text) {
    std::ranges::transform(text, text.begin(), [](Character c) { return static_cast<Character>(uppercase(c)); });
    return text;
}

inline constexpr auto is_same_letter = [](auto a, auto b) { return lowercase(a) == lowercase(b); };

inline bool is_same_name(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, is_same_letter);
}
inline bool is_same_name(std::wstring_view a, std::wstring_view b) {
    return std::ranges::equal(a, b, is_same_letter);
}

// Copies in lower or upper case, which may be made in place. These return the end of the copy, its terminator;
char *str_to_lower(char *destination, const char *source);
wchar_t *wstr_to_lower(wchar_t *destination, const wchar_t *source);
char *str_to_upper(char *destination, const char *source);
// and these, which keep at most n - 1 characters, return the copy.
char *strn_to_lower(char *destination, const char *source, int n);
wchar_t *wstrn_to_lower(wchar_t *destination, const wchar_t *source, int n);
char *strn_to_upper(char *destination, const char *source, int n);

// Compare as strcmp does, in lower case; -1 when a text is missing.
int strcmp_u(const char *a, const char *b);
int wstrcmp_u(const wchar_t *a, const wchar_t *b);

// 1 when the part occurs in the text, 0 when it doesn't or one of them is missing.
int strstr_u(const char *text, const char *part);

// Exchange two texts, each of which must have room for the other. Return the first.
char *strswp(char *a, char *b);
wchar_t *wstrswp(wchar_t *a, wchar_t *b);

// Fills a field of width characters, its terminator included, with one text at the left and one at the right, which
// is returned. Where they meet, the right one wins, and what does not fit is cut off at its end.
char *pad_field(char *field, int width, const char *left, const char *right);
