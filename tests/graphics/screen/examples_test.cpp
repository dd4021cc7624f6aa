// The two applications to begin with, tests/graphics/drafter and tests/graphics/viewer: a person works with them, and
// their trails show the same picture again, whichever back end draws it.
#include "support/temporary_directory.h"
#include "support/test_screen.h"

#include <optional>
#include <vector>

namespace {

constexpr screen_colour white = {255, 255, 255}, yellow = {255, 255, 0}; // of lines, and of texts
constexpr screen_colour red = {255, 0, 0}, blue = {0, 0, 138};           // the latter of empty windows
constexpr const char *configurations[] = {"graphics XGL\n", "graphics X_WINDOWS\n"};

// Where the lines and texts of a drawing stand on the screen.
class seen_lines {
public:
    // Takes a single picture and keeps one flag for each pixel of the part, row after row, so that
    // the object can be compared after its screen is gone.
    seen_lines(const test_screen &screen, picture_part part) : part(part) {
        const screen_picture picture = screen.picture();
        for (int y = 0; y < part.height; y++)
            for (int x = 0; x < part.width; x++) {
                const screen_colour colour = picture.at(part.x + x, part.y + y);
                pixels.push_back(colour == white || colour == yellow);
            }
    }

    // Both directions are needed: a picture that has lost all its lines still stands on any other,
    // and only the way back finds what is missing.
    bool look_like(const seen_lines &others) const { return stand_on(others) && others.stand_on(*this); }

private:
    // Or near them, for back ends round in their own ways.
    bool stand_on(const seen_lines &others) const {
        // Each line pixel may be off by two pixels either way, so the 5 by 5 places around it are
        // tried. For i = 7 that is x - 2 + 2 and y - 2 + 1, the pixel just above. The outer two
        // rows and columns aren't looked at from this side, which keeps every place tried within
        // the part.
        constexpr int reach = 2, width = 2 * reach + 1;
        for (int y = reach; y < part.height - reach; y++)
            for (int x = reach; x < part.width - reach; x++) {
                // Where this picture has no line, nothing is asked of the other.
                bool found = !has(x, y);
                for (int i = 0; i < width * width && !found; i++)
                    found = others.has(x - reach + i % width, y - reach + i / width);
                if (!found) return false;
            }
        return true;
    }
    // Checks no bounds; the flags are found by the width of the part, so two pictures can be
    // compared only if their parts have the same size.
    bool has(int x, int y) const { return pixels[y * part.width + x]; }

    picture_part part;
    std::vector<bool> pixels;
};

// Replays a trail with each back end.
void expect_again(const seen_lines &drawn, picture_part part, const char *program,
                  const std::vector<std::string> &arguments) {
    for (const char *configuration : configurations) {
        // The configuration chooses the back end, so it has to be in place before the program
        // starts.
        write_file("config.kov", configuration);
        test_screen screen;
        screen.start_built(program, arguments);
        // The replay may still be drawing, so a new picture is taken at each try until one fits.
        EXPECT_TRUE(becomes_true([&] { return seen_lines(screen, part).look_like(drawn); })) << configuration;
    }
}

// All but its last command, which ends the program.
std::string without_end(const std::string &trail) {
    // Cuts from the last '#' on. A trail without one comes back whole, because substr takes npos
    // as the end.
    return trail.substr(0, trail.rfind('#'));
}

// Works with the windows by clicks and keys alone. It holds the screen by reference, so the copy
// that draft takes goes on in the same windows, and the screen must outlive both.
struct drafter_user {
    explicit drafter_user(test_screen &screen)
        : screen(screen), drawing(screen.wait_for_window("DRAFTER DRAWING")),
          menu(screen.wait_for_window("^DRAFTER$")) {}
    // Rows are 18 pixels high and counted from 0, so row 8 is clicked at y = 10 + 144 = 154.
    void choose(int row) { screen.click(menu, 50, 10 + 18 * row); }
    void choose_red() {
        // This row opens a menu of its own, whose third row is red.
        choose(8);
        screen.click(screen.wait_for_window("^COLOURS$"), 50, 10 + 18 * 2);
    }
    void pick(int x, int y) { screen.click(drawing, x, y); }
    // Lines and splines take points until this click; arcs and texts end by themselves with their
    // last pick.
    void end_command() { screen.click(drawing, 300, 300, 2); }
    void answer(const std::string &text) {
        screen.type(text);
        screen.press("Return");
    }
    bool shows(int x, int y, screen_colour colour) {
        // Places are given as for pick, within the drawing, so that a test can use the same
        // numbers for both: 300, 200 is looked for at 307, 267 on the screen.
        constexpr int left = 7, top = 67; // the corner of the drawing on the screen
        return becomes_true([&] { return screen.picture().at(left + x, top + y) == colour; });
    }

    test_screen &screen;
    const window_id drawing, menu;
};

// The values are rows of the menu, as choose takes them; those between zoom_in and quit_window
// have no name here, and leave is 12.
enum drafter_command { line, arc, spline, text, remove_one, crossings, zoom_in, quit_window = 11, leave };

// Uses the commands one after the other, so that the trail holds points, a double click, typed
// answers and a changed view.
void draft(drafter_user user) {
    user.choose(line);
    user.pick(100, 200);
    user.pick(400, 600);
    user.pick(100, 600);
    user.end_command();
    user.choose(arc);
    user.pick(250, 400);
    user.pick(350, 400);
    user.pick(250, 200);
    user.choose(spline);
    user.pick(50, 500);
    user.pick(200, 300);
    user.pick(200, 300); // a double click
    user.pick(300, 550);
    user.pick(450, 350);
    user.end_command();
    user.choose(text);
    // The text and the number are asked for before the place is picked.
    user.answer("Plan");
    user.answer("40");
    user.pick(150, 150);
    user.choose(crossings);
    // The middle of the first line, halfway between 100, 200 and 400, 600.
    user.pick(250, 400);
    user.choose(remove_one);
    // On the second line, which runs along y = 600.
    user.pick(250, 600);
    user.choose(zoom_in);
    // Two opposite corners of what is to be enlarged.
    user.pick(50, 100);
    user.pick(850, 700);
}

} // namespace

TEST(TheDrafter, DrawsAndReplaysItsTrail) {
    // Ends at x = 520, left of the detail window, whose drawing begins at 542.
    constexpr picture_part beside_detail_window = {20, 80, 500, 700};
    const temporary_directory directory;
    // Outlives the screen it is taken from, and can't be made before there is a picture, hence the
    // optional.
    std::optional<seen_lines> drawn;
    {
        test_screen screen;
        program &drafter = screen.start_built("drafter");
        drafter_user user(screen);
        // The drawing covers the title of the message window.
        EXPECT_TRUE(becomes_true([&] { return screen.picture().at(300, 812) == blue; }));
        draft(user);
        // The mark where the line and the spline cross for the second time.
        EXPECT_TRUE(becomes_true([&] { return screen.picture().at(255, 493) == white; }));
        // Taken only after the mark has been seen, since a picture from before that would lack
        // what the replays draw.
        drawn.emplace(screen, beside_detail_window);
        user.choose(leave);
        EXPECT_EQ(drafter.wait_for_end(), 0) << drafter.output();
    }
    // With its last command the replay would close the drawing before it could be compared. The
    // copy gets a name without a version, as the examples demand.
    write_file("session.txt", without_end(read_file("trail.txt.1")));
    expect_again(*drawn, beside_detail_window, "drafter", {"session.txt"});
}

TEST(TheDrafter, FindsCirclesAndTexts) {
    const temporary_directory directory;
    test_screen screen;
    screen.start_built("drafter");
    drafter_user user(screen);
    user.choose(line);
    user.pick(50, 400);
    user.pick(800, 400);
    user.end_command();
    user.choose(arc);
    user.pick(300, 400);
    user.pick(500, 400);
    user.pick(502, 402); // its start, as well as a hand finds it
    // The centre is 300, 400 and the radius 200, so these are the top and the bottom of a full
    // circle. A short arc from 500, 400 to 502, 402 would show neither.
    EXPECT_TRUE(user.shows(300, 200, white));
    EXPECT_TRUE(user.shows(300, 600, white));
    user.choose(crossings);
    user.pick(200, 400);
    // The line along y = 400 meets the circle at x = 300 - 200 and 300 + 200. Six pixels to the
    // right and above there is neither line nor circle, so white there comes from the mark.
    for (const int crossing : {100, 500})
        EXPECT_TRUE(user.shows(crossing + 6, 400 - 6, white)) << crossing;

    user.choose_red();
    user.choose(text);
    user.answer("HIH");
    user.answer("100");
    user.pick(600, 440);
    EXPECT_TRUE(user.shows(607, 380, red));
    EXPECT_TRUE(user.shows(640, 400, white)); // the line behind it
    user.choose(remove_one);
    // This is 90 pixels to the right of where the text was placed, so the text has to be found by
    // more than its starting point.
    user.pick(690, 370);
    EXPECT_TRUE(user.shows(607, 380, blue));
    EXPECT_TRUE(user.shows(640, 400, white));
    user.choose(remove_one);
    // Three pixels below the lowest point of the circle, to be found though the pick isn't exactly
    // on it.
    user.pick(300, 603);
    EXPECT_TRUE(user.shows(300, 200, blue));
}

TEST(TheDrafter, TakesPicksInBothWindows) {
    const temporary_directory directory;
    test_screen screen;
    screen.start_built("drafter");
    drafter_user user(screen);
    const window_id detail = screen.wait_for_window("DETAIL DRAWING");
    user.choose(quit_window); // the user works in the main one, which stays, as does the other
    user.choose(line);
    screen.click(detail, 100, 100);
    screen.click(detail, 300, 100);
    // The drawing of the detail window begins at 542, 24 on the screen, and 200, 100 is the middle
    // of the line just drawn in it.
    EXPECT_TRUE(becomes_true([&] { return screen.picture().at(542 + 200, 24 + 100) == white; }));
}

TEST(TheDrafter, AsksNothingWhenACommandHasEnded) {
    constexpr picture_part questions = {10, 980, 700, 34};
    const temporary_directory directory;
    test_screen screen;
    program &drafter = screen.start_built("drafter");
    drafter_user user(screen);
    // Taken before the first command, as the measure for what the part looks like without a
    // question.
    const seen_lines nothing(screen, questions);
    const auto asks = [&] { return !seen_lines(screen, questions).look_like(nothing); };
    user.choose(line);
    EXPECT_TRUE(becomes_true(asks));
    // Ends the line before it has any point, and its question has to go with it.
    user.end_command();
    EXPECT_TRUE(becomes_true([&] { return !asks(); }));
    user.choose(text);
    // Without Return the answer stays half typed, so Escape has to drop the text as well as the
    // command.
    screen.type("HIH");
    screen.press("Escape");
    user.choose(leave); // a question would come before it
    EXPECT_EQ(drafter.wait_for_end(), 0);
}

TEST(TheDrafter, ShowsItsDrawingWhileItAsks) {
    const temporary_directory directory;
    test_screen screen;
    screen.start_built("drafter");
    drafter_user user(screen);
    user.choose(line);
    user.pick(100, 400);
    user.pick(800, 400);
    user.end_command();
    user.choose(text);
    screen.xdotool({"windowminimize", std::to_string(user.drawing)});
    // Black is the screen behind the window; seeing it first makes sure that the window was really
    // gone.
    EXPECT_TRUE(user.shows(200, 400, {0, 0, 0}));
    screen.xdotool({"windowmap", std::to_string(user.drawing)});
    // The question for the text is still open, so the line comes back only if the drawing is
    // renewed while the program waits for an answer.
    EXPECT_TRUE(user.shows(200, 400, white));
}

TEST(TheExamples, SayWhyATrailCantBeReplayed) {
    const temporary_directory directory;
    write_file("session.txt.1", "!trail file version No. 873\n");
    for (const char *const name : {"drafter", "viewer"}) {
        test_screen screen;
        program &example = screen.start_built(name, {"session.txt.1"});
        // The refusal is an exit code of its own, so that it can't be taken for a normal end.
        EXPECT_EQ(example.wait_for_end(), 2);
        EXPECT_EQ(example.output(), std::string(name) + ": Give the name of the trail without a version.\n");
    }
}

// Its dialog, as soon as it shows a view: clicks that come before may be lost.
static window_id wait_for_view(test_screen &screen) {
    const window_id dialog = screen.wait_for_window("^View$");
    EXPECT_TRUE(becomes_true([&] { return screen.picture().at(75, 350) == white; })); // the one from the front
    return dialog;
}

TEST(TheViewer, WorksInSeveralViewsAndReplaysItsTrail) {
    // Leaves out the row of buttons, which stands further down.
    constexpr picture_part views = {10, 30, 740, 430};
    const temporary_directory directory;
    std::optional<seen_lines> seen;
    {
        test_screen screen;
        program &viewer = screen.start_built("viewer");
        const window_id dialog = wait_for_view(screen);
        const auto press_button = [&](int x) { screen.click(dialog, x, 653); };
        const auto shows = [&](int x, int y) {
            return becomes_true([&] { return screen.picture().at(x, y) == white; });
        };
        constexpr int add = 40, zoom = 120, close = 290;
        press_button(add);
        screen.type("150");
        screen.press("Return");
        screen.click(dialog, 200, 150); // in the view from the top
        EXPECT_TRUE(shows(187, 350));   // the new block from the front
        screen.click(dialog, 200, 350);
        press_button(zoom);
        screen.click(dialog, 500, 350);
        press_button(close);
        press_button(zoom);           // the front view again
        EXPECT_TRUE(shows(246, 380)); // the new block there
        seen.emplace(screen, views);
        press_button(add);              // asks at the end of the replay, too
        screen.click(dialog, 380, 691); // Ok
        EXPECT_EQ(viewer.wait_for_end(), 0) << viewer.output();
    }
    // Nothing is cut here: the trail stops at a question, which keeps the viewer open for the
    // comparison.
    write_file("session.txt", read_file("trail.txt.1"));
    expect_again(*seen, views, "viewer", {"session.txt"});
}

TEST(TheViewer, EndsWithItsDialogEvenWhileItAsks) {
    const temporary_directory directory;
    for (const bool by_frame : {true, false}) {
        test_screen screen;
        program &viewer = screen.start_built("viewer");
        const window_id dialog = wait_for_view(screen);
        screen.click(dialog, 40, 653); // Add
        // Both runs share the directory, so the second one writes the next version of the trail.
        const std::string trail = by_frame ? "trail.txt.1" : "trail.txt.2";
        // The command in the trail shows that the button has been taken, so that the dialog is
        // closed during the question and not before it.
        EXPECT_TRUE(becomes_true([&] { return read_file(trail.c_str()).ends_with("~add\n"); }));
        if (by_frame)
            screen.press("alt+F4");
        else
            screen.click(dialog, 380, 691); // Ok
        EXPECT_EQ(viewer.wait_for_end(), 0) << by_frame;
    }
}

TEST(TheViewer, EndsWithItsMainWindow) {
    const temporary_directory directory;
    test_screen screen;
    program &viewer = screen.start_built("viewer", {}, {{"UIF_DEBUG_LEVEL", "1"}});
    const window_id dialog = screen.wait_for_window("^View$"), main_window = screen.wait_for_window("^Viewer$");
    screen.xdotool({"windowmove", std::to_string(dialog), "500", "0"}); // it stands before the main window
    // The keys that follow go to the window with the focus, which this click gives to the main
    // window.
    screen.click(main_window, 20, 200);
    screen.press("alt+F4");
    EXPECT_EQ(viewer.wait_for_end(), 0);
    // An exit code of 0 isn't enough: the framework may report an error and still end normally.
    EXPECT_EQ(viewer.output().find("*ERROR*"), std::string::npos) << viewer.output();
}

TEST(TheViewer, LeavesAQuestionByEscape) {
    const temporary_directory directory;
    test_screen screen;
    screen.start_built("viewer");
    const window_id dialog = wait_for_view(screen);
    screen.click(dialog, 40, 653); // Add
    EXPECT_TRUE(becomes_true([] { return read_file("trail.txt.1").ends_with("~add\n"); }));
    screen.type("15");
    screen.press("Escape");
    screen.click(dialog, 120, 653); // Zoom
    // The next command gets into the trail only if Escape has ended the question before it.
    EXPECT_TRUE(becomes_true([] { return read_file("trail.txt.1").ends_with("~zoom\n"); }));
}

TEST(TheViewer, FillsItsDialogWhateverItsSize) {
    const temporary_directory directory;
    test_screen screen({800, 600, 24});
    screen.start_built("viewer");
    const window_id dialog = screen.wait_for_window("^View$");
    const auto expect_window_at = [&](int x, int y) {
        EXPECT_TRUE(becomes_true([&] { return screen.picture().at(x, y) == blue; })) << x << ' ' << y;
    };
    expect_window_at(460, 290);
    screen.xdotool({"windowsize", std::to_string(dialog), "700", "560"});
    // Near the right edge of the new width of 700, where only views that grow with the dialog can
    // show their blue.
    expect_window_at(690, 290);
}
