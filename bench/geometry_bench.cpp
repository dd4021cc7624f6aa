/*
 * Times the library's curve routines against Open CASCADE, GSL and SISL on the same tasks:
 * evaluation, interpolation, crossings, nearest points and lengths. Curves come from random
 * numbers with a fixed seed and are built once in our form and once in the other library's, so
 * both sides work on the same shape. Building and releasing curves stays outside the timed loops,
 * while result arrays that a call allocates are freed inside them. For crossings, the counts of
 * both libraries are also compared before our side is timed. Each namespace hands its pairs to
 * compare when its constants are initialised.
 */
#include "compare.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_life.h"
#include "geometry/relations/intersections.h"
#include "geometry/relations/perpendicular_feet.h"
#include "geometry/shapes/lengths.h"

#include "base/growable_array.h"

#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <gsl/gsl_spline.h>
#include <sisl.h>

#include <algorithm>
#include <array>
#include <random>
#include <vector>

namespace {

// The engine starts anew from the same seed in each call, so equal arguments give equal numbers,
// which is how two benchmarks get the same curve without sharing it. Other limits only stretch the
// same sequence: a number that is 0.5 between 0 and 1 is 23.5 between 0 and 47.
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
    // Made from count, which therefore has to be declared first: members are initialised in the
    // order of their declarations.
    std::vector<double> coordinates = random_numbers(3 * count, 0, 100);

    b_spline *ours() const {
        b_spline *made = alloc_b_spline();
        xar_append(&made->ctrl_pts, count, reinterpret_cast<const vector *>(coordinates.data()));
        // A cubic curve needs count + 4 knots, with the first and last value four times each. For
        // 50 points the clamp gives four times 0, then 1 to 46, then four times 47: 54 knots.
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
        // The same knots in the other form, each value once with its multiplicity. For 50 points
        // these are 48 values from 0 to 47, and 4 + 46 + 4 = 54. The arrays count from 1.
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
    // Here parameters run over the knots, up to points - 3 = 47, while by_entity passes values
    // from 0 to 1. With the same seed, each u is 47 times the t at the same place in the other
    // list.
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
    // The first point stays at the origin. x steps back at every second point, y at every third
    // and z at every fourth: at i = 6, x and y go back and z goes forward. Each step is at least
    // 0.1, so neighbours never coincide.
    for (int i = 1; i < count; ++i)
        for (int k = 0; k < 3; ++k)
            points[i][k] = points[i - 1][k] + steps[3 * i + k] * (i % (k + 2) ? 1 : -1);
    return points;
}

spline *our_spline() {
    spline *made = alloc_spline();
    for (const vector_values &point : walk())
        xar_append(&made->points, 1, reinterpret_cast<const vector *>(point.data()));
    // Makes room for one tangent at each point before the spline is interpolated.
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
        // The parameter is the sum of the chords so far, beginning with 0. GSL needs strictly
        // increasing parameters, which holds because neighbouring points of the walk are apart.
        for (int i = 1; i < count; ++i)
            params[i] = params[i - 1] + dist(points[i].data(), points[i - 1].data());
        interpolate();
    }
    ~gsl_curve() {
        for (gsl_spline *one : splines)
            gsl_spline_free(one);
    }
    // Solves for all three coordinates from arrays that are already filled. It can be repeated on
    // the same splines, so by_gsl times this work without the allocation.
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
    // The accelerator remembers the interval that was found last. One is enough for all three
    // splines because they share their parameters: after the first search at a u, the other five
    // calls find their interval at once.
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

// Curves in the plane: their crossings, and the points on them that are nearest to others.
namespace crossings {

constexpr int points = 50;
constexpr double tolerance = 1e-6;

// Both libraries' form of a curve that runs from left to right, or anywhere when it winds.
struct planar_curve {
    b_spline *ours = alloc_b_spline();
    SISLCurve *theirs;

    // Without x the points stand 2 apart, from 0 to 98 for 50 of them, so the curve runs from left
    // to right. With x it may turn back and cross itself.
    planar_curve(const double *y, const double *x, int count = points) {
        std::vector<double> coordinates, knots;
        for (int i = 0; i < count; ++i) {
            const vector point = {x ? x[i] : 2.0 * i, y[i], 0};
            xar_append(&ours->ctrl_pts, 1, &point);
            coordinates.insert(coordinates.end(), {point[0], point[1]});
        }
        for (int i = 0; i < count + 4; ++i) {
            knots.push_back(std::clamp(i - 3, 0, count - 3));
            xar_append(&ours->knots, 1, &knots.back());
        }
        // Order 4 means cubic, and the 2 says that a point has two coordinates, which is why z is
        // left out above. The last 1 makes SISL copy both arrays, as the vectors end with the
        // constructor.
        theirs = newCurve(count, 4, knots.data(), coordinates.data(), 1, 2, 1);
    }
    // The destructor frees both forms, so a copy would free them a second time.
    planar_curve(const planar_curve &) = delete;
    planar_curve &operator=(const planar_curve &) = delete;
    ~planar_curve() {
        free_b_spline(ours);
        freeCurve(theirs);
    }
};

int count_ours(const planar_curve &a, const planar_curve &b) {
    vector *found = nullptr;
    param_pair *params = nullptr;
    const int count = entity_x_entity(a.ours, b.ours, tolerance, &found, &params);
    xar_free(&found);
    xar_free(&params);
    return count;
}

int count_theirs(const planar_curve &a, const planar_curve &b) {
    int count = 0, curves = 0, status = 0;
    double *on_a = nullptr, *on_b = nullptr;
    SISLIntcurve **common = nullptr;
    // SISL reports single crossings and common stretches separately. Only the crossings are
    // counted, but the list of stretches has to be freed as well. SISL allocates the parameter
    // arrays with malloc, hence std::free.
    s1857(a.theirs, b.theirs, 0, tolerance, &count, &on_a, &on_b, &curves, &common, &status);
    std::free(on_a);
    std::free(on_b);
    if (common) freeIntcrvlist(common, curves);
    return count;
}

// Whether we find as many crossings of random curves as they do.
bool none_is_missing() {
    constexpr int pairs = 200, count = 12;
    const std::vector<double> numbers = random_numbers(pairs * 4 * count, 0, 100);
    for (int i = 0; i < pairs; ++i) {
        const double *own = &numbers[i * 4 * count];
        // Each pair takes 48 numbers: 12 heights and 12 x values for a, then the same for b. As x
        // is random too, these curves wind, unlike those that are timed.
        const planar_curve a(own, own + count, count), b(own + 2 * count, own + 3 * count, count);
        // Only a lower count of ours fails the check; finding more than SISL is accepted.
        if (count_ours(a, b) < count_theirs(a, b)) return false;
    }
    return true;
}

struct curve_pair {
    // Declared before the curves, which read it when they are built: the first 50 heights go to a,
    // the other 50 to b.
    std::vector<double> heights = random_numbers(2 * points, 0, 100);
    planar_curve a{heights.data(), nullptr}, b{&heights[points], nullptr};
};

void by_entities(benchmark::State &state) {
    // The static makes the check over 200 pairs run once, however often the benchmark is called,
    // and before the clock starts. For the pair that is timed, the counts then have to be equal,
    // not just high enough.
    static const bool is_complete = none_is_missing();
    const curve_pair curves;
    if (!is_complete || count_ours(curves.a, curves.b) != count_theirs(curves.a, curves.b))
        return state.SkipWithError("crossings are missing");
    for (auto _ : state)
        benchmark::DoNotOptimize(count_ours(curves.a, curves.b));
    state.counters["crossings"] = count_ours(curves.a, curves.b);
}
void by_sisl(benchmark::State &state) {
    const curve_pair curves;
    for (auto _ : state)
        benchmark::DoNotOptimize(count_theirs(curves.a, curves.b));
}

// Calls find(point) for 200 points around the curve.
template <class Find> void visit_points(Find find) {
    static const std::vector<double> coordinates = random_numbers(2 * 200, 0, 100);
    for (std::size_t i = 0; i < coordinates.size(); i += 2) {
        vector point = {coordinates[i], coordinates[i + 1], 0};
        find(point);
    }
}

void feet_by_entities(benchmark::State &state) {
    const curve_pair curves;
    for (auto _ : state)
        visit_points([&](vector point) {
            double t = 0;
            normal_to_entity(curves.a.ours, point, nullptr, &t, nullptr);
            benchmark::DoNotOptimize(t);
        });
}
void feet_by_sisl(benchmark::State &state) {
    const curve_pair curves;
    for (auto _ : state)
        visit_points([&](vector point) {
            int count = 0, stretches = 0, status = 0;
            double *params = nullptr;
            SISLIntcurve **common = nullptr;
            // The 2 makes SISL read only the x and y of the point. Each call allocates its results
            // anew, so they are freed for each of the 200 points, within the time.
            s1953(curves.a.theirs, point, 2, 0, tolerance, &count, &params, &stretches, &common, &status);
            benchmark::DoNotOptimize(params);
            std::free(params);
            if (common) freeIntcrvlist(common, stretches);
        });
}

const int comparisons[] = {
    compare("all crossings of two B-splines", by_entities, "SISL", by_sisl, 0.5),
    compare("the nearest foot on one for 200 points", feet_by_entities, "SISL", feet_by_sisl, 0.3),
};

} // namespace crossings

namespace lengths {

constexpr int points = 50;

void by_entity(benchmark::State &state) {
    b_spline *curve = free_curve{points}.ours();
    double length = 0;
    for (auto _ : state) {
        ent_length_tol(curve, 1e-6, &length);
        benchmark::DoNotOptimize(length);
    }
    // Both benchmarks report the length that they found last, so it can be seen whether the two
    // agree on the same curve and not only which is faster.
    state.counters["length"] = length;
    free_b_spline(curve);
}

void by_open_cascade(benchmark::State &state) {
    const GeomAdaptor_Curve curve(free_curve{points}.theirs());
    double length = 0;
    for (auto _ : state) {
        length = GCPnts_AbscissaPoint::Length(curve, 1e-6);
        benchmark::DoNotOptimize(length);
    }
    state.counters["length"] = length;
}

const int comparisons[] = {
    compare("the length of a B-spline to 1e-6", by_entity, "Open CASCADE", by_open_cascade, 0.6),
};

} // namespace lengths
