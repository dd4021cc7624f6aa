#include "browser/documents/line_fields.h"

#include <algorithm>
#include <cstdint>
#include <limits>

static bool is_blank(wchar_t c) {
    return c == L' ' || (c >= L'\t' && c <= L'\r');
}

static bool is_digit(wchar_t c) {
    return c >= L'0' && c <= L'9';
}

static std::size_t length_of(std::wstring_view line, bool (*is_part)(wchar_t)) {
    return std::ranges::find_if_not(line, is_part) - line.begin();
}

void skip_blanks(std::wstring_view &line) {
    line.remove_prefix(length_of(line, is_blank));
}

std::wstring_view take_word(std::wstring_view &line) {
    skip_blanks(line);
    const std::wstring_view word(line.begin(), std::ranges::find_if(line, is_blank));
    line.remove_prefix(word.size());
    return word;
}

bool take_number(std::wstring_view &line, int &number) {
    std::wstring_view rest = line;
    skip_blanks(rest);
    const bool is_negative = rest.starts_with(L'-');
    if (is_negative || rest.starts_with(L'+')) rest.remove_prefix(1);
    const std::size_t digits = length_of(rest, is_digit);
    if (digits == 0) return false;
    std::int64_t value = 0;
    for (const wchar_t digit : rest.substr(0, digits)) {
        value = value * 10 + (digit - L'0');
        if (value > std::numeric_limits<int>::max()) return false;
    }
    number = static_cast<int>(is_negative ? -value : value);
    line = rest.substr(digits);
    return true;
}
