/*
 * Checks how definitions of menu items are taken apart and how the files that hold them are read.
 * The first test calls the parser directly with a callback that notes what would be added. The
 * others write menu_def.kov and compare the printed messages, in a child process whose
 * installation and home directories are empty, so that only this file counts.
 */
#include "graphics/toolkit/menu_defaults.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "files/search/installation.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <random>

namespace {

TEST(MenuDefaults, TakeNamesActionAndHelpOfNewItems) {
    static std::string added;
    // Writes a dash for missing help, to tell it from empty help.
    const auto add = [](const char *menu, const char *item, const wchar_t *help, const wchar_t *action) {
        added = std::string(menu) + "|" + item + "|" + to_narrow(action) + "|" + (help ? to_narrow(help) : "-");
        return 1;
    };
    const std::string longest(39, 'm');
    const struct {
        std::string arguments, added; // nothing for what is refused
    } cases[] = {
        {"MAIN Save#all \"#save; #all\"  \"Saves all\" ", "MAIN|Save all|#save; #all|Saves all"},
        {"MAIN Save \"\"", "MAIN|Save||-"},
        {"MAIN Save #save  #all", "MAIN|Save|#save  #all|-"},
        {"MAIN Save", "MAIN|Save||-"},
        {longest + " Save", longest + "|Save||-"},
        {longest + "m Save", ""},
        {"MAIN " + longest + "m", ""},
        {"MAIN Save \"#save", ""},
        {"MAIN Save \"#save\" help", ""},
        {"MAIN Save \"#save\" \"help", ""},
        {"MAIN", ""},
        {"", ""},
    };
    for (const auto &[arguments, expected] : cases) {
        added.clear();
        EXPECT_EQ(proc_setbutton_def_(to_wide(arguments.c_str()).c_str(), add), expected.empty() ? 99 : 0) << arguments;
        EXPECT_EQ(added, expected);
    }
}

// What reading the files of the current directory prints.
std::string read_defaults(const std::string &text) {
    write_file("menu_def.kov", text);
    return printed_by([] { set_kov_menu_default_def(1); });
}

template <class Work> void in_installation(Work work) {
    expect_in_child([&] {
        const temporary_directory directory{"text/", "home/"};
        set_system_dir(directory.path.c_str());
        setenv("HOME", (directory.path / "home").c_str(), 1);
        set_run_mode(-1);
        work();
    });
}

TEST(MenuDefaults, ReportLinesByTheFirstOfThoseThatBelongTogether) {
    in_installation([] {
        EXPECT_EQ(
            read_defaults("! MAIN\nMAIN Save\n@ SetButton_Exec MAIN\\\n Print \\\n\"lp\"\n@setsticky MAIN Save\n"), "");
        EXPECT_EQ(read_defaults("MAIN \\\nSave\\\n all\n@setbutton MAIN \\\nSave \"#save\n@remove MAIN Save"),
                  "ERROR - menu_def.kov, line 4 : '@setbutton MAIN Save \"#save' is not valid.\n"
                  "ERROR - menu_def.kov, line 6 : '@remove MAIN Save' is not valid.\n"
                  "Error(s) in menu defaults file(s).\n");
    });
}

TEST(MenuDefaults, SurviveAnyContents) {
    in_installation([] {
        // The text is used twice, so the first run of x continues into the next MAIN line and the
        // second ends the file with nothing left to join.
        const std::string good =
            "MAIN Save\n@setbutton MAIN Save \\\n\"#save\" \"help\"\n" + std::string(250, 'x') + "\\\n";
        std::mt19937 random(5);
        for (int i = 0; i < 300; i++) {
            std::string text = good + good;
            for (int changes = 0; changes < 8; changes++)
                text[random() % text.size()] = static_cast<char>(random());
            EXPECT_THAT(read_defaults(text), testing::EndsWith("Error(s) in menu defaults file(s).\n"));
        }
    });
}

} // namespace
