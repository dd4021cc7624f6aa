/*
 * Computes which rows and pages of the strip show, from plain numbers and without drawing.
 */
#include "browser/view/page_strip.h"

#include <algorithm>

int shown_y(const row_range &range, int wanted, int canvas_height) {
    // For rows 0 to 1000 and a canvas of 300, y ends at 700. The inner max keeps the upper bound
    // from falling below the lower one, which clamp requires.
    return std::clamp(wanted, range.first, std::max(range.first, range.end - canvas_height));
}

page_span needed_pages(const page_strip &strip, int y, int canvas_height) {
    const int first = strip.page_at(y), last = strip.page_at(y + std::max(canvas_height, 1) - 1);
    const int count = std::min(std::max(last - first + 1, 2), strip.pages);
    // On the last of 5 pages, first moves back from 4 to 3 so that two pages fit.
    return {std::clamp(first, 0, strip.pages - count), count};
}

int view_of_row(const page_strip &strip, int y, int canvas_height) {
    const int top = strip.page_at(y) * strip.page_height;
    if (y - top <= canvas_height) return top;
    const int bottom_view = top + strip.page_height - canvas_height;
    // With pages of 1000 and a canvas of 300, row 500 gives 350 and row 800 gives 700.
    return y < bottom_view ? y - canvas_height / 2 : bottom_view;
}

page_band visible_band(const page_strip &strip, int page, int y, int canvas_height) {
    const int top = page * strip.page_height - y; // on the canvas
    const int from = std::max(0, -top);
    const int to = std::min(strip.page_height, canvas_height - top);
    return {from, std::max(0, to - from), top + from};
}
