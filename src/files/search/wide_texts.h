// Steps on wide texts that several searches take.
#pragma once
#include "base/wide_strings.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

inline std::wstring lower_case(std::wstring text) {
    wcnvrt_to_lower(text.c_str(), text.data());
    return text;
}

inline std::wstring upper_case(std::wstring text) {
    wcnvrt_to_upper(text.c_str(), text.data());
    return text;
}

// The pieces between the separators, without empty ones.
inline std::vector<std::wstring> split_text(std::wstring_view text, wchar_t separator) {
    std::vector<std::wstring> pieces;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(separator), text.size());
        if (end > 0) pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return pieces;
}
