// What other programs do to the toolkit's windows, and send to them.
#include "graphics/screen/x11/started_toolkit.h"

#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/notifications.h"
#include "graphics/backends/x11/selection.h"
#include "graphics/menus.h"
#include "graphics/messages.h"

#include <random>

#include <unistd.h>

#include <X11/Xatom.h>

namespace {

// A second connection, as another program has it. No error that it provokes may end the toolkit.
struct stranger {
    Display *display = XOpenDisplay(nullptr);

    // This takes the place of the function that ends the program. It reports a failure and
    // returns, so that the test goes on.
    stranger() {
        kov_bind(
            "kov_term", +[] {
                ADD_FAILURE() << "An X error ends the program";
                return 0;
            });
    }
    ~stranger() { XCloseDisplay(display); }
    void destroy(Window window) const {
        XDestroyWindow(display, window);
        // Waits until the server has done it, so that the toolkit's next request meets a window
        // that is gone.
        XSync(display, False);
    }
    void send(Window window, XEvent event) const {
        // An empty mask sends the event to the client that created the window, whatever events
        // that client has asked for.
        XSendEvent(display, window, False, 0, &event);
        XSync(display, False);
    }
};

// Reads all events up to a press of the right button.
void read_events(const started_toolkit &toolkit, const stranger &other, const std::vector<XEvent> &events) {
    const Window window = toolkit.base->device->window;
    for (const XEvent &event : events)
        other.send(window, event);
    // Sent last on the same connection, so it arrives after all the events. Its x of 77 tells it
    // from other presses, and the loop below goes on until it has come.
    XEvent press = {};
    press.xbutton.type = ButtonPress;
    press.xbutton.window = window;
    press.xbutton.button = Button3;
    press.xbutton.x = 77;
    other.send(window, press);
    x_input input;
    do
        xwn_xin(&input);
    while (input.result != x_input::pressed || input.x != 77);
}

} // namespace

TEST(StrangersOnX, MayDestroyWindows) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const stranger other;
        graph_window *const base = toolkit.base, *const messages = drawing_window(get_message_window_ptr());
        other.destroy(base->device->window);
        other.destroy(messages->device->window);
        // From here on the server answers requests for these windows with errors, and none may
        // reach kov_term.
        const float from[] = {1, 1, 0}, to[] = {50, 50, 0};
        base->functions.putlin(base, from, to);
        base->functions.put_title(base, L"Gone", L"Gone");
        base->functions.clear_window(base);
        base->functions.pop_window(base);
        base->functions.refresh_window(base, 2);
        base->functions.grab_input_focus(base, 0);
        kovimage picture = {};
        // This is the only call whose answer is checked: a window that is gone has no picture to
        // read.
        EXPECT_NE(base->functions.window_bitmap_read(base, nullptr, &picture), 0);
        base->functions.unmap_window(base, 0);
        base->functions.map_window(base, 0);
        msg_display_ws(L"Nobody reads this", 0);
        // Errors come back later than the requests, so this waits for them while the replaced
        // kov_term can still report them.
        XSync(base->device->display, False);
    });
}

TEST(StrangersOnX, MaySendEventsOfAnyContent) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const stranger other;
        std::mt19937 random(1);
        std::vector<XEvent> events(2000);
        for (XEvent &event : events) {
            // About half of the words are large and the others below 100, so that small valid
            // numbers turn up too.
            for (long &word : event.pad)
                word = random() % 2 ? random() : random() % 100;
            // Covers the core types from KeyPress to LASTEvent - 1. In X, 0 and 1 belong to errors
            // and replies.
            event.type = KeyPress + random() % (LASTEvent - KeyPress);
            // This gives 8, 16 or 32, the only formats that X knows for client messages.
            if (event.type == ClientMessage) event.xclient.format = 8 << random() % 3;
            // About half of the events name the base window, the others keep the window that their
            // random words give.
            if (random() % 2) event.xany.window = toolkit.base->device->window;
        }
        read_events(toolkit, other, events);
    });
}

TEST(StrangersOnX, MayAskForSelectionsOfAnyKind) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const stranger other;
        const Window window = toolkit.base->device->window;
        // Three requestors, three properties and two types make 18 events. In a SelectionNotify,
        // property 0 says that the selection could not be had.
        std::vector<XEvent> events;
        for (const Window requestor : {Window(0), Window(12345), window})
            for (const Atom property : {Atom(0), Atom(XA_CUT_BUFFER0), Atom(999999)})
                for (const int type : {SelectionRequest, SelectionNotify}) {
                    XEvent event = {};
                    event.type = type;
                    if (type == SelectionRequest) {
                        event.xselectionrequest.owner = window;
                        event.xselectionrequest.requestor = requestor;
                        event.xselectionrequest.selection = XA_PRIMARY;
                        event.xselectionrequest.target = XA_STRING;
                        event.xselectionrequest.property = property;
                    } else {
                        event.xselection.requestor = requestor;
                        event.xselection.selection = XA_PRIMARY;
                        event.xselection.target = XA_STRING;
                        event.xselection.property = property;
                    }
                    events.push_back(event);
                }
        read_events(toolkit, other, events);
    });
}

TEST(StrangersOnX, MayHideTheMessageWindowForAWhile) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const stranger other;
        graph_window *const messages = drawing_window(get_message_window_ptr());
        graph_window *const bar = messages->scroll_bar->window;
        // A blank bar has a single colour, so the count tells whether it is drawn.
        const auto colors = [&] {
            kovimage picture = {};
            bar->functions.window_bitmap_read(bar, nullptr, &picture);
            const int count = picture.color_count;
            release_kovimage(&picture);
            return count;
        };
        read_events(toolkit, other, {});
        const int before = colors();
        EXPECT_GT(before, 1);
        XUnmapWindow(other.display, messages->device->window);
        XSync(other.display, False);
        // Lets the toolkit take in the unmapping before the window comes back.
        read_events(toolkit, other, {});
        XMapWindow(other.display, messages->device->window);
        // The window is shown and redrawn in its own time, so this sleeps 10 ms a turn, 100 times
        // at most, which makes a second.
        for (int i = 0; i < 100 && colors() != before; ++i) {
            usleep(10000);
            read_events(toolkit, other, {});
        }
        EXPECT_EQ(colors(), before);
    });
}

// The application's function may delete the window that it is called for.
TEST(StrangersOnX, MayUncoverWindowsThatGoWhenTheyAreRedrawn) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const stranger other;
        // Static, because the refresh function is a plain pointer and can't capture.
        static int id;
        id = kov_create_window("SHORT LIVED", 1, nullptr);
        ASSERT_GE(id, 0);
        set_refresh_func(
            refresh_other, +[](const refresh_target &) {
                // The check keeps a further call from deleting the window twice.
                if (is_window_id_valid(id)) delete_window_(get_window_address(id));
                return 1;
            });
        const window_info &info = *get_window_address(id)->device;
        // True asks the server for an Expose event, as if something had uncovered this part.
        XClearArea(info.display, info.window, 0, 0, 10, 10, True);
        XSync(info.display, False);
        // info belongs to the window that goes in here and must not be used after this.
        read_events(toolkit, other, {});
        EXPECT_FALSE(is_window_id_valid(id));
    });
}

TEST(StrangersOnX, MayHaveAWindowDeletedWhileItsTextIsSelected) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        constexpr int text_tool = 10;
        static int id;
        id = kov_create_window("TEXT", text_tool, nullptr);
        ASSERT_GE(id, 0);
        const std::intptr_t words[3] = {};
        rev_set_callback(
            "gone", +[](std::intptr_t, std::intptr_t, std::intptr_t) { return delete_window_(get_window_address(id)); },
            words);
        // True throws away the events that wait, so that xwn_cut doesn't meet them before the
        // notification.
        XSync(toolkit.base->device->display, True);
        x_notify("gone", 0, 0);
        x_send_waiting_notifications();
        // The callback runs while xwn_cut reads events, and deletes the very window that it works
        // on.
        xwn_cut(get_window_address(id), 1, 1);
        EXPECT_FALSE(is_window_id_valid(id));
    });
}
