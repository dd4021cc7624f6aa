#include "geometry/curves/spline_edits.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/curves/b_spline_edits.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr double crowded = 0.01; // of a segment: a point that is nearer to a new end is left out

int exchange_bits(int kind, int first, int second) {
    const int rest = kind & ~(first | second);
    return rest | (kind & first ? second : 0) | (kind & second ? first : 0);
}

// Keeps the elements with these ascending indices. An array that is yet to be computed may be shorter.
template <class T> void keep_elements(T **array, const std::vector<int> &kept) {
    const int count = xar_count_func(array);
    int used = 0;
    for (const int index : kept)
        if (index < count) std::memmove(*array + used++, *array + index, sizeof(T));
    xar_resize(array, used);
}

// Whether a spline has a shape already, and not only the points for one.
bool is_interpolated(const spline *curve) {
    const int count = xar_count_func(&curve->points);
    return count > 1 && xar_count_func(&curve->params) == count && xar_count_func(&curve->tangents) == count &&
           curve->params[0] < curve->params[count - 1];
}

// Leaves out the points between which the curve stands still. At a corner there are two as well, with the directions
// from before it and behind it; both stay.
void merge_still_segments(spline *curve, double tolerance) {
    const double *params = curve->params;
    const int last = xar_count_func(&params) - 1;
    const auto stands_still = [&](int a, int b) {
        const double *before = curve->tangents[a], *behind = curve->tangents[b], own = params[b] - params[a];
        const double around = params[std::min(b + 1, last)] - params[std::max(a - 1, 0)];
        return dist(curve->points[a], curve->points[b]) < tolerance && own * vector_length(before) < tolerance &&
               own * vector_length(behind) < tolerance && around * dist(before, behind) < tolerance;
    };
    std::vector<int> kept = {0};
    for (int i = 1; i <= last; ++i) {
        if (!stands_still(kept.back(), i))
            kept.push_back(i);
        else if (i == last && kept.size() > 1)
            kept.back() = last;
    }
    keep_elements(&curve->points, kept);
    keep_elements(&curve->tangents, kept);
    keep_elements(&curve->params, kept);
}

// Writes the piece from u0 to u1, which are stored parameters, into result, which may be the curve itself.
void cut_out(const spline *curve, double u0, double u1, spline *result) {
    const double *params = curve->params;
    const int last = xar_count_func(&params) - 1;
    // What stays are the points from first to end - 1.
    int first = static_cast<int>(std::upper_bound(params, params + last + 1, u0) - params);
    int end = static_cast<int>(std::lower_bound(params, params + last + 1, u1) - params);
    const auto segment_length = [&](int i) {
        i = std::clamp(i, 0, last - 1);
        return params[i + 1] - params[i];
    };
    if (first < end && params[first] - u0 < crowded * segment_length(first - 1)) ++first;
    if (first < end && u1 - params[end - 1] < crowded * segment_length(end - 1)) --end;

    const int inner = std::max(end - first, 0);
    vector *points = xar_alloc<vector>(inner + 2, 4), *tangents = xar_alloc<vector>(inner + 2, 4);
    double *new_params = xar_alloc<double>(inner + 2, 4);
    for (const int i : {0, inner + 1}) {
        new_params[i] = i ? u1 : u0;
        eval_spline(curve, new_params[i], 0, points[i], tangents[i], nullptr);
    }
    for (int i = 0; i < inner; ++i) {
        copy_vector(curve->points[first + i], points[i + 1]);
        copy_vector(curve->tangents[first + i], tangents[i + 1]);
        new_params[i + 1] = params[first + i];
    }
    clean_spline(result);
    result->points = points;
    result->tangents = tangents;
    result->params = new_params;
}

// A periodic spline as one with ends, which goes round several times.
owned_entity<spline> unrolled(const spline *periodic, int turns) {
    const int segments = xar_count_func(&periodic->params) - 1;
    const double period = periodic->params[segments] - periodic->params[0];
    owned_entity<spline> made(alloc_spline());
    made->kind = spline_both_tangents;
    resize_spline(made.get(), turns * segments + 1);
    for (int i = 0; i <= turns * segments; ++i) {
        copy_vector(periodic->points[i % segments], made->points[i]);
        copy_vector(periodic->tangents[i % segments], made->tangents[i]);
        made->params[i] = periodic->params[i % segments] + i / segments * period;
    }
    return made;
}

// 0 when it goes round too often for an array of points.
int cut_out_of_periodic(const spline *curve, double u0, double u1, spline *result) {
    const int segments = xar_count_func(&curve->params) - 1;
    const double start = curve->params[0], period = curve->params[segments] - start;
    const double skipped = std::floor((u0 - start) / period) * period;
    const double turns = std::ceil((u1 - skipped - start) / period);
    if (!(turns * segments < xar_largest_count(sizeof(vector)) - 2)) return 0;
    const bool is_whole = std::fabs(u1 - u0 - period) <= 1e-9 * period;
    const owned_entity<spline> source = unrolled(curve, std::max(static_cast<int>(turns), 1));
    cut_out(source.get(), u0 - skipped, u1 - skipped, result);
    result->kind = is_whole ? spline_periodic : spline_both_tangents;
    return 1;
}

} // namespace

void reverse_spline(spline *curve) {
    curve->flip = -curve->flip;
    if (curve->kind != spline_periodic) {
        curve->kind = exchange_bits(curve->kind, spline_start_tangent, spline_end_tangent);
        curve->kind = exchange_bits(curve->kind, spline_natural_start, spline_natural_end);
    }
    if (!xar_count_func(&curve->points)) return;
    xar_flip(curve->points);
    if (curve->tangents) xar_flip(curve->tangents);
    for (vector &tangent : xar_elements(curve->tangents))
        scvec(-1, tangent, tangent);
    if (!xar_count_func(&curve->params)) return;
    const double length = *xar_last(&curve->params);
    xar_flip(curve->params);
    for (double &param : xar_elements(curve->params))
        param = length - param;
}

void reverse_entity(entity *e) {
    switch (base_type(e)) {
    case ent_line:
    case ent_center_line:
    case ent_symmetry_line:
    case ent_axis:
        std::swap(entity_as<line_ent>(e)->end1, entity_as<line_ent>(e)->end2);
        return;
    case ent_spline:
        reverse_spline(entity_as<spline>(e));
        flip_entity(e);
        return;
    case ent_b_spline:
        reverse_b_spline(entity_as<b_spline>(e));
        flip_entity(e);
        return;
    }
    if (get_ent_info(e)->properties & ent_has_flip) {
        flip_entity(e);
        dbg_print_info("reverse_ent", "had to reverse ent (type %s) via flip *= -1", get_3d_ent_name(e->type));
    } else if (get_run_mode()) {
        dbg_err_syserr("reverse_ent", "entity type %s (%d) has no flip!", get_3d_ent_name(e->type), e->type);
    }
}

void rm_ext_spl_points(spline *curve, double tolerance, double end_tolerance) {
    const int last = xar_count_func(&curve->points) - 1;
    if (last < 1) return;
    std::vector<int> kept = {0};
    for (int i = 1; i < last; ++i)
        if (!(dist(curve->points[kept.back()], curve->points[i]) < tolerance)) kept.push_back(i);
    const bool ends_coincide = dist(curve->points[kept.back()], curve->points[last]) < end_tolerance;
    if (ends_coincide && kept.size() > 1) kept.back() = last; // which keeps its place
    if (!ends_coincide) kept.push_back(last);
    keep_elements(&curve->points, kept);
    keep_elements(&curve->tangents, kept);
    keep_elements(&curve->params, kept);
}

int refine_spline(spline *curve, double tolerance) {
    if (!curve) return ent_impossible;
    const int count = xar_count_func(&curve->points);
    const bool has_shape = is_interpolated(curve);
    if (has_shape)
        merge_still_segments(curve, tolerance);
    else
        rm_ext_spl_points(curve, tolerance, tolerance);
    const int left = xar_count_func(&curve->points);
    if (left < 2) return ent_degenerate;
    return left < count && !has_shape ? interpolate_spline(curve) : ent_ok;
}

int trim_spline(const spline *curve, double t0, double t1, spline *result) {
    return trim_reverse_spline(curve, t0, t1, 0, result);
}

int trim_reverse_spline(const spline *curve, double t0, double t1, int reverse, spline *result) {
    const int last = xar_count_func(&curve->params) - 1;
    if (last < 1 || !std::isfinite(t0) || !std::isfinite(t1)) return 0;
    const bool is_reversed = reverse && t1 < t0;
    const double start = curve->params[0], end = curve->params[last];
    const auto [low, high] = std::minmax(t0, t1);
    const double u0 = (1 - low) * start + low * end, u1 = (1 - high) * start + high * end;
    if (curve->kind == spline_periodic && end > start) {
        if (!cut_out_of_periodic(curve, u0, u1, result)) return 0;
    } else {
        cut_out(curve, u0, u1, result);
        result->kind = spline_both_tangents;
    }
    if (is_reversed) {
        reverse_spline(result);
        result->flip = 1;
    }
    return 1;
}
