// What a person does in the small application of tests/uif/demo is recorded, and replayed to the same result.
#include "support/temporary_directory.h"
#include "support/test_screen.h"

static std::string events_of(const char *trail) {
    std::ifstream file(trail);
    std::string events;
    for (std::string line; std::getline(file, line);)
        if (!line.starts_with('!')) events += line + '\n';
    return events;
}

static void use(screen *display) {
    const window_id main_window = display->wait_for_window("^Demo");
    display->click(main_window, 300, 200);
    display->press("alt+f");
    display->press("o"); // "Open..."
    const window_id who = display->wait_for_window("^Who$");
    display->click(who, 60, 60);  // "Two words"
    display->click(who, 100, 15); // the name
    display->type("Ann \"A\"");
    display->press("Return");
    display->press("ctrl+s");
    display->press("ctrl+shift+s");
    display->press("alt+f");
    display->press("v"); // "View"
    display->press("alt+f");
    display->press("x"); // "Exit"
}

TEST(TrailsOnAScreen, ReplayWhatAPersonDid) {
    const temporary_directory directory;
    std::string output;
    {
        test_screen display;
        program &demo = display.start_built("demo", {"-uiflog"});
        use(&display);
        EXPECT_EQ(demo.wait_for_end(), 0);
        output = demo.output();
    }
    const std::string events = events_of("demo_trl.txt.1");
    EXPECT_EQ(events, "");
    test_screen display;
    program &demo = display.start_built("demo", {"-uiflog", "-uiftrail", "demo_trl"}, {{"UIF_DEBUG_LEVEL", "1"}});
    EXPECT_EQ(demo.wait_for_end(), 0);
    EXPECT_EQ(demo.output(), output);
    EXPECT_EQ(events_of("demo_trl.txt.2"), events);
}
