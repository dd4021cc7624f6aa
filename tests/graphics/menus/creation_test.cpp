/*
 * Builds menus from texts, from files and from lists of values, and checks what happens when a
 * menu of the same name exists already. A menu is known by its number, so replacing one has to
 * keep that number valid, above all while rows on the screen refer to its items. Refusals show as
 * -1 and leave the old items in place. The last test makes large numbers of menus and items.
 */
#include "graphics/menu_creation.h"
#include "graphics/menus/records.h"

#include "graphics/menu_binding.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/removal.h"
#include "support/temporary_directory.h"

using testing::ElementsAre;

namespace {

using MenuCreation = MenuTest;

// Bound as an action where a test looks at the binding but doesn't run it.
int do_nothing(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 0;
}

const wchar_t *const values[] = {L"red", L"green", L"blue", L"grey", nullptr};

} // namespace

TEST_F(MenuCreation, LaterTextsReplaceItemsOfTheSameKey) {
    // Reading ends at the empty key, so Never is not taken and the labels need no fourth entry.
    // The second save takes the place of the first, at index 0, with label S2. Its help becomes a
    // blank, since the helps end after one.
    const wchar_t *const keys[] = {L"Save", L"Quit", L"save", L"", L"Never"};
    const wchar_t *const helps[] = {L"first", nullptr};
    const wchar_t *const labels[] = {L"S", L"Q", L"S2"};
    const int menu = kovmenu_create_from_strings("Main", keys, helps, labels, L"All");
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE", L"QUIT"));
    EXPECT_STREQ(user_string_of_menu_item_ws(menu, 0), L"S2");
    EXPECT_EQ(get_kov_menu_item(menu, 0)->help, L" ");
    EXPECT_STREQ(title_of_menu(menu), L"All");
    EXPECT_STREQ(key_text_of_menu(menu), L"MAIN");
}

TEST_F(MenuCreation, MenusFromTextsAreReplacedUnderTheirNumber) {
    const int menu = make_menu("MAIN", {L"A", L"B", L"C"});
    // A menu made from texts gives way to the new one and keeps its number. One read from a file,
    // as below, is not replaced by texts.
    EXPECT_EQ(make_menu("MAIN", {L"D"}), menu);
    EXPECT_THAT(keys_of(menu), ElementsAre(L"D"));

    const temporary_directory directory;
    write_file("file.mnu", "FILE\nx\n#\nOPEN\nx\n#\n");
    const int file = kovmenu_create("FILE", "file.mnu");
    EXPECT_EQ(make_menu("FILE", {L"CLOSE"}), -1);
    EXPECT_THAT(keys_of(file), ElementsAre(L"OPEN"));
}

// Its rows would lead behind the new items.
TEST_F(MenuCreation, MenuOnTheScreenKeepsAnItemForEachRow) {
    const int menu = make_menu("MAIN", {L"A", L"B"});
    kovmenu_make(0, "MAIN");
    // One item is too few for the two rows. Three are enough, and the first row then shows the new
    // text.
    EXPECT_EQ(make_menu("MAIN", {L"C"}), -1);
    EXPECT_EQ(make_menu("MAIN", {L"C", L"D", L"E"}), menu);
    EXPECT_STREQ(s_m_item_text_ws(0, 0), L"C");
}

TEST_F(MenuCreation, ListMenusKeepTheStateOfEachValue) {
    const int menu = kovmenu_create_list_menu("COLORS", values, nullptr, nullptr, nullptr, same_action_menu);
    ASSERT_EQ(items_count_of_menu(menu), 4);
    // Value 2 is highlighted before item 3 is fetched. The fetched item must not show that
    // highlight, and fetching it must not wipe the highlight of value 2.
    set_highlight_of_menu_item(menu, 2, 1);
    item *shown = get_kov_menu_item(menu, 3);
    EXPECT_EQ(shown->highlight, 0);
    EXPECT_EQ(highlight_of_menu_item(menu, 2), 1);
    EXPECT_STREQ(user_string_of_menu_item_ws(menu, 1), L"green");

    // #all binds the function to all values at once. The index in the action, 3 here, tells which
    // value it belongs to, while the data is the 7 that was given.
    EXPECT_EQ(kovmenu_on_button("colors", "#all", do_nothing, 7, 0), 1);
    const action &bound = get_kov_menu_item(menu, 3)->actions.main_action;
    EXPECT_EQ(bound.data, 7);
    EXPECT_EQ(bound.index, 3);

    // The four values have the indices 0 to 3, so the added one gets 4 and there is nothing at 5.
    const wchar_t *const more[] = {L"Other", nullptr};
    kovmenu_expand_from_strings("COLORS", more, nullptr, nullptr);
    EXPECT_EQ(find_item_in_menu_num(menu, L"other"), 4);
    EXPECT_STREQ(user_string_of_menu_item_ws(menu, 4), L"Other");
    EXPECT_FALSE(get_kov_menu_item(menu, 5));
}

TEST_F(MenuCreation, ListMenusNeedValuesAndAKnownKind) {
    // A list that begins with an empty text counts as one without values, just like a null
    // pointer.
    const wchar_t *const nothing[] = {L"", nullptr};
    EXPECT_EQ(kovmenu_create_list_menu("M", values, nullptr, nullptr, nullptr, 3), -1);
    EXPECT_EQ(kovmenu_create_list_menu("M", values, nullptr, nullptr, nullptr, ordinary_menu), -1);
    EXPECT_EQ(kovmenu_create_list_menu("M", nothing, nullptr, nullptr, nullptr, no_access_menu), -1);
    EXPECT_EQ(kovmenu_create_list_menu("M", nullptr, nullptr, nullptr, nullptr, no_access_menu), -1);
}

TEST_F(MenuCreation, MenuThatIsOffTheScreenForAWhileIsReadAgain) {
    const temporary_directory directory;
    write_file("view.mnu", "VIEW\nx\n#\nZOOM\nx\n#\nPAN\nx\n#\nSPIN\nx\n#\n");
    make_menu("MAIN", {L"A"});
    const int first = kovmenu_create("VIEW", "view.mnu");
    // Pan is removed permanently and Spin only from the present menu. Reading the file again
    // therefore brings back SPIN but not PAN.
    kovmenu_remove_permanent("VIEW", "Pan");
    kovmenu_remove_item("VIEW", "Spin");
    kovmenu_make(0, "MAIN");
    kovmenu_make(0, "VIEW");
    EXPECT_EQ(kovmenu_create("VIEW", "view.mnu"), first);
    // As long as the menu is marked as on the screen, creating it returns the old number. Once the
    // mark is gone, the file is read into a menu with a new number.
    mark_menu_on_screen(first, 0);
    const int second = kovmenu_create("VIEW", "view.mnu");
    EXPECT_NE(second, first);
    EXPECT_THAT(keys_of(second), ElementsAre(L"ZOOM", L"SPIN"));
}

// 490 menus were the limit of one growable array, and 1080 items.
TEST_F(MenuCreation, HoldsAsManyMenusAndItemsAsThereIsMemoryFor) {
    std::vector<std::wstring> names;
    for (int i = 0; i < 3000; i++)
        names.push_back(L"ITEM " + std::to_wstring(i));
    // The pointers are taken after the names are complete, because a growing vector moves its
    // strings and would leave earlier pointers dangling.
    std::vector<const wchar_t *> keys;
    for (const std::wstring &name : names)
        keys.push_back(name.c_str());
    EXPECT_EQ(items_count_of_menu(make_menu("LONG", keys)), 3000);
    for (int i = 0; i < 1000; i++)
        make_menu(("M" + std::to_string(i)).c_str(), {L"A"});
    // LONG has number 0 and M0 number 1, so M999 has 1000.
    EXPECT_EQ(find_menu_(L"M999"), 1000);
}
