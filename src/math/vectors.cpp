/*
 * Does arithmetic on arrays of doubles, measures lengths, and tells whether directions are
 * parallel, perpendicular or inside a sector. The functions keep no state; those that produce a
 * vector write it through the caller's out pointer. normalize_vector takes its length from
 * vector_length and hands it to normalize, which turns a vector without a usable length into zeros
 * and math_degenerate. The tests for parallel vectors put the z axis in place of a null vector and
 * then compare cosines. The integer matrices at the end are single growable arrays that begin with
 * their two dimensions.
 */
#include "math/vectors.h"

#include "base/growable_array.h"

#include <algorithm>
#include <limits>

void copy_vector2(const double *src, double *out) {
    copy_vector_n(2, src, out);
}

void copy_vector_n(int n, const double *src, double *out) {
    // A null source gives n zeros. Elements are copied in ascending order, so out may be src
    // itself, but not a later part of the same array.
    for (int i = 0; i < n; ++i)
        out[i] = src ? src[i] : 0;
}

void get_3d_vector(const vector v, double *x, double *y, double *z) {
    // The copy turns a null v into zeros, and it keeps v's numbers if an output points into v:
    // with x at v[1], y still gets the old value.
    vector copy;
    copy_vector(v, copy);
    if (x) *x = copy[0];
    if (y) *y = copy[1];
    if (z) *z = copy[2];
}

void vadd_n(int n, const double *a, const double *b, double *out) {
    for (int i = 0; i < n; ++i)
        out[i] = a[i] + b[i];
}

void vsub_n(int n, const double *a, const double *b, double *out) {
    for (int i = 0; i < n; ++i)
        out[i] = a[i] - b[i];
}

void scvec_n(int n, double s, const double *v, double *out) {
    for (int i = 0; i < n; ++i)
        out[i] = s * v[i];
}

void lincom_n(int n, double a, const double *u, double b, const double *v, double *out) {
    for (int i = 0; i < n; ++i)
        out[i] = a * u[i] + b * v[i];
}

void midpnt2d(const double *a, const double *b, double *out) {
    for (int i = 0; i < 2; ++i)
        out[i] = (a[i] + b[i]) / 2;
}

double dot_n(int n, const double *a, const double *b) {
    double sum = 0;
    for (int i = 0; i < n; ++i)
        sum += a[i] * b[i];
    return sum;
}

int cross_sign(const double *a, const double *b) {
    // Opposite vectors and zero vectors have a cross product of 0 and give 1 too; there is no
    // third answer for them.
    return cross2d(a, b) >= 0 ? 1 : -1;
}

int cross_unit(const vector a, const vector b, vector out, double *sine) {
    double length_a = vector_length(a), length_b = vector_length(b);
    vector c;
    cross(a, b, c);
    double length = vector_length(c);
    // The length of c is the product of both lengths and the sine, so the sine is tested without a
    // division that could be by zero. Lengths 2 and 3 with a cross product of length 3 mean a sine
    // of 0.5. A NaN length fails the comparisons.
    bool has_direction = length_a >= math_zero_length && length_b >= math_zero_length &&
                         length >= math_least_sine * length_a * length_b && std::isfinite(length);
    if (sine) *sine = has_direction ? length / (length_a * length_b) : 0;
    if (!has_direction) {
        // A null source stores zeros. Nothing is written to out before a and b have been used, so
        // out may be one of them.
        copy_vector(nullptr, out);
        return math_degenerate;
    }
    put_3d_vector(c[0] / length, c[1] / length, c[2] / length, out);
    return math_success;
}

void unit_cross_der(const vector a, const vector b, const vector da, const vector db, vector out) {
    vector c, by_a, by_b, dc;
    cross(a, b, c);
    cross(da, b, by_a);
    cross(a, db, by_b);
    // The product rule: the derivative of a x b is da x b + a x db.
    vadd(by_a, by_b, dc);
    double length = vector_length(c);
    // The second term takes away the part of dc along c, which changes only the length of c. For c
    // = (0, 0, 2) and dc = (1, 0, 4) the terms are (0.5, 0, 2) and (0, 0, -2), which leaves (0.5,
    // 0, 0).
    lincom(1 / length, dc, -dot(c, dc) / (length * length * length), c, out);
}

double vector_length(const vector v) {
    double squared = dot(v, v);
    // Within these bounds the squares have neither overflowed nor lost digits that matter, and the
    // plain root will do. NaN fails both comparisons and takes the longer way.
    if (squared > 1e-280 && squared < 1e300) return std::sqrt(squared);
    double largest = rect_norm_n(3, v);
    // Zero can't be a divisor, and an infinite or NaN element is itself the answer.
    if (largest == 0 || !std::isfinite(largest)) return largest;
    // Divided by the largest magnitude, no element exceeds 1. For (3e200, 4e200, 0) the squares
    // overflow, but the scaled vector (0.75, 1, 0) has length 1.25, and 1.25 * 4e200 = 5e200.
    vector scaled = {v[0] / largest, v[1] / largest, v[2] / largest};
    return largest * std::sqrt(dot(scaled, scaled));
}

double vector2d_length(const double *v) {
    return std::sqrt(dot2d(v, v));
}

double veclen_n(int n, const double *v) {
    return std::sqrt(dot_n(n, v, v));
}

double rect_norm_n(int n, const double *v) {
    double largest = 0;
    for (int i = 0; i < n; ++i) {
        // std::max would drop a NaN, because each comparison with it is false; vector_length
        // relies on getting it back.
        if (std::isnan(v[i])) return v[i];
        largest = std::max(largest, std::abs(v[i]));
    }
    return largest;
}

double dist_sqr_n(int n, const double *a, const double *b) {
    double sum = 0;
    for (int i = 0; i < n; ++i)
        sum += (a[i] - b[i]) * (a[i] - b[i]);
    return sum;
}

double dist_n(int n, const double *a, const double *b) {
    return std::sqrt(dist_sqr_n(n, a, b));
}

double chord_length(const vector *points, int n) {
    double length = 0;
    for (int i = 1; i < n; ++i)
        length += dist(points[i - 1], points[i]);
    return length;
}

int closest_point_index(const vector p, const vector *points, int n) {
    int closest = n < 1 ? -1 : 0;
    for (int i = 1; i < n; ++i)
        if (dist_sqr(p, points[i]) < dist_sqr(p, points[closest])) closest = i;
    return closest;
}

namespace {

int normalize(int n, double length, const double *v, double *out) {
    // The length comes from the caller, so that each dimension can measure in its own way. An
    // infinite length is refused because dividing by it would give zeros or NaN instead of a
    // direction.
    bool has_direction = length >= math_zero_length && std::isfinite(length);
    for (int i = 0; i < n; ++i)
        out[i] = has_direction ? v[i] / length : 0;
    return has_direction ? math_success : math_degenerate;
}

} // namespace

int normalize_vector(const vector v, vector out) {
    return normalize(3, vector_length(v), v, out);
}

int normalize_2dvector(const double *v, double *out) {
    return normalize(2, vector2d_length(v), v, out);
}

// Crosses v with the axis along which v is smallest. That axis is far from parallel to v, so the
// product vanishes only with v. For (0, 0, 5) the tie of x and y goes to y, and (0, 1, 0) x v =
// (5, 0, 0).
int normal_vector(const vector v, vector out) {
    // Near ties go to the later axis, so that rounding doesn't turn the result from one axis to another.
    double slack = 1e-9 * std::abs(v[biggest_component(v)]);
    int smallest = 0;
    for (int i = 1; i < 3; ++i)
        if (std::abs(v[i]) <= std::abs(v[smallest]) + slack) smallest = i;
    vector axis = {};
    axis[smallest] = 1;
    cross(axis, v, out);
    return 0;
}

int store_if_finite(int n, const double *result, double *out, int failure) {
    if (!is_finite_n(n, result)) return failure;
    copy_vector_n(n, result, out);
    return math_success;
}

int biggest_component(const vector v) {
    int biggest = std::abs(v[1]) >= std::abs(v[0]) ? 1 : 0;
    return std::abs(v[2]) >= std::abs(v[biggest]) ? 2 : biggest;
}

int is_null_vector(const vector v, double tol) {
    // The comparison is strict: with a tol of 0 even a zero vector gives 0, as does a vector with
    // a NaN.
    return std::abs(v[0]) < tol && std::abs(v[1]) < tol && std::abs(v[2]) < tol;
}

int equal_vectors(const vector a, const vector b) {
    return !same_array(a, b, 3, math_zero_length);
}

int same_array(const double *a, const double *b, int n, double tol) {
    // The negated comparison makes a NaN count as a difference. Arrays of no elements are the
    // same.
    for (int i = 0; i < n; ++i)
        if (!(std::abs(a[i] - b[i]) <= tol)) return 0;
    return 1;
}

int same_array_3d(const vector *a, const vector *b, int n, double tol) {
    for (int i = 0; i < n; ++i)
        if (!same_array(a[i], b[i], 3, tol)) return 0;
    return 1;
}

namespace {

// Lets callers pass null for the z axis. The axis is static, so the pointer stays valid after the
// return.
const double *or_z_axis(const double *v) {
    static constexpr vector z_axis = {0, 0, 1};
    return v ? v : z_axis;
}

// 0 when one of the vectors has no direction.
double cosine_of_units(const vector a, const vector b) {
    vector unit_a, unit_b;
    normalize_vector(or_z_axis(a), unit_a);
    normalize_vector(or_z_axis(b), unit_b);
    return dot(unit_a, unit_b);
}

// Leaves v - (v . n) n, which is perpendicular to n only if n has unit length. With v = (3, 4, 5)
// and a null n the result is (3, 4, 0).
void remove_component(const vector v, const vector n, vector out) {
    const double *whole = or_z_axis(v), *along = or_z_axis(n);
    move_point(whole, -dot(whole, along), along, out);
}

} // namespace

int check_perpendicularity(const vector a, const vector b) {
    // A vector without direction has cosine 0 here, so it counts as perpendicular to everything.
    return std::abs(cosine_of_units(a, b)) < 1e-9;
}

int check_alignment(const vector a, const vector b) {
    // The cosine is flat near 1: a difference of 1e-9 from it is an angle of about 4.5e-5 radians,
    // while near a right angle it is 1e-9 radians.
    return std::abs(std::abs(cosine_of_units(a, b)) - 1) < 1e-9;
}

int check_parallelity(const vector a, const vector b) {
    return std::abs(cosine_of_units(a, b) - 1) < 1e-9;
}

int isvecpar(const vector a, const vector b) {
    return is_vec_eps_par(a, b, math_parallel_cosine);
}

int vct_in_line(const vector a, const vector b) {
    return isvecpar(a, b);
}

int is_vec_almost_par(const vector a, const vector b) {
    return is_vec_eps_par(a, b, math_nearly_parallel_cosine);
}

int is_vec_eps_par(const vector a, const vector b, double cos_tol) {
    a = or_z_axis(a);
    b = or_z_axis(b);
    double squares = dot(a, a) * dot(b, b);
    if (squares == 0) return 0;
    double cosine = dot(a, b) / std::sqrt(squares);
    // For (1, 0, 0) and (-2, 0, 0) the squares multiply to 4 and the cosine is -2 / 2 = -1, so the
    // result is -1. That is true as a condition, so a caller who wants the same sense must compare
    // with 1.
    return cosine > cos_tol ? 1 : cosine < -cos_tol ? -1 : 0;
}

int is_vec_proj_par(const vector a, const vector b, const vector n) {
    vector flat_a, flat_b;
    remove_component(a, n, flat_a);
    remove_component(b, n, flat_b);
    return isvecpar(flat_a, flat_b);
}

int is_vec_proj_almost_par(const vector a, const vector b, const vector n) {
    vector flat_a, flat_b;
    remove_component(a, n, flat_a);
    remove_component(b, n, flat_b);
    return is_vec_almost_par(flat_a, flat_b);
}

int isvecnor(const vector a, const vector b) {
    a = or_z_axis(a);
    b = or_z_axis(b);
    double product = dot(a, b);
    // Compares squares, which saves the root and the division. With a zero vector both sides are
    // 0, and <= holds.
    return product * product <= dot(a, a) * dot(b, b) * math_angle_tolerance * math_angle_tolerance;
}

namespace {

// Is v in the sector from a to b? The arguments are the cross products of a and v, b and v, a and b.
int in_sector(double a_v, double b_v, double a_b) {
    // Up to half a turn, v must be both left of a and right of b; beyond that, one of them is
    // enough. With a = (1, 0) and b = (0, -1), a_b is -1: v = (0, 1) has a_v = 1 and is inside, v
    // = (1, -1) has a_v = -1 and b_v = 1 and is outside.
    return a_b >= 0 ? a_v >= 0 && b_v <= 0 : a_v >= 0 || b_v <= 0;
}

} // namespace

int between_2_vect(const vector a, const vector b, const vector n, const vector v) {
    if (dot(a, v) > math_nearly_parallel_cosine || dot(b, v) > math_nearly_parallel_cosine) return 1;
    double a_b = vol(n, a, b);
    // The sign of so small a product is only rounding. Vectors in the same direction enclose an
    // empty sector, and v near them has been accepted above; opposite ones enclose half a turn,
    // which takes the first case of in_sector.
    if (std::abs(a_b) < 1e-9) {
        if (dot(a, b) > 0) return 0;
        a_b = 1;
    }
    return in_sector(vol(n, a, v), vol(n, b, v), a_b);
}

int between_2_vect2d(const double *a, const double *b, const double *v, double tol) {
    double a_v = cross2d(a, v), b_v = cross2d(b, v), a_b = cross2d(a, b), zero = 2 * tol;
    // The cross product is also near zero for v opposite to a; the positive dot product rules that
    // out.
    if (std::abs(a_v) < zero && dot2d(a, v) > 0) return 1;
    if (std::abs(b_v) < zero && dot2d(b, v) > 0) return 1;
    if (std::abs(a_b) < zero) {
        if (dot2d(a, b) > 0) return 0;
        a_b = tol;
    }
    return in_sector(a_v, b_v, a_b);
}

namespace {

constexpr int header = 2;

// Row i begins after the header and i rows of array[0] elements. With rows of 3, element (1, 2) is
// at 2 + 1 * 3 + 2 = 7. Indices aren't checked.
int intmtx_place(const int *array, int i, int j) {
    return header + i * array[0] + j;
}

} // namespace

void alloc_intmtx(int **array, int a, int b, int fill) {
    // Growable arrays report what is negative, or doesn't fit an int.
    std::int64_t count = a < 0 || b < 0 ? -1 : header + static_cast<std::int64_t>(a) * b;
    // The product of two ints fits 64 bits. Cut to the largest int, 100000 by 100000 asks for
    // 2147483647 elements rather than for a small number that has wrapped around.
    int length = static_cast<int>(std::min<std::int64_t>(count, std::numeric_limits<int>::max()));
    xar_alloc_or_resize(array, length, 1);
    (*array)[0] = a;
    (*array)[1] = b;
    // Every element is overwritten, so a resized matrix keeps none of its old values.
    std::fill_n(*array + header, length - header, fill);
}

int get_intmtx_val(const int *array, int i, int j) {
    return array[intmtx_place(array, i, j)];
}

void put_intmtx_val(int *array, int i, int j, int value) {
    array[intmtx_place(array, i, j)] = value;
}
