// A polyline is split wherever it crosses an edge of a polygon. Of every piece, the middle tells whether it is seen.
// Places on polylines and polygons are numbers: the index of the line, and in the fraction how far along it they are.
#include "graphics/draw/clipping/boundaries.h"

#include "base/diagnostics.h"
#include "graphics/draw/boxes.h"
#include "graphics/draw/clipping/unclipped.h"
#include "graphics/draw_primitives.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"
#include "math/outlines.h"
#include "math/polygon_tests.h"
#include "math/vectors.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

struct clip_polygon {
    polylines border;
    outline box;
    int id;
    int level = 0;              // how many polygons of its set it lies in
    std::vector<double> breaks; // where drawn geometry crosses it

    const vector *points() const { return border.points(); }
    int count() const { return border.point_count(); }
    bool holds(const vector point) const { return pnt_in_poly(point, count(), points()); }
};

struct clip_boundary_set {
    std::vector<clip_polygon> polygons;
    std::vector<char> inside; // of polygon i in polygon k: element i * n + k; empty until somebody asks
    bool keeps_inside = true;

    bool lies_in(int i, int k) const { return inside[i * polygons.size() + k]; }
};

struct {
    std::vector<clip_boundary_set> sets = std::vector<clip_boundary_set>(1);
    bool drawing_a_part = false;
} boundaries;

void find_holes(clip_boundary_set *set) {
    const int n = static_cast<int>(set->polygons.size());
    set->inside.assign(n * n, 0);
    for (clip_polygon &polygon : set->polygons)
        polygon.level = 0;
    for (int i = 0; i < n; ++i)
        for (int k = i + 1; k < n; ++k) {
            clip_polygon &a = set->polygons[i], &b = set->polygons[k];
            if (b.holds(*a.points())) {
                set->inside[i * n + k] = 1;
                ++a.level;
            } else if (a.holds(*b.points())) {
                set->inside[k * n + i] = 1;
                ++b.level;
            }
        }
}

// From the outermost polygon that holds the point down to the innermost one. Each changes sides.
int point_inside(clip_boundary_set *set, const vector point) {
    if (set->inside.empty()) find_holes(set);
    int found = -1;
    for (int level = 0;; ++level) {
        int next = -1;
        bool on_edge = false;
        for (int i = 0; i < static_cast<int>(set->polygons.size()) && next < 0; ++i) {
            const clip_polygon &polygon = set->polygons[i];
            if (polygon.level != level || (found >= 0 && !set->lies_in(i, found))) continue;
            const int where = pnt_in_on_poly(point, polygon.count(), polygon.points());
            if (where == 1) next = i;
            on_edge |= where == -1;
        }
        if (next < 0) return on_edge ? -1 : level % 2;
        found = next;
    }
}

clip_boundary_set *set_of(int index) {
    return index >= 0 && index < static_cast<int>(boundaries.sets.size()) ? &boundaries.sets[index] : nullptr;
}

constexpr double same_place = 1e-9;

void point_at(const vector *points, double place, vector out) {
    const int i = static_cast<int>(place);
    const double f = place - i;
    if (f < same_place)
        copy_vector(points[i], out);
    else if (1 - f < same_place)
        copy_vector(points[i + 1], out);
    else
        lincom(1 - f, points[i], f, points[i + 1], out);
}

// Calls add(from, to) for the lines between two places.
template <class Function> void for_each_line(const vector *points, double from, double to, Function add) {
    vector last, next;
    point_at(points, from, last);
    for (int i = static_cast<int>(from + same_place) + 1; i < to - same_place; ++i) {
        add(last, points[i]);
        copy_vector(points[i], last);
    }
    point_at(points, to, next);
    add(last, next);
}

// Appends a line, to the last polyline when it goes on there.
void append_line(const vector from, const vector to, polylines *out) {
    constexpr double same_point = 1e-18;
    if (out->count() && dist_sqr(out->points()[out->point_count() - 1], from) <= same_point) {
        out->add(to);
    } else {
        out->start(from);
        out->add(to);
    }
}

// The edges of a polygon near the line that is being cut.
struct edges_nearby {
    clip_polygon *polygon;
    std::vector<int> indices;
};

std::vector<edges_nearby> find_edges(clip_boundary_set *set, const vector *points, int count) {
    outline box;
    calc_poly_outline(count, points, box);
    constexpr double margin = 1e-4;
    for (int axis = 0; axis < 2; ++axis) {
        box[axis] -= margin;
        box[axis + 3] += margin;
    }
    std::vector<edges_nearby> found;
    for (clip_polygon &polygon : set->polygons) {
        if (!outline_x_outline_2d(polygon.box, box)) continue;
        found.push_back({&polygon, {}});
        for (int i = 0; i + 1 < polygon.count(); ++i)
            if (edge_x_outline(polygon.points()[i], polygon.points()[i + 1], box)) found.back().indices.push_back(i);
    }
    return found;
}

// How far along p-q it meets a-b, and how far along a-b that is. Their ends belong to them: a line may bend exactly on
// a corner. False for lines side by side.
bool find_crossing(const vector p, const vector q, const vector a, const vector b, double *along_line,
                   double *along_edge) {
    const auto beside = [](const vector from, const vector to, const vector point) {
        return (to[0] - from[0]) * (point[1] - from[1]) - (to[1] - from[1]) * (point[0] - from[0]);
    };
    const double g = beside(p, q, a), h = beside(p, q, b), l = beside(a, b, p), m = beside(a, b, q);
    *along_line = l / (l - m);
    *along_edge = g / (g - h);
    const auto is_between_ends = [](double part) { return part >= -same_place && part <= 1 + same_place; };
    return is_between_ends(*along_line) && is_between_ends(*along_edge); // both are numbers
}

// The places where a polyline meets polygons of the set. Polygons remember them while a part is drawn; a corner belongs
// to the edge that begins there.
std::vector<double> find_breaks(const std::vector<edges_nearby> &nearby, const vector *points, int count) {
    std::vector<double> breaks;
    for (int i = 0; i + 1 < count; ++i)
        for (const auto &[polygon, edges] : nearby) {
            if (!edge_x_outline(points[i], points[i + 1], polygon->box)) continue;
            for (const int edge : edges) {
                const vector *const ends = polygon->points() + edge;
                double along_line, along_edge;
                if (!find_crossing(points[i], points[i + 1], ends[0], ends[1], &along_line, &along_edge)) continue;
                breaks.push_back(i + std::clamp(along_line, 0.0, 1.0));
                if (boundaries.drawing_a_part && along_edge < 1 - same_place)
                    polygon->breaks.push_back(edge + std::max(along_edge, 0.0));
            }
        }
    return breaks;
}

void sort_places(std::vector<double> *places) {
    std::sort(places->begin(), places->end());
    const auto is_same = [](double a, double b) { return b - a <= same_place; };
    places->erase(std::unique(places->begin(), places->end(), is_same), places->end());
}

void cut_to_set(clip_boundary_set *set, const vector *points, int count, polylines *out) {
    const auto keep = [&](const vector from, const vector to) { append_line(from, to, out); };
    const std::vector<edges_nearby> nearby = find_edges(set, points, count);
    if (nearby.empty()) {
        if (!set->keeps_inside) for_each_line(points, 0, count - 1, keep);
        return;
    }
    std::vector<double> breaks = find_breaks(nearby, points, count);
    breaks.push_back(0);
    breaks.push_back(count - 1);
    sort_places(&breaks);
    for (std::size_t i = 0; i + 1 < breaks.size(); ++i) {
        vector middle;
        point_at(points, (breaks[i] + breaks[i + 1]) / 2, middle);
        if (point_inside(set, middle) == set->keeps_inside) // -1 when the piece runs along an edge
            for_each_line(points, breaks[i], breaks[i + 1], keep);
    }
}

// Where the borders of the sets before it cross those of a set.
void mark_earlier_borders(int set) {
    const int was_drawing_a_part = set_drawing_a_part(1);
    for (int earlier = 0; earlier < set; ++earlier)
        for (const clip_polygon &polygon : boundaries.sets[earlier].polygons)
            find_breaks(find_edges(&boundaries.sets[set], polygon.points(), polygon.count()), polygon.points(),
                        polygon.count());
    set_drawing_a_part(was_drawing_a_part);
}

// Piece by piece, from break to break. The polygon is a copy: whoever is asked may change the boundaries.
template <class Question> void draw_border(graph_window *window, const clip_polygon polygon, Question is_seen) {
    std::vector<double> places = polygon.breaks;
    places.insert(places.begin(), 0);
    places.push_back(polygon.count() - 1);
    for (std::size_t i = 0; i + 1 < places.size(); ++i) {
        if (places[i + 1] - places[i] <= same_place) continue;
        vector middle;
        point_at(polygon.points(), (places[i] + places[i + 1]) / 2, middle);
        middle[2] = 0;
        if (!is_seen(middle)) continue;
        for_each_line(polygon.points(), places[i], places[i + 1],
                      [&](const vector from, const vector to) { putlin(window, from, to); });
    }
}

class unhighlighted_drawing {
public:
    unhighlighted_drawing() { turn_hilite_off(0); }
    ~unhighlighted_drawing() {
        if (highlights) turn_hilite_on(0);
    }
    unhighlighted_drawing(const unhighlighted_drawing &) = delete;

private:
    int highlights = get_hilite_mode();
};

} // namespace

void setup_clip(int count, const vector *points, int id) {
    clip_boundary_set &set = boundaries.sets.back();
    boundaries.drawing_a_part = false;
    set.keeps_inside = true;
    if (count <= 0) return;
    clip_polygon &polygon = set.polygons.emplace_back();
    polygon.id = id;
    polygon.border.start(points[0]);
    for (int i = 1; i < count; ++i)
        polygon.border.add(points[i]);
    calc_poly_outline(count, points, polygon.box);
    set.inside.clear();
}

void move_to_new_clip() {
    boundaries.sets.emplace_back();
}

void set_clip_inside(int keeps_inside, int set) {
    if (clip_boundary_set *const found = set_of(set))
        found->keeps_inside = keeps_inside;
    else if (get_run_mode())
        dbg_err_crash("set_clip_inside", "invalid border");
}

void finish_clip() {
    boundaries.sets.assign(1, {});
}

int set_drawing_a_part(int on) {
    return std::exchange(boundaries.drawing_a_part, on != 0);
}

void cut_to_boundaries(const vector *points, int count, polylines *out) {
    polylines lines, next;
    lines.start(points[0]);
    for (int i = 1; i < count; ++i)
        lines.add(points[i]);
    for (clip_boundary_set &set : boundaries.sets) {
        if (set.polygons.empty()) continue;
        next.clear();
        for_each_polyline(lines, [&](const vector *piece, int n) { cut_to_set(&set, piece, n, &next); });
        std::swap(lines, next);
    }
    out->append(lines);
}

int point_inside_clip_boundary(const vector point, int set) {
    clip_boundary_set *const found = set_of(set);
    return found ? point_inside(found, point) : 0;
}

int edge_inside_clip_boundary(const vector from, const vector to, int set) {
    const clip_boundary_set *const found = set_of(set);
    return found && std::any_of(found->polygons.begin(), found->polygons.end(),
                                [&](const clip_polygon &polygon) { return edge_x_outline(from, to, polygon.box); });
}

int boundary_shows_point(const vector point) {
    clip_boundary_set &set = boundaries.sets[0];
    return set.polygons.empty() || point_inside(&set, point) != !set.keeps_inside;
}

int boundary_may_show_edge(const vector from, const vector to) {
    const clip_boundary_set &set = boundaries.sets[0];
    return set.polygons.empty() || !set.keeps_inside || edge_inside_clip_boundary(from, to, 0);
}

int outline_outside_clip_boundary(const outline box) {
    for (const clip_boundary_set &set : boundaries.sets) {
        if (!set.keeps_inside || set.polygons.empty()) continue;
        if (std::none_of(set.polygons.begin(), set.polygons.end(),
                         [&](const clip_polygon &polygon) { return outline_x_outline_2d(polygon.box, box); }))
            return 1;
    }
    return 0;
}

void clip_draw_border(border_function leaves_out, std::intptr_t first, std::intptr_t second, int id) {
    graph_window *const window = get_current_window_address();
    if (!window) return;
    const unhighlighted_drawing plain;
    const unclipped_drawing drawing(window);
    for (int k = 0; k < static_cast<int>(boundaries.sets.size()); ++k) {
        mark_earlier_borders(k);
        const auto is_seen = [&](const vector middle) {
            if (!leaves_out) return true;
            return (k == 0 || point_inside_clip_boundary(middle, 0)) && !leaves_out(middle, first, second);
        };
        for (std::size_t i = 0; set_of(k) && i < set_of(k)->polygons.size(); ++i) {
            clip_polygon &polygon = set_of(k)->polygons[i];
            sort_places(&polygon.breaks);
            if (id == -1 || polygon.id == id) draw_border(window, polygon, is_seen);
        }
    }
}

int get_half_view_border_ends(vector ends[2], vector direction) {
    const std::vector<clip_polygon> &polygons = boundaries.sets[0].polygons;
    if (polygons.empty() || polygons[0].breaks.empty()) return 0;
    const clip_polygon &polygon = polygons[0];
    const auto [first, last] = std::minmax_element(polygon.breaks.begin(), polygon.breaks.end());
    point_at(polygon.points(), *first, ends[0]);
    point_at(polygon.points(), *last, ends[1]);
    ends[0][2] = ends[1][2] = 0;
    const vector *const edge = polygon.points() + std::min(static_cast<int>(*first), polygon.count() - 2);
    vsub3(edge[1], edge[0], direction);
    normalize_vector(direction, direction);
    return 1;
}

void preserve_clip_breaks(std::vector<saved_breaks> *saved) {
    saved->clear();
    for (int k = 0; k < static_cast<int>(boundaries.sets.size()); ++k)
        for (const clip_polygon &polygon : boundaries.sets[k].polygons)
            saved->push_back({k, polygon.id, polygon.breaks});
}

void restore_clip_breaks(std::vector<saved_breaks> *saved) {
    for (const saved_breaks &old : *saved) {
        clip_boundary_set *const set = set_of(old.set);
        if (!set) continue;
        const auto polygon = std::find_if(set->polygons.begin(), set->polygons.end(),
                                          [&](const clip_polygon &candidate) { return candidate.id == old.id; });
        if (polygon == set->polygons.end()) continue;
        const int last = polygon->count() - 1; // the polygon may have fewer points than it had
        std::copy_if(old.breaks.begin(), old.breaks.end(), std::back_inserter(polygon->breaks),
                     [last](double place) { return place <= last; });
    }
    saved->clear();
}
