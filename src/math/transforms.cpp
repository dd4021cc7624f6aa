#include "math/transforms.h"

#include "base/diagnostics.h"
#include "base/scratch.h"
#include "math/vectors.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstdio>

namespace {

constexpr matrix identity = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
constexpr matrix2 identity2 = {1, 0, 0, 0, 1, 0};

const double *or_identity(const double *m) {
    return m ? m : identity;
}

// a b, for 3x3 parts.
void multiply(const orient a, const orient b, orient out) {
    orient product;
    for (int i = 0; i < 9; i += 3)
        for (int j = 0; j < 3; ++j)
            product[i + j] = a[i] * b[j] + a[i + 1] * b[3 + j] + a[i + 2] * b[6 + j];
    std::copy_n(product, 9, out);
}

void get_axis(const orient m, int i, vector out) {
    put_3d_vector(m[i], m[3 + i], m[6 + i], out);
}

void put_axis(orient m, int i, const vector axis) {
    for (int row = 0; row < 3; ++row)
        m[3 * row + i] = axis[row];
}

} // namespace

void copy_matrix(const matrix src, matrix out) {
    std::copy_n(or_identity(src), 12, out);
}

void copy_orient(const orient src, orient out) {
    std::copy_n(or_identity(src), 9, out);
}

void copy_matrix2(const matrix2 src, matrix2 out) {
    std::copy_n(src ? src : identity2, 6, out);
}

void get_translation_matrix(const vector t, matrix out) {
    vector origin;
    copy_vector(t, origin);
    copy_matrix(nullptr, out);
    copy_vector(origin, out + 9);
}

void zero_translation(matrix m) {
    copy_vector(nullptr, m + 9);
}

void get_vectors(const matrix m, vector x, vector y, vector z, vector origin) {
    matrix copy;
    copy_matrix(m, copy);
    if (x) get_axis(copy, 0, x);
    if (y) get_axis(copy, 1, y);
    if (z) get_axis(copy, 2, z);
    if (origin) copy_vector(copy + 9, origin);
}

double *put_vectors(matrix m, const vector x, const vector y, const vector z, const vector origin) {
    const double *const parts[] = {x, y, z, origin};
    vector copies[4]; // a part may come from m itself
    for (int i = 0; i < 4; ++i)
        copy_vector(parts[i], copies[i]);
    for (int i = 0; i < 3; ++i)
        if (parts[i]) put_axis(m, i, copies[i]);
    if (origin) copy_vector(copies[3], m + 9);
    return m;
}

double get_transform_scale(const matrix m) {
    return m ? vector_length(m) : 1;
}

void trfxpntcs(const matrix m, const vector d, vector out) {
    if (!m) return copy_vector(d, out);
    put_3d_vector(dot(m, d), dot(m + 3, d), dot(m + 6, d), out);
}

void trfcxpntcs(const matrix m, const vector d, vector out) {
    if (!m) return copy_vector(d, out);
    put_3d_vector(m[0] * d[0] + m[3] * d[1] + m[6] * d[2], m[1] * d[0] + m[4] * d[1] + m[7] * d[2],
                  m[2] * d[0] + m[5] * d[1] + m[8] * d[2], out);
}

void matrix_x_vector(const orient a, const vector v, vector out) {
    trfxpntcs(v ? a : nullptr, v, out);
}

void trfxpnt2(const matrix2 m, const double *p, double *out) {
    if (!m) m = identity2;
    double x = m[0] * p[0] + m[1] * p[1] + m[2], y = m[3] * p[0] + m[4] * p[1] + m[5];
    out[0] = x;
    out[1] = y;
}

const double *transform_point_array(const matrix m, vector *points, int n) {
    if (m) {
        matrix local; // The compiler can then keep the elements in registers: no point can overwrite them.
        copy_matrix(m, local);
        for (int i = 0; i < n; ++i)
            trfxpnt(local, points[i], points[i]);
    }
    return m;
}

void trfxtrf(const matrix a, const matrix b, matrix out) {
    if (!a || !b) return copy_matrix(a ? a : b, out);
    vector origin;
    trfxpnt(a, b + 9, origin);
    multiply(a, b, out);
    copy_vector(origin, out + 9);
}

void trfxtrf2(const matrix2 a, const matrix2 b, matrix2 out) {
    if (!a || !b) return copy_matrix2(a ? a : b, out);
    matrix2 product = {a[0] * b[0] + a[1] * b[3], a[0] * b[1] + a[1] * b[4], a[0] * b[2] + a[1] * b[5] + a[2],
                       a[3] * b[0] + a[4] * b[3], a[3] * b[1] + a[4] * b[4], a[3] * b[2] + a[4] * b[5] + a[5]};
    copy_matrix2(product, out);
}

void matrix_x_trf(const orient a, const matrix t, matrix out) {
    matrix product;
    multiply(or_identity(a), or_identity(t), product);
    trfxpntcs(a, or_identity(t) + 9, product + 9);
    copy_matrix(product, out);
}

void matrix_x_matrix(const orient a, const orient b, double *out) {
    if (!a && !b) return copy_matrix(nullptr, out);
    if (!a || !b) return copy_orient(a ? a : b, out);
    multiply(a, b, out);
}

void concat_orient(const orient a, const orient b, orient out) {
    multiply(or_identity(b), or_identity(a), out);
}

void conj_trf(const matrix a, const matrix b, matrix out) {
    matrix inverse, product;
    if (invtranf(b, inverse) != math_success) return copy_matrix(a, out);
    trfxtrf(a, inverse, product);
    trfxtrf(b, product, out);
}

void calc_mirror_trf(const matrix m, matrix out) {
    static constexpr matrix mirror = {1, 0, 0, 0, 1, 0, 0, 0, -1, 0, 0, 0};
    conj_trf(mirror, m, out);
}

int invtranf(const matrix m, matrix out) {
    if (!m) {
        copy_matrix(nullptr, out);
        return math_success;
    }
    double scale_squared = dot(m, m);
    if (!(scale_squared >= math_zero_scale_squared) || std::isinf(scale_squared)) return math_degenerate;
    matrix inverse;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            inverse[3 * i + j] = m[3 * j + i] / scale_squared;
    vector origin;
    trfxpntcs(inverse, m + 9, origin);
    scvec(-1, origin, inverse + 9);
    return store_if_finite(12, inverse, out, math_degenerate);
}

int invtranf2(const matrix2 m, matrix2 out) {
    if (!m) {
        copy_matrix2(nullptr, out);
        return math_success;
    }
    double determinant = m[0] * m[4] - m[1] * m[3];
    if (!(std::abs(determinant) >= 1e-9) || std::isinf(determinant)) return math_trouble;
    double a = m[4] / determinant, b = -m[1] / determinant, c = -m[3] / determinant, d = m[0] / determinant;
    matrix2 inverse = {a, b, -a * m[2] - b * m[5], c, d, -c * m[2] - d * m[5]};
    return store_if_finite(6, inverse, out, math_trouble);
}

void matrix_multiply(int r, int k, int c, const double *a, const double *b, double *out) {
    std::fill_n(out, r * c, 0.0);
    for (int i = 0; i < r; ++i, a += k, out += c)
        for (int j = 0; j < k; ++j)
            for (int column = 0; column < c; ++column)
                out[column] += a[j] * b[j * c + column];
}

void transpose_matrix(int r, int c, const double *src, double *dst) {
    for (int i = 0; i < r; ++i)
        for (int j = 0; j < c; ++j)
            dst[j * r + i] = src[i * c + j];
}

void transpose_obj_matrix(int r, int c, int size, const void *src, void *dst) {
    const char *from = static_cast<const char *>(src);
    char *to = static_cast<char *>(dst);
    for (std::ptrdiff_t i = 0; i < r; ++i)
        for (std::ptrdiff_t j = 0; j < c; ++j)
            bytcpy_func(to + (j * r + i) * size, from + (i * c + j) * size, size);
}

void scale_matrix(const matrix m, double s, matrix out) {
    scvec_n(12, s, or_identity(m), out);
}

void scale_orient(const orient o, double s, orient out) {
    scvec_n(9, s, or_identity(o), out);
}

int normalize_matrix(matrix m) {
    vector axes[3];
    for (int i = 0; i < 3; ++i) {
        get_axis(m, i, axes[i]);
        if (normalize_vector(axes[i], axes[i]) != math_success) return math_degenerate;
    }
    for (int i = 0; i < 3; ++i)
        put_axis(m, i, axes[i]);
    return math_success;
}

int gram_schmidt(int n, int end, int start, double **vectors) {
    int count = start;
    for (int i = start; i < end; ++i) {
        double *v = vectors[i];
        for (int j = 0; j < count; ++j)
            lincom_n(n, 1, v, -dot_n(n, v, vectors[j]), vectors[j], v);
        double length = veclen_n(n, v);
        if (!(length > math_zero_length)) continue;
        double *slot = vectors[count++];
        for (int k = 0; k < n; ++k)
            slot[k] = v[k] / length;
    }
    return count;
}

int orthonormalize_matrix(orient m) {
    double *rows[] = {m, m + 3, m + 6};
    return gram_schmidt(3, 3, 0, rows) != 3;
}

namespace {

struct axes {
    explicit axes(const double *m) {
        get_axis(m, 0, x);
        get_axis(m, 1, y);
        get_axis(m, 2, z);
    }
    bool perpendicular() const { return isvecnor(x, y) && isvecnor(y, z) && isvecnor(z, x); }
    vector x, y, z;
};

bool is_unit(const vector v) {
    return std::abs(vector_length(v) - 1) <= math_angle_tolerance;
}

} // namespace

int is_matrix_orthonorm(const orient m) {
    axes a(or_identity(m));
    return a.perpendicular() && is_unit(a.x) && is_unit(a.y) && is_unit(a.z);
}

int is_matrix_orthogonal(const orient m) {
    axes a(or_identity(m));
    return a.perpendicular() && vol(a.x, a.y, a.z) >= 1e-9;
}

int trfs_not_identical(const matrix a, const matrix b, double tol) {
    a = or_identity(a);
    b = or_identity(b);
    if (!(dist_sqr(a + 9, b + 9) <= tol * tol)) return 1;
    axes of_a(a), of_b(b);
    double scale = vector_length(of_a.x), bound = scale * scale * tol * tol;
    bool same = std::abs(scale - vector_length(of_b.x)) <= tol && dist_sqr(of_a.x, of_b.x) <= bound &&
                dist_sqr(of_a.y, of_b.y) <= bound && dist_sqr(of_a.z, of_b.z) <= bound;
    return !same;
}

double determ_2(const orient m) {
    return m ? m[0] * m[4] - m[1] * m[3] : 1;
}

namespace {

// Puts the indices that a mask selects into a list and returns how many there are.
int selected(int n, const int *mask, int *list) {
    int count = 0;
    for (int i = 0; i < n; ++i)
        if (!mask || mask[i]) list[count++] = i;
    return count;
}

// Expands along the first row. The same smaller determinants are needed again and again, so they are all worked out
// first: minors[set] is made of the columns in the set and as many of the last rows.
double expand(int n, const double *a, int k, const int *rows, const int *columns) {
    const std::uint64_t all = (std::uint64_t{1} << std::min(k, 62)) - 1; // far less than that raises the memory error
    scratch<double> minors(all + 1);
    minors[0] = 1;
    for (std::uint64_t set = 1; set <= all; ++set) {
        const double *row = a + rows[k - std::popcount(set)] * n;
        double sum = 0, sign = 1;
        for (std::uint64_t rest = set; rest != 0; rest &= rest - 1, sign = -sign) {
            std::uint64_t first = rest & -rest;
            sum += sign * row[columns[std::countr_zero(rest)]] * minors[set ^ first];
        }
        minors[set] = sum;
    }
    return minors[all];
}

} // namespace

double determ_fcn(int n, const double *a, const int *rows, const int *columns) {
    scratch<int> row_list(n), column_list(n);
    int row_count = selected(n, rows, row_list), k = selected(n, columns, column_list);
    if (row_count == 0 || k == 0) return 1;
    if (row_count < k) {
        if (get_run_mode() != 0) std::printf(" determ_fcn error: bad lines or rows index\n.");
        return 1;
    }
    return expand(n, a, k, row_list, column_list);
}

double dbg_determ_n(int n, const double *a) {
    return determ_fcn(n, a, nullptr, nullptr);
}

int find_maximal_determinant(int n, const double *a, int row, int *column, double tol) {
    *column = 0;
    if (n == 1) return std::abs(a[0]) > tol ? math_success : math_singular;
    scratch<int> rows(n), columns(n);
    std::fill(rows.begin(), rows.end(), 1);
    std::fill(columns.begin(), columns.end(), 1);
    rows[row] = 0;
    double largest = -1;
    for (int c = 0; c < n; ++c) {
        columns[c] = 0;
        double determinant = std::abs(determ_fcn(n, a, rows, columns));
        columns[c] = 1;
        if (determinant > largest) {
            largest = determinant;
            *column = c;
        }
    }
    return largest >= tol ? math_success : math_singular;
}
