#include "graphics/menus/toggles.h"

#include "graphics/menus/menu_table.h"
#include "graphics/menus/modes.h"

using Toggles = MenuTest;

TEST_F(Toggles, StepToTheNextItemThatCanBePicked) {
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

TEST_F(Toggles, TypesOfObjectsHaveWords) {
    EXPECT_STREQ(type_ascii_string(124), "INT_DOMAIN");
    EXPECT_STREQ(type_ascii_string(331), "????");
    EXPECT_STREQ(kovmenu_type_string(999, 0), L"????");
    EXPECT_EQ(kovmenu_set_drawing_name(std::string(32, 'X').c_str(), "X"), 0);
    EXPECT_EQ(kovmenu_set_drawing_name("Sheet", "Sh"), 1);
    EXPECT_STREQ(kovmenu_type_string(4, 0), L"Sheet");
    EXPECT_STREQ(kovmenu_type_string(4, 1), L"Sh");
    kovmenu_set_drawing_name("WORD_DRAWING", "WORD_DRAWING");
}
