// Every conversion is taken apart, checked against its argument and put together here. Nothing of a format ever
// reaches the C library, and numbers look the same in every locale.
#include "base/formatter.h"

#include "base/conversion_letters.h"
#include "base/diagnostics.h"
#include "base/host_services.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/plain_output.h"
#include "base/text_conversions.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <cwchar>
#include <string_view>
#include <utility>

namespace {

constexpr double smallest_number = 1e-30; // what is closer to 0 is printed as 0

// The text that a call builds up. Its memory goes from call to call.
struct text_buffer {
    char *text;
    std::size_t length, capacity;

    // Room for n more characters and the terminator.
    char *make_room(std::size_t n) {
        if (capacity - length <= n) grow(n);
        return text + length;
    }
    void append(std::string_view more) {
        std::memcpy(make_room(more.size()), more.data(), more.size());
        length += more.size();
    }
    void insert(std::size_t place, std::size_t n, char ch) {
        make_room(n);
        std::memmove(text + place + n, text + place, length - place);
        std::memset(text + place, ch, n);
        length += n;
    }

private:
    void grow(std::size_t n) {
        const std::size_t wanted = std::max(length + n + 1, 2 * capacity + 300);
        text = static_cast<char *>(relocmem(text, static_cast<std::ptrdiff_t>(wanted)));
        capacity = wanted;
    }
};

// The arguments of a call may lie in the result of the one before, so two buffers take turns.
text_buffer buffers[2];
int latest;

enum conversion_kind { whole_number, character, real_number, narrow_string, wide_string, path };

constexpr conversion_table conversions({
    {"d", whole_number},  {"s", narrow_string}, {"ws", wide_string},  {"c", character},     {"f", real_number},
    {"lf", real_number},  {"e", real_number},   {"g", real_number},   {"i", whole_number},  {"o", whole_number},
    {"u", whole_number},  {"x", whole_number},  {"ld", whole_number}, {"li", whole_number}, {"lo", whole_number},
    {"lu", whole_number}, {"lx", whole_number}, {"pd", path},         {"pf", path},
});

// One conversion of a format.
struct specification {
    bool is_left = false, has_plus = false, has_blank = false, is_alternate = false, has_zeros = false;
    int width = 0;
    int precision = -1;
    int kind;           // a conversion_kind
    char letter;        // the last one, in lower case
    bool is_upper_case; // the letters X, E and G
};

const char *read_flags(const char *fmt, specification *spec) {
    for (;; fmt++) {
        switch (*fmt) {
        case '-':
            spec->is_left = true;
            break;
        case '+':
            spec->has_plus = true;
            break;
        case ' ':
            spec->has_blank = true;
            break;
        case '#':
            spec->is_alternate = true;
            break;
        case '0':
            spec->has_zeros = true;
            break;
        default:
            return fmt;
        }
    }
}

// Returns what follows the conversion; null when it is unknown.
const char *read_letters(const char *fmt, specification *spec) {
    const conversion_letters *known = conversions.find(fmt);
    if (!known) return nullptr;
    const int last = known->letters[1] != '\0';
    spec->kind = known->kind;
    spec->letter = known->letters[last];
    spec->is_upper_case = fmt[last] != spec->letter;
    return fmt + last + 1;
}

// A precision may be given again: message texts put their own behind the usual one.
const char *read_specification(const char *fmt, specification *spec) {
    fmt = read_number(read_flags(fmt, spec), &spec->width);
    while (*fmt == '.')
        fmt = read_number(fmt + 1, &spec->precision);
    return read_letters(fmt, spec);
}

// Fills the field that begins at start up to its width. Zeros go behind the sign.
void pad(text_buffer *out, const specification &spec, std::size_t start, std::size_t digits) {
    const std::size_t length = out->length - start, width = spec.width;
    if (length >= width) return;
    if (spec.is_left)
        out->insert(out->length, width - length, ' ');
    else
        out->insert(spec.has_zeros ? digits : start, width - length, spec.has_zeros ? '0' : ' ');
}

void put_text(text_buffer *out, specification spec, std::string_view text) {
    const std::size_t start = out->length;
    out->append(text);
    spec.has_zeros = false;
    pad(out, spec, start, start);
}

void put_sign(text_buffer *out, const specification &spec, bool is_negative) {
    if (is_negative)
        out->append("-");
    else if (spec.has_plus)
        out->append("+");
    else if (spec.has_blank)
        out->append(" ");
}

void convert_to_upper(char *first, char *last) {
    std::transform(first, last, first, uppercase);
}

// The integer as the conversion sees it: as wide as its type, at least an int.
std::uint64_t magnitude_of(const format_arg &arg, bool is_signed_conversion, bool *is_negative) {
    const auto value = static_cast<std::uint64_t>(arg.whole);
    if (arg.width > sizeof(int)) {
        *is_negative = is_signed_conversion && arg.whole < 0;
        return *is_negative ? 0 - value : value;
    }
    const auto number = static_cast<std::uint32_t>(value);
    *is_negative = is_signed_conversion && static_cast<std::int32_t>(number) < 0;
    return *is_negative ? 0 - number : number;
}

void put_whole_number(text_buffer *out, specification spec, const format_arg &arg) {
    const bool is_signed = spec.letter == 'd' || spec.letter == 'i';
    bool is_negative;
    const std::uint64_t number = magnitude_of(arg, is_signed, &is_negative);
    const std::size_t start = out->length;
    if (is_signed) put_sign(out, spec, is_negative);
    if (spec.is_alternate && spec.letter == 'x' && number) out->append(spec.is_upper_case ? "0X" : "0x");
    const std::size_t digits = out->length;

    const int base = spec.letter == 'x' ? 16 : spec.letter == 'o' ? 8 : 10;
    char *first = out->make_room(24), *last = std::to_chars(first, first + 24, number, base).ptr;
    if (spec.is_upper_case && base == 16) convert_to_upper(first, last);
    if (number == 0 && spec.precision == 0) last = first;
    out->length += last - first;

    int least = spec.precision;
    if (spec.is_alternate && base == 8 && (last == first || *first != '0'))
        least = std::max(least, static_cast<int>(last - first) + 1);
    if (least > last - first) out->insert(digits, least - (last - first), '0');
    if (spec.precision >= 0) spec.has_zeros = false;
    pad(out, spec, start, digits);
}

// Returns the end. The C library is needed for the alternate form only.
char *write_real(char *first, char *last, const specification &spec, double number, int precision) {
    if (spec.is_alternate) {
        const char *fmt = spec.letter == 'f' ? "%#.*f" : spec.letter == 'e' ? "%#.*e" : "%#.*g";
        return first + std::snprintf(first, last - first, fmt, precision, number);
    }
    const auto form = spec.letter == 'f'   ? std::chars_format::fixed
                      : spec.letter == 'e' ? std::chars_format::scientific
                                           : std::chars_format::general;
    return std::to_chars(first, last, number, form, precision).ptr;
}

void put_real_number(text_buffer *out, specification spec, double number) {
    constexpr int most_digits_before_point = 330;
    if (std::fabs(number) < smallest_number) number = 0.0;
    const std::size_t start = out->length;
    put_sign(out, spec, std::signbit(number));
    const std::size_t digits = out->length;

    const int precision = spec.precision < 0 ? 6 : spec.precision;
    const std::size_t room = precision + most_digits_before_point;
    char *first = out->make_room(room), *last = write_real(first, first + room, spec, std::fabs(number), precision);
    if (spec.is_upper_case && spec.letter != 'f') convert_to_upper(first, last);
    out->length += last - first;
    if (!std::isfinite(number)) spec.has_zeros = false;
    pad(out, spec, start, digits);
}

// Width and precision count bytes.
void put_bytes(text_buffer *out, const specification &spec, const char *text) {
    put_text(out, spec, {text, spec.precision < 0 ? std::strlen(text) : strnlen(text, spec.precision)});
}

// The bytes of a text that a precision leaves. No character is cut, and the first one always stays.
std::size_t length_within(const char *text, int precision) {
    const std::size_t length = std::strlen(text);
    if (precision < 0 || length <= static_cast<std::size_t>(precision)) return length;
    return std::max<std::size_t>(codec_fitting(text, precision), codec_length(text));
}

void put_wide_string(text_buffer *out, specification spec, const wchar_t *text) {
    const std::size_t start = out->length, room = codec_most_bytes * std::wcslen(text) + 1;
    const char *narrow = wstostr({out->make_room(room), room}, text);
    out->length += length_within(narrow, spec.precision);
    spec.has_zeros = false;
    pad(out, spec, start, start);
}

void put_path(text_buffer *out, const specification &spec, const char *text) {
    char path[256] = "";
    if (std::strlen(text) >= sizeof path)
        dbg_crash_msg("WSTRCOPY_X", "OVERFLOW.");
    else
        std::strcpy(path, text);
    put_bytes(out, spec, vzu_path_to_os(path, unix_paths));
}

// False when the argument is no text.
bool put_string(text_buffer *out, const specification &spec, const format_arg &arg) {
    const bool is_wide = arg.kind == format_arg::wide_text;
    if (!is_wide && arg.kind != format_arg::narrow_text) return false;
    const bool is_missing = is_wide ? !arg.wide : !arg.text;
    if (spec.kind == path)
        put_path(out, spec, is_missing ? "" : is_wide ? to_narrow(arg.wide).c_str() : arg.text);
    else if (is_missing)
        put_bytes(out, spec, "(null)");
    else if (is_wide)
        put_wide_string(out, spec, arg.wide);
    else if (spec.kind == wide_string)
        put_text(out, spec, {arg.text, length_within(arg.text, spec.precision)});
    else
        put_bytes(out, spec, arg.text);
    return true;
}

void put_character(text_buffer *out, const specification &spec, char ch) {
    put_text(out, spec, {&ch, ch != '\0'}); // a terminator would end the text
}

// False when the conversion does not fit its argument.
bool put_conversion(text_buffer *out, const specification &spec, const format_arg &arg) {
    switch (spec.kind) {
    case whole_number:
        if (arg.kind == format_arg::address && spec.letter == 'x')
            put_whole_number(out, spec, reinterpret_cast<std::uintptr_t>(arg.pointer));
        else if (arg.kind == format_arg::integer)
            put_whole_number(out, spec, arg);
        else
            return false;
        return true;
    case character:
        if (arg.kind != format_arg::integer) return false;
        put_character(out, spec, static_cast<char>(arg.whole));
        return true;
    case real_number:
        if (arg.kind != format_arg::real) return false;
        put_real_number(out, spec, arg.number);
        return true;
    case wide_string:
    case narrow_string:
    case path:
        return put_string(out, spec, arg);
    }
    return false;
}

bool format(text_buffer *out, const char *fmt, format_args args) {
    const format_arg *arg = args.begin();
    while (true) {
        const char *percent = strchrnul(fmt, '%');
        out->append({fmt, percent});
        if (!*percent) return true;
        if (percent[1] == '%') {
            out->append("%");
            fmt = percent + 2;
            continue;
        }
        specification spec;
        fmt = read_specification(percent + 1, &spec);
        if (!fmt || arg == args.end() || !put_conversion(out, spec, *arg++)) return false;
    }
}

// The result; null on failure.
const text_buffer *formatted(const char *fmt, format_args args) {
    if (strnlen(fmt, longest_format + 1) > longest_format) {
        plain_printf("kov_sprintf   format too long \n");
        return nullptr;
    }
    text_buffer *out = &buffers[1 - latest];
    out->length = 0;
    if (!format(out, fmt, args)) return nullptr;
    *out->make_room(0) = '\0';
    latest = 1 - latest;
    return out;
}

} // namespace

char *kov_vsprintf(narrow_destination dst, const char *fmt, format_args args) {
    const text_buffer *result = formatted(fmt, args);
    if (!result) return nullptr;
    if (!dst.text) return result->text;
    if (dst.room == 0) return dst.text;
    const std::size_t length = result->length < dst.room ? result->length : codec_fitting(result->text, dst.room - 1);
    std::memcpy(dst.text, result->text, length);
    dst.text[length] = '\0';
    return dst.text;
}

int kov_vwsprintf(wide_destination dst, const char *fmt, format_args args) {
    const text_buffer *result = formatted(fmt, args);
    return result && dst.room > 0 ? static_cast<int>(std::wcslen(strtows(dst, result->text))) : 0;
}

int kov_vfprintf(std::FILE *stream, const char *fmt, format_args args) {
    const text_buffer *result = formatted(fmt, args);
    return result ? std::max(kov_fputs(result->text, stream), 0) : 0;
}

int kov_fputs(const char *text, std::FILE *stream) {
    return std::fputs(text, stream) == EOF ? -1 : static_cast<int>(std::strlen(text));
}
