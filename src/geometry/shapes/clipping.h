// Entities clipped to a box in the plane, and small helpers for it.
#pragma once
#include "geometry/entity.h"

// Clips an entity, which is in no list. One inside the box stays, one outside is released, and *e is null then. Of
// curves that cross the border, the parts inside become a list of lines, with the last one in *last. 0; or the reason
// why an entity, which stays as it is, has no outline or too many points.
int clip_entity_to_outline(entity **e, entity **last, const outline box);
void clip_entlist_to_outline(entity **first, const outline box);

// 1 and the part of a segment that lies inside; 0 when there is none.
int clip_line_to_box(const vector start, const vector end, vector out_start, vector out_end, const outline box);

int correct_parameter(double *t); // 1 when it had to be moved to 0 or 1

// The line a x + b y = c of all points that are as near to p as to q.
void mid_perp2d(const double *p, const double *q, double *a, double *b, double *c);

enum point_comparison { points_differ = 100, points_agree = 102 };
int compare_points(const double *p, const double *q, double tolerance); // x and y only
