// Curves as points. There are the more of them the larger the curve is on the screen, which is what the scale tells:
// pixels per model unit. Points that a call hands out are its own, and stay until it is called again.
// The source is draw/tessellation.cpp.
#pragma once
#include "geometry/entity.h"
#include "graphics/device_table.h"

struct float_arc;

// Sines and cosines for all of these. Once, at the start.
void kov_init_trig_tables();

void tesselate_arc(const circle *arc, vector **points, int *count); // a circle, or a qel_arc by its type
void tesselate_f_arc(const float_arc *arc, vector **points, int *count);

// The scale for these two in a view, and their points for an arc that lies anywhere in space. Answers how many, as
// floats, doubles or both; a matrix that is given transforms them.
double pixels_per_unit(const matrix4 view);
int tessellate_placed_arc(const float_arc *arc, double scale, const matrix4 matrix, float_point **float_points,
                          vector **points);

// An arc in space, as display lists record it: from the start to the end angle about its axis.
struct float_arc_z {
    float radius;
    float_point center;
    float start_angle, end_angle;
    float_point z_axis, end1, end2; // the angles count from end1
};

// Answers the number of points, as floats, doubles or both; a matrix that is given transforms them.
int tessellate_arc3(const float_arc_z *arc, double scale, const matrix4 matrix, float_point **float_points,
                    vector **points);

// A polygon of 6 to 100 points, for which the caller has room. Only x and y of the centre are read.
constexpr int most_circle_points = 100;
int tesselate_circle(const float *center, double radius, double scale, float_point *points);

// A closed line around the origin, or where a matrix puts it.
void tessellate_ellipse(double a, double b, double scale, const matrix4 matrix, vector **points,
                        float_point **float_points, int *count);
