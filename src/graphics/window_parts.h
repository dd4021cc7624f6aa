// The small records that stand inside a graphics window, by value or in an array of the window's own.
//
// Points are window coordinates unless a comment says otherwise, angles are in radians.
#pragma once

#include "math/math_types.h"

struct graph_window;

// The lines through the pointer, over the whole window. They are drawn by inverting, so that drawing them again removes
// them: `shown` must tell what is on the screen.
struct crosshair_data {
    int status; // 1 when the window wants a crosshair
    int shown;
    vector lines[4]; // the ends of the first line, then of the second
    double angle;    // never negative
    vector first_direction, second_direction;
};

// What the read-out of the pointer's position is measured from.
struct drafting_data {
    vector readout_axes[2];
    int has_reference_point;
    int shows_reference_mark;
    vector reference_point;
    double world_scale; // the user's scale of lengths; 0 until somebody sets it
};

// The grid of a window, to which picked points are snapped.
struct ruler {
    int polar;  // 0 rectangular, 1 polar
    int active; // 1 while its cells are large enough on the screen to be shown, and to snap to
    vector origin;
    double angle;
    vector first_axis, second_axis;
    double first_step;  // along the first axis; of a polar grid the angle
    double second_step; // along the second axis; of a polar grid the radius
    int caller_word;    // goes along when a polar grid is transformed
};

// With which strings and texts are drawn that bring no values of their own.
struct text_params {
    int slot;    // the font's place in the table of stroke fonts
    int font_id; // 9999 for the default font
    double height;
    double width_factor;
    double rotation_angle, slant_angle; // in degrees
    int interface_mode;                 // not 0: text goes to the export interface; 103: as floats
};

// A scroll bar of the message window or of a text window. It has a window of its own, from 0 to 1000 along x.
struct msg_scroll_bar {
    struct box {
        vector lower_left, upper_right;
    };

    graph_window *window;
    box far_arrow, near_arrow, trough;
    char kind;                 // 'f' vertical: lines, 'e' horizontal: columns
    double bubble_half_length; // along the bar, as the next three
    double start, end;         // between which the middle of the bubble moves
    double last_position;      // from 0 to 1, where the bubble was drawn last; -1 for nowhere

    // What a pick on the bar does. One of the two is given: a step of +1 or -1, or a fraction of the way from 0 to 1.
    int (*picked)(graph_window *window, const int *step, const double *fraction);
};

enum light_kind { light_ambient, light_directional, light_point, light_spot };

// A source of light in the shaded pictures of a window.
struct light_entry {
    int kind; // a light_kind
    int on;
    double red, green, blue;
    double angles[2]; // in degrees
    double position_factor;
    double device_parameters[3];
    wchar_t name[41];
};

// The picture in memory that software shading draws: a colour index for each pixel, row 0 on top. A window gets it with
// its first shaded picture and keeps it.
struct window_bitmap {
    unsigned char **rows; // null: none yet
    int row_count, column_count;
    int functions_replaced; // 1 while the window's lines go into this picture and not to the device
    int has_wireframe;      // 1 when lines were drawn over the shaded picture
};
