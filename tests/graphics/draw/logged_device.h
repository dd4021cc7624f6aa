// A base window whose device writes down what it is told, without coordinates.
#pragma once
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/toolkit_windows.h"

#include <string>
#include <utility>
#include <vector>

// Tests derive from this, draw, and compare taken() with the calls they expect. An entry is a name
// and one number, such as "polyline 200".
class LoggedDevice : public ToolkitWindows {
protected:
    graph_window *window = (use_device(), get_current_window_address());

    LoggedDevice() {
        log().clear();
        graph_fns &table = window->functions;
        table.set_color = [](graph_window *, int color) { return write("color", color); };
        table.set_text_color = [](graph_window *, int color) { return write("text color", color); };
        table.draw_mode = [](graph_window *, int mode) { return write("mode", mode); };
        table.set_disp_mode = [](graph_window *, int mode) { return write("display mode", mode); };
        // One device function serves both attributes: a style is logged by its id, and without one
        // the width is logged, rounded so that 1.6 becomes 2.
        table.set_gc_value = [](graph_window *, int, const linestyle *style, const line_width_record *width) {
            return style ? write("style", style->id) : write("width", static_cast<int>(width->width + 0.5));
        };
        table.putlin = [](graph_window *, const float *, const float *) { return write("line", 1); };
        table.move = [](graph_window *, const float *) { return write("move", 1); };
        table.draw = [](graph_window *, const float *) { return write("draw", 1); };
        table.put_polyline = [](graph_window *, const float_point *, int count) { return write("polyline", count); };
        table.put_multi_polyline = [](graph_window *, const float_point *, const int *, int n) {
            return write("polylines", n);
        };
        table.put_multi_line = [](graph_window *, const float_point *, const float_point *, const float_point *,
                                  const float_point *, int count, int) { return write("lines", count); };
        // Comes last, so that the setting calls run through the new table and their entries are
        // thrown away before a test begins.
        settle_context();
    }

    // The device has colour 2, and thin solid lines.
    static void settle_context() {
        invalidate_gc_attributes();
        draw_mode(draw_modes::copy);
        set_color(2);
        set_text_color(2);
        set_line_type(SOLIDFONT);
        kov_set_line_width(0);
        taken();
    }

    // Empties the log as it returns it, so each check sees just the calls since the one before.
    static std::vector<std::string> taken() { return std::exchange(log(), {}); }

private:
    // Shared by all windows, because the table holds plain functions that cannot capture; the
    // constructor therefore clears it.
    static std::vector<std::string> &log() {
        static std::vector<std::string> lines;
        return lines;
    }
    // Returns 0 so that the table's functions can pass it on as their own result.
    static int write(const char *call, int value) {
        log().push_back(std::string(call) + ' ' + std::to_string(value));
        return 0;
    }
};
