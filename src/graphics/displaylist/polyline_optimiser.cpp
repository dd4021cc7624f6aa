/*
 * Reduces arrays of polylines in place: their points stand one after the other, and a parallel
 * array says how many belong to each. optimize_multi_polyline runs the stages asked for in a fixed
 * order, shrinking, duplicates, joining and arcs, and each pass packs what is left to the front
 * for the next. optimize_multi_line sends single lines through the same stages on a copy, without
 * the arcs, and sorts the result into joined and unjoined ones. Two switches kept here help to
 * decide whether this happens at all.
 */
#include "graphics/displaylist/polyline_optimiser.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/display_lists.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <utility>

namespace {

using polyline = std::span<float_point>;

constexpr double full_turn = 2 * std::numbers::pi;

int expands_part_lists, joins_lines;

// z is left out, so points that lie behind each other count as one in the tests built on this.
double distance(const float *a, const float *b) {
    return std::hypot(double{a[0]} - b[0], double{a[1]} - b[1]);
}
bool is_near(const float *a, const float *b, double tolerance) {
    return distance(a, b) <= tolerance;
}
double turn(const double *a, const double *b) {
    return a[0] * b[1] - a[1] * b[0];
}

bool is_point(polyline line, double tolerance) {
    return std::ranges::all_of(line, [=](const float *point) { return is_near(line[0], point, tolerance); });
}

// Rising, horizontal or vertical lines, whose ends are the corners of their box.
bool is_straight(polyline line, double tolerance, device_box *box) {
    for (const float_point &point : line)
        box->add(point);
    const double width = double{box->data()[3]} - box->data()[0], height = double{box->data()[4]} - box->data()[1];
    const auto rest = line.subspan(1);
    if (width <= tolerance)
        return std::ranges::all_of(
            rest, [=](const float *point) { return std::fabs(double{point[0]} - line[0][0]) <= tolerance; });
    // The slope of the box is never negative. (0, 0), (1, 1), (2, 2) gives 1 and fits; (0, 2), (1,
    // 1), (2, 0) also gives 1, but its points have -1, so it stays as it is. The tolerance is a
    // difference of slopes here, not a distance.
    const double slope = height / width;
    return std::ranges::all_of(rest, [=](const float *point) {
        const double dx = double{point[0]} - line[0][0], dy = double{point[1]} - line[0][1];
        return std::fabs(dx) > tolerance && std::fabs(dy / dx - slope) <= tolerance;
    });
}

bool are_same(polyline a, polyline b, double tolerance) {
    return std::ranges::equal(a, b, [=](const float *p, const float *q) { return is_near(p, q, tolerance); });
}

// Arcs.

struct arc_center {
    double x, y;
};

// Where the bisectors of two chords cross.
bool find_center(polyline line, double tolerance, arc_center *center) {
    const std::size_t middle = (line.size() - 1) / 2;
    const float *const ends[2][2] = {{line[0], line[middle]}, {line[middle + 1], line.back()}};
    double chords[2][2], products[2];
    for (int i = 0; i < 2; ++i) {
        const auto &[from, to] = ends[i];
        chords[i][0] = double{to[0]} - from[0];
        chords[i][1] = double{to[1]} - from[1];
        products[i] = (chords[i][0] * (double{to[0]} + from[0]) + chords[i][1] * (double{to[1]} + from[1])) / 2;
    }
    // Each bisector is the line chord * center = product, and Cramer's rule solves the pair.
    // Chords from (3, 0) to (2, 1) and from (2, 1) to (1, 0) have the products -2 and -2 and the
    // determinant 2, which puts the center at (2, 0).
    const double determinant = turn(chords[0], chords[1]);
    // Parallel chords have no single crossing. Written as a negation, the test turns down NaN as
    // well.
    if (!(std::fabs(determinant) >= tolerance)) return false;
    center->x = (products[0] * chords[1][1] - products[1] * chords[0][1]) / determinant;
    center->y = (chords[0][0] * products[1] - chords[1][0] * products[0]) / determinant;
    return true;
}

bool has_even_chords(polyline line) {
    constexpr int trace_ratios = 23; // a run mode
    double previous = 0;
    int count = 0;
    for (std::size_t i = 1; i < line.size(); ++i) {
        const double chord = distance(line[i - 1], line[i]);
        if (chord <= 1e-9) continue;
        if (count++) {
            const double ratio = chord / previous;
            if (get_run_mode() == trace_ratios) kov_printf("Arc chord ratio: %.6lf\n", ratio);
            if (ratio < 0.5 || ratio > 2) return false;
        }
        previous = chord;
    }
    return count >= 3;
}

bool is_arc(polyline line, double tolerance, arc_center *center) {
    constexpr double most_radius = 1e4, cosine_of_10_degrees = 0.984807753012208;
    if (line.size() < 4 || !find_center(line, tolerance, center)) return false;
    const double first[2] = {double{line[1][0]} - line[0][0], double{line[1][1]} - line[0][1]};
    const double second[2] = {double{line[2][0]} - line[1][0], double{line[2][1]} - line[1][1]};
    const double lengths = std::hypot(first[0], first[1]) * std::hypot(second[0], second[1]);
    // The first two chords may turn by 10 degrees at most: 24 even chords round a circle turn by
    // 15 and are refused. Multiplying by the lengths instead of dividing lets a chord of length 0
    // pass without a division by 0.
    if (!(first[0] * second[0] + first[1] * second[1] >= cosine_of_10_degrees * lengths)) return false;

    double previous[2] = {line[0][0] - center->x, line[0][1] - center->y}, side = 0;
    double radius = std::hypot(previous[0], previous[1]);
    if (!(radius <= most_radius)) return false;
    for (const float_point &point : line.subspan(1)) {
        const double spoke[2] = {point[0] - center->x, point[1] - center->y}, length = std::hypot(spoke[0], spoke[1]);
        const double step = turn(previous, spoke);
        // The radius is compared with that of the point before, not of the first. A step against
        // the side seen so far means that the line turns back, and z has to be exactly equal,
        // since the arc gets a single one.
        if (!(std::fabs(length - radius) <= tolerance) || step * side < 0 || point[2] != line[0][2]) return false;
        if (step != 0) side = step;
        radius = length;
        std::copy_n(spoke, 2, previous);
    }
    return has_even_chords(line);
}

float_arc make_arc(polyline line, const arc_center &center) {
    const auto spoke = [&](const float *point) { return std::pair{point[0] - center.x, point[1] - center.y}; };
    const auto [x0, y0] = spoke(line[0]);
    const auto [x1, y1] = spoke(line[1]);
    // Arcs are given counterclockwise about +z, so a clockwise line swaps its ends: from (0, 1) to
    // (1, 0) about the origin becomes 0 to a quarter turn.
    const bool runs_clockwise = x0 * y1 - y0 * x1 < 0;
    const float *const from = runs_clockwise ? line.back() : line[0], *const to =
                                                                          runs_clockwise ? line[0] : line.back();
    const auto [x, y] = spoke(from);
    const auto [end_x, end_y] = spoke(to);
    const double radius = std::hypot(x, y);
    float_arc arc{};
    arc.radius = static_cast<float>(radius);
    arc.center[0] = static_cast<float>(center.x);
    arc.center[1] = static_cast<float>(center.y);
    arc.center[2] = line[0][2];
    arc.normal[2] = 1;
    arc.start_direction[0] = static_cast<float>(x / radius);
    arc.start_direction[1] = static_cast<float>(y / radius);
    arc.end_direction[0] = static_cast<float>(end_x / radius);
    arc.end_direction[1] = static_cast<float>(end_y / radius);
    // The ends of a closed line coincide, and the angles stay as arc{} set them.
    if (is_near(from, to, 1e-9)) return arc;
    double start = std::atan2(y, x), end = std::atan2(end_y, end_x);
    // atan2 answers -pi to pi. Start moves to 0 or more, and end to at least start: -10 and 10
    // degrees become 350 and 370.
    if (start < 0) start += full_turn;
    while (end < start)
        end += full_turn;
    arc.start_angle = static_cast<float>(start);
    arc.end_angle = static_cast<float>(end);
    return arc;
}

// The polylines of one call, which stand one after the other and become fewer.
class polyline_set {
public:
    polyline_set(float_point *points, int *counts, int *polyline_count)
        : points(points), counts(counts), polyline_count(polyline_count) {}

    // Keeps what the function leaves of each polyline; an empty one is dropped.
    template <class Change> void change(Change reduce) {
        // Reading runs ahead of writing, so the function may answer at most the size it was given;
        // a larger count could overwrite polylines that aren't read yet.
        float_point *next = points, *kept_points = points;
        int kept = 0;
        for (int i = 0; i < *polyline_count; ++i) {
            const polyline line(next, counts[i]);
            next += counts[i];
            const int count = reduce(line);
            if (!count) continue;
            std::copy_n(line[0], 3 * count, kept_points[0]);
            kept_points += count;
            counts[kept++] = count;
        }
        *polyline_count = kept;
    }

    void drop_duplicates(double tolerance) {
        std::vector<float_point *> starts;
        std::vector<int> lengths;
        // Follows the place where change writes, as earlier polylines have moved there by the time
        // later ones are compared.
        float_point *end = points;
        change([&](polyline line) {
            for (std::size_t i = 0; i < starts.size(); ++i)
                if (lengths[i] == static_cast<int>(line.size()) && are_same({starts[i], line.size()}, line, tolerance))
                    return 0;
            starts.push_back(end); // where it stands afterwards
            lengths.push_back(static_cast<int>(line.size()));
            end += line.size();
            return static_cast<int>(line.size());
        });
    }

    // The shared point is kept once.
    void join() {
        float_point *next = points, *end = points;
        int kept = 0;
        for (int i = 0; i < *polyline_count; ++i) {
            const int count = counts[i];
            // An end has to meet the start of the next one; two ends or two starts don't join.
            // Testing kept first keeps end[-1] inside the array. A B and B C become A B C with the
            // count 3.
            const bool continues = kept && is_near(end[-1], next[0], 1e-9);
            const int skipped = continues ? 1 : 0;
            std::copy_n(next[0] + 3 * skipped, 3 * (count - skipped), end[0]);
            next += count;
            end += count - skipped;
            if (continues)
                counts[kept - 1] += count - 1;
            else
                counts[kept++] = count;
        }
        *polyline_count = kept;
    }

private:
    float_point *points;
    int *counts, *polyline_count;
};

// The ends of a polyline that needs no more of its points; 0 for one that does.
int shrink(polyline line, int stages, double tolerance) {
    if (stages & polyline_stages::points && is_point(line, tolerance)) {
        std::copy_n(line.back(), 3, line[1]);
        return 2;
    }
    device_box box;
    if (!(stages & polyline_stages::straight) || line.size() < 3 || !is_straight(line, tolerance, &box)) return 0;
    // The ends come from the box, lower corner first, so a straight line drawn from (2, 2) to (0,
    // 0) afterwards runs from (0, 0) to (2, 2).
    std::copy_n(box.data(), 3, line[0]);
    std::copy_n(box.data() + 3, 3, line[1]);
    return 2;
}

bool may_optimise() {
    return expands_part_lists || !bound::in_drawing_mode || bound::in_drawing_mode();
}

} // namespace

const std::vector<float_arc> &optimize_multi_polyline(float_point *points, int *counts, int *polyline_count, int stages,
                                                      double tolerance) {
    // Shared by all calls, including those from optimize_multi_line, which empty it too: use the
    // arcs before either runs again.
    static std::vector<float_arc> arcs;
    arcs.clear();
    if (creating_3d_display_list() || !may_optimise()) return arcs;
    polyline_set lines(points, counts, polyline_count);
    lines.change([=](polyline line) {
        const int shrunk = shrink(line, stages, tolerance);
        // 0 from shrink means that nothing changes, but change would drop the polyline on a 0.
        return shrunk ? shrunk : static_cast<int>(line.size());
    });
    if (stages & polyline_stages::duplicates) lines.drop_duplicates(tolerance);
    // Joining comes before the arcs, since pieces too short by themselves may together have the
    // four points an arc needs.
    if (stages & polyline_stages::joining) lines.join();
    if (stages & polyline_stages::arcs)
        lines.change([=](polyline line) {
            arc_center center;
            if (!is_arc(line, tolerance, &center)) return static_cast<int>(line.size());
            arcs.push_back(make_arc(line, center));
            return 0;
        });
    return arcs;
}

// The local arrays have fixed sizes and the count isn't checked, so at most most_optimised_points
// may come in. joined has to arrive with polyline_count 0, as its points are written from the
// start while its counts are appended.
void optimize_multi_line(float_point *points, int *point_count, double tolerance, optimised_lines *joined) {
    if (!joins_lines || creating_3d_display_list() || !may_optimise()) return;
    float_point all[most_optimised_points];
    int counts[most_optimised_polylines], count = *point_count / 2;
    std::copy_n(points[0], 3 * *point_count, all[0]);
    std::fill_n(counts, count, 2);
    // The arcs stage is left out because the answer is dropped here, and the lines turned into
    // arcs would be lost with it.
    optimize_multi_polyline(all, counts, &count, polyline_stages::all & ~polyline_stages::arcs, tolerance);
    *point_count = 0;
    const float_point *line = all;
    float_point *end = joined->points;
    for (int i = 0; i < count; line += counts[i++]) {
        // Fewer than three points means that the line wasn't joined. Of A B, B C and D E, A B C
        // goes to joined, and D E back to points, whose count becomes 2.
        if (counts[i] < 3) {
            std::copy_n(line[0], 3 * counts[i], points[*point_count]);
            *point_count += counts[i];
            continue;
        }
        std::copy_n(line[0], 3 * counts[i], end[0]);
        end += counts[i];
        joined->counts[joined->polyline_count++] = counts[i];
    }
}

// Governs optimize_multi_line alone; for polylines the joining bit of the stages decides.
int set_optimize_multi_lines(int on) {
    return std::exchange(joins_lines, on);
}
int set_expand_part_list(int on) {
    return std::exchange(expands_part_lists, on);
}
int get_expand_part_lists() {
    return expands_part_lists;
}
