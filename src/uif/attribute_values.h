// Attributes, callbacks and class data carry ints, pointers and functions in one word. These put a value in and take
// it out again, so that no one else has to cast.
#pragma once
#include "uif/types.h"

#include <type_traits>

template <class T> uif_word to_word(T value) {
    if constexpr (std::is_same_v<T, std::nullptr_t>)
        return 0;
    else if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<uif_word>(value);
    else
        return static_cast<uif_word>(value);
}

template <class T> T word_as(uif_word word) {
    if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<T>(word);
    else
        return static_cast<T>(word);
}

// A parameter that takes any of them: uif_set_callback("who", "ok", pressed, volume, 1).
struct uif_data {
    uif_word word;
    template <class T> uif_data(T value) : word(to_word(value)) {}
    operator uif_word() const { return word; }
};

// attr(attribute::sensitive, 1), attr(attribute::label, text)
template <class T> uif_attr attr(int id, T value) {
    return {id, to_word(value), 0};
}

// attr_value<int>(attribute), attr_value<wchar_t *>(attribute)
template <class T> T attr_value(const uif_attr &attribute) {
    return word_as<T>(attribute.value);
}

// Answers an inquiry, whose value is the address of the caller's T (ids.h). Name the type: what is stored is as wide.
template <class T> void attr_answer(const uif_attr &inquiry, std::type_identity_t<T> value) {
    if (T *out = attr_value<T *>(inquiry)) *out = value;
}
