// Defining entries of the device's colour map for a colour. Where the device allows no changes, these answer -1, else
// 0.
#pragma once
struct color;

int def_color_ramp(const color *shown, int start, int count, int id); // from black to the colour, or a rainbow
int def_wireframe_color(const color *shown, int first, int last);     // dimmed and full

int scalar_x_rgb(double factor, const color *from, double *rgb); // the factor is cut to 0 to 1; answers 1
