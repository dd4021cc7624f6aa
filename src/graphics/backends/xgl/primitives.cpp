// Lines, arcs, filled shapes and texts of XGL windows, whose points have y up.
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/xgl/colours.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"

#include <algorithm>
#include <functional>
#include <numbers>
#include <span>

namespace {

// Flat shapes take these directions, so they lie in the plane of x and y, with z pointing the way
// of towards_eye.
constexpr xgl_directions plane_of_screen = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
constexpr float towards_eye[] = {0, 0, 1};
constexpr float whole_turn = 2 * std::numbers::pi_v<float>;

// One pen position serves all windows, since smi_move ignores its window: a move made for one
// window is also where smi_draw starts in another.
float_point current_point;

// What all lines begin with; they are posted at the end.
class line_drawing {
public:
    // The marker has to come before the first line, or a line that follows an arc could be lost.
    // Both steps run once for an object, however many times draw is called on it.
    explicit line_drawing(graph_window *window) : info(smi_info(window)) {
        smi_take_line_color(window);
        smi_draw_arc_marker(info);
    }
    // One post covers all that was drawn through the object. A temporary posts at the end of its
    // own statement, a named object when its block is left.
    ~line_drawing() { smi_post(info); }
    // A copy would post a second time when it is destroyed.
    line_drawing(const line_drawing &) = delete;

    void draw(const float_point *points, int count) const {
        const xgl_point_list line = {xgl_point_type::plain, nullptr, count, 0, points};
        xgl_multipolyline(info.context, 1, &line);
    }
    void draw(std::span<const xgl_point_list> lines) const {
        xgl_multipolyline(info.context, static_cast<int>(lines.size()), lines.data());
    }

private:
    // Not const, because the constructor clears arc_was_drawn through it.
    smi_window_info &info;
};

// The server draws one part of many lines while the next one is made.
void draw_segments(const line_drawing &drawing, const float_point *starts, const float_point *ends, int count) {
    // Lines go out in parts of at most this many: a count of 1200 gives parts of 500, 500 and 200.
    // A count of zero or less draws nothing.
    constexpr int most_at_once = 500;
    // Each entry of lines points into pairs, so both must stay in place until the part is drawn.
    // Being static, they are shared by all calls and overwritten by each part.
    static std::array<std::array<xgl_point, 2>, most_at_once> pairs;
    static std::array<xgl_point_list, most_at_once> lines;
    // A null start array stands for an empty group, whatever the count says. The ends are not
    // tested, so they must be there whenever the starts are.
    if (!starts) return;
    for (int done = 0; done < count; done += most_at_once) {
        const int part = std::min(count - done, most_at_once);
        for (int i = 0; i < part; ++i) {
            std::copy_n(starts[done + i], 3, pairs[i][0].position);
            std::copy_n(ends[done + i], 3, pairs[i][1].position);
            lines[i] = {xgl_point_type::plain, nullptr, 2, 0, pairs[i].data()};
        }
        drawing.draw(std::span(lines.data(), part));
    }
}

// The colour is read back from the context, so it is the one that was set there last. Callers take
// their colour first and ask afterwards.
xgl_color line_color(const smi_window_info &info) {
    return xgl_object_value_of<xgl_color>(info.context, xgl_line_color);
}

// Areas take the colour of lines from the material of surfaces.
void fill_with_line_color(smi_window_info &info) {
    xgl_object_set(info.context, {{xgl_front_color, line_color(info)}});
    // The front colour no longer comes from the material that was noted here, so the note is set
    // to a number that is no index.
    info.front_material = -1;
}
const smi_window_info &begin_filled(graph_window *window) {
    smi_take_line_color(window);
    fill_with_line_color(smi_info(window));
    return smi_info(window);
}

// Shapes are filled but in here: surfaces may follow.
template <class Draw> void draw_outline(const smi_window_info &info, Draw draw) {
    xgl_object_set(info.context, {{xgl_interior, xgl_outlined}});
    draw();
    xgl_object_set(info.context, {{xgl_interior, xgl_filled}});
}

// What all arcs and ellipses have in common.
template <class Draw> int draw_curve(graph_window *window, Draw draw) {
    smi_window_info &info = smi_info(window);
    smi_take_line_color(window);
    draw_outline(info, [&] { draw(info.context); });
    info.arc_was_drawn = 1;
    smi_post(info);
    return 0;
}

} // namespace

// Devices forget a line behind an arc, unless a point outside the window comes between them.
void smi_draw_arc_marker(smi_window_info &info) {
    // The flag is cleared at once, so a run of lines after an arc costs one marker and not one for
    // each line.
    if (!info.arc_was_drawn) return;
    info.arc_was_drawn = 0;
    // With 800 in place 1 and 600 in place 3 the point is (-800, -600), to the left of and below a
    // window that starts at 0.
    const xgl_point outside = {
        {static_cast<float>(-info.view.vdc_window[1]), static_cast<float>(-info.view.vdc_window[3]), 0}};
    xgl_multimarker(info.context, {xgl_point_type::plain, nullptr, 1, 0, &outside});
}

// Lines.

int smi_putlin(graph_window *window, const float_point a, const float_point b) {
    smi_trace(__func__);
    // The ends may lie anywhere in memory, but XGL wants the points of a line one behind the
    // other, so they are copied.
    const float_point ends[] = {{a[0], a[1], a[2]}, {b[0], b[1], b[2]}};
    line_drawing(window).draw(ends, 2);
    return 0;
}
int smi_move(graph_window *, const float_point p) {
    smi_trace(__func__);
    std::copy_n(p, 3, current_point);
    return 0;
}
int smi_draw(graph_window *window, const float_point p) {
    smi_trace(__func__);
    // The line must be drawn before the move, which overwrites its start. Calls in a row thus make
    // a connected path, though each piece is posted by itself.
    smi_putlin(window, current_point, p);
    return smi_move(window, p);
}
double smi_draw_cross(graph_window *window, const float_point a, const float_point b, const float_point c,
                      const float_point d) {
    smi_trace(__func__);
    smi_putlin(window, a, b);
    smi_putlin(window, c, d);
    return 0;
}

int smi_put_polyline(graph_window *window, const float_point *points, int count) {
    smi_trace(__func__);
    line_drawing(window).draw(points, count);
    return 0;
}
int smi_put_multi_polyline(graph_window *window, const float_point *points, const int *counts, int n) {
    // Kept between calls to save its memory. The entries point into the caller's array and are
    // used only within this call; the next one clears them first.
    static std::vector<xgl_point_list> lines;
    smi_trace(__func__);
    lines.clear();
    // The points of all lines follow one another. With counts of 3 and 2, the first line starts at
    // point 0 and the second at point 3. The step reads the count of the line just added and only
    // then goes on to the next.
    for (int i = 0; i < n; points += counts[i++])
        lines.push_back({xgl_point_type::plain, nullptr, counts[i], 0, points});
    line_drawing(window).draw(lines);
    return 0;
}
int smi_put_multi_line(graph_window *window, const float_point *starts1, const float_point *ends1,
                       const float_point *starts2, const float_point *ends2, int count1, int count2) {
    smi_trace(__func__);
    // Both groups share one object, so the colour is taken once and everything is posted together
    // at the end.
    const line_drawing drawing(window);
    draw_segments(drawing, starts1, ends1, count1);
    draw_segments(drawing, starts2, ends2, count2);
    return 0;
}

// While a model turns in two buffers, boxes are drawn with it. Those that are drawn inverted frame what is seen now.
int smi_draw_box(graph_window *window, const float_point a, const float_point b) {
    smi_trace(__func__);
    // The first corner comes again as the fifth point, which closes the frame.
    const float_point ring[] = {
        {a[0], a[1], a[2]}, {a[0], b[1], b[2]}, {b[0], b[1], a[2]}, {b[0], a[1], b[2]}, {a[0], a[1], a[2]}};
    const smi_window_info &info = smi_info(window);
    const line_drawing drawing(window); // in the mode of this moment
    const int drawn = xgl_object_value_of<int>(info.raster, xgl_draw_buffer),
              shown = xgl_object_value_of<int>(info.raster, xgl_display_buffer);
    // If drawing goes to buffer 1 while buffer 0 is shown, an inverted box is drawn into 0 and
    // drawing then returns to 1. Where both numbers are the same there is nothing to switch.
    const bool frames_shown = drawn != shown && info.draw_mode == draw_modes::invert;
    if (frames_shown) xgl_object_set(info.raster, {{xgl_draw_buffer, shown}});
    drawing.draw(ring, 5);
    if (frames_shown) xgl_object_set(info.raster, {{xgl_draw_buffer, drawn}});
    return 0;
}

// Arcs.

int smi_putarc(graph_window *window, const float_arc *arc) {
    smi_trace(__func__);
    // The angles are sorted, so 2 to 0.5 gives the same arc as 0.5 to 2. The names refer to the
    // members of the caller's arc and copy nothing.
    const auto [start, end] = std::minmax(arc->start_angle, arc->end_angle);
    // Equal angles mean a full circle, not an empty arc: 1.5 to 1.5 is drawn from 0 to a whole
    // turn.
    const bool is_circle = end - start <= 1e-9F;
    const xgl_arc drawn = {{arc->center[0], arc->center[1], arc->center[2]},
                           arc->radius,
                           is_circle ? 0 : start,
                           is_circle ? whole_turn : end};
    return draw_curve(window, [&](xgl_object *context) { xgl_multiarc(context, drawn, plane_of_screen); });
}

int smi_draw_ellipse(graph_window *window, const float_point centre, const float *box, double angle) {
    smi_trace(__func__);
    // The box holds two points of three coordinates each. With {10, 50, 0, 40, 30, 0} the extents
    // are 40 - 10 = 30 and 50 - 30 = 20, so the first point must have the larger y.
    const xgl_ellipse drawn = {{centre[0], centre[1], centre[2]},
                               {box[3] - box[0], box[1] - box[4]},
                               static_cast<float>(angle),
                               0,
                               whole_turn};
    return draw_curve(window, [&](xgl_object *context) { xgl_multi_elliptical_arc(context, drawn, plane_of_screen); });
}

// Filled shapes.

int smi_draw_filled_box(graph_window *window, const float_point lower_left, const float_point upper_right) {
    smi_trace(__func__);
    const smi_window_info &info = begin_filled(window);
    // XGL takes a corner and a size: (10, 20) to (50, 80) becomes a width of 40 and a height of
    // 60. The depth is that of the lower left corner alone.
    xgl_multirectangle(
        info.context,
        {{lower_left[0], lower_left[1], lower_left[2]}, upper_right[0] - lower_left[0], upper_right[1] - lower_left[1]},
        plane_of_screen);
    smi_post(info);
    return 0;
}
int smi_draw_filled_circ(graph_window *window, const float_point centre, double radius, int) {
    smi_trace(__func__);
    const smi_window_info &info = begin_filled(window);
    // One function serves both passes, so the outline runs exactly around the area.
    const auto draw = [&] { xgl_multicircle(info.context, centre, static_cast<float>(radius), plane_of_screen); };
    draw();
    draw_outline(info, draw);
    smi_post(info);
    return 0;
}
int smi_draw_filled_triangle(graph_window *window, const float_point a, const float_point b, const float_point c) {
    smi_trace(__func__);
    const smi_window_info &info = begin_filled(window);
    const float_point corners[] = {{a[0], a[1], a[2]}, {b[0], b[1], b[2]}, {c[0], c[1], c[2]}};
    xgl_polygon(info.context, towards_eye, {xgl_point_type::plain, nullptr, 3, 0, corners});
    smi_post(info);
    return 0;
}

int smi_draw_filled_poly(graph_window *window, const float_point *points, int count, int fill, int edge) {
    smi_trace(__func__);
    // Without points nothing is touched, not even the colours.
    if (count <= 0) return 0;
    smi_window_info &info = smi_info(window);
    smi_begin_drawing(info);
    const xgl_point_list boundary = {xgl_point_type::plain, nullptr, count, 0, points};
    // A negative fill means no area. The area comes before the edge, which would otherwise be
    // painted over.
    if (fill >= 0) {
        // This has to come first, as the next call reads the colour back from the context.
        smi_take_color(info, fill);
        fill_with_line_color(info);
        xgl_polygon(info.context, towards_eye, boundary);
    }
    // The edge is left out only if it equals a negative fill. Fill 5 with edge 2 draws both, fill
    // -1 with edge 2 just the outline, and -1 for both draws nothing.
    if (edge != fill || fill >= 0) {
        smi_take_color(info, edge);
        draw_outline(info, [&] { xgl_polygon(info.context, towards_eye, boundary); });
    }
    smi_post(info);
    return 0;
}

// The edge of the window is left out: there may be a frame.
int smi_clear_block(graph_window *window, const float_point lower_left, const float_point upper_right) {
    constexpr double margin = 1;
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    // Strips that still wait belong to the picture before the clearing; drawn later, they would
    // show up in the cleared block.
    smi_flush_batch();
    // A float beyond the range of int must not be converted, so values are first held within a
    // million either way. A NaN fails the comparison and becomes the lower limit.
    const auto whole = [](float value) { return static_cast<int>(value > -1e6F ? std::min(value, 1e6F) : -1e6F); };
    // With a viewport that ends at 600 and y from 400 to 500, the height is 100 and y is 600 - 500
    // = 100, so rows 100 to 200 are cleared.
    const int x = whole(lower_left[0]), width = whole(upper_right[0]) - x,
              height = whole(upper_right[1]) - whole(lower_left[1]),
              y = static_cast<int>(info.viewport[3]) - whole(upper_right[1]); // device coordinates run down
    // A copy, so that info.viewport still holds the full size for setting it back below.
    xgl_box area = info.viewport;
    area[0] = std::max<double>(x, info.viewport[0] + margin);
    area[1] = std::min<double>(x + width, info.viewport[1] - margin);
    area[2] = std::max<double>(y, info.viewport[2] + margin);
    area[3] = std::min<double>(y + height, info.viewport[3] - margin);
    // Blocks outside the window or with swapped corners end up empty here, before the viewport has
    // been changed.
    if (area[0] >= area[1] || area[2] >= area[3]) return 0;
    xgl_object_set(info.context, {{xgl_dc_viewport, area}});
    // The window's usual action is kept, but it must clear and must not switch buffers, since only
    // a part of the picture is replaced.
    smi_new_frame_with(info, (info.new_frame_action | xgl_clear) & ~xgl_switch_buffer);
    smi_post(info);
    // Set back only after the post, so that the clearing is sent while the small viewport holds.
    xgl_object_set(info.context, {{xgl_dc_viewport, info.viewport}});
    return 0;
}

// Texts.

int smi_write_text(graph_window *window, const float_point p, const wchar_t *text) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_begin_drawing(info);
    smi_take_color(info, get_color());
    // Texts have a colour of their own in XGL, so the line colour just taken is copied to it.
    xgl_object_set(info.context, {{xgl_text_color, line_color(info)}});
    xgl_stroke_text(info.context, text, p);
    smi_post(info);
    return 0;
}

// X11 draws the others.
static int draw_by_x11(graph_window *window, const float_point p, const std::function<void(const float_point)> &draw) {
    // This object must live until the text is drawn, so it is made first and goes only when the
    // function returns.
    const smi_drawing_by_x11 drawing(window);
    // In X11 y runs down: in a window 600 high, a y of 100 becomes 500.
    const float_point place = {p[0], static_cast<float>(window->device->height) - p[1], p[2]};
    x11_set_text_color(window, get_text_color());
    draw(place);
    return 0;
}
int smi_horchar(graph_window *window, const float_point p, const wchar_t *text) {
    smi_trace(__func__);
    return draw_by_x11(window, p, [=](const float_point place) { x11_horchar(window, place, text); });
}
int smi_write_text_using_font(graph_window *window, const float_point p, const wchar_t *text, int font) {
    smi_trace(__func__);
    return draw_by_x11(window, p,
                       [=](const float_point place) { x11_write_text_using_font(window, place, text, font); });
}
int smi_verchar(graph_window *, const float_point, const wchar_t *) { // texts that go up are drawn as lines
    smi_trace(__func__);
    return 0;
}
int smi_verchar_kludge(graph_window *) {
    smi_trace(__func__);
    return 0;
}
