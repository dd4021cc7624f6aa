// What the mouse marks in the message window and in text windows: their rows as they are seen, and what whoever edits
// such a text does with it.
#pragma once
#include <compare>
#include <string>

// Of the current message; of a question also the answer, as far as it is typed.
std::wstring get_shown_msg_line();

// A row of a text window, from 1. The line that is edited comes with what is typed. The first characters may be the
// line's number, which is no part of the text.
struct shown_row {
    std::wstring text;
    int number_length = 0;
};
shown_row txttool_get_shown_row(int document, int row);

// The editor of a document works with what was marked in its window last: from one cell to the one in front of the
// other. Columns count from 0, the line's number included.
struct text_cell {
    int row, column;
    auto operator<=>(const text_cell &) const = default;
};
void txttool_mark(int document, const text_cell &from, const text_cell &to);
