// Random curves of every kind in the plane, with corners, uneven knots and weights, of any size and anywhere, or as
// people draw them: on a grid, at right angles. And where two of them cross, as many short chords tell.
#pragma once
#include "base/growable_array.h"
#include "geometry/curves/splines.h"
#include "geometry/curves/transforms.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>
#include <utility>

class random_curves {
public:
    samples random;
    double size = 1, x = 0, y = 0; // of the area where the next curves are
    bool is_grid = false;          // they begin, end and bend on it

    void choose_area() {
        is_grid = random.whole(0, 1);
        size = std::pow(10, random.whole(-4, 4));
        const double distance = size > 0.01 && random.whole(0, 1) ? 1e4 : 0;
        x = random.number(-distance, distance);
        y = random.number(-distance, distance);
    }
    // Never one of the last two, so that no curve stays at a point or runs back on itself.
    point_values point() {
        const point_values next = {x + on_grid(random.number(-size, size)), y + on_grid(random.number(-size, size))};
        for (const point_values &last : last_points)
            if (next.x == last.x && next.y == last.y) return point();
        last_points[0] = std::exchange(last_points[1], next);
        return next;
    }

    owned<> curve() { return random.whole(0, 5) ? simple_curve() : chain(); }

    // Anything but a composite curve.
    owned<> simple_curve() {
        constexpr double turn = 2 * std::numbers::pi;
        const point_values center = point();
        const double start = angle(0, turn), c = std::cos(start), s = std::sin(start);
        const matrix system = {c, s, 0, -s, c, 0, 0, 0, 1, center.x, center.y, 0};
        switch (random.whole(0, 9)) {
        case 0:
            return make_line(point(), point());
        case 1:
            return make_arc(center, length(), start, start + angle(0.2, turn));
        case 2:
            return make_conic(ent_ellipse, length(), length(), start, start + angle(0.2, turn), system);
        case 3:
            return make_conic(ent_parabola, random.number(0.3, 10) / size, 0, -length(), length(), system);
        case 4:
            return make_conic(ent_hyperbola, length(), length(), -random.number(0, 1.3), random.number(0.1, 1.3),
                              system);
        case 5:
            return polyline();
        case 6:
            return spline_through_points();
        default:
            return free_curve();
        }
    }

    // A line across a curve, the way it bends there: as through the centre of an ellipse.
    owned<> line_across(const entity *e) {
        const evaluated at = eval(e, random.number(0, 1));
        const double length = vector2d_length(at.second);
        if (!(length > 0)) return make_line(point(), point());
        const double x = size / length * at.second[0], y = size / length * at.second[1];
        return make_line({at.point[0] - x / 2, at.point[1] - y / 2}, {at.point[0] + x, at.point[1] + y});
    }

    // Each member begins where the one before has ended.
    owned<> chain() {
        owned<compcrv> made = make_compcrv({});
        made->flip = random.whole(0, 1) ? 1 : -1;
        vector end = {};
        for (int more = random.whole(1, 4); more > 0; --more) {
            owned<> member = simple_curve();
            const int direction = random.whole(0, 1) ? 1 : -1, first = direction == 1 ? 0 : 1;
            if (xar_count_func(&made->members)) {
                vector way;
                vsub3(end, eval(member.get(), first).point, way);
                const matrix move = {1, 0, 0, 0, 1, 0, 0, 0, 1, way[0], way[1], 0};
                trf_x_one_entity(move, member.get());
            }
            copy_vector(eval(member.get(), 1 - first).point, end);
            *xar_extend(&made->members, 1) = {member.release(), direction, 1};
        }
        return made;
    }

private:
    point_values last_points[2] = {};

    double on_grid(double value) const { return is_grid ? std::round(4 * value / size) * size / 4 : value; }
    double angle(double low, double high) {
        constexpr double step = std::numbers::pi / 4;
        const double any = random.number(low, high);
        return is_grid ? std::max(std::round(any / step), 1.) * step : any;
    }
    double length() { return std::max(on_grid(size * random.number(0.05, 1)), size / 20); }

    owned<> polyline() {
        owned<polyline_ent> made = make_polyline({point(), point()});
        for (int more = random.whole(0, 6); more > 0; --more)
            point().store(*xar_extend(&made->points, 1));
        return made;
    }

    owned<> spline_through_points() {
        owned<spline> made(alloc_spline());
        const int count = random.whole(2, 8);
        for (int i = 0; i < count; ++i)
            point().store(*xar_extend(&made->points, 1));
        xar_resize(&made->tangents, count);
        interpolate_spline(made.get());
        return made;
    }

    // A knot that is repeated as often as the degree says is a corner. With three points of weight, it is a conic arc.
    owned<> free_curve() {
        owned<b_spline> made(alloc_b_spline());
        const int degree = made->degree = random.whole(2, 4), count = degree + random.whole(1, 7);
        const bool is_rational = random.whole(0, 1);
        for (int i = 0; i < count; ++i) {
            const double weight = is_rational ? std::exp(random.number(-1, 1)) : 1;
            vector &control = *xar_extend(&made->ctrl_pts, 1);
            point().store(control);
            scvec(weight, control, control);
            if (is_rational) *xar_alloc_or_extend(&made->weights, 1, 4) = weight;
        }
        double knot = 0;
        const auto add_knots = [&](int times) {
            for (int i = 0; i < times; ++i)
                *xar_extend(&made->knots, 1) = knot;
        };
        add_knots(degree + 1);
        for (int inner = count - degree - 1; inner > 0;) {
            const int times = std::min(random.whole(1, degree), inner);
            knot += random.number(0.1, 2);
            add_knots(times);
            inner -= times;
        }
        knot += 1;
        add_knots(degree + 1);
        return made;
    }
};

// The chord of a curve between two parameters.
struct short_chord {
    const entity *curve;
    double t0, t1;
    vector start, end;

    short_chord(const entity *e, double from, double to) : curve(e), t0(from), t1(to) {
        eval_section_entity(e, from, start, nullptr, nullptr);
        eval_section_entity(e, to, end, nullptr, nullptr);
    }
    short_chord part(int which) const {
        const double between = std::lerp(t0, t1, 0.47); // not at the curve's middle, where others cross it
        return which ? short_chord(curve, between, t1) : short_chord(curve, t0, between);
    }
    bool is_beside(const short_chord &other, int k) const {
        return std::max(start[k], end[k]) < std::min(other.start[k], other.end[k]) ||
               std::max(other.start[k], other.end[k]) < std::min(start[k], end[k]);
    }
    bool parts(const short_chord &other) const {
        const auto side_of = [&](const vector point) {
            return (end[0] - start[0]) * (point[1] - start[1]) - (end[1] - start[1]) * (point[0] - start[0]);
        };
        return side_of(other.start) * side_of(other.end) < 0;
    }
    bool crosses(const short_chord &other) const {
        return !is_beside(other, 0) && !is_beside(other, 1) && parts(other) && other.parts(*this);
    }
};

// Follows a crossing of two chords into ever shorter ones, which tell whether there is one of the curves.
inline bool follow_crossing(short_chord a, short_chord b, vector point) {
    constexpr int halvings = 25;
    for (int i = 0; i < halvings; ++i) {
        const short_chord of_a[] = {a.part(0), a.part(1)}, of_b[] = {b.part(0), b.part(1)};
        int which = 0;
        while (which < 4 && !of_a[which / 2].crosses(of_b[which % 2]))
            ++which;
        if (which == 4) return false;
        a = of_a[which / 2];
        b = of_b[which % 2];
    }
    copy_vector(a.start, point);
    return true;
}

inline std::vector<short_chord> short_chords_of(const entity *e) {
    constexpr int count = 199; // the middle and the quarters of the curve are within one
    std::vector<short_chord> chords;
    for (int i = 0; i < count; ++i)
        chords.emplace_back(e, double(i) / count, (i + 1.0) / count);
    return chords;
}

// Calls visit(point) where two curves cross.
template <class Visit> void visit_plain_crossings(const entity *first, const entity *second, Visit visit) {
    const std::vector<short_chord> of_first = short_chords_of(first), of_second = short_chords_of(second);
    vector point;
    for (const short_chord &a : of_first)
        for (const short_chord &b : of_second)
            if (a.crosses(b) && follow_crossing(a, b, point)) visit(point);
}
