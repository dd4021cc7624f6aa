// A device with a colour map of its own, on which the colours have started.
#pragma once
#include "graphics/colours.h"
#include "graphics/draw/colours/regions.h"
#include "graphics/toolkit_windows.h"

#include <array>
#include <map>
#include <numeric>

class ColourDevice : public ToolkitWindows {
protected:
    using rgb_color = std::array<double, 3>;

    graph_window *window = (use_device(), get_current_window_address());

    ColourDevice() {
        device() = {};
        graph_fns &table = window->functions;
        table.colormap_changes_allowed = [](graph_window *) { return 1; };
        table.get_free_colormap_indices = [](graph_window *, int *list) {
            if (list) std::iota(list, list + device().free_entries, 0);
            return device().free_entries;
        };
        table.define_colormap_entry = [](graph_window *, int index, const double *rgb) {
            device().defined[index] = {rgb[0], rgb[1], rgb[2]};
            return 0;
        };
        table.map_of = [](graph_window *, int index) { return device().entries[index]; };
        table.set_map_of = [](graph_window *, int index, int entry) { return device().entries[index] = entry; };
        table.color_ramp_data = [](graph_window *, int, int, int, int *count) {
            *count = device().picture_ramps;
            return 0;
        };
    }

    // 256 free entries give a ramp of 19 for the default colour, 15 of 10, and 40 wireframe colours.
    static void start(int free_entries = 256) {
        device().free_entries = free_entries;
        init_nonstandard_colors(0);
    }

    static color rgb(double red, double green, double blue) {
        color made = *get_default_color();
        made.red = red;
        made.green = green;
        made.blue = blue;
        return made;
    }

    struct color_map {
        int free_entries = 0;
        std::map<int, rgb_color> defined; // by logical index
        std::map<int, int> entries;
        int picture_ramps = 14;
    };
    static color_map &device() {
        static color_map map;
        return map;
    }
};
