// A random drawing that looks the same each time: it is the list of its things, each of which brings its attributes.
#pragma once
#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"
#include "graphics/stroke_text.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>
#include <string>
#include <vector>

// Half of the places are as people look at things: along an axis, from behind, in a mirror, from a corner.
inline std::array<double, 16> random_place(std::mt19937 &random) {
    // The remainder of the raw number is used because the standard fixes what mt19937 yields,
    // whereas its distributions differ between libraries.
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    std::array<double, 16> place;
    copy_matrix4(nullptr, place.data());
    const bool is_round = below(2);
    for (int i = 0; i < 3; ++i) {
        vector axis = {};
        axis[i] = 1;
        const double corner = i == 0 ? std::atan(std::sqrt(2)) : std::numbers::pi / 4;
        // Without rounding, the angle is 0 to 5.99 radians. Otherwise three of four cases give 0
        // to 3 quarter turns, and the fourth the view from a corner: about 55 degrees around x, 45
        // around y and z.
        const double angle = !is_round ? below(600) / 100. : below(4) ? below(4) * std::numbers::pi / 2 : corner;
        matrix4 turned;
        rotate_vector_matrix4(axis, std::sin(angle), std::cos(angle), turned);
        matrix4_x_matrix4(place.data(), turned, place.data());
    }
    // One place in three has its first axis negated, which turns right-handed into left-handed.
    if (below(3) == 0)
        for (int i = 0; i < 3; ++i)
            place[i] = -place[i];
    return place;
}

// All random choices are made while the drawing is built. Each thing is a name and a function that
// holds copies of its values, so draw() uses no random numbers and can run again under another
// view or in a list with the same result. Attributes are things of their own in the same order,
// and they stay in force until a later one changes them.
class random_drawing {
public:
    random_drawing(unsigned seed, int count, bool is_deep, bool has_fonts)
        : random(seed), is_deep(is_deep), has_fonts(has_fonts) {
        for (int i = 0; i < count; ++i)
            add_thing(count > 1 ? below(13) : 12);
    }
    static random_drawing of_arcs(unsigned seed, int count, bool is_deep) {
        // A count of 0 makes the constructor add nothing; it only sets the seed and the flags.
        random_drawing arcs(seed, 0, is_deep, false);
        // Flat arcs share the origin as their centre and have radii of 50 to 300 in steps of 50,
        // so several may lie on the same circle.
        for (int i = 0; i < count; ++i)
            is_deep ? arcs.add_placed_arc() : arcs.add_arc({0, 0, 0}, 50. * (1 + arcs.below(6)));
        return arcs;
    }
    // Attributes and device text go to functions that take no window, so the window given here
    // should be the current one.
    void draw(graph_window *window) const {
        for (const auto &thing : things)
            thing.second(window);
    }
    std::string names() const {
        std::string all;
        for (const auto &thing : things)
            all += thing.first + " ";
        return all;
    }

private:
    using place = std::array<double, 3>;
    using drawer = std::function<void(graph_window *)>;

    // The end must be above 0 and is itself never reached.
    int below(int end) { return static_cast<int>(random() % end); }
    // x is 100 to 799, y 100 to 699, and z -100 to 99 or, in a flat drawing, 0. Braces evaluate
    // from left to right, so a seed gives the same point with each compiler; the arguments of a
    // function call would not.
    place point() { return {100. + below(700), 100. + below(600), is_deep ? below(200) - 100. : 0}; }
    std::vector<place> points(int count) {
        std::vector<place> made(count);
        for (place &one : made)
            one = point();
        return made;
    }
    // Sees the points as an array of double[3]. The pointer is good only as long as the vector, so
    // the drawers call this on their own copy while they draw.
    static const vector *all(const std::vector<place> &points) {
        return reinterpret_cast<const vector *>(points.data());
    }

    // A drawer must hold copies and not refer to this object: drawings are returned by value and
    // kept in vectors that grow, so their address changes.
    void add(const std::string &name, drawer draw) { things.emplace_back(name, std::move(draw)); }

    void add_attribute() {
        constexpr int colors[] = {1, 2, 5, 7, 8, 9}, styles[] = {SOLIDFONT, SOLIDFONT, DOTFONT, DASHFONT};
        // All four values are drawn, though one is used. Solid stands twice in the list and so
        // comes up half of the time; the width is 0, 5 or 10.
        const int color = colors[below(6)], style = styles[below(4)], width = below(3) * 5, kind = below(4);
        if (kind == 0) add("color", [=](graph_window *) { set_color(color); });
        if (kind == 1) add("text_color", [=](graph_window *) { set_text_color(color); });
        if (kind == 2) add("style", [=](graph_window *) { set_line_type(style); });
        if (kind == 3) add("width", [=](graph_window *) { kov_set_line_width(width); });
    }

    // Where the dashes of curves begin is the device's choice.
    void add_solid_style() {
        add("solid", [](graph_window *) { set_line_type(SOLIDFONT); });
    }

    void add_thing(int kind) {
        add_attribute();
        constexpr int colors[] = {1, 2, 5, 7, 8, 9};
        // The edge has the colour of the filling in 7 of 12 cases: half of the time on purpose,
        // and otherwise by chance in one of six.
        const int fill = colors[below(6)], edge = below(2) ? fill : colors[below(6)];
        const double size = 5 + below(150);
        // There are 3 to 7 points, so p[0] to p[2] exist for every kind below.
        const std::vector<place> p = points(3 + below(5));
        const int count = static_cast<int>(p.size());
        switch (kind) {
        case 0:
            return add("line", [=](graph_window *w) { putlin(w, p[0].data(), p[1].data()); });
        case 1:
            return add("polyline", [=](graph_window *w) { put_polyline(w, all(p), count); });
        case 2:
            // The first half holds the starts and the second the ends: with 5 points, lines go
            // from 0 to 2 and from 1 to 3, and point 4 is left over.
            return add("lines", [=](graph_window *w) { put_multi_line_(w, all(p), all(p) + count / 2, count / 2); });
        case 3:
            return add("box", [=](graph_window *w) { draw_box(w, p[0].data(), p[1].data()); });
        case 4:
            return add("filled_box", [=](graph_window *w) { draw_filled_box(w, p[0].data(), p[1].data(), fill); });
        case 5:
            return add("polygon", [=](graph_window *w) { draw_filled_poly(w, all(p), count, fill, edge); });
        case 6:
            return add("triangle",
                       [=](graph_window *w) { draw_filled_triangle(w, p[0].data(), p[1].data(), p[2].data(), fill); });
        case 7:
            return add("disc", [=](graph_window *w) { draw_filled_circle(w, p[0].data(), size, 3); });
        case 8:
            // A deep drawing gets just the attribute from this kind.
            if (is_deep) return;
            add_solid_style();
            return add("circle", [=](graph_window *w) { putcirc(w, p[0].data(), size, center_mark::none); });
        case 9:
            return add_arc(p[0], size);
        case 10:
            return add("text", [=](graph_window *) { horwchar(p[0].data(), L"a device text", 1); });
        case 11:
            return add_sketched_text(p[0], 10 + below(40), below(3));
        default:
            return add_group();
        }
    }

    // Its place is one in the view.
    void add_sketched_text(const place &start, double height, double angle) {
        if (!has_fonts) return;
        add("sketched_text", [=](graph_window *w) {
            vector seen;
            // Mapped while drawing and not while building, so that the text follows the view
            // matrix in force at that moment, also within a part.
            map_point(get_view_matrix(w), start.data(), seen);
            ::text record;
            init_text_(nullptr, ent_text, 1, L"sketched", 0, seen, 0, &record, nullptr, -1);
            record.height = height;
            record.rotation_angle = angle;
            stroke_text_entity(&record, text_drawing::normal);
        });
    }

    // Half of the arcs are as people draw them: quarters, halves and whole turns that begin at a right angle.
    void add_arc(const place &center, double radius) {
        constexpr double quarter = std::numbers::pi / 2;
        const bool is_round = below(2);
        qel_arc arc{};
        arc.type = ent_arc;
        arc.radius = radius;
        std::ranges::copy(center, arc.center);
        arc.start_angle = is_round ? below(4) * quarter : below(600) / 100.;
        // A round arc covers one to four quarters, any other 0.1 to 6.09 radians, just short of a
        // whole turn. The end isn't brought back below 2 pi: a start at three quarters with a
        // whole turn ends at seven quarters.
        arc.end_angle = arc.start_angle + (is_round ? (1 + below(4)) * quarter : 0.1 + below(600) / 100.);
        // The arrays decay to pointers in the pairs, so the end points are written into the arc
        // itself. They have to agree with the angles, as the record holds both.
        for (const auto &[angle, end] : {std::pair{arc.start_angle, arc.end1}, std::pair{arc.end_angle, arc.end2}})
            put_3d_vector(center[0] + radius * std::cos(angle), center[1] + radius * std::sin(angle), center[2], end);
        add_solid_style();
        add("arc", [=](graph_window *w) { putarc(w, &arc, center_mark::none); });
    }

    // An arc in a part of the model that may be turned, mirrored and tilted, or one that stands there in space itself.
    void add_placed_arc() {
        const std::array<double, 16> part = random_place(random);
        const place center = {below(20) * 10. - 100, below(20) * 10. - 100, below(5) * 10.};
        const double size = 10. * (1 + below(20));
        if (below(2)) {
            // This one lies flat at the height of its centre, unless the part below tilts it.
            add_arc(center, size);
        } else {
            arc_z arc{};
            arc.type = ent_arc_z;
            arc.radius = size;
            arc.end_angle = (1 + below(4)) * std::numbers::pi / 2;
            std::ranges::copy(center, arc.center);
            vector x, y;
            // The first and the third row of the part serve as the arc's x and z axes. y is made
            // from these two, so the arc's own axes are right-handed even if the part is mirrored.
            std::copy_n(part.data(), 3, x);
            std::copy_n(part.data() + 8, 3, arc.z_axis);
            cross(arc.z_axis, x, y);
            for (int axis = 0; axis < 3; ++axis) {
                // The arc begins on its x axis, at angle 0, and ends after one to four quarters;
                // with four, both ends fall together but for rounding.
                arc.end1[axis] = center[axis] + size * x[axis];
                arc.end2[axis] =
                    center[axis] + size * (std::cos(arc.end_angle) * x[axis] + std::sin(arc.end_angle) * y[axis]);
            }
            add("arc in space", [=](graph_window *) { showarcz(&arc); });
        }
        if (below(2)) return;
        // The arc is the last entry in both cases, as add_arc adds the solid style before it. Only
        // the arc is wrapped.
        auto &[name, draw] = things.back();
        name = "placed " + name;
        // The old drawer is copied into the new one before it is replaced; a reference would make
        // the new one call itself.
        draw = [=, draw = draw](graph_window *w) {
            push_and_multiply_view_matrix4_(w, part.data());
            draw(w);
            pop_view_matrix4_(w);
        };
    }

    // Things that are erased, keep their size, or stand in a part of the model.
    void add_group() {
        // A group inside a group would end the outer one's mode, invariance or reference point too
        // early, since those are set back to fixed values and not to the earlier ones.
        if (is_inside) return;
        is_inside = true;
        const int kind = below(3);
        const place reference = point();
        matrix4 turned;
        get_transform_matrix4(turned, below(6) / 10.);
        std::array<double, 16> part;
        std::copy_n(turned, 16, part.data());
        part[12] = below(200);
        // The inner things are added to the list like others, then copied from here on and cut off
        // again, so that they are drawn only through the group.
        const std::size_t first = things.size();
        for (int i = 1 + below(4); i > 0; --i)
            add_thing(below(kind == 1 ? 8 : 12)); // curves don't keep their size
        const std::vector<std::pair<std::string, drawer>> inner{things.begin() + first, things.end()};
        things.resize(first);
        std::string name = kind == 0 ? "erased( " : kind == 1 ? "kept( " : "part( ";
        for (const auto &one : inner)
            name += one.first + " ";
        // What is set before the inner things is undone after them, so that the next thing finds
        // the usual mode and matrix. Colour, style and width from inside stay in force.
        add(name + ")", [=](graph_window *w) {
            if (kind == 0) draw_mode(draw_modes::erase);
            if (kind == 1)
                kov_set_invariance_ref_point(reference.data()), kov_set_invariance(zoom_mode::converts_points);
            if (kind == 2) push_and_multiply_view_matrix4_(w, part.data());
            for (const auto &one : inner)
                one.second(w);
            if (kind == 0) draw_mode(draw_modes::copy);
            if (kind == 1) kov_set_invariance(zoom_mode::normal), kov_set_invariance_ref_point(nullptr);
            if (kind == 2) pop_view_matrix4_(w);
        });
        is_inside = false;
    }

    std::mt19937 random;
    bool is_deep, has_fonts, is_inside = false;
    std::vector<std::pair<std::string, drawer>> things;
};
