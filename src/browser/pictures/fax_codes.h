// The codes of ITU-T T.4 for runs of white and of black pixels (modified Huffman). A run of up to 63 pixels has one
// code; a longer one is put together of codes for multiples of 64, followed by a code for the rest.
#pragma once
#include <cstdint>

constexpr int longest_fax_code = 13; // in bits

struct fax_code {
    std::int16_t run;
    std::uint8_t bits;    // the length of the code; 0 when there is none
    bool ends_its_colour; // the last one of a run
};

// The code with which the next 13 bits begin.
fax_code find_fax_code(bool is_white, unsigned next_bits);
