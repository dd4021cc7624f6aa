/*
 * Builds and inverts affine maps between coordinate frames, in part together with their
 * derivatives. A matrix holds three axis vectors and, from index 9, an origin. To carry one frame
 * onto another, the code inverts the first and applies the second after it. General frames are
 * inverted by solving a linear system; rotations come from orthogonal frames built on two
 * directions. The products and inversions with derivatives gather results in local arrays, so an
 * output may be one of the inputs.
 */
#include "math/affine_frames.h"

#include "math/linear_systems.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

// x must already have unit length, since only z is normalized and y = z × x comes out as long as
// x. v merely picks the side of x on which y lies; when it is parallel to x there is no z, and out
// stays untouched.
int vecs_to_lsys(const vector x, const vector v, const vector origin, matrix out) {
    vector y, z;
    cross(x, v, z);
    if (int status = normalize_vector(z, z)) return status;
    if (origin && !is_finite_n(3, origin)) return math_degenerate;
    cross(z, x, y);
    put_vectors(out, x, y, z, origin);
    return math_success;
}

int invafftranf(const matrix m, matrix out) {
    constexpr double least_pivot = 1e-4;
    // The columns of the inverse and its origin solve one system, for the three axes and for the old origin reversed.
    matrix forth, columns = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    copy_matrix(m, forth);
    // With axes of length 2 and origin (4, 0, 0), the solution has axes of length 0.5 and origin
    // (-2, 0, 0).
    scvec(-1, forth + 9, columns + 9);
    if (int status = solvelin_tol_m(3, 4, forth, columns, least_pivot)) return status;
    put_vectors(out, columns, columns + 3, columns + 6, columns + 9);
    return math_success;
}

// The derivatives of a product are sums of products with the derivatives of its factors. trfxtrf makes those where the
// derivative is applied last; where it is applied first, matrix_x_trf does, because the origin of the other factor does
// not change.

void trfxtrf_and_derivs(const matrix a, const matrix a1, const matrix a2, const matrix b, const matrix b1,
                        const matrix b2, matrix out, matrix out1, matrix out2) {
    matrix product, first, second, term;
    trfxtrf(a, b, product);
    if (out1) {
        trfxtrf(a1, b, first);
        matrix_x_trf(a, b1, term);
        vadd_n(12, first, term, first);
    }
    // The second derivative is a2 b + 2 a1 b1 + a b2. It is made only when out1 is wanted too;
    // otherwise out2 is left as it was.
    if (out1 && out2) {
        trfxtrf(a2, b, second);
        matrix_x_trf(a, b2, term);
        vadd_n(12, second, term, second);
        matrix_x_trf(a1, b1, term);
        lincom_n(12, 1, second, 2, term, out2);
    }
    if (out1) copy_matrix(first, out1);
    copy_matrix(product, out);
}

// From n m = 1 follows n' = -n m' n, and from that n'' = -n m'' n - 2 n' m' n.
int invafftranf_and_derivs(const matrix m, const matrix m1, const matrix m2, matrix inverse, matrix inverse1,
                           matrix inverse2) {
    matrix n, n1, m1_n, m2_n, term;
    if (int status = invafftranf(m, n)) return status;
    if (inverse1) {
        trfxtrf(m1, n, m1_n);
        matrix_x_trf(n, m1_n, n1);
        scale_matrix(n1, -1, n1);
    }
    // For a plain scaling by t = 2 with m' = 1 and m'' = 0, n is 0.5, n' is -0.25 and n'' is -2 ·
    // -0.25 · 0.5 = 0.25, which is 2/t³.
    if (inverse1 && inverse2) {
        trfxtrf(m2, n, m2_n);
        matrix_x_trf(n, m2_n, m2_n);
        matrix_x_trf(n1, m1_n, term);
        lincom_n(12, -1, m2_n, -2, term, inverse2);
    }
    if (inverse1) copy_matrix(n1, inverse1);
    copy_matrix(n, inverse);
    return math_success;
}

// Takes p1 to p2 and each axis of the first frame to its partner. The axes need be neither unit
// nor perpendicular, but those of the first frame must be independent, or the inversion fails.
int affine_transformation_matrix(const vector p1, const vector p2, const vector x1, const vector x2, const vector y1,
                                 const vector y2, const vector z1, const vector z2, matrix out) {
    matrix frame1, frame2;
    put_vectors(frame1, x1, y1, z1, p1);
    put_vectors(frame2, x2, y2, z2, p2);
    if (int status = invafftranf(frame1, frame1)) return status;
    trfxtrf(frame2, frame1, frame2);
    return store_if_finite(12, frame2, out, math_singular);
}

int affine_trf_matrix_and_der(const vector p1, const vector p2, const vector dp1, const vector dp2, const vector x1,
                              const vector x2, const vector dx1, const vector dx2, const vector y1, const vector y2,
                              const vector dy1, const vector dy2, const vector z1, const vector z2, const vector dz1,
                              const vector dz2, matrix out, matrix derivative) {
    matrix frame1, frame2, change1, change2;
    put_vectors(frame1, x1, y1, z1, p1);
    put_vectors(frame2, x2, y2, z2, p2);
    put_vectors(change1, dx1, dy1, dz1, dp1);
    put_vectors(change2, dx2, dy2, dz2, dp2);
    // The inverse and its derivative replace frame1 and change1, ready to be the right-hand
    // factors of the product.
    if (int status = invafftranf_and_derivs(frame1, change1, nullptr, frame1, change1, nullptr)) return status;
    trfxtrf_and_derivs(frame2, change2, nullptr, frame1, change1, nullptr, out, derivative, nullptr);
    return math_success;
}

int transformation_matrix(const vector p, const vector q, const vector s1, const vector t1, const vector s2,
                          const vector t2, orient rotation, vector translation) {
    vector from1, from2, to1, to2;
    matrix from, to;
    // The order matters: the angle test and the frames need the unit vectors made before them.
    // Unequal angles rule out a rotation, and parallel directions span no frame.
    const bool found = normalize_vector(s1, from1) == 0 && normalize_vector(s2, from2) == 0 &&
                       normalize_vector(t1, to1) == 0 && normalize_vector(t2, to2) == 0 &&
                       same_angle(from1, from2, to1, to2) != 0 && vecs_to_lsys(from1, from2, p, from) == 0 &&
                       vecs_to_lsys(to1, to2, q, to) == 0 && invtranf(from, from) == 0;
    if (!found) {
        // Even without a rotation, this shift still takes p to q.
        vsub3(q, p, translation);
        copy_orient(nullptr, rotation);
        return math_no_transform;
    }
    trfxtrf(to, from, to);
    copy_orient(to, rotation);
    copy_vector(to + 9, translation);
    return math_success;
}

int normal_transformation_matrix(const vector p, const vector q, const vector r, const vector s, matrix out) {
    const vector z_axis = {0, 0, 1}, centre = {0, 0, 0};
    vector from, to, translation;
    orient rotation;
    vsub3(r, p, from);
    vsub3(s, q, to);
    // Segments that rise differently can't be turned onto each other about the z axis: they get no rotation.
    transformation_matrix(p, centre, from, to, z_axis, z_axis, rotation, translation);

    const double from_length = vector_length(from), to_length = vector_length(to);
    // Written as a negation, the test also catches two zero lengths and NaN, so the division below
    // is never reached with them.
    if (!(from_length > 1e-15 * to_length)) {
        copy_orient(rotation, out);
        put_3d_vector(0, 0, 0, out + 9);
        return 1;
    }
    const double scale = to_length / from_length;
    scale_orient(rotation, scale, out);
    // The rotation and translation have put p at the origin, so scaling leaves it there and q is
    // added last. For p = (1, 0, 0), r = (3, 0, 0), q = (5, 0, 0), s = (5, 4, 0), the scale is 2,
    // the translation (0, -1, 0) and the final origin (5, -2, 0).
    move_point(q, scale, translation, out + 9);
    return math_success;
}
