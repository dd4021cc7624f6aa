// Trails: what a person did with the browser is recorded, and replayed to the same result.
#include "browser/screen/browser_user.h"

TEST(Trails, RepeatClicksOnPagesAndDialogs) {
    library books;
    {
        browser_user user({"-uiflog"});
        user.open_volume("User Guide");
        user.press_document("contents");
        user.click_page(line_left + 5, line_top(2) + 5);
        user.click_page(line_left + 5, line_top(2) + 5);
        user.expect_page({0, 2});
        user.choose("lmxvwmnu", "bookmarks_btn");
        user.press("bookmarks_window", "apply");
        user.drag_on_page(200, 100, 300, 160);
        user.fill("new_bookmark_window", "bookm_name", "here");
        user.press("new_bookmark_window", "ok");
        user.choose("lmxflmnu", "save_bmf_btn");
        user.fill("save_bookmarks_window", "file_name", "mine");
        user.press("save_bookmarks_window", "ok");
        user.choose("lmxflmnu", "exit_btn");
        EXPECT_EQ(user.browser->wait_for_end(), 0);
    }
    const std::string saved = read_file("mine.bmk");
    EXPECT_FALSE(saved.empty());
    std::filesystem::rename("mine.bmk", "first.bmk");
    std::filesystem::rename("lumidex_trl.txt.1", "trail.txt");

    browser_user replay({"-uiftrail", "trail.txt"});
    EXPECT_EQ(replay.browser->wait_for_end(), 0) << replay.browser->output();
    EXPECT_EQ(read_file("mine.bmk"), saved);
}

TEST(Trails, GoBackFromHelpThatWasClosedByItsFrame) {
    library books{{}, {.file = "help", .title = "Manual"}};
    {
        browser_user user({"-uiflog"});
        user.open_volume("User Guide");
        user.press_document("hel");
        user.expect_page({1, 5});
        user.display.press("alt+F4");
        user.expect_page({0, 0});
        user.press_document("next");
        user.expect_page({0, 1});
        user.choose("lmxflmnu", "exit_btn");
        EXPECT_EQ(user.browser->wait_for_end(), 0);
    }
    std::filesystem::rename("lumidex_trl.txt.1", "trail.txt");
    browser_user replay({"-uiftrail", "trail.txt"});
    EXPECT_EQ(replay.browser->wait_for_end(), 0) << replay.browser->output();
}

// The frame pressed "cancel" then. The document window was gone, and the next one had another name.
TEST(Trails, CloseTheWindowWithHelpWhereTheyAreOlder) {
    library books{{}, {.file = "help", .title = "Manual"}};
    const std::string open_volume = "# pick \"lumidex\" \"lmxvwmnu\" \n"
                                    "# pick \"lmxvwmnu\" \"select_btn\" \n"
                                    "# select \"select_volumes_window\" \"vols\" \n  \"User Guide\" \"User Guide\" \n"
                                    "# pick \"select_volumes_window\" \"ok\" \n";
    write_file("trail.txt", "! Trail file version No. 3 1 lumidex\n! Lumidex \n" + open_volume +
                                "# pick \"volume#1\" \"hel\" \n"
                                "# pick \"volume#1\" \"cancel\" \n" +
                                open_volume +
                                "# pick \"volume#2\" \"next\" \n"
                                "# pick \"lumidex\" \"lmxflmnu\" \n"
                                "# pick \"lmxflmnu\" \"exit_btn\" \n");
    browser_user replay({"-uiftrail", "trail.txt"});
    EXPECT_EQ(replay.browser->wait_for_end(), 0) << replay.browser->output();
}

// They don't tell that it was, and where the search takes less time, its "working" doesn't even show.
TEST(Trails, GoOnAfterASearchThatWasStopped) {
    library books;
    write_file("trail.txt", "! Trail file version No. 3 1 lumidex\n! Lumidex \n"
                            "# pick \"lumidex\" \"lmxvwmnu\" \n"
                            "# pick \"lmxvwmnu\" \"search_btn\" \n"
                            "# modify \"search_window\" \"pattern\" \n  \"Page 1-2\" \n"
                            "# CR \"search_window\" \"pattern\" \n"
                            "! Window \"working\" \"Working\"\n"
                            "! Window \"working\" removed\n"
                            "# select \"select_search_match_window\" \"vols\" \n"
                            "  \"User Guide (1)\" \"User Guide (1)\" \n"
                            "# pick \"select_search_match_window\" \"vols\" \n"
                            "# pick \"volume#1\" \"next\" \n"
                            "# pick \"lumidex\" \"lmxflmnu\" \n"
                            "# pick \"lmxflmnu\" \"exit_btn\" \n");
    browser_user replay({"-uiftrail", "trail.txt"});
    EXPECT_EQ(replay.browser->wait_for_end(), 0) << replay.browser->output();
}
