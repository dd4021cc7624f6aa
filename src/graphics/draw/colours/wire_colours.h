// Lines in the colour of their element, beside the calls of graphics/colours.h. The indices of geometry and of dimmed
// lines show the element's pair of colours meanwhile, so whoever draws needn't know of it.
#pragma once
struct color;

int wire_colors_on();
void get_wire_color_indices(const color *element, int *draw, int *dim);

// How an element is drawn, as its surroundings want it. Setting it keeps the line style and the colour for the reset.
struct wire_context {
    const color *element; // or null
    int line_style;       // -1 in these two: as it is
    int color_word;
};
void set_wire_context(const wire_context *context, int hidden); // hidden: behind other parts of the model
void reset_wire_context();
