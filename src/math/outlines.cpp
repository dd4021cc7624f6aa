/*
 * Builds, compares, scales, transforms and tests boxes stored as all minima followed by all
 * maxima. Boxes grow through update_outline, which treats a point as a box without extent. Both
 * transforms first go through prepare, which repairs a damaged box and copies one that needs no
 * work. The rest is bounded axis by axis, or corner by corner under perspective, in a local box,
 * so that out may be src.
 */
#include "math/outlines.h"

#include "base/diagnostics.h"
#include "math/matrix4.h"
#include "math/scalars.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>

void copy_outline(const outline src, outline out) {
    copy_vector_n(6, src, out);
}

int same_outlines(const outline a, const outline b, double tol) {
    static constexpr outline zeros = {};
    // Also covers two null pointers.
    if (a == b) return 1;
    return same_array(a ? a : zeros, b ? b : zeros, 6, tol);
}

void scale_outline(double s, const outline src, outline out) {
    // A factor this close to 1 copies the box, which keeps its numbers free of rounding.
    if (std::abs(s - 1) <= 1e-9) return copy_outline(src, out);
    for (int i = 0; i < 3; ++i) {
        // Each side moves by half the growth: 2 to 6 scaled by 1.5 has a border of 1 and becomes 1
        // to 7. A negative s yields an inverted box.
        double low = src[i], high = src[3 + i], border = (high - low) * (s - 1) / 2;
        out[i] = low - border;
        out[3 + i] = high + border;
    }
}

void update_box(outline box, const vector p, int start) {
    const outline point = {p[0], p[1], p[2], p[0], p[1], p[2]};
    update_outline(box, point, start);
}

void update_outline(outline dst, const outline src, int start) {
    // The old content of dst is not read, so it may be uninitialised.
    if (start) return copy_outline(src, dst);
    for (int i = 0; i < 3; ++i) {
        dst[i] = std::min(dst[i], src[i]);
        dst[3 + i] = std::max(dst[3 + i], src[3 + i]);
    }
}

namespace {

int inverted_axes(const outline box) {
    return (box[0] > box[3]) + (box[1] > box[4]) + (box[2] > box[5]);
}

// The first step of a transform. Returns whether there is something left to do.
bool prepare(const double *transform, outline src, outline out, const char *function, int *report) {
    int inverted = inverted_axes(src);
    // Must come before the copy below, so that a null transform also hands on the repaired box.
    // The count is from before the repair.
    if (inverted == 1 || inverted == 2) fix_outline_inversion_report(src, function, report);
    if (transform && inverted != 3) return true;
    copy_outline(src, out);
    return false;
}

// What input axis j adds to output axis i is weighted with factors[i * i_step + j * j_step]. A factor of 0 takes
// nothing, not even from a box without limits.
void enclose(const double *factors, int i_step, int j_step, const vector origin, const outline src, outline out) {
    // Each output axis reads all the input axes, so writing straight to out would spoil src when
    // both are the same array.
    outline result;
    for (int i = 0; i < 3; ++i) {
        double low = origin[i], high = origin[i];
        for (int j = 0; j < 3; ++j) {
            double factor = factors[i * i_step + j * j_step];
            // 0 times infinity would be NaN and spoil the sums.
            if (factor == 0) continue;
            double from = factor * src[j], to = factor * src[3 + j];
            // A negative factor swaps the ends: -2 on the range 1 to 3 adds -6 to low and -2 to
            // high.
            low += factor > 0 ? from : to;
            high += factor > 0 ? to : from;
        }
        result[i] = low;
        result[3 + i] = high;
    }
    copy_outline(result, out);
}

void enclose_in_perspective(const matrix4 m, const outline src, outline out) {
    outline result;
    for (int i = 0; i < 8; ++i) {
        // Bits 0, 1 and 2 of i choose the maximum in x, y and z: i = 5 takes maximum x, minimum y
        // and maximum z.
        vector corner = {src[i & 1 ? 3 : 0], src[i & 2 ? 4 : 1], src[i & 4 ? 5 : 2]};
        double w = corner[0] * m[3] + corner[1] * m[7] + corner[2] * m[11] + m[15];
        // Keeps the divisor away from 0 but on its own side, so a corner near the plane w = 0
        // lands far out instead of dividing by zero.
        if (std::abs(w) < 1e-9) w = w < 0 ? -1e-9 : 1e-9;
        direction_x_matrix4(m, corner, corner);
        vadd(corner, m + 12, corner);
        // w had to be computed before the corner was overwritten. z is not divided.
        corner[0] /= w;
        corner[1] /= w;
        update_box(result, corner, i == 0);
    }
    copy_outline(result, out);
}

} // namespace

void transform_outline(const matrix m, outline src, outline out) {
    // Kept between calls and separate from the flag in outline_x_matrix4, so each of the two
    // functions reports once.
    static int report = 1;
    // Here the factors of one output axis lie side by side and the translation starts at 9; a
    // matrix4 has them 4 apart and the translation at 12.
    if (prepare(m, src, out, "transform_outline", &report)) enclose(m, 3, 1, m + 9, src, out);
}

void outline_x_matrix4(const matrix4 m, outline src, outline out) {
    static int report = 1;
    if (!prepare(m, src, out, "outline_x_matrix4", &report)) return;
    if (is_matrix_perspective(m))
        enclose_in_perspective(m, src, out);
    else
        enclose(m, 1, 4, m + 12, src, out);
}

void fix_outline_inversion(outline box) {
    for (int i = 0; i < 3; ++i)
        if (box[i] > box[3 + i]) std::swap(box[i], box[3 + i]);
}

void fix_outline_inversion_report(outline box, const char *function, int *flag) {
    if (flag && *flag) {
        dbg_err_syserr(function, "incoming outline has an inversion");
        dbg_err_syserr("", "outline[0]: %14.7g %14.7g %14.7g", box[0], box[1], box[2]);
        dbg_err_syserr("", "outline[1]: %14.7g %14.7g %14.7g", box[3], box[4], box[5]);
        *flag = 0;
    }
    // The repair takes place with or without a report.
    fix_outline_inversion(box);
}

int calc_poly_outline(int n, const vector *points, outline out) {
    // Remains the result when n is 0; otherwise the first point replaces it.
    std::fill(out, out + 6, 0.0);
    for (int i = 0; i < n; ++i) {
        const vector flat = {points[i][0], points[i][1], 0};
        update_box(out, flat, i == 0);
    }
    return n;
}

int outline_in_box(const outline inner, const outline box) {
    return box[0] <= inner[0] && box[1] <= inner[1] && box[3] >= inner[3] && box[4] >= inner[4];
}

int outline_x_outline_2d(const outline a, const outline b) {
    // Two ranges meet when neither ends before the other begins: 0 to 2 and 2 to 3 touch, which
    // counts.
    return b[3] >= a[0] && b[4] >= a[1] && a[3] >= b[0] && a[4] >= b[1];
}

int out_of_box(const vector p, const outline box) {
    // A NaN coordinate fails both comparisons and so does not put p outside.
    for (int i = 0; i < 3; ++i)
        if (p[i] < box[i] || p[i] > box[3 + i]) return 1;
    return 0;
}

int is_pnt_in_2dbox(const double *p, const outline box) {
    for (int i = 0; i < 2; ++i) {
        auto [low, high] = std::minmax(box[i], box[3 + i]);
        // floating_equal lets a point through that misses the border only by rounding.
        if (!(low < p[i] || floating_equal(low, p[i]))) return 0;
        if (!(p[i] < high || floating_equal(p[i], high))) return 0;
    }
    return 1;
}

int far_away_point(int n, const double *p, const double *box, double f) {
    for (int i = 0; i < n; ++i) {
        double low = box[i], high = box[n + i];
        // For a box from 0 to 10 and f = 1.2 the limit is 6 from the centre 5: 11.5 is far away,
        // 10.5 is not.
        if (std::abs(p[i] - (low + high) / 2) > f * (high - low) / 2) return 1;
    }
    return 0;
}

void copy_envlp(const envelope src, envelope out) {
    copy_vector_n(4, src, out);
}

int same_envlp(const envelope a, const envelope b) {
    return std::equal(a, a + 4, b);
}

int check_uv_box(const envelope a, const envelope b) {
    // Minima are at 0 and 1, maxima at 2 and 3.
    return b[2] >= a[0] && b[3] >= a[1] && a[2] >= b[0] && a[3] >= b[1];
}
