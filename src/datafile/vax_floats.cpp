// A VAX stores a float as 16-bit words, the one with the sign first, each with its low byte first. Behind the sign
// stand 8 bits of exponent and then the fraction.
#include "datafile/vax_floats.h"

#include <cstdint>

namespace {

constexpr int vax_exponent_bits = 8;

// The byte of the VAX that holds byte i of the value, counted from the sign.
constexpr int place_on_vax(int i) {
    return i ^ 1;
}
constexpr int place_in_ieee(int i) {
    return i;
}

template <class Word> Word read_bytes(const unsigned char *bytes, int (*place)(int)) {
    Word word = 0;
    for (int i = 0; i < static_cast<int>(sizeof word); i++)
        word = static_cast<Word>(word << 8 | bytes[place(i)]);
    return word;
}
template <class Word> void write_bytes(Word word, unsigned char *bytes, int (*place)(int)) {
    for (int i = sizeof word - 1; i >= 0; i--, word >>= 8)
        bytes[place(i)] = static_cast<unsigned char>(word);
}

// A value as sign, exponent and fraction, the fraction in the highest bits.
template <class Word> struct float_parts {
    static constexpr int bits = 8 * sizeof(Word);

    bool is_negative;
    int exponent;
    Word fraction;

    static float_parts split(Word word, int exponent_bits) {
        return {(word >> (bits - 1)) != 0, static_cast<int>(word << 1 >> (bits - exponent_bits)),
                static_cast<Word>(word << (1 + exponent_bits))};
    }
    Word join(int exponent_bits) const {
        const Word kept = static_cast<Word>(exponent) & ((Word{1} << exponent_bits) - 1);
        return Word{is_negative} << (bits - 1) | kept << (bits - 1 - exponent_bits) | fraction >> (1 + exponent_bits);
    }
};

// The exponents differ by the bias and by where the point of the fraction stands.
template <class Word, int ieee_exponent_bits, int difference>
void convert_from_vax(const unsigned char *vax, unsigned char *ieee) {
    const bool is_zero = static_cast<Word>(read_bytes<Word>(vax, place_in_ieee) << 1) == 0; // as an IEEE value
    auto parts = float_parts<Word>::split(read_bytes<Word>(vax, place_on_vax), vax_exponent_bits);
    parts.exponent += difference;
    write_bytes<Word>(is_zero ? 0 : parts.join(ieee_exponent_bits), ieee, place_in_ieee);
}
template <class Word, int ieee_exponent_bits, int difference>
void convert_to_vax(const unsigned char *ieee, unsigned char *vax) {
    const Word word = read_bytes<Word>(ieee, place_in_ieee);
    auto parts = float_parts<Word>::split(word, ieee_exponent_bits);
    parts.exponent -= difference;
    write_bytes<Word>(word ? parts.join(vax_exponent_bits) : 0, vax, place_on_vax);
}

} // namespace

void vax_to_ieee(const unsigned char *vax, unsigned char *ieee) {
    convert_from_vax<std::uint64_t, 11, 894>(vax, ieee);
}
void ieee_to_vax(const unsigned char *ieee, unsigned char *vax) {
    convert_to_vax<std::uint64_t, 11, 894>(ieee, vax);
}
void f_vax_to_ieee(const unsigned char *vax, unsigned char *ieee) {
    convert_from_vax<std::uint32_t, 8, -2>(vax, ieee);
}
void f_ieee_to_vax(const unsigned char *ieee, unsigned char *vax) {
    convert_to_vax<std::uint32_t, 8, -2>(ieee, vax);
}
