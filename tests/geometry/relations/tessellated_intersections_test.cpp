#include "geometry/relations/tessellated_intersections.h"

#include "geometry/relations/found_crossings.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

TEST(TessellatedIntersections, OverlapsGiveTheEndsOfTheCommonStretch) {
    const owned<> first = make_polyline({{0, 0}, {10, 0}, {10, 10}}),
                  second = make_polyline({{4, 0}, {20, 0}, {20, -5}});
    tess_entity a = {}, b = {};
    a.curve = first.get();
    b.curve = second.get();
    found_crossings found;
    EXPECT_EQ(n_ent_x_ent(&a, &b, 1e-5, &found.points, &found.pairs, IX_OVERLAPS), 2);
    std::vector<double> x;
    for (int i = 0; i < found.count(); ++i)
        x.push_back(found.points[i][0]);
    EXPECT_THAT(x, UnorderedElementsAre(DoubleNear(4, 1e-9), DoubleNear(10, 1e-9)));
    xar_free(&a.points);
    xar_free(&b.points);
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
        xar_free(&curve.points);
    }
}
