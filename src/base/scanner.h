// The scanner that matches the formatter: the C library's conversions, and "%ws" into a wide string. Targets carry
// their type, and an array its size: "%s" never writes past the end of a char[40]. The result is the number of items
// stored; -1 when the input ends before the first. A format with an unknown conversion, or with one that does not fit
// its target, stores nothing.
#pragma once
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <initializer_list>
#include <type_traits>

struct scan_target {
    enum value_kind : std::uint8_t { integer, real, narrow_text, wide_text };

    value_kind kind;
    std::uint8_t width; // bytes of a number
    bool is_signed = true;
    void *place;
    std::size_t room; // characters of a text; of a plain pointer the caller promises enough

    template <class Number>
    requires std::is_arithmetic_v<Number> scan_target(Number *number)
        : kind(std::is_floating_point_v<Number> ? real : integer), width(sizeof(Number)),
          is_signed(std::is_signed_v<Number>), place(number), room(1) {}
    scan_target(char *text) : kind(narrow_text), width(1), place(text), room(SIZE_MAX) {}
    scan_target(wchar_t *text) : kind(wide_text), width(sizeof(wchar_t)), place(text), room(SIZE_MAX) {}
    scan_target(char *text, std::size_t characters) : kind(narrow_text), width(1), place(text), room(characters) {}
    scan_target(wchar_t *text, std::size_t characters)
        : kind(wide_text), width(sizeof(wchar_t)), place(text), room(characters) {}
};

template <class Target> scan_target make_scan_target(Target &&target) {
    using plain = std::remove_reference_t<Target>;
    if constexpr (std::is_array_v<plain>)
        return {target, std::extent_v<plain>};
    else
        return scan_target(target);
}

using scan_targets = std::initializer_list<scan_target>;

int kov_vscanf(const char *text, const char *fmt, scan_targets targets);
int kov_vwsscanf(const wchar_t *text, const char *fmt, scan_targets targets);
int kov_vfscanf(std::FILE *stream, const char *fmt, scan_targets targets, int longest_line = 255);

template <class... Targets> int kov_sscanf(const char *text, const char *fmt, Targets &&...targets) {
    return kov_vscanf(text, fmt, {make_scan_target(targets)...});
}
template <class... Targets> int kov_wsscanf(const wchar_t *text, const char *fmt, Targets &&...targets) {
    return kov_vwsscanf(text, fmt, {make_scan_target(targets)...});
}

// Each call consumes one line, whatever the format matches; of a line that is longer than 255 bytes (499 on standard
// input) the next call gets the rest.
template <class... Targets> int kov_fscanf(std::FILE *stream, const char *fmt, Targets &&...targets) {
    return kov_vfscanf(stream, fmt, {make_scan_target(targets)...});
}
template <class... Targets> int kov_scanf(const char *fmt, Targets &&...targets) {
    return kov_vfscanf(stdin, fmt, {make_scan_target(targets)...}, 499);
}
