// Arcs that are dashed, clipped or tilted become points here; back ends draw the others round in their own way. A full
// turn has 32 segments, and more where a chord would span over 25 pixels. Many points come from tables of sines and
// cosines for steps of 0.2 degrees.
#include "graphics/tessellation.h"

#include "base/diagnostics.h"
#include "graphics/device_path.h"
#include "graphics/draw/soft_trig.h"
#include "graphics/draw_primitives.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr double pi = std::numbers::pi;
constexpr int table_steps = 1800; // in a full turn
constexpr double longest_chord = 25, segments_of_turn = 32;
constexpr int least_segments = 6, most_segments = 500;

double sines[table_steps + 1], cosines[table_steps + 1];

// Points that a call hands out. The records of the header want plain arrays.
struct point_store {
    std::vector<std::array<double, 3>> doubles;
    std::vector<std::array<float, 3>> floats;

    vector *as_vectors() { return reinterpret_cast<vector *>(doubles.data()); }
    void resize(int count) {
        doubles.resize(count);
        floats.resize(count);
    }
    float_point *as_floats() { return reinterpret_cast<float_point *>(floats.data()); }
};

int table_index(double angle) {
    const double turns = angle / (2 * pi);
    if (!std::isfinite(turns)) crash();
    return static_cast<int>((turns - std::floor(turns)) * table_steps + 0.5);
}

// How many segments an arc has; it has no more than most_segments, however large it is. Half a turn has half of them,
// also where it is a little less as floats.
int count_segments(double sweep, double pixel_radius) {
    constexpr double float_error = 1e-4;
    const auto whole = [](double wanted) { return std::max(std::trunc(wanted + float_error), double{least_segments}); };
    double count = whole(sweep * segments_of_turn / (2 * pi));
    if (pixel_radius * sweep / count > longest_chord) count = whole(sweep * pixel_radius / longest_chord);
    return count < most_segments ? static_cast<int>(count) : most_segments;
}

struct plain_arc {
    const double *center;
    double radius, start, end;
};

void tesselate_generic_arc(const plain_arc &arc, vector **points, int *count) {
    static point_store store;
    const double sweep = arc.end - arc.start, pixel_radius = arc.radius * pixels_per_unit(get_view_matrix4());
    const int segments = std::isfinite(sweep) ? count_segments(sweep, pixel_radius) : 0;
    store.doubles.resize(segments + 1);
    for (int i = 0; i <= segments; ++i) {
        const double angle = arc.start + (segments ? i * sweep / segments : 0);
        store.doubles[i] = {arc.center[0] + arc.radius * std::cos(angle), arc.center[1] + arc.radius * std::sin(angle),
                            arc.center[2]};
    }
    *points = store.as_vectors();
    *count = segments + 1;
}

// A circle in space. Its points go to a place of the store, where a matrix puts them.
class tilted_circle {
public:
    tilted_circle(const float *center, double radius, const vector towards_start, const float *normal)
        : center(center), radius(radius) {
        vector z_axis = {normal[0], normal[1], normal[2]};
        normalize_vector(towards_start, x_axis);
        normalize_vector(z_axis, z_axis);
        cross(z_axis, x_axis, y_axis);
    }
    void put_point(double cosine, double sine, const matrix4 matrix, point_store &store, int place) const {
        double *const point = store.doubles[place].data();
        for (int axis = 0; axis < 3; ++axis)
            point[axis] = center[axis] + radius * (cosine * x_axis[axis] + sine * y_axis[axis]);
        if (matrix) map_point(matrix, point, point);
        std::copy_n(point, 3, store.floats[place].data());
    }

private:
    const float *center;
    double radius;
    vector x_axis, y_axis;
};

} // namespace

double pixels_per_unit(const matrix4 view) {
    return get_matrix4_scale(view) * std::max(get_window_zoom_scale(), 1.0);
}

void kov_init_trig_tables() {
    for (int i = 0; i <= table_steps; ++i) {
        sines[i] = std::sin(2 * pi * i / table_steps);
        cosines[i] = std::cos(2 * pi * i / table_steps);
    }
}

double soft_sin(double angle) {
    return sines[table_index(angle)];
}
double soft_cos(double angle) {
    return cosines[table_index(angle)];
}

void tesselate_arc(const circle *arc, vector **points, int *count) {
    const int type = base_type(arc);
    const bool is_circle = type == ent_circle || type == ent_disp_circle;
    const qel_arc *const part = is_circle ? nullptr : static_cast<const qel_arc *>(arc);
    tesselate_generic_arc({arc->center, arc->radius, part ? part->start_angle : 0, part ? part->end_angle : 2 * pi},
                          points, count);
}

void tesselate_f_arc(const float_arc *arc, vector **points, int *count) {
    const vector center = {arc->center[0], arc->center[1], arc->center[2]};
    const bool is_circle = std::fabs(arc->end_angle - arc->start_angle) < 1e-9;
    tesselate_generic_arc({center, arc->radius, is_circle ? 0 : arc->start_angle, is_circle ? 2 * pi : arc->end_angle},
                          points, count);
}

int tessellate_placed_arc(const float_arc *arc, double scale, const matrix4 matrix, float_point **float_points,
                          vector **points) {
    static point_store store;
    const vector towards_start = {arc->start_direction[0], arc->start_direction[1], arc->start_direction[2]};
    const tilted_circle circle(arc->center, arc->radius, towards_start, arc->normal);
    const double sweep = sweep_of(*arc);
    const int segments = std::isfinite(sweep) ? count_segments(sweep, arc->radius * scale) : 0;
    store.resize(segments + 1);
    for (int i = 0; i <= segments; ++i) {
        const double angle = segments ? i * sweep / segments : 0;
        circle.put_point(std::cos(angle), std::sin(angle), matrix, store, i);
    }
    if (float_points) *float_points = store.as_floats();
    if (points) *points = store.as_vectors();
    return segments + 1;
}

int tessellate_arc3(const float_arc_z *arc, double scale, const matrix4 matrix, float_point **float_points,
                    vector **points) {
    static point_store store;
    vector towards_start;
    for (int axis = 0; axis < 3; ++axis)
        towards_start[axis] = double{arc->end1[axis]} - arc->center[axis];
    const tilted_circle circle(arc->center, arc->radius, towards_start, arc->z_axis);

    // The angles count from end1, whichever of them is the larger one.
    const double start = std::min(arc->start_angle, arc->end_angle);
    const double sweep = std::min(std::fabs(double{arc->end_angle} - arc->start_angle), 2 * pi);
    const int segments = std::isfinite(start + sweep) ? std::min(count_segments(sweep, arc->radius * scale), 498) : 0;
    store.resize(segments + 1);
    for (int i = 0; i <= segments; ++i) {
        const double angle = start + (segments ? i * sweep / segments : 0);
        if (i == 0 || i == segments) // exactly where the arc ends
            circle.put_point(std::cos(angle), std::sin(angle), matrix, store, i);
        else
            circle.put_point(soft_cos(angle), soft_sin(angle), matrix, store, i);
    }
    if (float_points) *float_points = store.as_floats();
    if (points) *points = store.as_vectors();
    return segments + 1;
}

int tesselate_circle(const float *center, double radius, double scale, float_point *points) {
    const double length = 2 * pi * radius * scale;
    const double wanted = length / segments_of_turn <= longest_chord ? segments_of_turn : length / longest_chord;
    const int count =
        wanted < most_circle_points ? std::max(static_cast<int>(wanted), least_segments) : most_circle_points;
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * pi * i / count;
        points[i][0] = static_cast<float>(center[0] + radius * soft_cos(angle));
        points[i][1] = static_cast<float>(center[1] + radius * soft_sin(angle));
        points[i][2] = 0;
    }
    return count;
}

void tessellate_ellipse(double a, double b, double scale, const matrix4 matrix, vector **points,
                        float_point **float_points, int *count) {
    static point_store store;
    const double size = std::min(std::max(a, b) * scale, 1e9);
    const int samples = std::clamp(static_cast<int>(std::lround(size / longest_chord)), 8, 49); // in a quarter
    const int last = 4 * (samples - 1);
    store.resize(last + 1);
    for (int i = 0; i <= last; ++i) {
        const double angle = i * 2 * pi / last;
        double *const point = store.doubles[i].data();
        const vector flat = {a * std::cos(angle), b * std::sin(angle), 0};
        copy_vector(flat, point);
        if (matrix) map_point(matrix, point, point);
        std::copy_n(point, 3, store.floats[i].data());
    }
    store.doubles[last] = store.doubles[0];
    store.floats[last] = store.floats[0];
    if (points) *points = store.as_vectors();
    if (float_points) *float_points = store.as_floats();
    *count = last + 1;
}
