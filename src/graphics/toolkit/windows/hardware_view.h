// Perspective taken out of view matrices.
#pragma once
#include "math/math_types.h"

int set_hardware_part(int value);
const double *unpack_non_persp_mtx(const matrix4 matrix, double offset_x, double offset_y, matrix4 out);
double unpack_persp_crunch(const matrix4 matrix, double offset_x, double offset_y); // how fast things shrink with depth
