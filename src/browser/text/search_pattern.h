// The patterns of the search:
//
//     ?            any character             *    any characters, as few as will do
//     [a-z] [^a-z] one of a class, or none   \    takes the next character as it is
//     ^ $          the match begins the text, or ends it
//     |            stands between alternatives
//
// A pattern must go on behind its star: the text "ab" does not match "ab*".
#pragma once
#include "browser/text/plain_text.h"

#include <string_view>
#include <vector>

struct text_match {
    int first = -1, last = -1; // the first and the last character
    explicit operator bool() const { return first >= 0; }
};

class search_pattern {
public:
    search_pattern(std::wstring_view pattern, bool is_case_exact);
    ~search_pattern();

    // A class is not closed. Such a pattern matches nothing, whatever its other alternatives are.
    bool is_bad() const { return bad; }

    // The longest plain text that stands in every ASCII text that matches. Empty when there is none.
    plain_text needed_text() const;

    // Of several alternatives, the match that begins first counts. Text that is ASCII need not be widened.
    text_match find(std::wstring_view text) const;
    text_match find(std::string_view ascii) const;

private:
    struct alternative;

    template <class Text> text_match find_in(Text text) const;

    std::vector<alternative> alternatives;
    bool bad = false;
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
