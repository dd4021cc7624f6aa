// What entities ask of whoever draws them. The geometry knows no display: one that is there brings its own functions;
// the defaults answer for a program without one.
#pragma once
#include "geometry/entity.h"

struct display_services {
    int (*current_color)();
    int (*current_line_style)();
    double (*current_line_width)();

    // The red, green and blue of a true-colour word, from 0 to 1. 0 for other colours.
    int (*true_color_rgb)(int color, double rgb[3]);

    // The pictures that get their colours from the display.
    void (*include_picture)(image *picture);
    void (*forget_picture)(image *picture);
    void (*release_picture_colors)();

    // The box of a sketched text. 0, or 72 when there is none.
    int (*sketched_text_outline)(const sketched_text *e, outline box);
};

const display_services &get_display_services();
void set_display_services(const display_services &services);
