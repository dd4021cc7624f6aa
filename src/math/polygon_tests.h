// Is a point inside? Tests in the xy plane; z is never read. A closed polygon of n points repeats its first point as
// its last.
#pragma once
#include "math/math_types.h"

// 1 when p lies inside the outline widened by the tolerance, borders excluded.
int point_within_outline(const outline box, const vector p, double tolerance);

// 1 inside, 0 outside. Of two polygons that share an edge, a point on it lies in exactly one.
int pnt_in_poly(const vector p, int n, const vector *polygon);

// -1 for points nearer to the boundary than eps (1e-9).
int pnt_in_on_poly_eps(const vector p, int n, const vector *polygon, double eps);
int pnt_in_on_poly(const vector p, int n, const vector *polygon);

// The sense of a polygon of m + 1 points: 1 clockwise, 0 counter-clockwise, -1 when it has no height.
int dir_of_poly(int m, const vector *polygon);

// 1 inside the triangle, 2 on its boundary, 0 outside, 3 when the triangle is flat.
int point_in_tri(const double *q, const double *a, const double *b, const double *c);

struct poly_loop {
    int m; // the polygon has m + 1 points
    int *flags;
    const vector *polygon;
};

// Sets the bits of mask in the flags of each loop that runs the wrong way round, and clears them in the others. Loops
// shall run counter-clockwise, and with nested set clockwise where an odd number of other loops encloses them. Loops of
// 2 points or fewer are passed over.
void test_poly(const poly_loop *loops, int count, int nested, int mask);
