#include "geometry/relations/tessellated_intersections.h"

#include "geometry/curves/spline_edits.h"
#include "geometry/random_curves.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/found_crossings.h"
#include "geometry/relations/intersections.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/trimming.h"
#include "math/samples.h"

using namespace testing;

TEST(TessellatedIntersections, OverlapsGiveTheEndsOfTheCommonStretch) {
    const owned<spline> wave = make_wave(13, 3), piece(alloc_spline());
    ASSERT_EQ(trim_spline(wave.get(), 0.31, 0.52, piece.get()), 1);
    constexpr double pi = std::numbers::pi;
    const struct {
        const char *name;
        owned<> first, second;
        std::vector<double> x;
    } cases[] = {
        {"lines", make_line({0, 0}, {10, 0}), make_line({20, 0}, {4, 0}), {4, 10}},
        {"polylines", make_polyline({{0, 0}, {10, 0}, {10, 10}}), make_polyline({{4, 0}, {7, 0}, {20, 0}}), {4, 10}},
        {"arcs", make_arc({0, 0}, 2, 0, pi), make_arc({0, 0}, 2, pi / 3, 5), {-2, 1}},
        {"whole circles", make_arc({0, 0}, 2, 0, 2 * pi), make_arc({0, 0}, 2, 1, 1 + 2 * pi), {}},
        {"splines", owned<>(curve_copy(wave.get())), owned<>(curve_copy(piece.get())), {0.31 * 12, 0.52 * 12}},
    };
    for (const auto &[name, first, second, x] : cases) {
        SCOPED_TRACE(name);
        tess_entity a = {}, b = {};
        a.curve = first.get();
        b.curve = second.get();
        found_crossings found;
        n_ent_x_ent(&a, &b, 1e-5, &found.points, &found.pairs, IX_OVERLAPS);
        std::vector<double> found_x;
        for (int i = 0; i < found.count(); ++i)
            found_x.push_back(found.points[i][0]);
        std::ranges::sort(found_x);
        EXPECT_THAT(found_x, Pointwise(DoubleNear(1e-4), x));
        release_tesselation(&a);
        release_tesselation(&b);
    }
}

TEST(TessellatedIntersections, CurvesMeetThemselvesInEveryLoop) {
    random_curves curves;
    int expected = 0;
    for (int run = 0; run < 400; ++run) {
        curves.choose_area();
        const owned<> curve = curves.simple_curve();
        if (!entity_spline(curve.get()) && !entity_b_spline(curve.get())) continue;
        tess_entity whole = {};
        whole.curve = curve.get();
        found_crossings found;
        n_ent_x_self(&whole, 1e-6 * curves.size, &found.points, &found.pairs, IX_EXACT);
        release_tesselation(&whole);

        const std::vector<short_chord> chords = short_chords_of(curve.get());
        vector point;
        for (std::size_t i = 1; i < chords.size(); ++i) // from the first one on, it may only close
            for (std::size_t j = i + 2; j < chords.size(); ++j) {
                if (!chords[i].crosses(chords[j]) || !follow_crossing(chords[i], chords[j], point)) continue;
                const auto is_it = [&](const vector &one) { return dist(one, point) < 1e-4 * curves.size; };
                EXPECT_TRUE(std::ranges::any_of(xar_elements(found.points), is_it)) << run << ": " << i << ", " << j;
                ++expected;
            }
    }
    EXPECT_GT(expected, 200);
}

// The loop of a curve lies on a piece of it, whose other end crosses the loop. With round numbers, many curves would
// run back on themselves instead, and have no single place there.
TEST(TessellatedIntersections, PiecesAlsoMeetTheirCurveWhereItCrossesItself) {
    samples random;
    int loops = 0;
    for (int run = 0; run < 1000; ++run) {
        const auto point = [&] { return point_values{random.any_number(-1, 1), random.any_number(-1, 1)}; };
        const owned<b_spline> curve = make_b_spline(3, {0, 0, 0, 0, 1, 2, 3, 4, 4, 4, 4},
                                                    {point(), point(), point(), point(), point(), point(), point()});
        found_crossings of_curve, of_piece;
        tess_entity whole = {};
        whole.curve = curve.get();
        n_ent_x_self(&whole, 1e-6, &of_curve.points, &of_curve.pairs, 0);
        release_tesselation(&whole);
        EXPECT_TRUE(std::ranges::is_sorted(xar_elements(of_curve.pairs), {}, [](const param_pair &p) { return p[0]; }));

        entity *piece = nullptr;
        ASSERT_EQ(trim_sec_entity(curve.get(), 0.2, 0.7, &piece), 0);
        const owned<> owner(piece);
        entity_x_entity(piece, curve.get(), 1e-6, &of_piece.points, &of_piece.pairs);
        for (int i = 0; i < of_curve.count(); ++i) {
            const auto is_on_piece = [](double t) { return t > 0.2 && t < 0.7; };
            if (!is_on_piece(of_curve.pairs[i][0]) && !is_on_piece(of_curve.pairs[i][1])) continue;
            const auto is_it = [&](const vector &found) { return dist(found, of_curve.points[i]) < 1e-5; };
            EXPECT_TRUE(std::ranges::any_of(xar_elements(of_piece.points), is_it)) << run;
            ++loops;
        }
    }
    EXPECT_GT(loops, 500);
}

// A curve that runs close along itself, but meets itself only where its loop closes.
TEST(TessellatedIntersections, NeighboursOnACurveAreNoCrossing) {
    const owned<> tight = make_b_spline(3, {0, 0, 0, 0, 1, 2, 3, 3, 3, 3},
                                        {{0, 0}, {50, 0.001}, {50, -0.001}, {50, 0.002}, {10, 5}, {0, 3}}),
                  periodic = make_periodic_spline(8);
    for (const entity *e : {tight.get(), periodic.get()}) {
        tess_entity curve = {};
        curve.curve = e;
        found_crossings found;
        n_ent_x_self(&curve, 1e-6, &found.points, &found.pairs, IX_EXACT);
        for (int i = 0; i < found.count(); ++i)
            EXPECT_GT(std::fabs(found.pairs[i][0] - found.pairs[i][1]), 0.01);
        EXPECT_TRUE(e != periodic.get() || !found.count());
        release_tesselation(&curve);
    }
}

// They would take minutes, as would a curve whose size can't be squared.
TEST(TessellatedIntersections, CurvesOfCountlessTurnsMeetNothing) {
    const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    const owned<> curves[] = {
        make_conic(ent_ellipse, 5, 2, 1, 1e14, system), make_conic(ent_hyperbola, 5, 2, -1, 1e8, system),
        make_arc_z({0, 0}, 3, {1, 0}, {0, 0, 1}, 1e20), make_compcrv({{make_arc({0, 0}, 3, 0, 1e9).release()}}),
        make_conic(ent_parabola, 1e300, 0, -0.5, 0.1, system)};
    const owned<spline> wave = make_wave(7, 1);
    for (const owned<> &wound : curves) {
        vector *points = nullptr;
        param_pair *pairs = nullptr;
        EXPECT_EQ(entity_x_entity(wound.get(), wave.get(), 1e-3, &points, &pairs), 0);
        tess_entity tessellation = {};
        tessellation.curve = wound.get();
        EXPECT_EQ(n_ent_x_self(&tessellation, 1e-3, &points, &pairs, 0), 0);
        release_tesselation(&tessellation);
    }
}
