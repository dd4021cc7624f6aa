#include "graphics/displaylist/record_table.h"

#include "base/text_conversions.h"
#include "graphics/colours.h"
#include "graphics/displaylist/item_taker.h"
#include "graphics/displaylist/line_buffers.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/recorder_state.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/settings.h"
#include "graphics/view_calls.h"
#include "math/linear_systems.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cwchar>
#include <limits>
#include <type_traits>
#include <utility>
#include <vector>

namespace {

disp_list *list() {
    return recorder().list;
}

struct mapped_point {
    float_point at;
    explicit mapped_point(const float *recorded) { recorder().map(recorded, at); }
};

// Attributes wait until something is drawn with them.
dl_drawing_context &context_to_change() {
    return recorder().is_sorted ? recorder().sorting_key : recorder().pending;
}

// What a list from all sides may cover, however it is turned: the cube around its sphere.
void find_turned_box(const outline box, const double *view_matrix, outline out) {
    outline seen;
    copy_outline(box, seen);
    outline_x_matrix4(view_matrix, seen, seen);
    double radius = 0;
    for (int axis = 0; axis < 3; ++axis)
        radius += (seen[axis + 3] - seen[axis]) * (seen[axis + 3] - seen[axis]) / 4;
    radius = std::sqrt(radius);
    for (int axis = 0; axis < 3; ++axis) {
        const double middle = (seen[axis] + seen[axis + 3]) / 2;
        out[axis] = middle - radius;
        out[axis + 3] = middle + radius;
    }
}

void append_points(dl_item_kind kind, std::initializer_list<const float *> points, bool widens = true) {
    std::array<std::array<float, 3>, 3> data;
    int count = 0;
    for (const float *const one : points) {
        std::copy_n(one, 3, data[count++].data());
        if (widens) recorder().widen(one);
    }
    dl_append_token(list(), kind, count, sizeof(float_point), data.data());
}

// Areas and texts cover the lines before them, which may still be buffered.
void begin_covering_item() {
    if (!recorder().is_sorted) dl_record_multi_lines();
    dl_flush_item_context();
}
void append_bare(dl_item_kind kind) {
    dl_append_token(list(), kind, 0, 0, nullptr);
}

// What isn't known before it is played: triangles of applications, attached lists as they are then, and so on.
void reach_anywhere() {
    list()->pixel_reach = std::numeric_limits<double>::infinity();
}

bool can_be_lines(const auto &arc) {
    return arc.radius > 0 && std::isfinite(arc.radius) && std::isfinite(arc.center[0] + arc.center[1] + arc.center[2]);
}

// In pixels: no character is wider than it is high.
double reach_of_text(const wchar_t *characters) {
    return std::max(get_default_char_height(), get_char_height()) * (std::wcslen(characters) + 1);
}

void append_with_characters(dl_item_kind kind, const auto &head, const wchar_t *characters) {
    dl_append_data(list(), kind, head, std::span<const wchar_t>(characters, std::wcslen(characters) + 1));
}

// The point that a matrix shows at a place. With perspective, x and y are divided by w, which the point gives.
void find_point_seen_at(const float *place, const matrix4 matrix, float *out) {
    constexpr double least_pivot = 1e-12;
    double equations[9], point[3];
    for (int axis = 0; axis < 3; ++axis) {
        const double divided = axis < 2 ? place[axis] : 0;
        for (int i = 0; i < 3; ++i)
            equations[3 * axis + i] = matrix[4 * i + axis] - divided * matrix[4 * i + 3];
        point[axis] = (axis < 2 ? divided * matrix[15] : place[axis]) - matrix[12 + axis];
    }
    const bool is_there = solvelin_tol(3, equations, point, least_pivot) == 0;
    for (int axis = 0; axis < 3; ++axis)
        out[axis] = is_there ? static_cast<float>(point[axis]) : place[axis];
}

// What comes in window coordinates: the view, and the part of the model that is drawn, are behind it already.
struct seen_point {
    float_point at;
    explicit seen_point(const float *seen) {
        const recorder_state &state = recorder();
        if (state.makes_3d_list) {
            find_point_seen_at(seen, get_view_matrix(state.window), at);
            state.map(at, at);
        } else {
            map_point(state.to_view_of_list, seen, at);
        }
    }
};

void append_device_text(dl_item_kind kind, const float *position, const wchar_t *characters) {
    begin_covering_item();
    const recorder_state &state = recorder();
    dl_text_data data{};
    std::copy_n(seen_point(position).at, 3, data.position);
    state.widen_by_pixels(data.position, reach_of_text(characters));
    append_with_characters(kind, data, characters);
}

// The characters, and room for others behind them or in front of them.
struct text_bytes {
    std::string bytes;
    int first_length, second_length;

    text_bytes(const wchar_t *characters, int layout, int room) : bytes(to_narrow(characters)) {
        const int length = static_cast<int>(bytes.size());
        bytes.resize((length + 3) & ~3);
        bytes.insert(layout == 2 ? 0 : bytes.size(), room, '\0');
        first_length = layout == 2 ? -room : length;
        second_length = layout == 2 ? length : layout == 1 ? -room : 0;
    }
};

float real(double value) {
    return static_cast<float>(value);
}

// Each item becomes a token of the list, with the data that tokens.h tells.
class list_recorder final : public item_taker {
public:
    void color(int color) override { context_to_change().color = color; }
    void text_color(int color) override { context_to_change().text_color = color; }
    void draw_mode(int mode) override { context_to_change().draw_mode = mode; }
    void line_style(int slot) override { context_to_change().line_style = slot; }
    void line_width(double width) override { context_to_change().line_width = width; }
    void disp_mode(int mode) override {
        context_to_change().disp_mode = mode;
        context_to_change().has_disp_mode = true;
    }
    void wire_color(const ::color *element) override {
        if (!element) return reset_wire_color();
        dl_record_multi_lines();
        recorder().written.has_disp_mode = false;
        const ::color &c = *element;
        dl_append_data(list(), dl_set_wire_color,
                       dl_wire_color_data{real(c.red), real(c.green), real(c.blue), real(c.ambient), real(c.diffuse),
                                          real(c.specular), real(c.shininess), real(c.transparency), c.color_id,
                                          c.threshold});
    }
    void reset_wire_color() override {
        dl_record_multi_lines();
        recorder().written.has_disp_mode = false;
        append_bare(dl_reset_wire_color);
    }

    // Lists inside lists.

    void view_matrix(const double *matrix) override {
        dl_record_multi_lines();
        dl_matrix_data data;
        matrix4_double_float(matrix, data.matrix);
        dl_append_data(list(), dl_viewmatrix, data);
    }
    void complex_entry(const dl_complex_entry_data &entry, const double *view_matrix) {
        reach_anywhere();
        dl_record_multi_lines();
        dl_append_data(list(), dl_complex_entry, entry);
        const disp_list *const inner = list_of_complex_entry(entry);
        if (!inner || !(inner->box[0] <= inner->box[3]) || std::isnan(inner->box[1])) return;
        outline covered;
        copy_outline(inner->box, covered);
        if (entry.list_kind == dl_kind::from_all_sides) find_turned_box(inner->box, view_matrix, covered);
        update_outline(list()->box, covered, 0);
    }

    // Lines go into buffers.

    void line(const float *from, const float *to) override {
        dl_flush_context();
        dl_buffer_line(from, to);
    }
    void lines(const float_point *starts, const float_point *ends, int count) override {
        dl_flush_context();
        for (int i = 0; i < count; ++i)
            dl_buffer_line(starts[i], ends[i]);
    }
    void polylines(const float_point *points, const int *counts, int polyline_count) override {
        dl_flush_context();
        dl_buffer_polylines(points, counts, polyline_count);
    }
    void move(const float *point) override {
        dl_flush_context();
        dl_buffer_move(point);
    }
    void draw(const float *point) override {
        dl_flush_context();
        dl_buffer_draw(point);
    }

    // Boxes and filled shapes.

    void box(const float *a, const float *b) override {
        dl_flush_item_context();
        append_points(dl_drawbox, {mapped_point(a).at, mapped_point(b).at});
    }
    void filled_box(const float *a, const float *b) override {
        begin_covering_item();
        append_points(dl_drawfilledbox, {mapped_point(a).at, mapped_point(b).at});
    }
    void cleared_box(const float *a, const float *b) override { // which stands in window coordinates
        dl_record_multi_lines();                                // it clears the lines before it
        dl_flush_item_context();
        append_points(dl_clearblock, {seen_point(a).at, seen_point(b).at});
    }
    void clipping(const float *a, const float *b) override {
        dl_record_multi_lines();
        append_points(dl_setclipping, {mapped_point(a).at, mapped_point(b).at}, false);
    }
    void clipping_end() override {
        dl_record_multi_lines();
        append_bare(dl_resetclipping);
    }
    void filled_triangle(const float *a, const float *b, const float *c) override {
        begin_covering_item();
        append_points(dl_drawfilledtriangle, {mapped_point(a).at, mapped_point(b).at, mapped_point(c).at});
    }
    void filled_polygon(const float_point *corners, int count, int fill_color, int edge_color) override {
        begin_covering_item();
        std::vector<std::array<float, 3>> mapped(count);
        for (int i = 0; i < count; ++i) {
            recorder().map(corners[i], mapped[i].data());
            recorder().widen(mapped[i].data());
        }
        dl_append_data(list(), dl_drawfilledpoly, dl_polygon_data{fill_color, edge_color},
                       std::span<const std::array<float, 3>>(mapped));
    }
    void filled_circle(const float *given, double radius, double least_pixel_radius) override {
        begin_covering_item();
        const mapped_point center(given);
        const dl_filled_circle_data data{.center = {center.at[0], center.at[1], center.at[2]},
                                         .radius = real(radius * get_matrix4_scale(recorder().matrix)),
                                         .least_pixel_radius = real(least_pixel_radius)};
        recorder().widen(data.center, data.radius);
        recorder().widen_by_pixels(data.center, data.least_pixel_radius);
        dl_append_data(list(), dl_filled_circle, data);
    }

    // Curves.

    void arc(const float_arc &given) override {
        const double *const matrix = recorder().matrix;
        const float_arc arc = placed_arc(given, matrix);
        if ((recorder().checks_overlaps || !stays_arc(given, matrix)) && can_be_lines(arc)) {
            vector *points;
            const double scale = pixels_per_unit(get_view_matrix(recorder().window));
            const int count = tessellate_placed_arc(&given, scale, matrix, nullptr, &points);
            dl_flush_context();
            dl_buffer_mapped_polyline(points, count);
            return;
        }
        dl_flush_item_context();
        recorder().widen(arc.center, arc.radius);
        dl_append_data(list(), dl_putarc, arc);
    }
    void arc_in_space(const float_arc_z &arc) override {
        const double *const matrix = recorder().matrix, scale = get_matrix4_scale(matrix);
        if (recorder().checks_overlaps && can_be_lines(arc)) {
            vector *points;
            const int count = tessellate_arc3(&arc, scale, matrix, nullptr, &points);
            dl_flush_context();
            dl_buffer_mapped_polyline(points, count);
            return;
        }
        dl_flush_item_context();
        dl_arc3_data data{};
        data.radius = arc.radius;
        std::copy_n(arc.center, 3, data.center);
        data.start_angle = arc.start_angle;
        data.end_angle = arc.end_angle;
        std::copy_n(arc.z_axis, 3, data.z_axis);
        std::copy_n(arc.end1, 3, data.end1);
        std::copy_n(arc.end2, 3, data.end2);
        std::copy_n(matrix, 16, data.matrix);
        recorder().widen(mapped_point(arc.center).at, real(arc.radius * scale));
        dl_append_data(list(), dl_arc3, data);
    }
    void ellipse(const double *radii, const double *given, int mark) override {
        dl_flush_item_context();
        matrix4 place;
        matrix4_x_matrix4(given, recorder().matrix, place);
        dl_ellipse_data data{.radii = {real(radii[0]), real(radii[1])}, .matrix = {}, .mark = mark};
        std::copy_n(place, 16, data.matrix);
        recorder().widen(data.matrix + 12, real(std::max(radii[0], radii[1]) * get_matrix4_scale(place)));
        dl_append_data(list(), dl_ellipse, data);
    }
    void star(const float *given) override {
        constexpr double star_reach = 10;
        dl_flush_item_context();
        const mapped_point center(given);
        recorder().widen_by_pixels(center.at, star_reach);
        append_points(dl_star, {center.at}, false);
    }

    // Texts.

    void horizontal_text(const float *position, const wchar_t *characters) override {
        append_device_text(dl_hortext, position, characters);
    }
    void vertical_text(const float *position, const wchar_t *characters) override {
        append_device_text(dl_vertext, position, characters);
    }
    void text_entity(const text &record, const stroke_text_entry &layout) override {
        begin_covering_item();
        const recorder_state &state = recorder();
        const text_bytes stored(record.text, state.text_layout, state.text_room);
        dl_text_entity_data data{};
        data.layout = state.text_layout;
        data.flags = record.flags;
        data.value_a = record.value_a;
        data.value_b = record.value_b;
        data.font_id = record.font_id;
        std::copy_n(seen_point(as_floats(record.position).point).at, 3, data.position);
        data.height = real(record.height);
        data.rotation_angle = real(record.rotation_angle);
        data.width_factor = real(record.width_factor);
        data.slant_angle = real(record.slant_angle);
        data.thickness = real(record.thickness);
        data.box_height = real(layout.box_height);
        data.cap_height = real(layout.cap_height);
        device_box box;
        for (int corner = 0; corner < 4; ++corner) {
            std::copy_n(seen_point(as_floats(layout.corners[corner]).point).at, 3, data.corners[corner]);
            box.add(data.corners[corner]);
        }
        std::copy_n(box.data(), 6, data.box);
        data.check = layout.check;
        data.first_length = stored.first_length;
        data.second_length = stored.second_length;
        state.widen_by_box(data.box);
        dl_append_data(list(), dl_text_entity, data, std::span<const char>(stored.bytes));
    }

    // Drawing that keeps its size.

    void zoom_mode(int mode) override {
        dl_record_multi_lines();
        if (mode != ::zoom_mode::normal) reach_anywhere(); // what keeps its size moves when the window zooms
        dl_append_data(list(), dl_set_invariance, mode);
    }
    void reference_point(const float *point) override {
        constexpr float no_point = static_cast<float>(1 / 1e-9);
        dl_record_multi_lines();
        append_points(dl_set_invar_ref_point, {point[0] == no_point ? point : mapped_point(point).at}, false);
    }
    void mark(const float *center, int type, double size) override {
        dl_flush_item_context();
        const mapped_point at(center);
        recorder().widen_by_pixels(at.at, size);
        dl_append_data(list(), dl_zi_primitive, dl_zi_primitive_data{{at.at[0], at.at[1], at.at[2]}, type, real(size)});
    }
    void text_at_mark(const float *point, const wchar_t *characters) override {
        begin_covering_item();
        const mapped_point at(point);
        recorder().widen_by_pixels(at.at, reach_of_text(characters));
        append_with_characters(dl_zi_text, dl_zi_text_data{{at.at[0], at.at[1], at.at[2]}, zi_text}, characters);
    }

    // What belongs to shading.

    void clip_plane(int plane, int value, const double *direction, double offset) {
        dl_append_data(list(), dl_clip_plane,
                       dl_clip_plane_data{plane, value, {direction[0], direction[1], direction[2]}, offset});
    }
    void triangles(const char *bytes) {
        reach_anywhere();
        dl_append_token(list(), dl_triangles, 1, 24, bytes);
    }
    void triangle_array(const void *address) {
        reach_anywhere();
        dl_append_data(list(), dl_triangle_array, address);
    }
    void triangle_block(const shaded_block &block) {
        reach_anywhere();
        dl_triangle_block_data data{};
        std::copy_n(block.place, 12, data.matrix);
        data.second_word = block.second;
        data.first_word = block.first;
        data.triangles = block.triangles;
        dl_append_data(list(), dl_triangle_block, data);
    }
    void transform(const char *bytes) { dl_append_token(list(), dl_transform, 1, 48, bytes); }
    void orientation(const double *matrix) { dl_append_token(list(), dl_load_orientation, 1, sizeof(matrix4), matrix); }
    void window_reset() { append_bare(dl_reset_window); }
    void transparency_override(double value) { dl_append_data(list(), dl_trans_override, real(value)); }
    void cleared_depth(double value) { dl_append_data(list(), dl_clear_zbuffer, real(value)); }

    // What belongs to clumps.

    void deleted_mark(int mark) { dl_append_data(list(), DL_ATTR_ITEM_DELETED, mark); }
    void clump_color(int color) { dl_append_data(list(), DL_ATTR_COLOR_OVERRIDE, color); }
    void clump_end() {
        dl_record_multi_lines();
        append_bare(DL_ATTR_END_OF_CLUMP);
    }
} the_recorder;

// Calls a function of the recorder with the arguments of kov_dl_record_item: addresses of what the function takes, or
// what it takes itself where that is an address.
using addressed_call = void (*)(const void *first, const void *second, const void *third, const void *fourth);

template <class Value> Value value_at(const void *argument) {
    if constexpr (std::is_pointer_v<Value>)
        return static_cast<Value>(argument);
    else
        return *static_cast<const std::remove_reference_t<Value> *>(argument);
}

template <auto record> struct addressed;
template <class... Values, void (list_recorder::*record)(Values...)> struct addressed<record> {
    static void call(const void *first, const void *second, const void *third, const void *fourth) {
        const void *const arguments[] = {first, second, third, fourth};
        const auto pass = [&]<std::size_t... i>(std::index_sequence<i...>) {
            (the_recorder.*record)(value_at<Values>(arguments[i])...);
        };
        pass(std::index_sequence_for<Values...>());
    }
};

constexpr auto table = [] {
    using to = list_recorder;
    std::array<addressed_call, dl_item_kinds> by_kind{};
    by_kind[dl_viewmatrix] = addressed<&to::view_matrix>::call;
    by_kind[dl_complex_entry] = addressed<&to::complex_entry>::call;
    by_kind[dl_color] = addressed<&to::color>::call;
    by_kind[dl_textcolor] = addressed<&to::text_color>::call;
    by_kind[dl_drawmode] = addressed<&to::draw_mode>::call;
    by_kind[dl_linetype] = addressed<&to::line_style>::call;
    by_kind[dl_linewidth] = addressed<&to::line_width>::call;
    by_kind[dl_disp_mode] = addressed<&to::disp_mode>::call;
    by_kind[dl_set_wire_color] = addressed<&to::wire_color>::call;
    by_kind[dl_reset_wire_color] = addressed<&to::reset_wire_color>::call;
    by_kind[dl_putlin] = addressed<&to::line>::call;
    by_kind[dl_putarc] = addressed<&to::arc>::call;
    by_kind[dl_movepoint] = addressed<&to::move>::call;
    by_kind[dl_drawpoint] = addressed<&to::draw>::call;
    by_kind[dl_array_line] = addressed<&to::polylines>::call;
    by_kind[dl_hortext] = addressed<&to::horizontal_text>::call;
    by_kind[dl_vertext] = addressed<&to::vertical_text>::call;
    by_kind[dl_drawbox] = addressed<&to::box>::call;
    by_kind[dl_drawfilledbox] = addressed<&to::filled_box>::call;
    by_kind[dl_drawfilledtriangle] = addressed<&to::filled_triangle>::call;
    by_kind[dl_drawfilledpoly] = addressed<&to::filled_polygon>::call;
    by_kind[dl_clearblock] = addressed<&to::cleared_box>::call;
    by_kind[dl_setclipping] = addressed<&to::clipping>::call;
    by_kind[dl_resetclipping] = addressed<&to::clipping_end>::call;
    by_kind[dl_multi_line] = addressed<&to::lines>::call;
    by_kind[dl_multi_polyline] = addressed<&to::polylines>::call;
    by_kind[dl_text_entity] = addressed<&to::text_entity>::call;
    by_kind[DL_ATTR_ITEM_DELETED] = addressed<&to::deleted_mark>::call;
    by_kind[DL_ATTR_COLOR_OVERRIDE] = addressed<&to::clump_color>::call;
    by_kind[DL_ATTR_END_OF_CLUMP] = addressed<&to::clump_end>::call;
    by_kind[dl_ellipse] = addressed<&to::ellipse>::call;
    by_kind[dl_clip_plane] = addressed<&to::clip_plane>::call;
    by_kind[dl_triangles] = addressed<&to::triangles>::call;
    by_kind[dl_transform] = addressed<&to::transform>::call;
    by_kind[dl_load_orientation] = addressed<&to::orientation>::call;
    by_kind[dl_reset_window] = addressed<&to::window_reset>::call;
    by_kind[dl_triangle_array] = addressed<&to::triangle_array>::call;
    by_kind[dl_trans_override] = addressed<&to::transparency_override>::call;
    by_kind[dl_arc3] = addressed<&to::arc_in_space>::call;
    by_kind[dl_clear_zbuffer] = addressed<&to::cleared_depth>::call;
    by_kind[dl_star] = addressed<&to::star>::call;
    by_kind[dl_triangle_block] = addressed<&to::triangle_block>::call;
    by_kind[dl_set_invariance] = addressed<&to::zoom_mode>::call;
    by_kind[dl_set_invar_ref_point] = addressed<&to::reference_point>::call;
    by_kind[dl_zi_primitive] = addressed<&to::mark>::call;
    by_kind[dl_zi_text] = addressed<&to::text_at_mark>::call;
    by_kind[dl_filled_circle] = addressed<&to::filled_circle>::call;
    return by_kind;
}();
#ifndef __SANITIZE_ADDRESS__   // for the sanitizers, no function's address is a constant
constexpr int never_drawn = 5; // the kinds whose tokens only the lists themselves write, if anybody does
static_assert(std::ranges::count(table, nullptr) == never_drawn, "A kind of items isn't recorded");
#endif

} // namespace

item_taker &recording_taker() {
    return the_recorder;
}

void record_item_of_kind(dl_item_kind kind, const void *first, const void *second, const void *third,
                         const void *fourth) {
    const bool is_known = kind >= 0 && kind < dl_item_kinds;
    if (is_known && table[kind]) table[kind](first, second, third, fourth);
}
