// The lights of a window, beside the calls of graphics/colours.h, and the size of what they shine on.
#pragma once
#include "math/math_types.h"

struct light_entry;
struct window_ref;

void set_default_lights(light_entry *light, int kind); // one that is switched on
void copy_light(light_entry *to, const light_entry *from);

// The middle and the radius of the window's model, as it is seen.
void calculate_model_dimensions(window_ref *window, vector centre, double *radius);
