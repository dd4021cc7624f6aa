// Strings without regard to the case of their ASCII letters.
#pragma once
#include "base/narrow_strings.h"

#include <algorithm>
#include <string>
#include <string_view>

template <class Character> std::basic_string<Character> in_lower_case(std::basic_string<Character> text) {
    std::ranges::transform(text, text.begin(), [](Character c) { return static_cast<Character>(lowercase(c)); });
    return text;
}

template <class Character> std::basic_string<Character> in_upper_case(std::basic_string<Character> text) {
    std::ranges::transform(text, text.begin(), [](Character c) { return static_cast<Character>(uppercase(c)); });
    return text;
}

inline constexpr auto is_same_letter = [](auto a, auto b) { return lowercase(a) == lowercase(b); };

inline bool is_same_name(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, is_same_letter);
}
inline bool is_same_name(std::wstring_view a, std::wstring_view b) {
    return std::ranges::equal(a, b, is_same_letter);
}
