// The application "demo" and its user. Resource files describe the windows; the main window has the entity "demo".
//
//     used_application demo({{"demo.res", "Main"}, {"one.res", "Layout Title \"One\""}},
//                           [] { uif_application_window("one", "one"); });
//     demo.click(demo.window("one").title());
//     demo.expect_order("two one");
#pragma once
#include "support/temporary_directory.h"
#include "support/test_screen.h"
#include "uif/screen/print.h"

struct place {
    int x, y;
};

// Where a client window or its icon stands in the application's window.
struct shown_window {
    int x = 0, y = 0, width = 0, height = 0;
    int state = -1; // a window_state
    bool operator==(const shown_window &) const = default;

    place title() const { return {x + width / 2, y + 12}; }
    place menu_button() const { return {x + 12, y + 12}; }
    place minimise_button() const { return {x + width - 32, y + 12}; }
    place maximise_button() const { return {x + width - 14, y + 12}; }
    place lower_right_corner() const { return {x + width - 3, y + height - 3}; }
};

class used_application {
public:
    using file = std::pair<const char *, const char *>; // name and text
    used_application(std::initializer_list<file> files, void (*begin)(), screen_size size = {});

    void click(place at, int button = 1) { display.click(application, at.x, at.y, button); }
    void double_click(place at) { display.double_click(application, at.x, at.y); }
    void drag(place from, place to);

    shown_window window(const std::string &name) const;
    place place_of(const std::string &component) const; // what print_place says
    void expect_state(const std::string &name, int state) const;
    void expect_geometry(const std::string &name, const shown_window &expected) const;
    void expect_order(const std::string &names) const;    // of the client windows, the topmost last
    void expect_menus(const std::string &names) const;    // in the menu bar
    void expect_output(const std::string &printed) const; // of the application's own

    test_screen display;
    window_id application;

private:
    std::string last_line(const std::string &kind) const;

    temporary_directory directory;
    program *shown;
};

// For the application: where the middle of a component stands in its popup.
void print_place(const char *window, const char *component);
