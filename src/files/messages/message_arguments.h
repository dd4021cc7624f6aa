// What the placeholders of a message are filled with. The text comes from a file, so each placeholder is checked
// against the type of its argument, and nothing that a text says can make the program read what was never passed.
// Numbers may be given by their address; a KovFile is given by its address as well.
#pragma once
#include "base/format_args.h"

template <class Value> constexpr bool is_address_of_number = false;
template <class Number>
constexpr bool is_address_of_number<Number *> =
    std::is_arithmetic_v<Number> && !std::is_same_v<std::remove_cv_t<Number>, char> &&
    !std::is_same_v<std::remove_cv_t<Number>, wchar_t>;

template <class Value> format_arg message_arg(const Value &value) {
    if constexpr (is_address_of_number<std::decay_t<const Value>>)
        return value ? format_arg(*value) : format_arg(static_cast<const void *>(nullptr));
    else
        return format_arg(value);
}
