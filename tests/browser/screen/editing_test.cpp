// The volume editor: a volume of pictures.
#include "browser/pictures/pcx_files.h"
#include "browser/screen/browser_user.h"
#include "support/small_disk.h"
#include "support/source_path.h"

using testing::ElementsAre;
using testing::HasSubstr;

// The names by which the tests address three windows: the editor, the file dialog that serves for
// volumes and for pictures alike, and the dialog that turns a chosen picture into a page image.
constexpr char editor[] = "lmx_volume", files[] = "load_bookmark_window", convert[] = "lmx_create_page";

// A black picture.
static std::string pcx_file(int width, int height) {
    const pcx_layout layout = {.width = width, .height = height};
    std::string file = pcx_header(layout);
    // A line of the picture is one run: the byte 0xC0 plus the count, then the value 0 that is
    // repeated. The count has the low six bits, so line_bytes() must not pass 63. A line of 38
    // bytes becomes 0xE6 0x00.
    for (int y = 0; y < height; y++)
        file += {static_cast<char>(0xC0 + layout.line_bytes()), '\0'};
    return file;
}

// The canvas is looked up on every call, since the window can move or change its size between two
// calls. The colour comes from a picture of the display, so a window in front of the page would be
// read instead.
static screen_colour colour_on_page(browser_user &user, int x, int y) {
    const place canvas = user.find(user.document_window(), "g_window");
    return user.display.picture().at(canvas.x + x, canvas.y + y);
}

// The image must not exist yet, because the steps answer the question whether to make it from
// another picture. Nothing is awaited after the conversion is confirmed: the caller checks whether
// the list grew or an error came.
static void add_page(browser_user &user, const std::string &id, const std::string &image, const std::string &picture) {
    user.fill(editor, "page_id", id);
    user.fill(editor, "page_filename", image);
    user.press(editor, "page_add");
    EXPECT_THAT(user.answer("lmx_volume_warning"), HasSubstr("Make it from another picture"));
    user.fill(files, "sel", picture);
    user.press(files, "ok");
    user.press(convert, "ok");
}

TEST(Editing, MakesAVolumeOfPictures) {
    library books;
    write_file("one.pcx", pcx_file(300, 200));
    browser_user user({"-edit", "volumes"});
    user.choose("lmxflmnu", "edit_btn");
    // The folder where library::add puts the volumes of this product, so that the new one can be
    // opened by its title further down.
    const std::string location = std::filesystem::current_path().string() + "/docs/VOLUMES/kov_v/usascii/";
    user.fill(files, "sel", location + "new.vol");
    user.press(files, "ok");
    user.fill(editor, "volume_title", "Pictures");
    user.fill(editor, "volume_width", "300");
    user.fill(editor, "volume_height", "200");
    user.press(editor, "apply");
    EXPECT_THAT(user.answer("lmx_volume_error"), HasSubstr("at least two pages"));

    const std::string here = std::filesystem::current_path();
    add_page(user, "1", "one.img", here + "/one.pcx");
    // The list changes some time after the click, so its length is polled rather than read once.
    EXPECT_TRUE(becomes_true([&] { return user.items(editor, "pages").size() == 1; }));
    // The refused page must leave nothing behind: the next one takes the id 2 again, and the list
    // then has two entries, not three. The file dialog is still open after the error and has to be
    // cancelled first.
    add_page(user, "2", "missing/two.img", here + "/one.pcx");
    EXPECT_THAT(user.answer("lmx_volume_error"), HasSubstr("directory does not exist"));
    user.press(files, "cancel");
    add_page(user, "2", "two.img", source_path("tests/browser/pictures/fax_runs.tif"));
    EXPECT_TRUE(becomes_true([&] { return user.items(editor, "pages").size() == 2; }));
    user.press(editor, "page_show");
    user.find("lmx_page", "page");
    user.press("lmx_page", "quit");
    user.press(editor, "apply");
    EXPECT_THAT(user.answer("lmx_volume_message"), HasSubstr("saved"));
    user.open_volume("Pictures");
    // The point (250, 150) lies inside the page of 300 by 200. It is black on the first page, made
    // from one.pcx, and not on the second, so the change of colour proves that the page was
    // turned.
    const screen_colour black{0, 0, 0};
    EXPECT_TRUE(becomes_true([&] { return colour_on_page(user, 250, 150) == black; }));
    user.press_document("next");
    EXPECT_TRUE(becomes_true([&] { return colour_on_page(user, 250, 150) != black; }));
    // No file is chosen this time: the editor goes on with the volume that it has just saved.
    user.choose("lmxflmnu", "edit_btn");
    user.fill(editor, "volume_title", "Photographs");
    user.press(editor, "apply");
    user.answer("lmx_volume_message");
    // The open document has to take over the new title as soon as the volume is saved.
    user.display.wait_for_window("Photographs");
    user.choose("lmxflmnu", "exit_btn"); // all is saved
    EXPECT_EQ(user.browser->wait_for_end(), 0);
}

// The path is made absolute from the current directory, and the file need not exist. The last step
// waits for the page list, so callers can use the editor's fields at once. A volume still open in
// the editor must be closed before, or no file dialog comes.
static void edit(browser_user &user, const std::string &volume) {
    user.choose("lmxflmnu", "edit_btn");
    user.fill(files, "sel", std::filesystem::absolute(volume));
    user.press(files, "ok");
    user.find(editor, "pages");
}

TEST(Editing, ThePagesOnTheScreenFollowWhatIsSaved) {
    // An image carries its volume and page in its stripes, wherever it is used. Picture p2 of the
    // second volume is therefore read as {1, 2} even when it is a page of the first.
    library books{{}, {.file = "second", .title = "Second Guide"}};
    const std::string folder = "docs/VOLUMES/kov_v/usascii/";
    browser_user user({"-edit", "volumes"});
    user.open_volume("User Guide");
    for (int page = 1; page <= 3; page++) {
        user.press_document("next");
        user.expect_page({0, page});
    }
    edit(user, folder + "guide.vol");
    user.fill(editor, "volume_height", "600");
    user.fill(editor, "page_id", "new");
    user.fill(editor, "page_filename", "second/p2.img");
    user.press(editor, "page_add");
    EXPECT_TRUE(becomes_true([&] { return user.items(editor, "pages").size() == 7; }));
    user.press(editor, "apply");
    user.answer("lmx_volume_message");
    // Saving loads the volume anew under the open document, which must stay on page 3 and take the
    // new height.
    user.expect_page({0, 3});
    EXPECT_EQ(user.find(user.document_window(), "g_window").height, 600);
    for (int page = 4; page <= 5; page++) {
        user.press_document("next");
        user.expect_page({0, page});
    }
    // The added page stands at the end of the list, so it follows page 5, the last of the six that
    // the volume had.
    user.display.press("Next");
    user.expect_page({1, 2});
}

TEST(Editing, BeginsOnlyVolumesThatListsCanShow) {
    library books;
    write_file("old", "title Old\n");
    write_file("pumps.vol", "title Pumps\n");
    browser_user user({"-edit", "volumes"});
    // A name that is no file gets the ending .vol: drawings becomes drawings.vol, and rev.2
    // becomes rev.2.vol because .2 is another ending. DISC.VOL has the ending already, in
    // capitals. With pumps the completed name is a file and is opened, while old exists as it
    // stands and keeps its name.
    const struct {
        const char *chosen, *edited, *title;
    } cases[] = {
        {"drawings", "drawings.vol", ""}, {"rev.2", "rev.2.vol", ""}, {"DISC.VOL", "DISC.VOL", ""},
        {"pumps", "pumps.vol", "Pumps"},  {"old", "old", "Old"},
    };
    for (const auto &[chosen, file, title] : cases) {
        edit(user, chosen);
        EXPECT_EQ(user.text(editor, "volume_filename"), file);
        EXPECT_EQ(user.text(editor, "volume_title"), title);
        user.press(editor, "cancel");
        // The question must be answered in every round, as the editor has to be closed before the
        // next file can be chosen.
        user.answer("lmx_volume_warning");
    }
    user.choose("lmxflmnu", "edit_btn");
    user.fill(files, "sel", "missing/drawings");
    user.press(files, "ok");
    EXPECT_THAT(user.answer("lmx_volume_error"), HasSubstr("directory does not exist"));
}

TEST(Editing, ShowsThePictureAboveOtherWindows) {
    library books;
    browser_user user({"-edit", "volumes"});
    edit(user, "docs/VOLUMES/kov_v/usascii/guide.vol");
    user.press(editor, "page_show");
    const place main = user.find("lumidex", "lumidex");
    // The picture's window goes over the right end of the main window, so that they share a strip
    // of about 100 pixels. The stripes take 13 * 12 = 156 pixels from the left edge, so whichever
    // window is behind loses something there, and the code can be read only when the picture is in
    // front.
    const std::string x = std::to_string(main.x + main.width - 100), y = std::to_string(main.y);
    user.display.xdotool({"windowmove", std::to_string(user.display.wait_for_window("Page image")), x, y});
    const auto is_in_front = [&] {
        const place page = user.find("lmx_page", "page");
        return page_at(user.display.picture(), page.x, page.y + 10) == shown_page{0, 0};
    };
    EXPECT_TRUE(becomes_true(is_in_front));
    // Covering the picture first shows that the check can fail. The second press of page_show then
    // has to raise a window that is already open.
    user.display.xdotool({"windowraise", std::to_string(user.display.wait_for_window("^Lumidex"))});
    EXPECT_TRUE(becomes_true([&] { return !is_in_front(); }));
    user.press(editor, "page_show");
    EXPECT_TRUE(becomes_true(is_in_front));
}

TEST(Editing, ThePageOnTheScreenStaysWhenOneBeforeItGoes) {
    library books;
    browser_user user({"-edit", "volumes"});
    user.open_volume("User Guide");
    user.press_document("next");
    user.press_document("next");
    user.expect_page({0, 2});
    edit(user, "docs/VOLUMES/kov_v/usascii/guide.vol");
    // The editor starts with the first page chosen, so this deletes toc-1. Confirming without
    // delete_file leaves its image on the disk.
    user.press(editor, "page_delete");
    user.press("lmx_warning_del", "ok");
    EXPECT_TRUE(becomes_true([&] { return user.items(editor, "pages").size() == 5; }));
    user.press(editor, "apply");
    user.answer("lmx_volume_message");
    // The page shown has moved from the third place to the second. Its stripes still say 2, so a
    // browser that kept the place instead of the page would show {0, 3} here.
    user.expect_page({0, 2});
    user.press_document("previous");
    user.expect_page({0, 1});
}

TEST(Editing, AsksBeforeChangesAreLost) {
    constexpr char question[] = "lmx_volume_warning";
    library books;
    // Neither image is on the disk, so deleting a page brings the plain question and not
    // lmx_warning_del, which offers to delete the file too.
    write_file("a.vol", "title Pictures\nlength 2\nwidth 300\nheight 200\npage 1 0 one.img\npage 2 0 two.img\n");
    browser_user user({"-edit", "volumes"});
    edit(user, "a.vol");
    // The button leads on to the choice of another volume, at once when nothing has changed and
    // after a question otherwise. Cancelling that choice returns to the same volume.
    user.press(editor, "ok"); // nothing has changed
    user.press(files, "cancel");

    user.press(editor, "page_delete");
    user.answer(question);
    EXPECT_TRUE(becomes_true([&] { return user.items(editor, "pages").size() == 1; }));
    user.press(editor, "ok");
    EXPECT_THAT(user.answer(question, "cancel"), HasSubstr("not saved are lost"));
    user.choose("lmxflmnu", "exit_btn");
    user.answer(question, "cancel");
    // Refusing both questions must leave the editor as it was, with the deletion neither saved nor
    // undone.
    EXPECT_EQ(user.items(editor, "pages").size(), 1u);
    user.press(editor, "cancel"); // closes only the editor
    user.answer(question);

    edit(user, "a.vol");
    // Text in the fields counts as a change even before it is added to the list, so leaving has to
    // ask.
    user.fill(editor, "page_id", "9"); // not in the list yet
    user.choose("lmxflmnu", "exit_btn");
    user.answer(question);
    EXPECT_EQ(user.browser->wait_for_end(), 0);
}

TEST(Editing, SavesWhatIsTypedAfterAClickOnTheChosenPage) {
    library books;
    const std::string volume = "docs/VOLUMES/kov_v/usascii/guide.vol";
    browser_user user({"-edit", "volumes"});
    edit(user, volume);
    user.pick(editor, "pages", "1-1");
    EXPECT_TRUE(becomes_true([&] { return user.text(editor, "page_id") == "1-1"; }));
    // The second click must not take the choice away, or the id typed next would belong to no
    // page. Page 1-1 is the second of the volume, hence p1.img in the saved line.
    user.pick(editor, "pages", "1-1");
    user.fill(editor, "page_id", "start");
    user.press(editor, "apply");
    EXPECT_THAT(user.answer("lmx_volume_message"), HasSubstr("saved"));
    EXPECT_THAT(read_file(volume.c_str()), HasSubstr("page start 0 guide/p1.img\n"));
}

TEST(Editing, KeysGoOnFromThePageThatIsChosenAfterAQuestion) {
    library books;
    browser_user user({"-edit", "volumes"});
    edit(user, "docs/VOLUMES/kov_v/usascii/guide.vol");
    const auto shows = [&](const std::string &page) {
        return becomes_true([&] { return user.text(editor, "page_id") == page; });
    };
    user.pick(editor, "pages", "toc-1");
    EXPECT_TRUE(shows("toc-1"));
    user.fill(editor, "page_id", "start");
    user.pick(editor, "pages", "1-1");
    // The answer drops the typed id and lets the choice move on to 1-1.
    user.answer("lmx_volume_warning", "cancel");
    EXPECT_TRUE(shows("1-1"));
    // If the list's keyboard position had stayed on toc-1, Down would lead to 1-1 and not to 1-2.
    user.display.press("Down");
    EXPECT_TRUE(shows("1-2"));
}

// When they were recorded, a click on the chosen page took the choice away.
TEST(Editing, RepeatsTrailsWithoutAChosenPage) {
    library books;
    write_file("a.vol", "title Pictures\npage 1 0 one.img\npage 2 0 two.img\n");
    // The image has to exist, because the editor would otherwise ask whether to make it from
    // another picture, as in add_page, and the trail has no answer to that.
    write_file("new.img", "");
    // The second select entry for the pages names none, which leaves the list without a choice.
    // The insertion that follows must still work and put the new page before page 1.
    write_file("trail.txt", "! Trail file version No. 3 1 lumidex\n! Lumidex \n"
                            "# pick \"lumidex\" \"lmxflmnu\" \n"
                            "# pick \"lmxflmnu\" \"edit_btn\" \n"
                            "# select \"load_bookmark_window\" \"fil\" \n  \"a.vol\" \"a.vol\" \n"
                            "# pick \"load_bookmark_window\" \"fil\" \n  \"a.vol\" \"a.vol\" \n"
                            "# select \"lmx_volume\" \"pages\" \n  \"1\" \"2\" \n"
                            "# select \"lmx_volume\" \"pages\" \n"
                            "# modify \"lmx_volume\" \"page_id\" \n  \"first\" \n"
                            "# modify \"lmx_volume\" \"page_filename\" \n  \"new.img\" \n"
                            "# pick \"lmx_volume\" \"page_insert\" \n"
                            "# pick \"lmx_volume\" \"apply\" \n"
                            "# pick \"lmx_volume_message\" \"ok\" \n"
                            "# pick \"lumidex\" \"lmxflmnu\" \n"
                            "# pick \"lmxflmnu\" \"exit_btn\" \n");
    browser_user replay({"-uiftrail", "trail.txt", "-edit", "volumes"});
    EXPECT_EQ(replay.browser->wait_for_end(), 0) << replay.browser->output();
    EXPECT_THAT(read_file("a.vol"), HasSubstr("page first 0 new.img\npage 1 0 one.img\npage 2 0 two.img\n"));
}

TEST(Editing, OffersToDeleteOnlyPicturesThatNoOtherPageShows) {
    library books;
    // Both pages show a.img. While two are left, deleting one asks about the page alone; the last
    // one brings the dialog that offers to delete the file.
    write_file("a.vol", "title Pictures\npage 1 0 a.img\npage 2 0 a.img\n");
    write_file("a.img", "");
    browser_user user({"-edit", "volumes"});
    edit(user, "a.vol");
    user.press(editor, "page_delete");
    user.answer("lmx_volume_warning"); // about the page alone
    EXPECT_TRUE(becomes_true([&] { return user.items(editor, "pages").size() == 1; }));
    user.press(editor, "page_delete");
    user.find("lmx_warning_del", "delete_file");
}

TEST(Editing, LeavesNoPartOfAPageImageOnAFullDisk) {
    library books;
    std::filesystem::create_directory("disk");
    const small_disk disk("disk");
    if (!disk.is_there) GTEST_SKIP() << "needs the right to mount";
    write_file("other.img", std::string(100'000, 'x'));
    write_file("disk/a.vol", "title Pictures\nlength 0\n");
    // The volume is written before the disk is filled. Cutting the filler to 20 * 4096 = 81920
    // bytes then frees some room, so the copy can begin, but its 100000 bytes do not fit. The part
    // already written must be gone afterwards.
    disk.fill("filler");
    std::filesystem::resize_file("disk/filler", 20 * 4096);
    browser_user user({"-edit", "volumes"});
    edit(user, "disk/a.vol");
    add_page(user, "1", "one.img", std::filesystem::absolute("other.img"));
    EXPECT_THAT(user.answer("lmx_volume_error"), HasSubstr("could not be copied"));
    EXPECT_THAT(names_in("disk"), ElementsAre("a.vol", "filler"));
}

// This runs in the process that becomes the browser, so the changed LANG does not reach the test
// itself.
static int start_in_utf8() {
    setenv("LANG", "C.UTF-8", 1);
    return run_command({browser_program(), "-edit", "volumes"});
}

TEST(Editing, TellsNamesApartThatDifferInCase) {
    library books;
    write_file("Pages.vol", "title Upper\npage 1 0 a.img\npage 2 0 b.img\n");
    write_file("pages.vol", "title Lower\npage 1 0 a.img\npage 2 0 b.img\n");
    browser_user user({"-edit", "volumes"});
    edit(user, "Pages.vol");
    user.press(editor, "apply");
    user.answer("lmx_volume_message");
    // The line with the length was not in the file before, so it proves that this file was
    // written, and the title that it was also the one read.
    EXPECT_THAT(read_file("Pages.vol"), HasSubstr("title Upper\nlength 2"));
}

// From before UTF-8, with names and texts of that time.
TEST(Editing, LosesNothingThatStandsInTheFile) {
    library books;
    // The bytes E9 and C4 are single characters of Latin-1 and not valid UTF-8. The sizes are
    // missing from the file at first: the editor adds them, with the length, when it saves.
    const std::string title = "title Caf\xE9\n", sizes = "width 500\nheight 1000\nf_offset 720\n";
    const std::filesystem::path book = "\xC4", volume = book / "a.vol";
    std::filesystem::create_directory(book);
    write_file(volume.c_str(), title + "page \xE9 0 a.img\npage 2 0 b.img\npage 3 0 C\xE9.img\npage 4 0 d.img\n");
    for (const char *image : {"a.img", "b.img", "C\xE9.img", "d.img"})
        write_file((book / image).c_str(), image);
    browser_user user(start_in_utf8);
    user.choose("lmxflmnu", "edit_btn");
    user.pick(files, "dir", "\u00C4");
    user.pick_twice(files, "fil", "a.vol");
    user.find(editor, "pages");
    EXPECT_EQ(user.text(editor, "volume_title"), "Caf\u00E9");
    // The offset goes to the first page, which is chosen on opening. The comparison below is of
    // whole files, so the old bytes must come back unchanged and not as UTF-8.
    user.fill(editor, "page_offset", "7"); // not in the list yet
    user.press(editor, "apply");
    EXPECT_THAT(user.answer("lmx_volume_message"), HasSubstr("saved"));
    const std::string first = "page \xE9 7 a.img\n", others = "page 2 0 b.img\npage 3 0 C\xE9.img\n";
    EXPECT_EQ(read_file(volume.c_str()), title + "length 4\n" + sizes + first + others + "page 4 0 d.img\n");

    user.pick(editor, "pages", "4");
    // The file to delete is the one the list has for page 4, d.img, whatever the field says. Going
    // by the field would destroy the picture of page 2.
    user.fill(editor, "page_filename", "b.img"); // belongs to another page
    user.press(editor, "page_delete");
    user.press("lmx_warning_del", "delete_file");
    user.press("lmx_warning_del", "ok");
    EXPECT_TRUE(becomes_true([&] { return !std::filesystem::exists(book / "d.img"); }));
    EXPECT_TRUE(std::filesystem::exists(book / "b.img"));
    user.fill(editor, "page_filename", "e.img"); // of a page that was to be added
    user.press(editor, "apply");
    // Refusing drops the name e.img but not the saving: the message still follows, and the file
    // has the three remaining pages.
    EXPECT_THAT(user.answer("lmx_volume_warning", "cancel"), HasSubstr("Keep the changes"));
    user.answer("lmx_volume_message");
    EXPECT_EQ(read_file(volume.c_str()), title + "length 3\n" + sizes + first + others);

    user.fill(editor, "page_filename", "e.img");
    user.press(editor, "page_convert");
    user.answer("lmx_volume_warning");
    user.pick_twice(files, "fil", "C\u00E9.img");
    user.find(convert, "ok");
    // Both names are shown in UTF-8, though on the disk they hold single bytes.
    EXPECT_THAT(user.text(convert, "input_file"), HasSubstr("\u00C4/C\u00E9.img"));
}

// Fields are widest where the fonts have Japanese characters too.
TEST(Editing, FitsIntoTheMainWindowOfASmallScreen) {
    library books;
    browser_user user(start_in_utf8, {1024, 768});
    edit(user, "new.vol");
    const place window = user.find("lumidex", "lumidex");
    // For these components the right edge is compared with that of the main window, as wide fields
    // would push it outwards.
    for (const char *component : {"volume_title", "page_id", "page_filename", "page_convert"}) {
        const place shown = user.find(editor, component);
        EXPECT_LE(shown.x + shown.width, window.x + window.width) << component;
    }
}
