// The small application of tests/uif/demo, used as a person would use it.
#include "support/temporary_directory.h"
#include "support/test_screen.h"

static void choose(screen *display, const std::string &entry) {
    display->press("alt+f");
    display->press(entry);
}

// The program answers in its own time, so this waits instead of comparing at once. The output is
// compared from its very beginning, which is why each expected text repeats all that came before.
static void expect_output(const program &shown, const std::string &text) {
    EXPECT_TRUE(becomes_true([&] { return shown.output() == text; }, std::chrono::seconds(10)))
        << "expected " << text << " got " << shown.output();
}

TEST(Demo, DialogsCommandsAndMacrosWork) {
    const temporary_directory directory; // for the trail
    test_screen display;
    program &demo = display.start_built("demo");
    const window_id main_window = display.wait_for_window("^Demo");
    display.click(main_window, 300, 200);
    choose(&display, "o");
    const window_id who = display.wait_for_window("^Who$");
    display.press("Return"); // presses Ok
    expect_output(demo, "nobody\n");
    // The clicks use places inside the dialog, so they depend on its layout.
    display.click(who, 60, 60); // "Two words"
    display.click(who, 100, 15);
    display.type("Ann");
    display.press("Return");
    expect_output(demo, "nobody\nAnn, Two words, on\n");

    // Two short-cuts give three new lines, since one of them runs more than one command.
    display.press("ctrl+s");
    display.press("ctrl+shift+s");
    expect_output(demo, "nobody\nAnn, Two words, on\nSave\nSave\nClose\n");
    choose(&display, "v");
    choose(&display, "x");
    // The exit code is read last, after x has ended the program by its menu.
    EXPECT_EQ(demo.wait_for_end(), 0);
}
