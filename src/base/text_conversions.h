// Texts of any length between the system's wide form and the narrow one of the operating system's calls, and results in
// the caller's arrays.
#pragma once
#include "base/text_codec.h"
#include "base/text_destination.h"

#include <cstring>
#include <cwchar>
#include <string>
#include <string_view>

inline std::string to_narrow(const wchar_t *text) {
    std::string narrow(codec_most_bytes * std::wcslen(text) + 1, '\0');
    narrow.resize(std::strlen(wstostr({narrow.data(), narrow.size()}, text)));
    return narrow;
}

inline std::wstring to_wide(const char *text) {
    std::wstring wide(std::strlen(text) + 1, L'\0');
    wide.resize(std::wcslen(strtows({wide.data(), wide.size()}, text)));
    return wide;
}

// 1, or 0 when the text does not fit: the destination is then empty, because a name that is cut is another file's. A
// null destination is a result that nobody wants.
template <class Character>
int store_text(text_destination<Character> dst, std::basic_string_view<std::type_identity_t<Character>> text) {
    if (!dst.text) return 1;
    const bool fits = text.size() < dst.room;
    if (dst.room > 0) {
        std::char_traits<Character>::move(dst.text, text.data(), fits ? text.size() : 0);
        dst.text[fits ? text.size() : 0] = 0;
    }
    return fits;
}

// For texts that are only shown: what does not fit is cut.
template <class Character>
Character *cut_text(text_destination<Character> dst, std::basic_string_view<std::type_identity_t<Character>> text) {
    if (dst.room > 0) store_text(dst, text.substr(0, dst.room - 1));
    return dst.text;
}

inline int store_wide(wide_destination dst, const char *text) {
    return store_text(dst, to_wide(text));
}
