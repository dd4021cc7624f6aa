// What the placeholders of a message are filled with. The text comes from a file, so each placeholder is checked
// against the type of its argument, and nothing that a text says can make the program read what was never passed.
// Numbers may be given by their address; a KovFile is given by its address as well.
#pragma once
#include "base/format_args.h"

struct KovFile;

template <class Value>
concept text_address = std::convertible_to<Value, const char *> || std::convertible_to<Value, const unsigned char *> ||
    std::convertible_to<Value, const wchar_t *>;

template <class Value> format_arg message_arg(const Value &value) {
    using plain = std::decay_t<const Value>;
    if constexpr (!std::is_pointer_v<plain> || text_address<plain>) {
        return format_arg(value);
    } else if constexpr (std::is_arithmetic_v<std::remove_pointer_t<plain>>) {
        return value ? format_arg(*value) : format_arg(static_cast<const void *>(nullptr));
    } else {
        static_assert(std::is_same_v<plain, KovFile *>, "no placeholder stands for this");
        return format_arg(value);
    }
}
