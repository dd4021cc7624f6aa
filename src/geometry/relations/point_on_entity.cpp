/*
 * Finds where a point lies on an entity by taking the foot of the perpendicular and comparing the
 * distance left with a tolerance. point_on_entity uses closed formulas for lines, arcs and points,
 * refuses display forms, and hands other curves to newton_ent_param, which searches with
 * normal_to_entity. The two point_within functions call it first, then test the parameter against
 * 0 and 1, with the tolerance turned into a width of the parameter. sec_ent_param and entity_param
 * skip the distance test and give just a parameter and a code.
 */
#include "geometry/relations/point_on_entity.h"
#include "base/diagnostics.h"
#include "base/sorting.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_fields.h"
#include "geometry/relations/perpendicular_feet.h"

#include <algorithm>

namespace {

void store(double value, double *out) {
    if (out) *out = value;
}

int point_on_arc(const entity *e, const vector point, double tolerance, double *t, double *eps) {
    arc_frame arc;
    get_arc_frame(e, &arc);
    vector way, z_axis;
    vsub3(point, arc.center, way);
    cross(arc.x, arc.y, z_axis);
    const int type = base_type(e);
    const bool is_planar = type == ent_arc || type == ent_circle;
    // Flat arcs and circles ignore the height above their plane. The others must pass this test
    // and then get half the tolerance for the radius. The negated comparison also refuses a height
    // that is not a number.
    if (!is_planar && !(std::fabs(dot(way, z_axis)) <= tolerance)) return 0;

    const double x = dot(way, arc.x), y = dot(way, arc.y), length = std::hypot(x, y);
    const double radial_tolerance = is_planar ? tolerance : tolerance / 2;
    // At the centre the way has no direction, so the angle would mean nothing, even where the
    // radius is within the tolerance.
    if (!(length >= math_zero_length && std::fabs(length - arc.radius) <= radial_tolerance)) return 0;
    store(arc_angle_to_param(e, &arc, std::atan2(y, x)), t);
    // The tolerance over the arc's length: radius 10 over a quarter turn is about 15.7 long, so
    // 0.01 becomes about 0.00064.
    store(tolerance / std::max(std::fabs(arc.radius * (arc.end - arc.start)), math_zero_length), eps);
    return 1;
}

// The foot on the line through two points, in 2 or 3 dimensions.
double param_on_line(int dim, const vector start, const vector end, const vector point) {
    vector line, way;
    vsub3(end, start, line);
    vsub3(point, start, way);
    // Not clamped, so extensions count: from (0, 0) to (4, 0), the point (6, 3) gives 24 / 16 =
    // 1.5. With equal ends, the lower bound turns 0 / 0 into 0.
    return dot_n(dim, way, line) / std::max(dot_n(dim, line, line), math_zero_length * math_zero_length);
}

int line_param(const vector start, const vector end, const vector point, double *t) {
    *t = 0;
    if (!(dist2_sqr(start, end) >= math_zero_length * math_zero_length)) return ent_degenerate;
    *t = param_on_line(2, start, end, point);
    return ent_ok;
}

int planar_arc_param(const entity *e, const vector point, double *t) {
    arc_frame arc;
    get_arc_frame(e, &arc);
    double way[2];
    vsub(point, arc.center, way);
    // atan2 would give angle 0 at the centre, wherever the arc starts. The start is given instead,
    // with a code that tells the caller so.
    const bool at_center = std::fabs(way[0]) < math_zero_length && std::fabs(way[1]) < math_zero_length;
    *t = arc_angle_to_param(e, &arc, at_center ? arc.start : std::atan2(way[1], way[0]));
    return at_center ? ent_not_found : ent_ok;
}

} // namespace

int point_on_entity(const entity *e, const vector point, double tolerance, double *t, double *eps) {
    switch (get_ent_info(e)->geometry_class) {
    case class_line: {
        double found;
        const line_ent *line = entity_as<line_ent>(e);
        if (!point_on_line_seg(line->end1, line->end2, point, tolerance, &found, eps)) return 0;
        // point_on_line_seg counts from end1 to end2, so its result is turned before it is stored.
        store(turned_param(e, found), t);
        return 1;
    }
    case class_arc:
        return point_on_arc(e, point, tolerance, t, eps);
    case class_point:
        // A nonzero result means that the points differ. A match gives 0 for both outputs, which
        // passes even the strict test: 0 >= 0 and 0 <= 1.
        if (compare_xyz_points(entity_as<point_ent>(e)->position, point, tolerance)) return 0;
        store(0, t);
        store(0, eps);
        return 1;
    case class_display_form:
        return 0;
    default:
        return newton_ent_param(e, point, tolerance, nullptr, t, eps);
    }
}

int point_within_entity(const entity *e, const vector point, double tolerance, double *t, double *eps) {
    double found, width;
    if (!point_on_entity(e, point, tolerance, &found, &width)) return 0;
    // Stored before the ends are tested: a point on the extension returns 0 but still reports its
    // parameter, while eps is left alone.
    store(found, t);
    if (!(found >= -width && found <= 1 + width)) return 0;
    store(width, eps);
    return 1;
}

int point_within_entity_strict(const entity *e, const vector point, double tolerance, double *t, double *eps) {
    double found, width;
    if (!point_on_entity(e, point, tolerance, &found, &width)) return 0;
    store(found, t);
    // With length 10 and tolerance 0.1, this accepts 0.01 to 0.99. An entity shorter than two
    // tolerances has no inside: a width of 0.6 would need at least 0.6 and at most 0.4.
    if (!(found >= width && found <= 1 - width)) return 0;
    store(width, eps);
    return 1;
}

int newton_ent_param(const entity *e, const vector point, double tolerance, const double *start, double *t,
                     double *eps) {
    double found, distance;
    // distance is read only after the search succeeds. The comparison is strict, so a tolerance of
    // 0 finds nothing.
    if (normal_to_entity(e, point, start, &found, &distance) || !(distance < tolerance)) return 0;
    vector first;
    eval_section_entity(e, found, nullptr, first, nullptr);
    store(found, t);
    // The length of the first derivative is how far the point moves for one unit of the parameter
    // at this place, so eps is local to it.
    store(tolerance / std::max(vector_length(first), math_zero_length), eps);
    return 1;
}

int point_on_line_seg(const vector start, const vector end, const vector point, double tolerance, double *t,
                      double *eps) {
    const double found = param_on_line(3, start, end, point);
    vector foot;
    lincom(1 - found, start, found, end, foot);
    if (!(dist(foot, point) <= tolerance)) return 0;
    store(found, t);
    store(tolerance / std::max(dist(start, end), math_zero_length), eps);
    return 1;
}

int sec_ent_param(const entity *e, const vector point, double *t) {
    int code = ent_ok;
    *t = 0;
    switch (base_type(e)) {
    case ent_point:
    case ent_csys:
    case ent_polygon:
    case ent_filled_dot:
    case ent_picture:
    case ent_placeholder:
        return ent_ok;
    case ent_line:
    case ent_center_line:
        code = line_param(entity_as<line_ent>(e)->end1, entity_as<line_ent>(e)->end2, point, t);
        break;
    case ent_arrow: // runs from its head
        code = line_param(entity_as<arrow>(e)->head, entity_as<arrow>(e)->tail, point, t);
        break;
    case ent_arc:
    case ent_circle:
        // Curves that return from inside the switch skip turned_param below; just lines and arrows
        // reach it.
        return planar_arc_param(e, point, t);
    case ent_text:
    case ent_witness_line:
    case ent_dimension_line:
    case ent_axis:
        dbg_err_syserr("sec_ent_param", "illegal type %d.", base_type(e));
        *t = 0.5;
        return ent_ok;
    case ent_ellipse:
        return ellipse_ent_param(entity_as<conic>(e), point, t);
    default:
        return entity_param(e, point, t);
    }
    // After a failure the 0 from line_param is kept as it is.
    if (!code) *t = turned_param(e, *t);
    return code;
}

int entity_param(const entity *e, const vector point, double *t) {
    // When the search fails, t keeps what the caller put there, which is 0 when sec_ent_param
    // calls.
    return normal_to_entity(e, point, nullptr, t, nullptr);
}
