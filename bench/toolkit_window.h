// The graphics toolkit on a display of its own, for what is measured until it stands in a window.
#pragma once
#include "compare.h"
#include "graphics/screen/x11/started_toolkit.h"

#include <chrono>
#include <filesystem>
#include <memory>
#include <vector>

class toolkit_window {
public:
    static toolkit_window &shown(const char *back_end); // as the option "graphics" names it; one in a program
    ~toolkit_window();

    graph_window *window;
    Display *display;
    int width, height; // some 480,000 pixels in all

    // The colours of all pixels after some drawing in the empty window, red in the low byte.
    template <class Draw> std::vector<int> picture_after(Draw draw) {
        window->functions.clear_window(window);
        draw(*this);
        return picture();
    }
    std::vector<int> picture();

private:
    explicit toolkit_window(const char *back_end);

    const std::filesystem::path directory, home = std::filesystem::current_path();
    virtual_display screen;
    std::unique_ptr<started_toolkit> toolkit;
};

using window_drawing = void (*)(toolkit_window &);

template <class Work> void timed_until_it_shows(benchmark::State &state, toolkit_window &shown, Work work) {
    XSync(shown.display, False);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        work(shown);
        XSync(shown.display, False);
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
