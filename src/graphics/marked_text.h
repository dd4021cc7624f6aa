// What the mouse marks in the message window and in text windows: their rows as they are seen, and what whoever edits
// such a text does with it.
#pragma once
#include <algorithm>
#include <compare>
#include <string>

// Of the current message; of a question also the answer, as far as it is typed.
std::wstring get_shown_msg_line();

// The rows of text windows, in heights of a letter.
namespace text_row {
constexpr double pitch = 1.3;
constexpr double offset = 0.15; // of the first one from the top of the window
constexpr double depth = 0.3;   // how far letters may hang below their line: it stands so high in the row
} // namespace text_row

// A row of a text window, from 1. The line that is edited comes with what is typed. The first characters may be the
// line's number, which is no part of the text.
struct shown_row {
    std::wstring text;
    int number_length = 0;
};
shown_row txttool_get_shown_row(int document, int row);

// Which letter of a row stands at a distance from its beginning, and where a letter begins: Japanese ones are wider
// than others. Behind the text there is room for more letters like "Z". `width` measures texts.
template <class Width> int letter_at(const std::wstring &text, double distance, Width width) {
    constexpr double rounding = 1e-6;
    for (std::size_t i = 0; i < text.size(); i++) {
        distance -= width(text.substr(i, 1));
        if (distance < -rounding) return static_cast<int>(i);
    }
    return static_cast<int>(text.size() + (distance + rounding) / width(L"Z"));
}
template <class Width> double place_of_letter(const std::wstring &text, int letter, Width width) {
    const int behind = std::max(letter - static_cast<int>(text.size()), 0);
    return width(text.substr(0, letter)) + behind * width(L"Z");
}

// The editor of a document works with what was marked in its window last: from one cell to the one in front of the
// other. Columns count from 0, the line's number included.
struct text_cell {
    int row, column;
    auto operator<=>(const text_cell &) const = default;
};
void txttool_mark(int document, const text_cell &from, const text_cell &to);
void txttool_unmark(int document); // before it goes from the screen
