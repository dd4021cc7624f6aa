// The whole toolkit on a server, with its base window and its message window.
#pragma once
#include "graphics/screen/on_server.h"

#include "base/base.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/images.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/window_calls.h"
#include "support/source_path.h"

#include <algorithm>
#include <vector>

struct started_toolkit {
    graph_window *base;

    // An application that has more to start does it before the toolkit.
    explicit started_toolkit(
        int graphics_type = graphics_types::x_windows, const std::function<void()> &start_others = [] {}) {
        constexpr int final_choice = 2;
        set_graphics_type(graphics_type);
        set_graphics_priority(final_choice);
        setenv("LUMIDEX_DIRECTORY", source_path("share").c_str(), 1);
        Initialize_Core_system();
        Initialize_Toolkit_File_Man("lumidex", nullptr);
        Initialize_Utility_Msg_sys();
        start_others();
        EXPECT_TRUE(kov_tool_initialize(0));
        create_window("MAIN", 0, nullptr);
        kov_create_window("MESSAGES", 2, nullptr);
        enter_base_window();
        initialize_kov_colors();
        kov_dl_initialize();
        base = drawing_window(get_base_window_ptr());
    }
    ~started_toolkit() { kov_tool_terminate(); }

    // What the base window shows, the lowest row first, red in the low byte of each pixel.
    std::vector<int> picture() const {
        kovimage read = {};
        EXPECT_EQ(x11_window_bitmap_read(base, nullptr, &read), 0);
        std::vector<int> pixels(read.data_count);
        std::transform(read.pixels, read.pixels + read.data_count, pixels.begin(),
                       [&](int number) { return read.colors[number]; });
        release_kovimage(&read);
        return pixels;
    }

    // The same without the lowest rows. The message window covers them sooner or later, as the window manager likes it.
    std::vector<int> picture_above_messages() const {
        std::vector<int> pixels = picture();
        const window_info &info = *base->device;
        pixels.erase(pixels.begin(), pixels.begin() + info.height * 2 / 5 * info.width);
        return pixels;
    }

    // The colour of a pixel, red in the low byte, as the window shows it.
    int color_at(int x, int y) const {
        const int from_below = base->device->height - 1 - y;
        const int area[] = {x, from_below, x, from_below};
        kovimage picture = {};
        EXPECT_EQ(x11_window_bitmap_read(base, area, &picture), 0);
        const int color = picture.color_count == 1 ? picture.colors[0] : -1;
        release_kovimage(&picture);
        return color;
    }
    static int color_of(int index) {
        double rgb[3];
        inqire_colormap_entry(index, rgb);
        int word = 0;
        for (int i = 2; i >= 0; --i)
            word = word << 8 | static_cast<int>(rgb[i] * 255 + 0.5);
        return word;
    }
};

inline void on_toolkit(screen_size server, const std::function<void(started_toolkit &)> &work,
                       int graphics_type = graphics_types::x_windows) {
    test_screen screen(server);
    run_on(screen, [&work, graphics_type] {
        started_toolkit toolkit(graphics_type);
        work(toolkit);
    });
}

// Once with each back end.
inline void on_each_toolkit(screen_size server, const std::function<void(started_toolkit &)> &work) {
    for (const int type : {graphics_types::x_windows, graphics_types::xgl}) {
        SCOPED_TRACE(type);
        on_toolkit(server, work, type);
    }
}
