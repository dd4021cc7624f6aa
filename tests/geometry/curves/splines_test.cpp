#include "base/growable_array.h"
#include "geometry/curves/spline_edits.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_copies.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

owned<spline> through(std::initializer_list<point_values> points, int kind = spline_free_ends) {
    owned<spline> made(alloc_spline());
    made->kind = kind;
    for (const point_values &point : points)
        point.store(*xar_extend(&made->points, 1));
    xar_resize(&made->tangents, static_cast<int>(points.size()));
    return made;
}

owned<spline> copy_of(const spline *curve) {
    return owned<spline>(entity_as<spline>(curve_copy(curve)));
}

std::vector<point_values> stored(vector *points) {
    std::vector<point_values> all;
    for (const vector &point : xar_elements(points))
        all.push_back({point[0], point[1], point[2]});
    return all;
}

// The derivatives of an order on both sides of a point.
void expect_continuous(const spline *curve, int point, int order) {
    const double t = curve->params[point], h = 1e-7;
    vector before[3], after[3];
    eval_spline(curve, t - h, 0, before[0], before[1], before[2]);
    eval_spline(curve, t + h, 0, after[0], after[1], after[2]);
    EXPECT_THAT(after[order], near(before[order], 1e-5)) << "point " << point << ", derivative " << order;
}

void expect_same_third_derivative(const spline *curve, int point) {
    const double middle = curve->params[point], h = 0.1;
    vector second[4];
    for (const int i : {0, 1, 2, 3})
        eval_spline(curve, middle + (i - 1.5) * h, 0, nullptr, nullptr, second[i]);
    for (const int k : {0, 1, 2})
        EXPECT_NEAR(second[3][k] - second[2][k], second[1][k] - second[0][k], 1e-10) << "point " << point;
}

const std::initializer_list<point_values> bends = {{0, 0, 1}, {2, 3, 0}, {5, 3, -1}, {6, 0, 0}, {9, -2, 3}};
const std::initializer_list<point_values> ring = {{0, 0}, {4, 1, 1}, {5, 5}, {1, 4}, {0, 0}};

} // namespace

TEST(Splines, CurvatureIsContinuousForAllEnds) {
    const int kinds[] = {spline_free_ends,
                         spline_start_tangent,
                         spline_end_tangent,
                         spline_both_tangents,
                         spline_natural_start | spline_natural_end,
                         spline_start_tangent | spline_natural_end};
    for (const int kind : kinds) {
        SCOPED_TRACE(kind);
        const owned<spline> curve = through(bends, kind);
        put_3d_vector(0, 5, 0, curve->tangents[0]);
        put_3d_vector(3, 0, 4, curve->tangents[4]);
        ASSERT_EQ(interpolate_spline(curve.get()), 0);
        for (int i = 0; i < 5; ++i)
            EXPECT_THAT(eval(curve.get(), curve->params[i] / curve->params[4]).point, near(curve->points[i], 1e-12));
        for (int i = 1; i < 4; ++i)
            for (const int order : {0, 1, 2})
                expect_continuous(curve.get(), i, order);

        const double unit_start[] = {0, 1, 0}, unit_end[] = {0.6, 0, 0.8}, zero[] = {0, 0, 0};
        if (kind & spline_start_tangent) {
            EXPECT_THAT(curve->tangents[0], near(unit_start));
        }
        if (kind & spline_end_tangent) {
            EXPECT_THAT(curve->tangents[4], near(unit_end));
        }
        if (kind & spline_natural_start) {
            EXPECT_THAT(eval(curve.get(), 0).second, near(zero, 1e-10));
        }
        if (kind & spline_natural_end) {
            EXPECT_THAT(eval(curve.get(), 1).second, near(zero, 1e-10));
        }
        if (!(kind & (spline_start_tangent | spline_natural_start))) expect_same_third_derivative(curve.get(), 1);
        if (!(kind & (spline_end_tangent | spline_natural_end))) expect_same_third_derivative(curve.get(), 3);
    }
}

TEST(Splines, PeriodicCurveIsSmoothWhereItCloses) {
    const std::initializer_list<point_values> triangle = {{0, 0}, {4, 1, 1}, {1, 4}, {0, 0}},
                                              there_and_back = {{0, 0}, {4, 1}, {0, 0}};
    for (const auto &points : {ring, triangle, there_and_back}) {
        const owned<spline> curve = through(points, spline_periodic);
        ASSERT_EQ(interpolate_spline(curve.get()), 0);
        for (int i = 0; i < int(points.size()); ++i)
            for (const int order : {0, 1, 2})
                expect_continuous(curve.get(), i, order);
        EXPECT_THAT(eval(curve.get(), 1.3).point, near(eval(curve.get(), 0.3).point, 1e-12));
    }
}

TEST(Splines, FewPointsMakeALineOrAParabola) {
    const owned<spline> line = through({{1, 2}, {4, 6}});
    ASSERT_EQ(interpolate_spline(line.get()), 0);
    const double slope[] = {0.6, 0.8, 0};
    EXPECT_THAT(line->tangents[0], near(slope));
    EXPECT_THAT(line->tangents[1], near(slope));

    // For all two-point ends: the end without a condition lets the segment be a parabola.
    for (const int kind : {spline_start_tangent, spline_end_tangent}) {
        const owned<spline> arch = through({{0, 0}, {2, 0}}, kind);
        for (vector &tangent : xar_elements(arch->tangents))
            put_3d_vector(0, 1, 0, tangent);
        ASSERT_EQ(interpolate_spline(arch.get()), 0);
        vector sum;
        vadd(arch->tangents[0], arch->tangents[1], sum);
        EXPECT_THAT(sum, ElementsAre(2, 0, 0));
    }

    const owned<spline> parabola = through({{0, 0}, {1, 3}, {5, 2}});
    ASSERT_EQ(interpolate_spline(parabola.get()), 0);
    EXPECT_THAT(eval(parabola.get(), 0.9).second, near(eval(parabola.get(), 0.1).second, 1e-10));
}

// Rows and columns of a grid are curves like single ones.
TEST(Splines, GridsAreInterpolatedBothWays) {
    constexpr int rows = 4, columns = 5, dim = 2;
    samples random;
    double points[rows * columns * dim], params[] = {0, 1, 2.5, 3, 5};
    random.fill(rows * columns * dim, points);
    for (const bool along_rows : {true, false}) {
        double tangents[rows * columns * dim] = {};
        ASSERT_EQ(compute_spline({columns, rows, dim, along_rows}, points, params, spline_free_ends, tangents), 0);
        const int length = along_rows ? columns : rows;
        for (int curve = 0; curve < (along_rows ? rows : columns); ++curve)
            for (int k = 0; k < dim; ++k) {
                const auto place = [&](int i) {
                    return ((along_rows ? curve * columns + i : i * columns + curve)) * dim + k;
                };
                double single[columns], expected[columns] = {};
                for (int i = 0; i < length; ++i)
                    single[i] = points[place(i)];
                compute_spline({length, 1, 1, 1}, single, params, spline_free_ends, expected);
                for (int i = 0; i < length; ++i)
                    EXPECT_NEAR(tangents[place(i)], expected[i], 1e-12);
            }
    }
}

TEST(Splines, WhatCantBeInterpolatedStays) {
    const struct {
        owned<spline> curve;
        int code;
    } cases[] = {
        {through({{1, 1}}), 3},
        {through({{0, 0}, {1, 1}, {1, 1}, {2, 0}}), 3},
        {through({{0, 0}, {not_a_number, 1}, {2, 0}}), 3},
        {through({{0, 0}, {infinite, 1}, {2, 0}}), 3},
    };
    for (const auto &[curve, code] : cases) {
        EXPECT_EQ(interpolate_spline(curve.get()), code);
        EXPECT_EQ(xar_count_func(&curve->params), 0);
    }
    const owned<spline> lacking = through(bends, spline_end_tangent);
    xar_resize(&lacking->tangents, 1);
    EXPECT_EQ(interpolate_spline(lacking.get()), 25);

    const owned<spline> coincident = through({{0, 0}, {1, 1}, {1, 1}, {2, 0}});
    interp_degen_spline(coincident.get());
    EXPECT_THAT(xar_elements(coincident->params), Pointwise(DoubleEq(), {0., 1 / 3., 2 / 3., 1.}));
    EXPECT_THAT(eval(coincident.get(), 1 / 3.).point, ElementsAre(1, 1, 0));
}

TEST(Splines, ReversedCurveRunsBack) {
    for (const sample_entity &sample : sample_entities()) {
        if (base_type(sample.curve.get()) != ent_spline) continue;
        SCOPED_TRACE(sample.name);
        const owned<spline> reversed = copy_of(entity_as<spline>(sample.curve.get()));
        reverse_spline(reversed.get());
        for (int i = 0; i <= 20; ++i)
            EXPECT_THAT(eval(reversed.get(), i / 20.).point, near(eval(sample.curve.get(), i / 20.).point, 1e-12));
    }
    const owned<spline> curve = through(bends, spline_start_tangent | spline_natural_end);
    reverse_spline(curve.get());
    EXPECT_EQ(curve->kind, spline_end_tangent | spline_natural_start);
}

// Each entity with a direction runs the other way afterwards.
TEST(Splines, EntitiesAreReversed) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const owned<> reversed(curve_copy(sample.curve.get()));
        reverse_entity(reversed.get());
        for (const double t : {0., 0.3, 1.})
            EXPECT_THAT(eval(reversed.get(), t).point, near(eval(sample.curve.get(), 1 - t).point, 1e-11));
    }
}

TEST(Splines, CoincidentPointsAreTakenOut) {
    const owned<spline> curve = through({{0, 0}, {0, 1e-5}, {2, 1}, {4, 0}, {4, 1e-4}});
    rm_ext_spl_points(curve.get(), 1e-3, 1e-6);
    EXPECT_EQ(stored(curve->points).size(), 4);
    EXPECT_EQ(refine_spline(curve.get(), 1e-3), 0);
    EXPECT_EQ(stored(curve->points).size(), 3);
    EXPECT_THAT(curve->points[2], ElementsAre(4, 1e-4, 0)); // the last position stays
    EXPECT_EQ(xar_count_func(&curve->tangents), 3);
    EXPECT_EQ(xar_count_func(&curve->params), 3);
    EXPECT_EQ(refine_spline(curve.get(), 100), 3);
    EXPECT_EQ(refine_spline(nullptr, 1), 26);
}

TEST(Splines, TrimmedPieceLiesOnTheCurve) {
    const owned<spline> open = through(bends), closed = through(ring, spline_periodic);
    const struct {
        const spline *curve;
        double t0, t1;
    } cases[] = {
        {open.get(), 0, 1},       {open.get(), 0.25, 0.75}, {open.get(), 0.3, 0.31},   {open.get(), -0.1, 0.6},
        {closed.get(), 0.2, 0.6}, {closed.get(), 0.7, 1.4}, {closed.get(), -1.3, 2.6}, {closed.get(), 0.3, 1.3},
    };
    ASSERT_EQ(interpolate_spline(open.get()), 0);
    ASSERT_EQ(interpolate_spline(closed.get()), 0);
    for (const auto &[curve, t0, t1] : cases) {
        const owned<spline> piece = copy_of(curve), reversed = copy_of(curve);
        EXPECT_EQ(trim_spline(curve, t0, t1, piece.get()), 1);
        EXPECT_EQ(trim_reverse_spline(curve, t1, t0, 1, reversed.get()), 1);
        for (int i = 0; i <= 20; ++i) {
            const double part = i / 20.;
            const evaluated expected = eval(curve, t0 + part * (t1 - t0));
            EXPECT_THAT(eval(piece.get(), part).point, near(expected.point, 1e-10)) << t0 << " to " << t1 << ": " << i;
            EXPECT_THAT(eval(reversed.get(), 1 - part).point, near(expected.point, 1e-10)) << t0 << " to " << t1;
        }
        EXPECT_EQ(piece->kind, t1 - t0 == 1 && curve == closed.get() ? spline_periodic : spline_both_tangents);
    }
    const owned<spline> unchanged = copy_of(closed.get());
    EXPECT_EQ(trim_spline(closed.get(), 0, 1e9, unchanged.get()), 0);
    EXPECT_EQ(trim_spline(closed.get(), 0, not_a_number, unchanged.get()), 0);
    EXPECT_EQ(stored(unchanged->points).size(), 5);
}

// A point within a hundredth of its segment would crowd the new end.
TEST(Splines, TrimmedPieceLeavesOutPointsNextToItsEnds) {
    const owned<spline> curve = make_wave(5, 1);
    EXPECT_EQ(trim_spline(curve.get(), 0.2499, 0.7501, curve.get()), 1);
    EXPECT_THAT(xar_elements(curve->params), Pointwise(DoubleEq(), {0.9996, 2., 3.0004}));
}
