// Where pages stand in the window. All pages of a volume form one tall strip, page n from row n * height on; the canvas
// shows a part of it, which begins at the view's y.
#pragma once
#include <array>

struct page_strip {
    int page_height = 0;
    int pages = 0;

    int height() const { return page_height * pages; }
    int page_at(int y) const { return page_height > 0 ? y / page_height : 0; }
};

// The rows to which scrolling is held: those of all pages, or of the contents or the index alone.
struct row_range {
    int first, end;
};

// The y that is shown for a wish: nothing before the range shows, and after it only where the canvas is higher.
int shown_y(const row_range &range, int wanted, int canvas_height);

// The pages to have at hand: those that show on the canvas, and a neighbour where only one does.
struct page_span {
    int first, count;
    bool holds(int page) const { return page >= first && page < first + count; }
};
page_span needed_pages(const page_strip &strip, int y, int canvas_height);

// Where the view goes to bring row y into sight: to the top of its page where that shows the row, else to the bottom of
// the page, else so that the row stands in the middle.
int view_of_row(const page_strip &strip, int y, int canvas_height);

// The part of a page that shows on the canvas; height is 0 when it doesn't show.
struct page_band {
    int from;     // the first row, in the page
    int height;   // the number of rows
    int canvas_y; // where the first one stands
};
page_band visible_band(const page_strip &strip, int page, int y, int canvas_height);
