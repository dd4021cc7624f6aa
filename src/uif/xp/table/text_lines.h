// The lines of a text, which line breaks separate: there is always one more than those. Nothing here asks the display.
#pragma once
#include <algorithm>
#include <string_view>

inline int line_count(std::wstring_view text) {
    return 1 + static_cast<int>(std::ranges::count(text, L'\n'));
}

template <class Work> void for_each_line(std::wstring_view text, Work work) {
    for (;;) {
        const std::size_t end = text.find(L'\n');
        work(text.substr(0, end));
        if (end == text.npos) return;
        text.remove_prefix(end + 1);
    }
}
