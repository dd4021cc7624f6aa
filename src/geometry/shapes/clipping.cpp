/*
 * Cuts entities down to the part inside a box. Outline tests first settle the entities that lie
 * wholly inside or clear of it. A line that remains is shortened in place, while another curve is
 * sampled into points and replaced by separate lines. Both ways use the same segment clipper,
 * which finds the crossings in xy and applies them to the full segment.
 */
#include "geometry/shapes/clipping.h"
#include "base/growable_array.h"
#include "geometry/curves/outlines.h"
#include "geometry/curves/sampling.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"
#include "geometry/records/entity_types.h"
#include "math/outlines.h"
#include "math/rays_segments.h"

#include <algorithm>

namespace {

void release(entity **e, entity **last) {
    release_sec_entity(*e);
    *e = *last = nullptr;
}

// A line for each segment between two points that has a part inside.
void link_clipped_segments(std::span<const vector> points, const outline box, const entity *original, entity **first,
                           entity **last) {
    for (std::size_t i = 1; i < points.size(); ++i) {
        vector start, end;
        if (!clip_line_to_box(points[i - 1], points[i], start, end, box)) continue;
        line_ent *line = make_entity<line_ent>(ent_line);
        copy_vector(start, line->end1);
        copy_vector(end, line->end2);
        copy_ent_style(line, original);
        link_entity(first, last, line, 0);
    }
}

} // namespace

int clip_entity_to_outline(entity **e, entity **last, const outline box) {
    outline own;
    *last = *e;
    if (const int code = get_entity_outline(*e, own)) return code;
    if (outline_in_box(own, box)) return ent_ok;
    if (!outline_x_outline_2d(own, box)) {
        release(e, last);
        return ent_ok;
    }
    if (entity_line(*e)) {
        line_ent *line = entity_as<line_ent>(*e);
        // Input and output are the same vectors here, which works because clip_line_to_box writes
        // its results last.
        if (!clip_line_to_box(line->end1, line->end2, line->end1, line->end2, box)) release(e, last);
        return ent_ok;
    }
    vector *points = nullptr, *last_point;
    int count = 0;
    if (const int code = make_polygon_from_ent(*e, 0, &points, &last_point, &count)) {
        xar_free(&points);
        return code;
    }
    // The pieces copy their style from the original, so it has to outlive the linking below.
    const owned_entity<> original(*e);
    *e = *last = nullptr;
    link_clipped_segments(xar_elements(points), box, original.get(), e, last);
    xar_free(&points);
    return ent_ok;
}

void clip_entlist_to_outline(entity **first, const outline box) {
    entity *rest = *first, *last = nullptr;
    *first = nullptr;
    while (rest) {
        entity *e = rest, *last_piece;
        // The successor is read first, since clipping may release e or replace it with several
        // lines.
        rest = e->next;
        e->next = e->prev = nullptr;
        clip_entity_to_outline(&e, &last_piece, box);
        link_entity(first, &last, e, 1);
    }
}

int clip_line_to_box(const vector start, const vector end, vector out_start, vector out_end, const outline box) {
    outline own;
    update_box(own, start, 1);
    update_box(own, end, 0);
    if (!outline_x_outline_2d(own, box)) return 0;

    // The ray and the corners are copies, since the search flattens them.
    double ray[6] = {start[0], start[1]}, enter, leave;
    vector way, low, high;
    vsub3(end, start, way);
    const double length = vector2d_length(way);
    // The direction has unit length in xy, so enter and leave are distances there, and dividing
    // them by length gives shares of way, which carry z along. From (0, 0, 0) to (10, 0, 5) with a
    // box from x = 2 to 6, they are 2 and 6, and the part runs from (2, 0, 1) to (6, 0, 3).
    ray[3] = way[0] / length;
    ray[4] = way[1] / length;
    copy_vector(box, low);
    copy_vector(box + 3, high);
    // A segment without length in xy, such as a vertical one, stops here before its ray is used;
    // the negated test also catches NaN.
    if (!(length >= math_zero_length) || ray_x_box(ray, low, high, &enter, &leave)) return 0;
    enter = std::max(enter, 0.0);
    leave = std::min(leave, length);
    // A segment that merely touches a corner has no part inside.
    if (!(leave - enter > math_zero_length)) return 0;

    vector from, to;
    copy_vector(start, from);
    copy_vector(end, to);
    if (enter > 0) move_point(start, enter / length, way, from);
    if (leave < length) move_point(start, leave / length, way, to);
    copy_vector(from, out_start);
    copy_vector(to, out_end);
    return 1;
}

int correct_parameter(double *t) {
    const double corrected = std::clamp(*t, 0.0, 1.0);
    const bool was_outside = corrected != *t;
    *t = corrected;
    return was_outside;
}

// Equating the squared distances to p and q cancels the squares of x and y and leaves a line. For
// p = (4, 0) and q = (0, 0) it is 4x = 8, so x = 2. Equal points give three zeros.
void mid_perp2d(const double *p, const double *q, double *a, double *b, double *c) {
    *a = p[0] - q[0];
    *b = p[1] - q[1];
    *c = (dot2d(p, p) - dot2d(q, q)) / 2;
}

// Each axis is compared by itself, and a difference equal to the tolerance still agrees. Both
// results are nonzero, so compare them with the enumerators.
int compare_points(const double *p, const double *q, double tolerance) {
    const bool differ = std::fabs(p[0] - q[0]) > tolerance || std::fabs(p[1] - q[1]) > tolerance;
    return differ ? points_differ : points_agree;
}
