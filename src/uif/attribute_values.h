// Attributes carry ints, pointers and functions in one word. These put a value in and take it out again, so that no
// one else has to cast.
#pragma once
#include "uif/types.h"

#include <type_traits>

// attr(attribute::sensitive, 1), attr(attribute::label, text)
template <class T> uif_attr attr(int id, T value) {
    if constexpr (std::is_pointer_v<T>)
        return {id, reinterpret_cast<uif_word>(value), 0};
    else
        return {id, static_cast<uif_word>(value), 0};
}

// attr_value<int>(attribute), attr_value<wchar_t *>(attribute)
template <class T> T attr_value(const uif_attr &attribute) {
    if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<T>(attribute.value);
    else
        return static_cast<T>(attribute.value);
}

// Answers an inquiry, whose value is the address of the caller's T (ids.h). Name the type: what is stored is as wide.
template <class T> void attr_answer(const uif_attr &inquiry, std::type_identity_t<T> value) {
    if (T *out = attr_value<T *>(inquiry)) *out = value;
}
