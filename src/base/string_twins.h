// What narrow and wide strings do alike, written once for both. The calls of narrow_strings.h and wide_strings.h are
// the names under which everybody else reaches it.
#pragma once
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/text_destination.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstring>
#include <cwchar>
#include <string_view>

template <class Character> constexpr bool is_white_space(Character ch) {
    return ch == ' ' || (ch >= '\t' && ch <= '\r');
}

template <class Character> std::size_t text_length(const Character *text) {
    return std::char_traits<Character>::length(text);
}

// The rest of an array behind the text that it holds, where more can be appended.
template <class Character> text_destination<Character> behind_text(text_destination<Character> dst) {
    std::size_t length = 0;
    while (length < dst.room && dst.text[length])
        length++;
    return {dst.text + length, dst.room - length};
}

template <class Character>
Character *copy_into(text_destination<Character> dst, std::basic_string_view<std::type_identity_t<Character>> text) {
    if (dst.room == 0) return dst.text;
    std::size_t length = std::min(text.size(), dst.room - 1);
    std::char_traits<Character>::move(dst.text, text.data(), length);
    dst.text[length] = 0;
    return dst.text;
}

// Narrow characters differ as unsigned bytes, in the order of strcmp.
inline int character_difference(char a, char b) {
    return static_cast<unsigned char>(a) - static_cast<unsigned char>(b);
}
inline int character_difference(wchar_t a, wchar_t b) {
    return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{a} - b, INT_MIN, INT_MAX));
}

template <class Character> int compare_folded(const Character *a, const Character *b, int n = INT_MAX) {
    for (; n > 0; n--, a++, b++) {
        if (*a == *b) {
            if (!*a) return 0;
            continue;
        }
        const Character left = uppercase(*a), right = uppercase(*b);
        if (left != right) return character_difference(left, right);
    }
    return 0;
}

// Returns the end of src. Fold is uppercase or lowercase.
template <class Character> const Character *copy_folded(const Character *src, Character *dst, int (*fold)(int)) {
    while ((*dst++ = fold(*src)))
        src++;
    return src;
}

inline const char *find_text(const char *text, const char *sub) {
    return std::strstr(text, sub);
}
inline const wchar_t *find_text(const wchar_t *text, const wchar_t *sub) {
    return std::wcsstr(text, sub);
}
template <class Character> int index_of(const Character *text, const Character *sub) {
    const Character *place = find_text(text, sub);
    return place ? static_cast<int>(place - text) : -1;
}

// Cuts trailing white space and returns the place behind the leading one.
template <class Character> Character *strip_white_space(Character *text) {
    Character *end = text + text_length(text);
    while (end > text && is_white_space(end[-1]))
        end--;
    *end = 0;
    while (is_white_space(*text))
        text++;
    return text;
}

template <class Character> Character *new_copy(std::basic_string_view<Character> text) {
    Character *copy = getmem_records<Character>(text.size() + 1);
    text.copy(copy, text.size());
    return copy;
}
template <class Character> Character *new_copy(const Character *text) {
    return text ? new_copy(std::basic_string_view(text)) : nullptr;
}

// 0 when text fits size characters with its terminator; otherwise dst becomes empty and the answer is 1.
template <class Character> int copy_if_it_fits(const Character *text, int size, Character *dst) {
    if (size < 1) return 1;
    const std::size_t length = text_length(text);
    const bool fits = length < static_cast<std::size_t>(size);
    copy_into<Character>({dst, static_cast<std::size_t>(size)}, {text, fits ? length : 0});
    return !fits;
}

template <class Character> Character *append_unterminated(Character **p, const Character *text) {
    Character *start = *p;
    const std::size_t length = text_length(text);
    std::char_traits<Character>::copy(start, text, length);
    *p += length;
    return start;
}

template <class Character, class Accept>
int index_in_string_array(const Character *const *array, int from, int n, Accept accept) {
    for (int k = from; k < n; k++)
        if (array[k] && accept(array[k])) return k;
    return -1;
}
