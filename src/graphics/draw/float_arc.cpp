#include "graphics/device_path.h"
#include "graphics/draw_primitives.h"
#include "math/matrix4.h"

#include <cmath>
#include <numbers>

void graph_arc_x_matrix4(const float_arc *arc, float_arc *out, const matrix4 matrix, double scale, int mirrored) {
    constexpr double full_turn = 2 * std::numbers::pi;
    float_arc turned = *arc;
    turned.radius = static_cast<float>(arc->radius * scale);
    map_point(matrix, arc->center, turned.center);
    const auto turn = [=](const float_point from, float_point to) {
        vector direction = {from[0], from[1], from[2]};
        direction_x_matrix4(matrix, direction, direction);
        for (int axis = 0; axis < 3; ++axis)
            to[axis] = static_cast<float>(direction[axis] / scale);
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
