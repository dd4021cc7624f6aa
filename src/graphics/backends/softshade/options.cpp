#include "graphics/backends/softshade/options.h"

#include "graphics/back_end.h"
#include "graphics/backends/shading.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

namespace {

struct {
    bool leaves_out_small = true;
    float radius = 0.5F, scale = 1;
    int thermometer = 0;
    int shows_edges = 0;
    int keeps_triangles = 0;
    int makes_long_strips = 0;
} options;

constexpr int xgl = 3, pex = 6; // devices that are quicker than the question

} // namespace

int set_rejection_enabled(int on) {
    return std::exchange(options.leaves_out_small, on != 0);
}
int get_rejection_enabled() {
    const int type = get_graphics_type();
    return type != xgl && type != pex && options.leaves_out_small;
}

int set_rejection_radius(double radius) {
    options.radius = static_cast<float>(radius);
    return 0;
}
double get_rejection_radius() {
    return options.radius;
}
double set_rejection_scale(double scale) {
    if (scale >= 1) options.scale = static_cast<float>(scale);
    return options.scale;
}
double get_rejection_scale() {
    return options.scale;
}
int set_rejection_thermo(int on) {
    options.thermometer = on;
    return 0;
}
int get_rejection_thermo() {
    return options.thermometer;
}
int set_config_rejection_radius(const wchar_t *value) {
    double radius;
    return get_num(value, &radius) ? set_rejection_radius(radius) : 0;
}

int get_show_shaded_edges() {
    return options.shows_edges;
}
int set_show_shaded_edges(int on) {
    return options.shows_edges = on;
}

int is_triangles_saved() {
    return !get_software_shading() || options.keeps_triangles;
}
int set_save_trng_flag(int on) {
    const int before = std::exchange(options.keeps_triangles, on);
    if (before && !on && get_software_shading()) bound::free_all_triangles();
    return before;
}

int get_make_long_strips() {
    return options.makes_long_strips;
}
int set_make_long_strips(int on) {
    return options.makes_long_strips = on;
}
int get_make_dg_strips() {
    return 1;
}
int set_make_dg_strips(int on) {
    return on;
}
int get_scan_graphics_allow() {
    return 1;
}

int get_bitmap_offset() {
    return 0; // the picture begins with the window's first row
}

int shading_is_visible(window_ref *window, const outline box, const matrix4 to_device, double scale, double radius) {
    constexpr float nothing = 1e-5F;
    if (!get_rejection_enabled()) return 1;
    float sides[3];
    vector center, seen;
    for (int axis = 0; axis < 3; ++axis) {
        const float side = static_cast<float>(box[axis + 3] - box[axis]);
        sides[axis] = std::fabs(side) < nothing ? 0 : side;
        center[axis] = (box[axis] + box[axis + 3]) / 2;
    }
    const double reach = std::hypot(sides[0], sides[1], sides[2]) * scale;
    std::sort(std::begin(sides), std::end(sides), std::greater<>());
    if (sides[0] * scale < radius || sides[1] * scale < radius) return 0;
    point_x_matrix4(to_device, center, seen);
    const double *const pixels = get_pixel_outline(window);
    for (int axis = 0; axis < 2; ++axis) {
        const auto [least, most] = std::minmax(pixels[axis], pixels[axis + 3]);
        if (seen[axis] + reach < least || seen[axis] - reach > most) return 0;
    }
    return 1;
}
