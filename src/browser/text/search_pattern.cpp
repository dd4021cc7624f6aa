// A pattern becomes a list of elements, each of which takes one character, and of stars between them.
#include "browser/text/search_pattern.h"

#include "base/wide_strings.h"

#include <algorithm>
#include <string>

namespace {

// What match_from answers when there is no match; hopeless: nor is there one from any later character on.
constexpr int mismatch = -1, hopeless = -2;

} // namespace

search_pattern::search_pattern(std::wstring_view pattern, bool is_case_exact) : is_case_exact(is_case_exact) {
    std::wstring folded(pattern);
    std::ranges::transform(folded, folded.begin(), [this](wchar_t character) { return fold(character); });
    std::size_t start = 0;
    for (std::size_t place = 0; place <= folded.size(); place++) {
        const bool is_separator = folded[place] == L'|' && (place == 0 || folded[place - 1] != L'\\');
        if (!is_separator && place < folded.size()) continue;
        if (!add_alternative(std::wstring_view(folded).substr(start, place - start))) bad = true;
        start = place + 1;
    }
}

// False when a class is not closed.
bool search_pattern::add_alternative(std::wstring_view pattern) {
    alternative added;
    for (std::size_t place = 0; place < pattern.size(); place++) {
        element next;
        switch (wchar_t character = pattern[place]) {
        case L'^':
            added.begins_text = true;
            continue;
        case L'$':
            added.ends_text = true;
            continue;
        case L'*':
            next.is_star = true;
            break;
        case L'?':
            next.is_negated = true; // anything but a member of an empty class
            break;
        case L'[':
            if (!read_class(pattern, ++place, next)) return false;
            break;
        case L'\\':
            if (place + 1 < pattern.size()) character = pattern[++place];
            [[fallthrough]];
        default:
            next.ranges = {{character, character}};
        }
        added.elements.push_back(std::move(next));
    }
    if (added.elements.empty()) return true;
    if (std::ranges::all_of(added.elements, &element::is_star)) added.elements = {{.is_negated = true}}; // any text
    choose_anchor(added);
    alternatives.push_back(std::move(added));
    return true;
}

// The rarest character before the first star, since most of a search consists of looking for it.
void search_pattern::choose_anchor(alternative &wanted) const {
    constexpr std::wstring_view frequent_first = L" etaoinsrhldcumfpgwybvkxjqz"; // others are rarer still
    std::size_t best = 0;
    for (std::size_t k = 0; k < wanted.elements.size() && !wanted.elements[k].is_star; k++) {
        const element &next = wanted.elements[k];
        if (next.is_negated || next.ranges.size() != 1 || next.ranges[0].low != next.ranges[0].high) continue;
        const wchar_t character = next.ranges[0].low;
        const std::size_t rarity = frequent_first.find(character);
        if (wanted.anchor && rarity <= best) continue;
        best = rarity;
        wanted.anchor = character;
        wanted.upper_anchor = is_case_exact ? character : wuppercase(character);
        wanted.anchor_place = k;
    }
}

// Begins behind the opening bracket and ends at the closing one. The first member may be any character.
bool search_pattern::read_class(std::wstring_view pattern, std::size_t &place, element &members) {
    members.is_negated = place < pattern.size() && pattern[place] == L'^';
    place += members.is_negated;
    const std::size_t first = place, end = pattern.find(L']', first + 1);
    if (end == pattern.npos) return false;
    for (; place < end; place++) {
        const bool stands_between = pattern[place] == L'-' && place > first && place + 1 < end;
        if (stands_between && pattern[place + 1] - pattern[place - 1] >= 2)
            members.ranges.push_back({pattern[place - 1], pattern[place + 1]});
        else
            members.ranges.push_back({pattern[place], pattern[place]});
    }
    return true;
}

wchar_t search_pattern::fold(wchar_t character) const {
    return is_case_exact ? character : wlowercase(character);
}

// The next character, from one on, with which a match may begin; the length of the text when there is none.
int search_pattern::alternative::next_start(std::wstring_view text, int from) const {
    if (anchor == 0) return from;
    const std::size_t skipped = static_cast<std::size_t>(from) + anchor_place;
    if (skipped >= text.size()) return static_cast<int>(text.size());
    const std::wstring_view rest = text.substr(skipped);
    std::size_t distance = rest.find(anchor);
    if (upper_anchor != anchor) distance = std::min(rest.substr(0, distance).find(upper_anchor), distance);
    return static_cast<int>(distance == rest.npos ? text.size() : from + distance);
}

bool search_pattern::element::accepts(wchar_t character) const {
    const auto holds = [character](const range &members) {
        return character >= members.low && character <= members.high;
    };
    return std::ranges::any_of(ranges, holds) != is_negated;
}

text_match search_pattern::find(std::wstring_view text) const {
    text_match found;
    if (bad) return found;
    for (const alternative &wanted : alternatives) {
        const text_match next = scan(wanted, text);
        if (next && (!found || next.first < found.first)) found = next;
    }
    return found;
}

// With "$" alone, the last match counts. Either way it has to end the text then.
text_match search_pattern::scan(const alternative &wanted, std::wstring_view text) const {
    const bool is_backwards = wanted.ends_text && !wanted.begins_text;
    const text_match found = is_backwards ? find_last(wanted, text) : find_first(wanted, text);
    const bool ends_text = found.last + 1 == std::ssize(text);
    return wanted.ends_text && !ends_text ? text_match{} : found;
}

text_match search_pattern::find_first(const alternative &wanted, std::wstring_view text) const {
    const int starts = static_cast<int>(wanted.begins_text ? std::min<std::size_t>(text.size(), 1) : text.size());
    for (int first = 0; (first = wanted.next_start(text, first)) < starts; first++) {
        const int last = match_from(wanted, text, first);
        if (last >= 0) return {first, last};
        if (last == hopeless) break;
    }
    return {};
}

text_match search_pattern::find_last(const alternative &wanted, std::wstring_view text) const {
    const int length = static_cast<int>(text.size()), distance = static_cast<int>(wanted.anchor_place);
    for (int first = length - 1 - distance; first >= 0; first--) {
        const wchar_t anchor = text[first + distance];
        if (wanted.anchor && anchor != wanted.anchor && anchor != wanted.upper_anchor) continue;
        const int last = match_from(wanted, text, first);
        if (last >= 0) return {first, last};
    }
    return {};
}

// Returns the last character of the match. Where the rest of the pattern does not fit, only the latest star takes one
// character more: what stands before it has been found as early as possible, so a longer star there can't help.
int search_pattern::match_from(const alternative &wanted, std::wstring_view text, int start) const {
    const int length = static_cast<int>(text.size());
    const element *const elements = wanted.elements.data(), *const end = elements + wanted.elements.size();
    const element *next = elements, *behind_star = nullptr;
    int place = start, retry = 0;
    while (next < end) {
        if (place == length) return behind_star ? hopeless : mismatch;
        if (next->is_star) {
            behind_star = ++next;
            retry = place;
        } else if (next->accepts(fold(text[place]))) {
            next++;
            place++;
        } else if (behind_star) {
            next = behind_star;
            place = ++retry;
        } else {
            return mismatch;
        }
    }
    return place - 1;
}

int search_main(const wchar_t *text, const wchar_t *pattern, int case_flag) {
    constexpr int mark = 1 << 20; // tells the first character alone from no match
    const search_pattern wanted(pattern, case_flag != 0);
    if (wanted.is_bad()) return -1;
    const text_match found = wanted.find(text);
    return found ? mark * (found.last == 0) + std::min(found.first, 1023) + 1024 * std::min(found.last, 1023) : 0;
}
