/*
 * Checks how the connection to the X server is opened, shared and closed, what is worked out from
 * the size of the screen, and which X errors end the program. The open display is state of the
 * whole program: x_open_display hands out the same one until x_close_display is called. Code that
 * needs a server runs on a test_screen, and where an exit status or printed text matters, the test
 * starts it as a program and waits for its end. Sizes and host names are checked without a server.
 */
#include "graphics/screen/x11/started_display.h"

#include "base/diagnostics.h"
#include "base/host_services.h"
#include "graphics/backends/x11/errors.h"
#include "graphics/named_functions.h"

#include <X11/Xproto.h>

TEST(TheDisplay, IsOpenedOnce) {
    test_screen screen(true_color_server);
    run_on(screen, [] {
        Display *const display = x_open_display(nullptr);
        EXPECT_NE(display, nullptr);
        // The name is ignored while a display is open. After closing, the same name is really
        // tried and fails, which proves that the first display was given up.
        EXPECT_EQ(x_open_display("nowhere:7"), display);
        x_close_display();
        testing::internal::CaptureStdout();
        EXPECT_EQ(x_open_display("nowhere:7"), nullptr);
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "Error opening display nowhere:7\n");
    });
}

TEST(TheDisplay, IsTheFrameworksWhereThatHasOne) {
    test_screen screen(true_color_server);
    run_on(screen, [] {
        // Static, because a lambda that becomes a plain function pointer can't capture a local
        // variable.
        static Display *const lent = XOpenDisplay(nullptr);
        bound::toolkit_get_display_func.bind(+[] { return lent; });
        EXPECT_EQ(x_open_display(nullptr), lent);
        // A lent display belongs to the one who opened it, so closing must forget it without
        // ending the connection.
        x_close_display();
        EXPECT_EQ(XSync(lent, False), 1) << "it is still open";
    });
}

TEST(TheDisplay, IsLocalUnderTheNamesOfThisHost) {
    char host[256];
    get_hostname(host, sizeof host);
    const std::string name = host;
    // The whole host name has to match, with or without a domain. On a host called box,
    // "box.example.org:0" is local, while "box1:0" and "bo:0" aren't, though each shares its
    // beginning with the name.
    const struct {
        std::string display;
        bool is_local;
    } cases[] = {
        {":0", true},          {"unix:0", true},
        {name + ":0.0", true}, {name + ".example.org:0", true},
        {name + "1:0", false}, {name.substr(0, name.size() - 1) + ":0", false},
    };
    for (const auto &[display, is_local] : cases)
        EXPECT_EQ(x_is_local_name(display), is_local) << display;
}

TEST(TheDisplay, ShowsTheWholeWorld) {
    // The world is 33 units wide and 28 high and has to fit in both directions. On 900 rows the
    // height is the limit: 899 * 33 / 28 = 1059.54, although there are 1152 columns. On 768
    // columns the width is the limit, and y ends at 768 * 28 / 33 = 651.64. The factors are pixels
    // for each unit.
    const struct {
        int height, width;
        double x, y;
    } cases[] = {{900, 1152, 1059.54, 899}, {1024, 768, 767, 651.64}};
    for (const auto &[height, width, expected_x, expected_y] : cases) {
        EXPECT_EQ(x11_init_resolution(height, width), height);
        double x, y, x_factor, y_factor, z_factor;
        get_wc_xyres(&x, &y);
        x11_get_factors(&x_factor, &y_factor, &z_factor);
        EXPECT_NEAR(x, expected_x, 0.01);
        EXPECT_NEAR(y, expected_y, 0.01);
        EXPECT_NEAR(x_factor, expected_x / 33, 0.01);
        EXPECT_NEAR(y_factor, expected_y / 28, 0.01);
        EXPECT_EQ(z_factor, 1);
    }
}

TEST(TheDisplay, HasPointsInsideItsEdgesOnly) {
    on_started_display(true_color_server, [](const started_display &x) {
        x.load_fonts();
        double x_factor, y_factor, z_factor;
        x11_get_factors(&x_factor, &y_factor, &z_factor);
        // Points are in world units, so dividing by the factor places them half a pixel inside or
        // outside the edge at 800 or 600. A coordinate of 0 already counts as outside.
        EXPECT_TRUE(x11_is_in_screen(nullptr, 799.5 / x_factor, 0.01));
        EXPECT_FALSE(x11_is_in_screen(nullptr, 800.5 / x_factor, 1));
        EXPECT_FALSE(x11_is_in_screen(nullptr, 0, 1));
        EXPECT_FALSE(x11_is_in_screen(nullptr, 1, 600.5 / y_factor));
    });
}

TEST(TheDisplay, LeavesPanelsTheirPartOfTheScreen) {
    // The areas are groups of x, y, width and height, one group for each desktop, and the
    // desktop's number picks the group: number 1 takes the fifth to eighth values. What reaches
    // beyond the screen of 800 by 600 is cut, so a height of 1050 from row 30 on becomes 570.
    // Incomplete, negative or missing values give the whole screen.
    const struct {
        std::vector<long> areas, desktop;
        screen_area expected;
    } cases[] = {
        {{0, 0, 800, 560}, {0}, {0, 0, 800, 560}},
        {{0, 0, 800, 560, 60, 30, 700, 570}, {1}, {60, 30, 700, 570}},
        {{0, 0, 800, 560, 60, 30, 700, 570}, {2}, {0, 0, 800, 560}}, // there is none for that desktop
        {{0, 30, 1920, 1050}, {}, {0, 30, 800, 570}},                // as it was before the screen shrank
        {{400, 0, 390, 600}, {0}, {0, 0, 800, 600}},                 // too little to work in
        {{900, 700, 800, 600}, {0}, {0, 0, 800, 600}},
        {{-5, 40, -1, 560}, {-1}, {0, 0, 800, 600}},
        {{0, 0, 800}, {0}, {0, 0, 800, 600}},
        {{}, {}, {0, 0, 800, 600}},
    };
    test_screen screen(true_color_server);
    run_on(screen, [&] {
        for (const auto &[areas, desktop, expected] : cases) {
            Display *const display = x_open_display(nullptr);
            tell_on_screen(display, "_NET_WORKAREA", areas);
            tell_on_screen(display, "_NET_CURRENT_DESKTOP", desktop);
            const auto &[x, y, width, height] = x_work_area();
            // The outer parentheses keep the commas between the braces from splitting the macro's
            // arguments.
            EXPECT_EQ((std::vector{x, y, width, height}),
                      (std::vector{expected.x, expected.y, expected.width, expected.height}))
                << testing::PrintToString(areas);
            x_close_display();
        }
    });
}

TEST(XErrors, OfNormalWorkAreDropped) {
    test_screen screen(true_color_server);
    run_on(screen, [] {
        Display *const display = x_open_display(nullptr);
        int devices, event, code;
        // The server picks the request code of an extension when it runs, so the code has to be
        // asked for, unlike those of the core requests.
        ASSERT_TRUE(XQueryExtension(display, "XInputExtension", &devices, &event, &code));
        // Request and error code decide together: BadMatch from X_GetImage is dropped with 0,
        // BadWindow from the same request isn't. For the extension the minor code counts too. The
        // events are made up and go straight to the handler.
        const struct {
            int request, minor, code, answer;
        } cases[] = {
            {X_GetImage, 0, BadMatch, 0},        {X_GetImage, 0, BadWindow, 1}, {X_SetInputFocus, 0, BadMatch, 0},
            {X_SetInputFocus, 0, BadWindow, 1},  {devices, 21, BadWindow, 0},   {devices, 20, BadWindow, 1},
            {X_ChangeProperty, 0, BadWindow, 0}, {X_SendEvent, 0, BadMatch, 0}, {X_SendEvent, 0, BadValue, 1},
            {X_QueryTree, 0, BadWindow, 0},
        };
        for (const auto &[request, minor, error_code, answer] : cases) {
            XErrorEvent error{};
            error.request_code = static_cast<unsigned char>(request);
            error.minor_code = static_cast<unsigned char>(minor);
            error.error_code = static_cast<unsigned char>(error_code);
            EXPECT_EQ(x_error_handler(display, &error), answer) << request << ' ' << minor << ' ' << error_code;
        }
    });
}

TEST(XErrors, AreReportedAndTheProgramGoesOn) {
    test_screen screen(true_color_server);
    program &process = screen.start([] {
        Display *const display = x_open_display(nullptr);
        // Since this kov_term throws, the handler can't end the application through it and has to
        // return instead.
        kov_bind(
            "kov_term", +[] { throw 1; });
        XMapWindow(display, 0x77);
        // XMapWindow only queues its request. The first XSync sends it and waits until the error
        // has been handled, so the report comes before "goes on". The second shows that the
        // connection still works.
        XSync(display, False);
        XSync(display, False);
        std::printf("goes on\n");
        return 0;
    });
    EXPECT_EQ(process.wait_for_end(), 0);
    EXPECT_EQ(process.output(), "X protocol error: BadWindow (invalid Window parameter)\n"
                                "  request code = 8 (X_MapWindow)\n"
                                "  resource id = 119\n"
                                "  minor code = 0\n"
                                "  error code = 3\n"
                                "The application can't end at an X error.\n"
                                "goes on\n");
}

TEST(XErrors, EndTestRuns) {
    test_screen screen(true_color_server);
    program &process = screen.start([] {
        set_run_mode(altered_messages);
        XMapWindow(x_open_display(nullptr), 0x77);
        XSync(x_get_curr_display(), False);
        return 0;
    });
    // The lambda would end with 0, so a status of 2 shows that the error has ended the process in
    // this run mode.
    EXPECT_EQ(process.wait_for_end(), 2);
}
