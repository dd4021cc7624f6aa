// Takes the fields of a line one after another, from its beginning. Blanks separate them.
#pragma once
#include <string_view>

void skip_blanks(std::wstring_view &line);
std::wstring_view take_word(std::wstring_view &line); // empty at the end of the line

// A decimal number, which may have a sign. False when there is none; the line is then as it was.
bool take_number(std::wstring_view &line, int &number);

template <class... Numbers> bool take_numbers(std::wstring_view &line, Numbers &...numbers) {
    return (take_number(line, numbers) && ...);
}
