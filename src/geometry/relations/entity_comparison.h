// Entities compared by their geometry.
#pragma once
#include "geometry/entity.h"

// 1 when they are equal, -1 when they are but for the direction, 0 otherwise. The other two compare the records of
// splines, without regard to the direction.
int equal_ent(const entity *a, const entity *b, double tolerance);
int equal_spline(const entity *a, const entity *b, double tolerance);
int equal_b_spline(const entity *a, const entity *b, double tolerance);

// 1 when they are the same curve, in either direction. same_circle takes an arc and a spline in either order.
int same_entity(const entity *a, const entity *b, double tolerance);
int same_spline(const entity *a, const entity *b, double tolerance);
int same_circle(const entity *a, const entity *b, double tolerance);

// 1 when they cover a common stretch. on_second receives the parameters of the first entity's ends on the second,
// on_first the other way round, and the eps arrays the tolerances of these parameters.
int overlapping_entities(const entity *first, const entity *second, double on_second[2], double on_first[2],
                         double on_second_eps[2], double on_first_eps[2]);
int overlapping_splines(const entity *first, const entity *second, double on_second[2], double on_first[2],
                        double on_second_eps[2], double on_first_eps[2]);
