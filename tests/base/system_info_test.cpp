#include "base/system_info.h"

#include <gtest/gtest.h>

TEST(SystemInfo, PlatformsAreKnownByTheirIds) {
    EXPECT_STREQ(platform_name_by_id(get_platform()), "sun4_solaris");
    EXPECT_STREQ(platform_name_by_id(24), "alpha_unix");
    EXPECT_STREQ(platform_name_by_id(2), "");
    EXPECT_STREQ(platform_name_by_id(31), "");
}

TEST(SystemInfo, VersionTextsAgree) {
    EXPECT_STREQ(kov_get_datecode(), "9548");
    EXPECT_STREQ(get_version_namenum_(), "Version G-01-15");
    EXPECT_STREQ(get_internal_version(), "G-01-15");
}

TEST(SystemInfo, TrailVersionCountsOnlyWhileATrailIsRead) {
    EXPECT_EQ(trl_vers_is_less(5), 0);
    trl_set_input_version(3);
    EXPECT_EQ(trl_vers_is_less(5), 1);
    EXPECT_EQ(trl_vers_is_less(3), 0);
    EXPECT_EQ(trl_vers_ge_lt(3, 4), 1);
    EXPECT_EQ(trl_vers_ge_lt(2, 3), 0);
    trl_set_input_version(0);
}

TEST(SystemInfo, HooksAnswerOneWhileAbsent) {
    EXPECT_EQ(call_nlo_hook(7, 7), 1);
    EXPECT_EQ(call_dcm_hook(), 1);
    set_nlo_hook([](int one, int a) { return one + a; });
    EXPECT_EQ(call_nlo_hook(7, 40), 41);
    set_nlo_hook(nullptr);
}
