#include "browser/documents/line_fields.h"

#include <algorithm>
#include <cstdint>
#include <limits>

static constexpr std::wstring_view blanks = L" \t";

static void skip_blanks(std::wstring_view &line) {
    line.remove_prefix(std::min(line.find_first_not_of(blanks), line.size()));
}

std::wstring_view take_word(std::wstring_view &line) {
    skip_blanks(line);
    const std::wstring_view word = line.substr(0, line.find_first_of(blanks));
    line.remove_prefix(word.size());
    return word;
}

bool take_number(std::wstring_view &line, int &number) {
    std::wstring_view rest = line;
    skip_blanks(rest);
    const bool is_negative = rest.starts_with(L'-');
    if (is_negative || rest.starts_with(L'+')) rest.remove_prefix(1);
    const std::size_t digits = std::min(rest.find_first_not_of(L"0123456789"), rest.size());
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
