// A screen of its own, with a window manager, on which programs run and are used as a person would use them.
//
//     screen display;
//     program &editor = display.start({"build/plain/editor", "a.txt"}, {{"EDITOR_MODE", "plain"}});
//     display.click(display.wait_for_window("a.txt"), 20, 30);
//     display.press("alt+f");
//     EXPECT_EQ(editor.wait_for_end(), 0) << editor.output();
//
// What can't be done is thrown as std::runtime_error. Everything that was started ends with the screen.
#pragma once
#include "support/program.h"
#include "support/virtual_display.h"

#include <list>

using window_id = unsigned long;

class screen {
public:
    explicit screen(screen_size size = {});

    // A function runs in a process of its own, whose exit status it returns: so a test can hold the small program that
    // it looks at.
    program &start(const std::vector<std::string> &command, const environment &variables = {});
    program &start(const std::function<int()> &work, const environment &variables = {});

    // Waits for a visible window whose title has a match for the regular expression.
    window_id wait_for_window(const std::string &title, std::chrono::milliseconds limit = patience);

    // Positions count from the upper left corner inside the window's frame. Two clicks never make a double click.
    void click(window_id window, int x, int y, int button = 1);
    void double_click(window_id window, int x, int y);

    // For the window that has the focus: a key with its modifiers, such as "Return" or "ctrl+shift+a", and a text.
    void press(const std::string &keys);
    void type(const std::string &text);

    // Whatever else the command xdotool can do. Returns what it prints; throws when it fails.
    std::string xdotool(const std::vector<std::string> &arguments);

    screen_picture picture() const { return display.picture(); }

    const std::list<program> &programs() const { return started; }

private:
    program_options options(environment variables) const;
    bool run_xdotool(std::vector<std::string> arguments, std::string &output) const;
    void move_pointer(window_id window, int x, int y);

    virtual_display display;
    program window_manager;
    std::list<program> started;
    std::chrono::steady_clock::time_point last_click;
    int last_height = 0; // of the pointer in its window
};
