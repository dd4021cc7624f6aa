// Lines wait in buffers, so that one item holds many of them. There is one buffer, or one for each combination of
// attributes while lines are sorted. recorder.h has dl_record_multi_lines, which writes them all.
//
// Points are given as they were drawn; only the last function takes those of the recording.
#pragma once
#include "graphics/device_table.h"
#include "math/math_types.h"

void dl_buffer_line(const float_point a, const float_point b);
void dl_buffer_move(const float_point point); // begins a polyline
void dl_buffer_draw(const float_point point); // continues it, or begins one at the last point
void dl_buffer_polylines(const float_point *points, const int *counts, int polyline_count);
void dl_buffer_mapped_polyline(const vector *points, int count);

void dl_map_buffered_lines(); // before the way to what is recorded changes
void dl_reset_context_buffers();

// Collinear lines that overlap are merged, over a whole recording. Answers the value before.
int set_overlap_checking(int on);
int get_overlap_checking();
