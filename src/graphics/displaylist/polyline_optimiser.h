// Makes polylines smaller before they are recorded: those that are nearly points or straight get two points, duplicates
// go, neighbours that continue each other are joined, and those that run along a circle become arcs. All of this is
// judged as it is seen along the z axis.
#pragma once
#include "graphics/device_path.h"
#include "graphics/draw_primitives.h"

#include <vector>

namespace polyline_stages {
constexpr int points = 1, straight = 2, arcs = 4, duplicates = 8, joining = 16;
constexpr int all = 31;
} // namespace polyline_stages

constexpr int most_optimised_points = 200, most_optimised_polylines = 100;

// In place. The arcs stay until the next call. Nothing happens while a list is recorded that can be seen from all
// sides.
const std::vector<float_arc> &optimize_multi_polyline(float_point *points, int *counts, int *polyline_count, int stages,
                                                      double tolerance);

// Joins single lines where they continue each other. Those that don't stay in the array.
struct optimised_lines {
    float_point points[most_optimised_points];
    int counts[most_optimised_polylines];
    int polyline_count = 0;
};
void optimize_multi_line(float_point *points, int *point_count, double tolerance, optimised_lines *joined);

int set_optimize_multi_lines(int on); // 0 at first: lines aren't joined. Answers the value before, as the next one.
int set_expand_part_list(int on);     // works whatever the application says about drawings
int get_expand_part_lists();
