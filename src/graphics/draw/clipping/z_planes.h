// Two planes across the view, in front of which and behind which nothing is drawn. They are switched on by
// set_z_clipping.
#pragma once
#include "graphics/clip.h"

// A plane that passes the other one takes it along. 1000000 and -1000000 are so far away that nothing is cut.
void setup_z_clipping_front(double z);
void setup_z_clipping_back(double z);
void clear_z_clipping();

// In view coordinates.
clip_result clip_line_to_z_planes(const vector from, const vector to, vector new_from, vector new_to);
