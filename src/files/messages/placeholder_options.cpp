/*
 * Parses the options of a placeholder and formats one argument by them. Texts are cut and padded
 * here, while everything else becomes a narrow conversion for kov_vsprintf whose result is widened
 * again. The flags are a view into the message, which must therefore outlive the options.
 */
#include "files/messages/placeholder_options.h"

#include "base/formatter.h"
#include "base/text_codec.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <cwchar>

namespace {

// Returns the text behind the digits; null when the number is too large.
const wchar_t *read_size(const wchar_t *text, int *size) {
    for (*size = 0; is_digit(*text); text++) {
        *size = 10 * *size + (*text - L'0');
        // Checked after each digit, so the number cannot overflow. A dot without digits gives
        // precision 0.
        if (*size > widest_placeholder) return nullptr;
    }
    return text;
}

char *write_size(int size, char *text) {
    return std::to_chars(text, text + 5, size).ptr;
}

// "%-10.3f". Of repeated flags, one is enough.
void write_conversion(const placeholder_options &options, std::string_view letters, char *text) {
    *text++ = '%';
    // Writing each flag once, in a fixed order, bounds the length of the conversion.
    for (const char flag : {'-', '0', '+', ' ', '#'})
        if (options.flags.find(flag) != options.flags.npos) *text++ = flag;
    if (options.width >= 0) text = write_size(options.width, text);
    if (options.precision >= 0) {
        *text++ = '.';
        text = write_size(options.precision, text);
    }
    text += letters.copy(text, 2);
    *text = '\0';
}

void append_wide(std::wstring *out, const char *text) {
    const std::size_t start = out->size(), length = std::strlen(text);
    out->resize(start + length);
    codec_widen({out->data() + start, length + 1}, text, length);
    // Characters of several bytes leave fewer characters than bytes, so the surplus is cut off.
    out->resize(start + std::wcslen(out->data() + start));
}

// Width and precision count characters, however many bytes a character has.
bool append_text(std::wstring *out, const placeholder_options &options, const format_arg &argument) {
    // The output already holds the message so far; only what follows this point is cut or padded.
    const std::size_t start = out->size();
    if (argument.kind == format_arg::wide_text)
        *out += argument.wide ? argument.wide : L"";
    else if (argument.kind == format_arg::narrow_text)
        append_wide(out, argument.text ? argument.text : "");
    else
        return false;

    std::size_t length = out->size() - start;
    if (options.precision >= 0) length = std::min<std::size_t>(length, options.precision);
    out->resize(start + length);
    const bool is_left = options.flags.find(L'-') != options.flags.npos;
    // A missing width is -1 and would become a huge unsigned number.
    const std::size_t width = std::max(options.width, 0);
    if (width > length) out->insert(is_left ? out->size() : start, width - length, L' ');
    return true;
}

} // namespace

const wchar_t *read_placeholder_options(const wchar_t *text, placeholder_options *options) {
    *options = {};
    // Flags are taken first, so "08" is the flag "0" and a width of 8.
    options->flags = {text, std::wcsspn(text, L"-0+ #")};
    text += options->flags.size();
    if (is_digit(*text)) text = read_size(text, &options->width);
    if (text && *text == L'.') text = read_size(text + 1, &options->precision);
    // An "l" is accepted but has no effect.
    if (text && *text == L'l') text++;
    return text && *text == L')' ? text + 1 : nullptr;
}

bool append_formatted(std::wstring *out, const placeholder_options &options, std::string_view letters,
                      const format_arg &argument) {
    if (letters == "s" || letters == "ws") return append_text(out, options, argument);
    // With sizes up to 1000 at most 18 are used: percent sign, five flags, four digits, dot, four
    // digits, two letters and the terminator.
    char conversion[24];
    write_conversion(options, letters, conversion);
    const char *text = kov_vsprintf(nullptr, conversion, format_args(&argument, 1));
    if (text) append_wide(out, text);
    return text;
}
