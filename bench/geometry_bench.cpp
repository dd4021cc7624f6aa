#include "compare.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_life.h"

#include "base/growable_array.h"

#include <Geom_BSplineCurve.hxx>

#include <algorithm>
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
