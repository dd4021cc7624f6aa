/*
 * Splits the lines of trails into words and puts quotes around names and texts for writing. Event
 * lines are taken apart by functions that shorten the caller's view, and data lines by
 * trail_words, which keeps what is left in rest. The quoting here and the reading here belong
 * together: a change to one needs the same change in the other.
 */
#include "uif/trail/trail_text.h"

#include <algorithm>
#include <charconv>

template <class Character> static bool is_blank(Character c) {
    return c == ' ' || c == '\t';
}

// A word and all that stands before it go.
template <class Character> static std::basic_string_view<Character> take_word(std::basic_string_view<Character> *line) {
    const auto begin = std::ranges::find_if_not(*line, is_blank<Character>);
    const auto end = std::find_if(begin, line->end(), is_blank<Character>);
    *line = {end, line->end()};
    return {begin, end};
}

std::string_view take_trail_word(std::string_view *line) {
    return take_word(line);
}

// --- names ---

std::string trail_name_field(std::string_view name) {
    std::string field = "\"";
    for (const char c : name)
        field.append(c == '"' ? 2 : 1, c);
    return field + '"';
}

bool take_trail_name(std::string_view *line, std::string *name) {
    name->clear();
    std::size_t place = std::ranges::find_if_not(*line, is_blank<char>) - line->begin();
    if (!line->substr(place).starts_with('"')) return false;
    // Each round takes the text up to a quote. When another quote follows at once, the two stand
    // for one and the name goes on: "a""b" gives a"b. The line is shortened at the end, so a name
    // without its closing quote leaves it whole.
    for (;;) {
        const std::size_t begin = ++place;
        place = line->find('"', begin);
        if (place == line->npos) return false;
        name->append(line->substr(begin, place - begin));
        if (!line->substr(++place).starts_with('"')) break;
        *name += '"';
    }
    line->remove_prefix(place);
    return true;
}

// --- data ---

std::wstring trail_quoted(std::wstring_view text) {
    std::wstring quoted = L"\"";
    for (const wchar_t c : text) {
        if (c == L'"' || c == L'\\') quoted += L'\\';
        quoted += c;
    }
    return quoted + L'"';
}

std::wstring trail_quoted(const wchar_t *text) {
    return trail_quoted(std::wstring_view(text ? text : L""));
}

bool trail_words::text(std::wstring *text) {
    const std::size_t begin = rest.find_first_not_of(L" \t");
    if (begin == rest.npos || rest[begin] != L'"') return false;
    std::wstring found;
    for (std::size_t i = begin + 1; i < rest.size(); i++) {
        if (rest[i] == L'"') {
            rest.remove_prefix(i + 1);
            *text = std::move(found);
            return true;
        }
        // Whatever follows a backslash is taken as it is, so an escaped quote doesn't end the
        // text.
        if (rest[i] == L'\\' && i + 1 < rest.size()) i++;
        found += rest[i];
    }
    return false;
}

bool trail_words::word(std::wstring_view *word) {
    // Works on a copy, so that rest stays where it was when no word is left.
    std::wstring_view after = rest;
    const std::wstring_view found = take_word(&after);
    if (found.empty()) return false;
    rest = after;
    *word = found;
    return true;
}

template <class Number> bool trail_words::take_number(Number *number) {
    char digits[40];
    std::wstring_view after = rest;
    const std::wstring_view found = take_word(&after);
    // from_chars needs narrow characters. Words beyond ASCII are refused before the copy, as
    // narrowing could turn them into digits, and so are words that are longer than the buffer.
    const bool is_plain = std::ranges::all_of(found, [](wchar_t c) { return c < 0x80; });
    if (found.size() > sizeof digits || !is_plain) return false;
    char *const end = std::ranges::copy(found, digits).out;
    const auto [behind, error] = std::from_chars(digits, end, *number);
    // The number has to fill the word: "12a" stops at the a and is refused, and an empty word
    // gives an error.
    if (error != std::errc() || behind != end) return false;
    rest = after;
    return true;
}

bool trail_words::number(int *number) {
    return take_number(number);
}
bool trail_words::decimal(float *number) {
    return take_number(number);
}
