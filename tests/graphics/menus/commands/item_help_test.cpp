/*
 * Checks the one-line help of menu items and the search for longer help. Short help is cut to the
 * help window, while full help is looked up by a key such as VIEW@ZOOM, in an index file or
 * through a function of the application. The tests change settings of the process and put them
 * back at their end.
 */
#include "graphics/menus/commands/item_help.h"

#include "base/function_registry.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/named_functions.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

using MenuItemHelp = MenuScreen;
using MenuItemHelpWithoutScreen = MenuTest;

TEST_F(MenuItemHelp, LineOfHelpIsCutToItsWindow) {
    graph_window *const window = drawing_window(get_help_window_ptr());
    // Texts are reported as 8 wide, and 480 / 8 = 60. The message of 79 letters comes out with 55,
    // five fewer than would fill the width.
    window->canvas.width = 480;
    window->functions.get_text_outline = [](graph_window *, const wchar_t *, double *width, double *height) -> int {
        *width = 8;
        *height = 13;
        return 1;
    };
    const std::wstring help(79, L'h');
    const wchar_t *const keys[] = {L"A", nullptr}, *const helps[] = {help.c_str(), nullptr};
    const int menu = kovmenu_create_from_strings("MAIN", keys, helps, nullptr, nullptr);
    open("MAIN");
    EXPECT_EQ(hlp_get_message({0, 0}).size(), 55u);
    EXPECT_EQ(kovmenu_item_shorthelp(menu, 0), help);
    EXPECT_EQ(kovmenu_item_shorthelp(menu, 1), nullptr);
    EXPECT_EQ(s_m_item_shorthelp(0, 1), nullptr);
    set_button_name_in_help(1);
    // The prefix has 10 characters and 69 of the help follow, so the length stays 79.
    EXPECT_EQ(kovmenu_item_shorthelp(menu, 0), L"<MAIN><A> " + help.substr(10));
    set_button_name_in_help(0);
}

// No call switches it on but the start.
TEST_F(MenuItemHelp, IsThereAsSoonAsUsersWantIt) {
    int set, enabled;
    get_hlp_status(&set, &enabled);
    hlp_set();
    EXPECT_TRUE(hlp_able());
    set_hlp_status(set, enabled);
}

// The whole key goes before that of the item, wherever their lines stand.
TEST_F(MenuItemHelp, IndexLeadsFromKeysToFiles) {
    // There is a zoom.hlp but no file for "missing", so is_shown tells which index line was
    // followed.
    const temporary_directory directory{"zoom.hlp"};
    // Keys match in either case, and a line without a file does no harm. If the file of the whole
    // key is missing, the line of the item doesn't step in.
    const struct {
        const char *index;
        int is_shown;
    } cases[] = {
        {"only_a_key\nview@zoom zoom\n", 1},
        {"VIEW@ZOOM missing\n", 0},
        {"VIEW@ZOOM missing\nVIEW@ZOOM zoom\n", 1},
        {"MAIN@VIEW&VIEW@ZOOM zoom\nVIEW@ZOOM missing\n", 1},
        {"MAIN@VIEW&VIEW@ZOOM missing\nVIEW@ZOOM zoom\n", 0},
        {"ZOOM zoom\n", 0},
    };
    for (const auto &[index, is_shown] : cases) {
        // The index changes between calls, so it has to be read anew for each.
        write_file("hlpfiles.txt", index);
        EXPECT_EQ(kov_display_help(0, L"MAIN@VIEW&VIEW@ZOOM"), is_shown) << index;
    }
    EXPECT_EQ(display_help_file(L""), 0);
}

TEST_F(MenuItemHelpWithoutScreen, MissingFilesAreNamedByMenuAndItem) {
    make_menu("MAIN", {L"View"});
    make_menu("VIEW", {L"Zoom in"});
    kovmenu_make(0, "MAIN");
    kovmenu_make(0, "VIEW");
    EXPECT_EQ(printed_by([] { hlp_full({0, 1}); }), "There is no help file for VIEW@ZOOM#IN MAIN@VIEW. \n");
}

static std::wstring asked_for;

TEST_F(MenuItemHelp, ApplicationsBringHelpOfTheirOwn) {
    // The plus turns the lambda into a function pointer, which allows no captures; hence asked_for
    // is a static variable.
    bound::kov_get_help_array.bind(+[](int program, const wchar_t *key, const wchar_t(**lines)[81], int *count) -> int {
        // Static, as the caller reads the lines after this function has returned.
        static const wchar_t text[][81] = {L"Zooms", L"the view"};
        asked_for = key;
        *lines = text;
        *count = program == 7 ? 2 : 0;
        return program == 7;
    });
    EXPECT_EQ(kov_display_help(7, L"VIEW&VIEW@ZOOM"), 1);
    EXPECT_EQ(asked_for, L"VIEW&VIEW@ZOOM");
    EXPECT_EQ(kov_display_help(8, L"VIEW&VIEW@ZOOM"), 0);
    // Without this, later tests would still get the help of this function.
    kov_rebind_("kov_get_help_array", kov_call_default_func, nullptr);
}
