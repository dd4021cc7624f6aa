#include "graphics/menus/rows.h"

#include "graphics/commands.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/modes.h"

namespace {

class MenuRows : public MenuScreen {
protected:
    // A menu of 30 items in 10 rows.
    MenuRows() {
        menu = make_menu("LONG", 30);
        set_screen_menu_items_number(menu, 10);
        open("LONG");
    }
    int menu;
};

} // namespace

TEST_F(MenuRows, ScrollItemsStandWhereThereIsMore) {
    const struct {
        int first;
        mapped_items mapped;
        const wchar_t *first_row, *last_row;
    } cases[] = {
        {-3, {9, 9}, L"ITEM 0", L"#S!LONG"},    {0, {9, 9}, L"ITEM 0", L"#S!LONG"},
        {5, {8, 14}, L"#S^LONG", L"#S!LONG"},   {20, {9, 30}, L"#S^LONG", L"ITEM 29"},
        {100, {9, 30}, L"#S^LONG", L"ITEM 29"},
    };
    for (const auto &[first, expected, first_row, last_row] : cases) {
        const mapped_items mapped = fill_items_mapping_table(menu, first);
        EXPECT_EQ(mapped.shown, expected.shown) << first;
        EXPECT_EQ(mapped.next, expected.next) << first;
        EXPECT_STREQ(s_m_item_key_text_ws(0, 0), first_row);
        EXPECT_STREQ(s_m_item_key_text_ws(0, 9), last_row);
    }
    set_mode_of_menu(menu, first_toggle_menu);
    EXPECT_EQ(fill_items_mapping_table(menu, 5).shown, 10) << "toggle menus don't scroll";
    set_num_active_items_in(menu, 31);
    EXPECT_EQ(fill_items_mapping_table(menu, 0).shown, -1);
}

TEST_F(MenuRows, ScrollingStopsAtBothEnds) {
    EXPECT_EQ(menu_scroll_half_down(menu), 1);
    EXPECT_EQ(first_regular_item_in(menu), 4);
    EXPECT_EQ(menus[0].rows.size(), 9u) << "the upper scroll item is no ordinary one";
    EXPECT_EQ(_scroll_menu_num_(menu, -100), 20);
    EXPECT_EQ(_scroll_menu_num_(menu, 100), 0);
    EXPECT_EQ(menu_scroll_half_up(menu + 1), 0);
}

// While a menu is on the menu stack another one of its name may be made. It alone goes for good when it is left.
TEST_F(MenuRows, LeavingADuplicateKeepsOtherMenus) {
    make_menu("VIEW", {L"A"});
    open("VIEW");
    auto record = std::make_unique<::menu>();
    record->title.key = L"VIEW";
    const int duplicate = append_kov_menu(std::move(record)), newer = make_menu("NEWER", {L"B"});
    push_menu();
    set_menu_number(update_number_active_menus(1), duplicate);
    delete_menu_(0, 1);
    EXPECT_EQ(get_kov_menu(duplicate), nullptr);
    EXPECT_EQ(find_menu_(L"NEWER"), newer);
    EXPECT_EQ(find_menu_(L"VIEW"), menu + 1);
    pop_menu();
    delete_menu_(0, 1);
    EXPECT_EQ(find_menu_(L"VIEW"), menu + 1);
}
