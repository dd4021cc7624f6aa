// Circular cylinders, which are a point of the axis, the unit direction of the axis and a radius; and cylindrical
// coordinates: the triples (r, theta, z) of points, and (dr, dtheta, dz) of derivatives.
#pragma once
#include "math/math_types.h"

// Moves the point c of an axis along it, into the plane through p across the axis.
void adjust_axis_pnt(const vector p, const vector axis, vector c);

// The point c + sign * radius * u, turned by the angle about the axis through c.
void cyl_rotated_surface_pnt(const vector c, const vector axis, double radius, double angle, const vector u,
                             double sign, vector out);

// Where the tangent planes through p touch a cylinder. Returns how many points there are: none for a p inside, p itself
// when it lies on the surface within the tolerance, else 2. Moves c beside p.
int pnt_to_cyl_tan_pnt(const vector p, vector c, const vector axis, double radius, double tolerance, vector out[2]);

// Where the common tangents of two parallel cylinders touch the first and the second. Returns how many tangents there
// are, up to 4; one in a point where the cylinders touch comes last. Moves c2 beside c1.
int cyl_to_cyl_tan_pnts(const vector c1, const vector axis1, double radius1, vector c2, const vector axis2,
                        double radius2, vector out1[4], vector out2[4]);

// Where the line through p along d meets a cylinder, as parameters along d. Returns 0 (it doesn't), 1 (it touches; both
// parameters are the same), 2, or 5 when the line lies on the surface (no parameters).
int lin_x_cyl(const vector p, const vector d, const vector c, const vector axis, double radius, double tolerance,
              double t[2]);

// Cylindrical coordinates. system is the local system of the cylinder, whose z axis is the axis of the cylinder;
// into_system is the transform from the world into it. Surface points have derivatives by two parameters u (1) and
// v (2), and a mixed second one (12).

// theta is 0 on the axis.
void trf_cart_to_cyl_easy(const matrix into_system, const vector p, vector cyl);
void trf_cyl_to_cart_coord(const matrix system, const vector cyl, vector out);

// Converts a point, its first and its second derivative by one parameter in place; the derivatives may be null. 26 when
// there is no point.
int convert_cyl_to_cart(vector cyl, vector d_cyl, vector d2_cyl);

// The same into the world, with outputs of their own. The first derivative is written when its two pointers are given,
// the second when all four are; without p nothing is.
void trf_cyl_to_cart(const matrix system, const vector cyl, const vector d_cyl, const vector d2_cyl, vector p, vector d,
                     vector d2);

// A surface point with its derivatives, each written unless its output is null.
void trf_cyl_to_pnt_coord(const vector cyl, const vector d1_cyl, const vector d2_cyl, const vector d12_cyl,
                          const matrix system, vector p, vector d1, vector d2, vector d12);

// The other way, inside the system of the cylinder. On the axis theta is free and the derivatives have gaps; the flags
// say what fills them:
// - near_ref: cyl holds a reference angle, which theta lies next to (on the axis: is);
// - cyl_given: cyl already holds the point;
// - given1, given2: that output already holds its derivative;
// - keep1, keep2, keep12: on the axis, keep the theta that the output holds;
// - lhosp1, lhosp2: on the axis, take the theta of the derivative as a limit along the other parameter.
// Without any of them a gap is 0. Outputs and inputs may be null.
void trf_cart_to_cyl(const vector p, const vector d1, const vector d2, const vector d12, int lhosp1, int lhosp2,
                     vector cyl, int near_ref, int cyl_given, vector d1_cyl, int keep1, int given1, vector d2_cyl,
                     int keep2, int given2, vector d12_cyl, int keep12);

// From the world, for a point whose angle is known already.
void trf_pnt_to_cyl_coord(const vector p, const vector d1, const vector d2, const vector d12, const matrix into_system,
                          double angle, vector cyl, vector d1_cyl, vector d2_cyl, vector d12_cyl);
void trf_pnt_to_cyl_coord_lhosp(const vector p, const vector d1, const vector d2, const vector d12, int lhosp1,
                                int lhosp2, const matrix into_system, double angle, vector cyl, vector d1_cyl,
                                vector d2_cyl, vector d12_cyl);
