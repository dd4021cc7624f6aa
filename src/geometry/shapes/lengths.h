// The lengths of curves.
#pragma once
#include "geometry/entity.h"

// The tolerance is a fraction of the length. 26 for what has no length: points and construction lines; 33 when the
// tolerance can't be met.
int ent_length_tol(const entity *e, double tolerance, double *length);
int ent_length(const entity *e, double *length); // to 1e-5
