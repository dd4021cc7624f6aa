/*
 * Gives applications simple calls that draw into the current window, and queries about a window
 * named by its id. The drawing calls pass their data on to the primitives, some after a range
 * check or a change of form, and single arcs, circles and polylines do so while recording is
 * paused. Setters answer the old value, so a callback can put it back before it returns. The
 * queries check the id first and answer -2 for one that isn't valid. Lights are translated into
 * one list that serves all windows.
 */
#include "graphics/draw/user_calls.h"

#include "base/growable_array.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <numbers>
#include <utility>
#include <vector>

namespace {

int in_user_display;

// The way from the centre of a sphere that two angles in degrees describe.
void set_way(double a, double b, double length, vector out) {
    // With both angles 0 the way is (0, 0, length); with a at 90 degrees it is (length, 0, 0),
    // whatever b is. A length of -1 turns the way round, so that it leads from the sphere towards
    // its centre.
    a *= std::numbers::pi / 180;
    b *= std::numbers::pi / 180;
    put_3d_vector(length * std::sin(a), length * std::sin(b) * std::cos(a), length * std::cos(b) * std::cos(a), out);
}

light_source describe(const light_entry &light) {
    light_source described = {};
    // The struct starts out zeroed and at most 31 characters are copied, so a longer name is cut
    // but still ends in a zero.
    std::wcsncpy(described.name, light.name, std::size(described.name) - 1);
    // A kind outside the known range is passed off as a spot, and therefore gets a position, a
    // direction and an angle below.
    described.kind = light.kind >= light_ambient && light.kind <= light_spot ? light.kind : int{light_spot};
    described.on = light.on;
    put_3d_vector(light.red, light.green, light.blue, described.color);
    const double *const angles = light.angles, *const further = light.device_parameters;
    if (described.kind >= light_point) set_way(angles[0], angles[1], light.position_factor, described.position);
    if (described.kind == light_directional) set_way(angles[0], angles[1], -1, described.direction);
    if (described.kind == light_spot) {
        set_way(further[0], further[1], -1, described.direction);
        // A stored 0.5 comes out as 45.
        described.spot_angle = further[2] * 90;
    }
    return described;
}

} // namespace

int in_user_graphic_display() {
    return in_user_display;
}
int set_in_user_graphic_display(int on) {
    return std::exchange(in_user_display, on);
}

// While an override is set, the answer is the override's colour and the new one isn't taken.
int kovgr_color(int color) {
    const int previous = get_color();
    set_color(color);
    return previous;
}
int kovgr_text_color(int color) {
    const int previous = get_text_color();
    set_text_color(color);
    return previous;
}
int kovgr_set_draw_mode(int mode) {
    return draw_mode(mode);
}

void kovgr_move_3d(const vector point) {
    g_move(point);
}
void kovgr_draw_3d(const vector point) {
    g_draw(point);
}

void kovgr_draw_polygon_2d(const double *x, const double *y, int count, int color) {
    // The buffer below has room for 100 points, so other counts have to leave before the loop
    // fills it.
    if (count < 1 || count > 100) return;
    vector points[100];
    for (int i = 0; i < count; ++i)
        put_3d_vector(x[i], y[i], 0, points[i]);
    draw_filled_poly(get_current_window_ptr(), points, count, color, get_color());
}

void kovgr_put_arc(const double *center, double radius, const double *start, const double *end) {
    qel_arc arc;
    if (!kovdev_to_kovr_arc(center, radius, start, end, &arc)) return;
    const paused_recording paused;
    // Declared after the pause and so destroyed before it: the old view is back by the time
    // recording resumes.
    const pushed_view_matrix identity(get_current_window_ptr(), nullptr);
    putarc(get_current_window_ptr(), &arc, center_mark::none);
}

void kovgr_put_circle(const vector center, double radius) {
    const paused_recording paused;
    putcirc(get_current_window_ptr(), center, radius, center_mark::none);
}

void kovgr_put_polyline(const vector *points, int count) {
    const paused_recording paused;
    put_polyline(get_current_window_ptr(), points, count);
}

void kovgr_put_multi_polylines(const vector *points, const int *counts, int polyline_count) {
    put_multi_polyline(points, counts, polyline_count);
}

int kovdev_to_kovr_arc(const double *center, double radius, const double *start, const double *end, qel_arc *arc) {
    // The negated form also turns away a radius that is NaN, which fails both comparisons.
    if (!(radius >= 1e-9 && radius <= 1e9)) return 0;
    qel_arc made = {};
    made.type = ent_arc;
    made.id = -1;
    made.flip = 1;
    made.radius = radius;
    put_3d_vector(center[0], center[1], 0, made.center);
    const auto set_end = [&](const double *towards, vector out, double &angle) {
        const double x = towards[0] - center[0], y = towards[1] - center[1], length = std::hypot(x, y);
        if (!(length > 0) || !std::isfinite(length)) return false;
        angle = std::atan2(y, x);
        // atan2 answers from -pi to pi; negative angles go up a full turn, so -90 degrees becomes
        // 270.
        if (angle < 0) angle += 2 * std::numbers::pi;
        put_3d_vector(center[0] + radius * x / length, center[1] + radius * y / length, 0, out);
        return true;
    };
    if (!set_end(start, made.end1, made.start_angle) || !set_end(end, made.end2, made.end_angle)) return 0;
    // Keeps the arc counter-clockwise: from 270 to 90 degrees the end becomes 450, a sweep of 180.
    // Equal directions keep equal angles.
    if (made.end_angle < made.start_angle) made.end_angle += 2 * std::numbers::pi;
    *arc = made;
    return 1;
}

int kov_get_viewport_size(int window_id, int *width, int *height) {
    if (!is_window_id_valid(window_id)) return -2;
    // The outline names the first and last pixel, hence the 1 added below: 0 to 799 is a width of
    // 800.
    const double *const box = get_pixel_outline(get_window_address(window_id));
    *width = static_cast<int>(box[3] - box[0]) + 1;
    *height = static_cast<int>(box[4] - box[1]) + 1;
    return 0;
}

int kov_get_light_sources(int window_id, int *count, light_source **lights) {
    static std::vector<light_source> described;
    // Happens even for an invalid window, so what an earlier call handed out is gone after any
    // call.
    described.clear();
    const bool exists = is_window_id_valid(window_id);
    if (exists)
        for (const light_entry &light : xar_elements(get_window_ptr(window_id)->drawing->lights))
            described.push_back(describe(light));
    if (count) *count = static_cast<int>(described.size());
    // Taken only once the list is complete, since growing can move its elements.
    if (lights) *lights = described.empty() ? nullptr : described.data();
    return exists ? 0 : -2;
}
