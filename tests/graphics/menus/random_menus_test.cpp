// Whatever users and programs do with menus, those on the screen stay whole.
#include "graphics/commands.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/menu_types.h"

#include <random>

namespace {

class RandomMenus : public MenuScreen, public testing::WithParamInterface<int> {
protected:
    std::mt19937 random{static_cast<unsigned>(GetParam())};

    int up_to(int most) { return static_cast<int>(random() % (most + 1)); }

    void open_any() {
        const std::string name = "M" + std::to_string(up_to(20));
        if (find_menu_named(name.c_str()) < 0) make_menu(name.c_str(), 1 + up_to(30));
        kovmenu_make(up_to(3) ? menu_type::main : menu_type::auxiliary, name.c_str());
    }

    void do_anything() {
        const int slot = up_to(std::max(number_active_menus(), 0)), menu = index_of_active_menu(slot);
        switch (up_to(9)) {
        case 0:
        case 1:
        case 2:
            return open_any();
        case 3:
            return void(kovmenu_exit_up());
        case 4:
            return void(push_menu());
        case 5:
            return void(pop_menu());
        case 6:
            return void(_scroll_menu_num_(menu, up_to(20) - 10));
        case 7:
            return void(s_m_highlight_item(slot, up_to(20)));
        case 8:
            return void(refresh_menu(slot, 1));
        case 9:
            moved_by = up_to(2) - 1;
        }
    }

    static void expect_whole_menus() {
        for (int slot = 0; slot <= number_active_menus(); slot++) {
            const int menu = index_of_active_menu(slot);
            const open_menu *open = get_open_menu(menu);
            ASSERT_TRUE(open);
            EXPECT_EQ(open->on_screen && open->mapped, 1);
            EXPECT_EQ(static_cast<int>(menus[slot].outlines.size()), open->rows);
            EXPECT_GE(open->frame.bottom, lowest_frame - 1e-9);
            for (int row = 0; row < open->rows; row++)
                EXPECT_TRUE(get_s_m_item(slot, row));
        }
        EXPECT_EQ(num_of_commands_menu(), number_active_menus() + kovmenu_stack_size());
    }
};

} // namespace

TEST_P(RandomMenus, StayWhole) {
    for (int step = 0; step < 300 && !HasFailure(); step++) {
        do_anything();
        expect_whole_menus();
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, RandomMenus, testing::Range(0, 20));
