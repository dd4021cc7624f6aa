// Guards are addresses folded to the room that a header has for them. A folded address is never 0 and never
// all ones, so neither cleared nor refilled memory passes for a guard.
#pragma once
#include <cstdint>

template <class Word> Word fold_address(const void *address) {
    // The low four bits of a block's address are always 0, so they carry nothing.
    std::uint64_t bits = reinterpret_cast<std::uintptr_t>(address) >> 4;
    Word folded = static_cast<Word>(bits ^ (bits >> 16) ^ (bits >> 32));
    return folded == 0 || folded == static_cast<Word>(~Word{0}) ? Word{1} : folded;
}
