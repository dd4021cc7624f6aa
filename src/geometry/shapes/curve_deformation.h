// Entities moved by transforms that change their shape: what can't take the new one becomes a spline.
#pragma once
#include "geometry/entity.h"

// Transforms a copy into out, or without out the entity itself, which a new one then may replace. 0, or the code of
// spline_approximation.h, with null in out.
int gen_transform_entity(entity **e, const matrix transform, entity **out);

// The same in place for lines, arcs and splines; 13 for others. An arc that can't be approximated stays.
int deform_3d_entity(const matrix transform, entity **e);
void deform_arc(const matrix transform, entity **arc);
