// A true colour has bit 29 set. Below it stand 5 bits of an index, then 8 bits each of red, green and blue.
#include "graphics/draw/colours/true_colour.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/colours.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int index_shift = 24, index_mask = 0x1f000000, rgb_mask = 0xffffff;
constexpr int last_system_color = 9;

// Cuts off rather than rounds: 0.5 gives 127. The mask protects the neighbouring bits but doesn't
// limit the value, so 257 would become 1.
int packed(double part) {
    return static_cast<int>(part * 255) & 0xff;
}

std::array<double, 3> parts_of(int word) {
    return {(word >> 16 & 0xff) / 255.0, (word >> 8 & 0xff) / 255.0, (word & 0xff) / 255.0};
}

bool is_part(double value) {
    return value >= 0 && value <= 1;
}
bool is_system_color_index(int index) {
    return index >= 0 && index <= last_system_color;
}

} // namespace

int is_true_color(int word) {
    // A negative word such as -1 has bit 29 set as well, hence the first test.
    return word > 0 && (word & true_color_flag);
}

int rgb_to_true_color(int index, const double *rgb) {
    if (!rgb) {
        if (!user_run_mode()) kov_printf("rgb_to_true_color: not given rgb to encode\n");
        // The bare flag reads back as black with index 0.
        return true_color_flag;
    }
    const int word = true_color_flag | packed(rgb[0]) << 16 | packed(rgb[1]) << 8 | packed(rgb[2]);
    // A negative index leaves the index bits at 0.
    return index < 0 ? word : set_true_color_index_value(word, index);
}

// For a word that is no true colour, rgb is filled with zeros and *index stays as it was.
int true_color_to_rgb(int word, int *index, double *rgb) {
    const bool is_one = is_true_color(word);
    if (rgb)
        std::ranges::copy(is_one ? parts_of(word) : std::array<double, 3>{}, rgb);
    else if (!user_run_mode())
        kov_printf("true_color_to_rgb: no array to store rgb to\n");
    if (is_one && index) *index = get_true_color_index_value(word);
    return is_one;
}

// Doesn't look at the flag; the low 24 bits of whatever word comes in are taken as the colour.
int true_color_to_ref_color(int word, color *out) {
    color_copy(out, nullptr);
    const auto [red, green, blue] = parts_of(word);
    out->red = red;
    out->green = green;
    out->blue = blue;
    return 1;
}
int ref_color_to_true_color(const color *from, int *word) {
    const double rgb[] = {from->red, from->green, from->blue};
    return *word = rgb_to_true_color(-1, rgb);
}

int kov_color_from_true_color(int) {
    return color_geometry;
}

int get_true_color_index_value(int word) {
    return (word & index_mask) >> index_shift;
}
// Bits are added, not replaced, so the word must come with index 0: setting 1 over 2 would give 3.
// Values keep their low 5 bits, and 33 becomes 1.
int set_true_color_index_value(int word, int value) {
    return word | (value & index_mask >> index_shift) << index_shift;
}

// The parts stay in their places: index 3 comes out as 0x3000000, where get_true_color_index_value
// answers 3.
int true_color_explode(int word, int *flag, int *index, int *packed) {
    *flag = word & true_color_flag;
    *index = word & index_mask;
    *packed = word & rgb_mask;
    return word;
}

// Runs from 0 for equal colours to about 1.73 between black and white; flag and index don't count.
double encoded_color_dist(int a, int b) {
    const auto first = parts_of(a), second = parts_of(b);
    return std::hypot(first[0] - second[0], first[1] - second[1], first[2] - second[2]);
}

// Words from 0 to 9 are system colours. Others without the flag answer 0 and leave *out alone.
int get_tlm_color_from_true_color(tlm_color *out, int word) {
    if (is_true_color(word)) {
        const auto [red, green, blue] = parts_of(word);
        *out = {tlm_color::rgb, 0, red, green, blue};
        return 1;
    }
    if (!is_system_color_index(word)) return 0;
    *out = {tlm_color::system_color, word, 0, 0, 0};
    return 1;
}

int get_true_color_from_tlm_color(const tlm_color *from, int *word) {
    const double rgb[] = {from->red, from->green, from->blue};
    // Checked here because packed would wrap a part above 1 round to a wrong colour. An rgb colour
    // that fails also fails the next test, so the answer is 0 and *word stays untouched.
    if (from->type == tlm_color::rgb && std::ranges::all_of(rgb, is_part)) {
        *word = rgb_to_true_color(0, rgb);
        return 1;
    }
    if (from->type != tlm_color::system_color || !is_system_color_index(from->index)) return 0;
    *word = from->index;
    return 1;
}
