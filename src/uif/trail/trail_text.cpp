#include "uif/trail/trail_text.h"

#include "base/text_conversions.h"

#include <charconv>

static bool is_escaped(wchar_t c) {
    return c == L'"' || c == L'\\';
}

std::wstring trail_quoted(std::wstring_view text) {
    std::wstring quoted = L"\"";
    for (wchar_t c : text) {
        if (is_escaped(c)) quoted += L'\\';
        quoted += c;
    }
    return quoted + L'"';
}

std::wstring trail_quoted(const char *text) {
    return trail_quoted(to_wide(text));
}

void trail_words::skip_blanks() {
    while (!rest.empty() && (rest.front() == L' ' || rest.front() == L'\t'))
        rest.remove_prefix(1);
}

bool trail_words::text(std::wstring &text) {
    skip_blanks();
    if (!rest.starts_with(L'"')) return false;
    std::wstring result;
    for (std::size_t i = 1; i < rest.size(); i++) {
        if (rest[i] == L'"') {
            rest.remove_prefix(i + 1);
            text = result;
            return true;
        }
        if (rest[i] == L'\\' && i + 1 < rest.size()) i++;
        result += rest[i];
    }
    return false;
}

bool trail_words::word(std::wstring &word) {
    skip_blanks();
    const std::size_t end = std::min(rest.find_first_of(L" \t"), rest.size());
    if (end == 0) return false;
    word = rest.substr(0, end);
    rest.remove_prefix(end);
    return true;
}

template <class Number>
static bool read_number(std::wstring_view &rest, bool found, const std::wstring &word, Number &number,
                        std::wstring_view before) {
    const std::string digits = to_narrow(word.c_str());
    const char *end = digits.data() + digits.size();
    if (found && std::from_chars(digits.data(), end, number).ptr == end) return true;
    rest = before;
    return false;
}

bool trail_words::number(int &number) {
    const std::wstring_view before = rest;
    std::wstring digits;
    const bool found = word(digits);
    return read_number(rest, found, digits, number, before);
}

bool trail_words::decimal(float &number) {
    const std::wstring_view before = rest;
    std::wstring digits;
    const bool found = word(digits);
    return read_number(rest, found, digits, number, before);
}
