/*
 * Cuts an endless line down to the stretch that a box needs. The box's corners are projected onto
 * the line's direction in x and y, and the least and greatest distances, widened by a margin, give
 * the new ends. The other function uses this with a margin of 0.2 and then orders the ends by the
 * line's flip, but keeps the line's own ends when they are less than 1e-4 apart.
 */
#include "geometry/curves/construction_lines.h"
#include "base/diagnostics.h"
#include "math/outlines.h"

#include <algorithm>

void proj_line_to_box(const line_ent *line, const outline box, line_ent *out, outline extended, double margin) {
    vector direction;
    vsub3(line->end2, line->end1, direction);
    normalize_vector(direction, direction);

    // How far along the line the corners of the box lie.
    double nearest = std::numeric_limits<double>::infinity(), farthest = -nearest;
    for (const int x : {0, 3})
        for (const int y : {1, 4}) {
            const double to_corner[2] = {box[x] - line->end1[0], box[y] - line->end1[1]};
            const double along = dot2d(to_corner, direction);
            nearest = std::min(nearest, along);
            farthest = std::max(farthest, along);
        }
    // With a box from 0 to 10 in x and y and a line along x from the origin, the distances are 0
    // and 10; a margin of 0.2 adds 2, so the ends lie at x = -2 and 12.
    const double more = std::fabs(margin * (farthest - nearest));

    const line_ent original = *line; // which may be the output
    if (out != line) *out = original;
    move_point(original.end1, nearest - more, direction, out->end1);
    move_point(original.end1, farthest + more, direction, out->end2);
    if (!extended) return;
    if (extended != box) copy_outline(box, extended);
    update_box(extended, out->end1, 0);
    update_box(extended, out->end2, 0);
}

int get_construction_line_ends(const outline box, const line_ent *line, vector start, vector end) {
    constexpr double least_length = 1e-4;
    line_ent through_box = *line;
    const bool has_direction = dist(line->end1, line->end2) >= least_length;
    if (has_direction)
        proj_line_to_box(line, box, &through_box, nullptr, 0.2);
    else
        dbg_err_syserr("get_construction_line_ends", "degenerated line found");
    const bool turned = has_direction && line->flip == -1;
    copy_vector(turned ? through_box.end2 : through_box.end1, start);
    copy_vector(turned ? through_box.end1 : through_box.end2, end);
    return has_direction ? ent_ok : ent_trouble;
}
