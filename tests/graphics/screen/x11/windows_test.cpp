/*
 * Checks the toolkit's windows and input against a running X server, with window managers and
 * other programs played by the tests. Input is either put straight at the head of the toolkit's
 * event queue, where the last event put is the first one read, or sent through the server, after
 * which the test has to read events until the effect shows. Other programs use display connections
 * of their own, since the toolkit must answer them while it reads its own events. Cases that need
 * a special screen or window manager run the toolkit in a child process, whose exit code carries
 * the failures back.
 */
#include "graphics/screen/x11/started_toolkit.h"

#include "graphics/back_end.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/frames.h"
#include "graphics/backends/x11/notifications.h"
#include "graphics/backends/x11/picks.h"
#include "graphics/backends/x11/pictures.h"
#include "graphics/backends/x11/selection.h"
#include "graphics/backends/x11/server/fonts.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/commands.h"
#include "graphics/menu_creation.h"
#include "graphics/menus.h"
#include "graphics/menus/records.h"
#include "graphics/messages.h"
#include "graphics/text/messages/window.h"

#include <chrono>
#include <cstdio>
#include <cstring>
#include <thread>

#include <X11/Xatom.h>
#include <X11/keysym.h>

namespace {

// The event goes to the head of the local queue and does not pass through the server, so a later
// call is read earlier: to have a press followed by its release, send the release first. The
// server's own idea of the pointer and its buttons stays as it was.
void send_button(const graph_window &window, int type, unsigned button, int x, int y, unsigned state = 0) {
    XEvent event = {};
    event.xbutton.type = type;
    event.xbutton.display = window.device->display;
    event.xbutton.window = window.device->window;
    event.xbutton.button = button;
    event.xbutton.x = x;
    event.xbutton.y = y;
    event.xbutton.state = state;
    XPutBackEvent(event.xbutton.display, &event);
}

// What is there already came with the windows.
void forget_events(const started_toolkit &toolkit) {
    Display *const display = toolkit.base->device->display;
    // XSync first waits until the server has dealt with all requests, so the events these cause
    // are in the queue too when True throws it away.
    XSync(display, True);
}

// Makes one call for input and returns what it gave. A resize or other event reported by the same
// call is dropped, so tests that need those read them in another way.
window_input poll(const started_toolkit &toolkit) {
    window_input input = {};
    resize_record *resize;
    input_event event;
    toolkit.base->functions.get_buttons_pointers(toolkit.base, &input.window, input.point, &input.picked,
                                                 &input.inside_window, &input.button, &input.held, &input.keys,
                                                 &input.menu_item, &resize, &event);
    return input;
}

// Reads all that has come, up to a key that is sent here: without any input, the toolkit would wait for the user.
void read_events(const window_info &info) {
    // The key travels through the server and so lands behind the events that the server had
    // already sent to this connection. Reading up to it therefore takes in those as well.
    XEvent key = {};
    key.xkey.type = KeyPress;
    key.xkey.window = info.window;
    key.xkey.keycode = XKeysymToKeycode(info.display, XK_a);
    XSendEvent(info.display, info.window, False, KeyPressMask, &key);
    x_input input;
    // The first turn does not look at the result, as nothing has been read yet. The limit of 100
    // keeps a lost key from making this loop endless.
    for (int i = 0; i < 100 && (!i || input.result != x_input::typed); ++i)
        xwn_xin(&input);
}

// What another program gets when it asks for the selected text in this form.
std::string pasted_elsewhere(const graph_window &owner, const char *form) {
    // Asks for the selection as a separate client. The toolkit runs in this same thread, so the
    // request is first pushed to the server, then read_events() lets the toolkit answer it, and
    // just then is the answer looked for. The result is empty if no answer comes or the owner
    // refuses the form.
    Display *const other = XOpenDisplay(nullptr);
    const Window asking = XCreateSimpleWindow(other, DefaultRootWindow(other), 0, 0, 9, 9, 0, 0, 0);
    XConvertSelection(other, XA_PRIMARY, XInternAtom(other, form, False), XA_CUT_BUFFER0, asking, CurrentTime);
    XSync(other, False);
    read_events(*owner.device);

    XEvent event;
    std::string text;
    bool is_answered = false;
    for (int i = 0; i < 100 && !is_answered; ++i) {
        // The first look comes at once, later ones 10 milliseconds apart, so the wait ends after
        // about a second.
        std::this_thread::sleep_for(std::chrono::milliseconds(i ? 10 : 0));
        is_answered = XCheckTypedWindowEvent(other, asking, SelectionNotify, &event);
    }
    // An owner that cannot give the form answers as well, but with None as the property.
    if (is_answered && event.xselection.property) {
        Atom type;
        int format;
        unsigned long length, left;
        unsigned char *data = nullptr;
        XGetWindowProperty(other, asking, event.xselection.property, 0, 100, False, AnyPropertyType, &type, &format,
                           &length, &left, &data);
        // A list of forms arrives as atoms and is turned into their names, each with a space
        // behind it. Xlib returns such 32-bit items as an array of long, which is why they can be
        // read as Atom. Everything else is taken as bytes.
        if (type != XA_ATOM) text.assign(reinterpret_cast<char *>(data), length);
        for (unsigned long i = 0; type == XA_ATOM && i < length; ++i)
            text += std::string(XGetAtomName(other, reinterpret_cast<Atom *>(data)[i])) + " ";
        XFree(data);
    }
    XCloseDisplay(other);
    return text;
}

// Another program in which a text is selected. It has only one form of it, which it may give whatever is asked.
class text_owner {
public:
    // Takes the selection and waits for the server before it returns, so that a paste right after
    // it reaches this owner. From then on the connection belongs to the thread until that is
    // joined. The thread keeps its own copy of the text, since the caller's string may be a
    // temporary.
    text_owner(const char *form, const std::string &text, bool gives_always)
        : display(XOpenDisplay(nullptr)), type(XInternAtom(display, form, False)) {
        const Window window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 9, 9, 0, 0, 0);
        XSetSelectionOwner(display, XA_PRIMARY, window, CurrentTime);
        XSync(display, False);
        answers = std::thread([=, this] {
            while (!answer(text, gives_always)) {
            }
        });
    }
    ~text_owner() {
        // The thread ends once it has given the text. A test must therefore have asked for it in a
        // form this owner gives before the object goes out of scope, or the join waits for ever.
        answers.join();
        XCloseDisplay(display);
    }
    text_owner(const text_owner &) = delete;

private:
    // Handles one event and tells whether the text was handed over. Other events and refused
    // requests return false, so the thread goes on to the next one.
    bool answer(const std::string &text, bool gives_always) const {
        XEvent event;
        XNextEvent(display, &event);
        if (event.type != SelectionRequest) return false;
        const XSelectionRequestEvent asked = event.xselectionrequest;
        // With gives_always the reply has this owner's type even if another was asked for, so the
        // asking side has to go by the type of the property and not by its own request.
        const bool gives = gives_always || asked.target == type;
        if (gives)
            XChangeProperty(display, asked.requestor, asked.property, type, 8, PropModeReplace,
                            reinterpret_cast<const unsigned char *>(text.data()), static_cast<int>(text.size()));
        // The property must be written before this notice goes out, as the asking program reads it
        // as soon as it is told. None in its place says that the form is not available.
        event.xselection = {.type = SelectionNotify,
                            .serial = 0,
                            .send_event = True,
                            .display = display,
                            .requestor = asked.requestor,
                            .selection = asked.selection,
                            .target = asked.target,
                            .property = gives ? asked.property : None,
                            .time = asked.time};
        // An event mask of 0 sends the event to the client that created the window, whatever it
        // has selected.
        XSendEvent(display, asked.requestor, False, 0, &event);
        XFlush(display);
        return gives;
    }

    // The order matters: the type is looked up through the display, so the display has to be
    // initialised first.
    Display *const display;
    const Atom type;
    std::thread answers;
};

// A window manager that takes its time, and says nothing when a window stays as it is.
int manage_windows() {
    Display *const display = XOpenDisplay(nullptr);
    const Window root = DefaultRootWindow(display);
    XSetErrorHandler([](Display *, XErrorEvent *) { return 0; }); // for windows that have gone
    XSelectInput(display, root, SubstructureRedirectMask);
    XSync(display, False);
    // Printed after the sync, so whoever reads it knows that new windows will be redirected. The
    // flush is needed because output that goes to no terminal is usually held back in a buffer.
    std::puts("ready");
    std::fflush(stdout);
    for (XEvent event;;) {
        XNextEvent(display, &event);
        if (event.type == ConfigureRequest) {
            const XConfigureRequestEvent &asked = event.xconfigurerequest;
            // Grants exactly what was asked. The value mask tells which of the fields count.
            XWindowChanges changes = {asked.x,     asked.y,     asked.width, asked.height, asked.border_width,
                                      asked.above, asked.detail};
            XConfigureWindow(display, asked.window, static_cast<unsigned>(asked.value_mask), &changes);
        } else if (event.type == MapRequest) {
            // The delay leaves the window unmapped and without a frame for a while, so a toolkit
            // that doesn't wait for the frame would be noticed.
            std::this_thread::sleep_for(std::chrono::milliseconds(30));
            const Window frame = XCreateSimpleWindow(display, root, 50, 50, 200, 200, 1, 0, 0);
            XReparentWindow(display, event.xmaprequest.window, frame, 5, 20);
            XMapWindow(display, event.xmaprequest.window);
            XMapWindow(display, frame);
        }
    }
}

} // namespace

TEST(WindowsOnX, HaveRoomForTheFrameOfTheWindowManager) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        double above, beside;
        toolkit.base->functions.get_win_cons(toolkit.base, &above, &beside);
        EXPECT_EQ(above, 24);
        EXPECT_EQ(beside, 7);
    });
}

TEST(WindowsOnX, StandBesideThePanelsOfTheScreen) {
    // The windows have to stay within 150 to 780 across and 110 to 560 down.
    constexpr int left = 150, top = 110, width = 630, height = 450;
    test_screen screen(true_color_server);
    run_on(screen, [&] {
        // This connection listens before the toolkit starts, so that it also hears of the very
        // first window the toolkit creates. The work area has to be known by then as well.
        Display *const window_manager = XOpenDisplay(nullptr);
        XSelectInput(window_manager, XDefaultRootWindow(window_manager), SubstructureNotifyMask);
        tell_on_screen(window_manager, "_NET_WORKAREA", {left, top, width, height});
        const started_toolkit toolkit;
        const wchar_t *const items[] = {L"Open", L"Save", nullptr};
        kovmenu_create_from_strings("FILES", items, nullptr, nullptr, nullptr);
        EXPECT_EQ(kovmenu_make(0, "FILES"), 0);
        window_info *const messages = drawing_window(get_message_window_ptr())->device;
        for (const window_info *const info : {toolkit.base->device, messages, xwn_get_menu_vd_id(0)}) {
            XWindowAttributes frame;
            // The outer window is measured, since a frame sticks out beyond the window inside it.
            XGetWindowAttributes(info->display, x11_get_outer_window(info->display, info->window), &frame);
            EXPECT_GE(frame.x, left);
            EXPECT_GE(frame.y, top);
            EXPECT_LE(frame.x + frame.width, left + width);
            EXPECT_LE(frame.y + frame.height, top + height);
        }
        const double column = get_menu_position(0, 0), row = get_menu_position(0, 1);
        // Takes the position of the menu anew from its window. If the frame were counted wrongly,
        // the menu would move by its size here.
        x11_update_menu_frame_pos(nullptr, 0);
        EXPECT_NEAR(get_menu_position(0, 0), column, 0.5);
        EXPECT_NEAR(get_menu_position(0, 1), row, 0.5);
        // So does the first one, which only shows what frames are like. Other window managers would have moved it.
        XEvent first;
        // The queue keeps the order of creation, so the first such event belongs to the first
        // window.
        ASSERT_TRUE(XCheckTypedEvent(window_manager, CreateNotify, &first));
        EXPECT_GE(first.xcreatewindow.x, left);
        EXPECT_GE(first.xcreatewindow.y, top);
        XCloseDisplay(window_manager);
    });
}

TEST(WindowsOnX, OfMessagesHaveNoButtonsInTheirFrame) {
    on_toolkit(true_color_server, [](started_toolkit &) {
        // Three bits, 0x10, 0x20 and 0x40, one for each button.
        constexpr long buttons = 0x70;
        const window_info &info = *drawing_window(get_message_window_ptr())->device;
        const Atom hints = XInternAtom(info.display, "_MOTIF_WM_HINTS", False);
        Atom type;
        int format;
        unsigned long length, left;
        unsigned char *data = nullptr;
        XGetWindowProperty(info.display, info.window, hints, 0, 4, False, AnyPropertyType, &type, &format, &length,
                           &left, &data);
        // The third item is read below, so the test has to stop here if the hints are missing.
        ASSERT_EQ(length, 4u);
        // Items of 32 bits come back as long. Index 2 holds the decorations, behind the flags and
        // the functions.
        EXPECT_EQ(reinterpret_cast<const long *>(data)[2] & buttons, 0);
        XFree(data);
    });
}

TEST(WindowsOnX, LetWindowManagersThatStartLaterAskBeforeTheyClose) {
    const temporary_directory directory;
    const virtual_display display;
    program process("toolkit",
                    [] {
                        const started_toolkit toolkit;
                        const window_info &info = *toolkit.base->device;
                        Atom *protocols = nullptr;
                        int count = 0;
                        XGetWMProtocols(info.display, info.window, &protocols, &count);
                        const std::vector<Atom> asked(protocols, protocols + count);
                        // With True the atom is looked up and not created, so it must already be
                        // known to this server.
                        EXPECT_EQ(asked, std::vector{XInternAtom(info.display, "WM_DELETE_WINDOW", True)});
                        XFree(protocols);
                        // Expectations that fail in the child are unknown to the test in the
                        // parent. The exit code tells it, and the output says which they were.
                        return testing::Test::HasFailure() ? 1 : 0;
                    },
                    {.variables = {{"DISPLAY", display.name()}}, .process_group = display.process_group()});
    EXPECT_EQ(process.wait_for_end(), 0) << process.output();
}

// Which takes the windows off the screen for a moment. That was no icon, with which all others would go.
TEST(WindowsOnX, StayWhenTheyGetAnotherFrame) {
    const temporary_directory directory;
    const virtual_display display; // without a window manager
    // The test plays the window manager through a second connection. It puts the base window into
    // a frame, which unmaps and maps it at once, and then hides it for 50 milliseconds. The
    // message window must not be unmapped in either case.
    const auto frame_base_window = [] {
        const started_toolkit toolkit;
        const window_info &base = *toolkit.base->device;
        Display *const manager = XOpenDisplay(nullptr);
        // Has the server tell this connection when the message window is unmapped, which is what
        // is looked for at the end.
        XSelectInput(manager, drawing_window(get_message_window_ptr())->device->window, StructureNotifyMask);
        const Window frame = XCreateSimpleWindow(manager, DefaultRootWindow(manager), 0, 0, 900, 900, 0, 0, 0);
        XMapWindow(manager, frame);
        XReparentWindow(manager, base.window, frame, 0, 0);
        XSync(manager, False);
        read_events(base);
        XUnmapWindow(manager, base.window); // some do this first, and take their time
        XSync(manager, False);
        // The window has to come back while the toolkit is busy reading events, hence the thread.
        // It has the manager's connection to itself until the join.
        std::thread slow([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            XMapWindow(manager, base.window);
            XFlush(manager);
        });
        read_events(base);
        slow.join();
        XEvent event;
        // Brings in what the server still had to tell, without which a missing event would prove
        // nothing.
        XSync(manager, False);
        EXPECT_FALSE(XCheckTypedEvent(manager, UnmapNotify, &event));
        XCloseDisplay(manager);
        return testing::Test::HasFailure() ? 1 : 0;
    };
    program process("toolkit", frame_base_window,
                    {.variables = {{"DISPLAY", display.name()}}, .process_group = display.process_group()});
    EXPECT_EQ(process.wait_for_end(), 0) << process.output();
}

// One that was told of a window that has gone may let the user place it, and nobody do anything else meanwhile.
TEST(WindowsOnX, AreThereWithAnyWindowManagerBeforeTheyGo) {
    const temporary_directory directory;
    const virtual_display display;
    const program_options options = {.variables = {{"DISPLAY", display.name()}},
                                     .process_group = display.process_group()};
    const program manager("window manager", manage_windows, options);
    // Windows created earlier than this would be mapped directly and get no frame.
    ASSERT_TRUE(becomes_true([&] { return manager.output() == "ready\n"; }));
    const auto open_and_close = [] {
        using clock = std::chrono::steady_clock;
        const started_toolkit toolkit;
        const clock::time_point start = clock::now();
        for (int i = 0; i < 10; ++i) {
            window_info info;
            info.display = toolkit.base->device->display;
            info.width = info.height = 100;
            x_create_window(&info);
            // A window whose outer window is itself has no frame yet. That they differ right after
            // the creation shows that x_create_window() waited for the window manager.
            EXPECT_NE(x11_get_outer_window(info.display, info.window), info.window);
            x_delete_window(info.display, info.window);
        }
        // With a delay of 30 milliseconds for a window, ten take about 0.3 seconds. Ten waits in
        // vain would take 10 and go beyond the limit.
        EXPECT_LT(clock::now() - start, std::chrono::seconds(8)); // one that waits in vain takes a second
        return testing::Test::HasFailure() ? 1 : 0;
    };
    program process("toolkit", open_and_close, options);
    EXPECT_EQ(process.wait_for_end(), 0) << process.output();
}

TEST(WindowsOnX, OfMenusAreForgottenWithTheirMenu) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        // Static, because the error handler is a plain function pointer and its lambda can capture
        // nothing.
        static int errors;
        const wchar_t *const items[] = {L"Open", L"Save", nullptr};
        kovmenu_create_from_strings("FILES", items, nullptr, nullptr, nullptr);
        XSetErrorHandler([](Display *, XErrorEvent *) { return ++errors; });
        // Switching motion events off and on goes through the known windows. One of a closed menu
        // that was still among them would cause an X error. The second round checks that the menu
        // can be made again after that.
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(kovmenu_make(0, "FILES"), 0);
            kovmenu_exit_up();
            toolkit.base->functions.disable_motion_events(toolkit.base);
            toolkit.base->functions.enable_motion_events(toolkit.base);
        }
        // Errors arrive later than the requests that cause them, so they are fetched before they
        // are counted.
        XSync(toolkit.base->device->display, False);
        EXPECT_EQ(errors, 0);
    });
}

TEST(WindowsOnX, DontWaitForExposuresThatNeverCome) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        window_info info;
        info.display = toolkit.base->device->display;
        // This far out no part of the window is visible, so the server sends no exposure. The
        // creation has to succeed without one.
        info.x = info.y = 5000;
        info.width = info.height = 100;
        EXPECT_EQ(x_create_window(&info), 0);
        x_delete_window(info.display, info.window);
    });
}

TEST(WindowsOnX, OfMenusHaveRoomForTheirLettersOnSmallScreens) {
    on_toolkit(true_color_server, [](started_toolkit &) {
        double x_factor, y_factor, z_factor;
        int width, height;
        x11_get_factors(&x_factor, &y_factor, &z_factor);
        x_get_text_outline(x_get_all_cs_fonts(menu_font), L"Z", &width, &height);
        // The factor turns the height of an item into pixels. The 0.01 allows for rounding.
        EXPECT_GE(get_default_menu_cons().item_height * y_factor, height - 0.01);
    });
}

TEST(WindowsOnX, OfMessagesShowWholeLettersInTheirLowestLineOnSmallScreens) {
    on_toolkit(true_color_server, [](started_toolkit &) {
        graph_window *const messages = drawing_window(get_message_window_ptr());
        // Counts the pixels in the area of the two lowest lines that don't have the background
        // colour. The image holds numbers into its own colour table, so the colours are compared
        // and not the numbers.
        const auto count_text_pixels = [&] {
            const int two_lines[] = {0, 0, 99, 38};
            kovimage shown = {};
            EXPECT_EQ(x11_window_bitmap_read(messages, two_lines, &shown), 0);
            const auto count = std::count_if(shown.pixels, shown.pixels + shown.data_count, [&](int number) {
                return shown.colors[number] != started_toolkit::color_of(color_background);
            });
            release_kovimage(&shown);
            return count;
        };
        // All of these letters reach below the baseline, so a line that is cut off at the bottom
        // loses pixels.
        constexpr wchar_t text[] = L"gjpqy";
        msg_display_ws(text, 0);
        const auto whole = count_text_pixels();
        // An empty message moves the text up out of the area, apart from what hangs into it. The
        // same text in the lowest line must then add exactly as many pixels as it had when it was
        // whole.
        msg_display_ws(L"", 0);
        const auto hanging = count_text_pixels(); // from the line above
        display_messages(text, 1, 0);
        EXPECT_EQ(count_text_pixels(), hanging + whole);
    });
}

TEST(InputOnX, GivesPressesAndReleasesButNoTurnsOfTheWheel) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        constexpr struct {
            unsigned button, state;
            int type, code, result;
        } events[] = {
            {Button1, 0, ButtonPress, pick_code::left, x_input::pressed},
            {Button2, 0, ButtonPress, pick_code::middle, x_input::pressed},
            {Button3, ControlMask, ButtonPress, pick_code::right | pick_code::control, x_input::pressed},
            {Button1, 0, ButtonRelease, pick_code::released_left, x_input::released},
            {Button3, 0, ButtonRelease, pick_code::released_right, x_input::released},
        };
        for (const auto &event : events) {
            forget_events(toolkit);
            send_button(*toolkit.base, event.type, event.button, 20, 30, event.state);
            // Put last, so the wheel is read first. The single xwn_xin() below has to pass over it
            // and return the event behind it.
            send_button(*toolkit.base, ButtonPress, Button4, 1, 1); // comes first
            x_input input;
            xwn_xin(&input);
            EXPECT_EQ(input.result, event.result);
            EXPECT_EQ(input.button, event.code);
            EXPECT_EQ(input.x, 20);
            EXPECT_EQ(input.event.kind, event_mouse);
        }
    });
}

TEST(InputOnX, RunsCallbacksOfNotifications) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        static int calls;
        const std::intptr_t words[3] = {};
        // The plus turns the lambda into a plain function pointer, which is also why the counter
        // is static.
        rev_set_callback(
            "changed", +[](std::intptr_t, std::intptr_t, std::intptr_t) { return ++calls; }, words);
        forget_events(toolkit);
        // Two equal notifications must not be merged: each one is read by a call of its own and
        // runs the callback once.
        x_notify("changed", 0, 0);
        x_notify("changed", 0, 0);
        x_send_waiting_notifications();
        x_input input;
        for (int i = 0; i < 2; ++i) {
            xwn_xin(&input);
            EXPECT_EQ(input.result, x_input::notified);
        }
        EXPECT_EQ(calls, 2);
    });
}

TEST(InputOnX, TellsTheNewSizeOfAWindow) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const window_info &info = *toolkit.base->device;
        forget_events(toolkit);
        XResizeWindow(info.display, info.window, 300, 200);
        resize_record *resize = nullptr;
        // The new size comes from the server after a while, so this tries up to 200 times, 10
        // milliseconds apart, for about two seconds.
        for (int i = 0; i < 200 && !resize; ++i) {
            read_events(info);
            resize = x_take_resize();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        ASSERT_NE(resize, nullptr);
        EXPECT_EQ(resize->id, toolkit.base->id);
        EXPECT_EQ(resize->width, 300);
        EXPECT_EQ(resize->height, 200);
        // Taking the record changes nothing by itself. The size kept for the window follows with
        // this call, and info refers to that very record of the window.
        resize_window(resize);
        EXPECT_EQ(info.width, 300);
        EXPECT_EQ(info.height, 200);
        read_events(info);
        EXPECT_EQ(x_take_resize(), nullptr); // it is told once
    });
}

TEST(InputOnX, GivesKeysWithTheirModifiers) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        constexpr int control_prefix = 512;
        const window_info &info = *toolkit.base->device;
        forget_events(toolkit);
        XEvent key = {};
        key.xkey.type = KeyPress;
        key.xkey.display = info.display;
        key.xkey.window = info.window;
        key.xkey.state = ControlMask;
        key.xkey.keycode = XKeysymToKeycode(info.display, XK_F1);
        // Ctrl and F1 together must give the prefix first and then the key itself.
        XPutBackEvent(info.display, &key);
        x_pick pick;
        xwn_locate_and_pick(&pick);
        ASSERT_NE(pick.keys, nullptr);
        EXPECT_EQ(pick.keys[0], control_prefix);
        EXPECT_NE(pick.keys[1], 0);
    });
}

TEST(InputOnX, SaysWhichWindowWasUncovered) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        forget_events(toolkit);
        // The last argument asks for an exposure of the cleared area. The sync then makes sure
        // that it has arrived, as the next call is expected to find it.
        XClearArea(toolkit.base->device->display, toolkit.base->device->window, 0, 0, 9, 9, True);
        XSync(toolkit.base->device->display, False);
        // Both start with values that are wrong here, so the checks show that the call has set
        // them.
        exposed_kind kind = exposed_kind::menu;
        int id = -1;
        ASSERT_EQ(x11_next_exposure(&kind, &id), 1);
        EXPECT_EQ(kind, exposed_kind::window);
        EXPECT_EQ(id, toolkit.base->id);
        EXPECT_EQ(x11_next_exposure(&kind, &id), 0);
    });
}

TEST(InputOnX, TakesAllWindowsAwayWithTheBaseWindow) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const window_info &base = *toolkit.base->device, &messages = *drawing_window(get_message_window_ptr())->device;
        // The other windows follow while the toolkit reads events, so events are read in each turn
        // until the message window is as wished, for about a second at most.
        const auto messages_become = [&](bool visible) {
            for (int i = 0; i < 100 && x_is_viewable(messages) != visible; ++i) {
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
                read_events(base);
            }
            return x_is_viewable(messages) == visible;
        };
        XUnmapWindow(base.display, base.window);
        EXPECT_TRUE(messages_become(false));
        XMapWindow(base.display, base.window);
        EXPECT_TRUE(messages_become(true));
    });
}

TEST(InputOnX, PicksAreMadeByPressesAlone) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        forget_events(toolkit);
        // The release is put first and so read second. The first poll gives the press with its
        // button held, the second uses up the release and reports no button.
        send_button(*toolkit.base, ButtonRelease, Button1, 20, 30);
        send_button(*toolkit.base, ButtonPress, Button1, 20, 30);
        const window_input pressed = poll(toolkit), released = poll(toolkit);
        EXPECT_EQ(pressed.button, pick_code::left);
        EXPECT_EQ(pressed.held, pick_code::left);
        EXPECT_EQ(released.button, 0);
        EXPECT_EQ(released.held, 0);
    });
}

// The release belongs to the selection, which waits for it.
TEST(InputOnX, NoButtonIsHeldAfterAClickIntoTheMessages) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const messages = drawing_window(get_message_window_ptr());
        forget_events(toolkit);
        send_button(*messages, ButtonRelease, Button1, 20, 30);
        send_button(*messages, ButtonPress, Button1, 20, 30);
        EXPECT_EQ(poll(toolkit).held, pick_code::left);
        // The selection has taken the release, so nothing else is waiting. Moving the pointer
        // gives the next poll something to read.
        XWarpPointer(messages->device->display, 0, toolkit.base->device->window, 0, 0, 0, 0, 50, 50);
        EXPECT_EQ(poll(toolkit).held, 0);
    });
}

// Another program offers a text; a drag in the message window offers one in turn.
TEST(InputOnX, CutsAndPastesTexts) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const messages = drawing_window(get_message_window_ptr());
        Display *const display = messages->device->display;
        msg_display_ws(L"First", 0);
        msg_display_ws(L"S\xF6me words", 0);
        forget_events(toolkit);

        double x_factor, y_factor, z_factor;
        x11_get_factors(&x_factor, &y_factor, &z_factor);
        const double line_height = get_msg_height() * y_factor;
        // The middle of the line that has 8 lines above it. The selection starts at 7.5, the
        // middle of the line before.
        const int line = static_cast<int>(8.5 * line_height);
        // Pixel 29 lies in the fourth letter (27 to 35), so the drag takes in "S\xF6me" and leaves
        // out the rest. The release is put before the motion and thus read after it. Both have to
        // wait in the queue already, since xwn_cut() follows the drag until the button is
        // released.
        send_button(*messages, ButtonRelease, Button1, 3 * 9 + 2, line);
        XEvent motion = {};
        motion.xmotion.type = MotionNotify;
        motion.xmotion.display = display;
        motion.xmotion.window = messages->device->window;
        motion.xmotion.x = 3 * 9 + 2;
        motion.xmotion.y = line;
        XPutBackEvent(display, &motion);
        // Tells for each pixel of the first four letters, 36 pixels wide, whether it differs from
        // the background.
        const auto letters_of_lower_line = [&] {
            const int four_letters[] = {0, 21, 4 * 9 - 1, 36};
            kovimage shown = {};
            EXPECT_EQ(x11_window_bitmap_read(messages, four_letters, &shown), 0);
            std::vector<bool> pixels;
            for (int i = 0; i < shown.data_count; ++i)
                pixels.push_back(shown.colors[shown.pixels[i]] != started_toolkit::color_of(color_background));
            release_kovimage(&shown);
            return pixels;
        };
        std::vector<bool> letters = letters_of_lower_line();
        xwn_cut(messages, 1, 7.5 * line_height);
        // Selected letters are shown inverted, so every pixel of the area must have changed sides.
        // Letters drawn a pixel further on would not match.
        letters.flip();
        EXPECT_EQ(letters_of_lower_line(), letters); // they stay in their place
        EXPECT_STREQ(xwn_get_cut_buffer(), "First\nS\xF6me");
        // The server has to know the new owner of the selection before another connection asks for
        // it.
        XSync(display, False);
        // One selection in three forms: \xF6 is one byte in Latin-1 and two in UTF-8, and the list
        // of forms names itself as well.
        EXPECT_EQ(pasted_elsewhere(*messages, "STRING"), "First\nS\xF6me");
        EXPECT_EQ(pasted_elsewhere(*messages, "UTF8_STRING"), "First\nS\xC3\xB6me");
        EXPECT_EQ(pasted_elsewhere(*messages, "TARGETS"), "TARGETS UTF8_STRING STRING ");

        // The text comes as if it had been typed. Several rounds may be needed, because the
        // toolkit has to read the owner's answer and, when it owns the text itself, also the
        // request.
        const auto expect_pasted = [&](const wchar_t *text) {
            xwn_paste(messages);
            x_pick pick;
            for (int i = 0; i < 20 && !pick.keys; ++i)
                xwn_locate_and_pick(&pick);
            ASSERT_NE(pick.keys, nullptr);
            EXPECT_STREQ(pick.keys, text);
        };
        expect_pasted(L"First\nS\xF6me");
        {
            // The literal is split because an e right behind \x9F would be read as part of the
            // number. The euro arrives as a question mark, since the language here has no such
            // letter. The block ends this owner before the next one takes over.
            const text_owner other("UTF8_STRING",
                                   "Gr\xC3\xB6\xC3\x9F"
                                   "e \xE2\x82\xAC",
                                   true);
            expect_pasted(L"Gr\xF6\xDF"
                          L"e ?");
        }
        // This one refuses other forms and goes on waiting, so the text arrives only if the
        // toolkit asks for STRING too.
        const text_owner old("STRING",
                             "Gr\xF6\xDF"
                             "e",
                             false);
        expect_pasted(L"Gr\xF6\xDF"
                      L"e");
    });
}
