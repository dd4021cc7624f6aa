#include "graphics/device_path.h"
#include "graphics/draw_primitives.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <cmath>
#include <numbers>

constexpr double full_turn = 2 * std::numbers::pi;

// A circle has two equal angles or a full turn between them, which as floats is a little more or less than one.
double sweep_of(const float_arc &arc) {
    constexpr double no_turn = 1e-9, float_error = 1e-6;
    const double sweep = std::fabs(double{arc.end_angle} - arc.start_angle);
    return sweep <= no_turn || sweep >= full_turn - float_error ? full_turn : sweep;
}

void graph_arc_x_matrix4(const float_arc *arc, float_arc *out, const matrix4 matrix, double scale, int mirrored) {
    float_arc turned = *arc;
    turned.radius = static_cast<float>(arc->radius * scale);
    map_point(matrix, arc->center, turned.center);
    const double shrink = 1 / scale;
    const auto turn = [=](const float_point from, float_point to) {
        vector direction = {from[0], from[1], from[2]};
        direction_x_matrix4(matrix, direction, direction);
        for (int axis = 0; axis < 3; ++axis)
            to[axis] = static_cast<float>(direction[axis] * shrink);
    };
    turn(arc->start_direction, turned.start_direction);
    turn(arc->end_direction, turned.end_direction);
    turn(arc->normal, turned.normal);
    if (mirrored) {
        for (float &part : turned.normal)
            part = -part;
        if (std::fabs(arc->start_angle) >= 1e-9 || std::fabs(arc->end_angle) >= 1e-9) {
            turned.start_angle = static_cast<float>(full_turn - arc->end_angle);
            turned.end_angle = static_cast<float>(full_turn - arc->start_angle);
        }
    }
    if (turned.start_angle > turned.end_angle) turned.end_angle += static_cast<float>(full_turn);
    *out = turned;
}

bool stays_arc(const float_arc &arc, const matrix4 matrix) {
    constexpr double tolerance = 1 - math_parallel_cosine * math_parallel_cosine;
    vector x = {arc.start_direction[0], arc.start_direction[1], arc.start_direction[2]}, y;
    const vector normal = {arc.normal[0], arc.normal[1], arc.normal[2]};
    cross(normal, x, y);
    direction_x_matrix4(matrix, x, x);
    direction_x_matrix4(matrix, y, y);
    const double size = dot(x, x);
    return std::fabs(dot(y, y) - size) <= tolerance * size && std::fabs(dot(x, y)) <= tolerance * size &&
           !is_matrix_perspective(matrix);
}

float_arc placed_arc(const float_arc &arc, const matrix4 matrix) {
    const bool is_mirrored = vol(matrix, matrix + 4, matrix + 8) < 0;
    float_arc placed;
    graph_arc_x_matrix4(&arc, &placed, matrix, get_matrix4_scale(matrix), is_mirrored);
    const double sweep = sweep_of(arc);
    double start = 0; // of a circle
    if (sweep < full_turn) {
        const float *const first = placed.normal[2] < 0 ? placed.end_direction : placed.start_direction;
        start = std::atan2(first[1], first[0]);
        if (start < 0) start += full_turn;
    }
    placed.start_angle = static_cast<float>(start);
    placed.end_angle = static_cast<float>(start + sweep);
    return placed;
}
