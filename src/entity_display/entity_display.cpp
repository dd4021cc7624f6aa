#include "entity_display/entity_display.h"

#include "base/function_registry.h"
#include "base/growable_array.h"
#include "entity_display/marks_and_axes.h"
#include "entity_display/picture_display.h"
#include "entity_display/text_outlines.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/construction_lines.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/sampling.h"
#include "geometry/records/display_services.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_types.h"
#include "geometry/records/type_table.h"
#include "geometry/shapes/entity_bindings.h"
#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/images.h"
#include "graphics/line_styles.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/outlines.h"

#include <algorithm>
#include <utility>

namespace {

std::intptr_t marks_centers;
text_color_function change_text_color;

bool is_seen_along_z() {
    const double *const view = get_view_matrix4();
    const vector z_axis = {view[8], view[9], view[10]};
    return isvecpar(z_axis, nullptr);
}
int mark_of_center() {
    return marks_centers && is_seen_along_z() ? get_arc_cosmetic() : center_mark::none;
}

// A line style or a colour until the end of this object.
class style_in_use {
public:
    explicit style_in_use(int style) : before(set_line_type(style)) {}
    ~style_in_use() { set_line_type(before); }
    style_in_use(const style_in_use &) = delete;

private:
    int before;
};
class color_in_use {
public:
    color_in_use(int color, bool changes) : changes(changes), before(get_color()) {
        if (changes) set_color(color);
    }
    ~color_in_use() {
        if (changes) set_color(before);
    }
    color_in_use(const color_in_use &) = delete;

private:
    bool changes;
    int before;
};

bool may_change_color(int flags) {
    return !highlighting() && !(flags & (display_flags::erase | display_flags::keep_state));
}

// The display functions of the types.

void displ_cons_line(window_ref *window, const line_ent *line) {
    outline seen;
    vector from, to;
    outline_x_matrix4(get_inv_view_matrix4_(drawing_window(window)), get_zoomed_window_outline(window), seen);
    if (get_construction_line_ends(seen, line, from, to) == ent_ok) putlin(window, from, to);
}

void displ_line_ent(window_ref *window, const line_ent *line, int, double) {
    if (line->type & ent_construction)
        displ_cons_line(window, line);
    else
        putlin(window, line->end1, line->end2);
}

void displ_centr_line_ent(window_ref *window, const line_ent *line, int flags, double scale) {
    constexpr double overhang = 12.5; // on the screen
    const style_in_use style(flags & display_flags::erase ? SOLIDFONT : CTRLFONT);
    vector direction = {0, 0, 0}, from, to;
    vsub3(line->end2, line->end1, direction);
    normalize_vector(direction, direction);
    const double length = overhang / (get_window_zoom_scale() * scale);
    move_point(line->end1, -length, direction, from);
    move_point(line->end2, length, direction, to);
    putlin(window, from, to);
}

void displ_qelarc_ent(window_ref *window, const circle *arc, int, double) {
    putarc(window, arc, mark_of_center());
}
void displ_disparc_ent(window_ref *window, const circle *arc, int, double) {
    putarc(window, arc, center_mark::none);
}
void show_circle(window_ref *window, const circle *shown, int mark) {
    if (is_seen_along_z())
        putcirc(window, shown->center, shown->radius, mark);
    else
        putarc(window, shown, center_mark::none);
}
void displ_ecircle_ent(window_ref *window, const circle *shown, int, double) {
    show_circle(window, shown, mark_of_center());
}
void displ_dispcircle_ent(window_ref *window, const circle *shown, int, double) {
    show_circle(window, shown, center_mark::none);
}
void displ_arcz_ent(window_ref *, const arc_z *arc, int, double) {
    showarcz(arc);
}
void displ_ellipse_ent(window_ref *, const conic *ellipse, int, double) {
    if (is_full_ellipse(ellipse))
        draw_ellipse(ellipse, mark_of_center());
    else
        show_conic(ellipse);
}
void displ_conic_ent(window_ref *, const conic *curve, int, double) {
    show_conic(curve);
}
void displ_spline_ent(window_ref *, const entity *curve, int, double) {
    draw_gen_entity(curve);
}
void displ_comp_crv_ent(window_ref *, const compcrv *curve, int flags, double scale) {
    draw_comp_crv_ents(curve, flags, scale);
}

void displ_polyline_ent(window_ref *window, const polyline_ent *line, int, double) {
    put_polyline(window, line->points, point_count_polyline(line));
}
void displ_multiline_ent(window_ref *window, const multiline_ent *lines, int, double) {
    put_multi_line_(window, lines->first_points, lines->second_points, point_count_multilne(lines));
}
void displ_multipolyline_ent(window_ref *window, const multipolyline_ent *lines, int, double) {
    if (lines->points && lines->counts) put_multi_polyline_(window, lines->points, lines->counts, lines->polylines);
}
void displ_polygon_ent(window_ref *, const polygon_ent *polygon, int, double) {
    put_filled_poly(polygon->points, xar_count_func(&polygon->points));
}
void displ_picture_ent(window_ref *window, const picture_ent *picture, int flags, double scale) {
    if (flags & display_flags::erase)
        displ_polygon_ent(window, picture, flags, scale);
    else
        display_image_entity(picture);
}

void displ_point_ent(window_ref *window, const point_ent *point, int, double) {
    constexpr int interface_with_points = 102;
    constexpr double size = 10;
    if (get_interface_mode() == interface_with_points && bound::kovintf_point_ent(point)) return;
    put_dtm_point(point->position, text_is_zoom_invariant(window) ? size / (2 * get_window_zoom_scale()) : size);
}

// Dots have a radius in the view, or in pixels when that is next to nothing.
struct dot_size {
    double radius, least_pixel_radius;
};
dot_size size_of_dot(const point_ent *dot) {
    constexpr int node_dot = 0x20, cable_dot = 0x40;
    constexpr double least = 2e-9, shown = 2;
    const int kind = dot->gen_info.spare;
    if (kind & node_dot) {
        const double radius = bound::get_node_radius ? bound::get_node_radius(dot) : 0;
        return {radius < -1e-9 ? least : radius, shown};
    }
    if (kind & cable_dot && bound::in_drawing_mode()) {
        double radius = -1;
        if (bound::get_cbl_loc_radius) radius = bound::get_cbl_loc_radius(dot);
        return {radius < 1e-9 ? least : radius, get_interface_mode() ? 0 : shown};
    }
    const double width = std::max(dot->gen_info.width, 0.0);
    return width <= least ? dot_size{least, shown} : dot_size{width, 0};
}

void displ_fildot_ent(window_ref *window, const point_ent *dot, int, double) {
    vector in_view;
    point_x_matrix4(get_view_matrix(window), dot->position, in_view);
    if (clip_text(in_view)) return;
    const auto [radius, least_pixel_radius] = size_of_dot(dot);
    const pushed_view_matrix identity(window, nullptr);
    draw_filled_circle(window, in_view, radius, least_pixel_radius);
}

void displ_plchold_ent(window_ref *window, const placeholder_ent *mark, int, double) {
    putcirc(window, mark->position, get_pnt_circ_rad((mark->size_code + 1) * 4.0), center_mark::none);
}

void displ_sketext_ent(window_ref *window, sketched_text *sketch, int, double) {
    const double *const view = get_view_matrix(window);
    copy_matrix4(view, sketch->view);
    if (!sketch->label) return;
    point_x_matrix4(view, sketch->position, sketch->label->position);
    const int color = set_text_color(get_color());
    text_strokes strokes = nullptr;
    if (get_sketched_text_strokes(sketch, &strokes) == ent_ok) put_text_strokes(window, &strokes);
    free_text_strokes(&strokes, 1);
    set_text_color(color);
}

void displ_text_ent(window_ref *, entity *record, int flags, double) {
    xdisplay_text_entity(entity_as<text>(record), flags);
}

// Datums are drawn with the entity that is attached to them.

void displ_axisen_ent(window_ref *window, const datum_ent *axis, int flags, double) {
    if (const auto *const line = entity_as<line_ent>(axis->line)) {
        const style_in_use style(CTRLFONT);
        const color_in_use color(color_highlight, may_change_color(flags));
        putlin(window, line->end1, line->end2);
    }
    if (axis->attached) display_entity(axis->attached, flags);
}

void displ_datumen_ent(window_ref *window, const datum_ent *datum, int flags, double) {
    const bool changes = may_change_color(flags);
    if (const auto *const line = entity_as<line_ent>(datum->line)) {
        vector ends[4];
        get_datum_ent_points(line->end1, line->end2, ends[0], ends[1], ends[2], ends[3]);
        {
            const color_in_use color(color_letter, changes);
            putlin(window, ends[0], ends[1]);
        }
        const color_in_use color(color_highlight, changes);
        putlin(window, ends[2], ends[3]);
    }
    if (!datum->attached) return;
    const int text_color = changes ? set_text_color(color_geometry) : 0;
    display_entity(datum->attached, flags);
    if (changes) set_text_color(text_color);
}

// What the entity changes in the drawing context, until it is drawn.
class look_of_entity {
public:
    look_of_entity(const entity *e, int flags) : flags(flags), mode(get_draw_mode()) {
        if (flags & display_flags::keep_state) return;
        get_cur_disp_info(&before);
        if (get_color() < 0) set_cur_disp_info(&before); // the usual one, until somebody sets another
        if (entity_has_style(e)) setup_graphics_from_geninfo(&e->gen_info, e->type, flags);
    }
    ~look_of_entity() {
        if (flags & display_flags::keep_state) return;
        if (get_draw_mode() != mode) draw_mode(mode);
        set_cur_disp_info(&before);
    }
    look_of_entity(const look_of_entity &) = delete;

private:
    int flags, mode;
    gen_info before{};
};

template <auto function> struct any_entity;
template <class Record, void (*function)(window_ref *, Record *, int, double)> struct any_entity<function> {
    static void display(window_ref *window, entity *e, int flags, double scale) {
        function(window, entity_as<std::remove_const_t<Record>>(e), flags, scale);
    }
};

constexpr struct {
    entity_base_type type;
    void (*display)(window_ref *window, entity *e, int flags, double scale);
} displayed_types[] = {
    {ent_point, any_entity<displ_point_ent>::display},
    {ent_line, any_entity<displ_line_ent>::display},
    {ent_arc, any_entity<displ_qelarc_ent>::display},
    {ent_center_line, any_entity<displ_centr_line_ent>::display},
    {ent_text, displ_text_ent},
    {ent_circle, any_entity<displ_ecircle_ent>::display},
    {ent_spline, any_entity<displ_spline_ent>::display},
    {ent_axis, any_entity<displ_centr_line_ent>::display},
    {ent_arc_z, any_entity<displ_arcz_ent>::display},
    {ent_layout_datum, any_entity<displ_datumen_ent>::display},
    {ent_layout_axis, any_entity<displ_axisen_ent>::display},
    {ent_b_spline, any_entity<displ_spline_ent>::display},
    {ent_disp_circle, any_entity<displ_dispcircle_ent>::display},
    {ent_disp_arc, any_entity<displ_disparc_ent>::display},
    {ent_ellipse, any_entity<displ_ellipse_ent>::display},
    {ent_parabola, any_entity<displ_conic_ent>::display},
    {ent_hyperbola, any_entity<displ_conic_ent>::display},
    {ent_polyline, any_entity<displ_polyline_ent>::display},
    {ent_multiline, any_entity<displ_multiline_ent>::display},
    {ent_multipolyline, any_entity<displ_multipolyline_ent>::display},
    {ent_polygon, any_entity<displ_polygon_ent>::display},
    {ent_compcrv, any_entity<displ_comp_crv_ent>::display},
    {ent_filled_dot, any_entity<displ_fildot_ent>::display},
    {ent_sketched_text, any_entity<displ_sketext_ent>::display},
    {ent_picture, any_entity<displ_picture_ent>::display},
    {ent_placeholder, any_entity<displ_plchold_ent>::display},
    {ent_frame, any_entity<displ_spline_ent>::display},
};

int true_color_rgb(int color, double rgb[3]) {
    int index;
    return is_true_color(color) ? true_color_to_rgb(color, &index, rgb) : 0;
}

} // namespace

void init_entity_display() {
    for (const auto &[type, display] : displayed_types)
        init_entity_runtime_func(type, action_display, display);
    set_display_services({
        .current_color = get_color,
        .current_line_style = get_line_style,
        .current_line_width = get_line_width,
        .true_color_rgb = true_color_rgb,
        .include_picture = include_to_picture_list,
        .forget_picture = [](image *picture) { delete_from_pict_list(picture); },
        .release_picture_colors = release_picture_colors,
        .sketched_text_outline = sketched_text_outline,
    });
    bind_entutil_functions(0);
    bound::xdisplay_dl_text_entity.bind(xdisplay_dl_text_entity);
}

// Entities.

int kov_display_entity(entity *e, int flags, double scale) {
    if (!e) return -1;
    const look_of_entity look(e, flags);
    const auto display = base_type(e) ? get_ent_info(e)->functions.display : nullptr;
    if (display) display(get_current_window_address(), e, flags, scale);
    return 0;
}

int display_entity_(entity *e, int flags) {
    return kov_display_entity(e, flags, get_matrix4_scale(get_view_matrix4()));
}

int display_entity(entity *e, int flags) {
    const paused_recording not_in_the_list;
    return display_entity_(e, flags);
}
int display2d(entity *e, int flags) {
    return display_entity(e, flags);
}
int display_entity_unity_scale(entity *e, int flags) {
    const paused_recording not_in_the_list;
    return kov_display_entity(e, flags, 1);
}

void draw_comp_crv_ents(const compcrv *curve, int flags, double scale) {
    for (const compcrv_member &member : xar_elements(curve->members))
        kov_display_entity(member.curve, flags, scale);
}

std::intptr_t crosses_at_centers() {
    return marks_centers;
}
std::intptr_t set_disp_draft_centers(std::intptr_t value) {
    return std::exchange(marks_centers, value);
}

// Curves.

// The line begins with its first point: a curve may have none.
void draw_gen_entity(const entity *e) {
    const int segments = entity_seg_count(e);
    bool begins = true;
    for (int segment = 0; segment < segments; ++segment) {
        double range[2];
        const entity *const curve = entity_seg_params(e, segment, range);
        const int count = entity_seg_numpts(e, segment);
        if (!curve || count < 2) continue;
        const int drawn = segment == segments - 1 ? count : count - 1; // the last point begins the next segment
        for (int i = 0; i < drawn; ++i) {
            vector point;
            eval_section_entity(curve, range[0] + (range[1] - range[0]) * i / (count - 1), point, nullptr, nullptr);
            if (begins) g_start();
            (std::exchange(begins, false) ? g_move : g_draw)(point);
        }
    }
    if (!begins) g_flush();
}

void show_conic(const conic *curve) {
    bool begins = true;
    g_start();
    visit_samples(curve, std::clamp(get_ent_num_steps(curve), 6, 300),
                  [&](double, const vector point) { (std::exchange(begins, false) ? g_move : g_draw)(point); });
    g_flush();
}

// Texts.

static void display_text(text *record, int flags, bool from_list) {
    if (capture_text(record, flags)) return;
    if (change_text_color) change_text_color();
    int interface_mode = 0;
    get_default_text_params(nullptr, nullptr, nullptr, nullptr, nullptr, &interface_mode);
    if (!in_user_graphic_display() && !interface_mode) {
        stroke_text_entity(record, flags);
        return;
    }
    kov_text shown;
    graph_window *const window = get_current_window_address();
    (from_list ? dl_text_to_kov_text : text_to_kov_text)(window, record, &shown);
    if (kov_user_text_display(shown.position, shown.text, shown.height, shown.rotation_angle, shown.slant_angle,
                              shown.width_factor, shown.font_id, flags))
        return;
    if (interface_mode)
        bound::kovintf_text(&shown);
    else
        stroke_text_entity(record, flags);
    kov_user_text_display_end(0);
}

void xdisplay_text_entity(text *record, int flags) {
    display_text(record, flags, false);
}
void xdisplay_dl_text_entity(text *record, int flags) {
    display_text(record, flags, true);
}

text_color_function set_change_text_color_func(text_color_function function) {
    return std::exchange(change_text_color, function);
}
text_color_function get_change_text_color_func() {
    return change_text_color;
}
