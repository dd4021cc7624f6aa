// The arguments of formatted output carry their type, so a format that comes from a file can neither read what was
// never passed nor take an integer for an address. A conversion that does not fit its argument fails the call.
#pragma once
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <type_traits>

struct format_arg {
    enum value_kind : std::uint8_t { integer, real, narrow_text, wide_text, address };

    value_kind kind;
    std::uint8_t width = 0; // bytes of an integer: %x of the int -1 prints ffffffff
    bool is_signed = false;
    union {
        std::int64_t whole;
        double number;
        const char *text;
        const wchar_t *wide;
        const void *pointer;
    };

    template <class Integer>
    requires std::integral<Integer> || std::is_enum_v<Integer> format_arg(Integer value)
        : kind(integer), width(sizeof value), whole(static_cast<std::int64_t>(value)) {
        if constexpr (std::is_enum_v<Integer>)
            is_signed = std::is_signed_v<std::underlying_type_t<Integer>>;
        else
            is_signed = std::is_signed_v<Integer>;
    }
    format_arg(double value) : kind(real), number(value) {}
    format_arg(float value) : kind(real), number(value) {}
    format_arg(const char *value) : kind(narrow_text), text(value) {}
    format_arg(const unsigned char *value) : format_arg(reinterpret_cast<const char *>(value)) {}
    format_arg(const wchar_t *value) : kind(wide_text), wide(value) {}
    format_arg(const void *value) : kind(address), pointer(value) {}
    format_arg(const format_arg *) = delete; // braces around a list and its length would make two arguments of them
};

class format_args {
public:
    format_args() = default;
    // The list lives as long as the call that it is written in.
    format_args(std::initializer_list<format_arg> list) {
        first = list.begin();
        count = static_cast<int>(list.size());
    }
    format_args(const format_arg *list, int length) : first(list), count(length) {}

    const format_arg *begin() const { return first; }
    const format_arg *end() const { return first + count; }
    int size() const { return count; }
    const format_arg &operator[](int index) const { return first[index]; }

private:
    const format_arg *first = nullptr;
    int count = 0;
};
