/*
 * Empties the buffer of strokes: flush widens the box by the points, hands everything to the
 * window or an export, and starts over.
 */
#include "graphics/text/strokes/line_buffer.h"

#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/windows.h"

void line_buffer::send() {
    constexpr int float_export = 103;
    if (interface_mode == float_export) {
        bound::kovintf_line_array_f(points, counts, polylines);
    } else if (interface_mode) {
        vector exported[most_points];
        // Floats are widened to doubles here, three for each point.
        std::copy_n(points[0], 3 * count, exported[0]);
        bound::kovintf_line_array(exported, counts, polylines, count);
    } else {
        put_array_lin_dir_(window, points, counts, polylines, box);
    }
}

void line_buffer::flush() {
    if (polylines) {
        for (int i = 0; tracks_box && i < count; ++i)
            for (int axis = 0; axis < 3; ++axis) {
                box[axis] = std::min(box[axis], points[i][axis]);
                box[axis + 3] = std::max(box[axis + 3], points[i][axis]);
            }
        send();
        // Only after sending, which reads the box; the next batch then gets its own.
        if (tracks_box) reset_box();
    }
    polylines = count = 0;
}
