#include "browser/text/text_case.h"

#include "base/narrow_strings.h"
#include "base/wide_strings.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

char to_lower(char character) {
    return static_cast<char>(lowercase(character));
}
wchar_t to_lower(wchar_t character) {
    return wlowercase(character);
}
char to_upper(char character) {
    return static_cast<char>(uppercase(character));
}

// Folds at most length characters and returns the terminator.
template <class Character>
Character *fold(Character *destination, const Character *source, std::size_t length, Character (*to_case)(Character)) {
    for (; length > 0 && *source; length--)
        *destination++ = to_case(*source++);
    *destination = 0;
    return destination;
}

template <class Character>
Character *fold_some(Character *destination, const Character *source, int n, Character (*to_case)(Character)) {
    if (n > 0) fold(destination, source, static_cast<std::size_t>(n - 1), to_case);
    return destination;
}

template <class Character> std::basic_string<Character> in_lower_case(const Character *text) {
    std::basic_string<Character> folded(text);
    std::ranges::transform(folded, folded.begin(), [](Character character) { return to_lower(character); });
    return folded;
}

template <class Character> int compare_in_lower_case(const Character *a, const Character *b) {
    return a && b ? in_lower_case(a).compare(in_lower_case(b)) : -1;
}

template <class Character> Character *exchange(Character *a, Character *b) {
    const std::basic_string<Character> first = a;
    fold(
        a, b, std::basic_string_view(b).size(), +[](Character character) { return character; });
    *std::ranges::copy(first, b).out = 0;
    return a;
}

} // namespace

char *str_to_lower(char *destination, const char *source) {
    return fold(destination, source, std::string::npos, to_lower);
}
wchar_t *wstr_to_lower(wchar_t *destination, const wchar_t *source) {
    return fold(destination, source, std::string::npos, to_lower);
}
char *str_to_upper(char *destination, const char *source) {
    return fold(destination, source, std::string::npos, to_upper);
}

char *strn_to_lower(char *destination, const char *source, int n) {
    return fold_some(destination, source, n, to_lower);
}
wchar_t *wstrn_to_lower(wchar_t *destination, const wchar_t *source, int n) {
    return fold_some(destination, source, n, to_lower);
}
char *strn_to_upper(char *destination, const char *source, int n) {
    return fold_some(destination, source, n, to_upper);
}

int strcmp_u(const char *a, const char *b) {
    return compare_in_lower_case(a, b);
}
int wstrcmp_u(const wchar_t *a, const wchar_t *b) {
    return compare_in_lower_case(a, b);
}

int strstr_u(const char *text, const char *part) {
    return text && part && in_lower_case(text).find(in_lower_case(part)) != std::string::npos;
}

char *strswp(char *a, char *b) {
    return exchange(a, b);
}
wchar_t *wstrswp(wchar_t *a, wchar_t *b) {
    return exchange(a, b);
}

char *pad_field(char *field, int width, const char *left, const char *right) {
    if (width < 1) return field;
    const auto room = static_cast<std::size_t>(width - 1);
    const std::string_view last = std::string_view(right).substr(0, room);
    std::fill_n(field, room, ' ');
    std::string_view(left).copy(field, room);
    char *const place = field + room - last.size();
    if (place > field) place[-1] = ' ';
    *std::ranges::copy(last, place).out = '\0';
    return place;
}
