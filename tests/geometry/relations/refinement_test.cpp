#include "geometry/relations/refinement.h"

#include "base/growable_array.h"
#include "geometry/relations/found_crossings.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

TEST(Refinement, FindsCrossingsTouchesAndNothingElse) {
    const owned<> circle = make_circle({0, 0}, 2);
    const struct {
        const char *name;
        owned<> other;
        double start[2];
        int code;
        double x, y;
    } cases[] = {
        {"crossing", make_circle({2, 0}, 2), {0.2, 0.3}, 0, 1, std::sqrt(3)},
        {"touch", make_circle({4, 0}, 2), {0.02, 0.47}, 0, 2, 0},
        {"far extension of a line", make_line({1000, 1}, {1001, 1}), {0.1, 0.5}, 0, std::sqrt(3), 1},
        {"apart", make_circle({5, 0}, 2), {0.02, 0.47}, 10, 0, 0},
        {"start outside the window", make_wave(7, 1), {0.2, 5.6}, -1, 0, 0},
    };
    for (const auto &[name, other, start, code, x, y] : cases) {
        SCOPED_TRACE(name);
        const sect_pair entities = {circle.get(), other.get()};
        param_pair params = {start[0], start[1]};
        const int found = intersect_sect_ent(&entities, params);
        if (code) {
            EXPECT_NE(found, 0);
            continue;
        }
        EXPECT_EQ(found, 0);
        for (int i = 0; i < 2; ++i) {
            const evaluated at = eval(i ? other.get() : circle.get(), params[i]);
            EXPECT_NEAR(at.point[0], x, 1e-4);
            EXPECT_NEAR(at.point[1], y, 1e-4);
        }
    }
}

TEST(Refinement, StoresEachPlaceOnceAndMindsTheEnds) {
    const owned<> arc = make_arc({0, 0}, 2, 0, 1), line = make_line({0, 0}, {1, 0.5});
    const sect_pair entities = {arc.get(), line.get()};
    found_crossings found;
    param_pair first = {0.4, 1}, second = {0.5, 3}, beyond = {0.4, 1};
    EXPECT_EQ(add_ent_intersection(&entities, first, 1e-6, &found.points, &found.pairs, 0, nullptr), 1);
    EXPECT_EQ(add_ent_intersection(&entities, second, 1e-6, &found.points, &found.pairs, 0, nullptr), 0);
    EXPECT_EQ(found.count(), 1);

    found_crossings within;
    EXPECT_EQ(add_ent_intersection(&entities, beyond, 1e-6, &within.points, &within.pairs, IX_WITHIN_ENDS, nullptr), 0);
    EXPECT_EQ(within.points, nullptr);
}

TEST(Refinement, CommonPerpendicularInSpace) {
    const owned<> line = make_line({0, 0, 5}, {10, 0, 5}), other = make_line({3, -4}, {3, 4});
    const sect_pair entities = {line.get(), other.get()};
    param_pair params = {0.9, 0.1};
    EXPECT_EQ(closest_3d_ents(&entities, params), 0);
    EXPECT_THAT(params, near({0.3, 0.5}, 1e-9));
}

TEST(Refinement, CurvesInSpaceMeetOrMiss) {
    const owned<> line = make_line({0, 0, 5}, {10, 0, 5}), across = make_line({3, -4, 5}, {3, 4, 5}),
                  below = make_line({3, -4}, {3, 4}), along = make_line({3, 4, 5}, {9, 4, 5});
    double t1 = 0.1, t2 = 0.9;
    EXPECT_EQ(intersect_entities(line.get(), across.get(), &t1, &t2), 0);
    EXPECT_NEAR(t1, 0.3, 1e-9);
    EXPECT_NEAR(t2, 0.5, 1e-9);
    EXPECT_EQ(intersect_entities(line.get(), below.get(), &t1, &t2), 33);
    EXPECT_EQ(intersect_entities(line.get(), along.get(), &t1, &t2), 13);
}
