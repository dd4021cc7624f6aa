// A graphics window whose device writes down the lines and polygons that it gets. Model, view and pixels are one.
#pragma once
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/toolkit/windows/deletion.h"
#include "graphics/view_calls.h"

#include <array>
#include <vector>

// Tests draw into it through the function table and then read polylines and polygons. Single lines
// end up among the polylines, as lists of two points.
struct recording_window : graph_window {
    using point = std::array<float, 3>;
    struct filled_polygon {
        std::vector<point> points;
        int fill_color, edge_color;
    };
    std::vector<std::vector<point>> polylines;
    std::vector<filled_polygon> polygons;

    recording_window() : graph_window{} {
        // Steps of 5 reach elements 0, 5, 10 and 15, the diagonal, which makes each matrix the
        // identity because the base was zeroed first.
        for (double *matrix : {pan_zoom, inverse_pan_zoom, previous_pan_zoom, pixel, inverse_pixel, pan_zoom_pixel,
                               inverse_pan_zoom_pixel, combined})
            for (int i = 0; i < 16; i += 5)
                matrix[i] = 1;
        // Wide enough that ordinary test coordinates stay inside the outline.
        for (int axis = 0; axis < 3; ++axis) {
            pixel_outline[axis] = -1e6;
            pixel_outline[axis + 3] = 1e6;
        }
        combined_scale = pan_zoom_pixel_scale = 1;
        class_flags = window_class::plain;
        matrices.top = -1;
        output = output_bits::draws;
        graphics_type = &x11;
        hardware_status = &clips_by_itself;
        busy = &busy_word;
        // Has to come before the assignments below, which replace some of the dummies with
        // recording functions.
        fill_graph_fns_w_dummy(&functions);
        functions.put_multi_polyline = [](graph_window *w, const float_point *points, const int *counts, int n) {
            // The points of all lines follow one another, so the pointer moves on by each count:
            // with counts 3 and 2, the second line starts at point 3.
            for (int i = 0; i < n; points += counts[i++])
                of(w)->polylines.push_back(copy(points, counts[i]));
            return 0;
        };
        functions.put_polyline = [](graph_window *w, const float_point *points, int count) {
            return w->functions.put_multi_polyline(w, points, &count, 1);
        };
        functions.putlin = [](graph_window *w, const float *a, const float *b) {
            const float_point points[] = {{a[0], a[1], a[2]}, {b[0], b[1], b[2]}};
            return w->functions.put_polyline(w, points, 2);
        };
        functions.draw_filled_poly = [](graph_window *w, const float_point *points, int count, int fill, int edge) {
            of(w)->polygons.push_back({copy(points, count), fill, edge});
            return 0;
        };
        kind = 9; // one without a title that changes
        reset_window_stack_matrices(this);
        add_viewport(this);
        add_kov_window(this, kind);
    }
    // Takes the window out of the registration made at the end of the constructor before its
    // memory goes.
    ~recording_window() {
        delete_window_from_kov_window(this);
        release_class_data(this);
    }
    // The base points to members of this object, such as x11 and busy_word, and a copy would still
    // point to those of the first.
    recording_window(const recording_window &) = delete;

private:
    int x11 = 8, clips_by_itself = 1, busy_word = 0;

    // Valid because only this constructor installs the functions that call it.
    static recording_window *of(graph_window *window) { return static_cast<recording_window *>(window); }
    // The points are copied, as the caller's array need not outlast the call.
    static std::vector<point> copy(const float_point *points, int count) {
        std::vector<point> copies;
        for (int i = 0; i < count; ++i)
            copies.push_back({points[i][0], points[i][1], points[i][2]});
        return copies;
    }
};
