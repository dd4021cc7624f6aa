// Every type is evaluated along its stored geometry, at a parameter that the flip has turned already. What turns the
// parameter also turns the first derivative, and nothing else.
#include "geometry/curves/evaluation.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_fields.h"
#include "math/transforms.h"

namespace {

// The evaluators share this set of the caller's output pointers, and test a pointer before they
// compute into it with lincom or vsub3.
struct curve_point {
    double *point, *first, *second; // each may be null

    void fixed(const vector position) const {
        if (point) copy_vector(position, point);
        put_3d_vector(0, 0, 0, first);
        put_3d_vector(0, 0, 0, second);
    }
    void nothing() const { fixed(nullptr); }
};

// The first derivative is the whole way from start to end, because t covers it in one unit: from
// (0, 0, 0) to (4, 0, 0), t = 0.25 gives the point (1, 0, 0) and the derivative (4, 0, 0).
void eval_segment(const vector start, const vector end, double t, const curve_point &out) {
    if (out.point) lincom(1 - t, start, t, end, out.point);
    if (out.first) vsub3(end, start, out.first);
    put_3d_vector(0, 0, 0, out.second);
}

// center + cos angle u + sin angle v, for an angle that grows by sweep from t = 0 to 1.
void eval_turn(const vector center, const vector u, const vector v, double angle, double sweep,
               const curve_point &out) {
    const double c = std::cos(angle), s = std::sin(angle);
    if (out.point) {
        // The centre is added in a second step, so out.point must not be the same memory as
        // center.
        lincom(c, u, s, v, out.point);
        vadd(out.point, center, out.point);
    }
    // Derivatives are by t, not by the angle, so the first carries the sweep and the second its
    // square. A quarter turn of radius 2 has a first derivative of length 2 * pi / 2 = pi.
    if (out.first) lincom(-s * sweep, u, c * sweep, v, out.first);
    if (out.second) lincom(-c * sweep * sweep, u, -s * sweep * sweep, v, out.second);
}

// Arcs and circles in the plane have z = 0, whatever their centre has.
void eval_planar_turn(const circle *e, double angle, double sweep, const curve_point &out) {
    const vector center = {e->center[0], e->center[1], 0}, u = {e->radius, 0, 0}, v = {0, e->radius, 0};
    eval_turn(center, u, v, angle, sweep, out);
}

void eval_arc(const qel_arc *arc, double t, const curve_point &out) {
    const double sweep = arc->end_angle - arc->start_angle;
    eval_planar_turn(arc, arc->start_angle + t * sweep, sweep, out);
}

// The radius is implied by the distance from the centre to end1, which is where the angle 0 lies.
// The curve is round only if z_axis is a unit vector perpendicular to u, since v takes its length
// from their cross product.
void eval_arc_z(const arc_z *arc, double t, const curve_point &out) {
    const double sweep = arc->end_angle - arc->start_angle;
    vector u, v;
    vsub3(arc->end1, arc->center, u);
    cross(arc->z_axis, u, v);
    eval_turn(arc->center, u, v, arc->start_angle + t * sweep, sweep, out);
}

void eval_trf_arc(const trf_arc *arc, double t, const curve_point &out) {
    const double sweep = arc->end_angle - arc->start_angle;
    vector u, v;
    scvec(arc->radius, arc->axes[0], u);
    scvec(arc->radius, arc->axes[1], v);
    eval_turn(arc->center, u, v, arc->start_angle + t * sweep, sweep, out);
}

// At a corner, the side 1 means the edge that begins there, -1 the one that ends there.
void eval_polyline(const polyline_ent *line, double t, int side, const curve_point &out) {
    const int count = entity_point_count(line), edges = count - 1;
    if (count < 1) {
        dbg_err_syserr("eval_section_entity", "zero-point polyline");
        return out.nothing();
    }
    if (count == 1) return out.fixed(line->points[0]);

    // All edges have equal shares of t, however long they are. With 4 points, t = 1/3 gives
    // position 1: side 1 takes edge 1 at its start, side -1 takes edge 0 at its end. The tolerance
    // gives the same choice when rounding leaves the position slightly off the corner.
    const double position = t * edges, nearly = side * math_zero_length;
    const double start = side > 0 ? std::floor(position + nearly) : std::ceil(position + nearly) - 1;
    // Limited as a double, before the conversion, so that a huge t can't overflow the int. A start
    // that isn't a number fails the comparison and gives edge 0. Beyond the ends, the first or
    // last edge is extended, because position - edge is not limited.
    const int edge = start > 0 ? static_cast<int>(std::min(start, edges - 1.0)) : 0;
    eval_segment(line->points[edge], line->points[edge + 1], position - edge, out);
    // The segment was evaluated over its own 0 to 1, which is passed edges times as fast as t.
    if (out.first) scvec(edges, out.first, out.first);
}

using bound_evaluator = std::intptr_t(const entity *e, double t, double *point, double *first, double *second);

// Wires and frames belong to the modeller, which evaluates them when it has bound a function for it.
void eval_bound(const char *function, const char *type, const entity *e, double t, const curve_point &out) {
    // Cleared first, so the outputs don't depend on the bound function writing each of them.
    out.nothing();
    if (!kov_is_bound(function)) dbg_err_crash("eval_section_entity", "eval for %s is not bound", type);
    kov_call_as<bound_evaluator>(function)(e, t, out.point, out.first, out.second);
}

// Expects t as turned by the flip already, and leaves the first derivative in the stored
// direction; eval_section_entity does both turns around this call.
void eval_stored(const entity *e, double t, const curve_point &out) {
    switch (base_type_of(e->type)) {
    case ent_point:
    case ent_filled_dot:
    case ent_placeholder:
    case ent_sketched_text:
        return out.fixed(entity_as<point_ent>(e)->position); // these begin alike
    case ent_vertex:
        return out.fixed(entity_as<vertex_ent>(e)->position);
    case ent_csys:
        return out.fixed(entity_as<csys_ent>(e)->system + 9);
    case ent_line:
    case ent_center_line:
    case ent_symmetry_line:
    case ent_axis:
        return eval_segment(entity_as<line_ent>(e)->end1, entity_as<line_ent>(e)->end2, t, out);
    case ent_arrow:
        // Runs from head to tail, so the derivative of an arrow that isn't flipped points away
        // from its head.
        return eval_segment(entity_as<arrow>(e)->head, entity_as<arrow>(e)->tail, t, out);
    case ent_arc:
        return eval_arc(entity_as<qel_arc>(e), t, out);
    case ent_circle:
        // A circle has no angles of its own here: it starts at angle 0, on the x side of its
        // centre, and t = 1 closes the turn.
        return eval_planar_turn(entity_as<circle>(e), 2 * std::numbers::pi * t, 2 * std::numbers::pi, out);
    case ent_arc_z:
        return eval_arc_z(entity_as<arc_z>(e), t, out);
    case ent_trf_arc:
        return eval_trf_arc(entity_as<trf_arc>(e), t, out);
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
        return eval_conic_entity(entity_as<conic>(e), t, out.point, out.first, out.second);
    case ent_spline:
        out.nothing(); // in case that there are too few points
        return eval_spline(entity_as<spline>(e), t, 1, out.point, out.first, out.second);
    case ent_b_spline:
        eval_b_spline_limit(entity_as<b_spline>(e), t, 1, 1, out.point, out.first, out.second, nullptr);
        return;
    case ent_polyline:
        // The side is one along the stored order, so at a corner this takes the edge that ends
        // there in that order. A caller that needs the other edge must use
        // eval_section_entity_limit.
        return eval_polyline(entity_as<polyline_ent>(e), t, -1, out);
    case ent_polygon:
    case ent_picture: {
        const vector *points = entity_as<polygon_ent>(e)->points;
        // Only the first point counts, and without any point there is no position to give.
        return out.fixed(xar_count_func(&points) ? points[0] : nullptr);
    }
    case ent_wire:
        return eval_bound("dgm_eval_wire", "wire", e, t, out);
    case ent_frame:
        return eval_bound("eval_frm_sec_ent", "frame", e, t, out);
    default:
        dbg_err_crash("eval_section_entity", "unknown entity type %d", e->type);
        out.nothing();
    }
}

void turn_direction(const entity *e, vector first) {
    if (first && e->flip == -1) scvec(-1, first, first);
}

} // namespace

const entity *eval_section_entity(const entity *e, double t, vector point, vector first, vector second) {
    if (base_type_of(e->type) == ent_compcrv) {
        // Composite curves leave before the turns below, because they turn parameter and
        // derivative themselves; doing it here as well would undo the flip. The side is -1 at t =
        // 1, or a closed curve would wrap round to the start of its first member instead of giving
        // the end of its last.
        eval_cmpcrv_ent_limit(entity_as<compcrv>(e), t, t == 1 ? -1 : 1, point, first, second);
        return e;
    }
    eval_stored(e, turned_param(e, t), {point, first, second});
    // The second derivative needs no turn: reversing t multiplies it by -1 twice.
    turn_direction(e, first);
    return e;
}

const entity *eval_3d_entity(const entity *e, double t, vector point, vector first, vector second) {
    return eval_section_entity(e, t, point, first, second);
}

const entity *kov_eval_xyz_entity(const void *, const entity *e, double t, vector point, vector first, vector second) {
    return eval_section_entity(e, t, point, first, second);
}

// The side matters where the derivatives may jump, at polyline corners, B-spline knots and joints
// of composite curves. Other types go to the plain evaluation, which ignores it.
const entity *eval_section_entity_limit(const entity *e, double t, int side, vector point, vector first,
                                        vector second) {
    if (e->type == ent_compcrv) {
        eval_cmpcrv_ent_limit(entity_as<compcrv>(e), t, side, point, first, second);
        return e;
    }
    const bool is_polyline = base_type(e) == ent_polyline;
    if (e->type != ent_b_spline && !is_polyline) return eval_section_entity(e, t, point, first, second);
    const double stored = turned_param(e, t);
    // What comes after a point along a flipped entity comes before it in the stored order, so the
    // side must turn together with the parameter.
    const int stored_side = e->flip == -1 ? -side : side;
    if (is_polyline)
        eval_polyline(entity_as<polyline_ent>(e), stored, stored_side, {point, first, second});
    else
        eval_b_spline_limit(entity_as<b_spline>(e), stored, 1, stored_side, point, first, second, nullptr);
    turn_direction(e, first);
    return e;
}

// All members have equal shares of the parameter. The member is chosen along the stored order, in which a flipped curve
// is passed backwards: its parameter and its side are turned first. A reversed member is then passed backwards within
// its share, which turns both once more.
int eval_cmpcrv_ent_limit(const compcrv *curve, double t, int side, vector point, vector first, vector second) {
    const int count = xar_count_func(&curve->members);
    if (!count) {
        curve_point{point, first, second}.nothing();
        return ent_no_such_point;
    }
    // A closed curve goes round again: 1.25 becomes 0.25 and -0.25 becomes 0.75. Exactly 1 is left
    // alone, so that the side can still decide between the last member's end and the first one's
    // start.
    if (curve->closed && (t > 1 || t < 0)) t -= std::floor(t);
    int sense = curve->flip == -1 ? -1 : 1;
    const double position = turned_param(curve, t) * count, joint = std::round(position);

    // The member, and where in it. What isn't a number goes to the first one.
    double member = std::floor(position), within = position - member;
    // Close to a joint, the side decides, not the rounding of the position. It is multiplied by
    // sense because the joint is looked at along the stored order.
    if (std::fabs(position - joint) < math_zero_length) {
        member = side * sense > 0 ? joint : joint - 1;
        within = side * sense > 0 ? 0 : 1;
        // Joins the ends of a closed curve: of 4 members, -1 becomes 3 and 4 becomes 0.
        if (curve->closed) member -= count * std::floor(member / count);
    }
    const int index = member > 0 ? static_cast<int>(std::min(member, count - 1.0)) : 0;
    // An open curve of 3 members at t = 1.1 has position 3.3, so member 3 is limited to 2 and
    // within becomes 1.3, which evaluates the last member past its end.
    if (index != member) within = position - index; // beyond the ends of an open curve

    const compcrv_member &chosen = curve->members[index];
    if (chosen.direction == -1) {
        // With 2 members and t = 0.625 the position is 1.25, so within is 0.25; if that member is
        // reversed, it is evaluated at 0.75.
        within = 1 - within;
        sense = -sense;
    }
    // The member's own flip is dealt with in this call, apart from its direction in the curve. A
    // member may itself be a composite curve, which leads back here.
    eval_section_entity_limit(chosen.curve, within, side * sense, point, first, second);
    // Each member is passed in 1 / count of t, so derivatives grow by count and by its square. The
    // sign of sense reverses the first and drops out of the second.
    const double speed = sense * count;
    if (first) scvec(speed, first, first);
    if (second) scvec(speed * speed, second, second);
    return ent_ok;
}

// Samples the start, the middle and the end only; a bad value elsewhere goes unnoticed. The check
// reads the three vectors as nine numbers in a row.
bool has_finite_points(const entity *e) {
    vector points[3];
    for (int i = 0; i < 3; ++i)
        eval_section_entity(e, i / 2.0, points[i], nullptr, nullptr);
    return is_finite_n(9, points[0]);
}

// The result is the derivative by t, not a unit vector, and at either end it points the way the
// entity runs.
void eval_entity_dir(const entity *e, int end, vector direction) {
    eval_section_entity(e, end ? 1 : 0, nullptr, direction, nullptr);
}

void eval_entity_wnormal(const entity *e, double t, vector point, vector tangent, vector normal, const vector z_axis) {
    const vector model_z = {0, 0, 1};
    vector direction;
    eval_section_entity(e, t, point, direction, nullptr);
    normalize_vector(direction, direction);
    if (tangent) copy_vector(direction, tangent);
    // For a tangent along x and the default z axis this gives (0, -1, 0), the right-hand side of
    // the curve seen from above. The normal has unit length only if the axis is a unit vector
    // perpendicular to the tangent.
    if (normal) cross(direction, z_axis ? z_axis : model_z, normal);
}

void std_eval_entity_with_unit_der(const entity *e, double t, vector point, vector tangent, vector tangent_derivative) {
    vector first, second, unit;
    eval_section_entity(e, t, point, first, second);
    const double length = vector_length(first);
    // Without a direction this leaves early, because the formula below divides by the length.
    if (normalize_vector(first, unit)) {
        if (tangent) copy_vector(nullptr, tangent);
        if (tangent_derivative) copy_vector(nullptr, tangent_derivative);
        return;
    }
    if (tangent) copy_vector(unit, tangent);
    // Takes from the second derivative its part along the tangent, which changes only the speed,
    // and divides the rest by the length. The result is by t, not by arc length: a full circle of
    // radius 2 has lengths 4 pi and 8 pi^2, which gives 2 pi.
    if (tangent_derivative) lincom(1 / length, second, -dot(unit, second) / length, unit, tangent_derivative);
}

// An arc without a radius still has a direction at each of its angles.
void eval_entity_with_unit_der(const entity *e, double t, vector point, vector tangent, vector tangent_derivative) {
    const int type = base_type(e);
    const vector model_x = {1, 0, 0}, model_y = {0, 1, 0};
    const double *x = model_x, *y = model_y;
    // Written as a negation so that a radius that isn't a number also counts as none. The axes
    // then replace the derivative, which would vanish with the radius.
    if (type == ent_trf_arc && !(entity_as<trf_arc>(e)->radius > 0)) {
        x = entity_as<trf_arc>(e)->axes[0];
        y = entity_as<trf_arc>(e)->axes[1];
    } else if (type != ent_arc || entity_as<qel_arc>(e)->radius > 0) {
        return std_eval_entity_with_unit_der(e, t, point, tangent, tangent_derivative);
    }
    const double start = get_arc_start_angle(e), sweep = get_arc_angle(e);
    const double angle = start + turned_param(e, t) * sweep;
    const double c = std::cos(angle), s = std::sin(angle);
    if (point) {
        get_entity_cntr(e, point);
        // Keeps to the plane z = 0, as eval_planar_turn does for arcs that have a radius.
        if (type == ent_arc) point[2] = 0;
    }
    if (tangent) lincom(-s, x, c, y, tangent);
    turn_direction(e, tangent);
    // Not turned by the flip, which reverses both the tangent and the way t runs, so that the two
    // signs cancel.
    if (tangent_derivative) lincom(-c * sweep, x, -s * sweep, y, tangent_derivative);
}

void get_entity_end1(const entity *e, vector end1) {
    // The ends of a composite curve come from evaluating its members, those of other types from
    // their fields.
    if (base_type(e) == ent_compcrv)
        eval_section_entity(e, 0, end1, nullptr, nullptr);
    else
        get_data_from_entity(e, column_end1, end1, sizeof(vector));
}

void get_entity_end2(const entity *e, vector end2) {
    if (base_type(e) == ent_compcrv)
        eval_section_entity(e, 1, end2, nullptr, nullptr);
    else
        get_data_from_entity(e, column_end2, end2, sizeof(vector));
}

void get_entity_ends_vect(const entity *e, vector end1_to_end2) {
    // Zeros to begin with, so the difference is defined even if an end is not filled in.
    vector end1 = {}, end2 = {};
    get_entity_end1(e, end1);
    get_entity_end2(e, end2);
    vsub3(end2, end1, end1_to_end2);
}

int eval_entity_cntr_rad(const entity *e, vector center, double *radius) {
    const int properties = get_ent_info(e)->properties;
    // Set before the test, so a caller always finds a radius of -1 when the entity has no centre,
    // or has one but no radius.
    copy_vector(nullptr, center);
    *radius = -1;
    if (!(properties & ent_has_center)) return ent_not_found;
    get_entity_cntr(e, center);
    if (properties & ent_has_radius) *radius = get_entity_rad(e);
    return ent_ok;
}

void get_arrow_entity_vec(const entity *e, vector direction) {
    eval_entity_dir(e, 0, direction);
    normalize_vector(direction, direction);
}

int e_not_implemented_x(const char *caller) {
    dbg_err_crash(caller, "unimplemented case");
    return ent_unsupported;
}
