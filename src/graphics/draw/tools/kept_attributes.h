// The drawing attributes as they are now, restored at the end of this object.
#pragma once
#include "graphics/draw_context.h"

class kept_attributes {
public:
    kept_attributes()
        : color(get_color()), style(get_line_style()), width(get_line_width()), mode(get_draw_mode()),
          display_mode(kov_get_disp_mode()) {}
    ~kept_attributes() {
        kov_set_disp_mode(display_mode);
        draw_mode(mode);
        kov_set_line_width(width);
        set_line_type(style);
        set_color(color);
    }
    kept_attributes(const kept_attributes &) = delete;

private:
    int color, style;
    double width;
    int mode, display_mode;
};
