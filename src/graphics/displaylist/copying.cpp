#include "graphics/displaylist/copying.h"

#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/displaylist/validity.h"
#include "graphics/displaylist/view_lists.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <utility>
#include <vector>

namespace {

void record_item(window_ref *window, dl_item_kind kind, const void *first, const void *second, const void *third,
                 const void *fourth) {
    kov_dl_record_item(window, kind, first, second, third, fourth);
    if (kind == dl_viewmatrix) take_recorded_view(first); // so that its items are as they are seen now
}

// Drawing again.

struct as_vector {
    vector point;
    explicit as_vector(const void *floats) { std::copy_n(static_cast<const float *>(floats), 3, point); }
};
int integer(const void *value) {
    return *static_cast<const int *>(value);
}
double real(const void *value) {
    return *static_cast<const double *>(value);
}

class as_vectors {
public:
    as_vectors(const void *floats, int count) : points(count) {
        const auto *const from = static_cast<const float_point *>(floats);
        for (int i = 0; i < count; ++i)
            std::copy_n(from[i], 3, points[i].data());
    }
    operator const vector *() const { return reinterpret_cast<const vector *>(points.data()); }

private:
    std::vector<std::array<double, 3>> points;
};

void draw_arc(window_ref *window, const float_arc &seen) {
    qel_arc arc{};
    arc.type = ent_arc;
    arc.radius = seen.radius;
    std::copy_n(seen.center, 3, arc.center);
    arc.start_angle = seen.start_angle;
    arc.end_angle = seen.end_angle;
    if (std::fabs(arc.end_angle - arc.start_angle) < 1e-9) arc.end_angle = arc.start_angle + 2 * std::numbers::pi;
    for (int axis = 0; axis < 3; ++axis) {
        arc.end1[axis] = arc.center[axis] + arc.radius * seen.start_direction[axis];
        arc.end2[axis] = arc.center[axis] + arc.radius * seen.end_direction[axis];
    }
    putarc(window, &arc, center_mark::none);
}

void draw_arc_in_space(const float_arc_z &seen) {
    arc_z arc{};
    arc.type = ent_arc_z;
    arc.radius = seen.radius;
    std::copy_n(seen.center, 3, arc.center);
    std::copy_n(seen.z_axis, 3, arc.z_axis);
    std::copy_n(seen.end1, 3, arc.end1);
    std::copy_n(seen.end2, 3, arc.end2);
    arc.start_angle = seen.start_angle;
    arc.end_angle = seen.end_angle;
    showarcz(&arc);
}

void draw_ellipse_at(const double *radii, const matrix4 place, int mark) {
    conic ellipse{};
    ellipse.type = ent_ellipse;
    ellipse.a = radii[0];
    ellipse.b = radii[1];
    matrix4_to_matrix(place, ellipse.system);
    draw_ellipse(&ellipse, mark == center_mark::none ? center_mark::none : mark);
}

void draw_star(window_ref *window, const void *center) {
    constexpr vector axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    putstar(window, as_vector(center).point, axes, 10 / drawing_window(window)->combined_scale);
}

// An item, with the arguments as kov_dl_record_item takes them, through the call that once has drawn it.
void draw_item(window_ref *window, dl_item_kind kind, const void *first, const void *second, const void *third,
               const void *fourth) {
    const auto point = [](const void *floats) { return as_vector(floats); };
    switch (kind) {
    case dl_viewmatrix:
        return record_item(window, kind, first, second, third, fourth);
    case dl_color:
        return indep_set_color(window, integer(first));
    case dl_textcolor:
        return indep_set_text_color(window, integer(first));
    case dl_putlin:
        return putlin(window, point(first).point, point(second).point);
    case dl_putarc:
        return draw_arc(window, *static_cast<const float_arc *>(first));
    case dl_movepoint:
        return g_move(point(first).point);
    case dl_drawpoint:
        return g_draw(point(first).point);
    case dl_hortext:
        return horwchar_(window, point(first).point, static_cast<const wchar_t *>(second), 1);
    case dl_vertext: {
        float_point pixel;
        map_point(drawing_window(window)->pan_zoom_pixel, static_cast<const float *>(first), pixel);
        return indep_verchar(drawing_window(window), pixel, static_cast<const wchar_t *>(second));
    }
    case dl_drawbox:
        return draw_box(window, point(first).point, point(second).point);
    case dl_drawfilledbox:
        return draw_filled_box(window, point(first).point, point(second).point, get_color());
    case dl_drawfilledtriangle:
        return draw_filled_triangle(window, point(first).point, point(second).point, point(third).point, get_color());
    case dl_drawfilledpoly:
        return draw_clipped_poly(window, as_vectors(first, integer(second)), integer(second), integer(third),
                                 integer(fourth));
    case dl_clearblock:
        return clear_block(window, point(first).point, point(second).point);
    case dl_setclipping:
        set_hardware_clipping_(window, point(first).point, point(second).point);
        return;
    case dl_resetclipping:
        reset_hardware_clipping_(window);
        return;
    case dl_multi_line: {
        const int count = integer(third);
        return put_multi_line_(window, as_vectors(first, count), as_vectors(second, count), count);
    }
    case dl_multi_polyline: {
        const auto *const counts = static_cast<const int *>(second);
        int total = 0;
        for (int i = 0; i < integer(third); ++i)
            total += counts[i];
        return put_multi_polyline_(window, as_vectors(first, total), counts, integer(third));
    }
    case dl_text_entity:
        return stroke_text_entity(static_cast<text *>(const_cast<void *>(first)), text_drawing::normal);
    case dl_ellipse:
        return draw_ellipse_at(static_cast<const double *>(first), static_cast<const double *>(second), integer(third));
    case dl_arc3:
        return draw_arc_in_space(*static_cast<const float_arc_z *>(first));
    case dl_star:
        return draw_star(window, first);
    case dl_zi_primitive:
        return draw_zi_primitive(window, point(first).point, integer(second), real(third), nullptr);
    case dl_zi_text:
        return draw_zi_primitive(window, point(first).point, zi_text, 0, static_cast<const wchar_t *>(second));
    case dl_filled_circle:
        return draw_filled_circle(window, point(first).point, real(second), real(third));
    default:
        return apply_attribute(window, kind, first);
    }
}

// Which way items go, once copying is on.

struct {
    dl_item_taker selected = record_item;
    int is_on = 0;
    int interface_mode = 0;
} copying;

void tell_playback() {
    playback_state &play = playback();
    play.taker = copying.is_on ? copying.selected : nullptr;
    play.copies_settings = play.taker && play.taker != export_item;
}
void select(dl_item_taker taker) {
    copying.selected = taker;
    tell_playback();
}

} // namespace

void take_recorded_view(const void *recorded) {
    const playback_state &play = playback();
    matrix4 matrix;
    copy_matrix4(static_cast<const double *>(recorded), matrix);
    if (play.has_delta) matrix4_x_matrix4(matrix, play.delta, matrix);
    set_current_dl_transformation(matrix, nullptr, 1);
}

void apply_attribute(window_ref *window, dl_item_kind kind, const void *value) {
    switch (kind) {
    case dl_drawmode:
        draw_mode_(window, integer(value));
        return;
    case dl_linetype: {
        int reference = SOLIDFONT;
        get_ref_id(integer(value), &reference);
        return set_line_style_(window, reference, nullptr);
    }
    case dl_linewidth:
        return set_line_width(window, real(value));
    case dl_set_wire_color:
        set_wire_color_(static_cast<const color *>(value));
        return;
    case dl_reset_wire_color:
        return reset_wire_color_();
    case dl_disp_mode:
        kov_set_disp_mode(integer(value));
        return;
    case dl_set_invariance:
        kov_set_invariance(integer(value));
        return;
    case dl_set_invar_ref_point:
        return kov_set_invariance_ref_point(as_vector(value).point);
    default:
        return;
    }
}

void select_copy_play_table() {
    select(draw_item);
}
void select_record_play_table() {
    select(record_item);
}
void select_intf_play_table() {
    select(export_item);
}

int set_copying_engaged(int on) {
    const int before = std::exchange(copying.is_on, on);
    select(on ? draw_item : record_item);
    return before;
}
int get_copying_engaged() {
    return copying.is_on;
}

int set_dl_intf_mode(int mode) {
    copying.is_on = mode == 1;
    select(mode == 1 ? export_item : record_item);
    return std::exchange(copying.interface_mode, mode);
}
int get_dl_intf_mode() {
    return copying.interface_mode;
}

copying_text_now::copying_text_now(const void *clump) {
    copying.is_on = 1;
    playback().copied_text = clump;
    select(record_item);
}
copying_text_now::~copying_text_now() {
    playback().copied_text = nullptr;
    set_copying_engaged(0);
}

view_delta::view_delta(const disp_list *list, const double *view_matrix) : had_delta(playback().has_delta) {
    playback_state &play = playback();
    copy_matrix4(play.delta, before);
    play.has_delta = matrix4_not_identical(view_matrix, list->view_matrix, math_matrix_tolerance);
    if (play.has_delta) similar = matrix4_similar(view_matrix, list->view_matrix, play.delta);
}
view_delta::~view_delta() {
    playback().has_delta = had_delta;
    copy_matrix4(before, playback().delta);
}

// Whole lists.

int dl_copy_display_lists(disp_list *source, disp_list *target, int redraw) {
    constexpr int as_is = 0;
    const list_played_now playing(source);
    const list_in_use recorded(target);
    target->block_size = dl_3d_block_size;
    if (!disp_list_is_valid_(target)) restart_dl_list(target);
    dl_record_multi_lines();
    dl_graphics_context context;
    save_dl_graphics_context(&context);
    recording_dl_set();
    set_current_disp_list(target);
    {
        const copying_now copying;
        if (!redraw) select_record_play_table();
        disp_list_playback(source);
    }
    recording_dl_unset();
    restore_dl_graphics_context(&context);
    return as_is;
}

int copy_display_list(view *from, view *to, int redraw, int replace) {
    constexpr int impossible = 26, nothing_there = -1, views_differ = 114;
    const viewport *const from_viewport = get_viewport_from_view(from), *const to_viewport = get_viewport_from_view(to);
    if (!from_viewport || !to_viewport || from_viewport == to_viewport) return impossible;
    const kov_dl *const source = find_list(from, dl_id::viewport, 0), *const target = find_list(to, dl_id::viewport, 0);
    if (!source || !target) return impossible;
    if (!disp_list_is_valid_(source->list)) return nothing_there;
    if (disp_list_is_valid_(target->list) && !replace) return dl_answer::is_there;
    const view_delta delta(source->list, to->view_matrix);
    if (!delta.is_similar()) return views_differ;
    invalidate_disp_list_(target->list);
    copy_matrix4(to->view_matrix, target->list->view_matrix);
    const struct part_of_drawing {
        part_of_drawing() { set_drawing_a_part(1); }
        ~part_of_drawing() { set_drawing_a_part(0); }
    } part;
    return dl_copy_display_lists(source->list, target->list, redraw);
}
