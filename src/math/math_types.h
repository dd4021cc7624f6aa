// The records and conventions of the mathematics library. All records are plain arrays of doubles that the caller owns,
// so that any run of doubles serves as one.
//
// - Outputs may be inputs, unless a comment says otherwise.
// - A null transform, orientation or matrix is the identity; a null vector or box that is copied is all zeros; a null
//   vector in a test for parallel or perpendicular vectors is the z axis.
// - Angles are in radians.
// - Functions that can fail return one of the codes below. Results that aren't finite, as infinities and what is not a
//   number among the inputs bring them, are a failure too, with the code that is nearest to it. Functions that answer a
//   question return 1 for yes, 0 for no.
#pragma once

// A point or a direction: x, y, z. In the plane it is used without z; 2D functions read and write two doubles.
using vector = double[3];

// A transform p' = A p + origin, and at the same time a local coordinate system. Elements 0 to 8 are A, row by row; its
// columns are the x, y and z axes (x: elements 0, 3, 6). Elements 9 to 11 are the origin.
using matrix = double[12];

// The 3x3 part of a matrix alone.
using orient = double[9];

// A 2D transform: the rows (a, b, tx) and (c, d, ty).
using matrix2 = double[6];

// A 4x4 matrix, row by row, that stands to the right of the point: p' = p M. Rows 0 to 2 are the axes, row 3 is the
// origin; elements 3, 7 and 11 are perspective terms, element 15 is 1 unless they are in use. In a product a x b, a is
// applied first (other than with the transforms above).
using matrix4 = double[16];

// An axis-aligned box: its minimum corner, then its maximum corner.
using outline = double[6];

// A box in the plane of surface parameters: minimum u, minimum v, maximum u, maximum v.
using envelope = double[4];

enum math_status {
    math_success = 0,
    math_degenerate = 3,       // a vector, cross product or scale too small to go on with
    math_not_found = 4,        // no solution, nothing met, an empty search
    math_singular = 10,        // no unique solution
    math_unsupported = 13,     // an unknown mode or kind
    math_parallel = 18,        // parallel lines or planes
    math_too_few_rows = 24,    // fewer rows than columns
    math_no_transform = 25,    // nothing carries the one frame onto the other
    math_out_of_range = 26,    // a zero divisor or an argument out of range
    math_no_solution = 30,     // no solution, a degenerate derivative, or an error in a callback
    math_iteration_limit = 33, // no result after the largest number of steps
    math_no_intersection = 41,
    math_trouble = 100, // a singular 2D transform; a polygon that could not be triangulated cleanly
    math_reflection = 145,
};

// Tolerances that several modules share.
constexpr double math_zero_length = 1e-9;
constexpr double math_zero_scale_squared = 1e-18;     // of transforms and rotation axes
constexpr double math_least_sine = 1e-4;              // cross_unit calls two vectors with a smaller one parallel
constexpr double math_angle_tolerance = 0.0014;       // right angles, equal angles, unit lengths
constexpr double math_parallel_cosine = 0.99999902;   // the cosine of 0.0014
constexpr double math_nearly_parallel_cosine = 0.996; // within 5 degrees
constexpr double math_matrix_tolerance = 1e-6;        // between the elements of two matrices
