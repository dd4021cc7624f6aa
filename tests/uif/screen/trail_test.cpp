// What a person does in the small application of tests/uif/demo is recorded, and replayed to the same result.
#include "support/temporary_directory.h"
#include "support/test_screen.h"

#include "files/search/installation.h"
#include "uif/screen/print.h"
#include "uif/uif.h"

#include <gmock/gmock.h>

// Leaves out the lines that begin with '!', the version and title at the head of a trail, so that
// trails of different runs can be compared. A file that can't be opened gives an empty string.
static std::string events_of(const char *trail) {
    std::ifstream file(trail);
    std::string events;
    for (std::string line; std::getline(file, line);)
        if (!line.starts_with('!')) events += line + '\n';
    return events;
}

// Each new window is waited for before it gets input, as keys and clicks would otherwise reach the
// one before. The quotes in the name are there to test how the trail escapes them.
static void use(screen *display) {
    const window_id main_window = display->wait_for_window("^Demo");
    display->click(main_window, 300, 200);
    display->press("alt+f");
    display->press("o"); // "Open..."
    const window_id who = display->wait_for_window("^Who$");
    display->click(who, 60, 60);  // "Two words"
    display->click(who, 100, 15); // the name
    display->type("Ann \"A\"");
    // Return in the name counts twice in the trail: as CR in the field and as a pick of "ok".
    display->press("Return");
    display->press("ctrl+s");
    display->press("ctrl+shift+s");
    display->press("alt+f");
    display->press("v"); // "View"
    display->press("alt+f");
    display->press("x"); // "Exit"
}

TEST(TrailsOnAScreen, ReplayWhatAPersonDid) {
    // Must exist before the program starts, because the trails are read below by relative names.
    const temporary_directory directory;
    std::string output;
    {
        // This display ends with the block, so the replay starts on a fresh one; only the output
        // is kept.
        test_screen display;
        program &demo = display.start_built("demo");
        use(&display);
        EXPECT_EQ(demo.wait_for_end(), 0);
        output = demo.output();
    }
    const std::string events = events_of("demo_trl.txt.1");
    EXPECT_EQ(events, "# pick \"demo\" \"File\" \n"
                      "# pick \"demofile\" \"Open\" \n"
                      "# select \"who\" \"kind\" \n  \"Two words\" \"Two words\" \n"
                      "# modify \"who\" \"name\" \n  \"Ann \\\"A\\\"\" \n"
                      "# CR \"who\" \"name\" \n"
                      "# pick \"who\" \"ok\" \n"
                      "# shortcut \"CTRL+S\"  \n"
                      "# shortcut \"CTRL+SHIFT+S\"  \n"
                      "# pick \"demo\" \"File\" \n"
                      "# pick \"demofile\" \"View\" \n"
                      "# focus \"view\" \"view\" \n"
                      "# pick \"demo\" \"File\" \n"
                      "# focus \"view\" \"view\" \n"
                      "# pick \"demofile\" \"Exit\" \n");
    test_screen display;
    // The trail is named without its ending. The replay records itself as well, into
    // demo_trl.txt.2, and that record has to equal the first one.
    program &demo = display.start_built("demo", {"-uiftrail", "demo_trl"});
    EXPECT_EQ(demo.wait_for_end(), 0);
    // Only the beginning is compared, since a replay may print more after what the first run
    // printed.
    EXPECT_THAT(demo.output(), testing::StartsWith(output));
    EXPECT_EQ(events_of("demo_trl.txt.2"), events);
}

// The gallery has a window for each class; its menus open the window that has the name of the entry.
TEST(TrailsOnAScreen, DriveEveryComponentClass) {
    // The events are written just as the program records them. Indented lines belong to the event
    // above them, and quotes and backslashes in texts are escaped: the word typed in "panels" is
    // é, a space, a quote and a backslash.
    const struct {
        const char *menu, *window, *events;
    } windows[] = {
        {"galbuttn", "pushes", "# pick \"pushes\" \"plain\" \n"},
        {"galbuttn", "checks", "# on \"checks\" \"off\" \n# off \"checks\" \"on\" \n"},
        {"galbuttn", "radios", "# pick \"radios\" \"large\" \n"},
        {"galbuttn", "toggles", "# pick \"toggles\" \"toggle\" \n"},
        {"galbuttn", "options", "# option \"options\" \"size\" \n  \"l\" \"Large\" \n"},
        {"galbuttn", "popups",
         "# pick \"popups\" \"open\" \n# modify \"inner\" \"name\" \n  \"Ann\" \n# pick \"inner\" \"ok\" \n"},
        {"galinput", "panels",
         "# modify \"panels\" \"word\" \n  \"\u00e9 \\\"\\\\\" \n# CR \"panels\" \"word\" \n"
         "# modify \"panels\" \"count\" \n  \"7\" \n# CR \"panels\" \"count\" \n"},
        {"galinput", "prompts", "# modify \"prompts\" \"prompt\" \n  \"yes\" \n# CR \"prompts\" \"prompt\" \n"},
        {"galinput", "texts", "# modify \"texts\" \"area\" \n  \"one\" \n  \"\" \n  \"three\" \n"},
        {"galinput", "lists",
         "# select \"lists\" \"fruit\" \n  \"cherry\" \"cherry\" \n  \"fig\" \"fig\" \n"
         "# select \"lists\" \"tree\" \n  \"o\" \"Oak\" \n"},
        {"galinput", "scrolls", "# scroll \"scrolls\" \"flat\" \n  30  \"drag-end\" \n"},
        {"galinput", "tables",
         "# navigate \"tables\" \"table\" \n  1 0  \"Bolt M10\" \n"
         "# select \"tables\" \"table\" \n  1 0  \"Bolt M10\" \n"
         "# modify \"tables\" \"table\" \n  1 0 \n  \"Rivet\" \n"
         "# edit \"tables\" \"table\" \n  1 0 \n"
         "# pick \"tables\" \"table\" \n  1 0  \"Rivet\" \n"},
        {"galshow", "areas",
         "# input \"areas\" \"area\" \n  LeftButton Press +Shift 0.000000 0.000000 \n"
         "# input \"areas\" \"area\" \n  Key Press  0.000000 0.000000 97 (a) \n"},
        {"galshow", "graphs", "# select \"graphs\" \"graph\" \n  \"node 7\" \n"},
        {"galshow", "trees", "# select \"trees\" \"tree\" \n  \"Attic\" \n"},
    };
    std::string events;
    // Before the events of each window come the two picks that open it: the menu in the gallery,
    // then the entry with the name of the window.
    for (const auto &[menu, window, actions] : windows)
        for (const std::string &text :
             {"# pick \"gallery\" \"" + std::string(menu) + "\" \n# pick \"" + menu + "\" \"" + window + "\" \n",
              std::string(actions)})
            events += text;
    // Ends the gallery, without which wait_for_end would have nothing to wait for.
    events += "# pick \"gallery\" \"galfile\" \n# pick \"galfile\" \"exit\" \n";

    const temporary_directory directory;
    // The two lines with '!' form the head of the trail; events_of drops them from the recorded
    // one, so events is compared without them.
    write_file("given.txt", "! Trail file version No. 3 1 gallery\n! Gallery\n" + events);
    test_screen display;
    program &gallery = display.start_built("gallery", {"-uiftrail", "given"}, {{"UIF_DEBUG_LEVEL", "1"}});
    EXPECT_EQ(gallery.wait_for_end(), 0);
    // An event that is read but not carried out, or carried out but recorded differently, shows up
    // as a difference here.
    EXPECT_EQ(events_of("gallery_trl.txt.1"), events);
}

// Runs in the started program and replays given.txt. The file "hides" in the current directory
// decides whether the callback for an edit also hides the table.
static int replay_table() {
    Initialize_Toolkit_File_Man("demo", "/tmp");
    int argc = 3;
    char name[] = "demo", option[] = "-uiftrail", trail[] = "given", *argv[] = {name, option, trail, nullptr};
    if (uif_initialize(&argc, argv, "demo", "Demo", 1)) return 2;
    uif_application_window("parts", "parts");
    const wchar_t *cells[] = {L"bolt", L"nut"};
    uif_table_set_rows("parts", "table", 2, cells);
    // Limits the callback below to finished edits, so moves and typing don't print "edited".
    const uif_attr edits = attr(attribute::callback_reason, reason::edit);
    const auto tell = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        print("edited");
        return 0;
    };
    const auto tell_and_hide = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        print("edited");
        return uif_set_visible("parts", "table", 0);
    };
    const auto lock = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_set_active("parts", "table", 0);
    };
    // The two lambdas have different types, but neither captures anything, so both become the same
    // kind of function pointer.
    uif_set_callback("parts", "table", std::filesystem::exists("hides") ? tell_and_hide : tell, 0, 0, &edits, 1);
    uif_set_callback("parts", "lock", lock);
    uif_main_loop();
}

TEST(TrailsOnAScreen, LeaveTheCellsOfTablesThatCallbacksLockOrHide) {
    // Types "screw" into the first cell and leaves the edit open, so that what follows decides how
    // it ends.
    const std::string typed =
        "! Trail file version No. 3 1 demo\n! Demo\n"
        "# navigate \"parts\" \"table\" \n  0 0 \n# modify \"parts\" \"table\" \n  0 0 \n  \"screw\" \n";
    const std::string edit = "# edit \"parts\" \"table\" \n  0 0 \n";
    const temporary_directory directory;
    write_file("demo.res", "Main\n");
    write_file("parts.res", "Client Title \"Parts\"\nlock \"Lock\" PushButton\n"
                            "table \"\" InputTable ActualColumns 1 Editable\n");
    // In the first round the lock ends the edit, and the edit event comes when there is nothing
    // left to finish. In the second the callback of the edit hides the table, and the trail then
    // moves to a cell in it.
    for (const std::string &rest : {"# pick \"parts\" \"lock\" \n" + edit, // which the lock has ended
                                    edit + "# navigate \"parts\" \"table\" \n  1 0 \n"}) {
        write_file("given.txt", typed + rest);
        test_screen display;
        const program &demo = display.start(replay_table);
        // The program stays in its main loop after the replay, so the test waits for the message
        // about the trail instead of the end of the program.
        EXPECT_TRUE(becomes_true([&] { return demo.output().find("uif trail file") != std::string::npos; }));
        // Nothing may be printed between the edit and the end of the trail, such as a complaint
        // about the event that came too late.
        EXPECT_THAT(demo.output(), testing::HasSubstr("edited\nuif trail file : End of file"));
        // From the next round on the callback hides the table.
        write_file("hides", "");
    }
}

// With an argument, replays the trail of this name.
static int show_note(const char *trail) {
    Initialize_Toolkit_File_Man("demo", "/tmp");
    // The arguments need writable characters, so they are strings of this function, which live on
    // while the main loop runs. Without a trail argc is 1 and the other two are not counted.
    std::string name = "demo", option = "-uiftrail", file = trail ? trail : "";
    char *argv[] = {name.data(), option.data(), file.data(), nullptr};
    int argc = trail ? 3 : 1;
    if (uif_initialize(&argc, argv, "demo", "Demo", 1)) return 2;
    uif_popup_window("note", "note");
    // With "cancel" hidden, "ok" is the button left to answer when the frame closes the message.
    uif_set_visible("note", "cancel", 0);
    // Exit code 3 can only come from this callback, while 2 means that the start failed.
    uif_set_callback("note", "ok", [](uif_word, uif_word, uif_callback_info *) -> uif_word { std::exit(3); });
    uif_main_loop();
}

TEST(TrailsOnAScreen, ReplayHowAMessageWasClosedByItsFrame) {
    const temporary_directory directory;
    write_file("demo.res", "Main\n");
    write_file("note.res", "Popup Title \"Note\"\nok \"OK\" PushButton\ncancel \"Cancel\" PushButton\n");
    {
        test_screen display;
        program &demo = display.start([] { return show_note(nullptr); });
        display.wait_for_window("^Note$");
        // Closes the window by its frame instead of a button; the 3 shows that this ran the
        // callback of "ok".
        display.press("alt+F4");
        EXPECT_EQ(demo.wait_for_end(), 3);
    }
    test_screen display;
    // No key is pressed this time: the recorded trail alone must close the message and lead to the
    // same 3.
    EXPECT_EQ(display.start([] { return show_note("demo_trl"); }).wait_for_end(), 3);
}
