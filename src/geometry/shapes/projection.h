// Entities of space projected onto the xy plane of a system; transform carries them into that system. What comes out
// is the simplest planar entity of the same shape.
#pragma once
#include "geometry/entity.h"

enum projection_flags {
    PRJ_POINT_IF_DEGENERATE = 1, // what can't be projected becomes a point
    PRJ_ELLIPSE = 2,             // arcs seen at an angle become ellipses, not splines
    PRJ_BSPLINE = 4,             // what would become a spline becomes a B-spline
    PRJ_ELLIPSE_TOO = 8,         // means PRJ_ELLIPSE as well
    PRJ_CAREFUL_LINE = 0x10,     // looks at tangents, too, before it takes a projection for a line
    PRJ_EDGE_ON = 0x20,          // planar curves are first tried as seen edge-on
};

// Replaces *e, which keeps its place in its list, its id and its looks. 0; 3 when nothing but a point is left, 26 for
// types that can't be projected, or another code: nothing changes then. How far a curve seen edge-on may leave its
// plane is the tolerance of the model or, without of_model, 1e-4; with scaled it is that in the system of the plane.
int project_entity_to_plane(const matrix transform, entity **e, int flags, int of_model, int scaled);

// A whole list; what can't be projected is released.
void proj_entity_list_to_plane(const matrix transform, entity **first, int flags, int of_model, int scaled);

// Curves whose projection is straight. Lines end at the outermost points of the projection, at z = 0.

// 0; 110 when the entity collapses to a point, which is stored as both ends; 26 when it isn't straight.
constexpr int projection_is_point = 110;
int is_entity_proj_line(const entity *e, const matrix transform, vector start, vector end);

// 1 when it is straight. The first call looks at points alone; the other two are for arcs and conics.
int proj_of_entity_is_line(const entity *e, const matrix transform, vector start, vector end);
int proj_of_arc_is_line(const entity *arc, const matrix transform, vector start, vector end);
int proj_of_conic_is_line(const conic *curve, const matrix transform, vector start, vector end);

// 1 and a line for a straight entity, or a planar one that is seen edge-on.
int try_to_project_as_line_new(const matrix transform, const entity *e, double tolerance, line_ent *line);

// The line as which an arc or an ellipse is seen edge-on, and another curve along a direction of its own space. 26, and
// a report, for what is no arc; 3 where there is no line.
int project_arc_on_line(const entity *arc, const matrix transform, line_ent *line);
int project_spline_on_line(const entity *curve, const matrix transform, const vector direction, line_ent *line);

// Points in the plane, which are reduced to the two outermost ones when all lie on a line within the tolerance, and to
// none when they are one point.
using planar_point = double[2];
void merge_string_segments(int *count, planar_point *points, double tolerance);

// Moves the simple types, with planar not 0 onto z = 0. Types are told by their whole word; others are left alone. 0,
// 32 for null.
int transform_entity_low(entity *e, const matrix transform, int planar);

// The ends of a line in its direction, raised by z and then transformed.
void line_to_points(const line_ent *line, double z, const matrix transform, vector ends[2]);
