// Sines and cosines from a table, rounded to steps of 0.2 degrees. Angles are in radians, and may be any.
#pragma once

double soft_sin(double angle);
double soft_cos(double angle);
