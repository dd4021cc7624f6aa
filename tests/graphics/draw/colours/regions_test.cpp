#include "graphics/draw/colours/regions.h"

#include "graphics/draw/colours/colour_device.h"
#include "graphics/draw/colours/colour_mode.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/toolkit.h"

#include <set>

namespace {

class ColourRegions : public testing::Test {
protected:
    ~ColourRegions() override {
        set_graphics_type(0);
        set_conf_user_color_number_(-1);
        set_conf_ramp_size_(-1);
        set_conf_def_ramp_size_(-1);
        set_conf_wire_color_number_(-1);
    }
    static color_regions of(int free_entries) {
        color_regions regions;
        EXPECT_EQ(get_def_region_size(free_entries, &regions), free_entries > 0);
        return regions;
    }
};

struct expected_sizes {
    int free_entries, graphics_type;
    int user, shade, wireframe, default_ramp, ramp;
};

TEST_F(ColourRegions, HaveTheSizesThatSuitTheDevice) {
    const expected_sizes cases[] = {
        {0, 3, -1, -1, -1, -1, -1},       {1, 3, 0, 1, 0, 1, 1},           {19, 3, 0, 19, 0, 19, 19},
        {39, 3, 0, 24, 15, 16, 8},        {40, 3, 7, 19, 14, 19, 10},      {256, 3, 10, 192, 54, 32, 20},
        {256, 8, 7, 169, 80, 19, 10},     {255, 8, 10, 175, 70, 19, 12},   {400, 3, 20, 320, 60, 32, 32},
        {3100, 3, 20, 2650, 300, 32, 32}, {2985, 8, 7, 2650, 300, 19, 10},
    };
    for (const expected_sizes &expected : cases) {
        SCOPED_TRACE(expected.free_entries);
        set_graphics_type(expected.graphics_type);
        const color_regions regions = of(expected.free_entries);
        EXPECT_EQ(regions.user.size, expected.user);
        EXPECT_EQ(regions.shade.size, expected.shade);
        EXPECT_EQ(regions.wireframe.size, expected.wireframe);
        EXPECT_EQ(regions.default_ramp, expected.default_ramp);
        EXPECT_EQ(regions.ramp, expected.ramp);
    }
}

TEST_F(ColourRegions, NeverOverlapNorAskForMoreThanThereIs) {
    for (const int type : {3, 8})
        for (int free_entries = 1; free_entries <= 5000; free_entries++) {
            set_graphics_type(type);
            const auto [user, shade, wireframe, default_ramp, ramp] = of(free_entries);
            ASSERT_LE(user.start + user.size, shade.start) << free_entries;
            ASSERT_EQ(shade.start + shade.size, wireframe.start) << free_entries;
            ASSERT_LE(wireframe.start + wireframe.size, logical_color_count) << free_entries;
            ASSERT_LE(user.size + shade.size + wireframe.size, free_entries);
            ASSERT_GE(shade.size, default_ramp) << free_entries;
            ASSERT_GE(wireframe.size, 0) << free_entries;
        }
}

TEST_F(ColourRegions, TakeConfiguredSizesWithinTheirLimits) {
    EXPECT_EQ(set_conf_user_color_number(L"50"), 0);
    EXPECT_EQ(of(300).user.size, 20);
    EXPECT_EQ(of(500).user.size, 50);
    EXPECT_EQ(set_conf_user_color_number(L"many"), -1);
    EXPECT_EQ(of(500).user.size, 50);

    EXPECT_EQ(set_conf_wire_color_number(L"200"), 0);
    EXPECT_EQ(of(1000).wireframe.size, 300);
    EXPECT_EQ(of(256).wireframe.size, 256 - 20 - 32); // all but the user's and the default colour
    EXPECT_EQ(set_conf_wire_color_number(L"2147483647"), 0);
    EXPECT_EQ(of(1000).wireframe.size, 300);

    EXPECT_EQ(set_conf_def_ramp_size(L"1"), 0);
    EXPECT_EQ(of(256).default_ramp, 10);
    EXPECT_EQ(set_conf_ramp_size(L"-7"), 0);
    EXPECT_EQ(of(256).ramp, 2);
}

class ColourStart : public ColourDevice {};

TEST_F(ColourStart, MapsTheRegionsOntoDifferentEntriesOfTheDevice) {
    start(256);
    std::set<int> used;
    for (const auto &[index, entry] : device().entries)
        used.insert(entry);
    EXPECT_EQ(used.size(), 256u);
    EXPECT_EQ(device().entries[shade_region_start()], 0);
    EXPECT_EQ(device().entries[wireframe_region_start()], shade_region_size());
}

TEST_F(ColourStart, LeavesColoursOffWhereNoEntryIsFree) {
    start(0);
    EXPECT_EQ(color_mgr_color_number(), 0);
    EXPECT_TRUE(colors_off());
    EXPECT_EQ(color_mgr_register_color(get_default_color(), get_shading_color_info()), -1);
    start(19); // one shading colour, no wireframe colour
    EXPECT_EQ(color_mgr_color_number(), 1);
    EXPECT_TRUE(colors_off());
    start(256);
    EXPECT_FALSE(colors_off());
}

} // namespace
