// Runs what a test does with X in a process of its own, on one of the two servers that together show all ways of the
// back ends: with colours in the pixels, and with colours in the cells of a map.
//
//     on_server(pseudo_color_server, [](Display *display) { EXPECT_EQ(...); });
#pragma once
#include "support/temporary_directory.h"
#include "support/test_screen.h"

#include <functional>
#include <vector>

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>

constexpr screen_size true_color_server{800, 600, 24}, pseudo_color_server{800, 600, 8};

// Expectations that fail in the work are printed, and fail the test.
inline void run_on(test_screen &screen, const std::function<void()> &work) {
    const temporary_directory directory; // the toolkit leaves its trail where it runs
    program &process = screen.start([&work] {
        work();
        return testing::Test::HasFailure() ? 1 : 0;
    });
    EXPECT_EQ(process.wait_for_end(), 0) << process.output();
}

// What window managers of today do on the root window.
inline void tell_on_screen(Display *display, const char *property, const std::vector<long> &numbers) {
    XChangeProperty(display, XDefaultRootWindow(display), XInternAtom(display, property, False), XA_CARDINAL, 32,
                    PropModeReplace, reinterpret_cast<const unsigned char *>(numbers.data()),
                    static_cast<int>(numbers.size()));
    XSync(display, False);
}

inline void on_server(screen_size server, const std::function<void(Display *)> &work) {
    test_screen screen(server);
    run_on(screen, [&work] {
        Display *const display = XOpenDisplay(nullptr);
        work(display);
        XCloseDisplay(display);
    });
}
