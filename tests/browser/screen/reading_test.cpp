// Reading: volumes, pages, contents and index, as a person does it.
#include "browser/pages/page_image.h"
#include "browser/screen/browser_user.h"
#include "support/source_path.h"

TEST(Reading, PagesTurnByButtonsKeysAndNames) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.expect_page({0, 0});
    user.press_document("next");
    user.expect_page({0, 1});
    user.press_document("next");
    user.press_document("previous");
    user.expect_page({0, 1});

    user.press_document("sel_page");
    user.fill("select_volumes_page_window", "select", "!nonsense");
    user.display.press("Return");
    user.expect_error("no such page");
    user.fill("select_volumes_page_window", "select", "1-4");
    user.press("select_volumes_page_window", "ok");
    user.expect_page({0, 4});
    user.press_document("next");
    user.press_document("next");
    user.expect_page({0, 5});
    user.press_document("previous");
    user.expect_page({0, 4});
}

TEST(Reading, LinesOfTheContentsAndTheIndexLeadToPages) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.press_document("contents");
    user.display.press("Next");
    user.expect_page({0, 0}, 490);                   // the contents are one page, where scrolling stays
    user.click_page(line_left + 5, line_top(2) + 5); // selects the lines under the first heading
    user.expect_page({0, 0});
    user.click_page(line_left + 5, line_top(2) + 5);
    user.expect_page({0, 2});
    user.press_document("index");
    user.expect_page({0, 5});
    user.click_page(line_left + 5, line_top(4) + 5);
    user.click_page(line_left + 5, line_top(3) + 5); // a heading leads to its first line
    user.expect_page({0, 3});
}

TEST(Reading, LinesLeadOnWhicheverWayTheirPagesCameIntoView) {
    library books{{}, {.file = "help", .title = "Manual"}};
    browser_user user;
    const auto follow_line = [&user](int line) {
        for (int click = 0; click < 2; click++)
            user.click_page(line_left + 5, line_top(line) + 5);
    };
    user.open_volume("User Guide"); // with its contents
    follow_line(2);
    user.expect_page({0, 2});
    user.display.press("End");
    user.expect_page({0, 5});
    user.press_document("hel");
    user.expect_page({1, 5});
    user.press_document("quit");
    user.expect_page({0, 5});
    follow_line(4);
    user.expect_page({0, 3});
}

TEST(Reading, ALineBehindAMistakeInTheContentsFileSaysWhyItLeadsNowhere) {
    library books;
    const char *const contents = "docs/VOLUMES/kov_v/usascii/guide/guide.con";
    std::string lines = read_file(contents);
    lines.insert(lines.rfind("P 1") + 2, "l");
    write_file(contents, lines);
    browser_user user;
    user.open_volume("User Guide");
    const auto notes_about_lines = [&user] {
        return std::ranges::count(user.items("lumidex", "lumidex"),
                                  "Only the first 3 lines of these pages lead to other pages.");
    };
    user.click_page(line_left + 5, line_top(1) + 5);
    user.click_page(line_left + 5, line_top(4) + 5);
    EXPECT_TRUE(becomes_true([&] { return notes_about_lines() == 1; }));
    user.press_document("contents");
    EXPECT_TRUE(becomes_true([&] { return notes_about_lines() == 2; }));
}

TEST(Reading, TheWindowOpensAgainAndFollowsAnotherVolume) {
    library books{{}, {.file = "small", .title = "Small", .pages = 1, .height = 300}};
    browser_user user;
    user.open_volume("Small");
    user.expect_page({1, 0});
    user.open_volume("User Guide");
    user.expect_page({0, 0}, 450); // where the small volume has no page
    user.press_document("next");
    user.expect_page({0, 1});
    user.open_volume("Small");
    user.expect_page({1, 0});
    const std::string small = user.document_window();
    EXPECT_EQ(user.find(small, "g_window").height, 300);
    user.press(small, "quit");
    ASSERT_TRUE(becomes_true([&] { return !user.sees(small, "g_window"); })); // it may cover the menus
    user.open_volume("User Guide");
    user.expect_page({0, 0});
}

TEST(Reading, OnlyPaperShowsBesideNarrowPages) {
    constexpr int width = 400, height = 500;
    library books{{.width = width, .height = height}, {.file = "narrow", .title = "Narrow", .width = 160}};
    page_image_writer black(width, height);
    for (int y = 0; y < height; y++)
        black.add(std::vector<std::uint8_t>(width, 0));
    EXPECT_TRUE(black.finish("docs/VOLUMES/kov_v/usascii/guide/p0.img"));
    browser_user user;
    const auto beside_narrow_page = [&user] {
        const place canvas = user.find(user.document_window(), "g_window");
        return user.display.picture().at(canvas.x + 300, canvas.y + 250);
    };
    user.open_volume("User Guide");
    EXPECT_TRUE(becomes_true([&] { return beside_narrow_page() == screen_colour{0, 0, 0}; }));
    user.open_volume("Narrow");
    user.expect_page({1, 0});
    EXPECT_TRUE(becomes_true([&] { return beside_narrow_page() == screen_colour{255, 255, 255}; }));
}

TEST(Reading, TheSliderNamesThePageToWhichItIsDragged) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.expect_page({0, 0});
    const place bar = user.find(user.document_window(), "s_bar");
    const std::string x = std::to_string(bar.x + bar.width / 2);
    const auto y = [&](int percent) { return std::to_string(bar.y + bar.height * percent / 100); };
    user.display.xdotool({"mousemove", x, y(8), "mousedown", "1", "mousemove", x, y(50), "mousemove", x, y(120)});
    EXPECT_TRUE(becomes_true([&] { return user.text("button_display_window", "select") == "ix-1"; }))
        << user.text("button_display_window", "select");
    user.display.xdotool({"mouseup", "1"});
    user.expect_page({0, 5});
}

TEST(Reading, HelpGoesBackToWhatWasRead) {
    library books{{}, {.file = "help", .title = "Manual"}, {.product = "other_v", .file = "other", .title = "Other"}};
    browser_user user;
    user.choose("lmxhpmnu", "help_btn"); // without a document window
    user.expect_page({1, 5});
    user.press_document("quit");
    user.open_volume("User Guide");
    user.press_document("next");
    user.expect_page({0, 1});
    user.press_document("hel");
    user.expect_page({1, 5});
    user.choose("lmxhpmnu", "help_btn");
    user.expect_page({1, 5});
    user.press_twice(user.document_window(), "quit"); // which leaves the document open
    user.expect_page({0, 1});

    user.press_document("hel");
    user.choose("lmxvwmnu", "product_btn"); // without a look into its volumes
    user.pick_twice("product_window", "vols", "other_v");
    user.find("select_volumes_window", "vols");
    user.press_document("quit");
    user.expect_page({0, 1});
    user.choose("lmxvwmnu", "product_btn");
    user.pick_twice("product_window", "vols", "kov_v");

    user.press_document("hel");
    user.open_volume("User Guide"); // leaves help, too
    user.expect_page({0, 0});
    user.press_document("next");
    user.expect_page({0, 1});
}

TEST(Reading, HelpClosedByItsFrameGoesBackToo) {
    library books{{}, {.file = "help", .title = "Manual"}};
    browser_user user;
    user.choose("lmxhpmnu", "help_btn"); // with nothing to go back to
    user.expect_page({1, 5});
    const std::string first = user.document_window();
    user.display.press("alt+F4");
    EXPECT_TRUE(becomes_true([&] { return !user.sees(first, "g_window"); }));

    user.open_volume("User Guide");
    user.press_document("next");
    user.expect_page({0, 1});
    const std::string document = user.document_window();
    for (int time = 0; time < 2; time++) {
        user.press_document("hel");
        user.expect_page({1, 5});
        user.display.press("alt+F4");
        user.expect_page({0, 1});
        EXPECT_EQ(user.document_window(), document) << "as large as the user has made it";
    }
    user.display.press("Next"); // it also has the keys
    user.expect_page({0, 2});
    user.display.press("alt+F4");
    EXPECT_TRUE(becomes_true([&] { return !user.sees(document, "g_window"); }));
}

TEST(Reading, ATextShowsItsColumnsOnTheScreenAndEndsTheBrowserAlsoByItsFrame) {
    library books;
    write_file("a.txt", "Explains a button\n");
    constexpr int screen_width = 1280, columns = 80, letter_width = 7;
    const struct {
        const char *lang; // whose fonts count columns by letters of other widths
        bool by_frame;
    } cases[] = {{"C", false}, {"C.UTF-8", true}};
    for (const auto &[lang, by_frame] : cases) {
        const auto start = [&] {
            setenv("LANG", lang, 1);
            return run_command({browser_program(), "-start_mode", "text", "-text", "a.txt"});
        };
        browser_user user(start, {screen_width, 1024});
        const place window = user.find_window("text_window", "txt");
        EXPECT_LE(window.x + window.width, screen_width) << lang;
        EXPECT_GE(window.width, columns * letter_width) << lang;
        by_frame ? user.display.press("alt+F4") : user.press("text_window", "quit");
        EXPECT_EQ(user.browser->wait_for_end(), 0);
    }
}

TEST(Reading, DamagedAndVanishedFilesAreNamedAndTheRestGoesOn) {
    library books{{}, {.file = "second", .title = "Second Guide"}};
    browser_user user;
    user.open_volume("User Guide");
    user.expect_page({0, 0});
    const std::string root = "docs/VOLUMES/kov_v/usascii/";
    std::filesystem::remove(root + "guide/p2.img");
    write_file((root + "guide/p3.img").c_str(), "nonsense");
    for (int page = 1; page < 4; page++)
        user.press_document("next");
    EXPECT_TRUE(becomes_true([&] { return user.items("lumidex", "lumidex").size() == 2; }));
    EXPECT_THAT(user.items("lumidex", "lumidex"),
                testing::ElementsAre(testing::EndsWith("guide/p2.img"), testing::EndsWith("guide/p3.img")));

    write_file((root + "second.vol").c_str(), "#Lumidex 1 1\ntitle Second Guide\nlength 2\npage x\n");
    user.open_volume("Second Guide");
    user.expect_error("second.vol - line 3");
    user.press_document("next"); // still in the first volume
    user.expect_page({0, 4});
    std::filesystem::remove_all("docs");
    user.press_document("contents");
    user.expect_error("no table of contents");
    user.open_volume("Second Guide");
    user.expect_error("second.vol");
}

// In a folder whose name isn't ASCII either.
TEST(Reading, TitlesHaveTheirLettersInEveryLocale) {
    const std::string latin_title = "K\xF6nig", title = "K\xC3\xB6nig", other_title = "T\xC3\xBCr";
    const std::string folder = "\xC3\x89tudes";
    library books{{.file = "old", .title = latin_title}, {.file = "new", .title = other_title}};
    std::filesystem::create_directory(folder);
    std::filesystem::rename("docs", folder + "/docs");
    std::filesystem::create_directory_symlink(source_path("share"), folder + "/share");
    const struct {
        const char *all, *lang;
        std::string shown_title; // as the program writes it
    } cases[] = {{nullptr, "german", title}, {"C.UTF-8", "C", title}, {"C", "C.UTF-8", latin_title}};
    for (const auto &[all, lang, shown_title] : cases) {
        browser_user user([&] {
            const std::string here = std::filesystem::absolute(folder);
            setenv("KOV_DOCS", (here + "/docs").c_str(), 1);
            setenv("LUMIDEX_DIRECTORY", (here + "/share").c_str(), 1);
            setenv("LOCPATH", "/nowhere", 1); // only the locales of the C library
            setenv("LANG", lang, 1);
            if (all) setenv("LC_ALL", all, 1);
            return run_command({browser_program()});
        });
        user.choose("lmxvwmnu", "select_btn");
        user.find("select_volumes_window", "vols");
        EXPECT_THAT(user.items("select_volumes_window", "vols"),
                    testing::UnorderedElementsAre(shown_title, other_title))
            << lang;
    }
}
