/*
 * Reads menus from files and checks their format, how later files expand or reduce a menu, and
 * which faults end the program. A file begins with a title and its help, followed by items of
 * three lines each: key with labels, help, and help in the second language or a # for none. A menu
 * is read once under its name, so tests that need a fresh one use a new name. Marks for removal
 * are kept by menu and item, and decide what a later file may add.
 */
#include "graphics/menus/files.h"

#include "base/diagnostics.h"
#include "base/language.h"
#include "base/memory_blocks.h"
#include "graphics/host/run_host.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/removal.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <random>

using testing::ElementsAre;

namespace {

// The directory is a member, so each test starts with one of its own and can use bare file names.
class MenuFiles : public MenuTest {
    const temporary_directory directory;
};

// The texts of the first item of a menu that has these lines for it.
std::wstring item_texts(const std::string &lines) {
    // Each call needs a new name, because a menu that has been read once would be returned as it
    // is and the new lines ignored.
    static int count = 0;
    const std::string name = "M" + std::to_string(count++);
    write_file((name + ".mnu").c_str(), name + "\nhelp\n#\n" + lines);
    const item &read = *get_kov_menu_item(kovmenu_create(name.c_str(), (name + ".mnu").c_str()), 0);
    return read.key + L"|" + read.label + L"|" + read.help;
}

} // namespace

TEST_F(MenuFiles, HoldKeyLabelAndHelpInTwoLanguages) {
    // A blank parts the two labels and a # stands for a blank within them. So save#all gives the
    // key SAVE ALL, and Alles#sichern the label shown.
    EXPECT_EQ(item_texts("save#all Alles#sichern\nSaves # all\nSichert alles\n"),
              L"SAVE ALL|Alles sichern|Sichert alles");
    // Without a second label or help the first is used. A third line of blanks counts as none,
    // just like a #.
    EXPECT_EQ(item_texts("Save#all\nSaves\n#\n"), L"SAVE ALL|Save all|Saves");
    EXPECT_EQ(item_texts("Save\nSaves\n  \n"), L"SAVE|Save|Saves");
    // With translation off, the first label and the first help are taken, though the file has both
    // languages.
    set_translate_menu(0);
    set_translate_help(0);
    EXPECT_EQ(item_texts("save#all Alles#sichern\nSaves\nSichert\n"), L"SAVE ALL|save all|Saves");
    set_translate_menu(1);
    set_translate_help(1);

    // A line that is too long takes nothing away from the next one.
    const std::string letters(300, 'x');
    // Of the 300 letters 39 are kept for the key and label and 79 for the help. The rest of each
    // line has to be skipped, or it would be read as the next line.
    EXPECT_EQ(item_texts(letters + "\n" + letters + "\n#\nNEXT\nhelp\n#\n"),
              std::wstring(39, L'X') + L"|" + std::wstring(39, L'x') + L"|" + std::wstring(79, L'x'));
}

TEST_F(MenuFiles, EndWithAnEmptyLineAndKeepTheFirstOfTwoItems) {
    // The second save is dropped, so the help stays "first"; menus made from texts keep the later
    // one instead. The empty line ends the menu, and Exit behind it is not read.
    write_file("main.mnu",
               "Main\nAll commands\n#\nSave\nfirst\n#\nsave\nsecond\n#\nQuit\nLeaves\n#\n\nExit\nnever\n#\n");
    const int menu = kovmenu_create("MAIN", "main.mnu");
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE", L"QUIT"));
    EXPECT_EQ(get_kov_menu_item(menu, 0)->help, L"first");
    EXPECT_STREQ(title_of_menu(menu), L"Main");
    EXPECT_STREQ(key_text_of_internal_menu_item(menu, scroll_down_item), L"#S!MAIN");

    write_file("main.mnu", "Other\nx\n#\n");
    // Creating the menu again doesn't read the changed file, but it makes the hidden item visible
    // again.
    set_visible_of_menu_item(menu, 0, 0);
    EXPECT_EQ(kovmenu_create("MAIN", "main.mnu"), menu) << "a menu is read once";
    EXPECT_EQ(visible_of_menu_item(menu, 0), 1);
}

TEST_F(MenuFiles, ExpandAMenuByWhatItLacks) {
    write_file("a.mnu", "MAIN\nx\n#\nSAVE\nx\n#\n");
    write_file("b.mnu", "MAIN\nx\n#\nSAVE\nx\n#\nPRINT\nx\n#\n");
    write_file("c.mnu", "MAIN\nx\n#\nCUT\nx\n#\nCOPY\nx\n#\n");
    const int menu = kovmenu_create("MAIN", "a.mnu");
    // Both marks are set before the items exist. The permanent one keeps CUT out when c.mnu is
    // added, while the other doesn't stop COPY.
    mark_to_be_removed_permanent("MAIN", "Cut");
    mark_to_be_removed("MAIN", "Copy");
    // Expanding returns -1 even though PRINT is added. The SAVE in b.mnu is already there and
    // doesn't come twice.
    EXPECT_EQ(kovmenu_expand("MAIN", "b.mnu"), -1);
    EXPECT_EQ(kovmenu_expand("MAIN", "c.mnu"), -1);
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE", L"PRINT", L"COPY"));
    EXPECT_EQ(printed_by([] { kovmenu_expand("NEW", "c.mnu"); }),
              "W-can't find menu:NEW to expand \nW-file overrid menu key_text : from NEW to MAIN \n");
}

TEST_F(MenuFiles, ProgramEndsWithoutAFileOrATitle) {
    write_file("blank.mnu", "\nMAIN\nx\n#\n");
    write_file("huge.mnu", "MAIN\nx\n#\n");
    // This sets a length of one tebibyte without writing contents. Such a file is reported like
    // one that is absent.
    std::filesystem::resize_file("huge.mnu", 1ull << 40);
    const auto create_from = [](const char *file) {
        // EXPECT_EXIT compares its pattern with what the child prints on standard error, so the
        // messages have to go there.
        print_on_standard_error();
        kovmenu_create("MAIN", file);
    };
    EXPECT_EXIT(create_from("absent.mnu"), testing::ExitedWithCode(4), " get menu: absent.mnu not found");
    EXPECT_EXIT(create_from("huge.mnu"), testing::ExitedWithCode(4), " get menu: huge.mnu not found");
    EXPECT_EXIT(create_from("blank.mnu"), testing::ExitedWithCode(4), " get menu : MAIN : bad title header");
}

TEST_F(MenuFiles, AreReducedToTheItemsThatAreWanted) {
    write_file("main.mnu", "MAIN\nx\n#\nSave\nSaves\n#\nPrint\nPrints\n#\nQuit\nLeaves\n#\n");
    // The names are matched without regard to capitals, and a null pointer ends the list.
    const char *const wanted[] = {"print", nullptr};
    kovmenu_reduce_items("MAIN", "main.mnu", wanted);
    EXPECT_THAT(keys_of(kovmenu_create("MAIN", "main.mnu")), ElementsAre(L"PRINT"));
}

TEST_F(MenuFiles, SurviveAnyContents) {
    std::mt19937 random(23);
    const std::string good =
        "MAIN Haupt\nhelp\n#\nSAVE#ALL Sichern\nSaves\nSichert\n" + std::string(300, 'x') + "\nY\n#\n";
    for (int i = 0; i < 300; i++) {
        std::string text = good + good;
        // The changes start at index 7, so "MAIN Ha" stays whole. Without a title the program
        // would end, as the test above shows. Any byte may be put in behind it, line ends and
        // zeros included.
        for (int changes = 0; changes < 8; changes++)
            text[7 + random() % (text.size() - 7)] = static_cast<char>(random());
        write_file("main.mnu", text);
        char **keys = create_list_of_builtin_items("main.mnu");
        EXPECT_TRUE(keys);
        release_list_of_items(keys);
    }
}

TEST_F(MenuFiles, TestRunsMarkTheirTexts) {
    // The run mode holds for the whole process, so it is changed in a child and the other tests
    // don't see it.
    expect_in_child([] {
        set_run_mode(keys_in_menu_help);
        EXPECT_EQ(item_texts("Save#all\nSaves\n#\n"), L"SAVE ALL|Save all|Save all : Saves");
        // The second mode takes the place of the first, as the help no longer begins with the
        // label. The key is SAVE in both, so items are still found by name.
        set_run_mode(altered_messages);
        EXPECT_EQ(item_texts("Save\nSaves\n#\n"), L"SAVE|savE |saveS ");
    });
}

// Whoever opens such a menu knows it by its title.
TEST_F(MenuFiles, InstalledOnesHaveTheTitlesThatProgramsUse) {
    // A # in these names stands for a blank. CONFIRMATION# therefore is a title with a blank at
    // its end and another menu than CONFIRMATION, with number 4 and not 3.
    const std::string printed = run_host("graphics NO_GRAPHICS\n", "menu_file SELECT#FILE selectfile.mnu\n"
                                                                   "menu_file SELECT#STRINGS selectstring.mnu\n"
                                                                   "menu_file COLOR#RELATE color_rel.mnu\n"
                                                                   "menu_file CONFIRMATION confirm.mnu\n"
                                                                   "menu_file CONFIRMATION# confirm_alt.mnu\n"
                                                                   "show_menu CONFIRMATION#\n");
    EXPECT_EQ(printed, "0\n1\n2\n3\n4\n"
                       "menu 4 CONFIRMATION  \"CONFIRMATION \" mode 0, Confirm what is to be done, or cancel it\n"
                       "  0 CONFIRM \"Confirm\", Does it\n"
                       "  1 CANCEL \"Cancel\", Leaves all as it is\n");
}

TEST_F(MenuFiles, ProgramsChangeWhatOtherFilesHold) {
    write_file("main.mnu", "MAIN\nhelp\n#\nOpen\nhelp\n#\nSave\nhelp\n#\n");
    write_file("more.mnu", "MORE\nhelp\n#\nPrint\nhelp\n#\nSave\nhelp\n#\n");
    // An empty row ends the table. The first row has no second file and is passed over, so its
    // menu isn't even created.
    const menu_table_row rows[] = {{"SKIPPED", "main.mnu", nullptr}, {"MAIN", "main.mnu", "more.mnu"}, {}};
    kovmenu_mark_remove_permanent_menus(rows);
    EXPECT_EQ(find_menu_(L"SKIPPED"), -1);
    // Save is in both files and gets the mark; Open is in main.mnu alone and doesn't.
    EXPECT_EQ(get_type_removed_item(find_menu_(L"MAIN"), "Save"), removed_for_good);
    EXPECT_EQ(get_type_removed_item(find_menu_(L"MAIN"), "Open"), not_removed);

    write_file("most.mnu", "MOST\nhelp\n#\nPrint\nhelp\n#\nClose\nhelp\n#\n");
    const menu_table_row expansions[] = {{"MAIN", "main.mnu", "most.mnu"}, {}};
    kovmenu_expand_menus(expansions);
    // PRINT stays out although most.mnu has it, because more.mnu named it in the marking above.
    // CLOSE has no mark and comes in. SAVE is marked but remains among the keys.
    EXPECT_THAT(keys_of(find_menu_(L"MAIN")), ElementsAre(L"OPEN", L"SAVE", L"CLOSE"));
}
