/*
 * Turns a logical colour into a pixel in two steps: the index map gives a slot, and the cache
 * entry at that slot holds the packed colour and the pixel. The functions work on the colour
 * record of a resource set, whose index map and cache must have their sizes before, since nothing
 * here makes them grow. Where colours have cells, a slot and its pixel are the same number;
 * elsewhere the pixel is computed from red, green and blue. The XOR pixel stands apart, as one
 * value for the whole program.
 */
#include "graphics/backends/x11/colours/colour_cache.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"

#include <algorithm>

namespace {

// Null for a slot outside the cache. The pointer holds until the cache is next resized.
const color_cache_entry *find_entry(const resource_set *set, int slot) {
    const std::vector<color_cache_entry> &cache = set->colors->cache;
    return slot >= 0 && slot < static_cast<int>(cache.size()) ? &cache[slot] : nullptr;
}

// Outside user run mode a bad index ends in crash(). In user run mode the caller gets false and
// leaves the map alone.
bool is_logical(const resource_set *set, int index, const char *caller) {
    if (index >= 0 && index < set->colors->index_map_size) return true;
    kov_printf("%s: invalid kov color index (%d)\n", caller, index);
    if (!user_run_mode()) crash();
    return false;
}

// The first slot that fits wins. Without one, *slot stays as it was, so callers must look at the
// result first.
template <class Predicate> int find_slot(const resource_set *set, int *slot, Predicate fits) {
    const std::vector<color_cache_entry> &cache = set->colors->cache;
    const auto found = std::find_if(cache.begin(), cache.end(), fits);
    if (found == cache.end()) return 0;
    *slot = static_cast<int>(found - cache.begin());
    return 1;
}

// With a multiplier of 2048 and a max of 31, offset 32768 gives 16, and 16 / 31 is about 0.52. The
// remainder drops the parts that lie above this one. A multiplier or max of zero is caught first,
// as it would mean a division by zero.
double decode_part(unsigned long offset, unsigned long multiplier, unsigned long max) {
    return multiplier && max ? static_cast<double>(offset / multiplier % (max + 1)) / static_cast<double>(max) : 0;
}

} // namespace

// A bad index yields 0, which is a possible slot as well, so the result alone doesn't tell the two
// apart.
int x_get_map_of(const resource_set *set, int index) {
    return is_logical(set, index, "x_get_map_of") ? set->colors->index_map[index] : 0;
}
void x_set_map_of(resource_set *set, int index, int slot) {
    if (is_logical(set, index, "x_set_map_of")) set->colors->index_map[index] = slot;
}

int x_set_color_cache(resource_set *set, int slot, int rgb, int pixel) {
    if (!find_entry(set, slot)) return 0;
    set->colors->cache[slot] = {rgb, pixel};
    return 1;
}
// Both results are written even without an entry, as zeros, because x_get_cache_rgb() and
// x_get_color_of_index() go on to convert them whatever the answer is.
int x_get_color_cache(const resource_set *set, int slot, int *rgb, int *pixel) {
    const color_cache_entry *const entry = find_entry(set, slot);
    *rgb = entry ? entry->rgb : 0;
    *pixel = entry ? entry->pixel : 0;
    return entry != nullptr;
}
int x_get_cache_color_index(const resource_set *set, int index) {
    const color_cache_entry *const entry = find_entry(set, x_get_map_of(set, index));
    return entry ? entry->pixel : 0;
}
int get_color_index(graph_window *window, int index) {
    return x_get_cache_color_index(window->device->resources, index);
}
int x_get_cache_rgb(const resource_set *set, int slot, double *rgb) {
    int packed, pixel;
    const int is_found = x_get_color_cache(set, slot, &packed, &pixel);
    unpack_rgb(packed, rgb);
    return is_found;
}

int x_search_color_cache(const resource_set *set, int rgb, int *slot) {
    return find_slot(set, slot, [&](const color_cache_entry &entry) { return entry.rgb == rgb; });
}
// Takes the first slot that is near enough, not the nearest one. Entries whose packed colour is -1
// are passed over.
int x_find_similar_rgb(const resource_set *set, int rgb, int *slot) {
    return find_slot(set, slot, [&](const color_cache_entry &entry) {
        return entry.rgb != -1 && encoded_color_dist(entry.rgb, rgb) < 0.1;
    });
}

// Red lands in bits 16 to 23, green in 8 to 15, blue in 0 to 7. Parts are cut off, not rounded:
// 0.5 gives 127.5 and so 127. The range is checked before the cast, which is undefined for a
// double that an int can't hold.
int pack_rgb(const double *rgb) {
    int packed = 0;
    for (int i = 0; i < 3; ++i) {
        const double part = rgb[i] * 255;
        const bool fits = part > -1e9 && part < 1e9; // what is no number doesn't, either
        packed = packed << 8 | (fits ? static_cast<int>(part) & 255 : 255);
    }
    return packed;
}
void unpack_rgb(int packed, double *rgb) {
    for (int i = 0; i < 3; ++i)
        rgb[i] = (packed >> (16 - 8 * i) & 255) / 255.0;
}

// Scales 0 to 1 up to the 16 bits of X, so 1 becomes 65535. Nothing is clamped here; callers must
// keep to the range. With all three flags set, a store changes the whole cell.
XColor x_color(unsigned long pixel, const double *rgb) {
    const auto part = [](double value) { return static_cast<unsigned short>(value * 65535); };
    return {pixel, part(rgb[0]), part(rgb[1]), part(rgb[2]), DoRed | DoGreen | DoBlue, 0};
}

// Clamps each part, rounds it to the nearest step and multiplies it into its place: 0.5 with a max
// of 31 gives 15.5 + 0.5 = 16, and times 2048 that is 32768. What is no number fails the test for
// > 0 and counts as 0.
int x11_true_encode_color(const XStandardColormap *standard, const double *rgb) {
    const auto part = [](double value, unsigned long max, unsigned long multiplier) {
        const double share = value > 0 ? std::min(value, 1.0) : 0;
        return static_cast<unsigned long>(share * static_cast<double>(max) + 0.5) * multiplier;
    };
    return static_cast<int>(standard->base_pixel + part(rgb[0], standard->red_max, standard->red_mult) +
                            part(rgb[1], standard->green_max, standard->green_mult) +
                            part(rgb[2], standard->blue_max, standard->blue_mult));
}
int x11_true_decode_color(const XStandardColormap *standard, int pixel, double *rgb) {
    // The cast keeps a pixel with its top bit set from being sign-extended where long has 64 bits.
    const unsigned long offset = static_cast<unsigned>(pixel) - standard->base_pixel;
    rgb[0] = decode_part(offset, standard->red_mult, standard->red_max);
    rgb[1] = decode_part(offset, standard->green_mult, standard->green_max);
    rgb[2] = decode_part(offset, standard->blue_mult, standard->blue_max);
    return 1;
}

unsigned long x_encode_pixval(const resource_set *set, const double *rgb) {
    const XStandardColormap *const standard = &set->colors->standard;
    switch (set->visual->c_class) {
    case TrueColor:
        return bound::dep_true_encode_color(standard, rgb);
    case DirectColor:
        return x11_true_encode_color(standard, rgb);
    default:
        return 0;
    }
}
void x_decode_pixval(const resource_set *set, unsigned long pixel, double *rgb) {
    const XStandardColormap *const standard = &set->colors->standard;
    if (set->visual->c_class == TrueColor)
        bound::dep_true_decode_color(standard, static_cast<int>(pixel), rgb);
    else
        x11_true_decode_color(standard, static_cast<int>(pixel), rgb);
}

int x_set_color_of_index(resource_set *set, int slot, const double *rgb) {
    const int pixel = set->has_true_pixels() ? static_cast<int>(x_encode_pixval(set, rgb)) : slot;
    return x_set_color_cache(set, slot, pack_rgb(rgb), pixel);
}
// Where pixels hold the colour, it is read back from the pixel and so has the pixel's precision,
// not that of the colour once asked for.
int x_get_color_of_index(const resource_set *set, int slot, double *rgb) {
    int packed, pixel;
    const int is_found = x_get_color_cache(set, slot, &packed, &pixel);
    if (set->has_true_pixels())
        x_decode_pixval(set, pixel, rgb);
    else
        unpack_rgb(packed, rgb);
    return is_found;
}

// The pixel must be a cell that this client may write, or the server reports an error.
int x_store_color_of_index(Display *display, const resource_set *set, int pixel, const double *rgb) {
    const int visual_class = set->visual->c_class;
    if (visual_class != PseudoColor && visual_class != GrayScale) return 0;
    XColor cell = x_color(pixel, rgb);
    XStoreColor(display, set->colors->standard.colormap, &cell);
    return 1;
}

// Shared by all displays and resource sets: the last value set counts.
static int xor_plane;

int x_get_xor_plane() {
    return xor_plane;
}
int x_set_xor_plane(int value) {
    return xor_plane = value;
}
