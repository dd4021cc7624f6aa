#include "graphics/menus/lookup.h"

#include "graphics/commands.h"
#include "graphics/menus/menu_table.h"

using MenuLookup = MenuTest;

TEST_F(MenuLookup, NewestMenuWinsAndNamesFoldTheirCase) {
    const int first = make_menu("View", {L"Zoom"}), second = append_kov_menu(std::make_unique<menu>());
    get_kov_menu(second)->title.key = L"VIEW";
    EXPECT_EQ(find_menu_(L"view"), second);
    shrink_kov_menus(second);
    EXPECT_EQ(find_menu_(L"view"), first);
    EXPECT_EQ(find_menu_(L"viewer"), -1);
}

TEST_F(MenuLookup, ItemsAreFoundByTheBeginningThatRecordsKeep) {
    const std::wstring longest(39, L'X');
    const int menu = make_menu("MAIN", {L"Save", L"Save as", longest.c_str(), L"\u00d6ffnen"});
    const struct {
        std::wstring key;
        int exact, abbreviated;
    } cases[] = {
        {L"save", 0, 0},           {L"SAVE A", -1, 1},  {L"sa", -1, 0},
        {longest + L"more", 2, 2}, {L"Save b", -1, -1}, {L"\u00f6ffnen", 3, 3},
    };
    for (const auto &[key, exact, abbreviated] : cases) {
        EXPECT_EQ(find_item_in_menu_num(menu, key.c_str()), exact) << testing::PrintToString(key);
        EXPECT_EQ(find_trunc_item_in_menu_num(menu, key.c_str()), abbreviated) << testing::PrintToString(key);
    }
    EXPECT_EQ(find_item_in_menu_num(menu + 1, L"Save"), -1);
    EXPECT_EQ(find_item_in_menu_num(-1, L"Save"), -1);
}

// A file "README" must not be marked by a click on "readme".
TEST_F(MenuLookup, ItemThatIsExactlyTheSameGoesFirst) {
    static const wchar_t *const files[] = {L"README", L"readme", nullptr};
    const int menu = kovmenu_create_list_menu("FILES", files, nullptr, nullptr, nullptr, same_action_menu);
    EXPECT_EQ(find_item_in_menu_num(menu, L"readme"), 1);
    EXPECT_EQ(find_item_in_menu_num(menu, L"README"), 0);
    EXPECT_EQ(find_item_in_menu_num(menu, L"ReadMe"), 0);
}

TEST_F(MenuLookup, NamesWithSeparatorsMayHaveTheirMenuBehindThem) {
    static const wchar_t *const files[] = {L"a@b", L"/c", L"a", nullptr};
    const int menu = kovmenu_create_list_menu("FILES", files, nullptr, nullptr, nullptr, same_action_menu);
    EXPECT_EQ(find_command_in_menu_num(menu, L"a@b@FILES"), 0);
    EXPECT_EQ(find_command_in_menu_num(menu, L"/c@FILES"), 1);
    EXPECT_EQ(find_command_in_menu_num(menu, L"a@FILES"), 2);
    EXPECT_EQ(find_command_in_menu_num(menu, L"a@OTHERS"), -1);
}

TEST_F(MenuLookup, CommandsNameAnItemAndPerhapsItsMenu) {
    const struct {
        std::wstring command, item, menu;
    } cases[] = {
        {L"SAVE", L"SAVE", L""},
        {L"SAVE@FILE@X", L"SAVE", L"FILE@X"},
        {L"/usr/a@b", L"/usr/a@b", L""},
        {std::wstring(45, L'X'), std::wstring(39, L'X'), L""},
        {std::wstring(45, L'X') + L"@MAIN", std::wstring(39, L'X'), L"MAIN"},
    };
    for (const auto &[command, item, menu] : cases) {
        const command_parts parts = menu_item_from_full_command(command.c_str());
        EXPECT_EQ(parts.item, item);
        EXPECT_EQ(parts.menu, menu);
    }
    EXPECT_EQ(full_command_from_menu_item(L"SAVE", L"FILE"), L"SAVE@FILE");
    EXPECT_EQ(full_command_from_menu_item(L"SAVE", L""), L"SAVE");
}

TEST_F(MenuLookup, CommandsFindTheNewestMenuOnTheScreen) {
    const int file = make_menu("FILE", {L"Open", L"Quit"}), view = make_menu("VIEW", {L"Zoom", L"Quit"});
    make_menu("HIDDEN", {L"Quit", L"Open"});
    kovmenu_make(0, "FILE");
    kovmenu_make(0, "VIEW");
    int item = -1;
    EXPECT_EQ(find_menu_of_command(L"quit", &item), 1);
    EXPECT_EQ(item, 1);
    EXPECT_EQ(find_menu_of_command(L"quit@file", &item), 0);
    EXPECT_EQ(find_menu_of_command(L"open", &item), 0);
    EXPECT_EQ(item, 0);
    EXPECT_EQ(find_menu_of_command(L"zoom@file", &item), -1);
    EXPECT_EQ(find_menu_of_command(L"quit@hidden", &item), -1);

    EXPECT_EQ(menu_item_to_cur_command(view, 1), L"QUIT");
    EXPECT_EQ(menu_item_to_cur_command(file, 1), L"QUIT@FILE");
    EXPECT_EQ(menu_item_to_cur_command(file, 0), L"OPEN");
}

// Without a look at the whole text the click would be taken for a command of a menu "B.TXT".
TEST_F(MenuLookup, FilesMayHaveAnyName) {
    static const std::wstring long_name(45, L'x'), longer_name = long_name + L"y";
    static const wchar_t *const files[] = {L"a", L"a@b.txt", long_name.c_str(), longer_name.c_str(), nullptr};
    kovmenu_create_list_menu("FILES", files, nullptr, nullptr, nullptr, same_action_menu);
    kovmenu_make(0, "FILES");
    for (int i = 0; files[i]; i++) {
        int item = -1;
        EXPECT_EQ(find_menu_of_command(files[i], &item), 0);
        EXPECT_EQ(item, i);
    }
}
