#include "geometry/relations/intersections.h"

#include "geometry/curves/splines.h"
#include "geometry/random_curves.h"
#include "geometry/relations/found_crossings.h"
#include "geometry/relations/ordered_intersections.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi, tolerance = 1e-6;

} // namespace

TEST(Intersections, LieOnBothCurvesWhicheverComesFirst) {
    const std::vector<sample_entity> samples = sample_entities();
    for (const sample_entity &a : samples)
        for (const sample_entity &b : samples) {
            if (!a.is_planar || !b.is_planar || &a == &b || a.name == "flipped " + b.name ||
                b.name == "flipped " + a.name)
                continue;
            SCOPED_TRACE(a.name + " and " + b.name);
            found_crossings found, turned;
            const int count = entity_x_entity(a.curve.get(), b.curve.get(), tolerance, &found.points, &found.pairs);
            EXPECT_EQ(count, found.count());
            EXPECT_EQ(count == 0, !found.points && !found.pairs);
            for (int i = 0; i < count; ++i) {
                const vector &point = found.points[i];
                EXPECT_THAT(eval(a.curve.get(), found.pairs[i][0]).point, near(point, 1e-4));
                EXPECT_THAT(eval(b.curve.get(), found.pairs[i][1]).point, near(point, 1e-4));
                EXPECT_LE(found.pairs[std::max(i - 1, 0)][0], found.pairs[i][0]);
            }
            EXPECT_EQ(entity_x_entity(b.curve.get(), a.curve.get(), tolerance, &turned.points, &turned.pairs), count);
        }
}

TEST(Intersections, HoldAllThatShortChordsShow) {
    random_curves curves;
    int expected = 0;
    for (int run = 0; run < 1200; ++run) {
        curves.choose_area();
        const owned<> a = curves.curve(), b = run % 4 ? curves.curve() : curves.line_across(a.get());
        const double close = 1e-5 * curves.size;
        found_crossings found;
        entity_x_entity_low(a.get(), b.get(), close, &found.points, &found.pairs, run % 2 ? IX_EXTENDED : 0);
        for (int i = 0; i < found.count(); ++i)
            EXPECT_LT(dist(eval(a.get(), found.pairs[i][0]).point, eval(b.get(), found.pairs[i][1]).point), 3 * close);
        visit_plain_crossings(a.get(), b.get(), [&](const vector point) {
            const auto is_near = [&](const vector &one) { return dist(one, point) < 100 * close; };
            EXPECT_TRUE(std::ranges::any_of(xar_elements(found.points), is_near))
                << run << ": types " << a->type << " and " << b->type << " at " << point[0] << ", " << point[1];
            ++expected;
        });
    }
    EXPECT_GT(expected, 1000);
}

// Such as the draft angles of castings. Lines of one direction have no crossing, however their ends are rounded.
TEST(Intersections, LinesCrossAtSmallAngles) {
    samples random;
    for (int run = 0; run < 3000; ++run) {
        const double degrees[] = {0, 0.05, 0.1, 0.5, 0.57, 0.6, 1}, angle = degrees[run % 7] * pi / 180;
        const double x = random.number(-1e4, 1e4), y = random.number(-1e4, 1e4), direction = random.number(0, 2 * pi);
        const auto line_through = [&](double turn) {
            const double c = std::cos(turn), s = std::sin(turn);
            const double before = random.number(0.1, 1000), behind = random.number(0.1, 1000);
            return make_line({x - before * c, y - before * s}, {x + behind * c, y + behind * s});
        };
        const owned<> a = line_through(direction), b = line_through(direction + angle);
        found_crossings found;
        ASSERT_EQ(entity_x_entity(a.get(), b.get(), run % 2 ? tolerance : 0, &found.points, &found.pairs), angle > 0)
            << run;
        if (angle == 0) continue;
        EXPECT_THAT(found.points[0], near({x, y, 0}, 1e-6)) << run;
    }
}

// What begins on a line, runs along it, bends back on it or has its corner between two samples.
TEST(Intersections, LinesMeetCurvesAtSpecialPlaces) {
    const matrix upright = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    const auto make_arch = [](double height) {
        owned<spline> made(alloc_spline());
        for (const point_values &point : {point_values{0, 0}, {10, height}, {20, 0}})
            point.store(*xar_extend(&made->points, 1));
        xar_resize(&made->tangents, 3);
        interpolate_spline(made.get());
        return made;
    };
    const struct {
        owned<> curve, line;
        std::vector<point_values> places;
    } cases[] = {
        {make_arch(10), make_line({0, 0}, {10, 18}), {{0, 0}, {2, 3.6}}},
        {make_arch(-10), make_line({0, 0}, {10, -18}), {{0, 0}, {2, -3.6}}},
        {make_polyline({{-8, 6}, {2, 5}, {9, -1}, {1, -7}, {-10, 1}}),
         make_line({17, 5}, {-15, -19}),
         {{9, -1}, {1, -7}}},
        {make_conic(ent_ellipse, 7, 3, 0, 2 * pi, upright), make_line({-10, 0}, {10, 0}), {{7, 0}, {-7, 0}}},
    };
    for (const auto &[curve, line, places] : cases) {
        found_crossings found;
        ASSERT_EQ(entity_x_entity(curve.get(), line.get(), tolerance, &found.points, &found.pairs), places.size());
        for (std::size_t i = 0; i < places.size(); ++i)
            EXPECT_THAT(found.points[i], near({places[i].x, places[i].y, 0}, 1e-6));
    }
}

TEST(Intersections, ArcsOnOneCircleMeetAtTheEnds) {
    const owned<> circle = make_circle({1, 2}, 3), arc = make_arc_z({1, 2}, 3, {0.6, 0.8}, {0, 0, 1}, 2);
    found_crossings found;
    ASSERT_EQ(entity_x_entity_low(arc.get(), circle.get(), tolerance, &found.points, &found.pairs, IX_EXTENDED), 2);
    EXPECT_NEAR(found.pairs[0][0], 0, 1e-9);
    EXPECT_NEAR(found.pairs[1][0], 1, 1e-9);
}

// A curve is moved and turned until it touches another one from one side, but for a gap or an overlap. With a wide
// tolerance, they stay together for a while.
TEST(Intersections, CurvesThatTouchMeetWhateverTheTolerance) {
    random_curves curves;
    samples &random = curves.random;
    int touches = 0;
    for (int run = 0; run < 3000; ++run) {
        curves.choose_area();
        const owned<> a = curves.curve(),
                      b = run % 3 ? curves.simple_curve() : make_line(curves.point(), curves.point());
        const double on_a = random.number(0.1, 0.9), on_b = random.any_number(0.1, 0.9); // not at a corner
        const evaluated fixed = eval(a.get(), on_a), moved = eval(b.get(), on_b);
        const double turn = std::atan2(fixed.first[1], fixed.first[0]) - std::atan2(moved.first[1], moved.first[0]);
        const double c = std::cos(turn), s = std::sin(turn);
        const double gap = random.whole(0, 1) * random.number(-1e-6, 1e-6) * curves.size / vector2d_length(fixed.first);
        const double x = fixed.point[0] - c * moved.point[0] + s * moved.point[1] - gap * fixed.first[1],
                     y = fixed.point[1] - s * moved.point[0] - c * moved.point[1] + gap * fixed.first[0];
        const matrix to_touch = {c, -s, 0, s, c, 0, 0, 0, 1, x, y, 0};
        trf_x_one_entity(to_touch, b.get());

        const auto bend_of = [&](const evaluated &at) {
            return curves.size * cross2d(at.first, at.second) / std::pow(vector2d_length(at.first), 3);
        };
        const double bend = std::fabs(bend_of(fixed) - bend_of(moved));
        if (bend < 0.2 || bend > 500) continue; // nearly the same curve, or nearly a corner
        ++touches;
        const double wide = curves.size * std::pow(10, random.whole(-5, -2));
        const double together = std::sqrt(2 * wide * curves.size / bend);
        found_crossings found;
        entity_x_entity(a.get(), b.get(), wide, &found.points, &found.pairs);
        const auto is_near = [&](const vector &one) { return dist(one, fixed.point) < 3 * together + wide; };
        EXPECT_TRUE(std::ranges::any_of(xar_elements(found.points), is_near))
            << run << ": types " << a->type << " and " << b->type << ", tolerance " << wide;
    }
    EXPECT_GT(touches, 2000);
}

// Rounding is more than the last step of the search there.
TEST(Intersections, SmallCurvesFarFromTheOriginMeetLines) {
    samples random;
    for (int run = 0; run < 1000; ++run) {
        const double x = random.number(-1e4, 1e4), y = random.number(-1e4, 1e4), turn = random.number(0, pi);
        const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, x, y, 0};
        const point_values inside = {x, y + random.number(-4e-4, 4e-4)};
        const owned<> ellipse = make_conic(ent_ellipse, 1e-3, 5e-4, 0, 2 * pi, system),
                      line = make_line(inside, {x + 1e-3 * std::cos(turn), inside.y + 1e-3 * std::sin(turn)});
        found_crossings found;
        EXPECT_EQ(entity_x_entity(ellipse.get(), line.get(), tolerance, &found.points, &found.pairs), 2) << run;
    }
}

// The top of this spline lies above the box of its points and middles.
TEST(Intersections, LinesNearTheTopOfASpline) {
    const owned<spline> curve(alloc_spline());
    for (const auto &[x, y] : {std::pair{0., 0.}, {10., 10.}, {60., 0.}})
        put_3d_vector(x, y, 0, *xar_extend(&curve->points, 1));
    xar_resize(&curve->tangents, 3);
    ASSERT_EQ(interpolate_spline(curve.get()), 0);
    double top = 0;
    for (int i = 0; i <= 10000; ++i)
        top = std::max(top, eval(curve.get(), i / 10000.).point[1]);
    for (const double below : {3., 0.5, 0.1, 0.001, -0.001}) {
        const owned<> line = make_line({0, top - below}, {60, top - below});
        found_crossings found;
        EXPECT_EQ(entity_x_entity(line.get(), curve.get(), tolerance, &found.points, &found.pairs), below > 0 ? 2 : 0)
            << below;
    }
}

TEST(Intersections, CurvesThatTouchOrCrossTwiceBetweenSamples) {
    const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    const owned<> upwards = make_conic(ent_parabola, 0.5, 0, -2, 2.3, system);
    const struct {
        double top;
        int count;
    } cases[] = {{1, 2}, {0.01, 2}, {1e-4, 2}, {0, 1}, {-1e-4, 0}, {-0.1, 0}};
    for (const auto &[top, count] : cases) {
        const owned<b_spline> downwards =
            make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{-1.9, top - 1}, {0.1, top + 1}, {2.1, top - 1}});
        const double shift = eval(downwards.get(), 0.5).point[1] - top;
        for (vector &point : xar_elements(downwards->ctrl_pts)) {
            point[0] -= 0.1;
            point[1] -= shift;
        }
        found_crossings found;
        EXPECT_EQ(entity_x_entity(upwards.get(), downwards.get(), tolerance, &found.points, &found.pairs), count)
            << top;
    }
}

TEST(Intersections, LongPolylinesMeetAtTheirTrueCorners) {
    constexpr int count = 4000;
    const owned<polyline_ent> saw = make_polyline({}), level = make_polyline({{-1, 0.25}, {count, 0.25}});
    for (int i = 0; i < count; ++i)
        put_3d_vector(i, i % 2, 0, *xar_alloc_or_extend(&saw->points, 1, 1));
    found_crossings found;
    ASSERT_EQ(entity_x_entity(saw.get(), level.get(), tolerance, &found.points, &found.pairs), count - 1);
    EXPECT_THAT(found.points[count / 2], near({count / 2 + 0.25, 0.25, 0}, 1e-6));
}

// Along such a curve, a tiny step of the parameter is a way.
TEST(Intersections, LongCurvesMeetInEachOfTheirWaves) {
    constexpr int count = 6400;
    const owned<b_spline> waves[] = {make_b_spline(3, {}, {}), make_b_spline(3, {}, {})};
    for (const owned<b_spline> &wave : waves) {
        for (int i = 0; i < count; ++i)
            put_3d_vector(i, std::sin(1.3 * i + (&wave - waves)), 0, *xar_alloc_or_extend(&wave->ctrl_pts, 1, 100));
        for (int i = 0; i < count + 4; ++i)
            *xar_alloc_or_extend(&wave->knots, 1, 100) = std::clamp(i - 3, 0, count - 3);
    }
    found_crossings found;
    const int expected = static_cast<int>(count * 1.3 / pi); // two in each period
    EXPECT_NEAR(entity_x_entity(waves[0].get(), waves[1].get(), tolerance, &found.points, &found.pairs), expected, 1);
}

// A composite curve has a place for each of its corners, however unlike its members are.
TEST(Intersections, ChainsMeetOthersInAllTheirMembers) {
    constexpr int lines = 20, waves = 7;
    const owned<compcrv> chain = make_compcrv({});
    for (int i = 0; i < lines; ++i)
        *xar_extend(&chain->members,
                    1) = {make_line({double(i), i % 2 ? 1. : -1.}, {i + 1., i % 2 ? -1. : 1.}).release(), 1, 1};
    owned<spline> wave = make_wave(3 * waves + 1, 1); // crosses the axis at each multiple of pi
    for (vector &point : xar_elements(wave->points))
        point[0] += lines;
    *xar_extend(&chain->members, 1) = {wave.release(), 1, 1};
    const owned<> line = make_line({-1, 0.1}, {50, 0.1}), way = make_polyline({{-1, 0.1}, {50, 0.1}, {50, 9}});
    for (const int flip : {1, -1})
        for (const entity *other : {line.get(), way.get()}) {
            chain->flip = flip;
            found_crossings found;
            EXPECT_EQ(entity_x_entity(chain.get(), other, tolerance, &found.points, &found.pairs), lines + waves)
                << other->type << ", flip " << flip;
        }
}

// At a corner a polyline turns, and comes nearer from there on.
TEST(Intersections, CirclesMeetBothWaysOfPolylines) {
    const owned<> round = make_circle({0, 0}, 2), way = make_polyline({{-5, 9}, {-5, 1}, {5, 1}, {5, 9}});
    for (const int flags : {0, int{IX_EXTENDED}}) {
        found_crossings found;
        EXPECT_EQ(entity_x_entity_low(round.get(), way.get(), tolerance, &found.points, &found.pairs, flags), 2)
            << flags;
    }
}

TEST(Intersections, CirclesMeetEachEdgeOfRandomPolylines) {
    // Where two edges cross the circle in one place, as in a corner, that is one.
    std::vector<point_values> places;
    const auto add_places = [&](const vector start, const vector end, double radius) {
        vector way, foot;
        vsub3(end, start, way);
        const double length = vector_length(way), middle = -dot(start, way) / (length * length);
        move_point(start, middle, way, foot);
        const double half = std::sqrt(std::max(radius * radius - dot(foot, foot), 0.)) / length;
        if (vector_length(foot) > radius + 1e-9) return;
        for (const double t : {middle - half, middle + half}) {
            const point_values place = {start[0] + t * way[0], start[1] + t * way[1]};
            const auto is_it = [&](const point_values &p) { return std::hypot(p.x - place.x, p.y - place.y) < 1e-6; };
            if (t > -1e-9 && t < 1 + 1e-9 && std::ranges::none_of(places, is_it)) places.push_back(place);
        }
    };
    random_curves curves;
    curves.size = 10;
    for (int run = 0; run < 2000; ++run) {
        const double radius = curves.random.number(1, 9);
        const owned<> round = make_circle({0, 0}, radius);
        const owned<polyline_ent> way = make_polyline({{}, {}, {}, {}, {}, {}, {}});
        for (vector &corner : xar_elements(way->points))
            curves.point().store(corner);
        places.clear();
        for (int i = 1; i < 7; ++i)
            add_places(way->points[i - 1], way->points[i], radius);
        for (const int flags : {0, int{IX_EXTENDED}}) {
            found_crossings found;
            ASSERT_EQ(entity_x_entity_low(round.get(), way.get(), tolerance, &found.points, &found.pairs, flags),
                      places.size())
                << run << ", flags " << flags;
        }
    }
}

TEST(Intersections, LinesTouchCurvesBetweenTheirSamples) {
    const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    const owned<> parabola = make_conic(ent_parabola, 0.5, 0, -2, 2.3, system);
    for (const double gap : {0., 5e-7, 1e-3}) {
        const owned<> line = make_line({-5, -gap}, {5, -gap});
        found_crossings found;
        EXPECT_EQ(entity_x_entity(parabola.get(), line.get(), tolerance, &found.points, &found.pairs), gap < tolerance)
            << gap;
    }
}

TEST(Intersections, EndsCountWhenTheFlagSaysSo) {
    const owned<> line = make_line({0, 0}, {10, 0}), short_line = make_line({4, 1}, {4, 3}),
                  arc = make_arc({4, 1}, 2, 0, pi);
    for (const entity *other : {short_line.get(), arc.get()}) {
        found_crossings all, within;
        EXPECT_GT(entity_x_entity(line.get(), other, tolerance, &all.points, &all.pairs), 0);
        EXPECT_EQ(entity_x_entity_low(line.get(), other, tolerance, &within.points, &within.pairs, IX_WITHIN_ENDS), 0);
        EXPECT_EQ(entity_x_entity_low(line.get(), other, 1.1, &within.points, &within.pairs, IX_WITHIN_ENDS) > 0,
                  other == short_line.get());
    }
}

TEST(Intersections, InsideLeavesOutTheEnds) {
    const owned<> line = make_line({0, 0}, {10, 0}), across = make_line({4, -2}, {4, 3}),
                  from_end = make_line({10, 0}, {9, 5}), just_across = make_line({4, -2}, {4, tolerance / 2});
    found_crossings found;
    for (const entity *other : {from_end.get(), just_across.get()}) {
        inside_entity_x_entity(line.get(), other, tolerance, &found.points, nullptr);
        EXPECT_EQ(found.count(), 0);
    }
    inside_entity_x_entity(line.get(), across.get(), tolerance, &found.points, nullptr);
    ASSERT_EQ(found.count(), 1);
    EXPECT_THAT(found.points[0], near({4, 0, 0}));
}

TEST(Intersections, WhatIsNoNumberMeetsNothing) {
    const owned<> wave = make_wave(7, 1), other_wave = make_wave(9, -2), circle = make_circle({3, not_a_number}, 2);
    const owned<> line = make_line({not_a_number, 0}, {1, 0}), arc = make_arc({1, 0}, infinite, 0, 1);
    for (const entity *bad : {circle.get(), line.get(), arc.get()})
        for (const entity *good : {wave.get(), other_wave.get()})
            for (const int flags : {0, int{IX_EXTENDED}}) {
                found_crossings found;
                EXPECT_EQ(entity_x_entity_low(bad, good, tolerance, &found.points, &found.pairs, flags), 0);
            }
}

TEST(OrderedIntersections, StartAtAParameterAndGoOneWay) {
    const owned<> wave = make_wave(13, 1), axis = make_line({-1, 0}, {20, 0});
    const auto params = [&](double t0, int direction, int reject_start) {
        found_crossings found;
        const int count = find_all_given_ent_xsects(wave.get(), t0, direction, axis.get(), tolerance, &found.points,
                                                    &found.pairs, reject_start, 0);
        std::vector<double> all;
        for (int i = 0; i < count; ++i)
            all.push_back(std::round(found.pairs[i][0] * 12 / pi));
        return all;
    };
    EXPECT_THAT(params(0.4, 1, 0), ElementsAre(2, 3));
    EXPECT_THAT(params(0.4, -1, 0), ElementsAre(1, 0));
    EXPECT_THAT(params(0.4, 0, 0), ElementsAre(2, 1, 3, 0));
    EXPECT_THAT(params(0, 1, 0), ElementsAre(0, 1, 2, 3));
    EXPECT_THAT(params(0, 1, 1), ElementsAre(1, 2, 3));

    vector point;
    param_pair pair;
    EXPECT_EQ(find_given_ent_intersection(wave.get(), 0.4, 1, 1, axis.get(), tolerance, point, pair, 0, 0), 1);
    EXPECT_NEAR(point[0], 3 * pi, 0.1);
    EXPECT_EQ(find_given_ent_intersection(wave.get(), 0.4, 1, 2, axis.get(), tolerance, point, pair, 0, 0), 0);
}

TEST(OrderedIntersections, ClosedCurvesAreFollowedOnceRound) {
    const owned<> circle = make_circle({0, 0}, 2), axis = make_line({0, -3}, {0, 3});
    found_crossings found;
    ASSERT_EQ(find_all_given_ent_xsects(circle.get(), 0.5, 1, axis.get(), tolerance, &found.points, &found.pairs, 0, 0),
              2);
    EXPECT_NEAR(found.pairs[0][0], 0.75, 1e-9);
    EXPECT_NEAR(found.pairs[1][0], 1.25, 1e-9);
}
