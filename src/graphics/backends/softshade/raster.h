// The picture in memory into which solids are shaded, with the depth of each pixel. One window shades at a time.
#pragma once
#include "graphics/backends/shading.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// How what is shaded now goes into the picture.
struct shade_target {
    window_bitmap *bitmap = nullptr;
    std::vector<int> depths; // by pixel; the larger is nearer, 0 is nothing yet

    // The range of z that has depths.
    double w_near = 0, w_far = 0, depth_scale = 0;

    struct section_plane {
        vector point, normal; // what lies behind it is cut away
    };
    std::optional<section_plane> section;

    // Transparent faces leave out pixels: those whose bits in a pattern of 16 x 16 are 0.
    const std::uint16_t *pattern = nullptr; // its first four rows, which repeat; null for opaque faces

    void set_depth_range(double near_z, double far_z);
    int depth_of(double z) const;
    int &depth(int x, int y) { return depths[static_cast<std::size_t>(y) * bitmap->column_count + x]; }
};
shade_target &shading_target();

void softshade_alloc_raster(graph_window *window); // sized for the window and empty, with no depths
void softshade_clear_raster(graph_window *window); // nothing without a picture
void clear_z_buffer();

void draw_polygon(std::span<softshade_vertex> corners, bool faces_front, bool is_perspective);

// A line over what is as near; the same pixels from either end, as two faces have their common edge.
struct raster_end {
    int x, y, depth;
};
void draw_raster_line(raster_end from, raster_end to, int color, bool is_perspective);
