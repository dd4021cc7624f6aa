// The crosshair and drafting, beside graphics/feedback.h. Calls without a window mean the current one.
#pragma once
#include "base/text_destination.h"
#include "math/math_types.h"

struct window_ref;

void set_crosshair(int on); // shows or hides the lines of a crosshair that is on
int set_crosshair_display(int status);
int set_crosshair_display_(window_ref *window, int status); // answers the status before
int get_crosshair_status();
int get_crosshair_status_(window_ref *window);
void set_crosshair_angle(double angle); // a negative one counts as 0
double get_crosshair_angle();
double get_crosshair_angle_(window_ref *window);
void draw_crosshair(const vector a, const vector b, const vector c, const vector d);

int drafting_(int window);
int free_drafting();
int free_drafting_(int window);
void set_free_drafting(int on);

// Mode 1 begins drafting, with a scale of lengths unless that is null.
int set_draft_environment(int mode, const double *world_scale);

// The position as the user reads it.
int draft_convert_point(window_ref *window, const vector point, wide_destination text);
void format_string(wide_destination text, double x, double y, double dx, double dy, double length, double lx,
                   double ly);
