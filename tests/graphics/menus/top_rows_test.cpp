#include "graphics/menus/top_rows.h"

#include "graphics/commands.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/menu_types.h"
#include "support/captured_output.h"

using testing::ElementsAre;

namespace {

constexpr unsigned horizontal = menu_type::horizontal | menu_type::horizontal_given;

class TopMenuRows : public MenuScreen {
protected:
    TopMenuRows() {
        set_menu_stand_column_start(25, 20);
        set_top_menu_y_coord(25);
        set_horiz_menu_right_x_coord(28);
        set_main_header_menu(1);
        set_horiz_menu_allowed(1);
    }
    ~TopMenuRows() override {
        set_horiz_menu_allowed(0);
        set_main_header_menu(0);
        set_horiz_menu_allowed(0);
        set_header_menu_left_aligned(1);
        setup_header_menu(L"");
    }
};

} // namespace

TEST_F(TopMenuRows, ItemsOfTheHeaderMenuHeadTheColumns) {
    const int menu = make_menu("HEADER", {L"File", L"Hidden", L"View"});
    kovmenu_set_item_visible("HEADER", "Hidden", 0);
    ASSERT_EQ(setup_header_menu(L"HEADER"), 1);
    EXPECT_EQ(setup_header_menu(L"HEADER"), 1) << "it isn't there yet";
    open("HEADER", menu_type::header);
    EXPECT_EQ(setup_header_menu(L"HEADER"), 0);
    ASSERT_EQ(menus[0].outlines.size(), 2u);

    make_menu("VIEW", {L"Zoom"});
    get_open_menu(menu)->item = 2;
    open("VIEW");
    const double centre = menus[0].x + menus[0].outlines[1].x + menus[0].outlines[1].width / 2;
    EXPECT_NEAR(menus[1].x + get_default_menu_cons().item_width / 2, centre, 1e-9);
    EXPECT_NEAR(menus[1].top, 25 - get_default_menu_cons().gap, 1e-9);
}

TEST_F(TopMenuRows, RightAlignedHeaderEndsAboveTheStandardColumn) {
    set_header_menu_left_aligned(0);
    const int menu = make_menu("HEADER", {L"A", L"B", L"C"});
    ASSERT_EQ(setup_header_menu(L"HEADER"), 1);
    setup_header_menu(L"HEADER");
    EXPECT_THAT(keys_of(menu), ElementsAre(L"C", L"B", L"A"));
    row_outline row, last;
    get_header_menu_position(&row);
    ASSERT_EQ(get_header_item_outline(2, &last), 1);
    EXPECT_NEAR(row.x + last.x + last.width / 2, 25 + get_default_menu_cons().item_width / 2, 1e-9);
    EXPECT_EQ(get_header_item_outline(3, &last), 0);
    EXPECT_EQ(last.width, 0);
}

TEST_F(TopMenuRows, HeaderThatDoesNotFitIsAnOrdinaryMenu) {
    make_menu("HEADER", 23);
    EXPECT_EQ(reported_by([] { EXPECT_EQ(setup_header_menu(L"HEADER"), 0); }),
              "Cannot fit the header menu to the screen.\n");
    EXPECT_EQ(main_header_menu(), 0);
    EXPECT_EQ(get_menu_column_num(), 3);
}

// Where the last item of the newest menu ends.
static double end_of_row(const device_menu &menu) {
    return menu.x + menu.outlines.back().x + menu.outlines.back().width;
}

TEST_F(TopMenuRows, HorizontalMenusShareTheRowUpToItsEnd) {
    make_menu("FILE", {L"Open", L"Save", L"Print"});
    make_menu("VIEW", {L"Zoom", L"Pan"});
    open("FILE", menu_type::first_part | horizontal, 5, 2);
    open("VIEW", menu_type::further_part | horizontal);
    const double between_items = menus[0].outlines[1].x - menus[0].outlines[0].x - menus[0].outlines[0].width;
    const double between_menus = menus[1].outlines[0].x - menus[0].outlines[2].x - menus[0].outlines[2].width;
    EXPECT_GT(between_items, 0);
    EXPECT_NEAR(between_menus, 3 * between_items, 1e-9);
    EXPECT_NEAR(end_of_row(menus[1]), 28 - 2 * get_default_menu_cons().margin, 1e-9);

    EXPECT_EQ(horiz_menu_allowed_for_type(horizontal), 0) << "the row is taken";
    EXPECT_EQ(horiz_menu_allowed_for_type(menu_type::further_part | horizontal), 1);

    const device_menu before = menus[0];
    kovmenu_exit_up();
    kovmenu_exit_up();
    open("FILE", menu_type::first_part | horizontal, 5, 2);
    EXPECT_EQ(menus[0].outlines[0].x, before.outlines[0].x) << "the row begins anew";
}

TEST_F(TopMenuRows, ASecondRowOfMenusBecomesAColumn) {
    make_menu("FILE", {L"Open", L"Save"});
    make_menu("VIEW", {L"Zoom", L"Pan"});
    open("FILE", horizontal);
    open("VIEW", horizontal);
    EXPECT_LT(menus[0].outlines[0].x, menus[0].outlines[1].x);
    EXPECT_EQ(menus[1].outlines[0].x, menus[1].outlines[1].x);
    EXPECT_LT(menus[1].top, 25) << "below the row";
}

TEST_F(TopMenuRows, HorizontalItemsBecomeNarrowerWhereTheyMust) {
    make_menu("FILE", 22);
    open("FILE", horizontal, 22, 1);
    ASSERT_EQ(menus[0].outlines.size(), 18u);
    EXPECT_GE(menus[0].x, 0);
    EXPECT_LT(menus[0].outlines[0].width, get_default_menu_cons().item_width);
    EXPECT_EQ(menus[0].outlines[0].width, menus[0].outlines[17].width);
}
