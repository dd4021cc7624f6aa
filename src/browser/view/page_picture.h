// Pictures of pages, off the screen.
#pragma once
#include "uif/xp_types.h"

constexpr int page_picture_size = 1024; // in both directions; larger pages are cut off

// Draws a page image with its left edge at column left. The picture is cleared first, and stays so when the file can't
// be read: then the answer is 0.
int load_pixmap_file(const char *path, int left, Pixmap picture);

// Draws it without clearing anything, with its top at row top, and without the rows from height on.
int draw_page_file(const char *path, int left, int top, int height, Drawable target);

int paper_color(); // in the palette of the pages

// Keeps the pen as others have set it up.
class pen_keeper {
public:
    pen_keeper();
    ~pen_keeper();
    pen_keeper(const pen_keeper &) = delete;
    pen_keeper &operator=(const pen_keeper &) = delete;

private:
    const int color, mode;
};
