/*
 * Runs the application "demo" as a program of its own and plays its user from the test. The two
 * sides meet only in the printed output: the application prints places, and a timer prints how its
 * windows stand whenever that changes. The test's side sends mouse and keys to the display and
 * reads the last line that begins with a given word. As the output lags behind the input, each
 * expectation asks again until it holds or its time is up.
 */
#include "uif/screen/windows/used_application.h"

#include "files/search/installation.h"
#include "uif/components.h"
#include "uif/uif.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_app.h"

#include <X11/IntrinsicP.h>

#include <span>
#include <sstream>

using namespace std::chrono_literals;

// --- the application ---

static std::string describe(const xp_client *client) {
    // A client that is an icon is measured by the parent of its icon, since its frame is not what
    // the user sees then.
    Widget frame = xp_client_is_iconified(client) ? XtParent(client->icon) : client->frame;
    Position x, y, shell_x, shell_y;
    XtTranslateCoords(frame, 0, 0, &x, &y);
    XtTranslateCoords(XpGetShellId(), 0, 0, &shell_x, &shell_y);
    std::ostringstream text;
    // used_application::window reads the numbers in this order, so both must change together.
    text << client->name << ' ' << x - shell_x << ' ' << y - shell_y << ' ' << xp_get<Dimension>(frame, XmNwidth) << ' '
         << xp_get<Dimension>(frame, XmNheight) << ' ' << client->state;
    return text.str();
}

void print_place(const char *window, const char *component) {
    Widget widget = widget_of(uif_get_component_of_entity(window, component, component_db::instances));
    Widget shell = widget;
    while (!XtIsShell(shell))
        shell = XtParent(shell);
    Position x, y, shell_x, shell_y;
    XtTranslateCoords(widget, 0, 0, &x, &y);
    XtTranslateCoords(shell, 0, 0, &shell_x, &shell_y);
    // The middle is relative to the shell, as a click in that window needs it: a component 100
    // from the left edge and 60 wide gives 130.
    print("place-of-" + std::string(component) + ' ' +
          std::to_string(x - shell_x + xp_get<Dimension>(widget, XmNwidth) / 2) + ' ' +
          std::to_string(y - shell_y + xp_get<Dimension>(widget, XmNheight) / 2));
}

// Prints how the windows stand whenever that has changed.
static void watch_windows(void *, unsigned long *) {
    // Keeps the last report between calls, so an unchanged state adds nothing to the output
    // although the timer runs on.
    static std::string before;
    std::string now = "menus";
    const CompositePart &menus = reinterpret_cast<CompositeWidget>(XpMainGetMenuBar())->composite;
    for (Widget cascade : std::span(menus.children, menus.num_children)) {
        // A menu counts only if it is both managed and mapped.
        if (XtIsManaged(cascade) && xp_get<Boolean>(cascade, XmNmappedWhenManaged))
            now += ' ' + std::string(XtName(cascade));
    }
    // "menus" and "order" begin lines of their own because last_line searches by the first word.
    // The clients follow, one line each under its name.
    now += "\norder";
    for (const xp_client *client : xp_main_client_area()->stack)
        now += ' ' + client->name;
    for (const xp_client *client : xp_main_client_area()->stack)
        now += '\n' + describe(client);
    if (now != before) print(now);
    before = now;
    XpAddTimeout(watch_windows, nullptr, 30);
}

static int run(void (*begin)()) {
    setenv("UIF_DEBUG_LEVEL", "1", 1);
    Initialize_Toolkit_File_Man("demo", "/tmp");
    int argc = 1;
    char name[] = "demo", *argv[] = {name, nullptr};
    const uif_attr quiet = attr(attribute::no_trail, 1);
    // Without a toolkit there is nothing to show, so the program ends with 2.
    if (uif_initialize(&argc, argv, "demo", "Demo", 1, &quiet, 1)) return 2;
    // The windows are opened before the first report, so that report already includes them.
    begin();
    watch_windows(nullptr, nullptr);
    uif_main_loop();
}

// --- its user ---

used_application::used_application(std::initializer_list<file> files, void (*begin)(), screen_size size)
    : display(size) {
    std::ofstream("demo.def") << "DefaultFont \"fixed\"\n";
    // The files must be complete before the application starts, because it opens its windows from
    // them.
    for (const auto &[name, text] : files)
        std::ofstream(name) << text;
    shown = &display.start([=] { return run(begin); });
    application = display.wait_for_window("^Demo$");
}

// The last line that begins with the word, without it.
std::string used_application::last_line(const std::string &word) const {
    // The newline put in front lets the first line match as well. The space after the word keeps
    // "one" from matching "one2", but it also means that a line with the word alone is not found.
    const std::string output = '\n' + shown->output(), begin = '\n' + word + ' ';
    const std::size_t found = output.rfind(begin);
    if (found == std::string::npos) return "";
    const std::size_t text = found + begin.size();
    // If no newline follows, find gives npos and substr simply stops at the end of the output.
    return output.substr(text, output.find('\n', text) - text);
}

shown_window used_application::window(const std::string &name) const {
    // If no report comes in time, the numbers cannot be read and the window keeps its defaults,
    // with the state -1.
    becomes_true([&] { return !last_line(name).empty(); });
    std::istringstream numbers(last_line(name));
    shown_window window;
    numbers >> window.x >> window.y >> window.width >> window.height >> window.state;
    return window;
}

place used_application::place_of(const std::string &component) const {
    becomes_true([&] { return !last_line("place-of-" + component).empty(); });
    std::istringstream numbers(last_line("place-of-" + component));
    // Zeros remain if the component's place was never printed.
    place place{};
    numbers >> place.x >> place.y;
    return place;
}

void used_application::drag(place from, place to) {
    const auto move_to = [&](int x, int y) {
        display.xdotool({"mousemove", "--window", std::to_string(application), std::to_string(x), std::to_string(y)});
    };
    move_to(from.x, from.y);
    display.xdotool({"mousedown", "1"});
    // A stop halfway gives the application a movement with the button held before the pointer
    // reaches its goal.
    move_to((from.x + to.x) / 2, (from.y + to.y) / 2);
    move_to(to.x, to.y);
    display.xdotool({"mouseup", "1"});
}

void used_application::expect_state(const std::string &name, int state) const {
    EXPECT_TRUE(becomes_true([&] { return window(name).state == state; }, 5s))
        << name << " has the state " << window(name).state;
}

void used_application::expect_geometry(const std::string &name, const shown_window &expected) const {
    EXPECT_TRUE(becomes_true([&] { return window(name) == expected; }, 5s)) << name << ": " << last_line(name);
}

void used_application::expect_order(const std::string &names) const {
    // The whole rest of the line is compared, so the names must be complete and in order.
    EXPECT_TRUE(becomes_true([&] { return last_line("order") == names; }, 5s)) << "got " << last_line("order");
}

void used_application::expect_menus(const std::string &names) const {
    EXPECT_TRUE(becomes_true([&] { return last_line("menus") == names; }, 5s)) << "got " << last_line("menus");
}

// Searches the whole output since the start, so text that was printed earlier matches too. Tests
// that need an order have to put neighbouring lines into one text.
void used_application::expect_output(const std::string &printed) const {
    EXPECT_TRUE(becomes_true([&] { return shown->output().find(printed) != std::string::npos; }, 5s))
        << printed << " is missing";
}
