// An entity is projected as a copy, which takes its place when everything has gone well.
#include "geometry/shapes/projection.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/outlines.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/spline_edits.h"
#include "geometry/curves/tolerances.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "geometry/shapes/planarity.h"
#include "math/root_finding.h"
#include "math/transforms.h"

#include <algorithm>

namespace {

constexpr double merge_tolerance = 1e-4;

// Into the system of the plane, and onto it.
void project_point(const matrix transform, const vector point, vector out) {
    trfxpnt(transform, point, out);
    out[2] = 0;
}
void project_direction(const matrix transform, const vector direction, vector out) {
    trfxpntcs(transform, direction, out);
    out[2] = 0;
}

// The direction in which the plane is looked at, in the space of the entity.
int get_view_direction(const matrix transform, vector view) {
    matrix inverse;
    if (invtranf(transform, inverse)) return ent_degenerate;
    get_vectors(inverse, nullptr, nullptr, view, nullptr);
    return normalize_vector(view, view);
}

bool is_seen_edge_on(const matrix transform, const vector normal) {
    vector seen;
    trfxpntcs(transform, normal, seen);
    return isvecnor(seen, nullptr);
}

void get_normal(const entity *arc_or_conic, vector normal) {
    arc_frame arc;
    if (get_arc_frame(arc_or_conic, &arc))
        cross(arc.x, arc.y, normal);
    else
        get_vectors(entity_as<conic>(arc_or_conic)->system, nullptr, nullptr, normal, nullptr);
}

int store_ends(const line_ent &line, vector start, vector end) {
    copy_vector(line.end1, start);
    copy_vector(line.end2, end);
    return 1;
}

// The outermost points of a curve along a direction.
class outermost_points {
public:
    explicit outermost_points(const vector along) { copy_vector(along, direction); }

    void add(const vector point) {
        const double position = dot(point, direction);
        if (position < low) {
            low = position;
            copy_vector(point, first);
        }
        if (position > high) {
            high = position;
            copy_vector(point, last);
        }
    }

    // The line between them, as far as it can in the direction of the curve.
    int store_line(const entity *curve, const matrix transform, line_ent *line) const {
        vector start, middle, end, way;
        eval_section_entity(curve, 0, start, nullptr, nullptr);
        eval_section_entity(curve, 0.5, middle, nullptr, nullptr);
        eval_section_entity(curve, 1, end, nullptr, nullptr);
        const double length = high - low, from_start_to_end = dot(vsub3(end, start, way), direction);
        const bool returns = std::fabs(from_start_to_end) < 1e-9 * length;
        const bool turned = returns ? dot(vsub3(middle, start, way), direction) < 0 : from_start_to_end < 0;
        if (!(length > math_zero_length) || !std::isfinite(length)) return ent_degenerate;
        project_point(transform, turned ? last : first, line->end1);
        project_point(transform, turned ? first : last, line->end2);
        return ent_ok;
    }

private:
    vector direction, first = {}, last = {};
    double low = 1e300, high = -1e300;
};

// center + cos angle u + sin angle v: what arcs, circles and ellipses are.
struct turn {
    vector center, u, v;
    double start, end;
};

bool get_turn(const entity *e, turn *found) {
    arc_frame arc;
    if (get_arc_frame(e, &arc)) {
        copy_vector(arc.center, found->center);
        scvec(arc.radius, arc.x, found->u);
        scvec(arc.radius, arc.y, found->v);
        found->start = arc.start;
        found->end = arc.end;
        return true;
    }
    if (!is_ellipse(e)) return false;
    const conic *ellipse = entity_as<conic>(e);
    get_vectors(ellipse->system, found->u, found->v, nullptr, found->center);
    scvec(ellipse->a, found->u, found->u);
    scvec(ellipse->b, found->v, found->v);
    found->start = ellipse->start;
    found->end = ellipse->end;
    return true;
}

// How fast a curve moves along a direction.
struct speed_along {
    const entity *curve;
    const double *direction;

    double operator()(double t) const {
        vector first;
        eval_section_entity(curve, t, nullptr, first, nullptr);
        return dot(first, direction);
    }
    static int evaluate(double t, double *f, int mode, void *data, double step, int) {
        if (mode == root_test) return std::fabs(step) > 1e-12;
        *f = (*static_cast<const speed_along *>(data))(t);
        return 0;
    }
};

// Calls visit for points that tell whether a curve is straight: in every piece one more than a curve of its kind can
// have on a line without lying on it.
template <class Visit> void visit_telling_points(const entity *e, Visit visit) {
    if (entity_spline(e)) {
        const double *params = entity_as<spline>(e)->params;
        const int last = xar_count_func(&params) - 1;
        for (int i = 0; last > 0 && i <= 3 * last; ++i) {
            const int segment = std::min(i / 3, last - 1);
            const double part = (i - 3 * segment) / 3.0;
            const double u = (1 - part) * params[segment] + part * params[segment + 1];
            vector point;
            eval_section_entity(e, turned_param(e, (u - params[0]) / (params[last] - params[0])), point, nullptr,
                                nullptr);
            visit(point);
        }
        return;
    }
    const int count = entity_b_spline(e)             ? xar_count_func(&entity_as<b_spline>(e)->ctrl_pts) + 2
                      : base_type(e) == ent_polyline ? entity_point_count(e)
                      : entity_line(e)               ? 2
                                                     : 5;
    visit_samples(e, count, [&](double, const vector point) { visit(point); });
}

struct projection {
    const double *transform;
    int flags;
    double edge_on_tolerance;

    bool is_seen_as_line(const entity *e, line_ent *line) const {
        if (flags & PRJ_EDGE_ON) return try_to_project_as_line_new(transform, e, edge_on_tolerance, line);
        if (flags & PRJ_CAREFUL_LINE) return !is_entity_proj_line(e, transform, line->end1, line->end2);
        return proj_of_entity_is_line(e, transform, line->end1, line->end2);
    }

    bool as_line(const entity *e, owned_entity<> *out) const {
        owned_entity<line_ent> line(make_entity<line_ent>(ent_line));
        if (!is_seen_as_line(e, line.get())) return false;
        *out = std::move(line);
        return true;
    }

    int transformed(entity *made, owned_entity<> *out) const {
        out->reset(made);
        return made ? transform_3d_entity(transform, made) : ent_impossible;
    }

    int arc_seen_at_an_angle(const arc_z *arc, owned_entity<> *out) const {
        if (as_line(arc, out)) return ent_ok;
        if (flags & (PRJ_ELLIPSE | PRJ_ELLIPSE_TOO)) {
            conic *ellipse = make_entity<conic>(ent_ellipse);
            out->reset(ellipse);
            ellipse->flip = arc->flip;
            return prj_arc_z_to_xy_plane(transform, arc, ellipse);
        }
        if (flags & PRJ_BSPLINE && !is_full_arc_z(arc)) {
            owned_entity<b_spline> curve(alloc_b_spline());
            if (const int code = entity_to_bspline(arc, curve.get())) return code;
            return transformed(curve.release(), out);
        }
        owned_entity<spline> curve(alloc_spline());
        if (const int code = arc_z_to_spline(arc, curve.get())) return code;
        return transformed(curve.release(), out);
    }

    int planar_arc(const entity *e, owned_entity<> *out) const {
        vector z;
        get_vectors(transform, nullptr, nullptr, z, nullptr);
        if (isvecpar(z, nullptr)) {
            out->reset(curve_copy(e));
            return trf_x_one_entity(transform, out->get());
        }
        arc_z in_space;
        if (entity_circle(e))
            circle_to_arc_z(entity_as<circle>(e), &in_space);
        else
            arc_to_arc_z(entity_as<qel_arc>(e), &in_space);
        in_space.center[2] = in_space.end1[2] = in_space.end2[2] = 0; // where its points lie
        return arc_seen_at_an_angle(&in_space, out);
    }

    int arc_in_space(const arc_z *arc, owned_entity<> *out) const {
        vector axis;
        trfxpntcs(transform, arc->z_axis, axis);
        if (!isvecpar(axis, nullptr)) return arc_seen_at_an_angle(arc, out);
        arc_z moved = *arc;
        if (const int code = transform_3d_entity(transform, &moved)) return code;
        qel_arc *made = make_entity<qel_arc>(ent_arc);
        out->reset(made);
        if (arc_z_to_arc(&moved, made)) return ent_impossible;
        made->next = made->prev = nullptr;
        return ent_ok;
    }

    int free_curve(const entity *e, owned_entity<> *out) const {
        if (as_line(e, out)) return ent_ok;
        const bool is_kept = entity_spline(e) || flags & PRJ_BSPLINE;
        return transformed(is_kept ? curve_copy(e) : curve_to_spline(e), out);
    }

    int polygon(const entity *e, owned_entity<> *out) const {
        if (const int code = transformed(curve_copy(e), out)) return code;
        const std::span points = xar_elements(entity_as<polygon_ent>(out->get())->points);
        int count = static_cast<int>(points.size());
        scratch<planar_point> string(count);
        for (int i = 0; i < count; ++i) {
            points[i][2] = 0;
            copy_vector2(points[i], string[i]);
        }
        merge_string_segments(&count, string, merge_tolerance);
        if (count < 2) return ent_degenerate;
        if (count > 2) return ent_ok;
        line_ent *line = make_entity<line_ent>(ent_line);
        point_2to3(string[0], line->end1);
        point_2to3(string[1], line->end2);
        out->reset(line);
        return ent_ok;
    }

    int by_type(const entity *e, owned_entity<> *out) const {
        switch (base_type(e)) {
        case ent_point:
        case ent_line:
        case ent_center_line:
        case ent_polyline:
            return transformed(curve_copy(e), out);
        case ent_arc:
        case ent_circle:
            return planar_arc(e, out);
        case ent_arc_z:
            return arc_in_space(entity_as<arc_z>(e), out);
        case ent_spline:
        case ent_b_spline:
            return free_curve(e, out);
        case ent_ellipse:
        case ent_parabola:
        case ent_hyperbola:
            return as_line(e, out) ? ent_ok : transformed(curve_copy(e), out);
        case ent_polygon:
            return polygon(e, out);
        default:
            return ent_impossible;
        }
    }

    int project(const entity *e, owned_entity<> *out) const {
        if (const int code = by_type(e, out)) return code;
        entity *made = out->get();
        strip_entity_zcoords(made);
        if (!has_finite_points(made)) return ent_impossible;
        if (entity2d_is_degenerate(made)) return ent_degenerate;
        if (entity_spline(made)) return refine_spline(entity_as<spline>(made), merge_tolerance);
        made = out->release();
        replace_one_360_arc(&made);
        out->reset(made);
        return ent_ok;
    }
};

int project_middle(const matrix transform, const entity *e, owned_entity<> *out) {
    if (get_ent_info(e)->geometry_class == class_none) return ent_impossible;
    point_ent *middle = make_entity<point_ent>(ent_point);
    out->reset(middle);
    eval_section_entity(e, 0.5, middle->position, nullptr, nullptr);
    project_point(transform, middle->position, middle->position);
    return is_finite_n(3, middle->position) ? ent_ok : ent_impossible;
}

void put_into_place(owned_entity<> made, entity **e) {
    copy_ent_style(made.get(), *e);
    if (base_type(made.get()) == base_type(*e)) {
        exchange_entities(made.get(), *e);
        return;
    }
    replace_ent(*e, made.get());
    release_sec_entity(*e);
    *e = made.release();
}

} // namespace

int project_entity_to_plane(const matrix transform, entity **e, int flags, int of_model, int scaled) {
    double tolerance = of_model ? get_model_eps() : 1e-4;
    if (scaled) tolerance *= get_transform_scale(transform);
    owned_entity<> made;
    int code = transform && !is_finite_n(12, transform) ? ent_impossible
                                                        : projection{transform, flags, tolerance}.project(*e, &made);
    if (code && flags & PRJ_POINT_IF_DEGENERATE && !project_middle(transform, *e, &made)) code = ent_ok;
    if (!code) put_into_place(std::move(made), e);
    return code;
}

void proj_entity_list_to_plane(const matrix transform, entity **first, int flags, int of_model, int scaled) {
    entity *rest = *first, *last = nullptr;
    *first = nullptr;
    while (rest) {
        entity *e = rest;
        rest = e->next;
        e->next = e->prev = nullptr;
        if (project_entity_to_plane(transform, &e, flags, of_model, scaled))
            release_sec_entity(e);
        else
            link_entity(first, &last, e, 0);
    }
}

int is_entity_proj_line(const entity *e, const matrix transform, vector start, vector end) {
    const double tolerance = 0.1 * get_model_eps();
    const auto eval_projected = [&](double t, vector point, vector tangent) {
        eval_section_entity(e, t, point, tangent, nullptr);
        project_point(transform, point, point);
        project_direction(transform, tangent, tangent);
    };
    vector points[3], tangents[3], chord;
    eval_projected(0, points[0], tangents[0]);
    eval_projected(0.473, points[1], tangents[1]);
    eval_projected(1, points[2], tangents[2]);
    const auto is_long = [&](const vector v) { return vector_length(v) * math_parallel_cosine > tolerance; };
    const bool has_chord = is_long(vsub3(points[2], points[0], chord)) || is_long(vsub3(points[1], points[0], chord));
    const double length = vector_length(chord);
    for (const int i : {0, 2})
        if (has_chord && vector_length(tangents[i]) >= tolerance && !isvecpar(tangents[i], chord))
            return ent_impossible;

    bool fits = true;
    visit_telling_points(e, [&](const vector point) {
        vector way, across;
        project_point(transform, point, way);
        vsub3(way, points[0], way);
        cross(chord, way, across);
        fits = fits && (has_chord ? vector_length(across) <= tolerance * length : vector_length(way) <= tolerance);
    });
    if (!fits) return ent_impossible;
    if (has_chord) return proj_of_entity_is_line(e, transform, start, end) ? ent_ok : ent_impossible;
    lincom(0.5, points[0], 0.5, points[2], start);
    copy_vector(start, end);
    return projection_is_point;
}

int proj_of_entity_is_line(const entity *e, const matrix transform, vector start, vector end) {
    if (is_circular_entity(e)) return proj_of_arc_is_line(e, transform, start, end);
    if (is_conic(e)) return proj_of_conic_is_line(entity_as<conic>(e), transform, start, end);
    planar_point *string = nullptr;
    visit_telling_points(e, [&](const vector point) {
        vector projected;
        project_point(transform, point, projected);
        copy_vector2(projected, *xar_alloc_or_extend(&string, 1, 5));
    });
    int count = xar_count_func(&string);
    merge_string_segments(&count, string, merge_tolerance);
    if (count == 2) {
        point_2to3(string[0], start);
        point_2to3(string[1], end);
    }
    xar_free(&string);
    if (count != 2) return 0;
    if (analytic_ent(e)) return 1;

    // A free curve may turn back between two of these points.
    vector along;
    line_ent line;
    trfcxpntcs(transform, vsub3(end, start, along), along);
    if (normalize_vector(along, along) || project_spline_on_line(e, transform, along, &line)) return 0;
    return store_ends(line, start, end);
}

int proj_of_arc_is_line(const entity *arc, const matrix transform, vector start, vector end) {
    vector normal;
    line_ent line;
    get_normal(arc, normal);
    if (!is_seen_edge_on(transform, normal) || project_arc_on_line(arc, transform, &line)) return 0;
    return store_ends(line, start, end);
}

int proj_of_conic_is_line(const conic *curve, const matrix transform, vector start, vector end) {
    if (is_ellipse(curve)) return proj_of_arc_is_line(curve, transform, start, end);
    vector normal, view, direction;
    line_ent line;
    get_normal(curve, normal);
    if (!is_seen_edge_on(transform, normal) || get_view_direction(transform, view)) return 0;
    cross(normal, view, direction);
    if (project_spline_on_line(curve, transform, direction, &line)) return 0;
    return store_ends(line, start, end);
}

int try_to_project_as_line_new(const matrix transform, const entity *e, double tolerance, line_ent *line) {
    vector normal, point, view, direction;
    const int shape = entity_in_plane_tol(e, normal, point, tolerance, 1);
    if (shape == shape_straight) {
        vector start, end;
        eval_section_entity(e, 0, start, nullptr, nullptr);
        eval_section_entity(e, 1, end, nullptr, nullptr);
        vsub3(end, start, direction);
        return !normalize_vector(direction, direction) && !project_spline_on_line(e, transform, direction, line);
    }
    if (shape != shape_planar || get_view_direction(transform, view) || !isvecnor(normal, view)) return 0;
    if (is_circular_entity(e) || is_ellipse(e)) return !project_arc_on_line(e, transform, line);
    cross(normal, view, direction);
    return !project_spline_on_line(e, transform, direction, line);
}

int project_arc_on_line(const entity *arc, const matrix transform, line_ent *line) {
    turn whole;
    if (!get_turn(arc, &whole)) {
        dbg_err_crash("project_arc_on_line", "entity is not an arc");
        return ent_impossible;
    }
    vector normal, view, direction;
    get_normal(arc, normal);
    if (get_view_direction(transform, view)) return ent_degenerate;
    cross(normal, view, direction);
    if (normalize_vector(direction, direction)) return ent_degenerate;

    outermost_points ends(direction);
    const auto add = [&](double angle) {
        vector point;
        lincom(std::cos(angle), whole.u, std::sin(angle), whole.v, point);
        vadd(whole.center, point, point);
        ends.add(point);
    };
    add(whole.start);
    add(whole.end);
    const double extreme = std::atan2(dot(whole.v, direction), dot(whole.u, direction));
    for (const double angle : {extreme, extreme + std::numbers::pi}) {
        const double near = angle_near_middle(angle, whole.start, whole.end);
        if (whole.start < near && near < whole.end) add(near);
    }
    return ends.store_line(arc, transform, line);
}

int project_spline_on_line(const entity *curve, const matrix transform, const vector direction, line_ent *line) {
    speed_along speed = {curve, direction};
    outermost_points ends(direction);
    double t_before = 0, speed_before = speed(0);
    visit_samples(curve, std::max(get_ent_num_steps(curve), 5), [&](double t, const vector point) {
        ends.add(point);
        const double speed_here = speed(t);
        double turning;
        vector outermost;
        if (speed_before * speed_here < 0 && !findroot(speed_along::evaluate, &turning, t_before, t, &speed)) {
            eval_section_entity(curve, turning, outermost, nullptr, nullptr);
            ends.add(outermost);
        }
        t_before = t;
        speed_before = speed_here;
    });
    return ends.store_line(curve, transform, line);
}

void merge_string_segments(int *count, planar_point *points, double tolerance) {
    if (*count <= 1) return;
    const std::span string(points, static_cast<std::size_t>(*count));
    const auto is_nearer = [&](const planar_point &a, const planar_point &b) {
        return dist2_sqr(a, points[0]) < dist2_sqr(b, points[0]);
    };
    const planar_point &farthest = *std::ranges::max_element(string, is_nearer);
    const double length = dist2d(farthest, points[0]);
    if (!(length >= tolerance)) {
        *count = 0;
        return;
    }
    planar_point direction, first, last;
    vsub(farthest, points[0], direction);
    scvec_n(2, 1 / length, direction, direction);
    copy_vector2(points[0], first);
    copy_vector2(farthest, last);
    double low = 0, high = length;
    for (const planar_point &p : string) {
        planar_point way;
        vsub(p, points[0], way);
        if (!(std::fabs(cross2d(direction, way)) <= tolerance)) return;
        const double position = dot2d(way, direction);
        if (position < low) {
            low = position;
            copy_vector2(p, first);
        }
        if (position > high) {
            high = position;
            copy_vector2(p, last);
        }
    }
    copy_vector2(first, points[0]);
    copy_vector2(last, points[1]);
    *count = 2;
}

int transform_entity_low(entity *e, const matrix transform, int planar) {
    if (!e) return ent_no_such_point;
    const double scale = get_transform_scale(transform);
    const auto move = [&](vector point) {
        trfxpnt(transform, point, point);
        if (planar) point[2] = 0;
    };
    switch (e->type) {
    case ent_point:
        move(entity_as<point_ent>(e)->position);
        break;
    case ent_line:
    case ent_center_line:
    case ent_line_arrow:
    case ent_center_line | ent_variant_2000:
    case ent_line | ent_variant_8000:
        move(entity_as<line_ent>(e)->end1);
        move(entity_as<line_ent>(e)->end2);
        break;
    case ent_arc:
    case ent_inner_arc_arrows:
    case ent_outer_arc_arrows:
    case ent_arc | ent_variant_8000: {
        qel_arc *arc = entity_as<qel_arc>(e);
        transform_arc(arc, arc, transform);
        arc->radius = dist(arc->end1, arc->center);
        if (planar) arc->center[2] = arc->end1[2] = arc->end2[2] = 0;
        break;
    }
    case ent_circle:
    case ent_circle | ent_variant_8000:
        move(entity_as<circle>(e)->center);
        entity_as<circle>(e)->radius *= scale;
        break;
    case ent_csys:
    case ent_csys | ent_variant_2000: {
        csys_ent *csys = entity_as<csys_ent>(e);
        if (!(scale > math_zero_length)) return ent_degenerate;
        trfxtrf(transform, csys->system, csys->system);
        scale_orient(csys->system, 1 / scale, csys->system);
        if (planar) csys->system[11] = 0;
        break;
    }
    }
    return ent_ok;
}

void line_to_points(const line_ent *line, double z, const matrix transform, vector ends[2]) {
    const bool forwards = line->flip == 1;
    copy_vector(forwards ? line->end1 : line->end2, ends[0]);
    copy_vector(forwards ? line->end2 : line->end1, ends[1]);
    for (int i = 0; i < 2; ++i) {
        ends[i][2] += z;
        trfxpnt(transform, ends[i], ends[i]);
    }
}
