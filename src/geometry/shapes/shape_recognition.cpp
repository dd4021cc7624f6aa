/*
 * Decides whether an entity, whatever its stored type, is in shape a line, an arc or a point
 * within a tolerance, and rebuilds arcs as trf_arc. Line tests reduce a curve to points held
 * against its chord, in some cases with tangents that must run along it. A composite goes to
 * are_entities_on_line, which asks entity_is_line_tol about each member and then fits one line
 * through all their ends. Free curves are tested as arcs by sampling them, fitting a circle and
 * comparing the end tangents with it. entity_to_trf_arc builds on that answer and settles the
 * direction of travel.
 */
#include "geometry/shapes/shape_recognition.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/outlines.h"
#include "geometry/curves/splines.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/shapes/conic_arcs.h"
#include "math/lines_planes.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr int sample_count = 5;

// Whether points lie on the line through the middle one along the way from the first to the last, which is stored.
bool are_on_chord(point_span points, double tolerance, vector direction) {
    // Only distances count, not order, so points that run back along the line still pass. For
    // (0,0,0), (1,0.1,0), (2,0,0) the line goes through the middle point along x and both ends are
    // 0.1 off, which a tolerance of 0.05 rejects.
    if (points.size() < 2) return false;
    vector chord;
    vsub3(points.back(), points.front(), chord);
    // Ends that coincide leave no chord and so no direction; a closed run of points is therefore
    // not a line.
    if (normalize_vector(chord, direction)) return false;
    return points_belong_to_the_line(points, tolerance, points[(points.size() - 1) / 2], direction);
}

// Either sense is accepted, since isvecpar gives -1 for opposite vectors and only 0 fails.
bool are_parallel(point_span directions, const vector direction) {
    for (const vector &d : directions)
        if (!isvecpar(d, direction)) return false;
    return true;
}

// Meant for entities already found straight: the point is taken at parameter 0.5, and the
// direction has unit length and runs from start to end, so it keeps the sense of the entity.
void get_line_of(const entity *e, straight_line *line) {
    vector start, end, chord;
    eval_section_entity(e, 0.5, line->point, nullptr, nullptr);
    eval_section_entity(e, 0, start, nullptr, nullptr);
    eval_section_entity(e, 1, end, nullptr, nullptr);
    normalize_vector(vsub3(end, start, chord), line->direction);
}

// The points at the knots of a free curve and in the middle between them, which the caller frees.
vector *points_of_free_curve(const entity *e, double tolerance) {
    vector *points = nullptr;
    const auto add = [&](double u) {
        vector &point = *xar_alloc_or_extend(&points, 1, 10);
        if (entity_spline(e))
            eval_spline(entity_as<spline>(e), u, 0, point, nullptr, nullptr);
        else
            eval_b_spline(entity_as<b_spline>(e), u, 0, point, nullptr, nullptr, nullptr);
    };
    const double *knots = entity_spline(e) ? entity_as<spline>(e)->params : entity_as<b_spline>(e)->knots;
    // A B-spline that isn't periodic has degree extra knots at either end, outside its range. With
    // degree 3 and knots 0 0 0 0 1 2 2 2 2, i runs from 3 to 4 and the points are at 0, 0.5, 1,
    // 1.5 and 2.
    const int skipped = entity_spline(e) || e->kind == spline_periodic ? 0 : entity_as<b_spline>(e)->degree;
    const int last = xar_count_func(&knots) - 1 - skipped;
    for (int i = skipped; i < last; ++i) {
        // Repeated knots span nothing and would only give the same point again.
        if (!(knots[i] < knots[i + 1])) continue;
        add(knots[i]);
        add((knots[i] + knots[i + 1]) / 2);
    }
    if (points) add(knots[last]);
    remove_coincide_pnts(&points, tolerance);
    return points;
}

void store(const vector value, vector out) {
    if (out) copy_vector(value, out);
}

} // namespace

// Scales with the model: a size of 1000 gives 1e-6.
double get_size_tolerance() {
    return get_model_size() * 1e-9;
}

int entity_is_line_tol(const entity *e, straight_line *line, double tolerance, int fit) {
    int is_straight;
    switch (base_type(e)) {
    // Arcs are refused by type alone, however flat they are; no tolerance makes one a line.
    case ent_point:
    case ent_arc:
    case ent_arc_z:
    case ent_trf_arc:
        return 0;
    case ent_line:
        is_straight = 1;
        break;
    case ent_spline:
        is_straight = spline_is_line(entity_as<spline>(e), tolerance);
        break;
    case ent_b_spline:
        is_straight = b_spline_is_line(entity_as<b_spline>(e), tolerance, nullptr);
        break;
    case ent_compcrv: {
        const compcrv_member *members = entity_as<compcrv>(e)->members;
        // Returns at once because the fitted line is stored there already; get_line_of would
        // replace it by the chord of the composite.
        return are_entities_on_line({.count = xar_count_func(&members), .members = members}, nullptr, fit, line);
    }
    case ent_polyline: {
        vector direction;
        const auto count = static_cast<std::size_t>(std::max(entity_point_count(e), 0));
        is_straight = are_on_chord({entity_as<polyline_ent>(e)->points, count}, tolerance, direction);
        break;
    }
    default:
        is_straight = test_if_entity_is_line(e, tolerance);
    }
    if (is_straight && line) get_line_of(e, line);
    return is_straight;
}

// Points are on any line through them, so they count with their place alone.
int are_entities_on_line(const entity_set &set, const double *range, int fit, straight_line *line) {
    // The range is in fractions of the count, cut down to whole indices, with the end excluded. Of
    // 8 entities, 0.25 to 0.7 picks indices 2, 3 and 4. A range that picks none gives 0.
    const int begin = range ? static_cast<int>(range[0] * set.count) : 0;
    const int end = range ? static_cast<int>(range[1] * set.count) : set.count;
    if (begin < 0 || end > set.count || begin >= end) return 0;
    const double tolerance = get_size_tolerance();
    scratch<vector> ends(2 * (end - begin)), tangents(end - begin);
    std::size_t end_count = 0, tangent_count = 0;
    const auto collect = [&](const entity *e) {
        vector &start = ends[end_count++], &finish = ends[end_count++];
        if (entity_point(e)) {
            eval_section_entity(e, 0, start, nullptr, nullptr);
            copy_vector(start, finish);
            return true;
        }
        if (!entity_is_line_tol(e, nullptr, tolerance, fit)) return false;
        // One tangent per member is enough, as the member has just been found straight.
        eval_section_entity(e, 0, start, tangents[tangent_count++], nullptr);
        eval_section_entity(e, 1, finish, nullptr, nullptr);
        return true;
    };
    if (!visit_set(set, begin, end, collect)) return 0;

    const point_span points(ends.begin(), end_count);
    const auto is_at_first = [&](const vector &p) { return dist(p, points[0]) <= tolerance; };
    // Points that all lie at one place fit any line, so they prove none. A single straight member
    // is enough to lift this check.
    if (!tangent_count && std::ranges::all_of(points, is_at_first)) return 0;
    straight_line found;
    // Written as a negated comparison so that a deviation that is not a number is refused too.
    if (!(best_average_line_low(points, found.point, found.direction, fit) < tolerance)) return 0;
    if (!are_parallel({tangents.begin(), tangent_count}, found.direction)) return 0;
    if (line) *line = found;
    return 1;
}

// Points on the chord are not enough: a tangent pointing aside would make the curve bulge between
// them.
int spline_is_line(const spline *curve, double tolerance) {
    vector direction;
    return are_on_chord(xar_elements(curve->points), tolerance, direction) &&
           are_parallel(xar_elements(curve->tangents), direction);
}

// Looks at control points instead of the curve, because with positive weights the curve stays
// within their hull. With a range, only the control points that get_c_pnts_interval names are
// tested.
int b_spline_is_line(const b_spline *curve, double tolerance, const double *range) {
    if (bspline_is_conic(curve, nullptr)) return 0;
    int first = 0, last = xar_count_func(&curve->ctrl_pts);
    if (range) get_c_pnts_interval(curve->knots, curve->degree, range[0], range[1], &first, &last);
    const int count = std::max(last - first, 0);
    scratch<vector> points(count);
    // Control points are stored multiplied by their weights, so they are divided first: (4,2,0)
    // with weight 2 stands for (2,1,0).
    for (int i = 0; i < count; ++i)
        scvec(curve->weights ? 1 / curve->weights[first + i] : 1, curve->ctrl_pts[first + i], points[i]);
    vector direction;
    return are_on_chord({points.begin(), static_cast<std::size_t>(count)}, tolerance, direction);
}

// Samples at 0, 0.25, 0.5, 0.75 and 1; a deviation that falls between them goes unnoticed unless a
// tangent shows it.
int test_if_entity_is_line(const entity *e, double tolerance) {
    vector points[sample_count], tangents[sample_count], direction;
    for (int i = 0; i < sample_count; ++i)
        eval_section_entity(e, i / (sample_count - 1.0), points[i], tangents[i], nullptr);
    return are_on_chord(points, tolerance, direction) && are_parallel(tangents, direction);
}

int points_belong_to_the_line(point_span points, double tolerance, const vector point, const vector direction) {
    return max_dist_to_line(points, point, direction) <= tolerance;
}

double pnt_line_dist(const vector p, const vector point, const vector direction) {
    return std::sqrt(dist_pnt_lin_sqr(p, point, direction));
}

int is_entity_any_arc(const entity *e) {
    return is_circular_entity(e);
}

// The tolerance matters for free curves only; other types are judged by their arc frame. A full
// circle is not an arc here. Each output may be null.
int entity_is_arc_geometrically(const entity *e, double tolerance, vector z_axis, vector center, double *radius) {
    if (entity_spline(e) || entity_b_spline(e)) return spline_is_arc(e, tolerance, z_axis, center, radius);
    arc_frame arc;
    if (entity_circle(e) || !get_arc_frame(e, &arc)) return 0;
    if (z_axis) cross(arc.x, arc.y, z_axis);
    store(arc.center, center);
    if (radius) *radius = arc.radius;
    return 1;
}

int spline_is_arc(const entity *curve, double tolerance, vector z_axis, vector center, double *radius) {
    vector *points = points_of_free_curve(curve, tolerance);
    vector found_center, normal, start, end, start_tangent, end_tangent;
    double deviation, found_radius;
    const bool is_on_circle =
        best_average_arc(xar_elements(points), tolerance, &deviation, &found_radius, found_center, normal) &&
        deviation < tolerance;
    xar_free(&points);
    if (!is_on_circle) return 0;
    eval_section_entity(curve, 0, start, start_tangent, nullptr);
    eval_section_entity(curve, 1, end, end_tangent, nullptr);
    // Sampled points can lie on a circle while the curve leaves it at the ends. The normal is
    // passed on as fitted, so the curve may run clockwise about it.
    if (!check_deriv_and_arc_end_derivs(start_tangent, end_tangent, start, end, found_center, normal)) return 0;
    store(normal, z_axis);
    store(found_center, center);
    if (radius) *radius = found_radius;
    return 1;
}

int check_deriv_and_arc_end_derivs(const vector start_tangent, const vector end_tangent, const vector start,
                                   const vector end, const vector center, const vector normal) {
    // The normal crossed with the radius points counterclockwise. With normal z and centre at the
    // origin, a start at (1,0,0) gives (0,1,0); a tangent of (0,-2,0) yields -1. Both ends must
    // yield the same nonzero sense.
    const auto sense_at = [&](const vector point, const vector tangent) {
        vector way, along_arc;
        vsub3(point, center, way);
        cross(normal, way, along_arc);
        return isvecpar(along_arc, tangent);
    };
    const int sense = sense_at(start, start_tangent);
    return sense && sense == sense_at(end, end_tangent);
}

int entity_to_trf_arc(const entity *e, trf_arc **arc) {
    vector z, x, y, center, start, end, tangent;
    double radius;
    // Every failure returns before *arc is touched.
    if (!entity_is_arc_geometrically(e, get_model_eps(), z, center, &radius)) return ent_impossible;
    eval_section_entity(e, 0, start, tangent, nullptr);
    eval_section_entity(e, 1, end, nullptr, nullptr);
    if (normalize_vector(vsub3(start, center, x), x)) return ent_impossible;
    cross(z, x, y);
    // Makes the curve run counterclockwise from x. Turning y and z together keeps the axes
    // right-handed.
    if (isvecpar(y, tangent) == -1) {
        scvec(-1, y, y);
        scvec(-1, z, z);
    }
    double sweep;
    if (entity_arc(e) || entity_arcz(e)) {
        sweep = get_arc_angle(e);
    } else {
        vsub3(end, center, end);
        // atan2 gives at most half a turn either way, so an end at (0,-1) comes out as -pi/2 and
        // becomes 3pi/2. An end that meets the start gives about 0 and becomes a full turn.
        sweep = std::atan2(dot(end, y), dot(end, x));
        if (sweep < math_angle_tolerance) sweep += 2 * std::numbers::pi;
    }
    // An entity passed in is filled again; only a null *arc gets a new one.
    if (!*arc) *arc = make_entity<trf_arc>(ent_trf_arc);
    trf_arc *made = *arc;
    made->flip = 1;
    made->radius = radius;
    copy_vector(center, made->center);
    made->start_angle = 0;
    made->end_angle = sweep;
    copy_vector(x, made->axes[0]);
    copy_vector(y, made->axes[1]);
    copy_vector(z, made->axes[2]);
    return ent_ok;
}

int remove_coincide_pnts(vector **points, double tolerance) {
    int kept = 0;
    // Packs the array in place, measuring from the last point kept, not from the one before. With
    // tolerance 1, points at 0, 0.6, 1.2 and 1.8 leave 0 and 1.2, so the last point can be
    // dropped.
    for (const vector &p : xar_elements(*points))
        if (!kept || dist(p, (*points)[kept - 1]) >= tolerance) copy_vector(p, (*points)[kept++]);
    xar_resize(points, kept);
    return kept;
}

int entity_is_a_point(const entity *e, double tolerance) {
    outline box;
    // The extent is the distance between the two corners of the outline. An entity whose outline
    // fails is not taken for a point.
    return !entity_outline(e, box) && dist(box, box + 3) < tolerance;
}
