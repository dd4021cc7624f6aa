#include "geometry/relations/point_on_entity.h"

#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi;

} // namespace

TEST(PointOnEntity, ExtensionsCountUnlessItMustBeWithin) {
    const owned<> line = make_line({0, 0}, {10, 0});
    const struct {
        double x;
        int on, within, strictly_within;
    } cases[] = {{5, 1, 1, 1}, {0.05, 1, 1, 0}, {-0.05, 1, 1, 0}, {10.2, 1, 0, 0}, {-400, 1, 0, 0}};
    for (const auto &[x, on, within, strictly_within] : cases) {
        const vector point = {x, 0.05, 0};
        EXPECT_EQ(point_on_entity(line.get(), point, 0.1, nullptr, nullptr), on) << x;
        EXPECT_EQ(point_within_entity(line.get(), point, 0.1, nullptr, nullptr), within) << x;
        EXPECT_EQ(point_within_entity_strict(line.get(), point, 0.1, nullptr, nullptr), strictly_within) << x;
    }
}

TEST(PointOnEntity, ArcsTakePointsNearTheirRim) {
    const owned<> circle = make_circle({1, 2}, 3), arc = make_arc({1, 2}, 3, 0, pi);
    const owned<> tilted = make_arc_z({1, 2}, 3, {0, 0, 1}, {1, 0, 0}, pi);
    double t, eps;
    const vector near_rim = {1, 5.04, 0}, beside = {1, 5.2, 0}, center = {1, 2, 0}, above = {1.2, 2, 3};
    EXPECT_EQ(point_on_entity(circle.get(), near_rim, 0.1, &t, &eps), 1);
    EXPECT_NEAR(t, 0.25, 1e-12);
    EXPECT_NEAR(eps, 0.1 / (6 * pi), 1e-12);
    circle->flip = -1;
    EXPECT_EQ(point_on_entity(circle.get(), near_rim, 0.1, &t, nullptr), 1);
    EXPECT_NEAR(t, 0.75, 1e-12);
    EXPECT_EQ(point_on_entity(arc.get(), beside, 0.1, nullptr, nullptr), 0);
    EXPECT_EQ(point_on_entity(circle.get(), center, 0.1, nullptr, nullptr), 0);
    EXPECT_EQ(point_on_entity(tilted.get(), above, 0.1, nullptr, nullptr), 0);
    EXPECT_EQ(point_on_entity(tilted.get(), above, 0.3, nullptr, nullptr), 1);
}

TEST(PointOnEntity, SectionParameterTellsWhatIsWrong) {
    const owned<> dot = make_line({1, 1}, {1, 1}), arc = make_arc({1, 2}, 3, 0, pi),
                  point(make_entity<entity>(ent_point));
    double t = 7;
    const vector center = {1, 2, 0};
    EXPECT_EQ(sec_ent_param(dot.get(), center, &t), 3);
    EXPECT_EQ(t, 0);
    EXPECT_EQ(sec_ent_param(arc.get(), center, &t), 4);
    EXPECT_EQ(t, 0);
    EXPECT_EQ(sec_ent_param(point.get(), center, &t), 0);
    EXPECT_EQ(t, 0);

    const diagnostic_mode on;
    const owned<> axis(make_entity<entity>(ent_axis));
    testing::internal::CaptureStdout();
    EXPECT_EQ(sec_ent_param(axis.get(), center, &t), 0);
    EXPECT_THAT(testing::internal::GetCapturedStdout(), HasSubstr("illegal type 13."));
    EXPECT_EQ(t, 0.5);
}
