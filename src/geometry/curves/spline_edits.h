// Splines and other entities turned round; points taken out of splines, and pieces cut out of them.
#pragma once
#include "geometry/entity.h"

// Turns the curve round and its flip as well, so that it keeps its direction as an entity.
void reverse_spline(spline *curve);

// Turns the direction of an entity: lines exchange their ends, splines are turned round, other types change their flip.
// A type without a direction is left alone and reported.
void reverse_entity(entity *e);

// Removes points that are nearer to their successor than the tolerance. The last position stays.
void rm_ext_spl_points(spline *curve, double tolerance, double end_tolerance);

// Does the same, and interpolates again if there were any. A curve that is interpolated already keeps its shape: only
// points between which it stands still are removed. 26 for null, 3 when fewer than 2 points are left, or a code of
// interpolate_spline.
int refine_spline(spline *curve, double tolerance);

// The piece between two normalised parameters of the stored curve, without regard to the flip. With reverse it runs the
// other way when t0 is above t1. result is an initialised record, or the curve itself; its flip stays as it was, but is
// 1 for a reversed piece. 1; or 0, and nothing changes, for a periodic curve that would go round too often.
int trim_spline(const spline *curve, double t0, double t1, spline *result);
int trim_reverse_spline(const spline *curve, double t0, double t1, int reverse, spline *result);
