// Axis-aligned boxes in space (outline) and of surface parameters (envelope).
//
// A box is inverted on an axis where its minimum lies above its maximum. Inverted on all three axes it is empty, and
// transforms leave it alone. Inverted on one or two it is damaged: transforms repair it in the caller's array, and
// report the first one they meet.
#pragma once
#include "math/math_types.h"

void copy_outline(const outline src, outline out);
int same_outlines(const outline a, const outline b, double tol); // null is the box of zeros
void scale_outline(double s, const outline src, outline out);    // about its centre

// Widen a box to include a point or another box. With start not 0 it begins anew.
void update_box(outline box, const vector p, int start);
void update_outline(outline dst, const outline src, int start);

// The smallest box around the transformed box.
void transform_outline(const matrix m, outline src, outline out);
void outline_x_matrix4(const matrix4 m, outline src, outline out);

// Swap minimum and maximum on inverted axes. The second one reports the box first, under the name of a function, when
// the flag is given and not 0; and clears the flag.
void fix_outline_inversion(outline box);
void fix_outline_inversion_report(outline box, const char *function, int *flag);

// The box of points in the plane; z is 0 in both corners. Returns n.
int calc_poly_outline(int n, const vector *points, outline out);

// Questions. Borders belong to the box.

int outline_in_box(const outline inner, const outline box); // x and y only
int outline_x_outline_2d(const outline a, const outline b); // do they overlap or touch in x and y?
int out_of_box(const vector p, const outline box);
int is_pnt_in_2dbox(const double *p, const outline box); // x and y only, corners in either order

// Is p, on some axis, farther from the centre than f times half the extent? box holds n minima, then n maxima.
int far_away_point(int n, const double *p, const double *box, double f);

void copy_envlp(const envelope src, envelope out);
int same_envlp(const envelope a, const envelope b);   // exactly
int check_uv_box(const envelope a, const envelope b); // do they overlap or touch?
