/*
 * Two tables of hooks are exercised: one keeps a begin and an end function for a named operation,
 * the other a function for an entity type. Setters answer 1 or 0, and the getters then show which
 * slot was filled.
 */
#include "graphics/toolkit.h"

#include <gmock/gmock.h>

namespace {

std::intptr_t answer() {
    return 42;
}

TEST(NotificationHooks, HoldAFunctionForTheBeginAndOneForTheEnd) {
    EXPECT_EQ(kovdev_notify("Graphics_Move", "end", answer), 1);
    EXPECT_EQ(kovdev_notify_func("graphics_move", "END"), answer);
    EXPECT_EQ(kovdev_notify_func("graphics_move", nullptr), nullptr);
}

TEST(NotificationHooks, ComplainAboutNamesThatAreNone) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(kovdev_bind("graphics_dance", answer), 0);
    EXPECT_EQ(kovdev_notify_func_ptr("graphics_dance", nullptr), nullptr);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "W : kovdev_notify : function \"graphics_dance\" not known\n"
              "W : kovdev_notify_func : attempt to use uknown function \"graphics_dance\"\n");
}

TEST(NotificationHooks, AreFoundByTheTypeOfAnEntity) {
    hook_function *found;
    EXPECT_EQ(kov_on_entity_display(5, answer), 0);
    EXPECT_EQ(kov_on_entity_display(6, answer), 1);
    // found receives the address of the slot and not the function, so an empty slot still answers
    // 1 with *found null, while the refused type 5 answers 0.
    ASSERT_EQ(get_user_display_func(6, 1, &found), 1);
    EXPECT_EQ(*found, answer);
    ASSERT_EQ(get_user_display_func(6, 0, &found), 1);
    EXPECT_EQ(*found, nullptr);
    EXPECT_EQ(get_user_display_func(5, 1, &found), 0);
}

} // namespace
