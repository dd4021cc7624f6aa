#include "math/decompositions.h"

#include "base/diagnostics.h"
#include "base/scratch.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

namespace {

// Turns the pair (g, h) by the angle whose sine is s. With tau = tan(angle / 2) the turn is a small correction to g
// and h, which loses less than products with the cosine.
inline void turn(double &g, double &h, double s, double tau) {
    const double old_g = g;
    g -= s * (h + g * tau);
    h += s * (old_g - h * tau);
}

// The Jacobi method turns the matrix in one coordinate plane after the other, each time so that the element of that
// plane vanishes. The others grow again, but less each time, until the matrix is diagonal.
struct jacobi_state {
    vector diagonal;
    vector change;  // of the diagonal in this sweep: summed up apart, as it gets small against the diagonal
    vector outside; // outside[r] is the element beside the diagonal that lies neither in row nor in column r
    double *eigenvectors;
};

constexpr double largest_to_square = 1e150;

// Too small to change the last digit of what it stands beside.
inline bool negligible(double x, double beside) {
    return std::abs(beside) + 100 * std::abs(x) == std::abs(beside);
}

// Turns the plane of axes p and q. The tangent t of the angle that makes their common element vanish is the smaller
// solution of t^2 + t d / apq = 1, where d is the difference of the two elements on the diagonal.
template <int p, int q> inline void clear_outside(jacobi_state &state, int sweep, double threshold) {
    constexpr int r = 3 - p - q;
    double &apq = state.outside[r];
    if (sweep > 4 && negligible(apq, state.diagonal[p]) && negligible(apq, state.diagonal[q])) {
        apq = 0;
        return;
    }
    if (!(std::abs(apq) > threshold)) return;

    const double d = state.diagonal[q] - state.diagonal[p], a = d < 0 ? -2 * apq : 2 * apq;
    const double root = std::sqrt(d * d + a * a), x = std::abs(d) + root, length = std::sqrt(2 * root * x);
    const double t = a / x, s = a / length, tau = a / (length + x), h = t * apq;
    state.change[p] -= h;
    state.change[q] += h;
    state.diagonal[p] -= h;
    state.diagonal[q] += h;
    apq = 0;
    turn(state.outside[q], state.outside[p], s, tau);
    for (int row = 0; row < 9; row += 3)
        turn(state.eigenvectors[row + p], state.eigenvectors[row + q], s, tau);
}

} // namespace

int jacobi3(const orient symmetric, vector eigenvalues, orient eigenvectors) {
    constexpr int most_sweeps = 50;
    jacobi_state state = {
        {symmetric[0], symmetric[4], symmetric[8]}, {}, {symmetric[5], symmetric[2], symmetric[1]}, eigenvectors};
    copy_orient(nullptr, eigenvectors);

    // Elements are squared on the way. A power of two brings large ones down without loss.
    double size = 0;
    for (int i = 0; i < 3; i++)
        size = std::max({size, std::abs(state.diagonal[i]), std::abs(state.outside[i])});
    const double scale = size > largest_to_square && std::isfinite(size) ? std::exp2(-std::ilogb(size)) : 1;
    scvec(scale, state.diagonal, state.diagonal);
    scvec(scale, state.outside, state.outside);
    vector base;
    copy_vector(state.diagonal, base);

    int status = math_iteration_limit;
    for (int sweep = 0; sweep < most_sweeps; sweep++) {
        const double sum = std::abs(state.outside[0]) + std::abs(state.outside[1]) + std::abs(state.outside[2]);
        if (sum < 1e-30) {
            status = math_success;
            break;
        }
        const double threshold = sweep < 4 ? 0.02 * sum : 1 / largest_to_square;
        clear_outside<0, 1>(state, sweep, threshold);
        clear_outside<0, 2>(state, sweep, threshold);
        clear_outside<1, 2>(state, sweep, threshold);
        for (int i = 0; i < 3; i++) {
            base[i] += state.change[i];
            state.diagonal[i] = base[i];
            state.change[i] = 0;
        }
    }
    scvec(1 / scale, state.diagonal, eigenvalues);
    if (status) normalize_matrix(eigenvectors);
    return status;
}

void jacobi_rotate(orient a, int i, int j, int k, int l, double s, double tau) {
    turn(a[3 * i + j], a[3 * k + l], s, tau);
}

void set_degen_eig_vects(const vector eigenvalues, orient eigenvectors) {
    constexpr double level = 1e-30;
    int low = 0, high = 0;
    for (int i = 1; i < 3; i++) {
        if (eigenvalues[i] < eigenvalues[low]) low = i;
        if (eigenvalues[i] > eigenvalues[high]) high = i;
    }
    // Two infinite ones differ by what is not a number: they are equal.
    const auto equal = [&](int i, int j) { return !(eigenvalues[i] - eigenvalues[j] >= level); };
    if (equal(high, low)) {
        copy_orient(nullptr, eigenvectors);
        return;
    }
    const int middle = 3 - low - high;
    int distinct, replaced;
    if (equal(high, middle))
        distinct = low, replaced = high;
    else if (equal(middle, low))
        distinct = high, replaced = low;
    else
        return;

    vector columns[3];
    for (int row = 0; row < 3; row++)
        columns[distinct][row] = eigenvectors[3 * row + distinct];
    normal_vector(columns[distinct], columns[replaced]);
    cross(columns[std::min(low, high)], columns[std::max(low, high)], columns[middle]);
    for (int row = 0; row < 3; row++)
        for (int column : {replaced, middle})
            eigenvectors[3 * row + column] = columns[column][row];
}

void mom_principal_axes(const orient second_moments, orient axes, vector moments, vector euler) {
    jacobi3(second_moments, moments, axes);
    euler_angles(axes, euler);
}

void mom_new_syst(double mass, const vector centroid, const orient second_moments, const matrix transform,
                  vector new_centroid, orient new_second_moments) {
    vector origin, turned; // the centroid before and after the shift of the origin differ by the origin
    get_vectors(transform, nullptr, nullptr, nullptr, origin);
    trfxpntcs(transform, centroid, turned);
    if (new_second_moments) {
        orient rotation, transposed, moments;
        copy_orient(transform, rotation);
        transpose_matrix(3, 3, rotation, transposed);
        matrix_x_matrix(rotation, second_moments, moments);
        matrix_x_matrix(moments, transposed, moments);
        for (int i = 0; i < 3; i++)
            for (int j = 0; j < 3; j++)
                new_second_moments[3 * i + j] =
                    moments[3 * i + j] + mass * (origin[i] * turned[j] + turned[i] * origin[j] + origin[i] * origin[j]);
    }
    if (new_centroid) vadd(turned, origin, new_centroid);
}

double pythag(double a, double b) {
    return std::hypot(a, b);
}

// The singular value decomposition follows Golub and Reinsch. Reflections from the left and from the right leave only
// the diagonal and the elements beside it; then rotations chase a bulge down that band, again and again, until the
// elements beside the diagonal are gone. What is done on the left adds up to u, what is done on the right to v.
namespace {

// Elements of a row (stride 1) or of a column.
struct line {
    double *first;
    int count, stride;
    double &operator[](int i) const { return first[i * stride]; }
};

constexpr double least_square = 1e-280; // dividing by less could overflow

// For elements of about 1 or less; much faster than pythag.
double hypotenuse(double a, double b) {
    const double square = a * a + b * b;
    return square > least_square ? std::sqrt(square) : pythag(a, b);
}

// A rotation of two columns that turns the pair (f, h) into (norm, 0).
struct rotation {
    double c = 1, s = 0, norm;

    rotation(double f, double h) : norm(hypotenuse(f, h)) {
        if (norm == 0) {
            if (get_run_mode()) std::printf("singular_value_decomposition: z is 0.\n");
            return;
        }
        c = f / norm;
        s = h / norm;
    }
    void turn_columns(double *a, int rows, int columns, int i, int j) const {
        for (; rows > 0; rows--, a += columns) {
            const double x = a[i], y = a[j];
            a[i] = c * x + s * y;
            a[j] = c * y - s * x;
        }
    }
};

class svd {
public:
    // work has room for 2 n doubles.
    svd(double *a, int m, int n, double *w, double *v, double *work)
        : u(a), v(v), diagonal(w), beside(work), sums(work + n), m(m), n(n) {}

    int run() {
        make_bidiagonal();
        accumulate_right();
        accumulate_left();
        return make_diagonal();
    }

private:
    line column_below(int i) const { return {u + i * n + i, m - i, n}; }
    line row_beside(int i) const { return {u + i * n + i + 1, n - i - 1, 1}; }
    void reflect_columns(line x, double left_over, double *block, int columns);
    void make_bidiagonal();
    void accumulate_right();
    void accumulate_left();

    bool negligible(double x) const { return std::abs(x) + norm == norm; }
    int split(int k) const;
    void cancel(int first, int k);
    bool chase(int first, int k);
    int make_diagonal();

    double *u, *v;    // m x n and n x n
    double *diagonal; // n
    double *beside;   // beside[i] stands above diagonal[i]; beside[0] is 0
    double *sums;     // n
    int m, n;
    double norm = 0;
};

// A reflection turns a vector into one that has only its first element left. This returns that element and makes the
// vector the x of the reflection, which is I + x x^T / (left_over * x[0]).
double make_reflection(line x) {
    double square = 0;
    for (int i = 0; i < x.count; i++)
        square += x[i] * x[i];
    if (square < least_square) {
        for (int i = 0; i < x.count; i++)
            x[i] = 0;
        return 0;
    }
    const double left_over = x[0] > 0 ? -std::sqrt(square) : std::sqrt(square);
    x[0] -= left_over;
    return left_over;
}

// Reflects each column of a block that has as many rows as x has elements; u and v both have rows of n.
void svd::reflect_columns(line x, double left_over, double *block, int columns) {
    if (left_over == 0) return;
    std::fill_n(sums, columns, 0.0);
    for (int i = 0; i < x.count; i++)
        for (int j = 0; j < columns; j++)
            sums[j] += x[i] * block[i * n + j];
    const double factor = 1 / (left_over * x[0]);
    for (int i = 0; i < x.count; i++)
        for (int j = 0; j < columns; j++)
            block[i * n + j] += factor * x[i] * sums[j];
}

void reflect_row(line x, double left_over, double *row) {
    if (left_over == 0) return;
    double sum = 0;
    for (int j = 0; j < x.count; j++)
        sum += x[j] * row[j];
    sum /= left_over * x[0];
    for (int j = 0; j < x.count; j++)
        row[j] += sum * x[j];
}

void svd::make_bidiagonal() {
    beside[0] = 0;
    for (int i = 0; i < n; i++) {
        const line column = column_below(i), row = row_beside(i);
        diagonal[i] = make_reflection(column);
        norm = std::max(norm, std::abs(diagonal[i]) + std::abs(beside[i]));
        if (row.count == 0) break;
        reflect_columns(column, diagonal[i], row.first, row.count);
        beside[i + 1] = make_reflection(row);
        for (int k = i + 1; k < m; k++)
            reflect_row(row, beside[i + 1], u + k * n + i + 1);
    }
}

void svd::accumulate_right() {
    std::fill_n(v, n * n, 0.0);
    for (int i = 0; i < n; i++)
        v[i * n + i] = 1;
    for (int i = n - 2; i >= 0; i--)
        reflect_columns(row_beside(i), beside[i + 1], v + (i + 1) * (n + 1), n - i - 1);
}

// The reflections stand in the columns of u, each of which becomes a column of the result once it has been applied to
// those on its right.
void svd::accumulate_left() {
    for (int i = n - 1; i >= 0; i--) {
        const line column = column_below(i), row = row_beside(i);
        std::fill_n(row.first, row.count, 0.0);
        reflect_columns(column, diagonal[i], row.first, row.count);
        const double scale = diagonal[i] == 0 ? 0 : 1 / diagonal[i];
        for (int k = 0; k < column.count; k++)
            column[k] *= scale;
        column[0] += 1;
    }
}

// The first row of the block that ends in row k and hangs together; -1 when numbers got lost on the way.
int svd::split(int k) const {
    for (int first = k; first >= 0; first--)
        if (negligible(beside[first]) || (first > 0 && negligible(diagonal[first - 1]))) return first;
    return -1;
}

// With a zero on the diagonal above the block, the element that joins the two can be turned out of the matrix.
void svd::cancel(int first, int k) {
    double c = 0, s = 1;
    for (int i = first; i <= k; i++) {
        const double bulge = s * beside[i];
        beside[i] *= c;
        if (negligible(bulge)) return;
        const rotation left(diagonal[i], bulge);
        diagonal[i] = left.norm;
        c = left.c;
        s = -left.s;
        left.turn_columns(u, m, n, i, first - 1);
    }
}

// One step of the QR method on the rows first to k. The shift, an eigenvalue of the last two rows, is what makes it
// converge within a few steps. False when it can't be computed.
bool svd::chase(int first, int k) {
    const double y = diagonal[k - 1], z = diagonal[k], e = beside[k - 1], b = beside[k], divisor = 2 * b * y;
    if (divisor == 0) return false;
    const double q = ((y - z) * (y + z) + (e - b) * (e + b)) / divisor;
    const double shifted = b * (y / (q + std::copysign(hypotenuse(q, 1), q)) - b);

    double corner = diagonal[first], right_of_it = beside[first + 1];
    double f = ((corner - z) * (corner + z) + shifted) / corner, bulge = right_of_it;
    beside[first] = 0;
    for (int i = first + 1; i <= k; i++) {
        const rotation right(f, bulge);
        if (i - 1 > first) beside[i - 1] = right.norm;
        right.turn_columns(v, n, n, i - 1, i);
        f = right.c * corner + right.s * right_of_it;
        right_of_it = right.c * right_of_it - right.s * corner;
        bulge = right.s * diagonal[i];
        const double below = right.c * diagonal[i];

        const rotation left(f, bulge);
        diagonal[i - 1] = left.norm;
        left.turn_columns(u, m, n, i - 1, i);
        f = left.c * right_of_it + left.s * below;
        corner = left.c * below - left.s * right_of_it;
        if (i == k) break;
        bulge = left.s * beside[i + 1];
        right_of_it = left.c * beside[i + 1];
    }
    beside[k] = f;
    diagonal[k] = corner;
    return true;
}

int svd::make_diagonal() {
    constexpr int most_steps = 30;
    for (int k = n - 1; k >= 0; k--) {
        for (int step = 1;; step++) {
            const int first = split(k);
            if (first < 0) return math_out_of_range;
            if (!negligible(beside[first])) cancel(first, k);
            if (first == k) break;
            if (step == most_steps) return math_iteration_limit;
            if (!chase(first, k)) return math_out_of_range;
        }
        if (diagonal[k] < 0) {
            diagonal[k] = -diagonal[k];
            for (int i = 0; i < n; i++)
                v[i * n + k] = -v[i * n + k];
        }
    }
    return 0;
}

} // namespace

int singular_value_decomposition(double *a, int m, int n, double *w, double *v) {
    if (m < n) return math_too_few_rows;
    double largest = 1e-13;
    for (int i = 0; i < m * n; i++) {
        if (!std::isfinite(a[i])) return math_out_of_range;
        largest = std::max(largest, std::abs(a[i]));
    }

    // Elements near 1 can be squared without a thought; a power of two costs no digits.
    const double scale = std::exp2(-std::ilogb(largest));
    for (int i = 0; i < m * n; i++)
        a[i] = std::abs(a[i]) / largest < 1e-12 ? 0 : a[i] * scale;

    scratch<double> work(2 * n);
    const int status = svd(a, m, n, w, v, work).run();
    for (int i = 0; i < n; i++)
        w[i] /= scale;
    return status;
}

namespace {

// Brings a into row echelon form with ones as pivots and returns its rank. rows gives the order of the rows afterwards,
// pivots the columns of their pivots.
int row_echelon_form(int m, int n, double **rows, int *pivots) {
    constexpr double smallest_pivot = 1e-9;
    int rank = 0;
    for (int column = 0; column < n && rank < m; column++) {
        int best = rank;
        for (int i = rank + 1; i < m; i++)
            if (std::abs(rows[i][column]) > std::abs(rows[best][column])) best = i;
        if (std::abs(rows[best][column]) < smallest_pivot) continue;

        std::swap(rows[rank], rows[best]);
        const double *top = rows[rank];
        scvec_n(n, 1 / top[column], top, rows[rank]);
        for (int i = rank + 1; i < m; i++)
            lincom_n(n, 1, rows[i], -rows[i][column], top, rows[i]);
        pivots[rank++] = column;
    }
    return rank;
}

} // namespace

int null_space(int m, int n, double *a, double *basis) {
    scratch<double *> rows(m);
    scratch<int> pivots(m);
    for (int i = 0; i < m; i++)
        rows[i] = a + i * n;
    const int rank = row_echelon_form(m, n, rows, pivots);

    // Each column without a pivot is a free unknown: it is set to 1 in a vector of its own, and the rows above, from
    // the last to the first, give the unknowns of their pivots.
    int above = 0;
    for (int column = 0; column < n; column++) {
        if (above < rank && pivots[above] == column) {
            above++;
            continue;
        }
        std::fill_n(basis, n, 0.0);
        basis[column] = 1;
        for (int i = above - 1; i >= 0; i--) {
            const int after = pivots[i] + 1;
            basis[pivots[i]] = -dot_n(n - after, rows[i] + after, basis + after);
        }
        basis += n;
    }
    return n - rank;
}
