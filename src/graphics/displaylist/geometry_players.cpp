// Lines, filled shapes, curves and texts. Their points are mapped to pixels here; device_drawing.h cuts and draws them.
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/displaylist/recorded_text.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// Drawing that keeps its size: only the way to the reference point is zoomed. The other way round than drawn, so that
// what follows maps the points as ever.
void keep_distances(const playback_state &play, float_point *points, int count) {
    vector reference, zoomed, shift;
    map_point(play.now.matrix, play.reference_point, reference);
    map_point(play.window->pan_zoom, reference, zoomed);
    vsub3(zoomed, reference, shift);
    for (int i = 0; i < count; ++i) {
        vector point;
        map_point(play.now.matrix, points[i], point);
        for (int axis = 0; axis < 3; ++axis)
            point[axis] += shift[axis];
        map_point(play.window->inverse_pan_zoom, point, point);
        map_point(play.inverse, point, points[i]);
    }
}

bool keeps_distances(const playback_state &play) {
    return play.zoom_mode == zoom_mode::converts_points && play.has_reference_point && !play.copies_settings;
}

} // namespace

void map_points(const playback_state &play, const float_point *recorded, int count, float_point *out, device_box *box) {
    if (play.now.mode > 0)
        map_points(play.combined, recorded, count, 1, out, division::limited_xy);
    else if (recorded != out)
        std::copy_n(recorded[0], 3 * count, out[0]);
    if (box) box->add(out, count);
}

void map_kept_points(const playback_state &play, const float_point *recorded, int count, float_point *out,
                     device_box *box) {
    if (keeps_distances(play)) {
        std::copy_n(recorded[0], 3 * count, out[0]);
        keep_distances(play, out, count);
        recorded = out;
    }
    map_points(play, recorded, count, out, box);
}

bool draws(const playback_state &play) {
    if (!*play.window->graphics_type) return false;
    dl_record_gcontext_changes(play.window);
    return true;
}

namespace {

const float_point *points_behind(const void *head) {
    return static_cast<const float_point *>(head);
}

// From an item with a matrix of its own to pixels.
void find_way_to_pixels(const playback_state &play, const float *of_item, matrix4 out) {
    matrix4_float_double(of_item, out);
    if (play.now.mode > 0) matrix4_x_matrix4(out, play.combined, out);
}

// Lines

int play_line(playback_state &play, dl_token *token) {
    const auto &recorded = token->data<dl_line_data>()->points;
    float_point pixels[2];
    map_kept_points(play, recorded, 2, pixels);
    if (play.taker)
        play.taker->line(pixels[0], pixels[1]);
    else if (draws(play))
        put_pixel_line(play.window, pixels[0], pixels[1]);
    std::copy_n(pixels[1], 3, play.current_point);
    std::copy_n(recorded[1], 3, play.export_point);
    return 0;
}

int play_move(playback_state &play, dl_token *token) {
    map_kept_points(play, token->data<float_point>(), 1, &play.current_point);
    if (play.taker) play.taker->move(play.current_point);
    return 0;
}

int play_draw(playback_state &play, dl_token *token) {
    float_point pixel;
    map_kept_points(play, token->data<float_point>(), 1, &pixel);
    if (play.taker)
        play.taker->draw(pixel);
    else if (draws(play))
        put_pixel_line(play.window, play.current_point, pixel);
    std::copy_n(pixel, 3, play.current_point);
    return 0;
}

// Most items of a large picture are out of sight when a part of it is seen, or too small to be seen in all of it.
bool is_out_of_sight(const playback_state &play, const bounding_sphere &sphere) {
    if (play.now.mode <= 0 || play.taker || play.is_perspective || keeps_distances(play)) return false;
    float_point center;
    map_point(play.combined, sphere.center, center);
    const double radius = sphere.radius * play.scale, *const seen = play.window->pixel_outline;
    return 2 * radius < 1 || center[0] + radius < seen[0] || center[0] - radius > seen[3] ||
           center[1] + radius < seen[1] || center[1] - radius > seen[4];
}

// The ends of a line follow each other in the list, and stand in two arrays for the device.
void map_lines(playback_state &play, const float_point *recorded, int count, float_point *starts, float_point *ends) {
    if (play.now.mode > 0 && !keeps_distances(play)) {
        map_points(play.combined, recorded, count, 2, starts, division::limited_xy);
        map_points(play.combined, recorded + 1, count, 2, ends, division::limited_xy);
        return;
    }
    float_point *const points = play.ends_for(2 * count);
    map_kept_points(play, recorded, 2 * count, points);
    for (int i = 0; i < count; ++i) {
        std::memcpy(starts[i], points[2 * i], sizeof(float_point));
        std::memcpy(ends[i], points[2 * i + 1], sizeof(float_point));
    }
}

int play_lines(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_multi_line_data>();
    if (is_out_of_sight(play, data.sphere)) return 0;
    const float_point *const recorded = points_behind(&data + 1);
    const int count = token->count / 2;
    float_point *const starts = play.points_for(2 * count), *const ends = starts + count;
    map_lines(play, recorded, count, starts, ends);
    const device_box box = box_around(starts, 2 * count);
    if (play.taker)
        play.taker->lines(starts, ends, count);
    else if (box.is_finite() && draws(play))
        put_pixel_lines(play.window, starts, ends, count, box.data());
    return 0;
}

int play_polylines(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_multi_polyline_data>();
    if (is_out_of_sight(play, data.sphere)) return 0;
    float_point *const pixels = play.points_for(token->count);
    device_box box;
    map_kept_points(play, data.points(), token->count, pixels, &box);
    if (play.taker)
        play.taker->polylines(pixels, data.counts(), data.polyline_count);
    else if (box.is_finite() && draws(play))
        put_pixel_polylines(play.window, pixels, data.counts(), data.polyline_count, box.data());
    return 0;
}

// Boxes and filled shapes

// Boxes and circles aren't turned with the view, as the device would do. It can't cut a rectangle that it clears
// either.
template <auto take, auto draw> int play_box(playback_state &play, dl_token *token) {
    const toolkit_maps pixels_on_device(play);
    float_point pixels[2];
    map_points(play, token->data<dl_line_data>()->points, 2, pixels);
    if (play.taker)
        (play.taker->*take)(pixels[0], pixels[1]);
    else if (draws(play))
        draw(play.window, pixels[0], pixels[1]);
    return 0;
}

int color_in_use(const playback_state &play) {
    return play.overriding.color == -1 ? get_color() : play.overriding.color;
}

int play_filled_triangle(playback_state &play, dl_token *token) {
    float_point pixels[3];
    map_points(play, token->data<dl_triangle_data>()->points, 3, pixels);
    if (play.taker)
        play.taker->filled_triangle(pixels[0], pixels[1], pixels[2]);
    else if (draws(play))
        fill_pixel_triangle(play.window, pixels, color_in_use(play));
    return 0;
}

int play_filled_polygon(playback_state &play, dl_token *token) {
    const auto *const colors = token->data<dl_polygon_data>();
    const bool overrides = play.overriding.color != -1;
    const int count = token->count, fill_color = overrides ? play.overriding.color : colors->fill_color,
              edge_color = overrides ? play.overriding.color : colors->edge_color;
    float_point *const pixels = play.points_for(count);
    map_kept_points(play, points_behind(colors + 1), count, pixels);
    if (play.taker)
        play.taker->filled_polygon(pixels, count, fill_color, edge_color);
    else if (draws(play))
        fill_pixel_polygon(play.window, pixels, count, fill_color, edge_color);
    return 0;
}

int play_filled_circle(playback_state &play, dl_token *token) {
    const toolkit_maps pixels_on_device(play);
    const auto &data = *token->data<dl_filled_circle_data>();
    const double least_radius = data.least_pixel_radius;
    double radius = data.radius;
    if (play.zoom_mode == zoom_mode::converts_points && !play.copies_settings)
        radius /= get_matrix4_scale(play.window->pan_zoom);
    if (play.now.mode > 0) radius *= play.scale;
    float_point center;
    map_kept_points(play, &data.center, 1, &center);
    if (play.taker) {
        play.taker->filled_circle(center, radius, least_radius);
    } else if (std::isfinite(radius) && draws(play)) {
        float_point points[most_circle_points];
        const int count = tesselate_circle(center, std::max(radius, least_radius), 1, points);
        const int color = get_draw_mode() == draw_modes::erase ? color_to_erase : color_in_use(play);
        fill_pixel_polygon(play.window, points, count, color, color);
    }
    return 0;
}

// What the device clips to

int play_clipping(playback_state &play, dl_token *token) {
    const toolkit_maps device_wants_pixels(play);
    float_point pixels[2];
    map_points(play, token->data<dl_line_data>()->points, 2, pixels);
    if (play.taker)
        play.taker->clipping(pixels[0], pixels[1]);
    else if (draws(play))
        play.window->functions.set_hardware_clipping(play.window, pixels[0], pixels[1]);
    return 0;
}

int play_clipping_end(playback_state &play, dl_token *) {
    if (play.taker)
        play.taker->clipping_end();
    else if (draws(play))
        play.window->functions.set_viewport(play.window);
    return 0;
}

// Curves

// Who takes the items gets an arc where it is round, as devices want it; lists have room for all.
void take_arc(const playback_state &play, const float_arc &recorded) {
    constexpr double finer = 8; // than on the screen, so that no corners are seen
    const vector normal = {recorded.normal[0], recorded.normal[1], recorded.normal[2]};
    const bool is_listed = play.taker == &recording_taker() && stays_arc(recorded, play.combined);
    if (is_listed || shows_round(play.combined, normal)) return play.taker->arc(placed_arc(recorded, play.combined));
    float_point *points;
    const int count = tessellate_placed_arc(&recorded, finer * play.scale, play.combined, &points, nullptr);
    play.taker->polylines(points, &count, 1);
}

// A view from afar has many arcs that hardly bend: they are lines, or nothing.
void put_seen_arc(graph_window *window, const float_arc &pixels) {
    constexpr double least_seen = 1, least_round = 5; // lengths
    const double length = pixels.radius * sweep_of(pixels);
    if (!std::isfinite(length)) return;
    if (length < least_seen) return trace_playing("Rejected one dot arc\n");
    if (length >= least_round) return put_pixel_arc(window, pixels);
    trace_playing("Substitued arc with straight line\n");
    float_point from, to;
    for (int axis = 0; axis < 3; ++axis) {
        from[axis] = pixels.center[axis] + pixels.radius * pixels.start_direction[axis];
        to[axis] = pixels.center[axis] + pixels.radius * pixels.end_direction[axis];
    }
    put_pixel_line(window, from, to);
}

void draw_arc(const playback_state &play, const float_arc &arc, const matrix4 view, const matrix4 to_pixels) {
    const vector normal = {arc.normal[0], arc.normal[1], arc.normal[2]};
    if (shows_round(view, normal))
        put_seen_arc(play.window, placed_arc(arc, to_pixels));
    else
        put_arc_in_view(play.window, arc, view, to_pixels);
}

int play_arc(playback_state &play, dl_token *token) {
    const float_arc &recorded = *token->data<float_arc>();
    const toolkit_maps pixels_on_device(play);
    if (play.taker)
        take_arc(play, recorded);
    else if (draws(play))
        draw_arc(play, recorded, play.now.matrix, play.combined);
    return 0;
}

int play_ellipse(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_ellipse_data>();
    const double radii[] = {data.radii[0], data.radii[1]};
    matrix4 place, to_pixels;
    matrix4_float_double(data.matrix, place);
    find_way_to_pixels(play, data.matrix, to_pixels);
    if (play.taker)
        play.taker->ellipse(radii, to_pixels, data.mark);
    else if (draws(play))
        put_pixel_ellipse(play.window, radii[0], radii[1], get_matrix4_scale(place) * play.scale, to_pixels);
    return 0;
}

void map_arc_in_space(const float_arc_z &arc, const matrix4 matrix, float_arc_z *out) {
    *out = arc;
    const double scale = get_matrix4_scale(matrix);
    out->radius = static_cast<float>(arc.radius * scale);
    map_point(matrix, arc.center, out->center);
    map_point(matrix, arc.end1, out->end1);
    map_point(matrix, arc.end2, out->end2);
    vector axis = {arc.z_axis[0], arc.z_axis[1], arc.z_axis[2]};
    direction_x_matrix4(matrix, axis, axis);
    const double side = vol(matrix, matrix + 4, matrix + 8) < 0 ? -1 : 1; // a mirrored arc runs the other way round
    for (int i = 0; i < 3; ++i)
        out->z_axis[i] = static_cast<float>(side * axis[i] / scale);
}

float_arc as_float_arc(const float_arc_z &arc) {
    const double start = std::min(arc.start_angle, arc.end_angle), end = std::max(arc.start_angle, arc.end_angle);
    vector x, y, z = {arc.z_axis[0], arc.z_axis[1], arc.z_axis[2]};
    for (int axis = 0; axis < 3; ++axis)
        x[axis] = double{arc.end1[axis]} - arc.center[axis];
    normalize_vector(x, x);
    normalize_vector(z, z);
    cross(z, x, y);
    float_arc out = {};
    out.radius = arc.radius;
    out.start_angle = static_cast<float>(start);
    out.end_angle = static_cast<float>(end);
    for (int axis = 0; axis < 3; ++axis) {
        out.center[axis] = arc.center[axis];
        out.start_direction[axis] = static_cast<float>(std::cos(start) * x[axis] + std::sin(start) * y[axis]);
        out.end_direction[axis] = static_cast<float>(std::cos(end) * x[axis] + std::sin(end) * y[axis]);
        out.normal[axis] = static_cast<float>(z[axis]);
    }
    return out;
}

// Where a view shows it round, it is drawn as it is directly. False elsewhere, or when it is so short that it is a
// line.
bool draw_round_arc(playback_state &play, const float_arc_z &arc, const matrix4 place) {
    constexpr float least_turn = 1e-4F;
    if (std::fabs(arc.end_angle - arc.start_angle) <= least_turn) return false;
    matrix4 view, to_pixels;
    matrix4_x_matrix4(place, play.now.matrix, view);
    const vector axis = {arc.z_axis[0], arc.z_axis[1], arc.z_axis[2]};
    if (!shows_round(view, axis)) return false;
    const toolkit_maps pixels_on_device(play);
    matrix4_x_matrix4(place, play.combined, to_pixels);
    draw_arc(play, as_float_arc(arc), view, to_pixels);
    return true;
}

int play_arc_in_space(playback_state &play, dl_token *token) {
    const auto &data = *token->data<dl_arc3_data>();
    float_arc_z arc = {};
    arc.radius = data.radius;
    std::copy_n(data.center, 3, arc.center);
    arc.start_angle = data.start_angle;
    arc.end_angle = data.end_angle;
    std::copy_n(data.z_axis, 3, arc.z_axis);
    std::copy_n(data.end1, 3, arc.end1);
    std::copy_n(data.end2, 3, arc.end2);
    matrix4 place, to_pixels;
    matrix4_float_double(data.matrix, place);
    find_way_to_pixels(play, data.matrix, to_pixels);
    if (play.taker) {
        map_arc_in_space(arc, to_pixels, &arc);
        play.taker->arc_in_space(arc);
        return 0;
    }
    if (!draws(play) || draw_round_arc(play, arc, place)) return 0;
    float_point *points;
    const int count = tessellate_arc3(&arc, get_matrix4_scale(place) * play.scale, to_pixels, &points, nullptr);
    const device_box box = box_around(points, count);
    if (count > 1 && box.is_finite()) put_pixel_polylines(play.window, points, &count, 1, box.data());
    return 0;
}

// Three lines, along the axes of what was recorded, of 20 pixels.
int play_star(playback_state &play, dl_token *token) {
    const float *const center = token->data<float>();
    if (play.taker) {
        float_point point;
        map_points(play, token->data<float_point>(), 1, &point);
        play.taker->star(point);
        return 0;
    }
    if (!draws(play) || !(play.scale > 0)) return 0;
    const float reach = static_cast<float>(10 / play.scale);
    for (int axis = 0; axis < 3; ++axis) {
        float_point ends[2];
        std::copy_n(center, 3, ends[0]);
        std::copy_n(center, 3, ends[1]);
        ends[0][axis] += reach;
        ends[1][axis] -= reach;
        map_points(play, ends, 2, ends);
        put_pixel_line(play.window, ends[0], ends[1]);
    }
    return 0;
}

// Texts

template <auto take, auto draw> int play_device_text(playback_state &play, dl_token *token) {
    const auto *const data = token->data<dl_text_data>();
    const auto *const characters = reinterpret_cast<const wchar_t *>(data + 1);
    const toolkit_maps device_wants_pixels(play);
    float_point position;
    map_points(play, &data->position, 1, &position);
    if (play.taker) {
        (play.taker->*take)(position, characters);
    } else if (draws(play)) {
        const not_recorded played_already;
        draw(play.window, position, characters);
    }
    return 0;
}

int way_of_drawing_texts(const playback_state &play) {
    if (play.overriding.color == 3) return text_drawing::erase;
    return play.overriding.draw_mode == draw_modes::invert ? text_drawing::background : text_drawing::normal;
}

int play_text_entity(playback_state &play, dl_token *token) {
    text record;
    if (!read_recorded_text(play, token, &record)) return 0;
    const toolkit_maps text_is_in_the_view(play);
    stroke_text_entry layout = *check_set_stroke_text_params(&record, 0, true);
    if (play.taker)
        take_recorded_text(play, token, record, layout);
    else if (draws(play))
        pre_calc_stroke_text_entity(&record, &layout, way_of_drawing_texts(play));
    return 0;
}

constexpr dl_player_of_kind players[] = {
    {dl_putlin, play_line},
    {dl_putarc, play_arc},
    {dl_movepoint, play_move},
    {dl_drawpoint, play_draw},
    {dl_hortext, play_device_text<&item_taker::horizontal_text, indep_horwchar>},
    {dl_vertext, play_device_text<&item_taker::vertical_text, indep_verchar>},
    {dl_drawbox, play_box<&item_taker::box, put_pixel_box>},
    {dl_drawfilledbox, play_box<&item_taker::filled_box, fill_pixel_box>},
    {dl_drawfilledtriangle, play_filled_triangle},
    {dl_drawfilledpoly, play_filled_polygon},
    {dl_clearblock, play_box<&item_taker::cleared_box, clear_pixel_box>},
    {dl_setclipping, play_clipping},
    {dl_resetclipping, play_clipping_end},
    {dl_multi_line, play_lines},
    {dl_multi_polyline, play_polylines},
    {dl_text_entity, play_text_entity},
    {dl_ellipse, play_ellipse},
    {dl_arc3, play_arc_in_space},
    {dl_star, play_star},
    {dl_filled_circle, play_filled_circle},
};

} // namespace

std::span<const dl_player_of_kind> geometry_players() {
    return players;
}
