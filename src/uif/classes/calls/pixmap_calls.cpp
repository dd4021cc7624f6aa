// Drawing into pixmaps and drawing areas.
#include "uif/calls.h"
#include "uif/classes/component_access.h"
#include "uif/classes/simple/graphics_component.h"
#include "uif/frames.h"
#include "uif/xp_drawing.h"

#include <utility>

// One pen for all drawables.
static struct {
    int colors = 0; // how many there are; 0 until they are set
    int color = 0;
    int mode = pen_mode::copy;
} pen;

// The complaint gets the component first and the window second. Both callers take null as the sign
// that there is no such area.
static const gwindow_data *find_area(const char *window, const char *component, const char *complaint) {
    const uif_component *area = live_component(window, component, {component_class::graphics, component_class::pixmap});
    if (!area) uif_warning(warning_type::message, complaint, component, window);
    return class_data_of<gwindow_data>(area);
}

// 0 stands both for a missing component and for an area that has no window yet. The drawing calls
// accept it and then draw nothing.
Window uif_pixmap_get_window_ptr(const char *window, const char *component) {
    const gwindow_data *area = find_area(window, component, "uif_pixmap_get_window_ptr: Invalid component %s@%s");
    return area ? area->window : 0;
}

int uif_pixmap_get_sizes(const char *window, const char *component, int *width, int *height) {
    const gwindow_data *area = find_area(window, component, "uif_pixmap_get_sizes: Invalid component %s@%s");
    if (!area) return uif_refused;
    // Either size may be left out by passing null.
    if (width) *width = area->width;
    if (height) *height = area->height;
    return 0;
}

Pixmap uif_create_pixmap(int width, int height) {
    return XpCreatePixmap(width, height);
}

int uif_destroy_pixmap(Pixmap pixmap) {
    return XpDestroyPixmap(pixmap);
}

int uif_pixmap_set_colors(int n, const int colors[][3]) {
    // The colors are set up once for the whole program. If the first call ends with 8, a later one
    // with another table changes nothing and gives 8 again; after a 0 the next call tries anew.
    if (!pen.colors) pen.colors = XpSetupColors(n, colors);
    return pen.colors;
}

int uif_pixmap_set_color(int index) {
    if (!pen.colors) uif_warning(warning_type::error, "uif_pixmap_set_color: Invalid color set");
    const int before = pen.color;
    // With 8 colors 0 to 7 are taken, and any other index leaves the pen as it is. Before the
    // colors are set no index passes, as none is below 0 and at least 0 at once.
    if (index >= 0 && index < pen.colors) pen.color = index;
    return before;
}

int uif_pixmap_get_color() {
    if (!pen.colors) uif_warning(warning_type::error, "uif_pixmap_get_grey: Colors not initialized");
    return pen.color;
}

int uif_pixmap_set_mode(int mode) {
    // The former mode is returned, so that a caller can put it back after drawing.
    return std::exchange(pen.mode, mode);
}

int uif_pixmap_get_mode() {
    return pen.mode;
}

// A drawing area has no window before it was first shown, and drawing into none would end the program.
static bool ready_to_draw(Drawable drawable) {
    // The setters above only change pen; it takes effect here, before each drawing. That also
    // undoes what uif_pixmap_clear_window has set up in between.
    if (drawable) XpSetupDrawing(pen.color, pen.mode);
    return drawable != 0;
}

int uif_pixmap_fill_rect(Drawable drawable, int x, int y, int right, int bottom) {
    return ready_to_draw(drawable) ? XpPixmapRect(drawable, x, y, right, bottom) : 0;
}

int uif_pixmap_draw_line(Drawable drawable, int x1, int y1, int x2, int y2) {
    return ready_to_draw(drawable) ? XpPixmapLine(drawable, x1, y1, x2, y2) : 0;
}

int uif_pixmap_draw_points(Drawable drawable, int n, const xp_point *points) {
    return ready_to_draw(drawable) ? XpPixmapPoints(drawable, n, points) : 0;
}

Drawable uif_pixmap_copy_area(Drawable source, int x, int y, int width, int height, Drawable target, int target_x,
                              int target_y) {
    // The pen is set up only when there is a source as well as a target. The source is returned
    // whether or not something was copied.
    if (source && ready_to_draw(target)) XpPixmapCopy(source, x, y, width, height, target, target_x, target_y);
    return source;
}

Drawable uif_pixmap_clear_window(Drawable drawable) {
    if (!pen.colors) {
        uif_warning(warning_type::message, "uif_pixmap_clear_window: Colors not initialized");
    } else if (drawable) {
        // Clears with the last color, index 7 of 8, and in copy mode whatever the pen's mode is.
        // The pen itself isn't changed, so the next drawing uses the caller's color again.
        XpSetupDrawing(pen.colors - 1, pen_mode::copy);
        XpPixmapClear(drawable);
    }
    return drawable;
}

int uif_pixmap_get_CB_reason(uif_callback_info *info) {
    return uif_gframe_get_CB_reason(info);
}

int uif_pixmap_get_CB_data(uif_callback_info *info, int *detail, int *state, int *key, int *x, int *y, int *width,
                           int *height) {
    return uif_gframe_get_CB_data(info, detail, state, key, x, y, width, height);
}
