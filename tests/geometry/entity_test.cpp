#include "geometry/curves/arcs.h"
#include "geometry/entity.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(EntityRecords, TextKeepsItsHeightWhereOtherEntitiesKeepTheirDisplayInfo) {
    text label;
    EXPECT_EQ(static_cast<void *>(&label.height), &as_entity(&label)->gen_info);
    EXPECT_EQ(static_cast<void *>(&label.width_factor + 1), &as_entity(&label)->flip);
}

TEST(EntityRecords, LongTextIsCut) {
    text label;
    init_text_(nullptr, ent_text, 3, std::wstring(100, L'x').c_str(), 1, nullptr, 0, &label, nullptr, -1);
    EXPECT_EQ(std::wstring(label.text), std::wstring(80, L'x'));
    EXPECT_EQ(label.height, text_value_unset);
}

namespace {

qel_arc quarter_arc(int flip) {
    qel_arc arc{};
    arc.type = ent_arc;
    const vector center = {1, 1, 0}, end1 = {3, 1, 0}, end2 = {1, 3, 0};
    init_qel_arc(&arc, end1, end2, center, 2);
    arc.flip = flip;
    return arc;
}

} // namespace

TEST(ArcForms, ArcsComeBackFromArcZ) {
    for (const int flip : {1, -1}) {
        const qel_arc arc = quarter_arc(flip);
        arc_z in_space;
        arc_to_arc_z(&arc, &in_space);
        EXPECT_EQ(in_space.start_angle, 0);

        qel_arc back;
        ASSERT_EQ(arc_z_to_arc(&in_space, &back), 0);
        EXPECT_EQ(back.flip, flip);
        EXPECT_THAT(back.end1, ElementsAre(3, 1, 0));
        EXPECT_NEAR(back.start_angle, arc.start_angle, 1e-15);
        EXPECT_NEAR(back.end_angle, arc.end_angle, 1e-15);
    }
}

TEST(ArcForms, MirroredArcRunsTheOtherWayRound) {
    const matrix4 mirror = {-2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 5, 0, 0, 1};
    const qel_arc arc = quarter_arc(1);
    arc_z in_space;
    arc_to_arc_z(&arc, &in_space);
    ASSERT_EQ(arc_z_x_matrix4(mirror, &in_space), 0);
    EXPECT_THAT(in_space.z_axis, ElementsAre(0, 0, -1));
    EXPECT_EQ(in_space.radius, 4);

    qel_arc back;
    ASSERT_EQ(arc_z_to_arc(&in_space, &back), 0);
    EXPECT_EQ(back.flip, -1);
    EXPECT_THAT(back.end1, ElementsAre(3, 6, 0));
    EXPECT_NEAR(back.start_angle, std::numbers::pi / 2, 1e-15);
    EXPECT_NEAR(back.end_angle, std::numbers::pi, 1e-15);
}

TEST(ArcForms, ArcSeenAtAnAngleHasNoPlanarForm) {
    arc_z tilted{};
    tilted.z_axis[0] = 1;
    qel_arc untouched{};
    EXPECT_EQ(arc_z_to_arc(&tilted, &untouched), 1);
    EXPECT_EQ(untouched.type, 0);
}
