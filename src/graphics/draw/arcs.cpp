// Arcs that are seen from the front go to the device as arcs, others as polylines. What a window clips is cut from the
// arc, and each piece is an arc again.
#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/markers.h"
#include "graphics/draw/zoom_invariance.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr double full_turn = 2 * std::numbers::pi;
constexpr double no_extent = 1e-9;
constexpr double least_turn = 1e-4; // of an arc that goes as one: the angles are floats, and equal ones mean a circle

// The arc that a record of either type stands for: a circle begins to the right of its centre.
qel_arc as_arc(const circle *given) {
    const int type = base_type(given);
    if (type != ent_circle && type != ent_disp_circle) {
        qel_arc arc = *static_cast<const qel_arc *>(given);
        arc.type = ent_arc;
        return arc;
    }
    qel_arc arc = {};
    static_cast<circle &>(arc) = *given;
    arc.type = ent_arc;
    copy_vector(given->center, arc.end1);
    arc.end1[0] += given->radius;
    copy_vector(arc.end1, arc.end2);
    arc.end_angle = full_turn;
    return arc;
}

bool is_full_circle(const qel_arc &arc) {
    return std::fabs(arc.end_angle - arc.start_angle) > full_turn - no_extent;
}

// One that ends before its start runs nearly all the way round to there.
bool is_short(const qel_arc &arc) {
    const double turn = arc.end_angle - arc.start_angle;
    return turn > no_extent && turn <= least_turn;
}

double angle_about(const vector center, const vector point) {
    const double angle = std::atan2(point[1] - center[1], point[0] - center[0]);
    return angle < 0 ? angle + full_turn : angle;
}

void put_point_at(const qel_arc &arc, double angle, vector out) {
    out[0] = arc.center[0] + arc.radius * std::cos(angle);
    out[1] = arc.center[1] + arc.radius * std::sin(angle);
    out[2] = arc.center[2];
}

// The part of an arc along which a polyline runs.
qel_arc piece_of(const qel_arc &arc, const vector *points, int count) {
    const double start = angle_about(arc.center, points[0]);
    const auto turn_to = [&](const vector point) {
        const double turn = angle_about(arc.center, point) - start;
        if (std::fabs(std::remainder(turn, full_turn)) <= no_extent) return 0.0;
        return turn < 0 ? turn + full_turn : turn;
    };
    // A line that ends where it began is a whole circle, or a point in which the arc touches what the window clips to.
    double turn = turn_to(points[count - 1]);
    if (turn == 0 && turn_to(points[count / 2]) > 0) turn = full_turn;
    qel_arc piece = arc;
    piece.start_angle = start;
    piece.end_angle = start + turn;
    put_point_at(arc, piece.start_angle, piece.end1);
    put_point_at(arc, piece.end_angle, piece.end2);
    return piece;
}

void put_center_mark(graph_window *window, const vector center) {
    put_x(window, center, 10 / get_overall_vw_scale(window));
}

// Drawing that clips nothing more, until the end of this object.
class clipped_already {
public:
    explicit clipped_already(graph_window *window) : window(window), clips(std::exchange(window->clips, 0)) {}
    ~clipped_already() { window->clips = clips; }
    clipped_already(const clipped_already &) = delete;

private:
    graph_window *window;
    int clips;
};

void put_clipped_arc(graph_window *window, const qel_arc &arc, int mark) {
    polyline_set pieces;
    clip_putarc(window, &arc, &pieces);
    const clipped_already clipped(window);
    const vector *points = pieces.points;
    for (int i = 0; i < pieces.count; points += pieces.counts[i++]) {
        const qel_arc piece = piece_of(arc, points, pieces.counts[i]);
        if (piece.end_angle - piece.start_angle <= no_extent) continue;
        putarc(window, &piece, mark);
        if (mark == center_mark::alone) return;
        mark = center_mark::none; // all pieces have one centre
    }
}

// It begins at its first end, and goes on as far as its angles say. A circle may lack its ends.
float_arc as_float_arc(const qel_arc &arc) {
    double span = arc.end_angle - arc.start_angle;
    if (span < 0) span += full_turn;
    const double start = is_full_circle(arc) ? arc.start_angle : angle_about(arc.center, arc.end1), end = start + span;
    float_arc out = {};
    out.radius = static_cast<float>(arc.radius);
    std::copy_n(arc.center, 3, out.center);
    out.start_angle = static_cast<float>(start);
    out.end_angle = static_cast<float>(end);
    out.start_direction[0] = static_cast<float>(std::cos(start));
    out.start_direction[1] = static_cast<float>(std::sin(start));
    out.end_direction[0] = static_cast<float>(std::cos(end));
    out.end_direction[1] = static_cast<float>(std::sin(end));
    out.normal[2] = 1;
    return out;
}

// Whether an arc that isn't seen round has to become a polyline before it is drawn. Lists that can be seen from all
// sides get arcs.
bool needs_lines(graph_window *window) {
    const bool is_listed_as_seen = records_items(window) && !creating_3d_display_list();
    return window->clips || exports(window) || is_listed_as_seen || bundle_that_keeps_size(window) ||
           send_line_attributes(window);
}

} // namespace

void putarc(window_ref *ref, const circle *given, int mark) {
    if (!(given->radius > 0)) return;
    graph_window *const window = drawing_window(ref);
    const qel_arc arc = as_arc(given);
    const double *const view = get_view_matrix(window);
    constexpr vector normal = {0, 0, 1};
    const bool is_round = shows_round(view, normal);
    if (!is_round && needs_lines(window)) {
        vector *points;
        int count;
        tesselate_arc(&arc, &points, &count);
        put_polyline(window, points, count);
    } else if (window->clips) {
        return put_clipped_arc(window, arc, mark);
    } else if (exports(window)) {
        const vector z_axis = {view[8], view[9], view[10]};
        bound::kovintf_arc(&arc, 0, sizeof(arc), z_axis, 0);
        return;
    } else if (mark != center_mark::alone && is_short(arc)) {
        putlin(window, arc.end1, arc.end2);
    } else if (!is_round || mark != center_mark::alone) {
        if (send_line_attributes(window)) return put_dashed_arc(window, arc);
        const float_arc item = as_float_arc(arc);
        if (records_items(window)) kov_dl_record_item(window, dl_putarc, &item);
        if (draws_on_device(window) && !put_arc_in_view(window, item, view, window->combined)) return;
    }
    if (mark) put_center_mark(window, arc.center);
}

void put_dashed_arc(window_ref *window, const qel_arc &arc) {
    vector *points;
    int count;
    tesselate_arc(&arc, &points, &count);
    put_polyline(window, points, count); // breaks it into dashes
}

void putcirc(window_ref *ref, const vector center, double radius, int mark) {
    graph_window *const window = drawing_window(ref);
    if (exports(window) && window->text_parameters.interface_mode != interface_with_floats && !window->clips) {
        bound::kovintf_circle(center, radius);
        return;
    }
    const double *const view = get_view_matrix(window);
    circle seen = {};
    seen.type = ent_circle;
    map_point(view, center, seen.center);
    seen.radius = radius * get_matrix4_scale(view);
    const pushed_view_matrix identity(window, nullptr);
    putarc(window, &seen, mark);
}

void showarcz(const arc_z *arc) {
    graph_window *const window = get_current_window_address();
    const double turn = std::fabs(arc->end_angle - arc->start_angle);
    if (!(turn >= no_extent)) return;
    const double *const view = get_view_matrix(window);
    if (shows_round(view, arc->z_axis) && !creating_3d_display_list() && turn > least_turn) {
        arc_z seen = *arc;
        qel_arc flat;
        if (arc_z_x_matrix4(view, &seen) == 0 && arc_z_to_arc(&seen, &flat) == 0) {
            const pushed_view_matrix identity(window, nullptr);
            putarc(window, &flat, center_mark::none);
            return;
        }
    }
    float_arc_z item = {};
    item.radius = static_cast<float>(arc->radius);
    item.start_angle = static_cast<float>(arc->start_angle);
    item.end_angle = static_cast<float>(arc->end_angle);
    std::copy_n(arc->center, 3, item.center);
    std::copy_n(arc->z_axis, 3, item.z_axis);
    std::copy_n(arc->end1, 3, item.end1);
    std::copy_n(arc->end2, 3, item.end2);
    vector *points;
    float_point *float_points;
    const int count = tessellate_arc3(&item, window->combined_scale, nullptr, &float_points, &points);
    if (window->clips) {
        clip_flush(window, count, float_points);
    } else if (exports(window)) {
        export_polyline(window, points, count);
    } else {
        send_line_attributes(window);
        if (records_items(window)) kov_dl_record_item(window, dl_arc3, &item);
        const not_recorded lines_of_the_item;
        if (draws_on_device(window)) put_polyline(window, points, count);
    }
}
