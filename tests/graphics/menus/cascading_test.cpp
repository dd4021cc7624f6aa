/*
 * Checks how open menus share a column of the screen when it gets too full. fill_column() opens
 * four menus of 13 items, and the tests compare the tops and left edges of the menus that result.
 * They also check that the column is free again after its menu is left, after an error, and with a
 * level of 0.
 */
#include "graphics/menus/cascading.h"

#include "base/trap_stack.h"
#include "graphics/commands.h"
#include "graphics/menus/menu_screen.h"

namespace {

class MenuCascading : public MenuScreen {
protected:
    // Three menus, and one more that the column has no room for.
    static int fill_column() {
        for (const char *name : {"MAIN", "VIEW", "ZOOM", "FACTOR"}) {
            make_menu(name, 13);
            open(name);
        }
        return find_menu_(L"FACTOR");
    }
};

} // namespace

TEST_F(MenuCascading, FullColumnsAreLaidOutAgainUntilTheMenuIsLeft) {
    const int last = fill_column();
    const menu_constants cons = get_default_menu_cons();
    // A menu that is partly covered keeps its title and one item in view. The first menu is still
    // shown whole, so its distance to the next is more than 13 items.
    const double step = cons.item_height + cons.title_height;
    EXPECT_GT(menus[0].top - menus[1].top, 13 * cons.item_height);
    EXPECT_NEAR(menus[1].top - menus[2].top, step, 1e-9);
    EXPECT_NEAR(menus[2].top - menus[3].top, step, 1e-9);
    EXPECT_NEAR(menus[2].x - menus[1].x, cons.item_height, 1e-9);
    EXPECT_EQ(forced_cascading_possible(0), 0);
    EXPECT_EQ(release_menu_screen_place(last - 1, 0), 0) << "it is for another menu";

    // The menu is closed first, and then its place is given back under its own number.
    kovmenu_exit_up();
    release_menu_screen_place(last, 0);
    EXPECT_GT(menus[1].top - menus[2].top, 13 * cons.item_height);
    EXPECT_EQ(menus[2].x, menus[1].x);
    EXPECT_EQ(kovmenu_stack_size(), 0);
}

TEST_F(MenuCascading, ColumnsAreFreeAgainBehindAnError) {
    make_menu("FIRST", 1);
    open("FIRST");
    EXPECT_TRUE(trp_run(trap_memory_error, [] {
        fill_column();
        trp_execute(trap_memory_error);
    }));
    trp_rm_trap();
    // FIRST was opened outside the trap and is the one menu that stays, at index 0.
    EXPECT_EQ(number_active_menus(), 0);
    EXPECT_EQ(forced_cascading_possible(0), 1);
}

TEST_F(MenuCascading, LevelSaysHowManyMenusStay) {
    // Text that isn't a number gives 100, while a number may have blanks in front.
    EXPECT_EQ(set_config_cascading_level(L"some"), 100);
    EXPECT_EQ(set_config_cascading_level(L" 0"), 0);
    fill_column();
    EXPECT_GT(menus[1].top - menus[2].top, 5);
    EXPECT_EQ(get_forced_cascading(0), no_cascading);
    set_forced_cascading_level(-2);
}
