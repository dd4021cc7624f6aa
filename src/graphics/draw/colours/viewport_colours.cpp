#include "graphics/draw/colours/viewport_colours.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_arrays.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>

namespace {

viewport *current_viewport() {
    return get_window_current_viewport(get_current_window_ptr());
}

void release_colors(viewport *shown, color_info *info) {
    if (!shown) shown = current_viewport();
    color **const colors = get_vp_color_arr(shown, info);
    if (!colors) return;
    color_mgr_unregister_list(*colors, xar_count_func(colors), info);
    xar_free(colors);
}

} // namespace

color **get_vp_color_arr(viewport *shown, const color_info *info) {
    if (!shown || !info) return nullptr;
    switch (info->kind) {
    case shading_colors:
        return &shown->shade_colors;
    case wireframe_colors:
        return &shown->wireframe_colors;
    default:
        return nullptr;
    }
}

int get_viewport_color_count(viewport *shown, const color_info *info) {
    color **const colors = get_vp_color_arr(shown, info);
    return colors ? xar_count_func(colors) : 0;
}

int set_viewport_colors(color *colors, color_info *info) {
    return set_viewport_colors_(current_viewport(), colors, info);
}

int set_viewport_colors_(viewport *shown, color *colors, color_info *info) {
    color **const stored = get_vp_color_arr(shown, info);
    if (!stored) return 0;
    color_mgr_unregister_list(*stored, xar_count_func(stored), info);
    if (!colors) {
        // They stay, but their slots are free for others, and must not be released twice.
        for (color &released : xar_elements(*stored))
            released.color_id = -1;
        return 0;
    }
    color_mgr_register_list(colors, xar_count_func(&colors), info);
    color *copy = nullptr;
    xar_copy(&colors, sizeof(color), 5, &copy);
    xar_free(stored);
    *stored = copy;
    return 1;
}

int get_viewport_colors(color **colors, const color_info *info) {
    return get_viewport_colors_(current_viewport(), colors, info);
}

int get_viewport_colors_(viewport *shown, color **colors, const color_info *info) {
    color **const stored = get_vp_color_arr(shown, info);
    if (!stored || !*stored) return -1;
    const int count = xar_count_func(stored);
    if (colors) {
        xar_alloc_or_resize(colors, count, 5);
        std::copy_n(*stored, count, *colors);
    }
    return count;
}

int find_rgb_color_id(const color *wanted, const color_info *info, double *distance) {
    return find_rgb_color_id_(current_viewport(), wanted, info, distance);
}

int find_rgb_color_id_(viewport *shown, const color *wanted, const color_info *info, double *distance) {
    color **const colors = get_vp_color_arr(shown, info);
    int index = -1;
    const double nearest =
        wanted && colors ? min_color_dist(*colors, xar_count_func(colors), wanted, &index) : no_color_distance;
    if (distance) *distance = nearest;
    return index < 0 ? -1 : (*colors)[index].color_id;
}

void release_viewport_colors_(viewport *shown) {
    if (!shown) return;
    release_wireframe_colors(shown);
    release_shade_colors(shown);
}
void release_wireframe_colors(viewport *shown) {
    release_colors(shown, get_wireframe_color_info());
}
void release_shade_colors(viewport *shown) {
    release_colors(shown, get_shading_color_info());
}
