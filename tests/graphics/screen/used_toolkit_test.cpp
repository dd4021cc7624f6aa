// The toolkit as its users have it: menus, questions, tools and drawings of the host program, worked with by mouse and
// keyboard.
#include "support/temporary_directory.h"
#include "support/test_screen.h"

#include <cstring>
#include <functional>

namespace {

constexpr screen_colour background = {0, 0, 138}, gray = {102, 102, 102}, blue = {0, 0, 255}, yellow = {255, 255, 0};
constexpr int lowest_message = 180; // the drawing covers the others

// Runs toolkit_host with a script on a screen of its own and plays the user. Input goes to windows
// found by their titles, with places counted from the window's corner, while colours are checked
// at places on the whole screen.
class used_toolkit {
public:
    explicit used_toolkit(const std::string &script, screen_size size = {1280, 1024, 24},
                          const std::string &configuration = "")
        : screen(size) {
        // Both files have to exist before the host starts, as it is given the script by name.
        write_file("script", script);
        write_file("config.kov", configuration);
        host = &screen.start_built("toolkit_host", {"script"});
    }

    void click(const std::string &title, int x, int y, int button = 1) {
        screen.click(screen.wait_for_window(title), x, y, button);
    }
    // The pointer may be at the start already: xdotool would wait long for it to move there.
    void drag(const std::string &title, int y, int from, int to) {
        const std::string window = find(title), row = std::to_string(y);
        run({"mousemove", "--window", window, std::to_string(from), row, "mousedown", "1"});
        // The button may be released only once the pointer has arrived, which --sync waits for.
        // The two ends must therefore differ.
        run({"mousemove", "--sync", "--window", window, std::to_string(to), row, "mouseup", "1"});
    }
    void press(const std::string &keys) { screen.press(keys); }
    // Rows are 18 pixels high and the first is hit at 10, so row 3 is clicked at y = 64.
    void click_item(const std::string &menu, int row, int button = 1) { click(menu, 50, 10 + 18 * row, button); }
    void answer(const std::string &text) {
        screen.type(text);
        screen.press("Return");
    }

    std::string find(const std::string &title) { return std::to_string(screen.wait_for_window(title)); }
    // Lines such as "WIDTH=200".
    std::string place_of(const std::string &title) { return run({"getwindowgeometry", "--shell", find(title)}); }
    std::string run(const std::vector<std::string> &xdotool_command) { return screen.xdotool(xdotool_command); }

    void expect_color(int x, int y, screen_colour color) const {
        // Each try takes a new picture, since the host may still be drawing when the check begins.
        EXPECT_TRUE(becomes_true([&] { return screen.picture().at(x, y) == color; })) << x << ' ' << y;
    }

    void expect_column(int x, int top, int height, screen_colour color) const {
        const auto is_there = [&] {
            const screen_picture shown = screen.picture();
            // Stops at the first pixel of another colour. With top 100 and height 40 it must get
            // to 140, having seen 100 to 139.
            int y = top;
            while (y < top + height && shown.at(x, y) == color)
                ++y;
            return y == top + height;
        };
        EXPECT_TRUE(becomes_true(is_there)) << x << ' ' << top;
    }

    int count_pixels(screen_colour color) const {
        const screen_picture shown = screen.picture();
        int count = 0;
        for (int y = 0; y < shown.height(); ++y)
            for (int x = 0; x < shown.width(); ++x)
                count += shown.at(x, y) == color;
        return count;
    }
    // Both limits count as allowed, so 0 and 0 demand that the colour is gone. On failure the
    // pixels are counted once more for the message.
    void expect_pixels(screen_colour color, int least, int most) const {
        const auto are_there = [&] {
            const int count = count_pixels(color);
            return count >= least && count <= most;
        };
        EXPECT_TRUE(becomes_true(are_there)) << count_pixels(color);
    }

    // Once the script has ended.
    void expect_printed(const std::string &end) {
        EXPECT_EQ(host->wait_for_end(), 0);
        // Only the end is compared, so whatever the host printed earlier doesn't matter.
        EXPECT_TRUE(host->output().ends_with(end)) << host->output();
    }

private:
    // Members are built in this order and destroyed in reverse: the directory is there before the
    // host starts and outlives the screen.
    temporary_directory directory;
    test_screen screen;
    // Points to what start_built returned by reference; it isn't deleted here.
    program *host;
};

} // namespace

TEST(AUserOfTheToolkit, OpensMenusFromMenusAndTypesCommands) {
    used_toolkit toolkit("menu_items FILES Open Save Print Quit\n"
                         "menu_items PRINT Now Done\n"
                         "say_item FILES Open 1\n"
                         "say_item FILES Save 2\n"
                         "opening_item FILES Print PRINT\n"
                         "say_item PRINT Now 3\n"
                         "leaving_item PRINT Done 4\n"
                         "leaving_item FILES Quit 5\n"
                         "run_menu FILES\n");
    constexpr int right_button = 3; // asks for help
    // Row 3 is Quit, yet the expected output has no line for this click: asking for help must not
    // choose the item.
    toolkit.click_item("FILES", 3, right_button);
    toolkit.click_item("FILES", 0);
    // A typed name chooses an item just as a click does, here the one that prints 2.
    toolkit.answer("Save");
    toolkit.click_item("FILES", 2);
    toolkit.click_item("PRINT", 0);
    // Done leaves PRINT only, so FILES is open again for the last click.
    toolkit.click_item("PRINT", 1);
    toolkit.click_item("FILES", 3);
    toolkit.expect_printed("FILES opened\nitem 1\nitem 2\nPRINT opened\nitem 3\nPRINT left with 4\n"
                           "FILES left with 5\n");
}

TEST(AUserOfTheToolkit, AnswersQuestionsWithKeysAndButtons) {
    used_toolkit toolkit("ask_integer 1 10 Enter Search String:\n"
                         "confirm 0 Delete it?\n"
                         "palette abc\n"
                         "ask_line Enter Search String:\n");
    toolkit.click("MESSAGES", 300, lowest_message);
    // 50 lies outside 1 to 10, so the question stays open and 7 answers it.
    toolkit.answer("50");
    toolkit.answer("7");
    constexpr int second_button = 251, second_symbol = 40;
    toolkit.click("CONFIRMATION", second_button, 67);
    toolkit.click("PALETTE", second_symbol, 20);
    toolkit.answer("x");
    // The chosen symbol b stands between the characters with codes 1 and 2, ahead of the typed x.
    // The octal escapes end before b and x, which are no octal digits.
    toolkit.expect_printed("answer 0, value 7\nanswer 2\nanswer 0, text \"\1b\2x\"\n");
}

TEST(AUserOfTheToolkit, SetsGaugesAndStopsWork) {
    used_toolkit toolkit("line_style 2\n"
                         "gauges\n"
                         "stop_sign\n"
                         "ask_line Enter Search String:\n"
                         "stop_poll 1\n"
                         "stop_poll 1\n");
    constexpr screen_colour white = {255, 255, 255}, red = {255, 0, 0};
    for (int x = 920; x < 940; ++x)
        toolkit.expect_color(x, 123, white); // the scale is solid, unlike lines of the drawing
    toolkit.click("Sizes", 100, 60);
    toolkit.click("Sizes", 100, 10); // the area of the result
    // The sign must be on the screen before it is clicked.
    toolkit.expect_color(1045, 990, red);
    toolkit.click("MESSAGES", 1047, 177);
    // The script waits at this question until the click on the sign has been made. The first poll
    // then reports it and the second finds nothing left.
    toolkit.answer("x");
    toolkit.expect_printed("width 19.7502, turn 0\nstop sign 1\nanswer 0, text \"x\"\nstop 1\nstop 0\n");
}

TEST(AUserOfTheToolkit, PicksInDrawingsOfSeveralWindows) {
    used_toolkit toolkit("filled_box 4 100 500 300 700\n"
                         "text 100 300 100 0 0 I\n"
                         "create 1 SIDE\n"
                         "filled_box 5 0 0 500 400\n"
                         "pick 1\n"
                         "enter 0\n"
                         "zoom 100 500 300 700\n"
                         "filled_box 4 100 500 300 700\n"
                         "pick 1\n"
                         "iconify 0\n"
                         "uniconify 0\n"
                         "pick 1\n");
    // These checks also make sure that both windows are drawn before the first click answers the
    // pick.
    toolkit.expect_color(220, 300, gray);
    toolkit.expect_color(220, 500, background);
    toolkit.expect_color(125, 600, yellow); // the letter
    toolkit.expect_color(600, 400, blue);
    toolkit.expect_color(1000, 400, background);
    toolkit.click("SIDE", 200, 200);
    // The window now shows just the area of the box, so this pixel, empty before, is filled.
    toolkit.expect_color(220, 500, gray);
    toolkit.click("MAIN", 300, 200);
    // Coming back from the icon leaves the box undrawn, but the zoom remains: the same click gives
    // the same coordinates as before.
    toolkit.expect_color(220, 500, background);
    toolkit.click("MAIN", 300, 200);
    toolkit.expect_printed("picked 373.823 469.927 with 1\npicked 147.939 655.695 with 1\n"
                           "picked 147.939 655.695 with 1\n");
}

// Inverted lines follow the pointer. They are whole behind a window that has covered them, and leave nothing.
TEST(AUserOfTheToolkit, SeesABoxUntilItsSecondCornerIsPicked) {
    // White inverted against the background: 255 xor 0 is 255 for red and green, and 255 xor 138
    // is 117 for blue.
    constexpr screen_colour inverted_white = {255, 255, 117};
    for (const char *const configuration : {"", "graphics X_WINDOWS\n"}) {
        used_toolkit toolkit("pick_box\n"
                             "ask_line Enter Search String:\n",
                             {1280, 1024, 24}, configuration);
        const std::string main = toolkit.find("MAIN"), messages = toolkit.find("MESSAGES");
        toolkit.click("MAIN", 100, 100);
        // The box is drawn to this place first, so that a second move has an old outline to
        // remove.
        toolkit.run({"mousemove", "--window", main, "150", "700"});
        toolkit.run({"mousemove", "--window", main, "300", "880"});
        // From the corner at 100, 100 to the pointer at 300, 880 the box is 200 wide and 780 high,
        // which makes 1960 pixels. The margin of 12 is far less than an outline left behind by the
        // first move.
        const int border = 2 * (200 + 780);
        toolkit.expect_pixels(inverted_white, border - 12, border + 12);
        toolkit.run({"windowraise", messages});
        // The messages hide a part of the outline but not all of it, so between 980 and 1860
        // pixels remain.
        toolkit.expect_pixels(inverted_white, border / 2, border - 100);
        toolkit.run({"windowraise", main});
        toolkit.expect_pixels(inverted_white, border - 12, border + 12);
        toolkit.click("MAIN", 200, 200);
        toolkit.expect_pixels(inverted_white, 0, 0);
        toolkit.answer("x");
        toolkit.expect_printed("answer 0, text \"x\"\n");
    }
}

TEST(AUserOfTheToolkit, FindsAllWindowsInTheirPlacesWhenTheyComeBackFromTheirIcon) {
    constexpr screen_colour black = {0, 0, 0};
    used_toolkit toolkit("create 1 SIDE\n"
                         "enter 0\n"
                         "record_list 5\n"
                         "filled_box 4 100 20 900 100\n"
                         "end\n"
                         "play 5\n"
                         "ask_line Enter Search String:\n");
    toolkit.expect_color(500, 920, gray);
    const std::string main = toolkit.find("MAIN"), side = toolkit.find("SIDE");
    // SIDE is moved to a place and size of its own, so that coming back to a default place would
    // be noticed. It then covers 500, 400.
    toolkit.run({"windowmove", "--sync", side, "300", "200", "windowsize", "--sync", side, "650", "300"});
    const std::string place = toolkit.place_of("SIDE");
    toolkit.run({"windowminimize", main});
    toolkit.expect_color(500, 920, black);
    // SIDE goes away together with MAIN, although only MAIN was minimised.
    toolkit.expect_color(500, 400, black);
    toolkit.run({"windowmap", main});
    // The text holds the window's id as well as its place and size, so it must be the same window
    // too.
    EXPECT_EQ(toolkit.place_of("SIDE"), place);
    toolkit.expect_color(500, 920, gray); // in front of the messages
}

TEST(AUserOfTheToolkit, MinimisesOneOfTwoWindowsThatShowTheSame) {
    constexpr screen_colour black = {0, 0, 0};
    used_toolkit toolkit("create 1 SIDE\n"
                         "occupy 0 3 plan\n"
                         "occupy 2 3 plan\n"
                         "merge\n"
                         "enter 0\n"
                         "record_list 5\n"
                         "filled_box 4 100 20 900 100\n"
                         "end\n"
                         "play 5\n"
                         "enter 2\n"
                         "ask_line Enter Search String:\n");
    toolkit.expect_color(500, 920, gray);
    toolkit.expect_color(1000, 400, background);
    const std::string main = toolkit.find("MAIN"), side = toolkit.find("SIDE");
    // SIDE now reaches from x = 300 to 1260. The pixel at 1200 tells whether it is shown, and the
    // one at 500, 400 shows MAIN once SIDE is gone.
    toolkit.run({"windowmove", "--sync", side, "300", "200", "windowsize", "--sync", side, "960", "300"});
    toolkit.expect_color(1200, 400, background);
    toolkit.run({"windowminimize", side});
    toolkit.expect_color(1200, 400, black);
    // Minimising SIDE leaves MAIN in place, whereas minimising MAIN further down takes both away.
    toolkit.expect_color(500, 400, background);
    toolkit.run({"windowmap", side});
    toolkit.expect_color(1200, 400, background);
    toolkit.run({"windowminimize", main});
    toolkit.expect_color(1200, 400, black);
    toolkit.expect_color(500, 920, black);
    toolkit.run({"windowmap", main});
    toolkit.expect_color(1200, 400, background);
    toolkit.expect_color(500, 920, gray); // in front of the messages
}

TEST(AUserOfTheToolkit, SeesWholeLettersInTheLastLineOfATextWindow) {
    used_toolkit toolkit("show_file script\n"
                         "ask_line Enter Search String:\n");
    const std::string place = toolkit.place_of("INFORMATION");
    const int height = std::stoi(place.substr(place.find("HEIGHT=") + std::strlen("HEIGHT=")));
    constexpr int rows = 24 + 2, letter_height = 15, below_lines = 3;
    // 26 rows give 33.65 letter heights, or 504.75 pixels. Cut to 504 and with 3 lines below, the
    // window must be at least 507 high.
    constexpr double last_line = (1.3 * rows - 0.15) * letter_height;
    EXPECT_GE(height, static_cast<int>(last_line) + below_lines);
}

TEST(AUserOfTheToolkit, CutsWhatIsMarkedInATextWindow) {
    used_toolkit toolkit("edit_file script\n");
    // Line numbers take up 8 letters, so the text begins at x = 72.
    constexpr int letter = 9, number = 8 * letter, first_line = 10;
    toolkit.click("INFORMATION", number + 1, first_line);
    // From 73 to 116 the drag covers five letters, "edit_", which is what the file lacks
    // afterwards.
    toolkit.drag("INFORMATION", first_line, number + 1, number + 5 * letter - 1);
    toolkit.press("F7");
    toolkit.press("F1");
    toolkit.expect_printed("1\n");
    EXPECT_EQ(read_file("script"), "file script\n");
}

TEST(AUserOfTheToolkit, SeesMarksInATextWindowUntilTheNextKey) {
    used_toolkit toolkit("edit_file script\n");
    // The tenth letter of "edit_file script" is the blank, whose middle is at x = 157. No stroke
    // of a letter can disturb the colour there, and the text ends after 16 letters.
    constexpr int letter = 9, number = 8 * letter, blank = number + 9 * letter + 4, first_line = 10, two_lines = 40;
    constexpr int end = number + 16 * letter;
    int left = 0, top = 0;
    // Skips the window's id and reads its corner, because the colours are looked up on the whole
    // screen.
    std::sscanf(toolkit.place_of("INFORMATION").c_str(), "WINDOW=%*d X=%d Y=%d", &left, &top);
    for (const char *const key : {"F2", "x"}) { // the second one is typed behind the mark
        toolkit.click("INFORMATION", end + 1, first_line);
        toolkit.drag("INFORMATION", first_line, number + 1, end - 1);
        toolkit.expect_color(left + blank, top + first_line, yellow);
        toolkit.press(key);
        // Looks at 40 rows rather than one pixel, so that no edge of the mark may remain either.
        toolkit.expect_column(left + blank, top, two_lines, background);
    }
}

// Neither while he works, nor in a replay, which has no mouse.
TEST(AUserOfTheToolkit, CutsNoMarkThatHasGone) {
    constexpr int letter = 9, number = 8 * letter, first_line = 10, below_text = 150;
    // Two ways to lose the mark: a click below the text, and a drag that marks something in
    // another window.
    const std::function<void(used_toolkit &)> ways[] = {
        [](used_toolkit &toolkit) { toolkit.click("INFORMATION", 500, below_text); },
        [](used_toolkit &toolkit) { toolkit.drag("MESSAGES", lowest_message - 12, 5, 60); },
    };
    for (const auto &unmark : ways) {
        const std::string script = "message Enter Search String:\n"
                                   "edit_file script\n"
                                   "ask_line Enter Search String:\n"
                                   "edit_file again keys.txt\n";
        used_toolkit toolkit(script);
        toolkit.click("INFORMATION", number + 1, first_line);
        toolkit.drag("INFORMATION", first_line, number + 1, number + 5 * letter - 1);
        unmark(toolkit);
        toolkit.press("F7");
        toolkit.press("F1");
        // The host is still running, held by ask_line, so the trail is copied only once the
        // awaited line has been written to it.
        EXPECT_TRUE(becomes_true([] { return read_file("trail.txt.1").find("281\n") != std::string::npos; }));
        write_file("keys.txt", read_file("trail.txt.1"));
        // The replay edits a file with the same text as the first one. It has to be in place
        // before the answer lets the script go on.
        write_file("again", script);
        toolkit.answer("");
        toolkit.expect_printed("1\n");
        EXPECT_EQ(read_file("script"), script);
        EXPECT_EQ(read_file("again"), script);
    }
}

TEST(AUserOfTheToolkit, CanReadToolsOnSmallScreens) {
    used_toolkit toolkit("rainbow\n"
                         "color_range 0 100 1\n"
                         "gauges\n",
                         {800, 600, 24});
    const auto size_of = [&](const std::string &title, const char *name) {
        const std::string place = toolkit.place_of(title);
        // Reads the number that follows the name; stoi stops at the end of the line.
        return std::stoi(place.substr(place.find(name) + std::strlen(name)));
    };
    constexpr int letter_width = 9, letter_height = 15;
    constexpr double titles_in_sizes = 2.6 * 2.8 / 1.05; // as high as the window
    // The longest label has 13 letters, which need 117 pixels.
    EXPECT_GE(size_of("Color Range", "WIDTH="), static_cast<int>(std::strlen("Max  1.00e+02")) * letter_width);
    // The factor is about 6.93, so at 15 pixels a letter the window must be about 103 high.
    EXPECT_GE(size_of("Sizes", "HEIGHT="), titles_in_sizes * letter_height - 1);
}
