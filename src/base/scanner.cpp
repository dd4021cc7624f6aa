// A format is checked whole against its targets before the first of them is written.
#include "base/scanner.h"

#include "base/conversion_letters.h"
#include "base/plain_output.h"
#include "base/string_twins.h"
#include "base/text_codec.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <cstring>

namespace {

constexpr int most_conversions = 20;

enum conversion_kind { whole_number, real_number, character, narrow_string, character_set, wide_string, byte_count };

constexpr conversion_table conversions({
    {"d", whole_number},  {"s", narrow_string}, {"ws", wide_string},  {"c", character},     {"f", real_number},
    {"lf", real_number},  {"le", real_number},  {"lg", real_number},  {"e", real_number},   {"g", real_number},
    {"i", whole_number},  {"o", whole_number},  {"u", whole_number},  {"x", whole_number},  {"ld", whole_number},
    {"li", whole_number}, {"lo", whole_number}, {"lu", whole_number}, {"lx", whole_number}, {"n", byte_count},
});

// One conversion of a format.
struct specification {
    bool is_suppressed = false; // "%*d": read, but not stored
    int width = 0;              // 0: as long as it goes
    int kind;                   // a conversion_kind
    char letter;                // the last one
    std::bitset<256> set;       // the characters that a character_set takes
};

// Reads a set up to its "]", which may also be the first of its characters. Null when it has no end.
const char *read_set(const char *fmt, specification *spec) {
    const bool is_negated = *fmt == '^';
    const char *first = fmt + is_negated, *p = first;
    for (; *p != ']' || p == first; p++) {
        if (*p == '\0') return nullptr;
        const bool is_range = p[1] == '-' && p[2] != ']' && p[2] != '\0';
        const auto from = static_cast<unsigned char>(*p), to = static_cast<unsigned char>(is_range ? p[2] : *p);
        for (int ch = from; ch <= to; ch++)
            spec->set.set(ch);
        if (is_range) p += 2;
    }
    if (is_negated) spec->set.flip();
    spec->kind = character_set;
    return p + 1;
}

// Returns what follows the conversion; null when it is unknown.
const char *read_specification(const char *fmt, specification *spec) {
    if (*fmt == '*') {
        spec->is_suppressed = true;
        fmt++;
    }
    fmt = read_number(fmt, &spec->width);
    if (*fmt == '[') return read_set(fmt + 1, spec);
    const conversion_letters *known = conversions.find(fmt);
    if (!known) return nullptr;
    const int last = known->letters[1] != '\0';
    spec->kind = known->kind;
    spec->letter = known->letters[last];
    return fmt + last + 1;
}

bool fits(const scan_target &target, int kind) {
    switch (kind) {
    case real_number:
        return target.kind == scan_target::real;
    case character:
        return target.kind == scan_target::narrow_text || target.kind == scan_target::integer;
    case narrow_string:
    case character_set:
        return target.kind == scan_target::narrow_text;
    case wide_string:
        return target.kind == scan_target::wide_text;
    default:
        return target.kind == scan_target::integer;
    }
}

bool is_sound(const char *fmt, scan_targets targets) {
    if (strnlen(fmt, longest_format + 1) > longest_format) {
        plain_printf("kov_scanf   format too long \n");
        return false;
    }
    const scan_target *target = targets.begin();
    int count = 0;
    while ((fmt = std::strchr(fmt, '%'))) {
        if (fmt[1] == '%') {
            fmt += 2;
            continue;
        }
        specification spec;
        fmt = read_specification(fmt + 1, &spec);
        if (!fmt) return false;
        if (++count > most_conversions) {
            plain_printf("Too many arguments to be processed by kov_scanf\n");
            return true;
        }
        if (!spec.is_suppressed && (target == targets.end() || !fits(*target++, spec.kind))) return false;
    }
    return true;
}

const char *skip_blanks(const char *text) {
    while (is_white_space(*text))
        text++;
    return text;
}

void store_integer(const scan_target &target, std::int64_t value) {
    std::memcpy(target.place, &value, target.width); // the low bytes come first
}

// The scan_ functions below read from first, at most to last, and return the end of what they have taken; null when
// that is nothing of their kind. Without a target nothing is stored.

int base_of(char letter) {
    return letter == 'x' ? 16 : letter == 'o' ? 8 : letter == 'i' ? 0 : 10;
}

bool is_hexadecimal(const char *first, const char *last) {
    int digit;
    return last - first > 2 && first[0] == '0' && lowercase(first[1]) == 'x' &&
           std::from_chars(first + 2, first + 3, digit, 16).ec == std::errc();
}

// A number that is too large becomes the largest of its target.
const char *scan_whole_number(const char *first, const char *last, char letter, const scan_target *target) {
    const bool is_signed = (letter == 'd' || letter == 'i') && target && target->is_signed, is_negative = *first == '-';
    if (*first == '-' || *first == '+') first++;
    int base = base_of(letter);
    if ((base == 0 || base == 16) && is_hexadecimal(first, last)) {
        base = 16;
        first += 2;
    }
    if (base == 0) base = first < last && *first == '0' ? 8 : 10;

    std::uint64_t magnitude = 0;
    const auto [end, error] = std::from_chars(first, last, magnitude, base);
    if (error == std::errc::invalid_argument) return nullptr;
    if (!target) return end;
    const std::uint64_t most = (UINT64_MAX >> (64 - 8 * target->width)) >> is_signed;
    if (error == std::errc::result_out_of_range || magnitude > most) magnitude = most + (is_signed && is_negative);
    store_integer(*target, static_cast<std::int64_t>(is_negative ? 0 - magnitude : magnitude));
    return end;
}

const char *scan_real_number(const char *first, const char *last, const scan_target *target) {
    if (*first == '+' && first + 1 < last && first[1] != '-') first++;
    double number = 0;
    const auto [end, error] = std::from_chars(first, last, number);
    if (error == std::errc::invalid_argument) return nullptr;
    if (error == std::errc::result_out_of_range) number = std::strtod(first, nullptr); // 0 or infinite
    if (!target) return end;
    if (target->width == sizeof(float))
        *static_cast<float *>(target->place) = static_cast<float>(number);
    else if (target->width == sizeof(double))
        *static_cast<double *>(target->place) = number;
    else
        *static_cast<long double *>(target->place) = number;
    return end;
}

// Stores no terminator.
const char *scan_characters(const char *first, const char *last, const scan_target *target) {
    const std::size_t length = last - first;
    if (target && target->kind == scan_target::integer)
        store_integer(*target, static_cast<unsigned char>(*first));
    else if (target)
        std::memcpy(target->place, first, std::min(length, target->room));
    return last;
}

const char *store_text(const char *first, const char *last, const scan_target *target) {
    if (first == last) return nullptr;
    const std::size_t length = last - first;
    if (target && target->kind == scan_target::wide_text) {
        codec_widen({static_cast<wchar_t *>(target->place), target->room}, first, length);
    } else if (target && target->room > 0) {
        const std::size_t fitting = length < target->room ? length : codec_fitting(first, target->room - 1);
        std::memmove(target->place, first, fitting); // a word may be read into the text that it comes from
        static_cast<char *>(target->place)[fitting] = '\0';
    }
    return last;
}

const char *scan_text(const char *first, const char *last, const specification &spec, const scan_target *target) {
    const auto ends = [&](char ch) {
        return spec.kind == character_set ? !spec.set[static_cast<unsigned char>(ch)] : is_white_space(ch);
    };
    return store_text(first, std::find_if(first, last, ends), target);
}

// text is where the whole scan began.
const char *scan_conversion(const char *text, const char *first, const specification &spec, const scan_target *target) {
    if (spec.kind == byte_count) {
        if (target) store_integer(*target, first - text);
        return first;
    }
    if (*first == '\0') return nullptr;
    const int width = spec.width ? spec.width : spec.kind == character ? 1 : INT_MAX;
    const char *last = first + strnlen(first, width);
    if (spec.kind == wide_string && spec.width) last = first + codec_fitting(first, width);
    switch (spec.kind) {
    case whole_number:
        return scan_whole_number(first, last, spec.letter, target);
    case real_number:
        return scan_real_number(first, last, target);
    case character:
        return scan_characters(first, last, target);
    default:
        return scan_text(first, last, spec, target);
    }
}

bool skips_blanks(int kind) {
    return kind != character && kind != character_set && kind != byte_count;
}

// Matches what stands for itself in the format.
const char *scan_literal(const char *first, char literal) {
    if (is_white_space(literal)) return skip_blanks(first);
    return *first == literal ? first + 1 : nullptr;
}

} // namespace

int kov_vscanf(const char *text, const char *fmt, scan_targets targets) {
    if (!is_sound(fmt, targets)) return 0;
    const scan_target *next_target = targets.begin();
    const char *at = text;
    int stored = 0;
    for (int conversions_left = most_conversions; *fmt;) {
        const char *end;
        if (fmt[0] != '%' || fmt[1] == '%') {
            if (fmt[0] == '%') at = skip_blanks(at);
            end = scan_literal(at, *fmt);
            fmt += fmt[0] == '%' ? 2 : 1;
        } else {
            if (conversions_left-- == 0) return stored;
            specification spec;
            fmt = read_specification(fmt + 1, &spec);
            const scan_target *target = spec.is_suppressed ? nullptr : next_target++;
            if (skips_blanks(spec.kind)) at = skip_blanks(at);
            end = scan_conversion(text, at, spec, target);
            stored += end && target && spec.kind != byte_count;
        }
        if (!end) return stored == 0 && *at == '\0' ? -1 : stored;
        at = end;
    }
    return stored;
}

int kov_vwsscanf(const wchar_t *text, const char *fmt, scan_targets targets) {
    char narrow[500];
    return kov_vscanf(wstostr(narrow, text), fmt, targets);
}

int kov_vfscanf(std::FILE *stream, const char *fmt, scan_targets targets, int longest_line) {
    char line[500];
    if (!std::fgets(line, std::min<int>(longest_line + 1, sizeof line), stream)) return -1;
    return kov_vscanf(line, fmt, targets);
}
