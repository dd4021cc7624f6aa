// The block cipher has the components of the Data Encryption Standard (FIPS 46), whose tables name bits by their
// numbers, from 1. It departs from the standard in two points: the bits of a byte are numbered from its lowest one, and
// one entry of the key selection is not the standard's. Enciphered texts depend on both.
#include "base/text_cipher.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstring>

namespace {

constexpr int block_length = 8;
constexpr int digits_per_block = 2 * block_length;

constexpr std::uint8_t initial_permutation[64] = {
    58, 50, 42, 34, 26, 18, 10, 2, 60, 52, 44, 36, 28, 20, 12, 4, //
    62, 54, 46, 38, 30, 22, 14, 6, 64, 56, 48, 40, 32, 24, 16, 8, //
    57, 49, 41, 33, 25, 17, 9,  1, 59, 51, 43, 35, 27, 19, 11, 3, //
    61, 53, 45, 37, 29, 21, 13, 5, 63, 55, 47, 39, 31, 23, 15, 7,
};
constexpr std::uint8_t final_permutation[64] = {
    40, 8, 48, 16, 56, 24, 64, 32, 39, 7, 47, 15, 55, 23, 63, 31, //
    38, 6, 46, 14, 54, 22, 62, 30, 37, 5, 45, 13, 53, 21, 61, 29, //
    36, 4, 44, 12, 52, 20, 60, 28, 35, 3, 43, 11, 51, 19, 59, 27, //
    34, 2, 42, 10, 50, 18, 58, 26, 33, 1, 41, 9,  49, 17, 57, 25,
};

// The eighth entry is 1 in the standard.
constexpr std::uint8_t key_selection[56] = {
    57, 49, 41, 33, 25, 17, 9,  9,  58, 50, 42, 34, 26, 18, //
    10, 2,  59, 51, 43, 35, 27, 19, 11, 3,  60, 52, 44, 36, //
    63, 55, 47, 39, 31, 23, 15, 7,  62, 54, 46, 38, 30, 22, //
    14, 6,  61, 53, 45, 37, 29, 21, 13, 5,  28, 20, 12, 4,
};
constexpr int key_rotations[16] = {1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1};
constexpr std::uint8_t subkey_selection[48] = {
    14, 17, 11, 24, 1,  5,  3,  28, 15, 6,  21, 10, 23, 19, 12, 4,  26, 8,  16, 7,  27, 20, 13, 2, //
    41, 52, 31, 37, 47, 55, 30, 40, 51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32,
};

constexpr std::uint8_t expansion[48] = {
    32, 1,  2,  3,  4,  5,  4,  5,  6,  7,  8,  9,  8,  9,  10, 11, 12, 13, 12, 13, 14, 15, 16, 17, //
    16, 17, 18, 19, 20, 21, 20, 21, 22, 23, 24, 25, 24, 25, 26, 27, 28, 29, 28, 29, 30, 31, 32, 1,
};
constexpr std::uint8_t round_permutation[32] = {
    16, 7, 20, 21, 29, 12, 28, 17, 1,  15, 23, 26, 5,  18, 31, 10, //
    2,  8, 24, 14, 32, 27, 3,  9,  19, 13, 30, 6,  22, 11, 4,  25,
};

// Four rows of sixteen for each box, as the standard prints them.
constexpr std::uint8_t substitution_boxes[8][64] = {
    {
        14, 4,  13, 1, 2,  15, 11, 8,  3,  10, 6,  12, 5,  9,  0, 7, //
        0,  15, 7,  4, 14, 2,  13, 1,  10, 6,  12, 11, 9,  5,  3, 8, //
        4,  1,  14, 8, 13, 6,  2,  11, 15, 12, 9,  7,  3,  10, 5, 0, //
        15, 12, 8,  2, 4,  9,  1,  7,  5,  11, 3,  14, 10, 0,  6, 13,
    },
    {
        15, 1,  8,  14, 6,  11, 3,  4,  9,  7, 2,  13, 12, 0, 5,  10, //
        3,  13, 4,  7,  15, 2,  8,  14, 12, 0, 1,  10, 6,  9, 11, 5,  //
        0,  14, 7,  11, 10, 4,  13, 1,  5,  8, 12, 6,  9,  3, 2,  15, //
        13, 8,  10, 1,  3,  15, 4,  2,  11, 6, 7,  12, 0,  5, 14, 9,
    },
    {
        10, 0,  9,  14, 6, 3,  15, 5,  1,  13, 12, 7,  11, 4,  2,  8, //
        13, 7,  0,  9,  3, 4,  6,  10, 2,  8,  5,  14, 12, 11, 15, 1, //
        13, 6,  4,  9,  8, 15, 3,  0,  11, 1,  2,  12, 5,  10, 14, 7, //
        1,  10, 13, 0,  6, 9,  8,  7,  4,  15, 14, 3,  11, 5,  2,  12,
    },
    {
        7,  13, 14, 3, 0,  6,  9,  10, 1,  2, 8, 5,  11, 12, 4,  15, //
        13, 8,  11, 5, 6,  15, 0,  3,  4,  7, 2, 12, 1,  10, 14, 9,  //
        10, 6,  9,  0, 12, 11, 7,  13, 15, 1, 3, 14, 5,  2,  8,  4,  //
        3,  15, 0,  6, 10, 1,  13, 8,  9,  4, 5, 11, 12, 7,  2,  14,
    },
    {
        2,  12, 4,  1,  7,  10, 11, 6,  8,  5,  3,  15, 13, 0, 14, 9,  //
        14, 11, 2,  12, 4,  7,  13, 1,  5,  0,  15, 10, 3,  9, 8,  6,  //
        4,  2,  1,  11, 10, 13, 7,  8,  15, 9,  12, 5,  6,  3, 0,  14, //
        11, 8,  12, 7,  1,  14, 2,  13, 6,  15, 0,  9,  10, 4, 5,  3,
    },
    {
        12, 1,  10, 15, 9, 2,  6,  8,  0,  13, 3,  4,  14, 7,  5,  11, //
        10, 15, 4,  2,  7, 12, 9,  5,  6,  1,  13, 14, 0,  11, 3,  8,  //
        9,  14, 15, 5,  2, 8,  12, 3,  7,  0,  4,  10, 1,  13, 11, 6,  //
        4,  3,  2,  12, 9, 5,  15, 10, 11, 14, 1,  7,  6,  0,  8,  13,
    },
    {
        4,  11, 2,  14, 15, 0, 8,  13, 3,  12, 9, 7,  5,  10, 6, 1, //
        13, 0,  11, 7,  4,  9, 1,  10, 14, 3,  5, 12, 2,  15, 8, 6, //
        1,  4,  11, 13, 12, 3, 7,  14, 10, 15, 6, 8,  0,  5,  9, 2, //
        6,  11, 13, 8,  1,  4, 10, 7,  9,  5,  0, 15, 14, 2,  3, 12,
    },
    {
        13, 2,  8,  4, 6,  15, 11, 1,  10, 9,  3,  14, 5,  0,  12, 7, //
        1,  15, 13, 8, 10, 3,  7,  4,  12, 5,  6,  11, 0,  14, 9,  2, //
        7,  11, 4,  1, 9,  12, 14, 2,  0,  6,  10, 13, 15, 3,  5,  8, //
        2,  1,  14, 7, 4,  10, 8,  13, 15, 12, 9,  0,  3,  5,  6,  11,
    },
};

char configured_key[block_length + 1];

// Takes the listed bits of a number whose bit 1 is the highest of width bits.
template <std::size_t N> std::uint64_t select_bits(std::uint64_t number, int width, const std::uint8_t (&numbers)[N]) {
    std::uint64_t selected = 0;
    for (int bit : numbers)
        selected = selected << 1 | (number >> (width - bit) & 1);
    return selected;
}

// Between eight bytes and a number whose highest bit is the lowest of the first byte.
std::uint64_t load_block(const char *bytes) {
    std::uint64_t number = 0;
    for (int bit = 0; bit < 64; bit++)
        number = number << 1 | (bytes[bit / 8] >> bit % 8 & 1);
    return number;
}
void store_block(std::uint64_t number, char *bytes) {
    std::fill_n(bytes, block_length, '\0');
    for (int bit = 0; bit < 64; bit++)
        bytes[bit / 8] |= static_cast<char>((number >> (63 - bit) & 1) << bit % 8);
}

std::uint32_t rotate_half_key(std::uint32_t half, int places) {
    return (half << places | half >> (28 - places)) & 0xFFFFFFF;
}

// The outer two of six bits choose the row of a box, the others the column.
std::uint32_t substitute(int box, unsigned six_bits) {
    const unsigned row = (six_bits >> 4 & 2) | (six_bits & 1), column = six_bits >> 1 & 15;
    return substitution_boxes[box][row * 16 + column];
}

std::uint32_t round_function(std::uint32_t half, std::uint64_t subkey) {
    const std::uint64_t mixed = select_bits(half, 32, expansion) ^ subkey;
    std::uint32_t substituted = 0;
    for (int box = 0; box < 8; box++)
        substituted = substituted << 4 | substitute(box, mixed >> (42 - 6 * box) & 63);
    return static_cast<std::uint32_t>(select_bits(substituted, 32, round_permutation));
}

void append_hexadecimal(const char *block, char *out) {
    constexpr char digits[] = "0123456789abcdef";
    for (int i = 0; i < block_length; i++) {
        *out++ = digits[block[i] >> 4 & 15];
        *out++ = digits[block[i] & 15];
    }
}

} // namespace

int tlm_set_cipher_key(const char *key) {
    const bool is_key = key && std::strlen(key) == block_length;
    std::snprintf(configured_key, sizeof configured_key, "%s", is_key ? key : "");
    return is_key;
}

const char *tlmEncrypt(const char *text, narrow_destination out) {
    if (out.room == 0) return text;
    char *end = out.text;
    std::size_t room = *configured_key ? out.room : 0;
    for (; *text && room > digits_per_block; room -= digits_per_block) {
        const std::size_t taken = strnlen(text, block_length);
        char block[block_length];
        std::fill_n(std::copy_n(text, taken, block), block_length - taken, ' ');
        dEncrypt(block, configured_key, block);
        append_hexadecimal(block, end);
        end += digits_per_block;
        text += taken;
    }
    *end = '\0';
    return text;
}

void dEncrypt(const char *in, const char *key, char *out) {
    const std::uint64_t selected_key = select_bits(load_block(key), 64, key_selection);
    auto first_key = static_cast<std::uint32_t>(selected_key >> 28),
         second_key = static_cast<std::uint32_t>(selected_key & 0xFFFFFFF);
    const std::uint64_t start = select_bits(load_block(in), 64, initial_permutation);
    auto left = static_cast<std::uint32_t>(start >> 32), right = static_cast<std::uint32_t>(start);

    for (int places : key_rotations) {
        first_key = rotate_half_key(first_key, places);
        second_key = rotate_half_key(second_key, places);
        const std::uint64_t subkey = select_bits(std::uint64_t{first_key} << 28 | second_key, 56, subkey_selection);
        const std::uint32_t old_right = right;
        right = left ^ round_function(right, subkey);
        left = old_right;
    }
    store_block(select_bits(std::uint64_t{right} << 32 | left, 64, final_permutation), out);
}
