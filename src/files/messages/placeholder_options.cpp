#include "files/messages/placeholder_options.h"

#include "base/formatter.h"
#include "base/text_codec.h"

#include <charconv>
#include <cstring>
#include <cwchar>

namespace {

// Returns the text behind the digits; null when the number is too large.
const wchar_t *read_size(const wchar_t *text, int *size) {
    for (*size = 0; is_digit(*text); text++) {
        *size = 10 * *size + (*text - L'0');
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
    out->resize(start + std::wcslen(out->data() + start));
}

} // namespace

const wchar_t *read_placeholder_options(const wchar_t *text, placeholder_options *options) {
    *options = {};
    options->flags = {text, std::wcsspn(text, L"-0+ #")};
    text += options->flags.size();
    if (is_digit(*text)) text = read_size(text, &options->width);
    if (text && *text == L'.') text = read_size(text + 1, &options->precision);
    if (text && *text == L'l') text++;
    return text && *text == L')' ? text + 1 : nullptr;
}

bool append_formatted(std::wstring *out, const placeholder_options &options, std::string_view letters,
                      const format_arg &argument) {
    const bool wants_text = letters == "s" || letters == "ws", is_wide = argument.kind == format_arg::wide_text;
    const bool is_plain = options.width < 0 && options.precision < 0;
    if (wants_text && is_wide && is_plain && argument.wide) {
        *out += argument.wide;
        return true;
    }
    char conversion[24];
    write_conversion(options, !wants_text ? letters : is_wide ? "ws" : "s", conversion);
    const format_arg empty = is_wide ? format_arg(L"") : format_arg("");
    const char *text = kov_vsprintf(nullptr, conversion, format_args(is_null_text(argument) ? &empty : &argument, 1));
    if (text) append_wide(out, text);
    return text;
}
