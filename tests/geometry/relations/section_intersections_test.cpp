#include "geometry/relations/section_intersections.h"

#include "base/growable_array.h"
#include "geometry/records/entity_lists.h"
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
