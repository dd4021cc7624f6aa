// The options of a placeholder, as in "%0(-10.3)f": flags, width and precision. Both catalogues write them alike.
#pragma once
#include "base/format_args.h"

#include <string>
#include <string_view>

constexpr bool is_digit(wchar_t ch) {
    return ch >= L'0' && ch <= L'9';
}

struct placeholder_options {
    int width = -1; // -1: not given
    int precision = -1;
    std::wstring_view flags; // of "-0+ #"
};

// Reads what stands behind the "(" and returns the text behind the ")"; null when it is malformed.
const wchar_t *read_placeholder_options(const wchar_t *text, placeholder_options *options);

inline bool is_null_text(const format_arg &argument) {
    return (argument.kind == format_arg::narrow_text && !argument.text) ||
           (argument.kind == format_arg::wide_text && !argument.wide);
}

// A width or precision beyond this is malformed: no message needs it, and a wrong text must not fill the memory.
constexpr int widest_placeholder = 1000;

// Formats an argument by the letters of the formatter, such as "d". "s" and "ws" both take texts of either kind, and a
// null text is an empty one. False when the argument is not what the letters stand for.
bool append_formatted(std::wstring *out, const placeholder_options &options, std::string_view letters,
                      const format_arg &argument);
