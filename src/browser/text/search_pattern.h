// The patterns of the search:
//
//     ?            any character             *    any characters, as few as will do
//     [a-z] [^a-z] one of a class, or none   \    takes the next character as it is
//     ^ $          the match begins the text, or ends it
//     |            stands between alternatives
//
// A pattern must go on behind its star: the text "ab" does not match "ab*".
#pragma once
#include <string_view>
#include <vector>

struct text_match {
    int first = -1, last = -1; // the first and the last character
    explicit operator bool() const { return first >= 0; }
};

class search_pattern {
public:
    search_pattern(std::wstring_view pattern, bool is_case_exact);

    // A class is not closed. Such a pattern matches nothing, whatever its other alternatives are.
    bool is_bad() const { return bad; }

    // Of several alternatives, the match that begins first counts.
    text_match find(std::wstring_view text) const;

private:
    struct range {
        wchar_t low, high;
    };
    struct element { // a star, or what one character must be
        bool is_star = false, is_negated = false;
        std::vector<range> ranges = {};
        bool accepts(wchar_t character) const;
    };
    struct alternative {
        bool begins_text = false, ends_text = false;
        std::vector<element> elements;
        wchar_t anchor = 0, upper_anchor = 0; // a character of every match, in both cases; 0 when there is none
        std::size_t anchor_place = 0;         // how far it is from the first one
        int next_start(std::wstring_view text, int from) const;
    };

    bool add_alternative(std::wstring_view pattern);
    void choose_anchor(alternative &wanted) const;
    static bool read_class(std::wstring_view pattern, std::size_t &place, element &members);
    wchar_t fold(wchar_t character) const;
    int match_from(const alternative &wanted, std::wstring_view text, int start) const;
    text_match scan(const alternative &wanted, std::wstring_view text) const;
    text_match find_first(const alternative &wanted, std::wstring_view text) const;
    text_match find_last(const alternative &wanted, std::wstring_view text) const;

    std::vector<alternative> alternatives;
    bool is_case_exact, bad = false;
};

// A match as one number: the first character in the lower 10 bits, the last one in the 10 above them. It is always
// positive; 0 means no match and -1 a bad pattern. Characters behind the 1024th count as that one.
int search_main(const wchar_t *text, const wchar_t *pattern, int case_flag); // 0 ignores case, 1 regards it
constexpr int match_start(int code) {
    return code & 1023;
}
constexpr int match_end(int code) {
    return code >> 10 & 1023;
}
