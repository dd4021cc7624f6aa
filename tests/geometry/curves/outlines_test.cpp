/*
 * Checks the boxes around entities and lists, both in model space and as seen through a view, and
 * the ends at which construction lines leave such a box. A box holds the smallest x, y, z followed
 * by the largest. Where nothing contributes to it, the functions return 26. Lists are linked by
 * hand from entities that keep their owners, and arrays of lists are growable arrays that are
 * freed explicitly.
 */
#include "geometry/curves/outlines.h"

#include "base/growable_array.h"
#include "geometry/curves/construction_lines.h"
#include "geometry/curves/view_outlines.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi;

// Links entities into a list, which stays with its owners.
entity *link(std::initializer_list<entity *> entities) {
    entity *last = nullptr;
    for (entity *e : entities) {
        if (last) last->next = e;
        e->prev = last;
        last = e;
    }
    return *entities.begin();
}

} // namespace

TEST(Outlines, ConstructionLineHasNoBounds) {
    const owned<> line = make_line({0, 0}, {1, 0});
    line->type |= ent_construction;
    outline box;
    ASSERT_EQ(get_entity_outline(line.get(), box), 0);
    // The line runs along x, yet the box is unbounded in y as well.
    EXPECT_LT(box[0], -9e8);
    EXPECT_GT(box[4], 9e8);
}

TEST(Outlines, WhatHasNoPointsHasNone) {
    outline box;
    EXPECT_EQ(get_entity_outline(make_polyline({}).get(), box), 26);
    EXPECT_EQ(get_entity_outline(make_compcrv({}).get(), box), 26);
    EXPECT_EQ(get_entity_outline(owned<>(alloc_spline()).get(), box), 26);
}

TEST(Outlines, ListsLeaveOutWhatIsNotAskedFor) {
    const owned<point_ent> point(make_entity<point_ent>(ent_point));
    const owned<> line = make_line({1, 1}, {3, 2}), variant = make_line({0, 0}, {50, 50});
    variant->type |= ent_variant_8000;
    outline box;
    // The variant is left out in each of these calls, as its 50 never shows in a box. The fourth
    // argument decides about points: with 0 nothing is left here, hence 26.
    EXPECT_EQ(get_sec_outline_geom(link({variant.get(), point.get()}), box, 1, 0, 1), 26);
    ASSERT_EQ(get_sec_outline_geom(link({variant.get(), point.get(), line.get()}), box, 1, 1, 1), 0);
    // The corner (0, 0, 0) comes from the point at the origin, the rest from the line.
    EXPECT_THAT(box, ElementsAre(0, 0, 0, 3, 2, 0));
    // The entities are still linked by the call above, so this walks the same three, now without
    // the point.
    ASSERT_EQ(get_sec_outline_geom(variant.get(), box, 1, 0, 1), 0);
    EXPECT_THAT(box, ElementsAre(1, 1, 0, 3, 2, 0));
}

TEST(Outlines, CosmeticEntityHasThatOfItsListWhereItStands) {
    // A quarter turn and a shift by 10: (x, y) goes to (10 - y, x). The line's ends (0, 0) and (3,
    // 1) land on (10, 0) and (9, 3).
    const matrix system = {0, -1, 0, 1, 0, 0, 0, 0, 1, 10, 0, 0};
    entity *made;
    alloc_cosmetic_ent(cosmetic_entity_list, 1, nullptr, make_line({0, 0}, {3, 1}).release(), system, 0, &made);
    const owned<> cosmetic(made);
    outline box;
    ASSERT_EQ(get_entity_outline(made, box), 0);
    EXPECT_THAT(box, near({9, 0, 0, 10, 3, 0}));
}

// The height 5 is reached at inner corners only, so the ends do not suffice. The spline's knots
// are uneven, with corners at 0.3 / 7 and 2 / 7, which evenly spaced samples would miss; the boxes
// must be exact.
TEST(Outlines, HoldAllCorners) {
    const owned<> way = make_polyline({{0, 0, 1}, {1, 5, 1}, {2, 0, 1}, {3, 5, 1}, {4, 0, 1}}),
                  chain = make_compcrv({{make_line({0, 0, 1}, {1, 5, 1}).release()},
                                        {make_line({1, 5, 1}, {2, 0, 1}).release()},
                                        {make_line({2, 0, 1}, {4, 0, 1}).release()}}),
                  edges = make_b_spline(1, {0, 0, 0.3, 2, 7, 7}, {{0, 0, 1}, {1, 5, 1}, {2, 0, 1}, {4, 0, 1}});
    for (const entity *e : {way.get(), chain.get(), edges.get()}) {
        outline box;
        ASSERT_EQ(entity_outline(e, box), 0);
        EXPECT_THAT(box, ElementsAre(0, 0, 1, 4, 5, 1));
    }
}

TEST(Outlines, SizesOfLists) {
    const owned<> small = make_line({0, 0}, {3, 4}), large = make_line({0, 0}, {5, -12});
    entity **lists = nullptr;
    *xar_alloc_or_extend(&lists, 1, 1) = small.get();
    *xar_extend(&lists, 1) = large.get();
    double smallest, largest, dx, dy, dz;
    get_sec_sizes(lists, &smallest, &largest);
    // The size of a list is the diagonal of its box: 5 for 3 by 4, and 13 for 5 by 12.
    EXPECT_EQ(smallest, 5);
    EXPECT_EQ(largest, 13);
    EXPECT_EQ(get_max_sec_sizes(lists, &dx, &dy, &dz), 0);
    // The largest height of a single list, not the 16 from -12 to 4 that all lists span together.
    EXPECT_EQ(dy, 12);
    outline all;
    EXPECT_EQ(get_all_sec_outline(lists, all), 0);
    EXPECT_THAT(all, ElementsAre(0, -12, 0, 5, 4, 0));
    xar_free(&lists);
    EXPECT_EQ(get_all_sec_outline(lists, all), 26);
}

// The limit on length lies between 1e-10 and 1e-8. A point has no length but does not count as
// degenerate.
TEST(Outlines, DegenerateEntitiesAreSmallerThanTheyMayBe) {
    EXPECT_TRUE(entity2d_is_degenerate(make_line({1, 1}, {1 + 1e-10, 1}).get()));
    EXPECT_FALSE(entity2d_is_degenerate(make_line({1, 1}, {1 + 1e-8, 1}).get()));
    EXPECT_FALSE(entity2d_is_degenerate(owned<>(make_entity<entity>(ent_point)).get()));
}

// The box on the screen holds all points of a curve, and fits arcs tightly.
TEST(ViewOutlines, HoldTheCurveAsItIsSeen) {
    samples random;
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        matrix view;
        matrix4 m;
        random.similarity(view, 2);
        matrix_to_matrix4(view, m);
        outline box, seen;
        ASSERT_EQ(entity_view_outline(sample.curve.get(), m, 1, box), 0);
        // Must start inverted, so that the first point sets both the lower and the upper bounds.
        init_view_outline(seen);
        constexpr int steps = 2000;
        for (int i = 0; i <= steps; ++i) {
            vector point;
            point_x_matrix4(m, eval(sample.curve.get(), double(i) / steps).point, point);
            for (int k = 0; k < 3; ++k) {
                seen[k] = std::min(seen[k], point[k]);
                seen[k + 3] = std::max(seen[k + 3], point[k]);
            }
        }
        const int type = base_type(sample.curve.get());
        const bool is_exact = type == ent_arc || type == ent_circle || type == ent_arc_z || type == ent_line;
        // The comparison works both ways, so a box that is too large fails too. Curves other than
        // lines and arcs get more slack.
        EXPECT_THAT(box, near(seen, is_exact ? 1e-4 : 0.3));
    }
}

TEST(ViewOutlines, ListsWidenTheBox) {
    const owned<> line = make_line({1, 1}, {3, 2}), half = make_arc({0, 0}, 1, 0, pi);
    outline box;
    // Without a matrix the coordinates stay as they are. The half circle adds -1 on the left and 0
    // below to the line's box.
    ASSERT_EQ(sec_view_outline(link({line.get(), half.get()}), nullptr, 1, box, 1, 1), 0);
    EXPECT_THAT(box, near({-1, 0, 0, 3, 2, 0}));
}

TEST(ConstructionLines, CrossTheBoxInTheirDirection) {
    const outline box = {0, 0, 0, 10, 10, 0};
    const owned<line_ent> line = make_line({4, 5}, {5, 5});
    vector start, end;
    ASSERT_EQ(get_construction_line_ends(box, line.get(), start, end), 0);
    // The line is extended past the box, here by 2 on each side of a width of 10. A flip exchanges
    // start and end.
    EXPECT_THAT(start, near({-2, 5, 0}));
    EXPECT_THAT(end, near({12, 5, 0}));
    line->flip = -1;
    get_construction_line_ends(box, line.get(), start, end);
    EXPECT_THAT(start, near({12, 5, 0}));

    const owned<line_ent> none = make_line({4, 5}, {4, 5});
    // Equal ends give no direction, so the result is 100 and the end is the line's own point.
    EXPECT_EQ(get_construction_line_ends(box, none.get(), start, end), 100);
    EXPECT_THAT(end, ElementsAre(4, 5, 0));
}
