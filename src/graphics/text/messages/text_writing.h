// The draw mode and the text colour with which messages and answers are written: what whoever draws meanwhile has set
// comes back at the end of this object.
#pragma once
#include "graphics/draw_context.h"

class text_writing {
public:
    explicit text_writing(window_ref *written)
        : window(written), mode(draw_mode_(written, draw_modes::copy)), color(get_text_color()) {}
    ~text_writing() {
        set_text_color_(window, color);
        draw_mode_(window, mode);
    }
    text_writing(const text_writing &) = delete;

private:
    window_ref *window;
    int mode, color;
};
