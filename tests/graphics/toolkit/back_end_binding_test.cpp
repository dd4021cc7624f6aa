/*
 * Checks what is bound when the program runs without graphics: functions found by name, the names
 * of graphics types, the colours offered without a device, and the lights. The bindings are global
 * to the process, so bind_no_graphics() sets them up once for whichever test comes first. The type
 * that cannot be bound ends the program and is tried in a child process.
 */
#include "graphics/toolkit/back_end_binding.h"

#include "base/function_registry.h"
#include "graphics/colours.h"
#include "graphics/device_table.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/no_graphics.h"

#include <gmock/gmock.h>

#include <numeric>
#include <vector>

namespace {

void bind_no_graphics() {
    if (!bound::dep_initialize) graph_init(graphics_types::none);
}

TEST(BackEndBinding, OffersTheFunctionsOfTheChosenBackEndByName) {
    bind_no_graphics();
    // A value that no count could have, to show that the call leaves it alone.
    int entries = -5;
    EXPECT_EQ(bound::dep_chk_config(0, &entries, nullptr, nullptr, nullptr), 1);
    EXPECT_EQ(entries, -5);
    double constants[5];
    EXPECT_EQ(bound::dep_get_default_menu_cons(7, constants), 7);
    EXPECT_THAT(constants, testing::ElementsAre(3.0, 0.62, 0.1371, 0.1, 0.5));
    EXPECT_FALSE(bound::dep_get_text_outline);
}

TEST(BackEndBinding, KnowsTheNamesOfGraphicsTypes) {
    EXPECT_EQ(is_available_graphics("x_windows"), graphics_types::x_windows);
    testing::internal::CaptureStdout();
    EXPECT_EQ(is_available_graphics("OPENGL"), -1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Graphics type 'OPENGL' is not supported on this platform; using default.\n");
    EXPECT_STREQ(get_any_graphics_string_from_id(0), "NO_GRAPHICS");
    EXPECT_EQ(get_any_graphics_string_from_id(5), nullptr);
}

TEST(BackEndBindingDeathTest, EndsTheProgramForATypeThatCannotBeBound) {
    EXPECT_EXIT(graph_init(2), testing::ExitedWithCode(255), "");
}

TEST(NoGraphics, HasFreeColoursButNoDevice) {
    bind_no_graphics();
    graph_fns table;
    bound::dep_initialize(0);
    ASSERT_EQ(bound::dep_copy_graphics_fns(&table), 1);
    // Without an array only the number is returned; the second call fills in the indices, 15 to
    // 252.
    ASSERT_EQ(table.get_free_colormap_indices(nullptr, nullptr), 238);
    std::vector<int> free(238), expected(238);
    table.get_free_colormap_indices(nullptr, free.data());
    std::iota(expected.begin(), expected.end(), 15);
    EXPECT_EQ(free, expected);
    double rgb[3];
    EXPECT_EQ(table.inq_deflt_colormap_entry(nullptr, 3, rgb), 1);
    EXPECT_THAT(rgb, testing::ElementsAre(0, 0, 0.54));
    // An index without a colour returns 0 and also clears rgb, which still held 0.54 from the call
    // before.
    EXPECT_EQ(table.inq_deflt_colormap_entry(nullptr, 11, rgb), 0);
    EXPECT_THAT(rgb, testing::ElementsAre(0, 0, 0));
    EXPECT_EQ(table.is_in_screen(nullptr, 1, 1), 1);
    EXPECT_EQ(table.map_of(nullptr, 4), 0);
}

TEST(Lights, TellHowTheyWereWhenTheyAreSwitched) {
    // The order matters, since the state carries over: 6 returns 1 here, but 0 after 11 and 10.
    EXPECT_EQ(set_light_status(6), 1);
    EXPECT_EQ(set_light_status(11), 0);
    EXPECT_EQ(set_light_status(10), 1);
    EXPECT_EQ(set_light_status(6), 0);
    EXPECT_EQ(set_light_status(99), 0);
}

} // namespace
