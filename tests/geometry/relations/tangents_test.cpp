#include "geometry/relations/tangents.h"

#include "base/growable_array.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "math/samples.h"
#include "support/captured_output.h"

using namespace testing;

namespace {

constexpr vector along_x = {1, 0, 0}, along_y = {0, 1, 0}, no_direction = {};

std::vector<double> tangents(const vector direction, const entity *e) {
    double *params = nullptr;
    const int count = find_all_tangents(direction, e, &params);
    const std::vector<double> found(params, params + std::max(count, 0));
    xar_free(&params);
    return found;
}

} // namespace

TEST(Tangents, RunAlongTheDirectionAndNoneIsMissing) {
    const vector direction = {0.8, 0.3, 0};
    for (const sample_entity &sample : sample_entities()) {
        const int type = base_type(sample.curve.get());
        if (type == ent_line || type == ent_polyline || type == ent_compcrv || type == ent_arrow) continue;
        SCOPED_TRACE(sample.name);
        const std::vector<double> found = tangents(direction, sample.curve.get());
        for (const double t : found) {
            const evaluated at = eval(sample.curve.get(), t);
            EXPECT_NEAR(cross2d(direction, at.first) / vector_length(at.first), 0, 1e-6) << t;
        }
        int changes = 0;
        constexpr int steps = 5000;
        const auto turn = [&](int i) { return cross2d(direction, eval(sample.curve.get(), (i + 0.5) / steps).first); };
        for (int i = 1; i < steps; ++i)
            changes += turn(i - 1) * turn(i) < 0;
        EXPECT_EQ(static_cast<int>(found.size()), changes);
    }
}

TEST(Tangents, OfACircleAndALine) {
    const owned<> circle = make_circle({1, 2}, 3), level = make_line({0, 0}, {-4, 0}),
                  upright = make_line({0, 0}, {0, 4});
    for (const int flip : {1, -1}) {
        circle->flip = flip;
        EXPECT_THAT(tangents(along_x, circle.get()), ElementsAre(DoubleNear(0.25, 1e-12), DoubleNear(0.75, 1e-12)));
    }
    EXPECT_EQ(find_all_tangents(along_x, level.get(), nullptr), -1);
    EXPECT_EQ(find_all_tangents(along_x, upright.get(), nullptr), 0);
    EXPECT_EQ(find_all_tangents(no_direction, circle.get(), nullptr), 0);

    vector point;
    EXPECT_EQ(find_the_tangent(along_x, circle.get(), 1, point), 1);
    EXPECT_NEAR(std::fabs(point[1] - 2), 3, 1e-12);
    EXPECT_EQ(find_the_tangent(along_x, circle.get(), 2, point), -1);
    EXPECT_THAT(point, Each(0));
}

TEST(Tangents, PlaceWhereACurveClosesCountsOnce) {
    const owned<> ellipse = make_conic(ent_ellipse, 7, 3, 0, 2 * std::numbers::pi, nullptr);
    EXPECT_THAT(tangents(along_y, ellipse.get()), ElementsAre(DoubleNear(0, 1e-12), DoubleNear(0.5, 1e-12)));

    // A spline goes on beyond its ends, and so has the places beside this one twice, too.
    const owned<> spline = make_periodic_spline(8);
    constexpr double beside = 1e-5;
    constexpr vector behind = {-beside, 1, 0}, before = {beside, 1, 0};
    const auto middle = DoubleNear(0.5, beside);
    EXPECT_THAT(tangents(behind, spline.get()), ElementsAre(AllOf(Ge(0), Le(beside)), middle));
    EXPECT_THAT(tangents(before, spline.get()), ElementsAre(middle, AllOf(Ge(1 - beside), Le(1))));
}

// Control points far from the origin are rounded, and so is the direction in which a curve begins.
TEST(Tangents, EndsHaveThemFarFromTheOriginToo) {
    for (const double x : {0., 1e4, -7e3, 12345.6}) {
        const owned<b_spline> half_circle(alloc_b_spline());
        ASSERT_EQ(arc_to_bspline(make_arc({x, 1e4}, 0.1, 0, std::numbers::pi).get(), half_circle.get()), 0);
        EXPECT_THAT(tangents(along_y, half_circle.get()), ElementsAre(DoubleNear(0, 1e-9), DoubleNear(1, 1e-9))) << x;
    }
}

TEST(Tangents, TwoWithinOneSegmentOfASpline) {
    const owned<spline> curve = make_wave(2, 0);
    curve->tangents[0][1] = 1;
    curve->tangents[1][1] = 1;
    EXPECT_THAT(tangents(along_x, curve.get()),
                ElementsAre(DoubleNear(0.5 - std::sqrt(3) / 6, 1e-9), DoubleNear(0.5 + std::sqrt(3) / 6, 1e-9)));
}

TEST(Tangents, ExtremeOfACoordinate) {
    const owned<> wave = make_wave(7, 1);
    double t = 0.3;
    EXPECT_EQ(newton_ent_tang_on_xyz_dir(wave.get(), 1, &t), 0);
    EXPECT_NEAR(eval(wave.get(), t).first[1], 0, 1e-9);
    EXPECT_EQ(newton_ent_tang_on_xyz_dir(make_line({0, 0}, {1, 1}).get(), 1, &t), 10);
}

// A roof, and a valley whose bottom is near a joint.
TEST(Tangents, AreFoundBesideCorners) {
    const double pi = std::numbers::pi;
    for (const double end : {2 * pi, 1.51 * pi}) {
        const owned<> chain = make_compcrv({{make_line({0, 0}, {1, 2}).release()},
                                            {make_line({1, 2}, {2, 0}).release()},
                                            {make_arc({3, 0}, 1, pi, end).release()},
                                            {make_line({3, -2}, {4, -3}).release()}});
        EXPECT_THAT(tangents(along_x, chain.get()), ElementsAre(DoubleNear((2 + pi / 2 / (end - pi)) / 4, 1e-9)));
    }
}

// The curve turns past the direction there without ever having it.
TEST(Tangents, CornerEndsTheSearchWithAMessage) {
    const owned<> bent = make_polyline({{0, 0}, {3, 5}, {7, 0}});
    const auto search = [&] { EXPECT_EQ(find_all_tangents(along_x, bent.get(), nullptr), -1); };
    EXPECT_EQ(printed_by(search), "");
    const diagnostic_mode on;
    EXPECT_EQ(printed_by(search), "find_curve_tangents: error in locating tangent point\n");
}
