// Merges lines that lie on each other, over a whole recording, as they are seen along the z axis.
#pragma once
#include "graphics/device_table.h"

void opt_init_overlap_lines(); // begins; until the end of the recording the next two take what is drawn
int opt_record_multi_lines(const float_point *points, int count); // 1 when they are taken, as the next one
int opt_record_multi_polys(const float_point *points, const int *counts, int polyline_count);

// Hands the merged lines to the writer, at most 100 at a time, and begins anew.
void opt_finish_overlap_lines(void (*write)(const float_point *points, int count));
