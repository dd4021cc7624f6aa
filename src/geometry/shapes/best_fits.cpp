/*
 * Fits planes, lines and circles to sets of points and tells how far the farthest point is from
 * them. Everything rests on the scatter matrix about the centroid: its eigenvectors are the
 * directions of least and greatest spread, of which the first is the normal of the plane and the
 * second the direction of the line. The circle is found within the fitted plane, in coordinates
 * from the centroid.
 */
#include "geometry/shapes/best_fits.h"
#include "math/decompositions.h"
#include "math/lines_planes.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>

namespace {

// No points give the origin instead of a division by zero.
void get_centroid(point_span points, vector out) {
    vector sum = {};
    for (const vector &p : points)
        vadd(sum, p, sum);
    scvec(points.empty() ? 0 : 1.0 / static_cast<double>(points.size()), sum, out);
}

// Adds to what is in sum, so callers clear the matrix first.
void add_product(double factor, const vector a, const vector b, orient sum) {
    for (int i = 0; i < 3; ++i)
        for (int k = 0; k < 3; ++k)
            sum[3 * i + k] += factor * a[i] * b[k];
}

// The directions in which points are spread least and most: columns of a matrix of unit vectors.
struct principal_axes {
    vector centroid;
    orient axes;
    int least, most;

    principal_axes(point_span points, int new_method) {
        orient scatter;
        vector spreads;
        (new_method ? ib_matrix : ib_matrix_old)(points, scatter, centroid);
        jacobi3(scatter, spreads, axes);
        if (new_method) set_degen_eig_vects(spreads, axes);
        least = static_cast<int>(std::min_element(spreads, spreads + 3) - spreads);
        most = static_cast<int>(std::max_element(spreads, spreads + 3) - spreads);
        // Both searches return index 0 when the three spreads are equal, and the plane's normal
        // and the line's direction must still differ.
        if (least == most) most = (least + 1) % 3; // nothing is spread
    }
    void get_most(vector out) const {
        put_3d_vector(axes[most], axes[3 + most], axes[6 + most], out);
        normalize_vector(out, out);
    }
};

int shape_of_points(point_span points, const vector centroid, const vector direction, double tolerance) {
    // The order matters: each test would also accept the shapes before it, and points[0] needs a
    // point. Planar is what remains, as the caller has already checked the distance from the
    // plane.
    if (points.empty()) return shape_empty;
    const auto is_at_first = [&](const vector &p) { return dist(p, points[0]) <= tolerance; };
    if (std::ranges::all_of(points, is_at_first)) return shape_point;
    return max_dist_to_line(points, centroid, direction) <= tolerance ? shape_straight : shape_planar;
}

// Three points of a circle are enough to tell it from a line: the first, the last that isn't the first one again, and
// one in the middle.
bool are_nearly_on_a_line(point_span points, double tolerance) {
    // In a closed sequence of 5 points, last becomes 3 and the middle one is 1. There must be at
    // least one point, or the index wraps round.
    std::size_t last = points.size() - 1;
    if (dist(points[0], points[last]) <= tolerance) --last;
    if (last < 2) return true;
    vector first_chord, second_chord;
    vsub3(points[last / 2], points[0], first_chord);
    vsub3(points[last], points[last / 2], second_chord);
    return !dot(first_chord, first_chord) || !dot(second_chord, second_chord) || isvecpar(first_chord, second_chord);
}

} // namespace

void ib_matrix(point_span points, orient scatter, vector centroid) {
    get_centroid(points, centroid);
    std::fill_n(scatter, 9, 0.0);
    for (const vector &p : points) {
        vector way;
        vsub3(p, centroid, way);
        add_product(1, way, way, scatter);
    }
}

// Equal to ib_matrix on paper, but it subtracts large sums: for coordinates near 1e6, the products
// near 1e12 leave no digits for spreads of a thousandth.
void ib_matrix_old(point_span points, orient scatter, vector centroid) {
    get_centroid(points, centroid);
    std::fill_n(scatter, 9, 0.0);
    for (const vector &p : points)
        add_product(1, p, p, scatter);
    add_product(-static_cast<double>(points.size()), centroid, centroid, scatter);
}

// The eigenvector at index becomes the normal, and column 0 the x axis, or column 1 if 0 is the
// normal. With y = normal x x the axes are right-handed.
double ib_max_distance(point_span points, const vector centroid, const orient eigenvectors, int index, matrix plane) {
    const auto get_axis = [&](int i, vector out) {
        put_3d_vector(eigenvectors[i], eigenvectors[3 + i], eigenvectors[6 + i], out);
        normalize_vector(out, out);
    };
    vector x, y, normal;
    get_axis(index, normal);
    get_axis(index == 0, x);
    cross(normal, x, y);
    put_vectors(plane, x, y, normal, centroid);
    double farthest = 0;
    for (const vector &p : points)
        farthest = std::max(farthest, std::fabs(dot(normal, centroid) - dot(normal, p)));
    return farthest;
}

double best_average_plane_low(point_span points, matrix plane, double tolerance, int *shape, int new_method) {
    const principal_axes found(points, new_method);
    const double distance = ib_max_distance(points, found.centroid, found.axes, found.least, plane);
    if (!shape) return distance;
    // A distance equal to the tolerance already counts as shape_of_space.
    vector direction;
    found.get_most(direction);
    *shape = distance < tolerance ? shape_of_points(points, found.centroid, direction, tolerance) : shape_of_space;
    return distance;
}

double best_average_line_low(point_span points, vector center, vector direction, int new_method) {
    const principal_axes found(points, new_method);
    copy_vector(found.centroid, center);
    found.get_most(direction);
    return max_dist_to_line(points, center, direction);
}

// The direction must have length 1, since the cross product's length is the distance times it: (1,
// 0, 0) and a way of (3, 4, 0) give 4.
double max_dist_to_line(point_span points, const vector point, const vector direction) {
    double farthest = 0;
    for (const vector &p : points) {
        vector way, across;
        vsub3(p, point, way);
        cross(direction, way, across);
        farthest = std::max(farthest, vector_length(across));
    }
    return farthest;
}

// The best circle has the smallest sum of (|p - c|^2 - r^2)^2. With the origin in the centroid of the points, c solves
// two linear equations with their scatter matrix.
int best_average_arc(point_span points, double tolerance, double *deviation, double *radius, vector center,
                     vector normal) {
    // All ways out with 0 come before the first output is written, so the caller's values survive
    // a failure.
    if (points.size() < 3 || are_nearly_on_a_line(points, tolerance)) return 0;
    matrix plane;
    vector x, y, z, centroid;
    if (!(best_average_plane_low(points, plane, tolerance, nullptr, 1) <= tolerance)) return 0;
    get_vectors(plane, x, y, z, centroid);

    double xx = 0, xy = 0, yy = 0, squares = 0, x_squares = 0, y_squares = 0;
    const auto visit = [&](auto use) {
        for (const vector &p : points) {
            vector way;
            vsub3(p, centroid, way);
            use(dot(way, x), dot(way, y));
        }
    };
    visit([&](double px, double py) {
        const double square = px * px + py * py;
        xx += px * px, xy += px * py, yy += py * py;
        squares += square, x_squares += square * px, y_squares += square * py;
    });
    // For (-1, 0), (1, 0) and (0, 1) the centroid is (0, 1/3), xx is 2, yy 2/3, xy 0 and y_squares
    // -4/9. That makes the determinant 8/3, cy -1/3 and r the root of 8/9 + 1/9 = 1: the unit
    // circle about the origin.
    const double determinant = 2 * (xx * yy - xy * xy);
    const double cx = (x_squares * yy - y_squares * xy) / determinant,
                 cy = (y_squares * xx - x_squares * xy) / determinant;
    const double r = std::sqrt(squares / static_cast<double>(points.size()) + cx * cx + cy * cy);
    // Also catches a determinant of 0, which leaves no finite centre.
    if (!std::isfinite(r)) return 0;

    *deviation = 0;
    visit(
        [&](double px, double py) { *deviation = std::max(*deviation, std::fabs(std::hypot(px - cx, py - cy) - r)); });
    *radius = r;
    // Leads from coordinates in the plane back to space.
    lincom(cx, x, cy, y, center);
    vadd(center, centroid, center);
    copy_vector(z, normal);
    return 1;
}
