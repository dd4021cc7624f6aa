// Which objects are shaded at all, beside the switches in back_end.h.
#pragma once

int set_rejection_enabled(int on); // whether those that are too small are left out; answers the setting before
int get_rejection_enabled();
double set_rejection_scale(double scale); // from 1 on; answers what holds
double get_rejection_scale();
int set_rejection_radius(double radius); // the least size, in pixels
int get_rejection_thermo();
