#include "graphics/displaylist/record_table.h"

#include "base/text_conversions.h"
#include "graphics/colours.h"
#include "graphics/displaylist/line_buffers.h"
#include "graphics/displaylist/recorder_state.h"
#include "graphics/displaylist/view_lists.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/settings.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cwchar>
#include <limits>
#include <vector>

namespace {

// What an item gets.
struct item {
    dl_item_kind kind;
    const void *first, *second, *third, *fourth;
};

template <class Value> const Value &as(const void *argument) {
    return *static_cast<const Value *>(argument);
}
const float *point(const void *floats) {
    return static_cast<const float *>(floats);
}

struct mapped_point {
    float_point at;
    explicit mapped_point(const void *recorded) { recorder().map(point(recorded), at); }
};

disp_list *list() {
    return recorder().list;
}

// Attributes wait until something is drawn with them.

dl_drawing_context &context_to_change() {
    return recorder().is_sorted ? recorder().sorting_key : recorder().pending;
}

void record_attribute(const item &given) {
    dl_drawing_context &context = context_to_change();
    if (given.kind == dl_linewidth) {
        context.line_width = as<double>(given.first);
        return;
    }
    const int value = as<int>(given.first);
    if (given.kind == dl_color) context.color = value;
    if (given.kind == dl_textcolor) context.text_color = value;
    if (given.kind == dl_linetype) context.line_style = value;
    if (given.kind == dl_drawmode) context.draw_mode = value;
    if (given.kind == dl_disp_mode) {
        context.disp_mode = value;
        context.has_disp_mode = true;
    }
}

void record_wire_color(const item &given) {
    dl_record_multi_lines();
    recorder().written.has_disp_mode = false;
    if (given.kind == dl_reset_wire_color || !given.first) {
        dl_append_token(list(), dl_reset_wire_color, 0, 0, nullptr);
        return;
    }
    const auto &c = as<color>(given.first);
    const auto real = [](double value) { return static_cast<float>(value); };
    dl_append_data(list(), dl_set_wire_color,
                   dl_wire_color_data{real(c.red), real(c.green), real(c.blue), real(c.ambient), real(c.diffuse),
                                      real(c.specular), real(c.shininess), real(c.transparency), c.color_id,
                                      c.threshold});
}

// Lists inside lists.

void record_view_matrix(const item &given) {
    dl_record_multi_lines();
    dl_matrix_data data;
    matrix4_double_float(static_cast<const double *>(given.first), data.matrix);
    dl_append_data(list(), dl_viewmatrix, data);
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

void record_complex_entry(const item &given) {
    dl_record_multi_lines();
    const auto &entry = as<dl_complex_entry_data>(given.first);
    dl_append_data(list(), dl_complex_entry, entry);
    const disp_list *const inner = list_of_complex_entry(entry);
    if (!inner || !(inner->box[0] <= inner->box[3]) || std::isnan(inner->box[1])) return;
    outline covered;
    copy_outline(inner->box, covered);
    if (entry.list_kind == dl_kind::from_all_sides)
        find_turned_box(inner->box, static_cast<const double *>(given.second), covered);
    update_outline(list()->box, covered, 0);
}

// Lines go into buffers.

void record_line(const item &given) {
    dl_flush_context();
    dl_buffer_line(point(given.first), point(given.second));
}
void record_lines(const item &given) {
    dl_flush_context();
    for (int i = 0; i < as<int>(given.third); ++i)
        dl_buffer_line(point(given.first) + 3 * i, point(given.second) + 3 * i);
}
void record_polylines(const item &given) {
    dl_flush_context();
    dl_buffer_polylines(static_cast<const float_point *>(given.first), static_cast<const int *>(given.second),
                        as<int>(given.third));
}
void record_move(const item &given) {
    dl_flush_context();
    dl_buffer_move(point(given.first));
}
void record_draw(const item &given) {
    dl_flush_context();
    dl_buffer_draw(point(given.first));
}

// Boxes and filled shapes.

void append_points(dl_item_kind kind, std::initializer_list<const float *> points, bool widens = true) {
    std::array<std::array<float, 3>, 3> data;
    int count = 0;
    for (const float *const one : points) {
        std::copy_n(one, 3, data[count++].data());
        if (widens) recorder().widen(one);
    }
    dl_append_token(list(), kind, count, sizeof(float_point), data.data());
}

void record_box(const item &given) {
    dl_flush_item_context();
    append_points(given.kind, {mapped_point(given.first).at, mapped_point(given.second).at});
}
void record_cleared_box(const item &given) { // which stands in window coordinates
    dl_record_multi_lines();                 // it clears the lines before it
    dl_flush_item_context();
    append_points(given.kind, {point(given.first), point(given.second)});
}
void record_clipping(const item &given) {
    dl_record_multi_lines();
    append_points(given.kind, {mapped_point(given.first).at, mapped_point(given.second).at}, false);
}
void record_triangle(const item &given) {
    dl_flush_item_context();
    append_points(given.kind,
                  {mapped_point(given.first).at, mapped_point(given.second).at, mapped_point(given.third).at});
}

void record_polygon(const item &given) {
    dl_flush_item_context();
    const auto *const corners = static_cast<const float_point *>(given.first);
    const int count = as<int>(given.second);
    std::vector<std::array<float, 3>> mapped(count);
    for (int i = 0; i < count; ++i) {
        recorder().map(corners[i], mapped[i].data());
        recorder().widen(mapped[i].data());
    }
    const dl_polygon_data colors{as<int>(given.third), as<int>(given.fourth)};
    dl_append_data(list(), given.kind, colors, std::span<const std::array<float, 3>>(mapped));
}

void record_filled_circle(const item &given) {
    dl_flush_item_context();
    const mapped_point center(given.first);
    dl_filled_circle_data data{.center = {center.at[0], center.at[1], center.at[2]},
                               .radius =
                                   static_cast<float>(as<double>(given.second) * get_matrix4_scale(recorder().matrix)),
                               .least_pixel_radius = static_cast<float>(as<double>(given.third))};
    recorder().widen(data.center, data.radius);
    recorder().widen_by_pixels(data.center, data.least_pixel_radius);
    dl_append_data(list(), given.kind, data);
}

// Curves.

bool can_be_lines(const auto &arc) {
    return arc.radius > 0 && std::isfinite(arc.radius) && std::isfinite(arc.center[0] + arc.center[1] + arc.center[2]);
}

void record_arc(const item &given) {
    float_arc arc;
    const double scale = get_matrix4_scale(recorder().matrix);
    graph_arc_x_matrix4(&as<float_arc>(given.first), &arc, recorder().matrix, scale, 0);
    if (recorder().checks_overlaps && can_be_lines(arc)) {
        vector *points;
        int count;
        tesselate_f_arc(&arc, &points, &count);
        dl_flush_context();
        dl_buffer_mapped_polyline(points, count);
        return;
    }
    dl_flush_item_context();
    recorder().widen(arc.center, arc.radius);
    dl_append_data(list(), given.kind, arc);
}

void record_arc_in_space(const item &given) {
    const auto &arc = as<float_arc_z>(given.first);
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
    recorder().widen(mapped_point(arc.center).at, static_cast<float>(arc.radius * scale));
    dl_append_data(list(), given.kind, data);
}

void record_ellipse(const item &given) {
    dl_flush_item_context();
    const auto *const radii = static_cast<const double *>(given.first);
    matrix4 place;
    matrix4_x_matrix4(static_cast<const double *>(given.second), recorder().matrix, place);
    dl_ellipse_data data{};
    data.radii[0] = static_cast<float>(radii[0]);
    data.radii[1] = static_cast<float>(radii[1]);
    std::copy_n(place, 16, data.matrix);
    data.mark = as<int>(given.third);
    recorder().widen(data.matrix + 12, static_cast<float>(std::max(radii[0], radii[1]) * get_matrix4_scale(place)));
    dl_append_data(list(), given.kind, data);
}

void record_star(const item &given) {
    constexpr double star_reach = 10;
    dl_flush_item_context();
    const mapped_point center(given.first);
    recorder().widen_by_pixels(center.at, star_reach);
    append_points(given.kind, {center.at}, false);
}

// Texts.

// In pixels: no character is wider than it is high.
double reach_of_text(const wchar_t *characters) {
    return std::max(get_default_char_height(), get_char_height()) * (std::wcslen(characters) + 1);
}

void append_with_characters(dl_item_kind kind, const auto &head, const wchar_t *characters) {
    dl_append_data(list(), kind, head, std::span<const wchar_t>(characters, std::wcslen(characters) + 1));
}

// It comes in window coordinates, and a list from all sides has those of the model.
void record_device_text(const item &given) {
    dl_flush_item_context();
    const recorder_state &state = recorder();
    dl_text_data data{};
    std::copy_n(point(given.first), 3, data.position);
    if (state.makes_3d_list) {
        map_point(get_inv_view_matrix4_(state.window), data.position, data.position);
        state.map(data.position, data.position);
    }
    const auto *const characters = static_cast<const wchar_t *>(given.second);
    state.widen_by_pixels(data.position, reach_of_text(characters));
    append_with_characters(given.kind, data, characters);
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

void record_text_entity(const item &given) {
    dl_flush_item_context();
    const auto &record = as<text>(given.first);
    const auto &layout = as<stroke_text_entry>(given.second);
    const recorder_state &state = recorder();
    const text_bytes stored(record.text, state.text_layout, state.text_room);
    const auto real = [](double value) { return static_cast<float>(value); };
    dl_text_entity_data data{};
    data.layout = state.text_layout;
    data.flags = record.flags;
    data.value_a = record.value_a;
    data.value_b = record.value_b;
    data.font_id = record.font_id;
    std::copy_n(record.position, 3, data.position);
    data.height = real(record.height);
    data.rotation_angle = real(record.rotation_angle);
    data.width_factor = real(record.width_factor);
    data.slant_angle = real(record.slant_angle);
    data.thickness = real(record.thickness);
    data.box_height = real(layout.box_height);
    data.cap_height = real(layout.cap_height);
    device_box box;
    for (int corner = 0; corner < 4; ++corner) {
        std::copy_n(layout.corners[corner], 3, data.corners[corner]);
        box.add(data.corners[corner]);
    }
    std::copy_n(box.data(), 6, data.box);
    data.check = layout.check;
    data.first_length = stored.first_length;
    data.second_length = stored.second_length;
    state.widen_by_box(data.box);
    dl_append_data(list(), given.kind, data, std::span<const char>(stored.bytes));
}

// Drawing that keeps its size.

void record_zoom_mode(const item &given) {
    dl_record_multi_lines();
    dl_append_data(list(), given.kind, as<int>(given.first));
}
void record_reference_point(const item &given) {
    constexpr float no_point = static_cast<float>(1 / 1e-9);
    dl_record_multi_lines();
    const bool is_set = point(given.first)[0] != no_point;
    append_points(given.kind, {is_set ? mapped_point(given.first).at : point(given.first)}, false);
}
void record_mark(const item &given) {
    dl_flush_item_context();
    const mapped_point at(given.first);
    recorder().widen_by_pixels(at.at, as<double>(given.third));
    dl_append_data(list(), given.kind,
                   dl_zi_primitive_data{{at.at[0], at.at[1], at.at[2]},
                                        as<int>(given.second),
                                        static_cast<float>(as<double>(given.third))});
}
void record_text_at_mark(const item &given) {
    dl_flush_item_context();
    const mapped_point at(given.first);
    const auto *const characters = static_cast<const wchar_t *>(given.second);
    recorder().widen_by_pixels(at.at, reach_of_text(characters));
    append_with_characters(given.kind, dl_zi_text_data{{at.at[0], at.at[1], at.at[2]}, zi_text}, characters);
}

// What belongs to shading.

void record_clip_plane(const item &given) {
    dl_clip_plane_data data{};
    data.plane = as<int>(given.first);
    data.value = as<int>(given.second);
    std::copy_n(static_cast<const double *>(given.third), 3, data.direction);
    data.offset = as<double>(given.fourth);
    dl_append_data(list(), given.kind, data);
}
template <int size> void record_bytes(const item &given) {
    dl_append_token(list(), given.kind, 1, size, given.first);
}
void record_triangle_block(const item &given) {
    const auto &block = as<shaded_block>(given.first);
    dl_triangle_block_data data{};
    std::copy_n(block.place, 12, data.matrix);
    data.second_word = block.second;
    data.first_word = block.first;
    data.triangles = block.triangles;
    dl_append_data(list(), given.kind, data);
}
void record_real(const item &given) {
    dl_append_data(list(), given.kind, static_cast<float>(as<double>(given.first)));
}
void record_address(const item &given) {
    dl_append_data(list(), given.kind, given.first);
}
void record_whole(const item &given) {
    dl_append_data(list(), given.kind, as<int>(given.first));
}
void record_bare(const item &given) {
    dl_append_token(list(), given.kind, 0, 0, nullptr);
}
void record_bare_behind_lines(const item &given) {
    dl_record_multi_lines();
    record_bare(given);
}

using record_function = void (*)(const item &);

// What isn't known before it is played: the triangles of applications, and attached lists as they are then.
template <record_function record> void record_anywhere(const item &given) {
    recorder().list->pixel_reach = std::numeric_limits<double>::infinity();
    record(given);
}

constexpr struct {
    dl_item_kind kind;
    record_function record;
} functions[] = {
    {dl_viewmatrix, record_view_matrix},
    {dl_complex_entry, record_anywhere<record_complex_entry>},
    {dl_color, record_attribute},
    {dl_textcolor, record_attribute},
    {dl_drawmode, record_attribute},
    {dl_linetype, record_attribute},
    {dl_linewidth, record_attribute},
    {dl_disp_mode, record_attribute},
    {dl_set_wire_color, record_wire_color},
    {dl_reset_wire_color, record_wire_color},
    {dl_putlin, record_line},
    {dl_putarc, record_arc},
    {dl_movepoint, record_move},
    {dl_drawpoint, record_draw},
    {dl_array_line, record_polylines},
    {dl_hortext, record_device_text},
    {dl_vertext, record_device_text},
    {dl_drawbox, record_box},
    {dl_drawfilledbox, record_box},
    {dl_drawfilledtriangle, record_triangle},
    {dl_drawfilledpoly, record_polygon},
    {dl_clearblock, record_cleared_box},
    {dl_setclipping, record_clipping},
    {dl_resetclipping, record_bare_behind_lines},
    {dl_multi_line, record_lines},
    {dl_multi_polyline, record_polylines},
    {dl_text_entity, record_text_entity},
    {DL_ATTR_ITEM_DELETED, record_whole},
    {DL_ATTR_COLOR_OVERRIDE, record_whole},
    {DL_ATTR_END_OF_CLUMP, record_bare_behind_lines},
    {dl_ellipse, record_ellipse},
    {dl_clip_plane, record_clip_plane},
    {dl_triangles, record_anywhere<record_bytes<24>>},
    {dl_transform, record_bytes<48>},
    {dl_load_orientation, record_bytes<sizeof(matrix4)>},
    {dl_reset_window, record_bare},
    {dl_triangle_array, record_anywhere<record_address>},
    {dl_trans_override, record_real},
    {dl_arc3, record_arc_in_space},
    {dl_clear_zbuffer, record_real},
    {dl_star, record_star},
    {dl_triangle_block, record_anywhere<record_triangle_block>},
    {dl_set_invariance, record_zoom_mode},
    {dl_set_invar_ref_point, record_reference_point},
    {dl_zi_primitive, record_mark},
    {dl_zi_text, record_text_at_mark},
    {dl_filled_circle, record_filled_circle},
};

constexpr auto table = [] {
    std::array<record_function, dl_item_kinds> by_kind{};
    for (const auto &[kind, record] : functions)
        by_kind[kind] = record;
    return by_kind;
}();

} // namespace

void record_item_of_kind(dl_item_kind kind, const void *first, const void *second, const void *third,
                         const void *fourth) {
    const bool is_known = kind >= 0 && kind < dl_item_kinds;
    if (is_known && table[kind]) table[kind]({kind, first, second, third, fourth});
}
