// Those who take the items of a list and don't record them: one draws them again, one exports them.
#include "graphics/displaylist/item_taker.h"

#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <numeric>
#include <utility>
#include <vector>

namespace {

// Widens a float point to the doubles that the drawing calls take. As a temporary it lives until
// the call returns, so a call that keeps the pointer must not be given one.
class as_vector {
public:
    explicit as_vector(const float *point) { std::copy_n(point, 3, doubles); }
    operator const double *() const { return doubles; }

private:
    vector doubles;
};

// The same for a whole array of points, which it owns. It too is meant for the length of one call.
class as_vectors {
public:
    as_vectors(const float_point *from, int count) : points(count) {
        for (int i = 0; i < count; ++i)
            std::copy_n(from[i], 3, points[i].data());
    }
    // The cast needs an array of three doubles to be laid out just as a vector, with nothing
    // between one point and the next.
    operator const vector *() const { return reinterpret_cast<const vector *>(points.data()); }

private:
    std::vector<std::array<double, 3>> points;
};

// Attributes are the same for both, but for the colours.
class applying_attributes : public item_taker {
protected:
    // The window is asked for at each call and not kept, so one taker can serve playbacks into
    // different windows.
    static graph_window *window() { return playback().window; }

private:
    void draw_mode(int mode) override { // which may change the colours, but those of a list hold until it has others
        // Both colours are read before the mode is set, as they may be different afterwards. A
        // negative one isn't set again. The calls below are virtual, so each taker restores the
        // colours in its own way.
        const int last_color = get_color(), last_text_color = get_text_color();
        draw_mode_(window(), mode);
        if (last_color >= 0) color(last_color);
        if (last_text_color >= 0) text_color(last_text_color);
    }
    void line_style(int slot) override {
        // Stays the solid style if the lookup of the slot puts nothing here.
        int reference = SOLIDFONT;
        get_ref_id(slot, &reference);
        set_line_style_(window(), reference, nullptr);
    }
    void line_width(double width) override { set_line_width(window(), width); }
    void disp_mode(int mode) override { kov_set_disp_mode(mode); }
    void wire_color(const ::color *element) override { set_wire_color_(element); }
    void reset_wire_color() override { reset_wire_color_(); }
    void zoom_mode(int mode) override { kov_set_invariance(mode); }
    void reference_point(const float *point) override { kov_set_invariance_ref_point(as_vector(point)); }
};

// Draws each item with the call that once has drawn it.
class drawing : public applying_attributes {
    void color(int color) override { indep_set_color(window(), color); }
    void text_color(int color) override { indep_set_text_color(window(), color); }
    // The matrix goes out as an item of its own kind. Null, which stands for the identity, is
    // passed on unchanged.
    void view_matrix(const double *matrix) override { kov_dl_record_item(window(), dl_viewmatrix, matrix); }

    void line(const float *from, const float *to) override { putlin(window(), as_vector(from), as_vector(to)); }
    void lines(const float_point *starts, const float_point *ends, int count) override {
        put_multi_line_(window(), as_vectors(starts, count), as_vectors(ends, count), count);
    }
    void polylines(const float_point *points, const int *counts, int polyline_count) override {
        // The points of all polylines lie in one array, so their number is the sum of the counts:
        // counts of 3 and 4 mean 7 points to convert.
        const int total = std::accumulate(counts, counts + polyline_count, 0);
        put_multi_polyline_(window(), as_vectors(points, total), counts, polyline_count);
    }
    void move(const float *point) override { g_move(as_vector(point)); }
    void draw(const float *point) override { g_draw(as_vector(point)); }

    void box(const float *a, const float *b) override { draw_box(window(), as_vector(a), as_vector(b)); }
    void filled_box(const float *a, const float *b) override {
        // The item carries no colour here; it is filled with the one that is current, so the
        // colour must have been taken before the shape.
        draw_filled_box(window(), as_vector(a), as_vector(b), get_color());
    }
    void cleared_box(const float *a, const float *b) override { clear_block(window(), as_vector(a), as_vector(b)); }
    void filled_triangle(const float *a, const float *b, const float *c) override {
        draw_filled_triangle(window(), as_vector(a), as_vector(b), as_vector(c), get_color());
    }
    void filled_polygon(const float_point *corners, int count, int fill_color, int edge_color) override {
        draw_clipped_poly(window(), as_vectors(corners, count), count, fill_color, edge_color);
    }
    void filled_circle(const float *center, double radius, double least_pixel_radius) override {
        draw_filled_circle(window(), as_vector(center), radius, least_pixel_radius);
    }
    void clipping(const float *a, const float *b) override {
        set_hardware_clipping_(window(), as_vector(a), as_vector(b));
    }
    void clipping_end() override { reset_hardware_clipping_(window()); }

    // Turns the arc as it is stored, with directions from its centre, into the entity that putarc
    // draws, with its two end points. Fields that aren't set below stay zero.
    void arc(const float_arc &seen) override {
        qel_arc arc{};
        arc.type = ent_arc;
        arc.radius = seen.radius;
        std::copy_n(seen.center, 3, arc.center);
        arc.start_angle = seen.start_angle;
        arc.end_angle = seen.end_angle;
        // Equal angles mean a full circle and not an arc without length: 0 and 0 become 0 and 2
        // pi.
        if (std::fabs(arc.end_angle - arc.start_angle) < 1e-9) arc.end_angle = arc.start_angle + 2 * std::numbers::pi;
        const float *first = seen.start_direction, *last = seen.end_direction;
        // With a normal towards negative z the arc runs the other way round as seen from the
        // front, so its two ends change places.
        if (seen.normal[2] < 0) std::swap(first, last);
        for (int axis = 0; axis < 3; ++axis) {
            // The directions must have length one for the ends to lie on the circle: with centre
            // 10, radius 5 and direction 1 on an axis, the end is at 15.
            arc.end1[axis] = arc.center[axis] + arc.radius * first[axis];
            arc.end2[axis] = arc.center[axis] + arc.radius * last[axis];
        }
        putarc(window(), &arc, center_mark::none);
    }
    // Here the ends are stored as points, so unlike those of the flat arc they are copied and not
    // worked out from directions.
    void arc_in_space(const float_arc_z &seen) override {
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
    void ellipse(const double *radii, const double *place, int mark) override {
        conic ellipse{};
        ellipse.type = ent_ellipse;
        ellipse.a = radii[0];
        ellipse.b = radii[1];
        // The place is a 4 by 4 matrix, but a conic takes its system in the toolkit's own matrix
        // form.
        matrix4_to_matrix(place, ellipse.system);
        draw_ellipse(&ellipse, mark);
    }
    void star(const float *center) override {
        constexpr vector axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        // The size is divided by the scale of the window, so it becomes smaller in the model as
        // the window zooms in: a combined scale of 2 gives 5.
        putstar(window(), as_vector(center), axes, 10 / window()->combined_scale);
    }

    void horizontal_text(const float *position, const wchar_t *characters) override {
        horwchar_(window(), as_vector(position), characters, 1);
    }
    void vertical_text(const float *position, const wchar_t *characters) override {
        float_point pixel;
        // Unlike the call for horizontal text, the one for vertical text gets a pixel, so the
        // position is mapped first.
        map_point(window()->pan_zoom_pixel, position, pixel);
        indep_verchar(window(), pixel, characters);
    }
    void text_entity(const text &record, const stroke_text_entry &) override {
        // The call takes a pointer that isn't const, hence the cast. The layout that comes with
        // the record isn't used.
        stroke_text_entity(const_cast<text *>(&record), text_drawing::normal);
    }

    void mark(const float *center, int type, double pixels) override {
        draw_zi_primitive(window(), as_vector(center), type, pixels, nullptr);
    }
    void text_at_mark(const float *point, const wchar_t *characters) override {
        // Texts and marks share one call. A text has its own type and a size of 0, while a mark
        // passes null for the characters.
        draw_zi_primitive(window(), as_vector(point), zi_text, 0, characters);
    }
};

// Hands the geometry to the bound export functions. Attributes are still applied to the window, as
// the current colour decides whether a filled shape is exported at all.
class exporting : public applying_attributes {
    void color(int color) override { set_color_(window(), color); }
    void text_color(int color) override { set_text_color_(window(), color); }
    // Nothing is exported for a view matrix; the points go out just as they are handed over.
    void view_matrix(const double *) override {}

    void line(const float *from, const float *to) override { bound::kovintf_line_f(from, to); }
    void lines(const float_point *starts, const float_point *ends, int count) override {
        for (int i = 0; i < count; ++i)
            line(starts[i], ends[i]);
    }
    void polylines(const float_point *points, const int *counts, int polyline_count) override {
        // The step adds the count of the polyline just exported and then goes to the next: with
        // counts of 3 and 4 the second one starts at point 3.
        for (int i = 0; i < polyline_count; points += counts[i++])
            bound::kovintf_polyline_f(counts[i], points);
    }
    // The last point is kept in the playback and not in the taker, which has no state of its own.
    void move(const float *point) override { std::copy_n(point, 3, playback().export_point); }
    void draw(const float *point) override {
        line(playback().export_point, point);
        // The end of this line becomes the start of the next one, so a chain of draws needs a
        // single move.
        move(point);
    }

    // Shapes in the background's colour only clear what is behind something.
    static bool is_seen() { return get_color() != color_to_erase; }

    void box(const float *a, const float *b) override { bound::kovintf_box_f(a, b); }
    void filled_box(const float *a, const float *b) override {
        const float_point corners[] = {{a[0], a[1], a[2]}, {b[0], b[1], b[2]}};
        // A box goes out as two opposite corners with a count of 2, not as its four corners. The
        // two zeros are colours that filled_polygon doesn't look at.
        filled_polygon(corners, 2, 0, 0);
    }
    void cleared_box(const float *, const float *) override {}
    void filled_triangle(const float *a, const float *b, const float *c) override {
        const float_point corners[] = {{a[0], a[1], a[2]}, {b[0], b[1], b[2]}, {c[0], c[1], c[2]}};
        filled_polygon(corners, 3, 0, 0);
    }
    void filled_polygon(const float_point *corners, int count, int, int) override {
        // The test is made on the current colour, not on the fill and edge colours that are handed
        // over.
        if (is_seen()) bound::kovintf_filled_poly_f(corners, count);
    }
    void filled_circle(const float *center, double radius, double least_pixel_radius) override {
        if (is_seen()) bound::kovintf_filled_circle_f(center, radius, least_pixel_radius);
    }
    void clipping(const float *a, const float *b) override { bound::kovintf_set_clipping_f(a, b); }
    void clipping_end() override { bound::kovintf_reset_clipping(); }

    void arc(const float_arc &arc) override { bound::kovintf_arc_f(&arc); }
    // Arcs in space are broken up into a chain of points and go on as a polyline, unlike flat
    // arcs, which are exported as arcs.
    void arc_in_space(const float_arc_z &arc) override {
        vector *points;
        const int count = tessellate_arc3(&arc, 1, nullptr, nullptr, &points);
        put_polyline(window(), points, count);
    }
    // An ellipse becomes a polyline too, and its centre mark is dropped.
    void ellipse(const double *radii, const double *place, int) override {
        vector *points;
        int count;
        tessellate_ellipse(radii[0], radii[1], get_matrix4_scale(place), place, &points, nullptr, &count);
        put_polyline(window(), points, count);
    }
    void star(const float *) override {}

    static void export_text(const float *position, const wchar_t *characters, double angle) {
        kov_text record;
        // Only x and y of the position go into the record, so the depth of a text is lost. The
        // angle is in degrees: 0 for horizontal and 90 for vertical text.
        kov_text_from_values(&record, position[0], position[1], characters, -1, angle, 0, -1, 0, 0, 0);
        bound::kovintf_text_f(&record);
    }
    void horizontal_text(const float *position, const wchar_t *characters) override {
        export_text(position, characters, 0);
    }
    void vertical_text(const float *position, const wchar_t *characters) override {
        export_text(position, characters, 90);
    }
    void text_entity(const text &record, const stroke_text_entry &) override {
        // The function takes a pointer that isn't const, so it gets a copy and can't change the
        // fields of the caller's record.
        text drawn = record;
        bound::xdisplay_dl_text_entity(&drawn, text_drawing::normal);
    }

    // Marks and their texts are left out of an export.
    void mark(const float *, int, double) override {}
    void text_at_mark(const float *, const wchar_t *) override {}
};

} // namespace

item_taker &drawing_taker() {
    // Made at the first call and shared by all later ones, so the reference may be kept while the
    // program runs.
    static drawing taker;
    return taker;
}
item_taker &exporting_taker() {
    static exporting taker;
    return taker;
}
