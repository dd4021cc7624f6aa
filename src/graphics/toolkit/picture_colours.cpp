// Pictures share the end of the shading colours' region of the colour map. A picture's colour takes an entry that is
// close to it, else a free one, else the nearest of all.
#include "graphics/toolkit/picture_colours.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "graphics/colours.h"
#include "graphics/images.h"
#include "graphics/messages.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numeric>
#include <unordered_map>
#include <utility>
#include <vector>

namespace {

using rgb_color = std::array<double, 3>;

// 256 / 65535 is about 0.0039, so neighbouring steps of 8 bits remain different colours.
constexpr double same_color = 0.003; // in each of red, green and blue
constexpr double unlike_color = 3;   // the sum of the squared differences of black and white
constexpr int hardware_indices = 256;

struct picture_slot {
    int index;
    rgb_color shown;
};
// Entries are taken in order and given back only all together, so slot i always has the index
// first_slot + i.
std::vector<picture_slot> slots; // those that are taken
int first_slot, last_slot;       // of the colour map
bool must_reset = true;

int hardware_of[hardware_indices];
int processes_bitmap_colors;

// Leaves the first ramp of the region to shading. With a start of 100, a size of 100 and a ramp of
// 20 the slots are 120 to 199. A region that reaches beyond the map is cut at 255, so that an
// index fits into a pixel of 8 bits.
void reset_slots() {
    slots.clear();
    first_slot = shade_region_start() + get_default_color_ramp_size();
    last_slot = std::min(shade_region_start() + shade_region_size(), hardware_indices) - 1;
}

double distance(const rgb_color &a, const rgb_color &b) {
    return std::transform_reduce(a.begin(), a.end(), b.begin(), 0.0, std::plus{},
                                 [](double x, double y) { return (x - y) * (x - y); });
}

bool are_alike(const rgb_color &a, const rgb_color &b) {
    return std::ranges::equal(a, b, [](double x, double y) { return std::abs(x - y) < same_color; });
}

// Components of 16 bits. -1 when there is no colour to be had.
int index_of_color(int red, int green, int blue) {
    const rgb_color wanted = {red / 65535.0, green / 65535.0, blue / 65535.0};
    for (const picture_slot &slot : slots)
        if (are_alike(slot.shown, wanted)) return slot.index;
    // Relies on reset_slots having set the bounds: before that both are 0, and entry 0 would be
    // taken. Hence init_colors_for_picture has to come before ptt_generate.
    if (const int next = first_slot + static_cast<int>(slots.size()); next <= last_slot) {
        define_colormap_entry(next, wanted.data());
        slots.push_back({next, wanted});
        return next;
    }
    const auto nearest =
        std::ranges::min_element(slots, {}, [&](const picture_slot &slot) { return distance(slot.shown, wanted); });
    // Components between 0 and 1 cannot be farther apart than 3, so -1 comes out only when there
    // is no slot at all.
    return nearest != slots.end() && distance(nearest->shown, wanted) <= unlike_color ? nearest->index : -1;
}

// Makes the translation long enough first: with 10 entries and the value 12, three are added. The
// array may move, so its pointer is read again afterwards.
void translate(image *picture, int value, int index) {
    const int missing = value + 1 - xar_count_func(&picture->translation);
    if (missing > 0) xar_alloc_or_extend(&picture->translation, missing, hardware_indices);
    picture->translation[value] = index;
}

std::size_t pixel_count(const image *picture) {
    return static_cast<std::size_t>(picture->rows) * picture->columns;
}

// Which of the values of 8 bits occur.
std::array<bool, hardware_indices> values_of(const image *picture) {
    std::array<bool, hardware_indices> occurs = {};
    for (std::size_t i = 0; i < pixel_count(picture); i++)
        occurs[picture->pixels_8[i]] = true;
    return occurs;
}

int translate_black_and_white(image *picture) {
    const int black = index_of_color(0, 0, 0), white = index_of_color(65535, 65535, 65535);
    if (black < 0 || white < 0) return 100;
    const bool zero_is_black = picture->photometric == 0;
    // Setting the last value first makes the array 256 entries long, which the fill below needs.
    // All values except 0 share one colour.
    translate(picture, hardware_indices - 1, 0);
    std::fill(picture->translation, picture->translation + hardware_indices, zero_is_black ? white : black);
    picture->translation[0] = zero_is_black ? black : white;
    return 0;
}

template <class F> int translate_values(image *picture, int count, F index_of_value) {
    const auto occurs = values_of(picture);
    for (int value = 0; value < count; value++) {
        // Values that no pixel has take no slot; they get 0 only to keep the translation without
        // gaps.
        const int index = occurs[value] ? index_of_value(value) : 0;
        if (index < 0) return 100;
        translate(picture, value, index);
    }
    return 0;
}

// A gray level of 8 bits is multiplied by 256 to make a component of 16 bits, so 255 gives 65280.
int translate_grays(image *picture) {
    return translate_values(picture, hardware_indices, [=](int value) {
        const int gray = (picture->photometric == 1 ? value : 255 - value) * 256;
        return index_of_color(gray, gray, gray);
    });
}

int translate_palette(image *picture) {
    // The map holds all reds, then all greens, then all blues. With 4 bits count is 16, and value
    // 3 finds its parts at 3, 19 and 35.
    const int count = 1 << std::min<int>(picture->bits_per_sample, 8);
    const std::uint16_t *const map = picture->color_map;
    return translate_values(picture, count, [=](int value) {
        return index_of_color(map[value], map[count + value], map[2 * count + value]);
    });
}

// The picture gets the indices of its colours as pixels, and a colour map with what they stand for.
int translate_rgb(image *picture) {
    // The new pixels and map are built beside the old ones, so a failure leaves the pixels and the
    // colour map of the picture as they were.
    const std::size_t count = pixel_count(picture);
    std::vector<std::uint8_t> pixels(count);
    std::vector<std::uint16_t> map(3 * hardware_indices);
    std::unordered_map<std::uint32_t, int> known; // pictures have few colours beside their pixels
    for (std::size_t i = 0; i < count; i++) {
        const std::uint32_t rgb = picture->pixels_32[i];
        const auto [found, is_new] = known.try_emplace(rgb);
        if (is_new) {
            // Red is in bits 16 to 23, green in 8 to 15, blue in 0 to 7: 0xFF8000 gives 65280,
            // 32768 and 0.
            const int parts[] = {static_cast<int>(rgb >> 16 & 255) * 256, static_cast<int>(rgb >> 8 & 255) * 256,
                                 static_cast<int>(rgb & 255) * 256};
            const int index = found->second = index_of_color(parts[0], parts[1], parts[2]);
            if (index < 0) return 100;
            if (!map[index] && !map[256 + index] && !map[512 + index])
                for (int part = 0; part < 3; part++)
                    map[256 * part + index] = parts[part];
            // The new pixels are indices of the colour map already, so each of them stands for
            // itself.
            translate(picture, index, index);
        }
        pixels[i] = found->second;
    }
    // From here on the picture is one with a palette of 8 bits, and another ptt_generate goes to
    // translate_palette.
    relmem(&picture->pixels_32);
    relmem(&picture->color_map);
    picture->pixels_8 = getmem_records<std::uint8_t>(count);
    picture->color_map = getmem_records<std::uint16_t>(map.size());
    std::ranges::copy(pixels, picture->pixels_8);
    std::ranges::copy(map, picture->color_map);
    picture->bits_per_sample = 8;
    picture->photometric = image_palette;
    return 0;
}

} // namespace

// Fills the translation from pixel values to indices of the colour map. Answers 0, or 100 when a
// colour cannot be had or the kind of picture is not known; slots taken until then stay taken.
int ptt_generate(image *picture) {
    switch (picture->photometric) {
    case image_white_is_zero:
    case image_black_is_zero:
        return picture->bits_per_sample == 1 ? translate_black_and_white(picture) : translate_grays(picture);
    case image_rgb:
        return translate_rgb(picture);
    case image_palette:
        return translate_palette(picture);
    default:
        kov_printf("Invalid photometric interp. value/n");
        return 100;
    }
}

// Only the first call sets the slots up; later ones keep the colours that pictures already share.
int init_colors_for_picture(int value) {
    if (std::exchange(must_reset, false)) reset_slots();
    return value;
}

// The translations go together with the slots, since they hold indices that may now be given to
// other colours.
void release_picture_colors() {
    release_all_ptt();
    reset_slots();
}

int get_direct_mode() {
    return get_free_colormap_indices(nullptr) > hardware_indices;
}

// Needs room for 768 numbers: 256 reds, then greens, then blues. Entries that no index maps to are
// not written, so the caller has to fill them beforehand. Where two indices share an entry, the
// later one wins.
void get_colors_array(std::uint16_t *out) {
    for (int index = 0; index < hardware_indices; index++) {
        rgb_color rgb = {};
        inqire_colormap_entry(index, rgb.data());
        const int entry = map_of(index);
        if (entry < 0 || entry >= hardware_indices) continue;
        for (int part = 0; part < 3; part++)
            out[part * hardware_indices + entry] = static_cast<std::uint16_t>(rgb[part] * 65535);
    }
}

// Indices below the ramps stand for themselves. Those above keep what they had until
// log_to_hard_trans_add sets them.
void init_log_to_hard_trans() {
    std::iota(hardware_of, hardware_of + std::clamp(get_bitmap_ramp_start_index(), 0, hardware_indices), 0);
}

// Spreads first to last evenly over low to high; a fraction is rounded up only from about 0.6.
// With 10 to 14 onto 100 to 110, index 11 comes to 102.5 and gets 102. A single index gets low.
void log_to_hard_trans_add(int first, int last, int low, int high) {
    for (int k = std::max(first, 0); k <= std::min(last, hardware_indices - 1); k++) {
        const double way = last > first ? static_cast<double>(k - first) / (last - first) : 0;
        hardware_of[k] = static_cast<int>(way * (high - low) + low + 0.4);
    }
}

const std::uint8_t *translate_to_hardware_ind(const std::uint8_t *source, std::uint8_t *out, int length) {
    std::transform(source, source + length, out, [](std::uint8_t index) { return hardware_of[index]; });
    return source;
}
// Copies the indices unchanged, without a look at hardware_of. The two areas may overlap.
const std::uint8_t *translate_to_logical_ind(const std::uint8_t *source, std::uint8_t *out, int length) {
    std::memmove(out, source, length);
    return source;
}

int set_shading_colors(color **colors) {
    const int count = compress_colors(colors, get_bitmap_color_limit());
    if (count <= 0) return 0;
    set_viewport_colors(*colors, get_shading_color_info());
    return create_bitmap_color_info(*colors, count);
}

void shade_restore_set_colors(const color *colors, const index_range *ranges, int count) {
    color *shown = nullptr;
    // Works on a copy, as set_shading_colors may change the list, while the loop below still needs
    // the original colours to find their ranges.
    if (count > 0) std::copy(colors, colors + count, xar_alloc_or_extend(&shown, count, 1));
    set_shading_colors(&shown);
    xar_free(&shown);
    init_log_to_hard_trans();
    for (int i = 0; i < count; i++) {
        int low = 0, high = 0;
        // ranges[i] are the indices that colour i had when it was saved; they are mapped to the
        // range it has now.
        get_bitmap_intensity_range(find_rgb_color_id(&colors[i], get_shading_color_info(), nullptr), &low, &high,
                                   nullptr);
        log_to_hard_trans_add(ranges[i].first, ranges[i].last, low, high);
    }
}

int set_postscript_ramp_size() {
    const int needed = get_viewport_colors(nullptr, get_shading_color_info());
    if (needed <= get_bitmap_color_limit()) return 0;
    constexpr int default_length = 20, least_length = 10;
    graph_window *const window = get_current_window_address();
    int length = default_length;
    // Looks for the longest ramp, from 20 down to 10, that leaves room for all colours. When none
    // does, the loop ends at 9 and the length goes back to 10.
    while (length >= least_length && get_bitmap_color_limit_(window, default_length, length) < needed)
        length--;
    if (length < least_length) {
        msg_put("Warning ! Too many colors. Similar colors will be merged.");
        length = least_length;
    }
    set_default_color_ramp_size(default_length);
    set_ramp_size(length);
    return 1;
}

// Answers the former value, so that the caller can put it back.
int force_bitmap_color_processing(int value) {
    return std::exchange(processes_bitmap_colors, value);
}
int bitmap_color_processing() {
    return processes_bitmap_colors;
}

void rgb_to_cmy(const double *rgb, double *cmy) {
    std::transform(rgb, rgb + 3, cmy, [](double part) { return 1 - part; });
}
// The conversion is its own inverse, as 1 - (1 - x) is x.
void cmy_to_rgb(const double *cmy, double *rgb) {
    rgb_to_cmy(cmy, rgb);
}
