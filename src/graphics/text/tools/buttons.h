// What applications do with a strip of buttons besides the calls of tools.h.
#pragma once
#include "graphics/tools.h"

button *add_button(button_strip *strip, const button_description &description); // valid until the next one is added
void put_trl_button(const button *chosen);                                      // writes it to the trail

// How large a window must be for rows and columns of buttons. The window may be null: as in the message window.
struct buttons_size {
    double width, height;
};
buttons_size get_buttons_outline(window_ref *window, double spacing, int rows, int columns);
