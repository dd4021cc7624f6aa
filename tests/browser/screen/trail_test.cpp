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
