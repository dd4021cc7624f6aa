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
    user.display.press("space"); // the keys stay with the button that leads to the next one
    user.expect_page({2, 2});
    EXPECT_EQ(user.text(match, "page"), "1-2");
    user.press(match, "prev");
    user.expect_page({2, 1});
    user.press(match, "prev");
    user.expect_error("no further match");
    user.press(match, "cancel"); // back to the list, in which nothing is chosen yet
    EXPECT_TRUE(becomes_true([&] { return user.text(matches, "sel").empty(); }));
}

TEST(Search, OfTitlesAloneEndsWithItsMatches) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.choose("lmxvwmnu", "search_btn");
    user.press(dialog, "s_text");
    user.press(dialog, "s_titles");
    search(user, "Guide");
    user.pick_twice(matches, "vols", "User Guide (1)"); // nothing that shows the progress is in the way
    EXPECT_EQ(user.text(match, "string"), "User Guide");
}

TEST(Search, ShowsTheLastPageWhenThatOfTheMatchHasGone) {
    library books;
    browser_user user;
    user.choose("lmxvwmnu", "search_btn");
    search(user, "Page 1-4");
    user.find(matches, "vols");
    books.add({.pages = 3});
    user.pick_twice(matches, "vols", "User Guide (1)");
    user.expect_page({1, 2});
}

TEST(Search, FindsTheVolumeOnDisplayUnderItsNewTitle) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    books.add({.title = "Handbook"});
    user.choose("lmxvwmnu", "select_btn"); // lists it with that title
    user.choose("lmxvwmnu", "search_btn");
    search(user, "Page 1-2");
    user.find(matches, "vols");
    EXPECT_THAT(user.items(matches, "vols"), ElementsAre("Handbook (1)"));
}

static int marked_rows(browser_user &user) {
    const place canvas = user.find(user.document_window(), "g_window");
    const screen_picture picture = user.display.picture();
    int rows = 0; // in which the page's paper is dark
    for (int y = canvas.y; y < canvas.y + canvas.height; y++)
        rows += picture.at(canvas.x + 250, y) != picture.at(canvas.x + 250, canvas.y + canvas.height - 1);
    return rows;
}

TEST(Search, LeavesItsMarksWhenABookmarkGoesAndAfterALookIntoHelp) {
    library books{{}, {.file = "help", .title = "Manual"}};
    browser_user user;
    user.choose("lmxvwmnu", "search_btn");
    search(user, "Page 1-2");
    user.pick_twice(matches, "vols", "User Guide (1)");
    user.expect_page({0, 2});
    const place canvas = user.find(user.document_window(), "g_window");
    const int rows = marked_rows(user);
    EXPECT_GT(rows, 0);
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press("bookmarks_window", "apply");
    user.drag_on_page(200, 1, 300, canvas.height - 50);
    EXPECT_TRUE(becomes_true([&] { return marked_rows(user) > rows; }));
    const int with_bookmark = marked_rows(user);
    const auto look_into_help = [&user] {
        user.press_document("hel");
        user.expect_page({1, 5});
        EXPECT_EQ(marked_rows(user), 0);
        user.press_document("quit");
        user.expect_page({0, 2});
    };
    look_into_help();
    EXPECT_TRUE(becomes_true([&] { return marked_rows(user) == with_bookmark; })) << marked_rows(user);
    user.press("new_bookmark_window", "cancel");
    EXPECT_TRUE(becomes_true([&] { return marked_rows(user) == rows; })) << marked_rows(user);
    look_into_help();
    EXPECT_TRUE(becomes_true([&] { return marked_rows(user) == rows; })) << marked_rows(user);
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

// A text of which most is a hole, so that a search takes minutes, or 1/1000 of that, and the file no room.
static void lengthen_search(std::uintmax_t size = 1'000'000'000'000) {
    const std::string text = "docs/VOLUMES/kov_v/usascii/guide/search.txt";
    write_file(text.c_str(), "text\n%%LUMDX\n%%LUMDX\n(words) 1 30 T\n(words) 1 2 T\n");
    std::filesystem::resize_file(text, size);
}

TEST(Search, EndsWithTheFrameOfItsProgressAndShowsWhatItHasFound) {
    library books;
    lengthen_search();
    browser_user user;
    user.choose("lmxvwmnu", "search_btn");
    search(user, "words");
    user.display.wait_for_window("^Working$");
    user.display.press("alt+F4");
    user.find(matches, "vols");
    EXPECT_THAT(user.items(matches, "vols"), ElementsAre("User Guide (1)"));
}

TEST(Search, TakesAHastySecondReturnForTheFirst) {
    library books;
    lengthen_search(1'000'000'000);
    browser_user user;
    user.choose("lmxvwmnu", "search_btn");
    user.fill(dialog, "pattern", "words");
    user.display.xdotool({"key", "--delay", "0", "Return", "Return", "shift+Tab", "shift+Tab", "Down", "Return"});
    user.expect_page({0, 0}); // of the volume that was chosen by the keys after them
}
