// Construction lines, which have no ends: what a box shows of them.
#pragma once
#include "geometry/entity.h"

// Stores a line that runs through the box along another one, longer by the margin at either end, as a fraction. The
// second box, unless null, becomes one that holds this line too; it may be the first.
void proj_line_to_box(const line_ent *line, const outline box, line_ent *out, outline extended, double margin);

// The ends of a construction line that crosses the box, in its direction. 100, and its own ends, for one without a
// direction.
int get_construction_line_ends(const outline box, const line_ent *line, vector start, vector end);
