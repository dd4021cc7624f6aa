// Reading and filling dialogs with the keyboard.
#include "browser/screen/browser_user.h"

constexpr char search[] = "search_window", page[] = "select_volumes_page_window";

TEST(Keyboard, TypingReplacesWhatADialogShows) {
    library books;
    browser_user user;
    // Keys take effect some time after they are sent, so the text is polled; a failure prints what
    // the field shows by then.
    const auto expect_text = [&](const char *window, const char *field, const std::string &text) {
        EXPECT_TRUE(becomes_true([&] { return user.text(window, field) == text; })) << user.text(window, field);
    };
    user.choose("lmxvwmnu", "search_btn");
    user.find(search, "pattern");
    user.display.type("Page");
    expect_text(search, "pattern", "Page");
    user.display.press("Return");
    // Going on from the match window brings the search dialog back with its old pattern, which the
    // next typing must replace: Volume, not PageVolume.
    user.press("select_search_match_window", "apply");
    user.find(search, "pattern");
    user.display.type("Volume");
    expect_text(search, "pattern", "Volume");
    user.press(search, "cancel");
    user.choose("lmxvwmnu", "search_btn");
    user.find(search, "pattern");
    // The pattern outlives cancelling the dialog. Moving the cursor gives up the selection, so the
    // s is added to Volume.
    user.display.press("End"); // keeps it
    user.display.type("s");
    expect_text(search, "pattern", "Volumes");

    user.open_volume("User Guide");
    user.choose("lmxflmnu", "print_btn");
    user.find("print_window", "cmd_or_file");
    user.display.type("cat");
    expect_text("print_window", "cmd_or_file", "cat");
    user.press_document("sel_page");
    user.find(page, "select");
    user.display.type("1-1");
    // The id 1-1 is that of page 1, since page 0 is toc-1.
    user.display.press("Return");
    user.expect_page({0, 1});
    user.press_document("sel_page");
    user.find(page, "select");
    user.display.type("1-2");
    expect_text(page, "select", "1-2");
}

TEST(Keyboard, TurnsPagesAfterAButtonWasPressed) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.press_document("next");
    user.expect_page({0, 1});
    // The key must reach the document although the last press was on a button.
    user.display.press("Next");
    user.expect_page({0, 2});
    user.press_document("sel_page");
    const place field = user.find(page, "select"), document = user.find(user.document_window(), "g_window");
    EXPECT_GT(field.x, document.x) << "the dialog belongs to the document window";
    user.display.press("Escape");
    // The dialog has to be gone before the next key, which would otherwise go to its field. The
    // result is not looked at here, as the page expected below depends on it.
    becomes_true([&] { return !user.sees(page, "select"); });
    user.display.press("Next");
    user.expect_page({0, 3});
}

TEST(Keyboard, OpensDialogsFromTheDocumentAndTypesIntoThem) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.press_document("next");
    user.expect_page({0, 1});
    // Alt goes down and up by itself and leads into the menu bar; then one letter opens a menu and
    // another chooses its entry.
    const auto choose = [&user](const char *menu, const char *entry) {
        user.display.press("Alt_L");
        user.display.press(menu);
        user.display.press(entry);
    };
    choose("v", "s");
    user.find(search, "pattern");
    user.display.type("words");
    EXPECT_TRUE(becomes_true([&] { return user.text(search, "pattern") == "words"; })) << user.text(search, "pattern");
    user.press("lumidex", "lmxvwmnu"); // the keys of its entries are not those of other menus
    user.display.press("o");
    user.find("select_volumes_window", "vols");
    user.press("lumidex", "lmxhpmnu");
    user.display.press("e");
    EXPECT_THAT(user.answer("stdmess"), testing::HasSubstr("version"));
}
