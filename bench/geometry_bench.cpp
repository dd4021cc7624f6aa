#include "compare.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_life.h"

#include "base/growable_array.h"

#include <Geom_BSplineCurve.hxx>
#include <gsl/gsl_spline.h>

#include <algorithm>
#include <array>
#include <random>
#include <vector>

namespace {

std::vector<double> random_numbers(int count, double low, double high) {
    std::mt19937_64 engine(7);
    std::uniform_real_distribution<double> number(low, high);
    std::vector<double> numbers(count);
    for (double &n : numbers)
        n = number(engine);
    return numbers;
}

using vector_values = std::array<double, 3>;

// The control points and the inner knots 1, 2, 3 ... of a cubic curve.
struct free_curve {
    int count;
    std::vector<double> coordinates = random_numbers(3 * count, 0, 100);

    b_spline *ours() const {
        b_spline *made = alloc_b_spline();
        xar_append(&made->ctrl_pts, count, reinterpret_cast<const vector *>(coordinates.data()));
        for (int i = 0; i < count + 4; ++i)
            *xar_extend(&made->knots, 1) = std::clamp(i - 3, 0, count - 3);
        return made;
    }
    Handle(Geom_BSplineCurve) theirs() const {
        TColgp_Array1OfPnt points(1, count);
        TColStd_Array1OfReal knots(1, count - 2);
        TColStd_Array1OfInteger multiplicities(1, count - 2);
        for (int i = 0; i < count; ++i)
            points.SetValue(i + 1, gp_Pnt(coordinates[3 * i], coordinates[3 * i + 1], coordinates[3 * i + 2]));
        for (int i = 0; i < count - 2; ++i) {
            knots.SetValue(i + 1, i);
            multiplicities.SetValue(i + 1, i == 0 || i == count - 3 ? 4 : 1);
        }
        return new Geom_BSplineCurve(points, knots, multiplicities, 3);
    }
};

} // namespace

namespace evaluation {

constexpr int count = 100'000, points = 50;

void by_entity(benchmark::State &state) {
    const std::vector<double> params = random_numbers(count, 0, 1);
    b_spline *curve = free_curve{points}.ours();
    for (auto _ : state)
        for (const double t : params) {
            vector point, first, second;
            eval_section_entity(curve, t, point, first, second);
            benchmark::DoNotOptimize(second);
        }
    free_b_spline(curve);
}

void by_open_cascade(benchmark::State &state) {
    const std::vector<double> params = random_numbers(count, 0, points - 3);
    const Handle(Geom_BSplineCurve) curve = free_curve{points}.theirs();
    for (auto _ : state)
        for (const double u : params) {
            gp_Pnt point;
            gp_Vec first, second;
            curve->D2(u, point, first, second);
            benchmark::DoNotOptimize(second);
        }
}

const int comparisons[] = {
    compare("100,000 points of a B-spline with derivatives", by_entity, "Open CASCADE", by_open_cascade, 0.6),
};

} // namespace evaluation

namespace interpolation {

constexpr int count = 10'000, evaluations = 100'000;

// A walk through space, whose steps have a length.
std::vector<vector_values> walk() {
    const std::vector<double> steps = random_numbers(3 * count, 0.1, 1);
    std::vector<vector_values> points(count);
    for (int i = 1; i < count; ++i)
        for (int k = 0; k < 3; ++k)
            points[i][k] = points[i - 1][k] + steps[3 * i + k] * (i % (k + 2) ? 1 : -1);
    return points;
}

spline *our_spline() {
    spline *made = alloc_spline();
    for (const vector_values &point : walk())
        xar_append(&made->points, 1, reinterpret_cast<const vector *>(point.data()));
    xar_resize(&made->tangents, count);
    interpolate_spline(made);
    return made;
}

// One spline for each coordinate, over the same parameters.
struct gsl_curve {
    std::vector<double> params = std::vector<double>(count), coordinates[3];
    gsl_spline *splines[3];

    gsl_curve() {
        const std::vector<vector_values> points = walk();
        for (int k = 0; k < 3; ++k) {
            splines[k] = gsl_spline_alloc(gsl_interp_cspline, count);
            for (const vector_values &point : points)
                coordinates[k].push_back(point[k]);
        }
        for (int i = 1; i < count; ++i)
            params[i] = params[i - 1] + dist(points[i].data(), points[i - 1].data());
        interpolate();
    }
    ~gsl_curve() {
        for (gsl_spline *one : splines)
            gsl_spline_free(one);
    }
    void interpolate() {
        for (int k = 0; k < 3; ++k)
            gsl_spline_init(splines[k], params.data(), coordinates[k].data(), count);
    }
};

void by_spline(benchmark::State &state) {
    spline *curve = our_spline();
    for (auto _ : state)
        interpolate_spline(curve);
    release_spline(curve);
}
void by_gsl(benchmark::State &state) {
    gsl_curve curve;
    for (auto _ : state)
        curve.interpolate();
}

void points_by_spline(benchmark::State &state) {
    const std::vector<double> params = random_numbers(evaluations, 0, 1);
    spline *curve = our_spline();
    for (auto _ : state)
        for (const double t : params) {
            vector point, first;
            eval_section_entity(curve, t, point, first, nullptr);
            benchmark::DoNotOptimize(first);
        }
    release_spline(curve);
}
void points_by_gsl(benchmark::State &state) {
    gsl_curve curve;
    const std::vector<double> params = random_numbers(evaluations, 0, curve.params.back());
    gsl_interp_accel *accelerator = gsl_interp_accel_alloc();
    for (auto _ : state)
        for (const double u : params) {
            vector point, first;
            for (int k = 0; k < 3; ++k) {
                point[k] = gsl_spline_eval(curve.splines[k], u, accelerator);
                first[k] = gsl_spline_eval_deriv(curve.splines[k], u, accelerator);
            }
            benchmark::DoNotOptimize(point);
            benchmark::DoNotOptimize(first);
        }
    gsl_interp_accel_free(accelerator);
}

const int comparisons[] = {
    compare("a spline through 10,000 points in space", by_spline, "GSL", by_gsl, 0.4),
    compare("100,000 points and tangents of that spline", points_by_spline, "GSL", points_by_gsl, 0.7),
};

} // namespace interpolation
