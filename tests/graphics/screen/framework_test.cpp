// An application of the user-interface framework with windows of the toolkit: both on one connection, whose events the
// toolkit's reader takes through the framework.
#include "graphics/screen/x11/started_toolkit.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/draw_primitives.h"
#include "graphics/input.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/tools.h"
#include "support/temporary_directory.h"
#include "uif/component_life.h"
#include "uif/screen/print.h"
#include "uif/uif.h"
#include "uif/xp_app.h"

#include <Xm/Xm.h>

#include <fstream>

namespace {

// --- the application ---

// Keys in the framework's windows are for the widget that has the focus, wherever the pointer is.
int next_event(XEvent *event, int (*)(int), int, void *) {
    XtAppNextEvent(XpgetAppContext(), event);
    const bool is_key = event->type == KeyPress || event->type == KeyRelease;
    // The focus is looked up before the event is dispatched, because its handlers may move the
    // focus. A window that belongs to no widget, such as one of the toolkit's, gives null and
    // leaves the event as it is.
    const Widget focus = is_key && XtWindowToWidget(event->xkey.display, event->xkey.window)
                             ? XmGetFocusWidget(XpGetShellId())
                             : nullptr;
    XtDispatchEvent(event);
    // Changed only after the dispatch, so that Xt handles the event as it came, while the caller
    // sees the window of the widget that has the focus.
    if (focus) event->xkey.window = XtWindowOfObject(focus);
    return 1;
}

void start_framework() {
    int argc = 1;
    char name[] = "demo", *argv[] = {name, nullptr};
    const uif_attr quiet = attr(attribute::no_trail, 1);
    // ASSERT_EQ needs a function that returns nothing; if it fails, the function ends here and the
    // reader isn't bound.
    ASSERT_EQ(uif_initialize(&argc, argv, "demo", "Demo", 1, &quiet, 1), 0);
    bound::toolkit_get_event_func.bind(next_event);
}

// The names "panel", "name" and "say" must agree with the panel.res that application_user writes.
void open_panel() {
    uif_application_window("panel", "panel");
    uif_process_create_list();
    const auto say_name = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        wchar_t *name = nullptr;
        uif_query_value("panel", "name", &name);
        print("the panel: " + to_narrow(name));
        return 1;
    };
    uif_set_callback("panel", "say", say_name);
}

// The places in_box and beside_box rest on the size of this box: the second lies outside it until
// the base window is maximised.
int draw_box(const refresh_target &target) {
    const vector lower = {0, 0, 0}, upper = {900, 800, 0};
    draw_filled_box(target.window, lower, upper, 4);
    return 1;
}

// Each pick asks a question, until the answer is "end".
void ask_at_picks() {
    // Empty at first, so that the loop is entered and at least one question asked.
    wchar_t text[100] = L"";
    while (std::wcscmp(text, L"end") != 0) {
        vector point;
        int button;
        // A pick that yields nothing is taken again without a question.
        if (!kov_get_pick(point, &button, pick_code::buttons, 0)) continue;
        msg_get(msg_line, text, 100, "Enter Search String:");
        print("the message window: " + to_narrow(text));
        if (std::wcscmp(text, L"lines.txt") == 0) typefile(text);
    }
}

int run_application(int graphics_type) {
    started_toolkit toolkit(graphics_type, start_framework);
    // Set before the window is refreshed, so that the first refresh already draws the box.
    set_refresh_func(refresh_other, draw_box);
    refresh_window(toolkit.base, 2);
    open_panel();
    ask_at_picks();
    return 0;
}

// --- its user ---

struct place {
    int x, y;
};
// All places are counted from the corner of the application's window, even those in other windows,
// since clicks and drags go by that window.
constexpr place panel_title = {106, 53}, panel_name = {139, 77}, panel_button = {49, 111};
constexpr place maximise_button = {539, 71}; // of the toolkit's base window
constexpr place in_box = {200, 200}, beside_box = {520, 200};

struct application_user {
    application_user(int graphics_type, int planes) : screen({1280, 1024, planes}) {
        // The framework's files have to exist before the application starts.
        std::ofstream("demo.def") << "DefaultFont \"fixed\"\n";
        std::ofstream("demo.res") << "Main\n";
        std::ofstream("panel.res") << "Layout Title \"Panel\"\nname \"Name:\" InputPanel Columns 20\n"
                                      "say \"Say\" PushButton\n";
        shown = &screen.start([=] { return run_application(graphics_type); });
        application = screen.wait_for_window("^Demo$");
        // Puts the pointer on the corner of the window and asks where on the screen it is. If the
        // answer is X=5 Y=25, expect_color looks for in_box at 205, 225.
        move_pointer({0, 0});
        const std::string found = screen.xdotool({"getmouselocation", "--shell"});
        EXPECT_EQ(std::sscanf(found.c_str(), "X=%d Y=%d", &corner.x, &corner.y), 2) << found;
        // The box shows that the application has started and drawn, so the tests can begin to
        // click.
        expect_color(in_box, box_color);
    }

    void move_pointer(place to) {
        screen.xdotool(
            {"mousemove", "--window", std::to_string(application), std::to_string(to.x), std::to_string(to.y)});
    }
    void click(place at) { screen.click(application, at.x, at.y); }
    void drag(place from, place to) {
        move_pointer(from);
        screen.xdotool({"mousedown", "1"});
        // A stop halfway makes the pointer move in steps while the button is down, as a hand
        // would.
        move_pointer({(from.x + to.x) / 2, (from.y + to.y) / 2});
        move_pointer(to);
        screen.xdotool({"mouseup", "1"});
    }

    void expect_output(const std::string &line) const {
        // The end of the line counts, too: "lines" isn't found in "lines.txt".
        EXPECT_TRUE(becomes_true([&] { return shown->output().find(line + '\n') != std::string::npos; })) << line;
    }
    void expect_color(place at, screen_colour color) const {
        const auto has_color = [&] { return screen.picture().at(corner.x + at.x, corner.y + at.y) == color; };
        EXPECT_TRUE(becomes_true(has_color)) << at.x << ' ' << at.y;
    }

    static constexpr screen_colour box_color = {102, 102, 102}, window_color = {0, 0, 138};

    // Declared before the screen, so that it is there when the programs start and goes only after
    // the screen has gone.
    temporary_directory directory;
    test_screen screen;
    program *shown;
    window_id application;
    place corner{};
};

} // namespace

TEST(AFrameworksApplication, GivesTheToolkitItsShareOfClicksAndKeys) {
    application_user user(graphics_types::xgl, 24);
    user.click(in_box);
    user.screen.type("lines");
    user.screen.press("Return");
    user.expect_output("the message window: lines");

    // The application waits for its next pick meanwhile, so the toolkit's wait has to serve the
    // panel's widgets as well.
    user.click(panel_name);
    user.screen.type("Smith");
    user.click(panel_button);
    user.expect_output("the panel: Smith");

    user.click(in_box);
    // This answer ends the loop of questions, and with it the application.
    user.screen.type("end");
    user.screen.press("Return");
    EXPECT_EQ(user.shown->wait_for_end(), 0);
}

TEST(AFrameworksApplication, ShowsTextsWithTheirTitles) {
    constexpr place text_title = {300, 32}, beside_pointer = {in_box.x + 100, in_box.y};
    for (const int graphics_type : {graphics_types::xgl, graphics_types::x_windows}) {
        application_user user(graphics_type, 24);
        std::ofstream("lines.txt") << "a line\n";
        user.click(in_box);
        user.screen.type("lines.txt");
        user.screen.press("Return");
        user.expect_color(beside_pointer, user.window_color);
        // The title goes from y = 32 to 282, which takes the window off 300, 200, and the box has
        // to show there again.
        user.drag(text_title, {text_title.x, text_title.y + 250});
        user.expect_color(beside_pointer, user.box_color);
    }
}

TEST(AFrameworksApplication, ShowsWindowsOfTheToolkitInItsFrames) {
    constexpr int servers[] = {8, 24}; // without and with memory for what is covered
    for (const int graphics_type : {graphics_types::x_windows, graphics_types::xgl})
        for (const int planes : servers) {
            application_user user(graphics_type, planes);
            user.drag(panel_title, {panel_title.x + 100, panel_title.y + 100});
            // The panel stood here, at 139, 107, before it was moved. Without memory for covered
            // parts, the box comes back only if it is drawn again.
            user.expect_color({panel_name.x, panel_name.y + 30}, user.box_color);
            // Seen before the click, so that the box found here afterwards must have grown with
            // its window.
            user.expect_color(beside_box, user.window_color);
            user.click(maximise_button);
            user.expect_color(beside_box, user.box_color);
        }
}
