#include "graphics/menus/modes.h"

#include "graphics/menus/menu_table.h"

using MenuToggles = MenuTest;

TEST_F(MenuToggles, StepToTheNextItemThatCanBePicked) {
    const int menu = make_menu("SHADING", {L"None", L"Fast", L"Fine", L"Best"});
    EXPECT_FALSE(kovmenu_get_toggle_item("SHADING"));
    kovmenu_set_toggle_mode("SHADING", 1);
    kovmenu_make(0, "SHADING");
    EXPECT_STREQ(kovmenu_get_toggle_item("SHADING"), "NONE");

    set_accessible_of_menu_item(menu, 1, 0);
    for (const char *next : {"FINE", "BEST", "NONE"}) {
        EXPECT_EQ(kovmenu_next_toggle_item("SHADING"), 1);
        EXPECT_STREQ(kovmenu_get_toggle_item("SHADING"), next);
    }
    EXPECT_EQ(kovmenu_set_toggle_item("shading", "best"), 1);
    EXPECT_STREQ(kovmenu_get_toggle_item("SHADING"), "BEST");
    EXPECT_EQ(kovmenu_set_toggle_item("SHADING", "Worst"), 0);

    for (const int item : {0, 2})
        set_accessible_of_menu_item(menu, item, 0);
    const toggle_step step = set_menu_toggle_item(menu, -1, 1);
    EXPECT_EQ(step.to, 3) << "there is no other";
    EXPECT_EQ(step.from, 3);
}
