// Words in the lines of trails. Event lines hold names, in which a quote is written twice. Data lines hold numbers and
// texts, in which a backslash stands before quotes and backslashes.
#pragma once
#include <string>
#include <string_view>

std::string trail_name_field(std::string_view name);
std::wstring trail_quoted(std::wstring_view text);
std::wstring trail_quoted(const wchar_t *text); // null is empty

// Take a word off the beginning of a line; blanks before it go. A word ends before the next blank, and is empty at the
// end of the line. The second answers false where no whole name stands.
std::string_view take_trail_word(std::string_view *line);
bool take_trail_name(std::string_view *line, std::string *name);

// Takes one word after the other out of a data line. Each call answers false where its kind of word doesn't stand, and
// then nothing moves.
class trail_words {
public:
    explicit trail_words(std::wstring_view line) : rest(line) {}
    bool text(std::wstring *text);
    bool number(int *number);
    bool decimal(float *number);
    bool word(std::wstring_view *word); // whatever stands up to the next blank

private:
    template <class Number> bool take_number(Number *number);

    std::wstring_view rest;
};
