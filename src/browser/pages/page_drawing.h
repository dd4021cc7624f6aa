// A page image as a screen of few colours draws it: first the paper, then the points and lines of every other colour.
// Sent colour by colour, a page takes a tenth of the time that it takes from top to bottom.
#pragma once
#include "browser/pages/page_image.h"

#include <vector>

struct page_point {
    std::int16_t x, y;
};
struct page_line {
    std::int16_t left, right, y; // right is the last pixel
};

struct page_drawing {
    int left = 0, right = 0, bottom = 0; // the paper's edges, the last two behind the last pixel; its top is at 0
    int paper = 0;                       // its colour
    struct marks {
        std::vector<page_point> points;
        std::vector<page_line> lines;
    };
    std::vector<marks> colours; // the first is black, the last one white
};

// Puts the page's left edge at column left, and cuts it off at the edges of a pixmap. As with the page, a variable that
// is used again saves time.
void draw_page(const page_image &page, int colours, int left, int pixmap_width, int pixmap_height,
               page_drawing &drawing);
