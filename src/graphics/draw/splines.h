// Splines as lines through points on them, five for each segment. The points are kept, so that a spline that grows at
// its end is drawn again without computing its beginning.
#pragma once

struct spline;

// Computes the segments from first to last (-1: to the end) and draws the spline from its start to there.
void draw_spline_(const spline *curve, int first, int last, int free_after);

void spline_pnt_alloc(int segments); // room for so many
void spline_pnt_free();
