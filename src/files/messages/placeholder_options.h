// The options of a placeholder, as in "%0(-10.3)f": flags, width and precision. Both catalogues write them alike.
#pragma once
#include <string_view>

struct placeholder_options {
    std::wstring_view flags; // of "-0+ #"
    int width = -1;          // -1: not given
    int precision = -1;
};

// Reads what stands behind the "(" and returns the text behind the ")"; null when it is malformed.
const wchar_t *read_placeholder_options(const wchar_t *text, placeholder_options *options);

// A width or precision beyond this is malformed: no message needs it, and a wrong text must not fill the memory.
constexpr int widest_placeholder = 1000;

constexpr int conversion_room = 24; // of the longest conversion that is written

// Writes the conversion for the formatter, "%-10.3f", and returns the end of the text.
char *write_conversion(const placeholder_options &options, std::string_view letters, char *text);
