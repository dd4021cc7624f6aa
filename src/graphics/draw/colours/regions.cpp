/*
 * Shares out the free entries of the colour map among the user's colours, the shading ramps and
 * the wireframe pairs, and keeps the result in regions. Control enters at initialize_kov_colors:
 * init_nonstandard_colors counts the entries, works out the sizes, maps logical colours onto
 * device entries and then has the slots made, which read their places back through the getters.
 * Options and the ratio count while the sizes are worked out, so they have to be set before that.
 * A later change through a setter alters just the stored number.
 */
#include "graphics/draw/colours/regions.h"

#include "base/scanner.h"
#include "graphics/colours.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/draw/colours/system_colours.h"
#include "graphics/draw/colours/user_colours.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"

#include <algorithm>
#include <climits>
#include <utility>
#include <vector>

namespace {

constexpr int user_start = 18, shade_start = 50;
// Shading and wireframe colours share the logical numbers from shade_start on, so their sum may
// not go past the last one.
constexpr int most_entries = logical_color_count - shade_start;
constexpr int most_wireframe_entries = 300;
constexpr int least_default_ramp = 10;

color_regions regions = {{user_start, 0}, {shade_start, 0}, {shade_start, 0}, 0, 0};
color_region available;
double wire_shade_ratio = 2.5;

// get_option takes a negative number as not set, so 0 is a setting of its own.
constexpr int not_set = -1;
struct {
    int user_colors = not_set;
    int ramp = not_set, default_ramp = not_set;
    int wire_colors = not_set;
    int ramps = not_set;
} configured;

// A text without a number leaves the option as it was. A number below least is raised to it: a
// ramp size of 1 becomes 2.
int read_option(const wchar_t *text, int least, int *option) {
    int value;
    if (kov_wsscanf(text, "%d", &value) != 1) return -1;
    *option = std::max(value, least);
    return 0;
}

// Leaves *value alone when nothing is set, so a caller can pass in the usual size and go on with
// whatever stands there afterwards.
int get_option(int option, int *value) {
    if (option < 0) return 0;
    *value = option;
    return 1;
}

struct usual_sizes {
    int most_free; // up to how many free entries they hold
    int default_ramp, ramp, user_colors;
};

usual_sizes usual_sizes_for(int free_entries) {
    // The first row that is large enough counts: 100 free entries take the one for 179. INT_MAX in
    // the last row makes sure that the search finds one.
    static constexpr usual_sizes rows[] = {
        {39, 16, 8, 0}, {179, 19, 10, 7}, {255, 19, 12, 10}, {399, 32, 20, 10}, {INT_MAX, 32, 32, 20},
    };
    if (free_entries < 20) return {free_entries, free_entries, free_entries, 0};
    if (free_entries > 255 && get_graphics_type() == graphics_types::x_windows) return {INT_MAX, 19, 10, 7};
    return *std::ranges::find_if(rows, [=](const usual_sizes &row) { return free_entries <= row.most_free; });
}

int user_colors_of(int free_entries, int usual) {
    // A usual number of 0 stays 0 whatever is configured, so small maps keep their entries for the
    // ramps. Otherwise the user gets at most half: of 50 entries, a configured 40 becomes 25 and
    // then 20.
    if (usual) get_conf_user_color_number(&usual);
    usual = std::min(usual, free_entries / 2);
    return free_entries < 400 ? std::min(usual, 20) : usual;
}

// Of the entries behind the ramp of the default colour.
int wireframe_entries_of(int entries, int ramp) {
    // A ramp goes with wire_shade_ratio wireframe colours of two entries. With ramps of 20 and a
    // ratio of 2.5 that makes 25 entries, so 214 hold 8 ramps, and the wireframe colours get the
    // remaining 54.
    const double shared_by_a_ramp = ramp + 2 * wire_shade_ratio;
    const int ramps = shared_by_a_ramp > 0 ? static_cast<int>(entries / shared_by_a_ramp) : 0;
    int wireframe = entries - ramp * ramps, colors;
    // Limited before it is doubled, so that a huge configured number can't overflow. A configured
    // 0 leaves no wireframe entries.
    if (wireframe > 0 && get_conf_wire_color_number(&colors)) wireframe = 2 * std::min(colors, most_wireframe_entries);
    return std::min({wireframe, entries, most_wireframe_entries});
}

} // namespace

int get_def_region_size(int free_entries, color_regions *out) {
    if (free_entries < 1) {
        *out = {{shade_start, -1}, {shade_start, -1}, {shade_start, -1}, -1, -1};
        return 0;
    }
    // With 256 free entries, nothing configured, no X Windows and enough logical colours: 10 go to
    // the user and 246 remain. The default ramp takes 32 of them, the wireframe colours 54 and the
    // shading region 192, which is 32 and 8 ramps of 20.
    auto [most_free, default_ramp, ramp, user_colors] = usual_sizes_for(free_entries);
    user_colors = user_colors_of(free_entries, user_colors);
    const int entries = std::min(free_entries - user_colors, most_entries);
    get_conf_def_ramp_size(&default_ramp);
    // The upper limit comes last, so that it wins on tiny maps: with 6 entries the ramp is raised
    // to 10 and cut to 6 again.
    default_ramp = std::min(std::max(default_ramp, least_default_ramp), entries);
    get_conf_ramp_size(&ramp);
    const int wireframe = wireframe_entries_of(entries - default_ramp, ramp);
    // Shading takes what the wireframe limit leaves over, so the two sizes always add up to
    // entries.
    const int shade = entries - wireframe;
    *out = {{user_start, user_colors}, {shade_start, shade}, {shade_start + shade, wireframe}, default_ramp, ramp};
    return 1;
}

void initialize_kov_colors() {
    init_nonstandard_colors(0);
    initialize_user_defined_col();
    set_init_user_defined_sys_col();
    set_aliased_colors();
}

int init_nonstandard_colors(int value) {
    // Asked with null, get_free_colormap_indices just counts. A negative answer is taken as no
    // entries.
    const int free_entries = std::max(get_free_colormap_indices(nullptr), 0);
    get_def_region_size(free_entries, &regions);
    const color_region &wireframe = regions.wireframe;
    set_available_region_start(wireframe.start + wireframe.size + 1);
    // Without free entries the sizes are -1 and the sum comes to 1; the clamp brings it back to 0.
    set_available_region_size(std::clamp(free_entries - regions.shade.size - wireframe.size - 1, 0, free_entries));
    // The mapping comes before init_color_mgr, which already defines the ramp of the default
    // colour in the shading region.
    set_regions_mapping(0);
    init_color_mgr(0);
    return value;
}

int set_regions_mapping(int value) {
    std::vector<int> entries(std::max(get_free_colormap_indices(nullptr), 0));
    if (entries.empty()) return value;
    get_free_colormap_indices(entries.data());
    // Device entries are handed out from one list in the order shading, wireframe, user.
    // get_def_region_size shares out no more than the list holds; sizes changed through the
    // setters have to keep to that too.
    const int *next = entries.data();
    for (const color_region &region : {regions.shade, regions.wireframe, regions.user})
        next += init_color_map(region.start, region.size, next);
    return value;
}

int shade_region_start() {
    return regions.shade.start;
}
int shade_region_size() {
    return regions.shade.size;
}
// Existing slots keep their old entries until init_color_mgr makes them anew.
// init_nonstandard_colors works out all regions again and so overwrites what was set here.
int set_shade_region_start(int start) {
    return std::exchange(regions.shade.start, start);
}
int set_shade_region_size(int size) {
    return std::exchange(regions.shade.size, size);
}

int wireframe_region_start() {
    return regions.wireframe.start;
}
int wireframe_region_size() {
    return regions.wireframe.size;
}
int set_wireframe_region_start(int start) {
    return std::exchange(regions.wireframe.start, start);
}
int set_wireframe_region_size(int size) {
    return std::exchange(regions.wireframe.size, size);
}

int user_color_region_start() {
    return regions.user.start;
}
int user_color_region_size() {
    return regions.user.size;
}
int set_user_color_region_start(int start) {
    return std::exchange(regions.user.start, start);
}
int set_user_color_region_size(int size) {
    return std::exchange(regions.user.size, size);
}

int set_available_region_start(int start) {
    return available.start = start;
}
int set_available_region_size(int size) {
    return available.size = size;
}

int get_ramp_size() {
    return regions.ramp;
}
// Decides how many slots the shading region is cut into the next time they are made; with 0 or
// less there is just the default one.
int set_ramp_size(int size) {
    return std::exchange(regions.ramp, size);
}
int get_default_color_ramp_size() {
    return regions.default_ramp;
}
int set_default_color_ramp_size(int size) {
    return std::exchange(regions.default_ramp, size);
}

int set_conf_user_color_number(const wchar_t *text) {
    return read_option(text, 1, &configured.user_colors);
}
int set_conf_ramp_size(const wchar_t *text) {
    return read_option(text, 2, &configured.ramp);
}
int set_conf_def_ramp_size(const wchar_t *text) {
    return read_option(text, 2, &configured.default_ramp);
}
// INT_MIN sets no lower limit, so a negative number gets through and counts as not set.
int set_conf_wire_color_number(const wchar_t *text) {
    return read_option(text, INT_MIN, &configured.wire_colors);
}

// The setters that take a number don't raise it to a least value as those for texts do; a negative
// one brings the usual size back.
int set_conf_user_color_number_(int number) {
    return configured.user_colors = number;
}
int set_conf_ramp_size_(int size) {
    return configured.ramp = size;
}
int set_conf_def_ramp_size_(int size) {
    return configured.default_ramp = size;
}
int set_conf_wire_color_number_(int number) {
    return configured.wire_colors = number;
}
int set_conf_ramp_number_(int number) {
    return configured.ramps = number;
}

int get_conf_user_color_number(int *number) {
    return get_option(configured.user_colors, number);
}
int get_conf_ramp_size(int *size) {
    return get_option(configured.ramp, size);
}
int get_conf_def_ramp_size(int *size) {
    return get_option(configured.default_ramp, size);
}
int get_conf_wire_color_number(int *number) {
    return get_option(configured.wire_colors, number);
}

double set_wire_shade_color_ratio(double ratio) {
    return std::exchange(wire_shade_ratio, ratio);
}
double get_wire_shade_color_ratio() {
    return wire_shade_ratio;
}
