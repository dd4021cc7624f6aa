// The draw mode and the text colour with which messages and answers are written: what whoever draws meanwhile has set
// comes back at the end of this object.
#pragma once
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"

#include <algorithm>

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

// The same for tools. Their lines are solid and thin, whatever an application draws.
class tool_drawing {
public:
    explicit tool_drawing(window_ref *drawn)
        : writing(drawn), style(set_line_style(SOLIDFONT, nullptr)), width(kov_set_line_width(0)) {}
    ~tool_drawing() {
        kov_set_line_width(std::max(width, 0.0)); // negative before anybody set it
        set_line_style(style, nullptr);
    }
    tool_drawing(const tool_drawing &) = delete;

private:
    text_writing writing;
    int style;
    double width;
};
