#include "geometry/curves/arcs.h"

namespace {

constexpr double whole_turn = 2 * std::numbers::pi;
constexpr vector model_z = {0, 0, 1};

// The direction from one point to another in the plane, from 0 to a whole turn.
double direction_angle(const vector from, const vector to) {
    return range_0_360(std::atan2(to[1] - from[1], to[0] - from[0]));
}

} // namespace

void init_qel_arc(qel_arc *arc, const vector end1, const vector end2, const vector center, double radius) {
    arc->next = arc->prev = nullptr;
    arc->id = -1;
    arc->flip = 1;
    copy_vector(center, arc->center);
    arc->radius = radius;
    copy_vector(end1, arc->end1);
    copy_vector(end2, arc->end2);
    arc->start_angle = direction_angle(arc->center, arc->end1);
    arc->end_angle = direction_angle(arc->center, arc->end2);
    if (arc->start_angle > arc->end_angle) arc->end_angle += whole_turn;
}

void arc_to_arc_z(const qel_arc *arc, arc_z *out) {
    const double sweep = arc->end_angle - arc->start_angle;
    static_cast<qel_arc &>(*out) = *arc;
    out->type = ent_arc_z;
    out->start_angle = 0;
    out->end_angle = sweep;
    copy_vector(model_z, out->z_axis);
}

void circle_to_arc_z(const circle *from, arc_z *out) {
    static_cast<circle &>(*out) = *from;
    out->type = ent_arc_z;
    put_3d_vector(from->center[0] + from->radius, from->center[1], from->center[2], out->end1);
    copy_vector(out->end1, out->end2);
    out->start_angle = 0;
    out->end_angle = whole_turn;
    copy_vector(model_z, out->z_axis);
}
