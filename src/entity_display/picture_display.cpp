/*
 * Shows an image unscaled at the place where the first four corners of its polygon appear in the
 * window. The corners are mapped to pixels and enclosed in an upright box, place_image cuts that
 * box at the image's size and at the window, and what remains is handed over for drawing. Pixel
 * coordinates are counted with rows running down, whichever way the window counts them.
 */
#include "entity_display/picture_display.h"

#include "base/growable_array.h"
#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/draw_primitives.h"
#include "graphics/images.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>

static int to_pixel(double value) {
    // Converting a double that doesn't fit into an int is undefined, so values are clamped first.
    // What is not finite can't be clamped usefully and goes to the far end.
    constexpr double most = 1 << 20; // far out of any window
    return std::isfinite(value) ? static_cast<int>(std::clamp(value, -most, most)) : static_cast<int>(most);
}

image_placement place_image(const image &shown, const int picture[4], const int window[4]) {
    const int end[] = {std::min(picture[0] + shown.columns, picture[2]), std::min(picture[1] + shown.rows, picture[3])};
    image_placement placed;
    for (int axis = 0; axis < 2; ++axis) {
        placed.area[axis] = std::max(picture[axis], window[axis]);
        placed.area[axis + 2] = std::min(end[axis], window[axis + 2]);
        // What lies before the window's edge is skipped in the image: a picture from -30 to 50
        // with 100 columns, in a window from 0 to 800, gets the area 0 to 50 and the offset 30.
        placed.offset[axis] = std::max(0, window[axis] - picture[axis]);
    }
    return placed;
}

void display_image_entity(const picture_ent *picture) {
    constexpr int cannot_be_shown = 100;
    image *const shown = picture->picture;
    if (!shown || xar_count_func(&picture->points) < 4) return;
    graph_window *const window = get_current_window_address();
    init_colors_for_picture(1);
    if (!shown->translation) {
        shown->translation = xar_alloc<int>(0, 100);
        if (ptt_generate(shown) == cannot_be_shown) return;
    }
    const double *const seen = window->pixel_outline;
    const double width = seen[3] - seen[0], height = seen[4] - seen[1];
    const bool runs_up = window->pixel[5] > 0; // but the rows of pictures run down
    int box[4];
    for (int corner = 0; corner < 4; ++corner) {
        vector pixel;
        map_point(window->combined, picture->points[corner], pixel);
        // Turned over before the minimum and maximum are taken, so that box[1] is the upper row:
        // at a height of 600, y = 500 becomes 100.
        if (runs_up) pixel[1] = height - pixel[1];
        for (int axis = 0; axis < 2; ++axis) {
            const int at = to_pixel(pixel[axis]);
            box[axis] = corner ? std::min(box[axis], at) : at;
            box[axis + 2] = corner ? std::max(box[axis + 2], at) : at;
        }
    }
    const int window_box[] = {0, 0, to_pixel(width), to_pixel(height)};
    const image_placement placed = place_image(*shown, box, window_box);
    // place_image doesn't check for an overlap; a picture outside the window shows itself by a
    // start that is not before its end.
    if (placed.area[0] >= placed.area[2] || placed.area[1] >= placed.area[3]) return;
    put_image_to_window(window, shown, placed.area, placed.offset);
}

void display_image_bound(const picture_ent *picture) {
    draw_poly(picture->points, xar_count_func(&picture->points));
}
