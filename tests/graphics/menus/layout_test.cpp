#include "graphics/menus/layout.h"

#include "base/memory_blocks.h"
#include "graphics/host/run_host.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/menu_types.h"
#include "graphics/toolkit.h"
#include "support/captured_output.h"

using testing::HasSubstr;

namespace {

constexpr unsigned with_title = menu_type::banner | menu_type::banner_given;

using MenuLayout = MenuScreen;

} // namespace

TEST_F(MenuLayout, MenusStandBelowEachOtherOnWholePixels) {
    const menu_constants cons = get_default_menu_cons();
    make_menu("MAIN", {L"A", L"B", L"C"});
    make_menu("VIEW", {L"A", L"B"});
    make_menu("ZOOM", {L"A"});
    open("MAIN", with_title);
    open("VIEW", menu_type::banner_given);
    open("ZOOM", menu_type::auxiliary | menu_type::banner_given);
    EXPECT_EQ(menus[0].x, 25);
    EXPECT_DOUBLE_EQ(menus[0].top, 27);
    EXPECT_DOUBLE_EQ(menus[0].height, 3 * cons.item_height);
    const double main_bottom = 27 - 3 * cons.item_height - cons.margin - cons.title_height;
    EXPECT_NEAR(menus[1].top, main_bottom - cons.gap, 1e-9);
    EXPECT_NEAR(menus[2].top, main_bottom - cons.gap - 2 * cons.item_height - 2 * cons.margin, 1e-9);

    double width, height;
    get_wc_xyres(&width, &height);
    const double pixels = comp_menu_separator_height() * height / 28;
    EXPECT_NEAR(pixels, std::round(pixels), 1e-9);
    EXPECT_EQ(round_to_mult(1.26, 4), 1.25);
}

TEST_F(MenuLayout, PartsOfACompoundMenuFollowEachOtherInOneFrame) {
    make_menu("FIRST", {L"A", L"B", L"C", L"D"});
    make_menu("SECOND", {L"A", L"B", L"C", L"D", L"E"});
    make_menu("THIRD", {L"A", L"B", L"C", L"D", L"E", L"F"});
    open("FIRST", menu_type::first_part, 15, 3);
    open("SECOND", menu_type::further_part);
    open("THIRD", menu_type::further_part);
    const double row = get_default_menu_cons().item_height, separator = comp_menu_separator_height();
    EXPECT_DOUBLE_EQ(menus[0].height, 15 * row + 2 * separator);
    EXPECT_NEAR(menus[0].outlines.back().y, 11 * row + 2 * separator, 1e-9);
    EXPECT_NEAR(menus[1].outlines.front().y, 10 * row + separator, 1e-9);
    EXPECT_NEAR(menus[2].outlines.front().y, 5 * row, 1e-9);
    EXPECT_NEAR(menus[2].outlines.back().y, 0, 1e-9);
}

TEST_F(MenuLayout, MenusFollowTheFirstOneWhenTheUserMovesIt) {
    make_menu("MAIN", {L"A"});
    make_menu("VIEW", {L"A"});
    open("MAIN");
    const auto place_of_next = [] { return new_menu_left_upper_corner(1, 0).x; };
    const double before = place_of_next();
    moved_by = 0.009;
    EXPECT_EQ(place_of_next(), before);
    moved_by = -2;
    EXPECT_NEAR(place_of_next(), before - 2 + 0.009, 1e-9);
}

TEST_F(MenuLayout, RefusedMenusComeWhenThereIsRoom) {
    static std::string message;
    set_mgr_msg_func([](const char *format, format_args) { message = format; });
    const int menu = make_menu("MAIN", {L"A"});
    open("MAIN");
    is_full = true;
    EXPECT_EQ(map_menu({menu, 0, 0, 0, L"MAIN", 1, 1, 1}), 1);
    set_mgr_msg_func(nullptr);
    EXPECT_EQ(message, "Too many windows; menu creation aborted.");
    EXPECT_EQ(is_menu_mapped(menu), 0);
    is_full = false;
    menus[0] = {};
    kovmenu_map_all_unmapped(0);
    EXPECT_EQ(is_menu_mapped(menu), 1);
    EXPECT_EQ(menus[0].title, L"MAIN");
}

TEST_F(MenuLayout, MenusBelowTheScreenAreRaised) {
    set_menu_stand_column_start(25, 1);
    make_menu("MAIN", {L"A", L"B", L"C"});
    EXPECT_EQ(printed_by([] { open("MAIN"); }), "W:make menu- MAIN out of screen \n");
    EXPECT_EQ(get_menu_position(0, 1), lowest_frame);
}

// Settings hold from the start on.
namespace {

// What a script prints, and then where its menus are, when the toolkit starts with this configuration.
std::string places(const std::string &configuration, const std::string &script) {
    const temporary_directory directory;
    return run_host("graphics NO_GRAPHICS\n" + configuration,
                    "record 0\nmenu_items MAIN File Edit View\nmenu_items VIEW Zoom Pan\n" + script + "menu_places\n",
                    "--record");
}

} // namespace

TEST(MenuSettings, MenusGoWhereTheConfigurationWants) {
    const struct {
        const char *configuration, *place; // of the second menu
    } cases[] = {
        {"", "1 VIEW column 0 at 29.73 "},
        {"cascading_menus LEFT\n", "1 VIEW column 0 at 29.23 "},
        {"cascading_menus RIGHT\n", "1 VIEW column 0 at 29.73 "}, // no room there
        {"header_menu YES\n", "1 VIEW column 0 at 0.117 "},
    };
    for (const auto &[configuration, place] : cases)
        EXPECT_THAT(places(configuration, "open_menu MAIN\nopen_menu VIEW\n"), HasSubstr(place)) << configuration;
}

TEST(MenuSettings, ColumnsGoToTheSideOfTheHintWhereThereIsRoom) {
    const std::string script = "open_menu MAIN\nmenu_columns\n";
    EXPECT_THAT(places("menu_horizontal_hint RIGHT\n", script), HasSubstr("\n1: 26.31 27.72\n2: 22.9 27.72\n"));
    EXPECT_THAT(places("windows_scale 0.5\nmenu_horizontal_hint RIGHT\n", script),
                HasSubstr("\n1: 20.27 27.72\n2: 23.68 27.72\n"));
}

TEST(MenuSettings, ButtonsHaveEdges) {
    EXPECT_THAT(places("3d_menu_buttons YES\n", "open_menu MAIN\nrecord 1\nhighlight_item MAIN Edit\n"),
                HasSubstr("put_menu_item w0 0:1 0 3 -1 -1 1 16 15\n"));
}
