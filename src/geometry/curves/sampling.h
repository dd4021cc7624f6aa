// How finely curves must be sampled, and what is made of the samples: polygons, and the tessellations that curves are
// intersected by.
#pragma once
#include "base/growable_array.h"
#include "geometry/curves/evaluation.h"

#include <cmath>
#include <vector>

// Calls visit(t, point) for n points at equal steps from t = 0 to 1.
template <class Visit> void visit_samples(const entity *e, int n, Visit visit) {
    for (int i = 0; i < n; ++i) {
        const double t = n > 1 ? i / (n - 1.0) : 0;
        vector point;
        eval_section_entity(e, t, point, nullptr, nullptr);
        visit(t, point);
    }
}

// The curve itself; for a frame that holds one curve alone, this one.
const entity *sampled_curve(const entity *e);

// Calls visit(t) for the places that show a curve, from one t to the other and without the first one: count(e) - 1 at
// equal steps. A composite curve has corners, and members of every kind: there, each member shows its own places.
template <class Visit>
void visit_places(const entity *e, int (*count)(const entity *e), bool is_backwards, double from, double to,
                  const Visit &visit) {
    e = sampled_curve(e);
    const auto *members = base_type(e) == ent_compcrv ? entity_as<compcrv>(e)->members : nullptr;
    const int parts = members ? xar_count_func(&members) : count(e) - 1;
    const bool is_turned = is_backwards != (e->flip == -1);
    double before = from;
    for (int i = 1; i <= parts; ++i) {
        const double now = std::lerp(from, to, double(i) / parts);
        if (members) {
            const compcrv_member &member = members[is_turned ? parts - i : i - 1];
            visit_places(member.curve, count, is_turned != (member.direction == -1), before, now, visit);
        } else {
            visit(now);
        }
        before = now;
    }
}

// Steps. They are never 0, whatever the radius or the derivatives.

double arc_angle_step(double radius);                           // between the points of a circle, at most pi / 3
double arc_angle_step_for_tess_eps(double radius);              // the same for the tolerance alone, without a bound
double arc_linear_step(double curvature_radius, double speed);  // of the parameter
double crv_param_step(const vector first, const vector second); // of the parameter, where a curve has these derivatives
double line_param_step(const vector first, const vector second); // the same where it is nearly straight

// Numbers of points.

int get_ent_num_steps(const entity *e); // for the whole entity, 2 to 3000; a composite curve has those of its members

// For searches along a curve: a stretch without a corner, and how many equal steps show how it bends. That is enough to
// see where something changes, however smooth a drawing would have to be.
struct smooth_piece {
    double start, end;
    int steps;

    double place(int i) const { return i == steps ? end : std::lerp(start, end, double(i) / steps); }
};
std::vector<smooth_piece> get_smooth_pieces(const entity *e); // of the whole curve, in its direction

// The start and the step for n points from 0 to 1, or from 1 to 0 with reverse. Returns the step.
double get_ent_param_steps(int reverse, int n, double *t0, double *dt);

// Splines and polylines are drawn in segments, one between two neighbouring points; everything else is one segment. A
// segment has 2 to 100 points. entity_seg_params returns the entity whose segments they are, for a frame its member.
int entity_seg_count(const entity *e);
const entity *entity_seg_params(const entity *e, int segment, double range[2]);
int entity_seg_numpts(const entity *e, int segment);

// Append the points of an entity, or of a chain of entities from this one on (backwards with reverse), to a growable
// array. count is how many points the polygon has; last receives the address of the last one, until the array grows
// again. An entity that continues a polygon leaves out its first point. 33 when the array can't hold them all, which
// then are not appended.
int make_polygon_from_ent(const entity *e, int reverse, vector **points, vector **last, int *count);
int make_polygon_from_loop(const entity *first, int reverse, vector **points, vector **last, int *count);

// An entity as a line of points: the places that show it.
struct section_node;
struct tess_entity {
    section_node *node; // where it stands in its section, see relations/joints.h
    const entity *curve;
    outline box;
    int count;      // of points; 0 until it is tessellated
    vector *points; // growable, step 10
    double *params; // growable, those of the points; null for equal steps
};

// Returns the new count. A record that has points is continued; one that would become too long stays as it is.
int tesselate_ent(tess_entity *tessellation);
void release_tesselation(tess_entity *tessellation);

// Frees a growable array of tessellations with their points.
void release_tesselations(tess_entity **array);
