// Words in the data lines of trails: numbers, and texts in quotes, in which a backslash stands before quotes and
// backslashes.
#pragma once
#include <string>
#include <string_view>

std::wstring trail_quoted(std::wstring_view text);
std::wstring trail_quoted(const char *text);

// Takes one word after the other out of a line. Each call answers false where its kind of word doesn't stand, and then
// nothing moves.
class trail_words {
public:
    explicit trail_words(std::wstring_view line) : rest(line) {}
    bool text(std::wstring &text);
    bool number(int &number);
    bool decimal(float &number);
    bool word(std::wstring &word); // whatever stands up to the next blank

private:
    void skip_blanks();

    std::wstring_view rest;
};
