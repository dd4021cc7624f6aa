// Where a call writes text. An array brings its size along, so that nothing runs over it; a plain pointer is the
// caller's promise that the memory behind it is large enough.
#pragma once
#include <concepts>
#include <cstddef>
#include <cstdint>

template <class Character> struct text_destination {
    Character *text;
    std::size_t room; // in characters, the terminator included

    text_destination(std::nullptr_t) : text(nullptr), room(0) {}
    text_destination(Character *memory, std::size_t characters) : text(memory), room(characters) {}

    template <std::size_t N> text_destination(Character (&array)[N]) : text(array), room(N) {}

    template <class Pointer>
    requires std::same_as<Pointer, Character *> text_destination(const Pointer &memory)
        : text(memory), room(memory ? SIZE_MAX : 0) {}
};

using narrow_destination = text_destination<char>;
using wide_destination = text_destination<wchar_t>;
