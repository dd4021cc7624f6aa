#include "geometry/shapes/planarity.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_types.h"
#include "math/outlines.h"
#include "math/polygon_tests.h"
#include "math/transforms.h"

#include <algorithm>

namespace {

constexpr int sample_count = 5;

struct plane_of {
    vector point, normal;
};

void middle_of(const vector a, const vector b, vector out) {
    lincom(0.5, a, 0.5, b, out);
}

bool are_perpendicular(point_span directions, const vector normal) {
    for (const vector &d : directions)
        if (!isvecnor(d, normal)) return false;
    return true;
}

// A normal of the first two directions that aren't parallel. The others must be perpendicular to it.
bool find_common_normal(point_span directions, vector normal) {
    for (const vector &d : directions.subspan(1))
        if (!cross_unit(directions[0], d, normal, nullptr)) return are_perpendicular(directions, normal);
    return false;
}

// Calls visit for at most so many indices, from the first to the last point.
template <class Visit> bool visit_spread_indices(int count, Visit visit) {
    const int most = std::min(count, sample_count);
    for (int i = 0; i < most; ++i)
        if (!visit(most > 1 ? iceil(i * (count - 1.0) / (most - 1)) : 0)) return false;
    return true;
}

// Of two or three points, the chords and the tangents tell the plane.
int short_spline_in_plane(const spline *curve, int count, plane_of *plane) {
    vector directions[5];
    std::size_t used = 0;
    for (int i = 1; i < count; ++i)
        vsub3(curve->points[i], curve->points[0], directions[used++]);
    for (int i = 0; i < count; ++i)
        copy_vector(curve->tangents[i], directions[used++]);
    middle_of(curve->points[0], curve->points[1], plane->point);
    return find_common_normal({directions, used}, plane->normal);
}

int spline_in_plane(const spline *curve, plane_of *plane, double tolerance, int fit) {
    const int count = xar_count_func(&curve->points);
    if (count < 2) return shape_of_space;
    if (spline_in_xy_plane(curve)) {
        put_3d_vector(0, 0, 1, plane->normal);
        middle_of(curve->points[0], curve->points[count / 2], plane->point);
        return shape_planar;
    }
    if (count <= 3) return short_spline_in_plane(curve, count, plane);
    matrix system;
    if (!(best_average_plane_low(xar_elements(curve->points), system, tolerance, nullptr, fit) <= tolerance))
        return shape_of_space;
    get_vectors(system, nullptr, nullptr, plane->normal, plane->point);
    return visit_spread_indices(
        count, [&](int i) { return is_spline_planar_at_pnt(curve, i, plane->point, plane->normal) != 0; });
}

// A closed curve has its ends in one place, so that a quarter of it may be needed to tell the plane.
int samples_in_plane(const entity *e, plane_of *plane, double tolerance) {
    vector points[sample_count], chords[sample_count], tangents[sample_count];
    for (int i = 0; i < sample_count; ++i) {
        eval_section_entity(e, i / (sample_count - 1.0), points[i], tangents[i], nullptr);
        vsub3(points[i], points[0], chords[i]);
    }
    middle_of(points[0], points[4], plane->point);
    if (cross_unit(chords[2], chords[4], plane->normal, nullptr) &&
        cross_unit(chords[1], chords[2], plane->normal, nullptr) &&
        cross_unit(chords[1], chords[3], plane->normal, nullptr))
        return shape_of_space;
    for (const vector &p : points) {
        vector way;
        vsub3(p, plane->point, way);
        if (!(std::fabs(dot(way, plane->normal)) <= tolerance)) return shape_of_space;
    }
    return are_perpendicular(tangents, plane->normal);
}

int find_plane(const entity *e, plane_of *plane, double tolerance, int fit) {
    straight_line line;
    if (entity_is_line_tol(e, &line, get_size_tolerance(), fit)) {
        copy_vector(line.point, plane->point);
        return shape_straight;
    }
    arc_frame arc;
    if (get_arc_frame(e, &arc)) {
        cross(arc.x, arc.y, plane->normal);
        copy_vector(arc.center, plane->point);
        return shape_planar;
    }
    if (is_conic(e)) {
        vector start, end;
        eval_section_entity(e, 0, start, nullptr, nullptr);
        eval_section_entity(e, 1, end, nullptr, nullptr);
        middle_of(start, end, plane->point);
        get_vectors(entity_as<conic>(e)->system, nullptr, nullptr, plane->normal, nullptr);
        return shape_planar;
    }
    switch (base_type(e)) {
    case ent_point:
    case ent_filled_dot:
        copy_vector(entity_as<point_ent>(e)->position, plane->point);
        return shape_point;
    case ent_compcrv: {
        const compcrv_member *members = entity_as<compcrv>(e)->members;
        return entities_in_plane({.count = xar_count_func(&members), .members = members}, plane->normal, plane->point);
    }
    case ent_spline:
        return spline_in_plane(entity_as<spline>(e), plane, tolerance, fit);
    default:
        return samples_in_plane(e, plane, tolerance);
    }
}

int store_plane(int shape, const plane_of &found, vector normal, vector point) {
    if (normal) copy_vector(shape == shape_planar ? found.normal : nullptr, normal);
    if (point) copy_vector(shape == shape_of_space ? nullptr : found.point, point);
    return shape;
}

// The ends of all entities of a set, and what their shapes say about a common plane.
struct set_directions {
    scratch<vector> ends, normals, tangents;
    std::size_t end_count = 0, normal_count = 0, tangent_count = 0;
    vector normal_sum = {};

    explicit set_directions(int count) : ends(2 * count), normals(count), tangents(count) {}

    bool add(const entity *e, double tolerance) {
        plane_of own = {};
        const int shape = find_plane(e, &own, tolerance, 1);
        if (shape == shape_of_space) return false;
        eval_section_entity(e, 0, ends[end_count++], nullptr, nullptr);
        eval_section_entity(e, 1, ends[end_count++], nullptr, nullptr);
        if (shape == shape_straight) eval_section_entity_limit(e, 0.5, 1, nullptr, tangents[tangent_count++], nullptr);
        if (shape != shape_planar) return true;
        if (dot(own.normal, normal_sum) < 0) scvec(-1, own.normal, own.normal);
        vadd(normal_sum, own.normal, normal_sum);
        copy_vector(own.normal, normals[normal_count++]);
        return true;
    }
};

int find_common_plane(const entity_set &set, plane_of *plane) {
    const double tolerance = get_model_eps();
    straight_line line;
    if (are_entities_on_line(set, nullptr, 1, &line)) {
        copy_vector(line.point, plane->point);
        return shape_straight;
    }
    if (set.count < 1) return shape_of_space;
    set_directions all(set.count);
    if (!visit_set(set, 0, set.count, [&](const entity *e) { return all.add(e, tolerance); })) return shape_of_space;

    const point_span ends(all.ends.begin(), all.end_count);
    const auto is_at_first = [&](const vector &p) { return dist(p, ends[0]) <= tolerance; };
    copy_vector(ends[0], plane->point);
    if (!all.normal_count && !all.tangent_count && std::ranges::all_of(ends, is_at_first)) return shape_point;
    if (all.normal_count) {
        if (normalize_vector(all.normal_sum, plane->normal)) return shape_of_space;
        const auto is_in_plane = [&](const vector &p) {
            vector way;
            return std::fabs(dot(vsub3(p, plane->point, way), plane->normal)) <= tolerance;
        };
        if (!std::ranges::all_of(ends, is_in_plane)) return shape_of_space;
    } else {
        matrix system;
        if (!(best_average_plane_low(ends, system, tolerance, nullptr, 1) <= tolerance)) return shape_of_space;
        get_vectors(system, nullptr, nullptr, plane->normal, plane->point);
    }
    const auto is_parallel = [&](const vector &own) { return isvecpar(own, plane->normal) != 0; };
    return std::ranges::all_of(point_span(all.normals.begin(), all.normal_count), is_parallel) &&
           are_perpendicular({all.tangents.begin(), all.tangent_count}, plane->normal);
}

} // namespace

int entity_in_plane_tol(const entity *e, vector normal, vector point, double tolerance, int fit) {
    plane_of found = {};
    return store_plane(find_plane(e, &found, tolerance, fit), found, normal, point);
}

int entities_in_plane(const entity_set &set, vector normal, vector point) {
    plane_of found = {};
    return store_plane(find_common_plane(set, &found), found, normal, point);
}

int entity_in_given_plane(const entity *e, const matrix transform, const vector normal, const vector point,
                          double tolerance) {
    const auto is_in_plane = [&](const vector p) {
        vector moved;
        trfxpnt(transform, p, moved);
        vsub3(moved, point, moved);
        return std::fabs(dot(moved, normal)) <= tolerance;
    };
    const auto runs_in_plane = [&](const vector direction) {
        vector moved;
        trfxpntcs(transform, direction, moved);
        return isvecnor(moved, normal) != 0;
    };
    const auto is_there = [&](double t, bool with_tangent) {
        vector p, tangent;
        eval_section_entity(e, t, p, tangent, nullptr);
        return is_in_plane(p) && (!with_tangent || runs_in_plane(tangent));
    };
    arc_frame arc;
    if (get_arc_frame(e, &arc)) {
        vector z;
        cross(arc.x, arc.y, z);
        trfxpntcs(transform, z, z);
        return isvecpar(z, normal) && is_there(0, false) && is_there(0.5, false) && is_there(1, false);
    }
    switch (base_type(e)) {
    case ent_point:
    case ent_filled_dot:
        return is_in_plane(entity_as<point_ent>(e)->position);
    case ent_line:
        return is_there(0, true) && is_there(1, true);
    case ent_spline: {
        const spline *curve = entity_as<spline>(e);
        return visit_spread_indices(xar_count_func(&curve->points), [&](int i) {
            return is_in_plane(curve->points[i]) && runs_in_plane(curve->tangents[i]);
        });
    }
    case ent_compcrv: {
        for (const compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members))
            if (!entity_in_given_plane(member.curve, transform, normal, point, tolerance)) return 0;
        return 1;
    }
    default:
        for (int i = 0; i < sample_count; ++i)
            if (!is_there(i / (sample_count - 1.0), true)) return 0;
        return 1;
    }
}

int spline_in_xy_plane(const spline *curve) {
    const std::span points = xar_elements(curve->points);
    double sum = 0;
    for (const vector &p : points)
        sum += p[2];
    const double level = sum / static_cast<double>(points.size());
    const auto is_level = [&](const vector &p) { return std::fabs(p[2] - level) <= math_zero_length; };
    const auto runs_level = [](const vector &d) { return std::fabs(d[2]) <= math_zero_length; };
    return std::ranges::all_of(points, is_level) && std::ranges::all_of(xar_elements(curve->tangents), runs_level);
}

int is_spline_planar_at_pnt(const spline *curve, int index, const vector point, const vector normal) {
    const double tolerance = get_model_eps();
    const int last = xar_count_func(&curve->points) - 1;
    const double *tangent = curve->tangents[index];
    vector way;
    vsub3(curve->points[index], point, way);
    if (vector_length(way) > tolerance && !isvecnor(way, normal)) return 0;
    if (!isvecnor(tangent, normal)) return 0;
    if (index == last) return 1;
    double step = curve->params[index + 1] - curve->params[index];
    if (index) step = std::min(step, curve->params[index] - curve->params[index - 1]);
    return std::fabs(dot(tangent, normal)) * step <= 2 * tolerance;
}

int is_entity_in_poly(const entity *e, const vector *polygon, int point_count) {
    if (!e || !polygon || point_count < 3) return 0;
    outline box;
    calc_poly_outline(point_count, polygon, box);
    const double slack = 1e-5 * std::max(box[3] - box[0], box[4] - box[1]);
    bool is_inside = true;
    const auto look_at = [&](double t) {
        vector p;
        eval_section_entity(e, t, p, nullptr, nullptr);
        is_inside = is_inside && point_within_outline(box, p, slack) && pnt_in_poly(p, point_count, polygon);
    };
    look_at(0);
    visit_places(e, get_ent_num_steps, false, 0, 1, look_at);
    return is_inside;
}
