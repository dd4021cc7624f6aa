// What curves really are: whether they are straight, circular arcs or as small as a point, whatever their type. The
// answer is 0 for all that can't be told. fit is the new_method of best_fits.h, for sets of entities.
#pragma once
#include "geometry/entity.h"
#include "geometry/shapes/best_fits.h"

// Several entities: the members of a composite curve, an array of pointers, or a list. The other two are null.
struct entity_set {
    int count;
    const compcrv_member *members = nullptr;
    const entity *const *array = nullptr;
    const entity *first = nullptr;
};

// Calls visit(e) for the entities with indices from begin to end - 1, until it answers false. Returns the last answer.
template <class Visit> bool visit_set(const entity_set &set, int begin, int end, Visit visit) {
    const entity *listed = set.first;
    for (int i = 0; i < end; ++i) {
        const entity *e = set.members ? set.members[i].curve : set.array ? set.array[i] : listed;
        if (listed) listed = listed->next;
        if (i >= begin && !visit(e)) return false;
    }
    return true;
}

// Lines.

struct straight_line {
    vector point, direction; // of unit length
};

// line receives the line on which the entity or the whole set lies; it may be null.
int entity_is_line_tol(const entity *e, straight_line *line, double tolerance, int fit);

// range holds two fractions of the count, between which the entities are looked at; null for all of them.
int are_entities_on_line(const entity_set &set, const double *range, int fit, straight_line *line);

int spline_is_line(const spline *curve, double tolerance);
int b_spline_is_line(const b_spline *curve, double tolerance, const double *range); // of its knots; null for all
int test_if_entity_is_line(const entity *e, double tolerance);                      // by samples
int points_belong_to_the_line(point_span points, double tolerance, const vector point, const vector direction);
double pnt_line_dist(const vector p, const vector point, const vector direction);

// How far entities may leave a line where the caller says nothing about it; it follows from the size of the model.
double get_size_tolerance();

// Arcs. Each output may be null.

int is_entity_any_arc(const entity *e); // by its type
int entity_is_arc_geometrically(const entity *e, double tolerance, vector z_axis, vector center, double *radius);
int spline_is_arc(const entity *curve, double tolerance, vector z_axis, vector center, double *radius);

// Whether the tangents at both ends of a curve are those of an arc between these points, about the normal or against
// it.
int check_deriv_and_arc_end_derivs(const vector start_tangent, const vector end_tangent, const vector start,
                                   const vector end, const vector center, const vector normal);

// Fills *arc, or a new one when it is null, with the same points and parameters as an entity that is an arc; else 26.
int entity_to_trf_arc(const entity *e, trf_arc **arc);

// Removes the points of a growable array that are nearer to their predecessor than the tolerance. Returns the new
// count.
int remove_coincide_pnts(vector **points, double tolerance);

int entity_is_a_point(const entity *e, double tolerance); // by its box
