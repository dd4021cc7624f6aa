// The colours of the process that the calls of graphics/toolkit.h don't hand out.
#pragma once

void set_qel_colormap(const int *entries);      // the device entries of all logical colours
void kov_get_gray_range(int *first, int *last); // of the default colour, in shaded pictures
void get_ref_color_of(int index, double *rgb);  // the default colour where there is none
int is_test_color(int entry);
