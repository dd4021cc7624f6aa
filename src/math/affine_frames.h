// Transforms found from what they do: from frames, from pairs of directions, from segments. Also the inverse of any
// affine transform, and the derivatives of transforms that move with a parameter. A derivative is a matrix too: that of
// the 3x3 part and that of the origin. Outputs that may be null say so.
#pragma once
#include "math/math_types.h"

// The local system whose x axis is the unit vector x, with v in its xy plane on the side of y. 3 when v is parallel to
// x; out is then as it was.
int vecs_to_lsys(const vector x, const vector v, const vector origin, matrix out);

// The inverse of a transform with any regular 3x3 part. Otherwise the status of the linear solver, and out is as it
// was.
int invafftranf(const matrix m, matrix out);

// The inverse and, unless null, its derivatives, from m and its derivatives.
int invafftranf_and_derivs(const matrix m, const matrix m1, const matrix m2, matrix inverse, matrix inverse1,
                           matrix inverse2);

// a after b and, unless null, its derivatives.
void trfxtrf_and_derivs(const matrix a, const matrix a1, const matrix a2, const matrix b, const matrix b1,
                        const matrix b2, matrix out, matrix out1, matrix out2);

// The affine transform that takes the point p1 to p2 and the axes x1, y1, z1 to x2, y2, z2. When the first frame is
// flat, the status of the linear solver, and out is as it was.
int affine_transformation_matrix(const vector p1, const vector p2, const vector x1, const vector x2, const vector y1,
                                 const vector y2, const vector z1, const vector z2, matrix out);

// The same for frames that move, with the derivative of the transform. Each pair of points or axes is followed by the
// pair of its derivatives.
int affine_trf_matrix_and_der(const vector p1, const vector p2, const vector dp1, const vector dp2, const vector x1,
                              const vector x2, const vector dx1, const vector dx2, const vector y1, const vector y2,
                              const vector dy1, const vector dy2, const vector z1, const vector z2, const vector dz1,
                              const vector dz2, matrix out, matrix derivative);

// The rotation and translation that take the point p to q and turn the direction s1 into t1 and the plane of s1 and s2
// into that of t1 and t2. 25 when the two pairs enclose different angles (by the rules of same_angle); the rotation is
// then the identity and the translation q - p.
int transformation_matrix(const vector p, const vector q, const vector s1, const vector t1, const vector s2,
                          const vector t2, orient rotation, vector translation);

// Takes the segment from p to r onto that from q to s by a rotation about the z axis, a uniform scale and a
// translation. 1 when the first segment has no length; out is then a rotation at most.
int normal_transformation_matrix(const vector p, const vector q, const vector r, const vector s, matrix out);
