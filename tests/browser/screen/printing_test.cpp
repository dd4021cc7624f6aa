// Printing a range of pages, to a file and through a command.
#include "browser/screen/browser_user.h"

#include <sstream>

using testing::HasSubstr;
using testing::Not;

constexpr char dialog[] = "print_window";

// Pages that Ghostscript makes of a file; as many as begin in it where Ghostscript isn't installed.
static long rendered_pages(const std::string &file) {
    if (std::system("command -v gs >/dev/null") != 0) {
        std::istringstream text(read_file(file.c_str()));
        long pages = 0;
        for (std::string line; std::getline(text, line);)
            pages += line.starts_with("%%Page: ");
        return pages;
    }
    EXPECT_EQ(std::system(("gs -q -dBATCH -dNOPAUSE -sDEVICE=pgmraw -r10 -sOutputFile=out%d.pgm " + file).c_str()), 0);
    return std::ranges::count_if(std::filesystem::directory_iterator("."),
                                 [](const auto &entry) { return entry.path().extension() == ".pgm"; });
}

TEST(Printing, CopiesTheWantedPages) {
    library books;
    browser_user user;
    user.choose("lmxflmnu", "print_btn");
    user.expect_error("Open a volume");
    user.open_volume("User Guide");
    user.choose("lmxflmnu", "print_btn");
    user.fill(dialog, "first_page", "1-3");
    user.fill(dialog, "last_page", "1-2");
    user.press(dialog, "ok");
    user.expect_error("no such pages");

    user.fill(dialog, "first_page", "1-2");
    user.fill(dialog, "last_page", "1-3");
    user.fill(dialog, "cmd_or_file", "cp -t .");
    user.press(dialog, "ok");
    ASSERT_TRUE(becomes_true([] { return std::filesystem::exists("output.ps"); }));
    EXPECT_EQ(rendered_pages("output.ps"), 2);
    const std::string printed = read_file("output.ps");
    EXPECT_THAT(printed, HasSubstr("Page 1-3 of User Guide"));
    EXPECT_THAT(printed, Not(HasSubstr("Page 1-4 of User Guide")));
    EXPECT_THAT(printed, HasSubstr("\n%%Pages: 2 1\n%%EOF"));
    user.fill(dialog, "cmd_or_file", "false");
    user.press(dialog, "ok");
    user.expect_error("print command");

    user.press(dialog, "file");
    user.press(dialog, "ok");
    user.expect_error("file name");
    user.fill(dialog, "cmd_or_file", "/dev/full");
    user.press(dialog, "ok");
    user.expect_error("/dev/full");
    user.fill(dialog, "cmd_or_file", "missing/pages.ps");
    user.press(dialog, "ok");
    user.expect_error("directory does not exist");
    std::filesystem::remove("docs/VOLUMES/kov_v/usascii/guide/guide.ps");
    user.fill(dialog, "cmd_or_file", "pages.ps");
    user.press(dialog, "ok");
    user.expect_error("guide/guide.ps");
    EXPECT_FALSE(std::filesystem::exists("pages.ps"));
}

TEST(Printing, HappensOnceAtADoubleClick) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.choose("lmxflmnu", "print_btn");
    user.fill(dialog, "cmd_or_file", "echo >>printed");
    user.press_twice(dialog, "ok");
    user.press(dialog, "file"); // is worked off after both
    EXPECT_TRUE(becomes_true([&] { return user.text(dialog, "cmd_or_file").empty(); }));
    EXPECT_EQ(std::ranges::count(read_file("printed"), '\n'), 1);
}

TEST(Printing, NeedsNoMouse) {
    library books;
    browser_user user;
    user.open_volume("User Guide");
    user.choose("lmxflmnu", "print_btn");
    user.press(dialog, "file");
    EXPECT_TRUE(becomes_true([&] { return user.text(dialog, "cmd_or_file").empty(); }));
    user.display.type("pages.ps");
    for (const char *page : {"1-2", "1-3"}) {
        user.display.press("Down");
        user.display.press("shift+End");
        user.display.type(page);
    }
    user.display.press("Return");
    ASSERT_TRUE(becomes_true([] { return std::filesystem::exists("pages.ps"); }));
    EXPECT_EQ(rendered_pages("pages.ps"), 2);
}

TEST(Printing, NamesThePagesOfTheVolumeThatShows) {
    library books;
    write_file("docs/VOLUMES/kov_v/usascii/scans.vol", "title Scans\nlength 1\npage S-1 0 guide/p0.img\n");
    browser_user user;
    user.open_volume("User Guide");
    user.choose("lmxflmnu", "print_btn");
    EXPECT_EQ(user.text(dialog, "last_page"), "ix-1");
    user.open_volume("Scans");
    EXPECT_EQ(user.text(dialog, "first_page"), "s-1");
    EXPECT_EQ(user.text(dialog, "last_page"), "s-1");
}

TEST(Printing, KeepsTheChosenPagesWhileTheUserLooksIntoTheHelp) {
    library books{{}, {.file = "help", .title = "Manual", .pages = 4}};
    browser_user user;
    const auto expect_pages = [&user](const std::string &first, const std::string &last) {
        const auto shown = [&] { return user.text(dialog, "first_page") + " to " + user.text(dialog, "last_page"); };
        EXPECT_TRUE(becomes_true([&] { return shown() == first + " to " + last; })) << shown();
    };
    user.open_volume("User Guide");
    user.choose("lmxflmnu", "print_btn");
    user.fill(dialog, "first_page", "1-2");
    user.fill(dialog, "last_page", "1-4");
    user.press_document("hel");
    user.expect_page({1, 3});
    user.fill(dialog, "last_page", "1-1"); // of the manual
    user.press_document("quit");
    expect_pages("1-2", "1-4");

    user.press_document("hel");
    user.expect_page({1, 3});
    user.open_volume("User Guide"); // begins anew
    expect_pages("toc-1", "ix-1");

    user.press_document("quit");
    user.choose("lmxflmnu", "print_btn");
    user.fill(dialog, "first_page", "1-3");
    user.choose("lmxhpmnu", "help_btn"); // in a window of its own
    user.expect_page({1, 3});
    user.press_document("quit");
    expect_pages("1-3", "ix-1");

    user.press(dialog, "cancel");
    user.choose("lmxhpmnu", "help_btn");
    user.expect_page({1, 3});
    user.choose("lmxflmnu", "print_btn"); // begins anew, too
    user.fill(dialog, "last_page", "1-1");
    user.press_document("quit");
    expect_pages("toc-1", "ix-1");
}

TEST(Printing, SaysWhichPagesHaveText) {
    library books;
    const std::string volume = "docs/VOLUMES/kov_v/usascii/guide.vol", text = read_file(volume.c_str());
    write_file(volume.c_str(), text.substr(text.find("width")) + "title More\npage S-1 0 guide/p0.img\n");
    browser_user user;
    user.open_volume("More");
    user.choose("lmxflmnu", "print_btn");
    user.press(dialog, "ok");
    user.expect_error("after ix-1 have no text");
}

TEST(Printing, SaysThatScansHaveNoText) {
    library books;
    write_file("docs/VOLUMES/kov_v/usascii/scans.vol", "title Scans\nlength 1\npage 1 0 guide/p0.img\n");
    browser_user user;
    user.open_volume("Scans");
    user.choose("lmxflmnu", "print_btn");
    user.press(dialog, "ok");
    user.expect_error("no text to print");
}
