#include "browser/text/wildcard.h"

#include "base/narrow_strings.h"

#include <string>

namespace {

constexpr std::size_t none = std::string_view::npos;

// Of a group in braces: the commas and the closing brace on its own level, one after the other.
std::size_t next_limit(std::string_view pattern, std::size_t place) {
    for (int level = 0; place < pattern.size(); place++) {
        const char character = pattern[place];
        if (level == 0 && (character == ',' || character == '}')) return place;
        level += (character == '{') - (character == '}');
    }
    return none;
}

bool is_in_class(std::string_view members, char character) {
    const auto code = [](char c) { return static_cast<unsigned char>(c); };
    for (std::size_t k = 0; k < members.size(); k++) {
        const bool is_range = k + 2 < members.size() && members[k + 1] == '-';
        const char last = members[is_range ? k + 2 : k];
        if (code(character) >= code(members[k]) && code(character) <= code(last)) return true;
        if (is_range) k += 2;
    }
    return false;
}

// What the pattern asks of one character: to be the same, or one of those in brackets.
struct pattern_element {
    pattern_element(std::string_view pattern, std::size_t place) {
        const std::size_t end = pattern[place] == '[' ? pattern.find(']', place + 2) : none;
        is_class = end != none;
        text = is_class ? pattern.substr(place + 1, end - place - 1) : pattern.substr(place, 1);
    }
    std::size_t length() const { return text.size() + (is_class ? 2 : 0); }
    bool accepts(char character, bool is_case_exact) const {
        if (is_class) return is_in_class(text, character);
        return is_case_exact ? character == text[0] : uppercase(character) == uppercase(text[0]);
    }

    std::string_view text;
    bool is_class;
};

// Where the rest of the pattern does not fit, the latest star takes one character more.
bool matches_without_groups(std::string_view name, std::string_view pattern) {
    std::size_t place = 0, next = 0, behind_star = none, retry = 0;
    while (place < name.size() || next < pattern.size()) {
        if (next < pattern.size() && pattern[next] == '*') {
            behind_star = ++next;
            retry = place;
            if (next == pattern.size()) return true;
            continue;
        }
        if (place < name.size() && next < pattern.size()) {
            const pattern_element element(pattern, next);
            if (element.accepts(name[place], next == behind_star)) {
                next += element.length();
                place++;
                continue;
            }
        }
        if (behind_star == none || retry == name.size()) return false;
        next = behind_star;
        place = ++retry;
    }
    return true;
}

} // namespace

bool wildcard_match(std::string_view name, std::string_view pattern) {
    if (pattern.empty()) return true;
    const std::size_t group = pattern.find('{');
    std::size_t end = group;
    while (end != none && (end == group || pattern[end] != '}'))
        end = next_limit(pattern, end + 1);
    if (end == none) return matches_without_groups(name, pattern);

    for (std::size_t start = group + 1, limit; start <= end; start = limit + 1) {
        limit = next_limit(pattern, start);
        std::string chosen(pattern.substr(0, group));
        chosen.append(pattern.substr(start, limit - start)).append(pattern.substr(end + 1));
        if (wildcard_match(name, chosen)) return true;
    }
    return false;
}
