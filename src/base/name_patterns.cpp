#include "base/name_patterns.h"
#include "base/text_codec.h"

#include <cctype>
#include <cstring>
#include <cwctype>
#include <string>
#include <string_view>
#include <type_traits>

namespace {

// Between two stars a pattern takes one definite piece of the text from wherever it starts. A star goes on from any
// place behind the one where it is reached, so of all the ways through the text only the one that reaches the star
// earliest counts. That keeps the time within the product of both lengths, whatever the pattern.
//
// take(pattern, text) moves both behind one item and its piece of the text, or answers false.
template <class Character, bool (*take)(const Character *&pattern, const Character *&text)> class pattern_matcher {
public:
    // Wildcards don't match at leading_dot.
    explicit pattern_matcher(const Character *leading_dot = nullptr) : dot(leading_dot) {}

    bool matches(const Character *pattern, const Character *text) const {
        if (!take_until_star(pattern, text)) return false;
        while (*pattern) {
            if (text == dot) return false;
            while (*pattern == '*')
                pattern++;
            if (!*pattern) return true;
            if (!find_earliest(pattern, text)) return false;
        }
        return !*text;
    }

private:
    const Character *dot;

    bool take_until_star(const Character *&pattern, const Character *&text) const {
        while (*pattern && *pattern != '*')
            if ((*pattern == '?' && text == dot) || !take(pattern, text)) return false;
        return true;
    }

    // The piece that ends the pattern has to end the text too.
    bool find_earliest(const Character *&pattern, const Character *&text) const {
        const Character *next_star = nullptr, *earliest = nullptr;
        for (const Character *start = text; !earliest || start < earliest; start++) {
            const Character *rest = pattern, *end = start;
            if (take_until_star(rest, end) && (*rest || !*end) && (!earliest || end < earliest)) {
                next_star = rest;
                earliest = end;
            }
            if (!*start) break;
        }
        if (!earliest) return false;
        pattern = next_star;
        text = earliest;
        return true;
    }
};

template <class Character> bool take_simple_item(const Character *&pattern, const Character *&text) {
    if (!*text || (*pattern != '?' && *pattern != *text)) return false;
    pattern++;
    text++;
    return true;
}

// The next character of the pattern as it is, without the backslash in front of it; 0 at the end.
template <class Character> std::make_unsigned_t<Character> take_literal(const Character *&pattern) {
    if (*pattern == '\\') pattern++;
    return *pattern ? *pattern++ : 0;
}

// "[a-cx]", with pattern behind the "[".
template <class Character> bool take_class(const Character *&pattern, const Character *&text) {
    const std::make_unsigned_t<Character> sought = *text;
    const bool negated = *pattern == '!';
    if (negated) pattern++;
    bool found = false;
    while (*pattern != ']') {
        const auto first = take_literal(pattern);
        auto last = first;
        if (*pattern == '-' && pattern[1] != ']') last = take_literal(++pattern);
        if (!first || !last) return false; // the class has no end
        if (first <= sought && sought <= last) found = true;
    }
    if (!*text || found == negated) return false;
    pattern++;
    text++;
    return true;
}

// "{one,two}", with pattern behind the "{".
template <class Character> bool take_alternative(const Character *&pattern, const Character *&text) {
    const Character *fitting = nullptr; // the text behind the first alternative that fits
    const Character *rest = text;
    bool fits = true;
    for (;; pattern++) {
        if (!*pattern) return false;
        if (*pattern == ',' || *pattern == '}') {
            if (fits && !fitting) fitting = rest;
            if (*pattern == '}') break;
            rest = text;
            fits = true;
        } else if (*pattern != '{' && fits) {
            fits = *rest == *pattern;
            if (fits) rest++;
        }
    }
    pattern++;
    if (fitting) text = fitting;
    return fitting;
}

template <class Character> bool take_glob_item(const Character *&pattern, const Character *&text) {
    switch (*pattern) {
    case '[':
        return take_class(++pattern, text);
    case '{':
        return take_alternative(++pattern, text);
    case '\\':
        pattern++;
        if (!*pattern || *pattern != *text) return false;
        break;
    default:
        return take_simple_item(pattern, text);
    }
    pattern++;
    text++;
    return true;
}

template <class Character> int glob_match(const Character *pattern, const Character *text, bool dotflag) {
    const Character *leading_dot = dotflag && *text == '.' ? text : nullptr;
    return pattern_matcher<Character, take_glob_item>(leading_dot).matches(pattern, text);
}

} // namespace

int kov_glob_match(const wchar_t *pattern, const wchar_t *ws, int dotflag) {
    return glob_match(pattern, ws, dotflag);
}

int kov_glob_match_ascii(const char *pattern, const char *s, int dotflag) {
    return glob_match(pattern, s, dotflag);
}

int kov_is_glob_pattern(const wchar_t *ws) {
    for (; *ws; ws++) {
        if (std::wcschr(L"*?[{", *ws)) return 1;
        if (*ws == '\\' && !*++ws) return 0;
    }
    return 0;
}

int string_match(const char *s, const char *pattern) {
    return pattern_matcher<char, take_simple_item>().matches(pattern, s);
}

int match_user_filter(const char *s, const char *pattern) {
    return !s || !pattern || string_match(s, pattern);
}

int string_is_pattern(const char *s) {
    return std::strpbrk(s, "*?") != nullptr;
}

int filter_has_wildcards(const char *s) {
    return string_is_pattern(s);
}

static bool wild_card_mode = false;

int enable_wild_card(int value) {
    wild_card_mode = true;
    return value;
}

int disable_wild_card(int value) {
    wild_card_mode = false;
    return value;
}

static bool is_name_sign(wchar_t ch) {
    return ch == '_' || ch == '-' || (wild_card_mode && (ch == '*' || ch == '?' || ch == '$'));
}

int is_valid_wc(wchar_t ch) {
    // The C library knows nothing of the characters that carry a code set in their upper bits.
    return (ch & codec_code_set_bits) != 0 || std::iswalnum(ch) || is_name_sign(ch);
}

int is_valid_char(char ch) {
    return std::isalnum(static_cast<unsigned char>(ch)) || is_name_sign(ch);
}

int invalid_name_idx(const wchar_t *ws) {
    if (!*ws || *ws == '-') return 0;
    bool bracket_open = false;
    int k = 0;
    for (; ws[k]; k++) {
        if (wild_card_mode && k > 0 && ws[k] == '<' && !bracket_open)
            bracket_open = true;
        else if (bracket_open && ws[k] == '>')
            return ws[k + 1] ? k : k + 1;
        else if (!is_valid_wc(ws[k]))
            return k;
    }
    return bracket_open ? k - 1 : k;
}

int invalid_string(const wchar_t *ws) {
    return ws[invalid_name_idx(ws)] != 0;
}

namespace {

// The pieces of a text between its stars, first to last; take answers the next one.
class star_pieces {
public:
    explicit star_pieces(std::wstring_view text) : rest(text) {}

    std::wstring_view take() {
        const std::size_t star = rest.find(L'*');
        const std::wstring_view piece = rest.substr(0, star);
        is_last = star == rest.npos;
        rest.remove_prefix(is_last ? rest.size() : star + 1);
        return piece;
    }
    bool was_last() const { return is_last; }

private:
    std::wstring_view rest;
    bool is_last = false;
};

} // namespace

int template_string_convert(const wchar_t *pattern, const wchar_t *name_template, const wchar_t *source,
                            wide_destination out) {
    star_pieces sought(pattern), given(name_template);
    std::wstring_view rest(source);
    const std::wstring_view start = sought.take();
    if (!rest.starts_with(start)) return 0;
    rest.remove_prefix(start.size());

    std::wstring converted(given.take());
    while (!sought.was_last() && !given.was_last()) {
        const std::wstring_view piece = sought.take();
        std::size_t place = rest.find(piece);
        if (sought.was_last()) place = rest.ends_with(piece) ? rest.size() - piece.size() : rest.npos;
        if (place == rest.npos) return 0;
        converted += rest.substr(0, place);
        converted += given.take();
        rest.remove_prefix(place + piece.size());
    }
    if (!sought.was_last() || !given.was_last() || !rest.empty() || converted.size() >= out.room) return 0;
    std::wmemcpy(out.text, converted.c_str(), converted.size() + 1);
    return 1;
}
