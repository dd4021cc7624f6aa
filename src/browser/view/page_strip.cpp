#include "browser/view/page_strip.h"

#include <algorithm>

int shown_y(const page_strip &strip, int wanted, int canvas_height) {
    return std::clamp(wanted, 0, std::max(0, strip.height() - canvas_height));
}

int first_needed_page(const page_strip &strip, int y) {
    return std::clamp(strip.page_at(y), 0, std::max(0, strip.pages - 2));
}

int view_of_row(const page_strip &strip, int y, int canvas_height) {
    const int top = strip.page_at(y) * strip.page_height;
    if (y - top <= canvas_height) return top;
    const int bottom_view = top + strip.page_height - canvas_height;
    return y < bottom_view ? y - canvas_height / 2 : bottom_view;
}

page_band visible_band(const page_strip &strip, int page, int y, int canvas_height) {
    const int top = page * strip.page_height - y; // on the canvas
    const int from = std::max(0, -top);
    const int to = std::min(strip.page_height, canvas_height - top);
    return {from, std::max(0, to - from), top + from};
}
