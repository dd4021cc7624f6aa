// What text entities measure, and the strokes that they are made of.
#pragma once
#include "geometry/entity.h"
#include "graphics/stroke_text.h"

// In model units. `top` is the distance from the baseline to the line above the text.
struct text_measures {
    double length, box_height, cap_height, pitch, top;
    vector corners[4], end;
};
text_measures text_entity_params(text *record);
double get_text_entity_length(text *record);
void get_text_entity_next_posn(text *record, vector end);
void text_entity_fast_params(text *record, double *width, double *height); // at least so large, without a layout
int text_entity_font_fully_defined(const text *record);
void stroke_text_height_and_width(text *record, double *height, double *width); // of its strokes, when not turned

void dbg_text_strokes(const text_strokes *collector);
