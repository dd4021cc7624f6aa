/*
 * Hands pixels, grid lines, the crosshair and images to the device of a window, reads and writes
 * its bitmap, and keeps the switch for snapping to the grid. Calls that draw or touch pixels first
 * resolve the reference to its drawing window. Line calls then send the waiting line attributes,
 * because the device would otherwise draw with the ones it had before. The bitmap calls use the
 * device's function table directly, and hold the device busy meanwhile. The snap switch is a
 * single value for all windows, which graphics windows alone heed.
 */
#include "graphics/draw/window_services.h"

#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/markers.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/feedback.h"
#include "graphics/images.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <memory>
#include <numeric>
#include <utility>

namespace {

int snaps_to_grid = 0;

// Null stands for the whole window and passes. Equal corners pass too, so (5, 5, 5, 5) is proper.
// The size of the window isn't considered here.
bool is_proper(const int *area) {
    return !area || (area[0] >= 0 && area[1] >= 0 && area[2] >= area[0] && area[3] >= area[1]);
}

// Pixels are recorded where they lie in the window, to stay there when it is zoomed.
void record_pixels(graph_window *window, const float_point *points, const int *counts, int polyline_count) {
    // The polylines lie one after the other in a single array: counts of 3 and 2 mean five points.
    const int total = std::accumulate(counts, counts + polyline_count, 0);
    const auto recorded = std::make_unique<float_point[]>(total);
    for (int i = 0; i < total; ++i)
        map_point(window->inverse_pan_zoom_pixel, points[i], recorded[i]);
    kov_dl_record_item(window, dl_array_line, recorded.get(), counts, &polyline_count);
}

// An application that is told of the lines can keep them from the device.
bool application_takes(const float_point *points, const int *counts, int polyline_count) {
    using line_function = int(const vector *points, int count);
    // Looked up once, but what is kept is the address of the slot. Its content is read at each
    // call, so a function registered later is still found.
    static const hook_function *const hook = kovdev_notify_func_ptr("graphics_polyline_output", nullptr);
    return get_notify_active() && hook && *hook &&
           put_array_lin_notify(hook_as<line_function>(*hook), points, counts, polyline_count);
}

} // namespace

void display_grid(window_ref *ref, const float_point *starts, const float_point *ends, int count) {
    graph_window *const window = drawing_window(ref);
    send_line_attributes(window);
    draw_on_device<&graph_fns::put_multi_line>(window, starts, ends, nullptr, nullptr, count, 0);
}

void put_array_lin_dir_(window_ref *ref, const float_point *points, const int *counts, int polyline_count,
                        const float box[6]) {
    graph_window *const window = drawing_window(ref);
    forget_veto();
    send_line_attributes(window);
    // Recording comes first and depends on neither the application nor the device, so lines that
    // the application takes are in the display list all the same.
    if (records_items(window)) record_pixels(window, points, counts, polyline_count);
    // The application is asked before the device is considered, so it hears of the lines even when
    // the window doesn't draw on its device.
    if (!application_takes(points, counts, polyline_count) && draws_on_device(window))
        put_pixel_polylines(window, points, counts, polyline_count, box);
}

void draw_crosshair_(window_ref *ref, const vector a, const vector b, const vector c, const vector d) {
    graph_window *const window = drawing_window(ref);
    if (!window->crosshair.status) return;
    float_point pixels[4];
    const double *const ends[] = {a, b, c, d};
    for (int i = 0; i < 4; ++i) {
        vector pixel;
        // The matrix works in doubles and the device takes floats, so each end passes through a
        // double vector before it is narrowed.
        point2_x_matrix4(window->pan_zoom_pixel, ends[i], pixel);
        std::copy_n(pixel, 3, pixels[i]);
    }
    send_line_attributes(window);
    draw_on_device<&graph_fns::draw_cross>(window, pixels[0], pixels[1], pixels[2], pixels[3]);
}

void put_image_to_window(window_ref *ref, const image *picture, const int *area, const int *offset) {
    graph_window *const window = drawing_window(ref);
    // While the window exports, the image is dropped here without a message to the caller.
    if (!exports(window)) draw_on_device<&graph_fns::put_image_to_window>(window, picture, area, offset);
}

// These work whether the window draws at the moment or not.

int get_color_byte(window_ref *ref, unsigned char *byte, int first) {
    graph_window *const window = drawing_window(ref);
    if (!*window->graphics_type) return 0;
    const busy_device busy(window);
    return window->functions.get_color_byte(window, byte, first);
}

int window_bitmap_read(window_ref *ref, const int *area, kovimage *picture) {
    graph_window *const window = drawing_window(ref);
    // The area is judged before the window, so a bad area answers 26 even where the device could
    // do nothing.
    if (!is_proper(area)) return 26;
    if (!*window->graphics_type) return 100;
    const busy_device busy(window);
    return window->functions.window_bitmap_read(window, area, picture);
}

// The device doesn't know runs of pixels.
int window_bitmap_write(window_ref *ref, kovimage *picture, int x, int y, const int *area) {
    graph_window *const window = drawing_window(ref);
    if (!is_proper(area)) return 26;
    if (!*window->graphics_type) return 100;
    const int format = picture->format;
    const bool converts = format != image_of_colors && format != image_of_indices;
    // The caller's own picture is converted in place. If that fails, its code is the answer and
    // the device isn't touched.
    if (converts)
        if (const int code = convert_kovimage_format(picture, image_of_indices)) return code;
    const busy_device busy(window);
    const int result = window->functions.window_bitmap_write(window, picture, x, y, area);
    // Runs whether or not the device succeeded, so the caller gets the picture back in the format
    // it came in; the device's result was put aside for that.
    if (converts) convert_kovimage_format(picture, format);
    return result;
}

// Answers the old status, so a caller can switch for a while and then pass the answer back in.
int set_grid_snap_status(int on) {
    return std::exchange(snaps_to_grid, on);
}
int enable_grid_snap() {
    return set_grid_snap_status(1);
}
int disable_grid_snap() {
    return set_grid_snap_status(0);
}
int get_grid_snap_status() {
    return snaps_to_grid;
}
// Takes a window id, unlike the drawing calls, and answers 0 for all windows while snapping is
// off.
int grid_snap_needed(int window) {
    return snaps_to_grid && is_graphics_window(get_window_address(window));
}

void init_grid_snap() {
    vector lower, upper;
    get_window_outline(get_base_window_ptr(), lower, upper);
    constexpr double cells = 20;
    // Adding half the divisor before the cut rounds to the nearest whole number: a width of 250
    // gives 260 / 20 = 13, one of 1000 gives 50. The height plays no part.
    set_ruler_user_world_scale(static_cast<int>((upper[0] - lower[0] + cells / 2) / cells));
}
