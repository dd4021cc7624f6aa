// Arcs of conics as rational quadratic B-splines of one segment. Such an arc begins at p0 and ends at p2; the lines
// along its end tangents meet in the apex. rho says how far it reaches from the middle of its chord towards the apex:
// 0.5 for a parabola, less for an ellipse, more for a hyperbola.
#pragma once
#include "geometry/entity.h"

// Both tangents point towards the apex. Outputs are initialised records; an arc that can't be built leaves them alone.

// 0; or what get_int_tangents says: -1 for an apex behind a tangent (built all the same), 1 and 2.
int cr_conic_b_spline(const vector p0, const vector p2, const vector tangent0, const vector tangent2, double rho,
                      b_spline *out);
int conic_to_bspline(const double *p0, const double *p2, const double *tangent0, const double *tangent2, double rho,
                     b_spline *out); // in the plane: x and y alone

// The arc whose point next to the apex is the shoulder. Returns 0.
int cr_conic_b_spline_3_points(const vector p0, const vector p2, const vector shoulder, double rho, b_spline *out);

// The arc through one more point, and its rho unless null. 26 when the point isn't inside the triangle that the arc
// must fill, or anything but 0 that get_int_tangents says.
int cr_conic_b_spl_3pnts_2tan(const vector p0, const vector p2, const vector tangent0, const vector tangent2,
                              const vector inner, double *rho, b_spline *out);

// Where the lines along the end tangents meet. 0; -1 when that is behind one of the points; 1 when one of them lies on
// the other line, or has no tangent (no apex is stored); 2 for parallel tangents, whose direction is then stored.
int get_int_tangents(const vector p0, const vector tangent0, const vector p2, const vector tangent2, vector apex);

// The area of a triangle, as the length of a vector perpendicular to it.
void area_triangle(const vector a, const vector b, const vector c, vector out);

// The rho of a rational quadratic. 0.5 with the result 0 for a curve that isn't rational, and with 1 for another degree
// or one without an apex; otherwise 0.
int get_conic_b_spline_param(const b_spline *curve, double *rho);

// Whether a B-spline is an arc as they are made here; rho may be null.
int bspline_is_conic(const b_spline *curve, double *rho);
