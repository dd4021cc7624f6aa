#include "graphics/menus/item_state.h"

#include "graphics/menus/menu_table.h"
#include "graphics/menus/modes.h"
#include "graphics/menus/removal.h"
#include "support/captured_output.h"

using testing::ElementsAre;

using MenuItemState = MenuTest;

TEST_F(MenuItemState, OpenMenusKeepWhatTheirRowsShow) {
    const int menu = make_menu("MAIN", {L"A", L"B"});
    EXPECT_EQ(kovmenu_set_item_visible("main", "a", 0), 1);
    EXPECT_EQ(visible_items_count_of_menu(menu), 1);
    kovmenu_make(0, "MAIN");
    EXPECT_EQ(kovmenu_set_item_visible("MAIN", "A", 1), 0);
    EXPECT_EQ(kovmenu_set_visibility("MAIN", 1), 0);
    EXPECT_EQ(kovmenu_set_item_location("MAIN", "A", 1), 0);
    EXPECT_EQ(kovmenu_remove_item("MAIN", "A"), -1);
    EXPECT_EQ(menu_set_item_sticky("MAIN", "A", 1), 0);
    EXPECT_EQ(kovmenu_set_mode("MAIN", data_menu), 0);
    EXPECT_EQ(kovmenu_set_data_mode("MAIN", 5), 1);
    EXPECT_EQ(mode_of_menu(menu), normal_menu);
    EXPECT_EQ(highlight_type_of_menu(menu), 0);
    EXPECT_EQ(kovmenu_reset_mode("MAIN", stepping_toggle_menu), 0);
    EXPECT_EQ(kovmenu_reset_mode("MAIN", data_menu), 1);
    EXPECT_EQ(mode_of_menu(menu), data_menu);
}

TEST_F(MenuItemState, OnlyMenusOnTheScreenChangeWhatCanBePicked) {
    make_menu("MAIN", {L"A", L"B"});
    EXPECT_EQ(printed_by([] {
                  EXPECT_EQ(kovmenu_make_item_accessible("MAIN", "A"), 0);
                  EXPECT_EQ(kovmenu_inquire_item_access("MAIN", "A"), -1);
              }),
              "");
    kovmenu_make(0, "MAIN");
    EXPECT_EQ(kovmenu_make_item_inaccessible("MAIN", "A"), 1);
    EXPECT_EQ(kovmenu_inquire_item_access("MAIN", "A"), 0);
    EXPECT_EQ(kovmenu_make_accessible("MAIN"), 1);
    EXPECT_EQ(kovmenu_inquire_item_access("MAIN", "A"), 1);
}

TEST_F(MenuItemState, ItemsMoveAndTheDefaultOneGoesWithThem) {
    const int menu = make_menu("MAIN", {L"A", L"B", L"C", L"D"});
    EXPECT_EQ(set_kov_menu_default_item(menu, L"b"), 0);
    const struct {
        int index, position;
        std::vector<std::wstring> keys;
    } moves[] = {
        {0, -1, {L"B", L"C", L"D", L"A"}},
        {3, 1, {L"B", L"A", L"C", L"D"}},
        {0, 99, {L"A", L"C", L"D", L"B"}},
        {3, -99, {L"B", L"A", L"C", L"D"}},
    };
    for (const auto &[index, position, keys] : moves) {
        EXPECT_EQ(menu_set_item_location_(menu, index, position), 1);
        EXPECT_EQ(keys_of(menu), keys);
        EXPECT_STREQ(key_text_of_menu_item(menu, get_kov_menu(menu)->default_index), L"B");
    }
    EXPECT_EQ(menu_set_item_location_(menu, 4, 0), 0);
    menu_reverse_items(menu);
    EXPECT_THAT(keys_of(menu), ElementsAre(L"D", L"C", L"A", L"B"));

    set_accessible_of_menu_item(menu, 3, 0);
    EXPECT_FALSE(get_kov_menu_default_item(menu));
    set_accessible_of_menu_item(menu, 3, 1);
    EXPECT_STREQ(get_kov_menu_default_item(menu), L"B");
    EXPECT_EQ(set_kov_menu_default_item(menu, L"X"), 99);
    EXPECT_EQ(kovmenu_remove_item("MAIN", "B"), 1);
    EXPECT_FALSE(get_kov_menu_default_item(menu));
}

TEST_F(MenuItemState, ListsOfItemsAreReduced) {
    make_menu("MAIN", {L"Save", L"Print", L"Quit"});
    char **items = create_list_of_items("MAIN");
    const char *keep[] = {"print", nullptr};
    char **unwanted = create_diff_list(items, keep);
    EXPECT_STREQ(unwanted[0], "SAVE");
    EXPECT_STREQ(unwanted[1], "QUIT");
    EXPECT_FALSE(unwanted[2]);
    remove_list_of_items("MAIN", unwanted);
    EXPECT_THAT(keys_of(0), ElementsAre(L"PRINT"));
    EXPECT_EQ(kovmenu_remove_item("MAIN", "SAVE"), -2);
    EXPECT_EQ(get_type_removed_item(0, "save"), removed_for_now);
    release_diff_list(unwanted);
    release_list_of_items(items);
    EXPECT_FALSE(create_list_of_items("NONE"));
}

TEST_F(MenuItemState, ModesGiveItemsTheirSets) {
    const int menu = make_menu("MAIN", {L"A", L"B"});
    EXPECT_EQ(kovmenu_set_mode("MAIN", 7), 0);
    EXPECT_EQ(kovmenu_set_data_mode("MAIN", 1), 1);
    EXPECT_EQ(set_of_menu_item(menu, 1), -2);
    set_active_of_menu_item(menu, 1, 1);
    EXPECT_EQ(next_active_of_menu_item(menu, 1), 0);
    int active;
    EXPECT_EQ(inquire_set_of_items(menu, -2, &active), 1);
    EXPECT_EQ(active, 1);
    EXPECT_EQ(kovmenu_set_toggle_mode("MAIN", 1), 1);
    EXPECT_EQ(screen_menu_items_number(menu), 1);
    EXPECT_EQ(kovmenu_set_mode("MAIN", normal_menu), 1);
    EXPECT_EQ(screen_menu_items_number(menu), 2);
    EXPECT_EQ(set_of_menu_item(menu, 1), 0);
}
