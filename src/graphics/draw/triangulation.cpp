// Ears are cut off one by one: a corner whose neighbours see each other inside the polygon is a triangle of its own,
// and the polygon goes on without it. All tests are made in the plane that shows most of the polygon.
#include "graphics/draw/triangulation.h"

#include "base/memory_blocks.h"
#include "math/outlines.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr double same_point = 1e-5;
constexpr double no_area = 1e-9;

struct flat_point {
    double x, y;
};

enum class crossing { none, proper, touch };

double turn(const flat_point &a, const flat_point &b, const flat_point &c) {
    const double area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    return std::fabs(area) < no_area ? 0 : area;
}

bool boxes_overlap(const flat_point &a, const flat_point &b, const flat_point &p, const flat_point &q) {
    const auto apart = [](double a, double b, double p, double q) {
        return std::max(a, b) < std::min(p, q) || std::max(p, q) < std::min(a, b);
    };
    return !apart(a.x, b.x, p.x, q.x) && !apart(a.y, b.y, p.y, q.y);
}

// How the segment from a to b meets the edge from p to q.
crossing cross_edge(const flat_point &a, const flat_point &b, const flat_point &p, const flat_point &q) {
    if (!boxes_overlap(a, b, p, q)) return crossing::none;
    const double p_side = turn(a, b, p), q_side = turn(a, b, q);
    if (p_side == 0 || q_side == 0) return crossing::touch;
    if (p_side * q_side > 0) return crossing::none;
    const double a_side = turn(p, q, a), b_side = turn(p, q, b);
    if (a_side == 0 || b_side == 0) return crossing::touch;
    return a_side * b_side < 0 ? crossing::proper : crossing::none;
}

class ear_cutter {
public:
    ear_cutter(const std::vector<std::array<double, 3>> &points, tess_result *result) : points(points), result(result) {
        flatten();
        left.resize(points.size());
        for (std::size_t i = 0; i < left.size(); ++i)
            left[i] = static_cast<int>(i);
    }

    void run() {
        std::size_t current = 0, steps = 0;
        while (left.size() >= 3 && steps <= left.size()) { // a full turn without an ear: nothing more can be cut
            const std::size_t ear = (current + 1) % left.size(), end = (current + 2) % left.size();
            if (left.size() == 3 || is_diagonal(current, end)) {
                emit(left[current], left[ear], left[end]);
                left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
                if (ear < current) --current;
                if (left.size() < 3) break;
                steps = 0;
            } else {
                current = ear;
                ++steps;
            }
        }
    }

private:
    const std::vector<std::array<double, 3>> &points;
    tess_result *result;
    std::vector<flat_point> flat;
    flat_point far_point{};
    std::vector<int> left; // the corners that are still there

    // Drops the coordinate along which the polygon is seen best. All corners have a say: the first ones may lie on a
    // line.
    void flatten() {
        vector normal = {};
        for (std::size_t i = 1; i + 1 < points.size(); ++i) {
            vector a, b, part;
            vsub3(points[i].data(), points[0].data(), a);
            vsub3(points[i + 1].data(), points[0].data(), b);
            cross(a, b, part);
            vadd(normal, part, normal);
        }
        const double x = std::fabs(normal[0]), y = std::fabs(normal[1]), z = std::fabs(normal[2]);
        const int first = x > y && x > z ? 1 : 0, second = y > x && y > z ? 2 : x > y && x > z ? 2 : 1;
        flat_point low{points[0][first], points[0][second]}, high = low;
        for (const auto &point : points) {
            const flat_point p{point[first], point[second]};
            flat.push_back(p);
            low = {std::min(low.x, p.x), std::min(low.y, p.y)};
            high = {std::max(high.x, p.x), std::max(high.y, p.y)};
        }
        // Outside of all, in a direction in which no edge is likely to run.
        const double size = std::hypot(high.x - low.x, high.y - low.y) + 1;
        far_point = {low.x - size, low.y - size * 0.6180339887};
    }

    bool is_diagonal(std::size_t from, std::size_t to) const {
        const int a = left[from], b = left[to];
        int crossings = 0;
        const flat_point middle{(flat[a].x + flat[b].x) / 2, (flat[a].y + flat[b].y) / 2};
        for (std::size_t i = 0; i < left.size(); ++i) {
            const int p = left[i], q = left[(i + 1) % left.size()];
            const bool is_neighbour = p == a || p == b || q == a || q == b;
            if (!is_neighbour && cross_edge(flat[a], flat[b], flat[p], flat[q]) != crossing::none) return false;
            // An end on the ray counts for the edge on one side of it.
            const bool p_left = turn(far_point, middle, flat[p]) > 0, q_left = turn(far_point, middle, flat[q]) > 0;
            if (p_left != q_left && (turn(flat[p], flat[q], far_point) > 0) != (turn(flat[p], flat[q], middle) > 0))
                ++crossings;
        }
        return crossings % 2 != 0;
    }

    void emit(int a, int b, int c) {
        tess_triangle &triangle = result->triangles[result->count++];
        const int corners[] = {a, b, c};
        for (int i = 0; i < 3; ++i)
            copy_vector(points[corners[i]].data(), triangle.corners[i]);
    }
};

bool make_room(tess_result *result, int triangles) {
    if (triangles <= result->capacity) return true;
    auto *const grown = static_cast<tess_triangle *>(getmem_null(triangles * sizeof(tess_triangle)));
    if (!grown) return false;
    relmem(&result->triangles);
    result->triangles = grown;
    result->capacity = triangles;
    return true;
}

} // namespace

tess_result *st_get_tessellate_polygon(int points) {
    if (points <= 2) return nullptr;
    auto *result = static_cast<tess_result *>(getmem_null(sizeof(tess_result)));
    if (!result) return nullptr;
    *result = {};
    if (!make_room(result, points - 2)) relmem(&result);
    return result;
}

void st_free_tessellate_polygon(tess_result **result) {
    if (!*result) return;
    relmem(&(*result)->triangles);
    relmem(result);
}

int st_tessellate_polygon(int count, const float_point *points, tess_result *result) {
    result->count = 0;
    if (count < 3) return 0;
    const auto is_same = [](float a, float b) { return std::fabs(a - b) <= same_point; };
    if (std::equal(points[0], points[0] + 3, points[count - 1], is_same)) --count;
    if (count < 3 || !make_room(result, count)) return 0;
    std::vector<std::array<double, 3>> corners(count);
    for (int i = 0; i < count; ++i)
        std::copy_n(points[i], 3, corners[i].begin());
    ear_cutter(corners, result).run();
    return 1;
}
