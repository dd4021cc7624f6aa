// Bookmarks: made with a rectangle on the page, found again, kept in files.
#include "browser/screen/browser_user.h"

using testing::ElementsAre;
using testing::HasSubstr;

constexpr char marks[] = "bookmarks_window", form[] = "new_bookmark_window", save[] = "save_bookmarks_window";

static void make_bookmark(browser_user &user, const std::string &name) {
    // Needs an open volume. The rectangle is 100 wide and 60 high, which is what the saved files
    // are compared with.
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press(marks, "apply");
    user.drag_on_page(200, 100, 300, 160);
    user.fill(form, "bookm_name", name);
    user.press(form, "ok");
    // Waits for the list, so that the caller can go on with it.
    user.find(marks, "bookms");
}

TEST(Bookmarks, LeadBackToTheirRectangleAlsoInAnotherProduct) {
    library books{{}, {.product = "other_v", .file = "second", .title = "Second Guide"}};
    browser_user user;
    user.choose("lmxvwmnu", "bookmarks_btn");
    // There is no volume yet to make a bookmark in, and below there is none in the list to go to.
    // Both have to end in a message.
    user.press(marks, "apply");
    user.expect_error("Open a volume");
    user.press(marks, "ok");
    user.expect_error("no bookmark");
    user.open_volume("User Guide");
    user.press_document("next");
    make_bookmark(user, "here");
    EXPECT_THAT(user.items(marks, "bookms"), ElementsAre("here"));

    // Leaves both the product and the volume, so the bookmark has to bring back the two of them.
    // Pages are given as book and page: {1, 0} is the first page of the second book.
    user.choose("lmxvwmnu", "product_btn");
    user.pick_twice("product_window", "vols", "other_v");
    user.pick_twice("select_volumes_window", "vols", "Second Guide");
    user.expect_page({1, 0});
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.pick_twice(marks, "bookms", "here");
    user.expect_page({0, 1}, 250); // its rectangle is in the middle
    EXPECT_EQ(user.text(form, "bookm_name"), "here");
    user.display.keep_picture("rectangle");

    user.press(form, "cancel");
    user.press_document("contents"); // clicks lead on again when the form is closed
    // Both clicks hit the same spot, so click() holds back the second until it can't count as a
    // double click.
    user.click_page(line_left + 5, line_top(2) + 5);
    user.click_page(line_left + 5, line_top(2) + 5);
    user.expect_page({0, 2});
}

TEST(Bookmarks, LeadBackToTheViewInWhichTheyWereMade) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.press_document("next");
    // Scrolls until the end of page 1 is in the window, a view that opening a page alone wouldn't
    // give.
    for (int time = 0; time < 4; time++)
        user.display.press("Down");
    const auto expect_view = [&user] {
        // Rows 479 and 480 lie on different pages, so a view that is off by a single row fails in
        // one of the two checks.
        user.expect_page({0, 2}, 480); // where page 1 ends
        user.expect_page({0, 1}, 479);
    };
    expect_view();
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press(marks, "apply");
    // Nothing has been dragged, so the bookmark has only the view to go by.
    user.fill(form, "bookm_name", "without a rectangle");
    user.press(form, "ok");
    user.press_document("contents");
    // Makes sure that the view was really left, as otherwise coming back would prove nothing.
    user.expect_page({0, 0}, 479);
    user.pick_twice(marks, "bookms", "without a rectangle");
    expect_view();
}

TEST(Bookmarks, LeadToTheirVolumeWhenItHadGotANewTitleBefore) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    // Added while the first book is open. The pages expected below have 1 as their book, which is
    // this one.
    books.add({.title = "Handbook"});
    user.choose("lmxvwmnu", "select_btn"); // lists it with that title
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press(marks, "apply");
    user.fill(form, "bookm_name", "here");
    user.press(form, "ok");
    user.press_document("next");
    // Moves on from the page of the bookmark before it is picked, so that the way back to {1, 0}
    // can be seen.
    user.expect_page({1, 1});
    user.pick_twice(marks, "bookms", "here");
    user.expect_page({1, 0});
}

TEST(Bookmarks, WithTheSameNameAreToldApartInTheList) {
    constexpr char files[] = "load_bookmark_window";
    library books;
    // The two bookmarks have the same name, rectangle and volume. Only the text after N tells
    // which of them was opened.
    write_file("a.bmk", "T same\nB 1 2 3 4\nV User Guide\nN one\nT same\nB 1 2 3 4\nV User Guide\nN two\n");
    browser_user user;
    user.choose("lmxflmnu", "load_bmf_btn");
    user.pick_twice(files, "fil", "a.bmk");
    user.pick_twice(marks, "bookms", "same"); // the first of them
    user.find(form, "bookm_text");
    EXPECT_EQ(user.text(form, "bookm_text"), "one");
    user.press(form, "apply"); // deletes it
    // Picks the first entry of that name, which is now the second bookmark. The form may show the
    // old text for a moment, so the check waits.
    user.pick_twice(marks, "bookms", "same");
    EXPECT_TRUE(becomes_true([&] { return user.text(form, "bookm_text") == "two"; }));
}

TEST(Bookmarks, CanBeMadeOfAPageThatTheContentsLeadTo) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press(marks, "apply");
    user.press_document("contents"); // while the form is open
    for (int click = 0; click < 2; click++)
        user.click_page(line_left + 5, line_top(2) + 5);
    user.expect_page({0, 2});
    // The page was changed while the form was open, and the rectangle has to belong to the page
    // that is shown now.
    user.drag_on_page(200, 100, 300, 160);
    user.fill(form, "bookm_name", "found");
    user.press(form, "ok");
    user.choose("lmxflmnu", "save_bmf_btn");
    user.fill(save, "file_name", "mine");
    user.press(save, "ok");
    // The name was given without an ending, which the browser adds.
    EXPECT_TRUE(becomes_true([] { return std::filesystem::exists("mine.bmk"); }));
    // The numbers are left, top, width and height. The same drag on the first page gives a top of
    // 100 in the last test of this file, so the other 1000 come from the pages before this one.
    EXPECT_THAT(read_file("mine.bmk"), HasSubstr("T found\nB 200 1100 100 60\n"));
}

TEST(Bookmarks, AreAskedAboutUntilTheyAreSavedOrGivenUp) {
    static constexpr char question[] = "bookmark_error", files[] = "load_bookmark_window";
    library books;
    write_file("others.bmk", "T other\nB 1 2 3 4\nV User Guide\n");
    browser_user user;
    user.open_volume("User Guide");
    make_bookmark(user, "new");
    // Answers that the bookmarks are to be saved and then cancels the saving, so they are still
    // unsaved and the question has to come again.
    const auto cancel_saving = [&user] {
        user.answer(question);
        user.press(save, "cancel");
    };

    user.choose("lmxflmnu", "load_bmf_btn");
    // Goes on without saving. As the choice of a file is cancelled, nothing is loaded and the new
    // bookmark remains, which the questions below rely on.
    user.answer(question, "apply");
    user.press(files, "cancel");
    // Done twice, because neither a cancelled saving nor Escape may count as an answer that lasts.
    for (int time = 0; time < 2; time++) {
        user.choose("lmxflmnu", "exit_btn");
        cancel_saving();
        user.choose("lmxflmnu", "exit_btn");
        user.find(question, "text");
        user.display.press("Escape");
        EXPECT_TRUE(becomes_true([&] { return !user.sees(question, "text"); }));
    }
    user.choose("lmxflmnu", "load_bmf_btn");
    cancel_saving();
    user.fill(files, "filt", "*.{vol,bmk}");
    user.press(files, "apply");
    // The list is compared as a whole: the pattern must find this file and no other.
    EXPECT_TRUE(becomes_true([&] { return user.items(files, "fil") == std::vector<std::string>{"others.bmk"}; }));
    user.fill(files, "sel", "others.bmk");
    user.press(files, "ok");
    user.answer(question, "cancel"); // loads nothing
    // The name is still there, so pressing ok again asks the question once more.
    EXPECT_EQ(user.text(files, "sel"), "others.bmk");
    user.press(files, "ok");
    user.answer(question, "apply");
    // The loaded bookmarks take the place of the unsaved one. Nothing is left to ask about, and
    // the browser ends at once.
    EXPECT_TRUE(becomes_true([&] { return user.items(marks, "bookms") == std::vector<std::string>{"other"}; }));
    user.choose("lmxflmnu", "exit_btn");
    EXPECT_EQ(user.browser->wait_for_end(), 0);
}

TEST(Bookmarks, AreAskedAboutOnceAndSavedWhole) {
    library books;
    browser_user user;
    user.choose("lmxflmnu", "save_bmf_btn");
    user.expect_error("no bookmarks");
    user.open_volume("User Guide");
    make_bookmark(user, "kept");
    user.choose("lmxflmnu", "exit_btn");
    // The plain answer leads to the form for saving, which then stays open through the two refused
    // names.
    EXPECT_THAT(user.answer("bookmark_error"), HasSubstr("bookmarks have changed"));
    user.fill(save, "file_name", "two words");
    user.press(save, "ok");
    user.expect_error("without blanks");
    // /dev/full is a device and not a directory, so no file can be made below it.
    user.fill(save, "file_name", "/dev/full/mine");
    user.press(save, "ok");
    user.expect_error("directory does not exist");
    user.fill(save, "file_name", "mine");
    user.press(save, "ok");
    EXPECT_TRUE(becomes_true([] { return std::filesystem::exists("mine.bmk"); }));
    EXPECT_THAT(read_file("mine.bmk"), HasSubstr("T kept\nB 200 100 100 60\nV User Guide\n"));
    // Everything is saved now, so this time the browser ends without a question.
    user.choose("lmxflmnu", "exit_btn");
    EXPECT_EQ(user.browser->wait_for_end(), 0);
}
