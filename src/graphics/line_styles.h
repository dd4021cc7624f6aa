// Line styles: how a line is broken into dashes. They stand in the slots of one table; callers name them by reference
// ids, several of which may mean one slot.
// The sources stand in draw/styles/.
#pragma once

#include "math/math_types.h"

struct linestyle_segments;

// The reference ids of the styles that are always there.
enum standard_line_style {
    SOLIDFONT,
    DOTFONT,
    CTRLFONT,
    PHANTOMFONT,
    DASHFONT,
    CTRLFONT_S_L, // the styles from here on adapt to the length of a line; S and L: it ends in a short or a long dash
    CTRLFONT_L_L,
    CTRLFONT_S_S,
    DASHFONT_S_S,
    PHANTOMFONT_S_S,
    CTRLFONT_MID_L,
    user_solid_line = 20, // a second id of SOLIDFONT
};

enum line_definition { solid_line, on_off_dashes, alternating_dashes };

constexpr int most_dashes = 16;

struct linestyle {
    int id; // its slot
    wchar_t name[33];
    int definition; // a line_definition
    int cap_style;  // 1, butt
    int join_style; // 2, round
    int dash_count;
    double *dashes;     // lengths that are drawn and skipped in turn, the first one drawn
    double dash_offset; // where in the pattern a line starts
    int apply_scale;    // 1: the window's scale of line patterns applies
    int fill_style;     // 0, solid
    int fill_rule;      // 1, winding
    int words[2];
    double dash_end_offset; // where in the pattern a line ends
    int adaptive_mask;      // bit i: dash i may stretch to fill the line; -1 all of them, 0 none
    linestyle_segments *segments;
    double initial_length; // of the pattern, before anybody scaled it; 0 for not yet known
};

// A line width for the device: in pixels, with the two points whose distance it is.
struct line_width_record {
    double width;
    vector end, start;
};

// --- styles; line_styles.cpp ---
// Builds the standard styles, at the start. Answers 4, which means success.
int kov_load_std_linestyles();

// The style of a reference id; null when there is none.
linestyle *get_linestyle_structure(int reference);

// From the reference id to the slot and back. The first stores -1 for an unknown id; the second answers 0 for a slot
// without one, and stores nothing.
int get_physical_id(int reference, int *slot);
int get_ref_id(int slot, int *reference);

// Copies all members; dashes and segments stay those of the original.
void copy_linestyle_info(const linestyle *from, linestyle *to);

// --- dashes; dashing.cpp ---
// Breaks a polyline into the dashes of a style: appends their starts and ends to two growable arrays and stores their
// number. The matrix, which may be null, maps the points to where they are dashed. 0 when the line is to be drawn
// solid, because it is too short or its dashes, times the scale, would be shorter than the minimum.
int vectorize_line_pattern(const vector *points, int count, const matrix4 matrix, const linestyle *style, double scale,
                           double minimum, vector **starts, vector **ends, int *number);

// --- dashes of devices; stipple.cpp ---
// The same for devices that know 16 bits, each repeated factor times: 0, or 24 without a style, 91 for one that has
// too many dashes or a negative offset.
int find_line_pattern(const linestyle *style, int *bits, int *factor);
