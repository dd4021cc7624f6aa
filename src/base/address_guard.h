// Guards are addresses folded to the room that a header has for them. A folded address is never 0 and never all ones,
// so neither cleared nor refilled memory passes for a guard.
#pragma once
#include <cstdint>

template <class Word> constexpr Word fold_address(std::uintptr_t address) {
    // The low bits of a block's address are always 0, so they carry nothing. The two highest bits of the result are 01.
    constexpr std::uintptr_t top = std::uintptr_t{1} << (8 * sizeof(Word) - 2);
    if constexpr (sizeof(Word) < 4) address ^= address >> 14; // so few bits would miss most of the address
    return static_cast<Word>((address >> 4 & (top - 1)) | top);
}

template <class Word> Word fold_address(const void *address) {
    return fold_address<Word>(reinterpret_cast<std::uintptr_t>(address));
}
