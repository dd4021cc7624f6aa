/*
 * Evaluates the polynomial through three or four points of n coordinates, with its derivative, and
 * fits coefficients to samples by least squares. Both interpolations first turn the parameter t
 * into one weight per point, which doesn't depend on the coordinates, and then sum the weighted
 * points coordinate by coordinate. The fit shares nothing with them: it gathers a linear system
 * from the samples and hands it to a solver.
 */
#include "math/interpolation.h"

#include "base/scratch.h"
#include "math/linear_systems.h"

#include <algorithm>
#include <cmath>

namespace {

struct weighted_point {
    double parameter;
    const double *point;
    double weight = 0, weight_derivative = 0;
};

// Lagrange's weights: at the parameter of a point, its own weight is 1 and the others are 0. The products of the
// differences between the parameters are kept away from zero by least_divisor.
template <int count> void weigh_points(weighted_point (&points)[count], double t, double least_divisor) {
    for (weighted_point &p : points) {
        double product = 1, derivative = 0, divisor = 1;
        for (const weighted_point &other : points) {
            if (&other == &p) continue;
            // The product rule, applied one factor at a time; it needs the product before this
            // factor joins it. For the parameters 0, 1, 2 and t = 3, the first point gets the
            // derivative 1, then 1 * 1 + 2 = 3, and the divisor 2 makes it 1.5.
            derivative = derivative * (t - other.parameter) + product;
            product *= t - other.parameter;
            divisor *= p.parameter - other.parameter;
        }
        if (std::abs(divisor) <= least_divisor) divisor = least_divisor;
        p.weight = product / divisor;
        p.weight_derivative = derivative / divisor;
    }
}

template <int count> void add_points(const weighted_point (&points)[count], int n, double *value, double *derivative) {
    for (int i = 0; i < n; ++i) {
        double sum = 0, derivative_sum = 0;
        for (const weighted_point &p : points) {
            sum += p.weight * p.point[i];
            derivative_sum += p.weight_derivative * p.point[i];
        }
        // Stored only after both sums have read coordinate i of the points, so an output may be
        // the same array as one of them. Either output may be null.
        if (value) value[i] = sum;
        if (derivative) derivative[i] = derivative_sum;
    }
}

} // namespace

void parabolic_interpolation(double t0, double t1, double t2, int n, const double *p0, const double *p1,
                             const double *p2, double t, double *value, double *derivative) {
    weighted_point points[] = {{t0, p0}, {t1, p1}, {t2, p2}};
    weigh_points(points, t, 0);
    add_points(points, n, value, derivative);
}

void lagrange3_interpolation(const double parameters[4], int n, const double *points, double t, double *value,
                             double *derivative) {
    weighted_point weighted[4];
    for (int k = 0; k < 4; ++k)
        weighted[k] = {parameters[k], points + k * n};
    weigh_points(weighted, t, 1e-20);
    add_points(weighted, n, value, derivative);
}

// The sum of squares is lowest where its derivatives vanish, which makes m linear equations (the normal equations).
int least_square_approximation(int count, const double *samples, int stride, const double *y, const double *weights,
                               int m, basis_callback callback, void *data, double *coefficients) {
    scratch<double> matrix(m * m), right_side(m), basis(m);
    std::fill(matrix.begin(), matrix.end(), 0.0);
    std::fill(right_side.begin(), right_side.end(), 0.0);
    for (int k = 0; k < count; ++k) {
        // An error of the callback ends the fit at once, before the coefficients are touched.
        if (int error = callback(data, samples + std::ptrdiff_t{k} * stride, basis)) return error;
        for (int row = 0; row < m; ++row) {
            double weighted = basis[row] * (weights ? weights[k] : 1);
            right_side[row] += weighted * y[k];
            // The matrix is symmetric, so only the diagonal and the elements above it are summed;
            // those below stay 0.
            for (int column = row; column < m; ++column)
                matrix[row * m + column] += weighted * basis[column];
        }
    }
    return lusimpos_solve(m, matrix, right_side, coefficients);
}
