/*
 * Builds circular arcs, converts flat arcs and circles into records with an axis in space, and
 * answers questions about their angles and parameters. Angles are in radians, and an end angle may
 * exceed a whole turn so that it doesn't fall below the start. Conversions copy the base record
 * that the types share, then overwrite type, angles and axis. Questions about a single angle first
 * move it by whole turns towards the middle of the range, then compare it or scale it to a
 * parameter, where 0 to 1 spans the range.
 */
#include "geometry/curves/arcs.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"
#include "math/affine_frames.h"
#include "math/outlines.h"
#include "math/transforms.h"

#include <algorithm>

namespace {

constexpr double whole_turn = 2 * std::numbers::pi;
// An arc that lacks less than 1e-4 radians of a whole turn counts as full.
constexpr double nearly_whole_turn = whole_turn - 1e-4;
// The axis of the flat arcs and circles, which lie in the plane.
constexpr vector model_z = {0, 0, 1};

// The direction from one point to another in the plane, from 0 to a whole turn; 0 where they are the same.
double direction_angle(const vector from, const vector to) {
    return range_0_360(std::atan2(to[1] - from[1], to[0] - from[0]));
}

// Uses the centre and the radius alone, so the range of an arc plays no part. The height comes out
// as 0, whatever that of the centre is.
void point_at_angle(const circle *e, double angle, vector out) {
    put_3d_vector(e->center[0] + e->radius * std::cos(angle), e->center[1] + e->radius * std::sin(angle), 0, out);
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
    // Keeps the run counter-clockwise: ends at 270 and 90 degrees become 270 to 450. Ends in the
    // same direction give a sweep of 0, not a whole turn.
    if (arc->start_angle > arc->end_angle) arc->end_angle += whole_turn;
}

int fill_arc(const vector p1, const vector p2, const vector p3, qel_arc *arc) {
    const double angle1 = direction_angle(arc->center, p1), angle2 = direction_angle(arc->center, p2),
                 angle3 = direction_angle(arc->center, p3);
    // One of the two arcs between p1 and p3 runs from low to high, the other from high through 0
    // to low. With p1, p2 and p3 at 30, 350 and 300 degrees, p2 isn't between 30 and 300, so the
    // arc runs from 300 to 390 and begins at p3.
    const auto [low, high] = std::minmax(angle1, angle3);
    const bool passes_p2 = low <= angle2 && angle2 <= high;
    arc->start_angle = passes_p2 ? low : high;
    arc->end_angle = passes_p2 ? high : low + whole_turn;

    // An exact comparison will do, since the start is an unchanged copy of angle1 or angle3, or of
    // that value where both are equal.
    const bool from_p1 = arc->start_angle == angle1;
    point_2to3(from_p1 ? p1 : p3, arc->end1);
    point_2to3(from_p1 ? p3 : p1, arc->end2);
    arc->flip = 1;
    return 0;
}

void init_arcz(arc_z *arc, const vector center, const vector z_axis, const vector end1, const vector end2,
               double radius, double sweep, const matrix transform) {
    init_entity(arc, ent_arc_z);
    copy_vector(center, arc->center);
    copy_vector(z_axis, arc->z_axis);
    copy_vector(end1, arc->end1);
    copy_vector(end2, arc->end2);
    arc->radius = radius;
    // The angles of an ARC Z are counted from end1, so the sweep serves as its end angle.
    arc->end_angle = sweep;
    // Comes last, so that centre, axis, ends and radius are in place when they are moved together.
    // Null leaves them as given.
    if (transform) transform_3d_entity(transform, arc);
}

void arc_to_arc_z(const qel_arc *arc, arc_z *out) {
    // An arc from 30 to 120 degrees becomes one from 0 to 90 that begins at the same end1, so a
    // parameter still names the same point.
    const double sweep = arc->end_angle - arc->start_angle;
    static_cast<qel_arc &>(*out) = *arc;
    // The copy of the base part brings the type of the flat arc with it, so the type has to be set
    // afterwards.
    out->type = ent_arc_z;
    out->start_angle = 0;
    out->end_angle = sweep;
    copy_vector(model_z, out->z_axis);
}

void circle_to_arc_z(const circle *from, arc_z *out) {
    static_cast<circle &>(*out) = *from;
    out->type = ent_arc_z;
    // The circle is opened at angle 0, where its own parameter begins, and both ends lie there.
    put_3d_vector(from->center[0] + from->radius, from->center[1], from->center[2], out->end1);
    copy_vector(out->end1, out->end2);
    out->start_angle = 0;
    out->end_angle = whole_turn;
    copy_vector(model_z, out->z_axis);
}

void conv_2d_ent_to_3d(entity *e, entity **out) {
    *out = e;
    const int type = base_type(e);
    if (type == ent_arc || type == ent_circle) {
        arc_z *in_space = make_entity<arc_z>(ent_arc_z);
        if (type == ent_arc)
            arc_to_arc_z(entity_as<qel_arc>(e), in_space);
        else
            circle_to_arc_z(entity_as<circle>(e), in_space);
        *out = in_space;
    } else if (type == ent_compcrv) {
        // Members that the curve doesn't own are skipped and keep their form. The curve itself is
        // changed in place and handed back as it is.
        for (compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members)) {
            if (!member.owned) continue;
            entity *old = member.curve;
            // The call overwrites member.curve, so the old pointer is saved first. It is released
            // only if another entity took its place; a nested composite curve comes back as the
            // same one.
            conv_2d_ent_to_3d(old, &member.curve);
            if (member.curve != old) release_sec_entity(old);
        }
    }
}

int replace_one_360_arc(entity **e) {
    constexpr char name[] = "replace_one_360_arc";
    if (!*e || (*e)->type != ent_arc) return 0;
    qel_arc *arc = entity_as<qel_arc>(*e);
    // Written as a negation so that angles that are no numbers are refused as well.
    if (!(arc->end_angle - arc->start_angle >= math_zero_length)) {
        dbg_err_crash(name, "t1 - t0 is zero or negative for arc");
        return 0;
    }
    // Moves the end by whole turns next to the start. From 1 to 1 + 2 pi it lands on 1, so the
    // difference vanishes; a sweep near zero, which would look the same, was refused above.
    double end = arc->end_angle;
    adjust_angle(arc->start_angle, &end);
    if (std::fabs(end - arc->start_angle) > math_zero_length) return 0;

    // Neither check has a return of its own. The ends may miss the circle by a share of the
    // radius, not by a fixed length.
    if (!(arc->radius > math_zero_length))
        dbg_err_syserr(name, "arc has zero radius");
    else
        for (const double *point : {arc->end1, arc->end2})
            if (std::fabs(dist2d(point, arc->center) - arc->radius) > math_zero_length * arc->radius)
                dbg_err_syserr(name, "replacing inconsistent arc with circle");

    circle *whole = make_entity<circle>(ent_circle);
    whole->gen_info = arc->gen_info;
    whole->flip = arc->flip;
    whole->radius = arc->radius;
    copy_vector(arc->center, whole->center);
    // The circle takes the arc's place while the arc still exists; the release has to follow.
    replace_ent(arc, whole);
    release_sec_entity(arc);
    *e = whole;
    return 1;
}

void flip_arc(qel_arc *arc) {
    vector to_end1, to_end2;
    vsub3(arc->end1, arc->center, to_end1);
    vsub3(arc->end2, arc->center, to_end2);
    matrix turn;
    // Asks for the motion that keeps the centre, and takes the direction of end1 to that of end2
    // and the other way round. When the call reports a failure, the arc stays as it is.
    if (!transformation_matrix(arc->center, arc->center, to_end1, to_end2, to_end2, to_end1, turn, turn + 9))
        trf_x_one_entity(turn, arc);
}

void flip_arc_z(arc_z *arc) {
    if (arc->flip != -1) return;
    // Seen from the opposite axis and the other end, the same points come in reverse order, which
    // is what the flip did. The angles can stay, since they are counted from the new end1.
    scvec(-1, arc->z_axis, arc->z_axis);
    std::swap(arc->end1, arc->end2);
    arc->flip = 1;
}

int is_circular_entity(const entity *e) {
    const int type = base_type(e);
    return type == ent_arc || type == ent_circle || type == ent_arc_z || type == ent_trf_arc;
}

int is_full_arc(const entity *e) {
    return entity_arc(e) && get_arc_angle(e) > nearly_whole_turn;
}

int is_full_arc_z(const entity *e) {
    return entity_arcz(e) && get_arc_angle(e) > nearly_whole_turn;
}

int get_circular_ent_ang_range(const entity *e, double *span) {
    // span is left unwritten for other entities.
    if (!is_circular_entity(e)) return 0;
    *span = entity_circle(e) ? whole_turn : std::fabs(get_arc_angle(e));
    return 1;
}

int get_3d_arc_param_data(const entity *e, vector center, double *radius, vector axis) {
    if (!is_circular_entity(e)) return 0;
    if (center) get_entity_cntr(e, center);
    if (radius) *radius = get_entity_rad(e);
    if (!axis) return 1;

    // The flip of a flat arc or circle is ignored here, and its axis is (0, 0, 1) either way. For
    // the other forms a flip of -1 reverses the axis.
    const int type = base_type(e);
    const bool planar = type == ent_arc || type == ent_circle;
    copy_vector(planar                ? model_z
                : type == ent_trf_arc ? entity_as<trf_arc>(e)->axes[2]
                                      : entity_as<arc_z>(e)->z_axis,
                axis);
    if (!planar && e->flip) scvec(e->flip, axis, axis);
    return 1;
}

int get_arc_param_data(const entity *e, vector center, double *radius, vector axis) {
    const int type = base_type(e);
    // A flat arc or circle goes through a temporary ARC Z, which carries its flip along. So with a
    // flip of -1 the axis is (0, 0, -1) here, but (0, 0, 1) from get_3d_arc_param_data.
    arc_z in_space;
    if (type == ent_arc)
        arc_to_arc_z(entity_as<qel_arc>(e), &in_space);
    else if (type == ent_circle)
        circle_to_arc_z(entity_as<circle>(e), &in_space);
    else
        return get_3d_arc_param_data(e, center, radius, axis);
    return get_3d_arc_param_data(&in_space, center, radius, axis);
}

int get_entity_radius(const entity *e, double *radius) {
    return get_3d_arc_param_data(e, nullptr, radius, nullptr) ? ent_ok : ent_no_such_point;
}

int angle_in_arc(double angle, const qel_arc *arc) {
    // For an arc from 300 to 400 degrees, the angle 10 is moved next to the middle, 350. It
    // becomes 370 and lies inside.
    const double near = angle_near_middle(angle, arc->start_angle, arc->end_angle);
    return arc->start_angle < near && near < arc->end_angle;
}

int is_periodic_entity(const entity *e, double *period) {
    double range, found = 0;
    const int type = base_type(e);
    if (get_circular_ent_ang_range(e, &range) || type == ent_ellipse) {
        if (type == ent_ellipse) range = std::fabs(get_arc_angle(e));
        // The parameter goes from 0 to 1 over the range, so a quarter of a circle has the period
        // 4. A range near zero can't be divided by, and gives 2 pi.
        found = range < math_zero_length ? whole_turn : whole_turn / range;
    } else if ((type == ent_spline || type == ent_b_spline) && e->kind == spline_periodic) {
        found = 1;
    }
    if (period) *period = found;
    return found != 0;
}

// A curve that begins again where it ends, and isn't an arc.
static bool is_closed_curve(const entity *e) {
    const int type = base_type(e);
    if (type == ent_compcrv) return entity_as<compcrv>(e)->closed;
    return (type == ent_spline || type == ent_b_spline) && e->kind == spline_periodic;
}

// The parameter is counted from the end, so that of two equally good values the one beyond the start is taken.
double adjust_sect_ent_param(const entity *e, double *t) {
    const bool whole = entity_circle(e);
    // Drops the whole turns: 2.25 becomes 0.25, and -0.25 becomes 0.75. Exactly 1 counts as inside
    // and stays.
    if (is_closed_curve(e) && std::isfinite(*t) && (*t < 0 || *t > 1)) return *t -= std::floor(*t);
    if (!is_circular_entity(e) && !entity_ellipse(e)) return 0;
    const double from_end = 1 - turned_param(e, *t);
    if (from_end >= 0 && from_end <= 1) return 0;

    const double start = whole ? 0 : get_arc_start_angle(e), end = whole ? whole_turn : get_arc_end_angle(e);
    if (!(std::fabs(end - start) > math_zero_length)) return 0;
    // Takes an arc from 0 to 90 degrees whose parameters turned_param leaves alone. A parameter of
    // 4.5 gives from_end -3.5 and the angle -315, which moves to 45, so the result is 0.5.
    const double angle = angle_near_middle(start + from_end * (end - start), start, end);
    return *t = turned_param(e, 1 - (angle - start) / (end - start));
}

int get_arc_frame(const entity *e, arc_frame *frame) {
    if (!is_circular_entity(e)) return 0;
    const int type = base_type(e);
    *frame = {{}, {1, 0, 0}, {0, 1, 0}, get_entity_rad(e), 0, whole_turn};
    get_entity_cntr(e, frame->center);
    if (type != ent_circle) {
        frame->start = get_arc_start_angle(e);
        frame->end = get_arc_end_angle(e);
    }
    if (type == ent_arc_z) {
        // The angles of an ARC Z are counted from end1, so x points there. y is the axis cross x,
        // and has unit length when the axis has it and is at right angles to x.
        vsub3(entity_as<arc_z>(e)->end1, frame->center, frame->x);
        normalize_vector(frame->x, frame->x);
        cross(entity_as<arc_z>(e)->z_axis, frame->x, frame->y);
    } else if (type == ent_trf_arc) {
        copy_vector(entity_as<trf_arc>(e)->axes[0], frame->x);
        copy_vector(entity_as<trf_arc>(e)->axes[1], frame->y);
    } else {
        frame->center[2] = 0; // where its points lie
    }
    return 1;
}

double arc_angle_to_param(const entity *e, const arc_frame *frame, double angle) {
    const double sweep = frame->end - frame->start;
    if (std::fabs(sweep) < math_zero_length) return 0;
    // In a frame from 0 to 90 degrees, 45 gives 0.5 before turned_param. 300 is moved to -60 and
    // gives about -0.67, outside the range.
    return turned_param(e, (angle_near_middle(angle, frame->start, frame->end) - frame->start) / sweep);
}

void arc_outline(const qel_arc *arc, outline box) {
    update_box(box, arc->end1, 1);
    update_box(box, arc->end2, 0);
    for (int quarter = 0; quarter < 4; ++quarter) {
        const double angle = quarter * std::numbers::pi / 2;
        // A circle reaches farthest at the quarter turns, so those inside the arc widen the box.
        // One that falls on an end is left out here, but the ends are in the box already.
        if (!angle_in_arc(angle, arc)) continue;
        vector extreme;
        point_at_angle(arc, angle, extreme);
        update_box(box, extreme, 0);
    }
    // point_at_angle gives points of height 0, so the heights are set from the centre at the end.
    box[2] = box[5] = arc->center[2];
}

int circle_outside_box(const vector center, double radius, const outline box) {
    // Compares the square around the circle with the box. 1 is certain, but 0 doesn't prove that
    // they meet: radius 1 around (1.9, 1.9) gives 0 for a box from 0 to 1, though the circle
    // misses its corner.
    for (int i = 0; i < 2; ++i)
        if (center[i] + radius < box[i] || center[i] - radius > box[i + 3]) return 1;
    return 0;
}

// The other arc covers the stretch from first to first + its sweep, and the same one turn earlier.
int cut_arc_from_arc(const qel_arc *arc, const qel_arc *other, double tolerance, qel_arc *piece1, qel_arc *piece2) {
    const double start = arc->start_angle, end = arc->end_angle;
    const double covered = other->end_angle - other->start_angle;
    const double first = start + range_0_360(other->start_angle - start);
    // Turns the tolerance, a length along the circle, into an angle: 0.01 at radius 2 is 0.005
    // radians.
    const double least = other->radius > math_zero_length ? tolerance / other->radius : 0;
    // The gaps before and after the covered stretch. Cutting 60 to 90 degrees from 0 to 180 leaves
    // 0 to 60 and 90 to 180. Cutting 300 to 400 leaves 40 to 180, since one turn earlier it covers
    // -60 to 40.
    const double ranges[2][2] = {{std::max(start, first + covered - whole_turn), std::min(first, end)},
                                 {first + covered, end}};
    const qel_arc whole = *arc; // which may be one of the pieces
    int count = 0;
    for (const auto &[from, to] : ranges) {
        // Drops empty and reversed ranges too, such as 400 to 180 in the second case above.
        if (!(to - from > least)) continue;
        // The first piece that remains goes to piece1, whichever range it comes from; piece2 is
        // written only when there are two.
        qel_arc *piece = count++ ? piece2 : piece1;
        *piece = whole;
        // An arc that loses nothing keeps its stored ends instead of calculated ones.
        if (from == start && to == end) continue;
        piece->start_angle = from;
        piece->end_angle = to;
        point_at_angle(&whole, from, piece->end1);
        point_at_angle(&whole, to, piece->end2);
    }
    return count;
}
