/*
 * Sets up the one toolkit window that drawing benchmarks share: a directory, a virtual display and
 * the toolkit, started in this order and cleared away at the end of the program.
 */
#include "toolkit_window.h"

#include <cstdlib>

std::string source_path(const std::string &path) {
    return SOURCE_DIRECTORY "/" + path;
}

// Trails and settings lie in the current directory.
static std::filesystem::path new_directory() {
    char name[] = "/tmp/toolkit_bench_XXXXXX";
    if (!mkdtemp(name)) std::abort();
    std::filesystem::current_path(name);
    return name;
}

// The first call builds the window; later calls return the same one, whatever back end they name.
toolkit_window &toolkit_window::shown(const char *back_end) {
    static toolkit_window only(back_end);
    return only;
}

toolkit_window::toolkit_window(const char *back_end) : directory(new_directory()), screen({1000, 800, 24}) {
    setenv("DISPLAY", screen.name().c_str(), 1);
    toolkit = std::make_unique<started_toolkit>(is_available_graphics(back_end));
    window = toolkit->base;
    window->flush_disabled = 1;
    display = window->device->display;
    width = window->device->width;
    height = window->device->height;
}

toolkit_window::~toolkit_window() {
    // The toolkit goes first, while its display and its directory still exist.
    toolkit.reset();
    std::filesystem::current_path(home);
    std::filesystem::remove_all(directory);
}

std::vector<int> toolkit_window::picture() {
    return toolkit->picture();
}
