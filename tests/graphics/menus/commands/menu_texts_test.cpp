/*
 * Checks the texts that menus show or are found by: names of menus and their hidden scroll items,
 * the path through the open menus, button labels and words for object types. Menus are made first
 * and then renamed or opened, and the texts are read back through lookups.
 */
#include "graphics/menus/commands/menu_texts.h"

#include "graphics/commands.h"
#include "graphics/menus/menu_table.h"

using testing::ElementsAre;

using MenuTexts = MenuTest;

TEST_F(MenuTexts, RenamedMenuTakesTheNamesOfItsScrollItemsAlong) {
    const std::string name(37, 'M');
    const int menu = make_menu(name.c_str(), {L"A"}), other = make_menu("MAIN", {L"A"});
    kovmenu_append_title(name.c_str(), "1234");
    // Names end at 39 characters: 37 letters leave room for "12" of "1234".
    EXPECT_EQ(std::wstring(key_text_of_menu(menu)), std::wstring(37, L'M') + L"12");
    EXPECT_EQ(kovmenu_append_selfnames("MAIN", "_2"), 1);
    EXPECT_STREQ(key_text_of_menu(other), L"MAIN_2");
    EXPECT_STREQ(key_text_of_internal_menu_item(other, 0), L"#S^MAIN_2");
    EXPECT_EQ(kovmenu_truncate_selfnames("MAIN_2", "_2"), 1);
    EXPECT_STREQ(key_text_of_internal_menu_item(other, 1), L"#S!MAIN");
    // The suffix is already gone, so there is nothing to cut off.
    EXPECT_EQ(kovmenu_truncate_title("MAIN", "_2"), 0);
}

TEST_F(MenuTexts, TextsTellTheWayThroughTheMenus) {
    const int file = make_menu("FILE", {L"Save as"});
    make_menu("VIEW", {L"Zoom"});
    kovmenu_make(0, "FILE");
    kovmenu_make(0, "VIEW");
    // FILE gets a chosen item and VIEW none, which is why the second line ends behind its colon.
    get_open_menu(file)->item = 0;
    std::vector<std::wstring> lines;
    int width = 0;
    kovmenu_prepare_menu_path(&lines, num_of_commands_menu() + 1, &width, L"%0w%1w: %3w", L"%0w%1w (%2w)");
    EXPECT_THAT(lines, ElementsAre(L"FILE: Save as", L"  VIEW: "));
    // One more than the 13 characters of "FILE: Save as".
    EXPECT_EQ(width, 14);

    push_command_on_stack("zoom@view", 0);
    EXPECT_EQ(is_next_menu_command("Zoom", nullptr), 1);
    // The command names VIEW, so asking for it in FILE fails, while a null menu accepts it.
    EXPECT_EQ(is_next_menu_command("Zoom", "File"), 0);
    kovmenu_clear_top_command();
    EXPECT_EQ(is_next_menu_command(nullptr, nullptr), 0);

    // Room for four letters and the closing zero, so "Save as" becomes "Save".
    wchar_t label[5];
    EXPECT_EQ(kovmenu_get_button_label("FILE", "save as", 5, label), 1);
    EXPECT_STREQ(label, L"Save");
}

TEST_F(MenuTexts, TypesOfObjectsHaveWords) {
    EXPECT_STREQ(type_ascii_string(124), "INT_DOMAIN");
    EXPECT_STREQ(type_ascii_string(331), "????");
    EXPECT_STREQ(kovmenu_type_string(999, 0), L"????");
    EXPECT_EQ(kovmenu_set_drawing_name(std::string(32, 'X').c_str(), "X"), 0);
    EXPECT_EQ(kovmenu_set_drawing_name("Sheet", "Sh"), 1);
    EXPECT_STREQ(kovmenu_type_string(4, 0), L"Sheet");
    EXPECT_STREQ(kovmenu_type_string(4, 1), L"Sh");
    // Otherwise "Sheet" and "Sh" would stay in use after this test.
    kovmenu_set_drawing_name("WORD_DRAWING", "WORD_DRAWING");
}
