// Takes lists and paths apart.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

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
