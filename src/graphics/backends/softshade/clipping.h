// Polygons cut to the picture, and to a plane.
#pragma once
#include "graphics/backends/shading.h"

#include <span>

// Room for a triangle with a further corner for each plane that cuts it.
struct shaded_polygon {
    softshade_vertex corners[12];
    int count = 0;

    void add(const softshade_vertex &corner) { corners[count++] = corner; }
    std::span<softshade_vertex> all() { return {corners, static_cast<std::size_t>(count)}; }
};

// Keeps what lies where the function isn't negative. It is linear, and bends_depth tells that z is not: in perspective.
template <class F> void cut_polygon(shaded_polygon *polygon, F side_of, bool bends_depth);

void clip_to_raster(shaded_polygon *polygon, bool is_perspective);
void clip_to_section(shaded_polygon *polygon);

template <class F> void cut_polygon(shaded_polygon *polygon, F side_of, bool bends_depth) {
    constexpr int no_edge = -1;
    const shaded_polygon whole = *polygon;
    polygon->count = 0;
    for (int i = 0; i < whole.count; ++i) {
        const softshade_vertex &from = whole.corners[i], &to = whole.corners[(i + 1) % whole.count];
        const double a = side_of(from), b = side_of(to);
        if (a >= 0) polygon->add(from);
        if ((a >= 0) == (b >= 0)) continue;
        const double part = a / (a - b);
        const auto between = [](float start, float end, double share) {
            return static_cast<float>(start + share * (double(end) - start));
        };
        softshade_vertex cut = from;
        cut.x = between(from.x, to.x, part);
        cut.y = between(from.y, to.y, part);
        cut.shade = between(from.shade, to.shade, part);
        const double weights = part * from.z + (1 - part) * to.z;
        const double depth_part = !bends_depth ? part : weights == 0 ? 0 : part * from.z / weights;
        cut.z = between(from.z, to.z, depth_part);
        if (a >= 0) cut.edge = no_edge; // the polygon leaves here, and goes on along the cut
        polygon->add(cut);
    }
}
