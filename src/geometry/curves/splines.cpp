#include "geometry/curves/splines.h"
#include "base/growable_array.h"
#include "geometry/curves/knot_search.h"
#include "geometry/curves/tolerances.h"
#include "math/outlines.h"

#include <utility>

void eval_spline(const spline *curve, double t, int normalised, vector point, vector first, vector second) {
    const double *params = curve->params;
    const int last = xar_count_func(&params) - 1;
    if (last < 1) return;
    const double range = params[last] - params[0];
    if (normalised) t = params[0] + t * range;
    if (curve->kind == spline_periodic && !(t >= params[0] && t < params[last]) && range > 0)
        t -= range * std::floor((t - params[0]) / range);

    // The interval; what lies beyond the ends belongs to the first or the last one.
    const int i = count_up_to(t, params + 1, last - 1);
    const double length = params[i + 1] - params[i], h = length == 0 ? 1 : length;
    double values[3][4];
    hermite3((t - params[i]) / h, values[0], first ? values[1] : nullptr, second ? values[2] : nullptr);
    const auto combine = [&](const double basis[4], double scale, vector out) {
        if (!out) return;
        vector ends, tangents;
        lincom(basis[0], curve->points[i], basis[1], curve->points[i + 1], ends);
        lincom(h * basis[2], curve->tangents[i], h * basis[3], curve->tangents[i + 1], tangents);
        lincom(scale, ends, scale, tangents, out);
    };
    const double speed = normalised ? range / h : 1 / h;
    combine(values[0], 1, point);
    combine(values[1], speed, first);
    combine(values[2], speed * speed, second);
}

void hermite3(double s, double *values, double *first, double *second) {
    const double d = 1 - s, e = s * d;
    if (values) {
        values[0] = 2 * d * e + d * d;
        values[1] = 1 - values[0];
        values[2] = d * e;
        values[3] = -s * e;
    }
    if (first) {
        first[0] = -6 * e;
        first[1] = 6 * e;
        first[2] = d - 3 * e;
        first[3] = first[2] - (d - s);
    }
    if (second) {
        second[0] = -6 * (d - s);
        second[1] = 6 * (d - s);
        second[2] = -1 - 3 * (d - s);
        second[3] = second[2] + 2;
    }
}

void get_spline_point_param(const spline *curve, int index, double *t) {
    const double *params = curve->params, first = params[0], last = params[xar_count_func(&params) - 1];
    *t = last == first ? 0 : (params[index] - first) / (last - first);
}

double get_spl_pnts_redef_eps() {
    return get_model_size() * 1e-9;
}

int pnts_too_close_for_spline(const vector a, const vector b) {
    return dist(a, b) < get_spl_pnts_redef_eps();
}

void pnt_array_outline(vector *const *points, outline box) {
    for (int i = 0; i < xar_count_func(points); ++i)
        update_box(box, (*points)[i], i == 0);
}

void pnt_huge_array_outline(vector *const *const *arrays, outline box) {
    int is_first = 1;
    for (vector *points : xar_elements(*arrays))
        for (const vector &point : xar_elements(points))
            update_box(box, point, std::exchange(is_first, 0));
}
