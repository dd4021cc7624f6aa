#include "geometry/relations/section_intersections.h"

#include "geometry/records/entity_lists.h"
#include "geometry/relations/found_crossings.h"
#include "geometry/relations/tessellated_intersections.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr double tolerance = 1e-5;

// A section with one node, which owns its entities. They get the ids 0, 1, 2 ...
struct test_section : section {
    explicit test_section(std::initializer_list<entity *> entities) {
        entity *last = nullptr;
        for (entity *e : entities)
            link_entity(&node.first, &last, e, 0);
        assign_ent_ids(node.first);
        first = &node;
        node.next = &node;
    }
    test_section(const test_section &) = delete;
    test_section &operator=(const test_section &) = delete;
    ~test_section() { release_entity_list(node.first); }
    section_node node = {};
};

template <class Record> struct found_records {
    Record *all = nullptr;
    found_records() = default;
    found_records(const found_records &) = delete;
    found_records &operator=(const found_records &) = delete;
    ~found_records() { xar_free(&all); }
};

owned<spline> make_loop() {
    owned<spline> made = make_wave(5, 0);
    const vector points[] = {{0, 0, 0}, {6, 4, 0}, {4, 6, 0}, {2, 4, 0}, {8, 0, 0}};
    const vector tangents[] = {{4, 3, 0}, {3, 4, 0}, {-3, 0, 0}, {0, -4, 0}, {4, -3, 0}};
    std::copy_n(points[0], 15, made->points[0]);
    std::copy_n(tangents[0], 15, made->tangents[0]);
    return made;
}

} // namespace

TEST(SectionIntersections, JointsCountBetweenSectionsOnly) {
    const test_section triangle{make_line({0, 0}, {10, 0}).release(), make_line({10, 0}, {5, 8}).release(),
                                make_line({5, 8}, {0, 0}).release()};
    found_records<sec_self_ixpoint> own;
    EXPECT_EQ(sec_x_self(&triangle, tolerance, &own.all), 0);
    EXPECT_EQ(own.all, nullptr);

    const test_section other{make_line({10, 0}, {20, 0}).release(), make_line({5, -3}, {5, 3}).release()};
    found_records<sec_ixpoint> found;
    ASSERT_EQ(sec_x_sec(&triangle, &other, tolerance, &found.all), 2);
    EXPECT_EQ(found.all[0].end_kind, 0);
    EXPECT_EQ(found.all[0].first, triangle.node.first);
    EXPECT_EQ(found.all[0].second, other.node.first->next);
    EXPECT_NEAR(found.all[0].first_param, 0.5, 1e-9);
    EXPECT_EQ(found.all[1].end_kind, end_of_first | end_of_second);
    EXPECT_THAT(found.all[1].point, near({10, 0, 0}, 1e-9));
    EXPECT_EQ(found.all[1].first_node, &triangle.node);
}

TEST(SectionIntersections, CurvesCrossThemselvesAndTheirNeighbours) {
    const test_section curves{make_loop().release(), make_line({8, 0}, {8, 20}).release(),
                              make_line({8, 20}, {0, 3}).release()};
    found_records<sec_self_ixpoint> found;
    const int count = sec_x_self(&curves, tolerance, &found.all);
    ASSERT_GT(count, 0);
    EXPECT_EQ(found.all[0].first_id, 0);
    EXPECT_EQ(found.all[0].second_id, 0);
    const evaluated at = eval(curves.node.first, found.all[0].first_param),
                    again = eval(curves.node.first, found.all[0].second_param);
    EXPECT_THAT(at.point, near(again.point, 1e-6));
    EXPECT_GT(found.all[0].second_param - found.all[0].first_param, 0.3);
}

TEST(SectionIntersections, OneSectionTwiceMeetsNothing) {
    const test_section curves{make_line({0, 0}, {8, 20}).release()};
    found_records<sec_ixpoint> found;
    EXPECT_EQ(sec_x_sec(&curves, &curves, tolerance, &found.all), 0);
    EXPECT_EQ(found.all, nullptr);
}

TEST(SectionIntersections, EveryEntityIsWalkedOnce) {
    const test_section curves{make_line({0, 0}, {1, 0}).release(), make_line({1, 0}, {2, 0}).release()};
    section_node empty = {}, alone = {};
    const owned<> line = make_line({0, 0}, {3, 0});
    alone.first = line.get();
    line->next = line.get();
    section all = {nullptr, &empty};
    section_node nodes = curves.node;
    empty.next = &nodes;
    nodes.next = &alone;
    alone.next = &empty;

    section_node *node = nullptr;
    entity *e = nullptr;
    std::vector<entity *> found;
    while (!finite_get_next_ent(&all, &node, &e) && found.size() < 10)
        found.push_back(e);
    EXPECT_THAT(found, ElementsAre(curves.node.first, curves.node.first->next, line.get()));
    line->next = nullptr;
}

TEST(TessellatedIntersections, OverlapsGiveTheEndsOfTheCommonStretch) {
    const owned<> first = make_polyline({{0, 0}, {10, 0}, {10, 10}}),
                  second = make_polyline({{4, 0}, {20, 0}, {20, -5}});
    tess_entity a = {}, b = {};
    a.curve = first.get();
    b.curve = second.get();
    found_crossings found;
    EXPECT_EQ(n_ent_x_ent(&a, &b, tolerance, &found.points, &found.pairs, IX_OVERLAPS), 2);
    std::vector<double> x;
    for (int i = 0; i < found.count(); ++i)
        x.push_back(found.points[i][0]);
    EXPECT_THAT(x, UnorderedElementsAre(DoubleNear(4, 1e-9), DoubleNear(10, 1e-9)));
    xar_free(&a.points);
    xar_free(&b.points);
}

TEST(TessellatedIntersections, CurvesInSpaceMeetOrMiss) {
    const owned<> line = make_line({0, 0, 5}, {10, 0, 5}), across = make_line({3, -4, 5}, {3, 4, 5}),
                  below = make_line({3, -4}, {3, 4}), along = make_line({3, 4, 5}, {9, 4, 5});
    double t1 = 0.1, t2 = 0.9;
    EXPECT_EQ(intersect_entities(line.get(), across.get(), &t1, &t2), 0);
    EXPECT_NEAR(t1, 0.3, 1e-9);
    EXPECT_NEAR(t2, 0.5, 1e-9);
    EXPECT_EQ(intersect_entities(line.get(), below.get(), &t1, &t2), 33);
    EXPECT_EQ(intersect_entities(line.get(), along.get(), &t1, &t2), 13);
}

TEST(TessellatedIntersections, LinesBySlopes) {
    const owned<line_ent> level = make_line({0, 1, 7}, {4, 1, 7}), upright = make_line({3, 5}, {3, 9}),
                          steep = make_line({0, 0}, {1, 1}), flat = make_line({0, 0}, {100, 1});
    vector point;
    EXPECT_EQ(intersect(level.get(), upright.get(), 1e-6, point, 0.999), 0);
    EXPECT_THAT(point, near({3, 1, 0}));
    EXPECT_EQ(intersect(level.get(), steep.get(), 1e-6, point, 0.999), 0);
    EXPECT_THAT(point, near({1, 1, 0}));
    EXPECT_EQ(intersect(level.get(), flat.get(), 1e-6, point, 0.999), 18);
    EXPECT_THAT(point, near({100, 1, 0}, 1e-9));
    EXPECT_EQ(intersect(upright.get(), upright.get(), 1e-6, point, 0.999), 18);
}
