#include "math/polygon_tests.h"

#include "base/scratch.h"
#include "math/lines_planes.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>

int point_within_outline(const outline box, const vector p, double tolerance) {
    for (int i = 0; i < 2; i++)
        if (!(p[i] + tolerance > box[i] && p[i] - tolerance < box[i + 3])) return 0;
    return 1;
}

namespace {

// Whether a ray from p to the right crosses the edge from a to b. An end at the height of p belongs to the part above,
// so that the ray crosses only one of two edges that meet there.
bool is_crossed(const vector p, const vector a, const vector b) {
    if ((p[1] <= a[1]) == (p[1] <= b[1])) return false;
    if (b[1] < a[1]) std::swap(a, b); // The polygon on the other side must get the same answer.
    return p[0] - a[0] < (p[1] - a[1]) * (b[0] - a[0]) / (b[1] - a[1]);
}

} // namespace

int pnt_in_poly(const vector p, int n, const vector *polygon) {
    bool inside = false;
    for (int i = 0; i + 1 < n; i++)
        inside ^= is_crossed(p, polygon[i], polygon[i + 1]);
    return inside;
}

namespace {

// Few edges have a point in their box, and so need the distance to be told from it.
bool is_on_edge(const vector p, const vector a, const vector b, double eps) {
    for (int k = 0; k < 2; k++)
        if (std::min(a[k], b[k]) > p[k] + eps || std::max(a[k], b[k]) < p[k] - eps) return false;
    double foot[2];
    return dist_pnt2d_lnsgm_sqr(p, a, b, foot) < eps * eps;
}

} // namespace

int pnt_in_on_poly_eps(const vector p, int n, const vector *polygon, double eps) {
    for (int i = 0; i + 1 < n; i++)
        if (is_on_edge(p, polygon[i], polygon[i + 1], eps)) return -1;
    return pnt_in_poly(p, n, polygon);
}

int pnt_in_on_poly(const vector p, int n, const vector *polygon) {
    return pnt_in_on_poly_eps(p, n, polygon, 1e-9);
}

// The middle of an edge is a point of the boundary. An even number of edges to the right of it means that the inside is
// on its left; and the inside is on the right of the edges of a clockwise polygon, which go down there.
int dir_of_poly(int m, const vector *polygon) {
    for (int i = 0; i < m; i++) {
        const double *a = polygon[i], *b = polygon[i + 1];
        vector middle;
        midpnt2d(a, b, middle);
        if (middle[1] == a[1] || middle[1] == b[1]) continue; // level

        bool clockwise = a[1] >= b[1];
        for (int k = i + 1; k < m; k++)
            clockwise ^= is_crossed(middle, polygon[k], polygon[k + 1]);
        return clockwise;
    }
    return -1;
}

int point_in_tri(const double *q, const double *a, const double *b, const double *c) {
    constexpr double slack = 1e-9;
    vector to_q, side1, side2;
    vsub(q, a, to_q);
    vsub(b, a, side1);
    vsub(c, a, side2);
    // q = a + s side1 + t side2
    const double area = cross2d(side1, side2), s_area = cross2d(to_q, side2), t_area = -cross2d(to_q, side1);
    const double size = std::abs(side1[0]) + std::abs(side1[1]) + std::abs(side2[0]) + std::abs(side2[1]);
    const double rounding = 1e-15 * size * (size + std::abs(a[0]) + std::abs(a[1])), largest = std::abs(area) / slack;
    if (!(std::abs(area) > rounding && std::abs(s_area) < largest && std::abs(t_area) < largest)) return 3;
    const double s = s_area / area, t = t_area / area;
    if (s < -slack || t < -slack || s + t > 1 + slack) return 0;
    return s > slack && t > slack && s + t < 1 - slack ? 1 : 2;
}

namespace {

// Which loops lie in which others, found out as the question comes up. No two loops lie in each other.
class nesting {
public:
    nesting(const poly_loop *loops, int count)
        : loops(loops), count(count), is_in(static_cast<std::ptrdiff_t>(count) * count) {
        std::fill(is_in.begin(), is_in.end(), false);
    }
    int loops_around(int i) {
        int depth = 0;
        for (int j = 0; j < count; j++) {
            if (j == i || entry(j, i)) continue;
            entry(i, j) = lies_in(loops[i], loops[j]);
            depth += entry(i, j);
        }
        return depth;
    }

private:
    // Loops may touch: the first edge whose middle is off the border decides.
    static bool lies_in(const poly_loop &inner, const poly_loop &outer) {
        for (int k = 0; k < inner.m; k++) {
            vector middle;
            midpnt2d(inner.polygon[k], inner.polygon[k + 1], middle);
            const int place = pnt_in_on_poly(middle, outer.m + 1, outer.polygon);
            if (place >= 0) return place;
        }
        return pnt_in_poly(inner.polygon[0], outer.m + 1, outer.polygon);
    }
    bool &entry(int inner, int outer) { return is_in[static_cast<std::ptrdiff_t>(inner) * count + outer]; }

    const poly_loop *loops;
    int count;
    scratch<bool> is_in;
};

} // namespace

void test_poly(const poly_loop *loops, int count, int nested, int mask) {
    nesting nest(loops, nested ? count : 0);
    for (int i = 0; i < count; i++) {
        if (loops[i].m <= 2) continue;
        const int is_hole = nested ? nest.loops_around(i) % 2 : 0;
        if (dir_of_poly(loops[i].m, loops[i].polygon) == is_hole)
            *loops[i].flags &= ~mask;
        else
            *loops[i].flags |= mask;
    }
}
