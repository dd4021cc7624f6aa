// The lines of the crosshair are drawn by inverting: drawing them again removes them. The window remembers whether they
// are on the screen.
#include "graphics/draw/tools/crosshair.h"

#include "base/formatter.h"
#include "base/function_registry.h"
#include "graphics/device_table.h"
#include "graphics/draw/tools/grid.h"
#include "graphics/draw/window_services.h"
#include "graphics/draw_context.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/line_styles.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string>
#include <utility>

namespace {

constexpr double reach = 1500; // pixels: beyond each end of the window

bool uses_overlay_planes(graph_window *window) {
    return window->functions.use_overlay_plane(window);
}

void invert_lines(graph_window *window) {
    const kept_attributes kept;
    set_color(1);
    set_line_type(SOLIDFONT);
    kov_set_line_width(0);
    draw_mode(draw_modes::invert);
    kov_set_disp_mode(0);
    const auto &lines = window->crosshair.lines;
    draw_crosshair_(window, lines[0], lines[1], lines[2], lines[3]);
}

// A number with about five digits.
std::string five_digits(double value) {
    char text[64];
    std::snprintf(text, sizeof text, "%6.5f", value);
    const char *const point = std::strchr(text, '.');
    const int before = point ? static_cast<int>(point - text) : 0;
    std::snprintf(text, sizeof text, "%-*.*f", before, std::max(5 - before, 0), value);
    return text;
}

} // namespace

void init_crosshair(int id) {
    graph_window *const window = get_window_address(id);
    window->crosshair = {};
    set_crosshair_angle_(window, 0);
}

void draw_mouse_crosshair_(window_ref *ref, const double *point) {
    graph_window *const window = drawing_window(ref);
    crosshair_data &crosshair = window->crosshair;
    if (!crosshair.status) return;
    if (crosshair.shown && !uses_overlay_planes(window)) invert_lines(window);
    const double length = reach * std::fabs(window->inverse_pan_zoom_pixel[0]);
    const vector center = {point[0], point[1], 0};
    move_point(center, -length, crosshair.first_direction, crosshair.lines[0]);
    move_point(center, length, crosshair.first_direction, crosshair.lines[1]);
    move_point(center, -length, crosshair.second_direction, crosshair.lines[2]);
    move_point(center, length, crosshair.second_direction, crosshair.lines[3]);
    invert_lines(window);
    crosshair.shown = 1;
}

void set_crosshair_(window_ref *ref, int on) {
    graph_window *const window = drawing_window(ref);
    crosshair_data &crosshair = window->crosshair;
    if (!crosshair.status || crosshair.shown == (on != 0)) return;
    if (on || !uses_overlay_planes(window)) invert_lines(window);
    crosshair.shown = on != 0;
}
void set_crosshair(int on) {
    set_crosshair_(get_current_window_ptr(), on);
}

int set_crosshair_display_(window_ref *ref, int status) {
    graph_window *const window = drawing_window(ref);
    set_crosshair_(window, status);
    return std::exchange(window->crosshair.status, status);
}
int set_crosshair_display(int status) {
    return set_crosshair_display_(get_current_window_ptr(), status);
}
int get_crosshair_status_(window_ref *window) {
    return drawing_window(window)->crosshair.status;
}
int get_crosshair_status() {
    return get_crosshair_status_(get_current_window_ptr());
}

void set_crosshair_angle_(window_ref *window, double angle) {
    crosshair_data &crosshair = drawing_window(window)->crosshair;
    crosshair.angle = angle > 0 ? angle : 0;
    const double cosine = std::cos(crosshair.angle), sine = std::sin(crosshair.angle);
    put_3d_vector(cosine, sine, 0, crosshair.first_direction);
    put_3d_vector(-sine, cosine, 0, crosshair.second_direction);
}
void set_crosshair_angle(double angle) {
    set_crosshair_angle_(get_current_window_ptr(), angle);
}
double get_crosshair_angle_(window_ref *window) {
    return drawing_window(window)->crosshair.angle;
}
double get_crosshair_angle() {
    return get_crosshair_angle_(get_current_window_ptr());
}

void draw_crosshair(const vector a, const vector b, const vector c, const vector d) {
    draw_crosshair_(get_current_window_ptr(), a, b, c, d);
}

void init_draft_data(int id) {
    graph_window *const window = get_window_address(id);
    window->drafting_on = 0;
    window->free_drafting_on = 1;
}
int drafting_(int id) {
    return get_window_address(id)->drafting_on;
}
int free_drafting_(int id) {
    return get_window_address(id)->free_drafting_on;
}
int free_drafting() {
    return get_current_window_address()->free_drafting_on;
}

void set_free_drafting(int on) {
    set_crosshair(0);
    set_crosshair_angle(0);
    get_current_window_address()->free_drafting_on = on;
}

int set_draft_environment(int mode, const double *world_scale) {
    graph_window *const window = get_current_window_address();
    const int begins = mode == 1;
    if (!begins) set_crosshair(0);
    window->drafting_on = begins;
    window->free_drafting_on = 1;
    if (begins && world_scale) set_ruler_user_world_scale(*world_scale);
    set_crosshair_display(begins);
    return set_position_display_(window, begins);
}

int draft_convert_point(window_ref *window, const vector point, wide_destination text) {
    const drafting_data &drafting = drawing_window(window)->drafting;
    const double scale = get_ruler_user_world_scale_(window);
    ruler grid;
    get_window_grid(window, &grid);
    const double x = (point[0] - grid.origin[0]) / scale, y = (point[1] - grid.origin[1]) / scale;
    vector reference;
    if (!get_ruler_reference_point_(window, reference)) {
        kov_wsprintf(text, "X = %-6.5f  Y = %-6.5f", x, y);
        return 1;
    }
    double u, v;
    get_projection_on_axis(point, reference, drafting.readout_axes[0], drafting.readout_axes[1], &u, &v);
    const double dx = (point[0] - reference[0]) / scale, dy = (point[1] - reference[1]) / scale;
    format_string(text, x, y, dx, dy, std::hypot(dx, dy), u / scale, v / scale);
    return 1;
}

void format_string(wide_destination text, double x, double y, double dx, double dy, double length, double lx,
                   double ly) {
    std::string readout = "X=" + five_digits(x) + " Y=" + five_digits(y) + " DX=" + five_digits(dx) +
                          " DY=" + five_digits(dy) + " L=" + five_digits(length);
    if (!free_drafting()) readout += " LX=" + five_digits(lx) + " LY=" + five_digits(ly);
    kov_wsprintf(text, "%s", readout.c_str());
}

void bind_draft_convert_functions() {
    if (!bound::draft_convert_point) bound::draft_convert_point.bind(draft_convert_point);
}
