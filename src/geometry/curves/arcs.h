// Arcs and circles: made of points, turned from one record form into another.
#pragma once
#include "geometry/entity.h"

// Fills a 2D arc that runs counter-clockwise from end1 to end2. Its type word stays as it is.
void init_qel_arc(qel_arc *arc, const vector end1, const vector end2, const vector center, double radius);

// The ARC Z forms: the same points at the same parameters. arc_z_to_arc, the way back, stands in geometry/entity.h.
void arc_to_arc_z(const qel_arc *arc, arc_z *out);
void circle_to_arc_z(const circle *from, arc_z *out);
