// Each alternative is a list of elements that take one character, and of stars between them. Most of a search consists
// of looking for the places where it may begin. So it has an anchor: the rarest character before its first star, which
// stands at the same distance from the beginning of every match.
#include "browser/text/search_pattern.h"

#include "base/wide_strings.h"

#include <algorithm>
#include <string>

namespace {

// What match_from answers when there is no match; hopeless: nor is there one from any later character on.
constexpr int mismatch = -1, hopeless = -2;

struct character_range {
    wchar_t low, high;
};

struct pattern_element { // a star, or what one character must be
    bool accepts(wchar_t character) const {
        if (only_character) return character == only_character;
        const auto holds = [character](const character_range &members) {
            return character >= members.low && character <= members.high;
        };
        return std::ranges::any_of(members, holds) != is_negated;
    }
    void find_only_character() {
        const bool is_single = members.size() == 1 && !is_negated && members[0].low == members[0].high;
        only_character = is_single ? members[0].low : 0;
    }

    bool is_star = false, is_negated = false;
    std::vector<character_range> members = {};
    wchar_t only_character = 0; // 0 when it takes several, or none
};

// Begins behind the opening bracket and ends at the closing one. The first member may be any character. False when the
// class is not closed.
bool read_class(std::wstring_view pattern, std::size_t &place, pattern_element &element) {
    element.is_negated = place < pattern.size() && pattern[place] == L'^';
    place += element.is_negated;
    const std::size_t first = place, end = pattern.find(L']', first + 1);
    if (end == pattern.npos) return false;
    for (; place < end; place++) {
        const bool stands_between = pattern[place] == L'-' && place > first && place + 1 < end;
        if (stands_between && pattern[place + 1] - pattern[place - 1] >= 2)
            element.members.push_back({pattern[place - 1], pattern[place + 1]});
        else
            element.members.push_back({pattern[place], pattern[place]});
    }
    return true;
}

} // namespace

struct search_pattern::alternative {
    explicit alternative(bool is_case_exact) : is_case_exact(is_case_exact) {}

    bool read(std::wstring_view pattern); // false when a class is not closed
    bool is_empty() const { return elements.empty(); }
    plain_text needed_text() const;
    template <class Text> text_match find(Text text) const;

private:
    void choose_anchor();
    wchar_t fold(wchar_t character) const { return is_case_exact ? character : wlowercase(character); }

    template <class Text> text_match find_first(Text text) const;
    template <class Text> text_match find_last(Text text) const;
    template <class Text> int next_start(Text text, int from) const;
    template <class Text> int match_from(Text text, int start) const;

    bool is_case_exact, begins_text = false, ends_text = false;
    std::vector<pattern_element> elements;
    wchar_t anchor = 0, upper_anchor = 0; // 0 when there is none
    int anchor_place = 0;
};

bool search_pattern::alternative::read(std::wstring_view pattern) {
    for (std::size_t place = 0; place < pattern.size(); place++) {
        pattern_element next;
        switch (wchar_t character = pattern[place]) {
        case L'^':
            begins_text = true;
            continue;
        case L'$':
            ends_text = true;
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
            next.members = {{character, character}};
        }
        next.find_only_character();
        elements.push_back(std::move(next));
    }
    const bool takes_any_text = !elements.empty() && std::ranges::all_of(elements, &pattern_element::is_star);
    if (takes_any_text) elements = {{.is_negated = true}};
    choose_anchor();
    return true;
}

void search_pattern::alternative::choose_anchor() {
    constexpr std::wstring_view frequent_first = L" etaoinsrhldcumfpgwybvkxjqz"; // others are rarer still
    std::size_t best = 0;
    for (std::size_t k = 0; k < elements.size() && !elements[k].is_star; k++) {
        const wchar_t character = elements[k].only_character;
        const std::size_t rarity = frequent_first.find(character);
        if (!character || (anchor && rarity <= best)) continue;
        best = rarity;
        anchor = character;
        upper_anchor = is_case_exact ? character : wuppercase(character);
        anchor_place = static_cast<int>(k);
    }
}

plain_text search_pattern::alternative::needed_text() const {
    std::string longest, piece;
    for (const pattern_element &element : elements) {
        if (element.only_character > 0 && element.only_character < 0x80)
            piece += static_cast<char>(element.only_character);
        else
            piece.clear();
        if (piece.size() > longest.size()) longest = piece;
    }
    return {longest, is_case_exact};
}

// With "$" alone, the last match counts.
template <class Text> text_match search_pattern::alternative::find(Text text) const {
    return ends_text && !begins_text ? find_last(text) : find_first(text);
}

template <class Text> text_match search_pattern::alternative::find_first(Text text) const {
    const int starts = static_cast<int>(begins_text ? std::min<std::size_t>(text.size(), 1) : text.size());
    for (int first = 0; (first = next_start(text, first)) < starts; first++) {
        const int last = match_from(text, first);
        if (last >= 0) return {first, last};
        if (last == hopeless) break;
    }
    return {};
}

template <class Text> text_match search_pattern::alternative::find_last(Text text) const {
    for (int first = static_cast<int>(text.size()) - 1 - anchor_place; first >= 0; first--) {
        const wchar_t character = text[first + anchor_place];
        if (anchor && character != anchor && character != upper_anchor) continue;
        const int last = match_from(text, first);
        if (last >= 0) return {first, last};
    }
    return {};
}

// The next character, from one on, with which a match may begin; the length of the text when there is none.
template <class Text> int search_pattern::alternative::next_start(Text text, int from) const {
    using character = typename Text::value_type;
    const int length = static_cast<int>(text.size());
    if (!anchor) return from;
    const bool is_foreign = sizeof(character) == 1 && anchor >= 0x80;
    if (is_foreign || from + anchor_place >= length) return length;
    const Text rest = text.substr(from + anchor_place);
    std::size_t distance = rest.find(static_cast<character>(anchor));
    if (upper_anchor != anchor)
        distance = std::min(rest.substr(0, distance).find(static_cast<character>(upper_anchor)), distance);
    return distance == rest.npos ? length : from + static_cast<int>(distance);
}

// Returns the last character of the match. Where the rest of the pattern does not fit, only the latest star takes one
// character more: what stands before it has been found as early as possible, so a longer star there can't help.
template <class Text> int search_pattern::alternative::match_from(Text text, int start) const {
    const int length = static_cast<int>(text.size());
    const pattern_element *next = elements.data(), *const end = next + elements.size(), *behind_star = nullptr;
    int place = start, retry = 0;
    while (next < end || (ends_text && place < length)) {
        if (place == length) return behind_star ? hopeless : mismatch;
        if (next < end && next->is_star) {
            behind_star = ++next;
            retry = place;
        } else if (next < end && next->accepts(fold(text[place]))) {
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

search_pattern::search_pattern(std::wstring_view pattern, bool is_case_exact) {
    std::wstring folded(pattern);
    if (!is_case_exact) std::ranges::transform(folded, folded.begin(), wlowercase);
    std::size_t start = 0;
    for (std::size_t place = 0; place <= folded.size(); place++) {
        const bool is_separator = folded[place] == L'|' && (place == 0 || folded[place - 1] != L'\\');
        if (!is_separator && place < folded.size()) continue;
        alternative next(is_case_exact);
        if (!next.read(std::wstring_view(folded).substr(start, place - start))) bad = true;
        if (!next.is_empty()) alternatives.push_back(std::move(next));
        start = place + 1;
    }
    if (bad) alternatives.clear();
}

search_pattern::~search_pattern() = default;

plain_text search_pattern::needed_text() const {
    return alternatives.size() == 1 ? alternatives.front().needed_text() : plain_text();
}

template <class Text> text_match search_pattern::find_in(Text text) const {
    text_match found;
    for (const alternative &wanted : alternatives) {
        const text_match next = wanted.find(text);
        if (next && (!found || next.first < found.first)) found = next;
    }
    return found;
}

text_match search_pattern::find(std::wstring_view text) const {
    return find_in(text);
}
text_match search_pattern::find(std::string_view ascii) const {
    return find_in(ascii);
}

int search_main(const wchar_t *text, const wchar_t *pattern, int case_flag) {
    constexpr int mark = 1 << 20; // tells the first character alone from no match
    const search_pattern wanted(pattern, case_flag != 0);
    if (wanted.is_bad()) return -1;
    const text_match found = wanted.find(text);
    return found ? mark * (found.last == 0) + std::min(found.first, 1023) + 1024 * std::min(found.last, 1023) : 0;
}
