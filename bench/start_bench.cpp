// The start of the graphics toolkit. It shows a window to learn how wide frames are, and then its base window: the
// clock stops when the second window stands, with the frame that the window manager has made for it.
#include "compare.h"
#include "support/screen.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <X11/Xlib.h>

namespace {

namespace fs = std::filesystem;

class watched_screen {
public:
    watched_screen() {
        fs::create_directory(directory);
        fs::current_path(directory); // where the toolkit finds its configuration and leaves its trail
        std::ofstream("config.kov") << "graphics X_WINDOWS\n";
        std::ofstream("script");
        program &told = shown.start({"printenv", "DISPLAY"});
        told.wait_for_end();
        const std::string name = told.output();
        display = XOpenDisplay(name.substr(0, name.find('\n')).c_str());
        XSelectInput(display, DefaultRootWindow(display), SubstructureNotifyMask);
    }
    ~watched_screen() {
        XCloseDisplay(display);
        fs::current_path(home);
        fs::remove_all(directory);
    }

    double seconds_until_second_window(const std::vector<std::string> &command) {
        XSync(display, True);
        const auto start = std::chrono::steady_clock::now();
        program &started = shown.start(command);
        for (int windows = 0; windows < 2;) {
            XEvent event;
            XNextEvent(display, &event);
            windows += event.type == MapNotify;
        }
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        started.wait_for_end();
        remove_trails();
        return passed.count();
    }

private:
    // Each start leaves one, and looks through the directory for the number of its own.
    void remove_trails() const {
        for (const fs::directory_entry &file : fs::directory_iterator(directory))
            if (file.path().filename().string().starts_with("trail")) fs::remove(file);
    }

    const fs::path home = fs::current_path(),
                   directory = fs::temp_directory_path() / ("start_bench." + std::to_string(getpid()));
    screen shown;
    Display *display;
};

void time_windows(benchmark::State &state, const std::vector<std::string> &command) {
    static watched_screen screen;
    for (auto _ : state)
        state.SetIterationTime(screen.seconds_until_second_window(command));
}

void toolkit(benchmark::State &state) {
    time_windows(state, {TOOLKIT_HOST, "script"});
}
void bare_windows(benchmark::State &state) {
    time_windows(state, {TWO_WINDOWS});
}
const int comparison = compare_processes("start the graphics toolkit", toolkit, "bare Xlib", bare_windows, 1.5);

} // namespace
