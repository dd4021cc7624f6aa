// Searching volumes, and going from match to match.
#include "browser/screen/browser_user.h"

using testing::ElementsAre;

constexpr char dialog[] = "search_window", matches[] = "select_search_match_window", match[] = "search_display_window";

static void search(browser_user &user, const std::string &pattern) {
    user.fill(dialog, "pattern", pattern);
    user.display.press("Return");
}

TEST(Search, LeadsFromMatchToMatchAndMarksThem) {
    library books{{}, {.file = "second", .title = "Second Guide"}, {.file = "third", .title = "Third"}};
    browser_user user;
    user.choose("lmxvwmnu", "search_btn");
    user.press(dialog, "ok");
    user.expect_error("text to search for");
    search(user, "[a-");
    user.expect_error("bracket");
    search(user, "no such words");
    user.expect_error("Nothing was found");
    search(user, "PAGE 1-? of");
    user.find(matches, "vols");
    EXPECT_THAT(user.items(matches, "vols"), ElementsAre("Second Guide (4)", "Third (4)", "User Guide (4)"));
    user.pick_twice(matches, "vols", "Third (4)");
    user.expect_page({2, 1});
    EXPECT_EQ(user.text(match, "string"), "Page 1-1 of");
    EXPECT_EQ(user.text(match, "page"), "1-1");
    user.press(match, "prev");
    user.expect_error("no further match");
    user.press(match, "next");
    user.expect_page({2, 2});
    EXPECT_EQ(user.text(match, "page"), "1-2");
}

TEST(Search, TakesTheVolumesThatWereSelected) {
    library books{{}, {.file = "second", .title = "Second Guide"}, {.file = "third", .title = "Third"}};
    browser_user user;
    user.choose("lmxvwmnu", "search_btn");
    constexpr char volumes[] = "select_s_volumes_window";
    user.press(dialog, "sel_vol");
    user.press(volumes, "ok");
    user.expect_error("Choose a volume");
    user.press(dialog, "sel_vol");
    user.pick(volumes, "vols", "Third");
    user.press(volumes, "ok");
    search(user, "words");
    user.find(matches, "vols");
    EXPECT_THAT(user.items(matches, "vols"), ElementsAre("Third (6)"));
}
