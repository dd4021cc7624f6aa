// Popups above the main window, used with the mouse and with the keyboard.
#include "uif/screen/windows/used_application.h"

#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/uif.h"
#include "uif/xp/app/motif.h"
#include "uif/xp/app/strings.h"
#include "uif/xp_app.h"

#include <X11/Xutil.h>

#include <sstream>

namespace {

// The menu bar with its Save item stands in the main window, so "demofile save" in the output
// shows that the main window took input. "lower" has a More button, from which open_lower lets
// "upper" open.
constexpr std::initializer_list<used_application::file> two_popups = {
    {"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
    {"demobar.res", "MenuBar NoHelp\nFile \"&File\" CascadeButton demofile\n"},
    {"demofile.res", "Menu\nsave \"&Save\" PushButton\n"},
    {"lower.res", "Popup OkButton CancelButton Title \"Lower\"\nname \"Name:\" InputPanel Columns 70\n"
                  "more \"More\" PushButton\n"},
    {"upper.res", "Popup OkButton CancelButton Title \"Upper\"\nname \"Name:\" InputPanel Columns 10\n"},
};

// Prints the window and the component that called, such as "upper cancel". The tests search the
// output for these lines, so the text and the single space matter.
uif_word tell(uif_word, uif_word, uif_callback_info *info) {
    print(std::string(info->component->top_window->name) + ' ' + info->component->name);
    return 0;
}

// Serves as callback of More and is also called directly with a null info, which it therefore must
// not read. The create list has to run before print_place, which looks for the widget. The line it
// prints for "cancel" comes after the one of the lower popup, and place_of takes the last such
// line, so from then on "cancel" means the button of "upper".
uif_word open_upper(uif_word, uif_word, uif_callback_info *) {
    print("more");
    uif_popup_window("upper", "upper");
    uif_set_callback("upper", "cancel", tell);
    uif_process_create_list();
    print_place("upper", "cancel");
    return 0;
}

// Puts callbacks on both layers, the popup and the menu of the main window, so that the output
// tells which of them an input reached.
void open_lower() {
    uif_popup_window("lower", "lower");
    uif_set_callback("lower", "more", open_upper);
    uif_set_callback("lower", "cancel", tell);
    uif_set_callback("demofile", "save", tell);
    uif_process_create_list();
    print_place("lower", "more");
    print_place("lower", "cancel");
}

// The lower one goes while the upper one is open.
void close_lower(void *, unsigned long *) {
    // The destroy list is run at once, so the message is printed only after the removal has been
    // worked off.
    uif_remove_popup("lower");
    uif_process_destroy_list();
    print("lower is gone");
}

// The removal waits for a timer, so it comes from the main loop, when "upper" has already been
// created.
void open_upper_and_close_lower(void *, unsigned long *) {
    open_upper(0, 0, nullptr);
    XpAddTimeout(close_lower, nullptr, 500);
}

// Runs as the begin function, so both popups are created before the main loop starts. In
// ask_above_it_and_close_it the upper one is opened from within the loop instead.
void open_both_and_close_lower() {
    open_lower();
    open_upper_and_close_lower(nullptr, nullptr);
}

// Reads call_data as wide text, so it suits only callbacks that pass such text, as the input
// fields here do.
uif_word tell_name(uif_word, uif_word, uif_callback_info *info) {
    print("entered " + xp_narrow(static_cast<const wchar_t *>(info->call_data)));
    return 0;
}

// A window that blocks nothing.
void open_beside() {
    uif_secondary_window("lower", "lower");
    uif_set_callback("lower", "name", tell_name);
    uif_set_callback("demofile", "save", tell);
    uif_process_create_list();
}

// "lower" is a secondary window here, not a popup that blocks, and "upper" opens over it by a
// timer.
void ask_above_it_and_close_it() {
    open_beside();
    XpAddTimeout(open_upper_and_close_lower, nullptr, 500);
}

// Unlike ask_above_it_and_close_it, this leaves "lower" open and lets the name field of "upper"
// report what is entered.
void ask_above_it() {
    open_beside();
    const auto ask = [](void *, unsigned long *) {
        open_upper(0, 0, nullptr);
        uif_set_callback("upper", "name", tell_name);
    };
    // The lambda captures nothing, so it converts to the plain function pointer that a timer
    // takes.
    XpAddTimeout(ask, nullptr, 500);
}

// Replaces the callback that open_beside gave to Save: the item now raises "lower" instead of
// printing.
void open_beside_and_raise_on_demand() {
    open_beside();
    uif_set_callback("demofile", "save", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return modify_attribute(uif_get_component_of_entity("lower", "lower", component_db::instances),
                                attribute::raise, 1);
    });
}

// From a menu, in a window to which the window manager gives no focus.
void ask_on_demand() {
    XrmDatabase resources = XtScreenDatabase(XtScreen(XpGetShellId()));
    // Xt reads resources when a widget is created, so the entry must be in the database before the
    // popup opens. With input set to False the shell tells the window manager not to give it the
    // focus, and the popup has to get it in another way.
    XrmPutStringResource(&resources, "*upper.input", "False");
    uif_set_callback("demofile", "save", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        uif_popup_window("upper", "upper");
        return uif_set_callback("upper", "name", tell_name);
    });
}

void lock_and_unlock_layout() {
    uif_popup_window("form", "form");
    uif_process_create_list();
    // The button is never locked itself. XtIsSensitive is also false when a parent is insensitive,
    // so the button shows whether locking "address" reaches what stands in it.
    Widget button = widget_of(uif_get_component_of_entity("form", "go", component_db::instances));
    for (const int active : {0, 1}) {
        uif_set_active("form", "address", active);
        print(XtIsSensitive(button) ? "usable" : "locked");
    }
}

// The middles of the buttons that show, in percent of the popup's width.
void hide_a_button() {
    uif_popup_window("lower", "lower");
    // Hidden before the create list runs, so the row is laid out without Cancel from the start.
    uif_set_visible("lower", "cancel", 0);
    uif_process_create_list();
    Widget ok = widget_of(uif_get_component_of_entity("lower", "ok", component_db::instances)), row = XtParent(ok);
    // XmNx counts from the parent, so the middle is measured in the row. In a row 400 wide, a
    // button at 160 with a width of 80 has its middle at 200, which prints as 50.
    const int middle = xp_get<Position>(ok, XmNx) + xp_get<Dimension>(ok, XmNwidth) / 2;
    print("ok at " + std::to_string(100 * middle / xp_get<Dimension>(row, XmNwidth)));
}

// The answers that show beside OK.
template <bool apply, bool cancel> void ask() {
    // The two choices are template arguments because used_application takes a plain function
    // pointer, which cannot carry values. Each combination is a function of its own.
    uif_popup_window("asked", "asked");
    for (const char *const answer : {"ok", "apply", "cancel"})
        uif_set_callback("asked", answer, tell);
    uif_set_visible("asked", "apply", apply);
    uif_set_visible("asked", "cancel", cancel);
    uif_process_create_list();
    // The place of "apply" is printed even when it is hidden. Only the test that shows it uses the
    // place.
    print_place("asked", "apply");
}

// The title as window managers and task bars of today read it.
std::string published_title(Widget shell) {
    XTextProperty text{};
    const Atom name = XInternAtom(XtDisplay(shell), "_NET_WM_NAME", False);
    // An unrealized shell has no window to ask, so that is checked first. A missing property gives
    // an empty text too, which callers can take as "not yet there".
    if (!XtIsRealized(shell) || !XGetTextProperty(XtDisplay(shell), XtWindow(shell), &text, name)) return "";
    // The text is copied by its length before Xlib's memory is freed.
    const std::string title(reinterpret_cast<char *>(text.value), text.nitems);
    XFree(text.value);
    return title;
}

// Calls itself by a timer until the shell has a published title, then prints the titles before and
// after a change. Waiting in a loop here would keep the main loop from showing the popup.
void rename_when_it_shows(void *, unsigned long *) {
    uif_component *const popup = uif_get_component_of_entity("king", "king", component_db::instances);
    Widget shell = widget_of(popup);
    // The component's widget need not be the shell, and the title is a property of the shell's
    // window, so the search goes upwards.
    while (!XtIsShell(shell))
        shell = XtParent(shell);
    if (published_title(shell).empty()) return static_cast<void>(XpAddTimeout(rename_when_it_shows, nullptr, 20));
    print(published_title(XpGetShellId()) + ' ' + published_title(shell));
    modify_attribute(popup, attribute::title, L"T\u00FCr");
    // Read back without going through the main loop, so the new title must be published by the
    // time modify_attribute returns.
    print(published_title(shell));
}

void open_and_rename() {
    uif_popup_window("king", "king");
    uif_process_create_list();
    // The first try is made directly; if the title is not there yet, the function sets its own
    // timer.
    rename_when_it_shows(nullptr, nullptr);
}

void open_frame() {
    uif_component *frame;
    // The frame counts as a popup by this attribute alone; no resource file describes it.
    const uif_attr as_popup = attr(attribute::popup_frame, 1);
    uif_gframe_create(500, 300, 200, 100, &frame, &as_popup, 1);
    uif_gframe_title(frame, L"Picture");
}

} // namespace

TEST(Popups, TheUppermostTakesAllInput) {
    used_application demo(two_popups, open_lower);
    const window_id lower = demo.display.wait_for_window("^Lower$");
    // Both places are noted before "upper" opens, because it prints a place for its own "cancel",
    // and place_of would then return that one.
    const place more = demo.place_of("more"), lower_cancel = demo.place_of("cancel");
    demo.display.click(lower, more.x, more.y);
    const window_id upper = demo.display.wait_for_window("^Upper$");
    // While "upper" is open, a click on the popup below, a click in the main window and the keys
    // of the File menu are tried in turn.
    demo.display.click(lower, more.x, more.y);
    demo.click({500, 100});
    demo.display.press("alt+f");
    demo.display.press("s");

    const place cancel = demo.place_of("cancel");
    demo.display.click(upper, cancel.x, cancel.y);
    // The place and the answer must follow each other directly, so a "demofile save" between them
    // would make the search fail.
    demo.expect_output("more\nplace-of-cancel " + std::to_string(cancel.x) + ' ' + std::to_string(cancel.y) +
                       "\nupper cancel\n");
    // Now the input passes down one layer at a time. Each expected text begins with the last line
    // of the one before, so nothing else may be printed between the answers: first "upper cancel",
    // then "lower cancel", then "demofile save".
    demo.display.click(lower, lower_cancel.x, lower_cancel.y);
    demo.expect_output("upper cancel\nlower cancel\n");
    demo.click({500, 100});
    demo.display.press("alt+f");
    demo.display.press("s");
    demo.expect_output("lower cancel\ndemofile save\n");
}

TEST(Popups, KeepTheInputWhenTheOneBelowGoes) {
    // The lower window is once a blocking popup, opened before the main loop, and once a secondary
    // window with "upper" opened from the loop. Its removal must not free the main window in
    // either case.
    for (void (*begin)() : {open_both_and_close_lower, ask_above_it_and_close_it}) {
        used_application demo(two_popups, begin);
        // Waits for the removal, as input sent earlier would only test two open windows.
        demo.expect_output("lower is gone\n");
        const window_id upper = demo.display.wait_for_window("^Upper$");
        demo.click({500, 100});
        demo.display.press("alt+f");
        demo.display.press("s");
        const place cancel = demo.place_of("cancel");
        demo.display.click(upper, cancel.x, cancel.y);
        // The menu keys sent just before must have had no effect, or "demofile save" would stand
        // between these lines. After the cancel the same keys must work.
        demo.expect_output("lower is gone\nupper cancel\n");
        demo.click({500, 100});
        demo.display.press("alt+f");
        demo.display.press("s");
        demo.expect_output("upper cancel\ndemofile save\n");
    }
}

// wait_for_window reports a missing window by a runtime_error, which becomes false here. Other
// exceptions pass through.
static bool is_visible(screen *display, const std::string &title) {
    try {
        display->wait_for_window(title, {});
        return true;
    } catch (const std::runtime_error &) {
        return false;
    }
}

TEST(Popups, KeepTheirFocusWhileTheApplicationIsMinimised) {
    // The focus is tested in a window that blocks nothing and in a popup that stands above such a
    // window.
    const struct {
        void (*begin)();
        const char *title;
    } cases[] = {{open_beside, "^Lower$"}, {ask_above_it, "^Upper$"}};
    for (const auto &[begin, title] : cases) {
        used_application demo(two_popups, begin);
        demo.display.wait_for_window(title);
        // The name is typed in two halves, "An" before and "na" after the application was away.
        // "entered Anna" comes out only if the second half reaches the same field and the first is
        // still in it.
        demo.display.type("An");
        demo.display.xdotool({"windowminimize", std::to_string(demo.application)});
        // The window must be seen to go first, or the wait after mapping could be met by the
        // window that has not yet vanished.
        EXPECT_TRUE(becomes_true([&] { return !is_visible(&demo.display, title); }));
        demo.display.xdotool({"windowmap", std::to_string(demo.application)});
        demo.display.wait_for_window(title);
        demo.display.type("na");
        demo.display.press("Return");
        demo.expect_output("entered Anna\n");
    }
}

// What a window manager does that closes a popup by a key, and gives the focus to the next window.
static int move_focus_with_keyboard_held(window_id window) {
    // Uses a connection of its own, as a window manager would, and runs as a program apart from
    // the application. The result is that of the grab, which becomes the program's end value.
    Display *const display = XOpenDisplay(nullptr);
    const int grabbed =
        XGrabKeyboard(display, DefaultRootWindow(display), False, GrabModeAsync, GrabModeAsync, CurrentTime);
    // The focus moves while the grab holds, so the application gets focus events marked as sent
    // during a grab, and not the ordinary ones.
    XSetInputFocus(display, window, RevertToPointerRoot, CurrentTime);
    // Closing sends what Xlib still holds back, and the server then ends the grab.
    XCloseDisplay(display);
    return grabbed;
}

TEST(Popups, TakeTheFocusOfWindowsBelowThemWhileTheKeyboardIsHeld) {
    used_application demo(two_popups, ask_above_it);
    demo.display.wait_for_window("^Upper$");
    const window_id lower = demo.display.wait_for_window("^Lower$");
    program &manager = demo.display.start([=] { return move_focus_with_keyboard_held(lower); });
    // Waiting for the end does two things: it shows that the grab was really held, and it ensures
    // that the keys typed next no longer go to the grabbing program.
    EXPECT_EQ(manager.wait_for_end(), GrabSuccess);
    demo.display.type("Anna");
    demo.display.press("Return");
    demo.expect_output("entered Anna\n");
}

TEST(Popups, TakeTheFocusOfWindowsBelowThemWhenTheyOpen) {
    used_application demo(two_popups, ask_on_demand);
    demo.click({500, 100});
    demo.display.press("alt+f");
    demo.display.press("s");
    // xdotool ends its answer with a newline, so one is added here for the comparison.
    const std::string upper = std::to_string(demo.display.wait_for_window("^Upper$")) + '\n';
    // The focus may arrive some time after the window shows, so it is asked for repeatedly before
    // anything is typed.
    EXPECT_TRUE(becomes_true([&] { return demo.display.xdotool({"getwindowfocus", "-f"}) == upper; }));
    demo.display.type("Anna");
    demo.display.press("Return");
    demo.expect_output("entered Anna\n");
}

// Where a window manager takes them away alone, or with the window that they stand on.
TEST(Popups, ThatBlockComeBackFromTheirIconAtAClick) {
    // In the first case the popup itself is unmapped. In the second the window below it is
    // minimised, and "upper" has to vanish along with it.
    const struct {
        void (*begin)();
        const char *shown, *command, *hidden; // what the command takes away
    } cases[] = {{open_lower, "^Lower$", "windowunmap", "^Lower$"},
                 {ask_above_it, "^Upper$", "windowminimize", "^Lower$"}};
    for (const auto &[begin, shown, command, hidden] : cases) {
        used_application demo(two_popups, begin);
        demo.display.wait_for_window(shown);
        demo.display.xdotool({command, std::to_string(demo.display.wait_for_window(hidden))});
        EXPECT_TRUE(becomes_true([&] { return !is_visible(&demo.display, shown); }));
        // The click goes to the main window, which is blocked. It has to bring the popup back
        // instead.
        demo.click({500, 100});
        demo.display.wait_for_window(shown);
        demo.display.press("Escape");
        // The space in front lets the same text match "lower cancel" and "upper cancel", whichever
        // popup the case opened.
        demo.expect_output(" cancel\n");
    }
}

TEST(Popups, TakeTheirFramesButtonForTheWayOut) {
    const std::initializer_list<used_application::file> files = {
        {"demo.res", "Main\n"},
        {"asked.res", "Popup Title \"Asked\"\n"
                      "ok \"Yes\" PushButton\napply \"No\" PushButton\ncancel \"Cancel\" PushButton\n"}};
    // The frame's button counts as Cancel when that shows, even without Apply, and as OK when OK
    // is the only answer.
    const struct {
        void (*begin)();
        const char *printed;
    } cases[] = {
        {ask<true, true>, "asked cancel\n"}, {ask<false, true>, "asked cancel\n"}, {ask<false, false>, "asked ok\n"}};
    for (const auto &[begin, printed] : cases) {
        used_application demo(files, begin);
        demo.display.wait_for_window("^Asked$");
        demo.display.press("alt+F4");
        demo.expect_output(printed);
    }
    used_application demo(files, ask<true, false>); // neither answer is the way out
    const window_id window = demo.display.wait_for_window("^Asked$");
    const place apply = demo.place_of("apply");
    demo.display.press("alt+F4");
    // The popup must still be open after Alt+F4, and this click proves it by getting an answer.
    demo.display.click(window, apply.x, apply.y);
    demo.expect_output("asked apply\n");
    // Checked only after "asked apply" has arrived: by then an "asked ok" caused by the earlier
    // key would already be in the output.
    EXPECT_EQ(demo.display.programs().back().output().find("asked ok"), std::string::npos);
}

TEST(Popups, LeaveTheirIconWhenTheyAreRaised) {
    used_application demo(two_popups, open_beside_and_raise_on_demand);
    const window_id lower = demo.display.wait_for_window("^Lower$");
    demo.display.xdotool({"windowminimize", std::to_string(lower)});
    // Without this wait the last line of the test could find the window before it became an icon,
    // and would prove nothing.
    EXPECT_TRUE(becomes_true([&] { return !is_visible(&demo.display, "^Lower$"); }));
    demo.click({500, 100});
    demo.display.press("alt+f");
    demo.display.press("s");
    demo.display.wait_for_window("^Lower$");
}

TEST(Popups, TellTheirTitlesInUtf8) {
    // The file holds the o-umlaut as the single byte F6, while the published title must have the
    // two bytes C3 B6. The second title starts as wide text, where U+00FC becomes C3 BC.
    used_application demo({{"demo.res", "Main"}, {"king.res", "Popup OkButton Title \"K\xF6nig\"\n"}}, open_and_rename);
    demo.expect_output("Demo K\xC3\xB6nig\nT\xC3\xBCr\n");
}

TEST(Popups, LockWhatStandsInALockedLayout) {
    used_application demo({{"demo.res", "Main\n"},
                           {"form.res", "Popup Title \"Form\"\naddress \"\" LayoutBegin\ngo \"Go\" PushButton\n"
                                        "EndDefinition\n"}},
                          lock_and_unlock_layout);
    // The order follows the loop in lock_and_unlock_layout, which locks first and then unlocks.
    demo.expect_output("locked\nusable\n");
}

// Opens "fields" first and "laid" after it. Only "laid" needs places, since it is answered with
// the mouse and "fields" with a key.
static void open_mistaken_fields() {
    for (const char *const popup : {"fields", "laid"}) {
        uif_popup_window(popup, popup);
        uif_set_callback(popup, "ok", tell);
        uif_set_callback(popup, "apply", tell);
        uif_set_callback(popup, "help", tell_name);
        uif_process_create_list();
    }
    print_place("laid", "apply");
    print_place("laid", "ok");
}

// The names of the standard buttons mean these, whatever class the line in the file says.
TEST(Popups, TakeFieldsNamedLikeTheirButtonsForThese) {
    // The files call "ok" a CheckButton or a List and "apply" an InputPanel, yet both must answer
    // as buttons. "help" stands in the inner layout and must stay a field, although "laid" has a
    // HelpButton too.
    used_application demo({{"demo.res", "Main\n"},
                           {"fields.res", "Popup Title \"Fields\"\nok \"Ok\" CheckButton\napply \"To:\" InputPanel\n"},
                           {"laid.res", "Layout HelpButton Title \"Laid\"\nok \"Ok\" List\napply \"To:\" InputPanel\n"
                                        "form \"\" Layout inner\n"},
                           {"inner.res", "Layout\nhelp \"Help:\" InputPanel\n"}},
                          open_mistaken_fields);
    const window_id laid = demo.display.wait_for_window("^Laid$");
    demo.display.type("x"); // below a layout it is a field
    demo.display.press("Return");
    demo.expect_output("entered x");
    // "apply" comes first because "ok" ends the popup, and nothing could be clicked in it
    // afterwards.
    for (const char *const button : {"apply", "ok"}) {
        const place at = demo.place_of(button);
        demo.display.click(laid, at.x, at.y);
        demo.expect_output("laid " + std::string(button));
    }
    demo.display.press("Return"); // the other one is left
    demo.expect_output("fields ok");
}

TEST(Popups, SpreadTheButtonsThatShow) {
    used_application demo(two_popups, hide_a_button);
    // With Cancel hidden, OK is the only button that shows and must stand in the middle.
    demo.expect_output("ok at 50\n");
}

TEST(Popups, StandWhereTheApplicationPutsAFrame) {
    used_application demo({{"demo.res", "Main"}}, open_frame);
    const window_id window = demo.display.wait_for_window("^Picture$");
    // With --shell xdotool prints one assignment to a line, such as X=500, from which the two
    // coordinates are picked.
    std::istringstream place(demo.display.xdotool({"getwindowgeometry", "--shell", std::to_string(window)}));
    std::string line;
    int x = 0, y = 0;
    while (std::getline(place, line)) {
        if (line.starts_with("X=")) x = std::stoi(line.substr(2));
        if (line.starts_with("Y=")) y = std::stoi(line.substr(2));
    }
    constexpr int widest_border = 40; // of the window manager
    // Integer division rounds towards zero, so any distance from -39 to 39 passes: 520 gives 20 /
    // 40 = 0, but 541 gives 1.
    EXPECT_EQ((x - 500) / widest_border, 0) << x;
    EXPECT_EQ((y - 300) / widest_border, 0) << y;
}
