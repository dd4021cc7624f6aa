// The text parameters of the current window, from which texts take what they don't say themselves. Each setter answers
// the old value, and refuses values that make no readable text.
#pragma once
#include "graphics/stroke_text.h"

constexpr double largest_slant = 60, least_width_factor = 0.1, largest_width_factor = 8;

int get_def_text_font();
double get_def_text_height();
double get_def_text_width_factor();
double get_def_text_rot_angle();
double get_def_text_slant_angle();

int set_def_text_font(int reference_id);
double set_def_text_height(double height);
double set_def_text_width_factor(double factor);
double set_def_text_rot_angle(double angle);
double set_def_text_slant_angle(double angle);

// Each address may be null.
void get_text_param_limits(double *least_rotation, double *largest_rotation, double *least_slant, double *most_slant,
                           double *least_width, double *largest_width);

int reset_text_params(text_params *parameters); // to those of new windows; 1 when that changed something
