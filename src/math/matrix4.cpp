/*
 * Builds, combines, inverts and compares 4x4 matrices in which a point is a row vector, so the
 * axes lie in rows 0 to 2 and the origin in elements 12 to 14. Where an output may share storage
 * with an input, the functions work on local copies or finish reading before they write. The
 * rotations build on one another: rotate_vector_matrix4 serves vect_to_vect_matrix4, and that
 * serves transformation_matrix4. matrix4_similar rests on the comparisons, the inverse and the
 * product. No state is kept between calls.
 */
#include "math/matrix4.h"

#include "base/memory_blocks.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr matrix4 identity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

const double *or_identity(const double *m) {
    return m ? m : identity;
}

// Results are worked out in a matrix of their own and then stored, as an output may be an input.
inline void store(const matrix4 result, matrix4 out) {
    std::memcpy(out, result, sizeof(matrix4));
}

} // namespace

void copy_matrix4(const matrix4 src, matrix4 out) {
    bytcpy_func(out, or_identity(src), sizeof(matrix4));
}

void matrix_to_matrix4(const matrix t, matrix4 out) {
    matrix4 result;
    store(identity, result);
    // get_vectors fills three elements of each row, so the fourth column keeps the 0, 0, 0, 1 that
    // was stored from the identity.
    if (t) get_vectors(t, result, result + 4, result + 8, result + 12);
    store(result, out);
}

void convert_old_matrix_to_matrix4(const matrix t, matrix4 out) {
    if (out) matrix_to_matrix4(t, out);
}

void matrix4_to_matrix(const matrix4 m, matrix out) {
    matrix4 copy;
    copy_matrix4(m, copy);
    // The axes are rows here and columns in the 3x4 form, so output row i gathers element i of the
    // three axis rows.
    for (int i = 0; i < 3; ++i)
        put_3d_vector(copy[i], copy[4 + i], copy[8 + i], out + 3 * i);
    copy_vector(copy + 12, out + 9);
}

void get_translation_matrix4(const vector t, matrix4 out) {
    vector origin;
    // t may lie inside out, which the next line overwrites.
    copy_vector(t, origin);
    copy_matrix4(nullptr, out);
    copy_vector(origin, out + 12);
}

void zero_translation_matrix4(matrix4 m) {
    copy_vector(nullptr, m + 12);
}

double *put_vectors_matrix4(matrix4 m, const vector x, const vector y, const vector z, const vector origin) {
    const double *const rows[] = {x, y, z, origin};
    vector copies[4]; // a row may come from m itself
    for (int i = 0; i < 4; ++i)
        copy_vector(rows[i], copies[i]);
    // A null row was copied as zeros above and must be skipped here, or it would wipe that part of
    // m.
    for (int i = 0; i < 4; ++i)
        if (rows[i]) copy_vector(copies[i], m + 4 * i);
    return m;
}

void get_vectors_matrix4(const matrix4 m, vector x, vector y, vector z, vector origin) {
    matrix4 copy;
    copy_matrix4(m, copy);
    if (x) copy_vector(copy, x);
    if (y) copy_vector(copy + 4, y);
    if (z) copy_vector(copy + 8, z);
    if (origin) copy_vector(copy + 12, origin);
}

// In x this solves x' = scale * x + shift for both corners. With 1 and 3 going to 10 and 14, the
// scale is 4 / 2 = 2 and the shift (3 * 10 - 1 * 14) / 2 = 8, so that 1 gives 10 and 3 gives 14.
// The source rectangle must have a width and a height, as both are divisors.
double *set_matrix2(matrix4 out, double x1, double y1, double x2, double y2, double to_x1, double to_y1, double to_x2,
                    double to_y2) {
    const double width = x2 - x1, height = y2 - y1;
    std::fill(out, out + 16, 0.0);
    out[0] = (to_x2 - to_x1) / width;
    out[5] = (to_y2 - to_y1) / height;
    out[10] = std::abs(out[0]);
    out[12] = (x2 * to_x1 - x1 * to_x2) / width;
    out[13] = (y2 * to_y1 - y1 * to_y2) / height;
    out[15] = 1;
    return out;
}

void get_cosines_matrix4(const matrix4 m, vector c1, vector c2, vector c3) {
    matrix4 copy;
    copy_matrix4(m, copy);
    put_3d_vector(copy[0], copy[4], copy[8], c1);
    put_3d_vector(copy[1], copy[5], copy[9], c2);
    put_3d_vector(copy[2], copy[6], copy[10], c3);
}

// Only column 0 is measured, so the result stands for the whole matrix only when the scale is
// uniform.
double get_matrix4_scale(const matrix4 m) {
    if (!m) return 1;
    vector column = {m[0], m[4], m[8]};
    return vector_length(column);
}

// Element 15 isn't looked at: a matrix that differs from the usual form only there counts as free
// of perspective, and its points are not divided.
int is_matrix_perspective(const matrix4 m) {
    return m && (m[3] != 0 || m[7] != 0 || m[11] != 0);
}

void scale_orient_matrix4(const matrix4 m, double s, matrix4 out) {
    scale_matrix4(m, s, out);
    zero_translation_matrix4(out);
}

void scale_matrix4(const matrix4 m, double s, matrix4 out) {
    m = or_identity(m);
    for (int row = 0; row < 16; row += 4) {
        scvec(s, m + row, out + row);
        // The fourth element comes from the identity and not from m, so perspective terms become 0
        // and element 15 is 1 whatever s is.
        out[row + 3] = identity[row + 3];
    }
}

namespace {

// The point as a row vector times the matrix, before the division.
inline void multiply_point(const matrix4 m, const vector p, vector out) {
    // The sums are worked out as arguments before anything is stored, so out may be p.
    put_3d_vector(p[0] * m[0] + p[1] * m[4] + p[2] * m[8] + m[12], p[0] * m[1] + p[1] * m[5] + p[2] * m[9] + m[13],
                  p[0] * m[2] + p[1] * m[6] + p[2] * m[10] + m[14], out);
}

inline void multiply_point_in_perspective(const matrix4 m, const vector p, vector out) {
    // w has to be worked out before multiply_point, which may overwrite p through out.
    double w = p[0] * m[3] + p[1] * m[7] + p[2] * m[11] + m[15];
    // Close to the plane where w vanishes, w is held at a size of 1e-9 so that the division gives
    // large coordinates with the right sign.
    if (std::abs(w) < 1e-9) w = sign(w) * 1e-9;
    multiply_point(m, p, out);
    out[0] /= w;
    out[1] /= w;
}

} // namespace

int point_x_matrix4(const matrix4 m, const vector p, vector out) {
    if (!out) return 0;
    if (!m)
        copy_vector(p, out);
    else if (is_matrix_perspective(m))
        multiply_point_in_perspective(m, p, out);
    else
        multiply_point(m, p, out);
    return 0;
}

void point2_x_matrix4(const matrix4 m, const vector p, vector out) {
    if (!m) return copy_vector(p, out);
    put_3d_vector(p[0] * m[0] + m[12], p[1] * m[5] + m[13], p[2] * m[10] + m[14], out);
}

void direction_x_matrix4(const matrix4 m, const vector d, vector out) {
    if (!m) return copy_vector(d, out);
    put_3d_vector(d[0] * m[0] + d[1] * m[4] + d[2] * m[8], d[0] * m[1] + d[1] * m[5] + d[2] * m[9],
                  d[0] * m[2] + d[1] * m[6] + d[2] * m[10], out);
}

const double *array_x_matrix4(const matrix4 m, vector *points, int n) {
    // The identity leaves the points as they are, and the caller gets its null back.
    if (!m) return m;
    matrix4 local; // The compiler can then keep the elements in registers: no point can overwrite them.
    copy_matrix4(m, local);
    if (is_matrix_perspective(m))
        for (int i = 0; i < n; ++i)
            multiply_point_in_perspective(local, points[i], points[i]);
    else
        for (int i = 0; i < n; ++i)
            multiply_point(local, points[i], points[i]);
    return m;
}

const double *point_array_x_matrix4(const matrix4 m, vector *points, int n) {
    return array_x_matrix4(m, points, n);
}

int direction_to_perspective_scr(const vector d, const vector p, const matrix4 m, vector out) {
    if (!is_matrix_perspective(m)) {
        direction_x_matrix4(m, d, out);
        normalize_vector(out, out);
        return math_success;
    }
    // The fourth coordinate is 1 for the point and 0 for the direction, so the origin row moves
    // the image but not its rate of change.
    const double point[4] = {p[0], p[1], p[2], 1}, direction[4] = {d[0], d[1], d[2], 0};
    double image[4], change[4];
    matrix_multiply(1, 4, 4, point, m, image);
    matrix_multiply(1, 4, 4, direction, m, change);
    if (image[3] == 0) {
        copy_vector(nullptr, out);
        return math_out_of_range;
    }
    // The derivative of x / w and y / w; z is not divided.
    double k = 1 / image[3];
    // By the quotient rule, (x / w)' = (x' - x w' / w) / w. With x = 2, w = 2, x' = 1 and w' = 1
    // this is (1 - 1) / 2 = 0: x and w grow in step, so the image doesn't move in x.
    put_3d_vector((change[0] - image[0] * k * change[3]) * k, (change[1] - image[1] * k * change[3]) * k, change[2],
                  out);
    normalize_vector(out, out);
    return math_success;
}

double angle_2d_rotation(const matrix4 m) {
    m = or_identity(m);
    // atan2 gives pi for a zero over a negative zero, so this case can't be left to it.
    if (m[0] == 0 && m[1] == 0) return 0; // whatever the signs of the zeros
    return range_0_360(std::atan2(m[1], m[0]));
}

void matrix4_x_matrix4(const matrix4 a, const matrix4 b, matrix4 out) {
    // With both null, b goes to copy_matrix4 as null and the identity comes out.
    if (!a || !b) return copy_matrix4(a ? a : b, out);
    matrix4 right; // a copy, so that each row of the product can be stored at once
    store(b, right);
    for (int row = 0; row < 16; row += 4) {
        // The row of a is read in full before the same row of out is written, which lets out be a.
        const double x = a[row], y = a[row + 1], z = a[row + 2], w = a[row + 3];
        for (int j = 0; j < 4; ++j)
            out[row + j] = x * right[j] + y * right[4 + j] + z * right[8 + j] + w * right[12 + j];
    }
}

void matrix_x_matrix4(const matrix t, const matrix4 b, matrix4 out) {
    matrix4 first;
    matrix_to_matrix4(t, first);
    // For a null t the null is passed on, so the product becomes a plain copy of b.
    matrix4_x_matrix4(t ? first : nullptr, b, out);
}

void matrix_x_matrix4_to_matrix(const matrix t, const matrix4 b, matrix out) {
    matrix4 product;
    matrix_x_matrix4(t, b, product);
    matrix4_to_matrix(product, out);
}

// For a rotation with scale s, the matrix times its transpose is s * s times the identity, so the
// inverse is the transpose divided by s * s. With scale 2 and an x shift of 6 the factor is 1/4,
// the diagonal 2/4 = 0.5 and the new shift -6 * 0.5 = -3: the point 1 goes to 8 and back to 1.
int inv_matrix4(const matrix4 m, matrix4 out) {
    if (!m) {
        copy_matrix4(nullptr, out);
        return math_success;
    }
    double scale_squared = m[0] * m[0] + m[4] * m[4] + m[8] * m[8];
    // Written as a negated >= so that a scale that is not a number is refused too.
    if (!(scale_squared >= math_zero_scale_squared) || std::isinf(scale_squared)) return math_degenerate;
    const double factor = 1 / scale_squared, x = -m[12], y = -m[13], z = -m[14];
    matrix4 inverse;
    for (int i = 0; i < 3; ++i) {
        put_3d_vector(factor * m[i], factor * m[4 + i], factor * m[8 + i], inverse + 4 * i);
        inverse[4 * i + 3] = 0;
    }
    // The new origin is the negated old one taken through the inverted 3x3 part, so the three rows
    // above must be complete.
    for (int j = 0; j < 4; ++j)
        inverse[12 + j] = x * inverse[j] + y * inverse[4 + j] + z * inverse[8 + j];
    inverse[15] = 1;
    if (!is_finite_n(16, inverse)) return math_degenerate;
    store(inverse, out);
    return math_success;
}

// The sine and cosine are taken apart from an angle so that vect_to_vect_matrix4 can pass a cross
// product's length and a dot product directly. They must belong to one angle. The rows are the
// images of the axes: about z with sine 1 and cosine 0, row 0 is (0, 1, 0), so x turns to y.
int rotate_vector_matrix4(const vector axis, double sine, double cosine, matrix4 out) {
    vector unit;
    normalize_vector(axis, unit);
    double x = unit[0], y = unit[1], z = unit[2], rest = 1 - cosine;
    copy_matrix4(nullptr, out);
    put_3d_vector(x * x * rest + cosine, x * y * rest + z * sine, x * z * rest - y * sine, out);
    put_3d_vector(y * x * rest - z * sine, y * y * rest + cosine, y * z * rest + x * sine, out + 4);
    put_3d_vector(z * x * rest + y * sine, z * y * rest - x * sine, z * z * rest + cosine, out + 8);
    return 0;
}

double *get_transform_matrix4(matrix4 out, double angle) {
    const vector z_axis = {0, 0, 1};
    rotate_vector_matrix4(z_axis, std::sin(angle), std::cos(angle), out);
    return out;
}

// Turning about a line through c is p' = (p - c) R + c, so the origin row is c - c R. For a
// quarter turn about z through (1, 0, 0), c R is (0, 1, 0) and the origin (1, -1, 0), which leaves
// c where it was.
void ray_rot_matrix4(const double *ray, double angle, matrix4 out) {
    vector point, turned;
    copy_vector(ray, point);
    rotate_vector_matrix4(ray + 3, std::sin(angle), std::cos(angle), out);
    direction_x_matrix4(out, point, turned);
    vsub3(point, turned, out + 12);
}

int vect_to_vect_matrix4(const vector a, const vector b, vector axis, matrix4 out) {
    vector normal, turned;
    // For unit vectors the length of the cross product is the sine and the dot product the cosine
    // of the angle between them; other lengths would give a matrix that is no rotation.
    cross(a, b, normal);
    double sine = vector_length(normal), cosine = dot(a, b);
    if (!axis) axis = normal;
    // The replacement is written into axis, so a caller's zero axis is changed. It is needed for
    // opposite vectors, where the cross product vanishes and yet a half turn about some
    // perpendicular is wanted.
    if (dot(axis, axis) < math_zero_scale_squared) normal_vector(b, axis);
    matrix4 rotation;
    rotate_vector_matrix4(axis, sine, cosine, rotation);
    direction_x_matrix4(rotation, a, turned);
    // The sine above isn't negative, so with an axis that points against a x b the turn goes the
    // wrong way. A nonzero answer of equal_vectors is read as "they differ" throughout this code.
    if (equal_vectors(turned, b)) rotate_vector_matrix4(axis, -sine, cosine, rotation);
    store(rotation, out);
    return 0;
}

namespace {

// The rotation about t1 that turns s2 into the half plane of t2. Where one of them stands along t1, any will do.
void turn_into_half_plane(const vector t1, const vector s2, const vector t2, matrix4 out) {
    vector axis, from, to;
    // vect_to_vect_matrix4 takes an axis it may overwrite, so it gets a copy of t1.
    copy_vector(t1, axis);
    // The normals of the two half planes enclose the same angle about t1 as the half planes do,
    // and they are perpendicular to t1, as the rotation about it needs.
    cross(t1, s2, from);
    cross(t1, t2, to);
    bool free = normalize_vector(from, from) != math_success || normalize_vector(to, to) != math_success;
    if (free || !equal_vectors(from, to)) return copy_matrix4(nullptr, out);
    vect_to_vect_matrix4(from, to, axis, out);
}

} // namespace

// Two rotations in turn: the first takes s1 onto t1, the second turns about t1, which leaves that
// match intact, until the carried s2 meets t2. The translation comes last, since it depends on
// where the finished rotation puts p.
int transformation_matrix4(const vector p, const vector q, const vector s1, const vector t1, const vector s2,
                           const vector t2, matrix4 out, vector translation) {
    vector from1, from2, to1, to2, moved;
    // A rotation keeps angles, so the cosines between the two pairs must agree within the
    // tolerance. Null or non-finite directions are meant to fail in normalize_vector.
    bool frames = normalize_vector(s1, from1) == math_success && normalize_vector(s2, from2) == math_success &&
                  normalize_vector(t1, to1) == math_success && normalize_vector(t2, to2) == math_success &&
                  is_finite_n(3, p) && is_finite_n(3, q) &&
                  std::abs(dot(from1, from2) - dot(to1, to2)) <= math_angle_tolerance;
    if (!frames) {
        vsub3(q, p, translation);
        copy_matrix4(nullptr, out);
        return math_no_transform;
    }
    matrix4 first, second;
    copy_matrix4(nullptr, first);
    if (equal_vectors(from1, to1)) {
        vector axis;
        cross(from1, to1, axis);
        if (vector_length(axis) < math_zero_length) normal_vector(to1, axis);
        vect_to_vect_matrix4(from1, to1, axis, first);
        // s2 has to follow the first rotation, or the second would be measured from the wrong
        // place.
        direction_x_matrix4(first, from2, from2);
    }
    turn_into_half_plane(to1, from2, to2, second);
    matrix4_x_matrix4(first, second, second);
    direction_x_matrix4(second, p, moved);
    vsub3(q, moved, translation);
    store(second, out);
    return math_success;
}

// The allowance grows with the first three elements of a's row: at a length of 1000, a tol of 1e-6
// lets elements differ by 0.001. A row of a that starts with three zeros, such as a zero origin,
// allows 0.
int matrix4_not_identical(const matrix4 a, const matrix4 b, double tol) {
    if (a == b) return 0;
    a = or_identity(a);
    b = or_identity(b);
    for (int row = 0; row < 16; row += 4)
        if (!same_array(a + row, b + row, 4, tol * vector_length(a + row))) return 1;
    return 0;
}

int matrix4_scalar_multiple(const matrix4 a, const matrix4 b, double *scale) {
    *scale = 1;
    if (a == b) return 1;
    double length_a = get_matrix4_scale(a), length_b = get_matrix4_scale(b);
    // Too small a scale on either side gives 0 and leaves *scale at 1. Past this point *scale
    // holds the ratio even when the answer is 0. As a ratio of lengths it isn't negative, so a
    // mirrored copy is not a multiple.
    if (!(length_a >= math_matrix_tolerance && length_b >= math_matrix_tolerance)) return 0;
    *scale = length_a / length_b;
    a = or_identity(a);
    b = or_identity(b);
    for (int row = 0; row < 12; row += 4)
        for (int i = row; i < row + 3; ++i)
            if (!(std::abs(a[i] - *scale * b[i]) <= std::abs(a[i]) * math_matrix_tolerance)) return 0;
    return 1;
}

namespace {

void scale_and_shift(double scale, const vector shift, matrix4 out) {
    scale_matrix4(nullptr, scale, out);
    copy_vector(shift, out + 12);
}

// These leave out as it is, the identity, where they have nothing better.

// With perspective, a = b x (scale s, shift t) says: a[j][k] = s b[j][k] + t[k] b[j][3]. Two rows give s and one gives
// t; the rows where the perspective terms of b show best are taken, and all rows are checked.
int similar_in_perspective(const matrix4 a, const matrix4 b, matrix4 out) {
    // Column 0 of left set against the perspective terms of b. For a, the part with t[0] cancels
    // out, which leaves s times the same determinant of b; the quotient of the two is therefore s.
    auto determinant = [b](const double *left, int i, int j) {
        return left[4 * i] * b[4 * j + 3] - left[4 * j] * b[4 * i + 3];
    };
    int best = -1;
    double largest = 0;
    for (int i = 0; i < 3; ++i) {
        double size = std::abs(determinant(b, i, (i + 1) % 3));
        if (size > largest) {
            largest = size;
            best = i;
        }
    }
    // No two rows of b are independent enough to tell scale from shift, as when b has no
    // perspective.
    if (best < 0) return 0;
    double scale = determinant(a, best, (best + 1) % 3) / determinant(b, best, (best + 1) % 3);
    if (!(scale > 0)) return 0;

    const vector perspective = {b[3], b[7], b[11]};
    int row = 0;
    for (int i = 1; i < 3; ++i)
        if (std::abs(perspective[i]) > std::abs(perspective[row])) row = i;
    vector shift;
    // Solves a = s b + t w for t in the chosen row. With a = 3, b = 2, s = 1 and w = 0.5, t is 2 *
    // 3 - 2 * 2 = 2. w isn't 0 here, since a nonzero determinant needs a nonzero term.
    lincom(1 / perspective[row], a + 4 * row, -scale / perspective[row], b + 4 * row, shift);

    for (int i = 0; i < 16; i += 4) {
        // The fourth element is left as b has it, because a scale and shift applied after b can't
        // change w.
        double expected[4] = {0, 0, 0, b[i + 3]};
        lincom(scale, b + i, b[i + 3], shift, expected);
        if (!same_array(a + i, expected, 4, 1e-9)) return 0;
    }
    scale_and_shift(scale, shift, out);
    return 1;
}

int similar_without_perspective(const matrix4 a, const matrix4 b, matrix4 out) {
    if (!matrix4_not_identical(a, b, math_matrix_tolerance)) return 1;
    double scale;
    if (matrix4_scalar_multiple(a, b, &scale)) {
        vector shift;
        // The origin of b x out is scale times b's origin plus the shift. With origins 10 and 3
        // and scale 2, the shift is 10 - 6 = 4.
        lincom(1, a + 12, -scale, b + 12, shift);
        scale_and_shift(scale, shift, out);
        return 1;
    }
    // If b can't be inverted, inv_matrix4 leaves out alone and it stays the identity.
    if (inv_matrix4(b, out) == math_success) matrix4_x_matrix4(out, a, out);
    return 0;
}

} // namespace

int matrix4_similar(const matrix4 a, const matrix4 b, matrix4 out) {
    matrix4 result;
    // The helpers count on finding the identity in result, and a separate result lets out be a or
    // b.
    store(identity, result);
    bool perspective = is_matrix_perspective(a) || is_matrix_perspective(b);
    auto compare = perspective ? similar_in_perspective : similar_without_perspective;
    int similar = compare(or_identity(a), or_identity(b), result);
    store(result, out);
    return similar;
}
