// The hexadecimal form is the digits of the value's bytes, sign and exponent first. The last digits of most values
// repeat: "R" stands for as many copies of the digit before it as are missing, and zeros at the end are left out. What
// the short text can't hold is one unit in the last place, which is lost.
#include "datafile/value_text.h"

#include "base/diagnostics.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/scanner.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "datafile/data_file_settings.h"
#include "datafile/field_descriptor.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <string_view>
#include <utility>

static int float_form = ugc_hexadecimal_floats;

int ugc_set_floating_format(int form) {
    return std::exchange(float_form, form);
}

// Hexadecimal floats

namespace {

constexpr char hexadecimal_digits[] = "0123456789ABCDEF";

template <class Word> constexpr int digits_of = 2 * sizeof(Word);

template <class Word> int digit_at(Word bits, int position) {
    return static_cast<int>(bits >> 4 * (digits_of<Word> - 1 - position) & 15);
}

// The last position before the last two digits that holds another digit than repeated; -1 when there is none.
template <class Word> int end_of_other_digits(Word bits, int repeated) {
    constexpr Word every_digit = static_cast<Word>(~Word{0}) / 15;
    const Word others = static_cast<Word>(bits ^ every_digit * static_cast<Word>(repeated)) >> 8;
    return others ? digits_of<Word> - 3 - std::countr_zero(others) / 4 : -1;
}

template <class Word> char *write_digits(Word bits, char *text) {
    constexpr int count = digits_of<Word>;
    const int repeated = digit_at(bits, count - 2), last = digit_at(bits, count - 1);
    const int other = end_of_other_digits(bits, repeated);
    const bool is_long_run = other < count / 2 - 1;
    const bool has_run = is_long_run || repeated == last;
    for (int i = 0; i < (has_run ? other + 1 : count - 1); i++)
        *text++ = hexadecimal_digits[digit_at(bits, i)];

    if (!has_run) {
        if (last) *text++ = hexadecimal_digits[last];
    } else if (is_long_run && repeated == 15) {
        text[-1] = hexadecimal_digits[digit_at(bits, other) + 1]; // rounded up
    } else if (repeated) {
        *text++ = hexadecimal_digits[repeated];
        *text++ = 'R';
    }
    *text = '\0';
    return text;
}

template <class Word, class Float> char *write_hexadecimal(double value, char *text) {
    constexpr double tiny = 1e-30, huge = 1e30;
    if (std::isnan(value)) return write_digits(std::bit_cast<Word>(std::numeric_limits<Float>::quiet_NaN()), text);
    if (value > -tiny && value < tiny) return std::strcpy(text, "0") + 1;
    return write_digits(std::bit_cast<Word>(static_cast<Float>(std::clamp(value, -huge, huge))), text);
}

template <class Word, class Float> int read_hexadecimal(const char *text, Float *destination) {
    Word bits = 0;
    int shift = 4 * digits_of<Word>, digit = 0;
    for (; *text; text++) {
        if (*text == '.') return 0;
        if (shift == 0) continue;
        if (*text == 'R') {
            while (shift > 0)
                bits |= static_cast<Word>(digit) << (shift -= 4);
        } else {
            digit = (*text >= 'A' ? *text - 'A' + 10 : *text - '0') & 15;
            bits |= static_cast<Word>(digit) << (shift -= 4);
        }
    }
    *destination = std::bit_cast<Float>(bits);
    return 1;
}

} // namespace

char *ugc_ieee_format_double(double value, char *text) {
    return write_hexadecimal<std::uint64_t, double>(value, text);
}
char *ugc_ieee_format_float(double value, char *text) {
    return write_hexadecimal<std::uint32_t, float>(value, text);
}
int ugc_ieee_unformat_double(const char *text, double *destination) {
    return read_hexadecimal<std::uint64_t>(text, destination);
}
int ugc_ieee_unformat_float(const char *text, float *destination) {
    return read_hexadecimal<std::uint32_t>(text, destination);
}

// Writing

namespace {

void write_integer(int value, char *text) {
    *std::to_chars(text, text + ugc_number_room - 1, value).ptr = '\0';
}

char *write_decimal(double value, char *text) {
    char *end = std::to_chars(text, text + ugc_number_room - 1, value, std::chars_format::fixed, 15).ptr;
    while (end[-1] == '0')
        end--;
    *end = '\0';
    return end;
}

void write_double(double value, char *text) {
    constexpr double least = 1e-15, most_without_exponent = 9.9e30;
    if (std::fabs(value) < least) value = 0;
    if (float_form == ugc_hexadecimal_floats)
        ugc_ieee_format_double(value, text);
    else if (std::fabs(value) > most_without_exponent)
        *std::to_chars(text, text + ugc_number_room - 1, value, std::chars_format::scientific, 6).ptr = '\0';
    else
        write_decimal(value, text);
}

void write_float(float value, char *text) {
    if (float_form == ugc_hexadecimal_floats)
        ugc_ieee_format_float(value, text);
    else
        write_decimal(value, text);
}

void write_string(const char *string, bool is_inline, narrow_destination text) {
    cut_text(text, !string || (is_inline && !*string) ? "NULL" : string);
}

void write_wide_string(const wchar_t *string, narrow_destination text) {
    if (string)
        wstostr(text, string);
    else
        cut_text(text, "NULL");
}

template <class Value> const Value &value_at(const void *address) {
    return *static_cast<const Value *>(address);
}

// A string in the record, or at the pointer that stands there.
template <class Character> const Character *string_at(const void *address, bool is_inline) {
    return is_inline ? static_cast<const Character *>(address) : value_at<const Character *>(address);
}

} // namespace

int ugc_format(narrow_destination text, int flags, const void *value) {
    const bool is_inline = !(flags & dd_pointer);
    switch (flags & dd_kind_bits) {
    case dd_integer:
    case dd_integer_9:
    case dd_integer_11:
        write_integer(value_at<std::int32_t>(value), text.text);
        return 1;
    case dd_short:
        write_integer(value_at<std::int16_t>(value), text.text);
        return 1;
    case dd_unsigned_short:
        write_integer(value_at<std::uint16_t>(value), text.text);
        return 1;
    case dd_byte:
        write_integer(value_at<std::uint8_t>(value), text.text);
        return 1;
    case dd_double:
        write_double(value_at<double>(value), text.text);
        return 1;
    case dd_float:
        write_float(value_at<float>(value), text.text);
        return 1;
    case dd_character:
        text.text[0] = value_at<char>(value);
        text.text[1] = '\0';
        return 1;
    case dd_string:
        write_string(string_at<char>(value, is_inline), is_inline, text);
        return 1;
    case dd_wide_string:
        write_wide_string(string_at<wchar_t>(value, is_inline), text);
        return 1;
    default:
        return 0;
    }
}

bool reads_as_none(int flags, const void *value) {
    const bool is_inline = !(flags & dd_pointer);
    const auto is_none = [](auto *string, auto *none) { return string && std::basic_string_view(string) == none; };
    const int kind = flags & dd_kind_bits;
    return (kind == dd_string && is_none(string_at<char>(value, is_inline), "NULL")) ||
           (kind == dd_wide_string && is_none(string_at<wchar_t>(value, is_inline), L"NULL"));
}

// Reading

namespace {

// What the quick conversion does not take, such as a sign or a blank in front, is left to the scanner.
template <class Number> bool read_number(const char *text, const char *format, Number *number) {
    if (std::from_chars(text, text + std::strlen(text), *number).ec == std::errc{}) return true;
    return kov_sscanf(text, format, number) == 1;
}

template <class Value> int store_integer(const char *text, void *destination) {
    int number;
    if (!read_number(text, "%d", &number)) return 0;
    *static_cast<Value *>(destination) = static_cast<Value>(number);
    return 1;
}

template <class Value>
int store_float(const char *text, int (*read_hexadecimal)(const char *, Value *), const char *format, bool is_decimal,
                void *destination) {
    Value value;
    if (float_form == ugc_hexadecimal_floats && !is_decimal) {
        if (read_hexadecimal(text, static_cast<Value *>(destination))) return 1;
        if (!user_run_mode()) ugc_error(nullptr, "find . in unformatted double string");
    }
    if (!read_number(text, format, &value)) return 0;
    *static_cast<Value *>(destination) = value;
    return 1;
}

int store_string(const char *text, bool is_inline, int room, void *destination) {
    if (!is_inline) {
        *static_cast<char **>(destination) = text ? mknewstr(text) : nullptr;
        return 1;
    }
    if (room <= 0) return 0;
    char *string = static_cast<char *>(destination);
    const std::size_t length = text ? codec_fitting(text, static_cast<std::size_t>(room - 1)) : 0;
    std::memcpy(string, text ? text : "", length);
    string[length] = '\0';
    return 1;
}

int store_wide_string(const char *text, bool is_inline, int room, void *destination) {
    wide_destination string(static_cast<wchar_t *>(destination), static_cast<std::size_t>(std::max(room, 0)));
    if (!is_inline) {
        if (text) {
            string.room = std::strlen(text) + 1;
            string.text = getmem_records<wchar_t>(static_cast<std::ptrdiff_t>(string.room));
            strtows(string, text);
        }
        *static_cast<wchar_t **>(destination) = text ? string.text : nullptr;
        return 1;
    }
    if (string.room == 0) return 0;
    strtows(string, text ? text : "");
    return 1;
}

} // namespace

int ugc_assign(const char *text, int flags, void *destination, int string_room) {
    const bool is_inline = !(flags & dd_pointer), is_decimal = flags & dd_decimal;
    const int kind = flags & dd_kind_bits;
    if (kind == dd_string) return store_string(text, is_inline, string_room, destination);
    if (kind == dd_wide_string) return store_wide_string(text, is_inline, string_room, destination);
    if (!text) return 0;
    switch (kind) {
    case dd_integer:
    case dd_integer_9:
    case dd_integer_11:
        return store_integer<std::int32_t>(text, destination);
    case dd_short:
    case dd_unsigned_short:
        return store_integer<std::uint16_t>(text, destination);
    case dd_byte:
        return store_integer<std::uint8_t>(text, destination);
    case dd_double:
        return store_float<double>(text, ugc_ieee_unformat_double, "%lf", is_decimal, destination);
    case dd_float:
        return store_float<float>(text, ugc_ieee_unformat_float, "%f", is_decimal, destination);
    case dd_character:
        *static_cast<char *>(destination) = *text; // the character 0 is written as an empty text
        return 1;
    default:
        return 0;
    }
}
