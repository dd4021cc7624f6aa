#include "toolkit_window.h"

#include <cstdlib>
#include <fstream>

std::string source_path(const std::string &path) {
    return SOURCE_DIRECTORY "/" + path;
}

// Trails and settings lie in the current directory.
static std::filesystem::path new_directory(const char *back_end) {
    char name[] = "/tmp/toolkit_bench_XXXXXX";
    if (!mkdtemp(name)) std::abort();
    std::filesystem::current_path(name);
    std::ofstream("config.kov") << "graphics " << back_end << '\n';
    return name;
}

toolkit_window &toolkit_window::shown(const char *back_end) {
    static toolkit_window only(back_end);
    return only;
}

toolkit_window::toolkit_window(const char *back_end) : directory(new_directory(back_end)), screen({1000, 800, 24}) {
    setenv("DISPLAY", screen.name().c_str(), 1);
    toolkit = std::make_unique<started_toolkit>();
    window = toolkit->base;
    window->flush_disabled = 1;
    display = window->device->display;
    width = window->device->width;
    height = window->device->height;
    lower_left[1] = static_cast<float>(height - 1);
    upper_right[0] = static_cast<float>(width - 1);
}

toolkit_window::~toolkit_window() {
    toolkit.reset();
    std::filesystem::current_path(home);
    std::filesystem::remove_all(directory);
}

std::vector<int> toolkit_window::picture() {
    kovimage read = {};
    std::vector<int> colors;
    if (window->functions.window_bitmap_read(window, nullptr, &read)) return colors;
    for (int i = 0; i < read.data_count; ++i)
        colors.push_back(read.format == image_of_indices ? read.colors[read.pixels[i]] : read.pixels[i]);
    release_kovimage(&read);
    return colors;
}
