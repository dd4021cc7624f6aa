// Pictures in windows: those of picture files, which entities hold (the image of geometry/entity.h), and pixels that
// were read from a window. tiff_file.h saves a window as a picture.
// The sources stand in draw/.
#pragma once
#include "geometry/entity.h"

struct window_ref;

// --- pixels of a window; tools/image.cpp ---
// The pixels of a rectangle of a window.
struct kovimage {
    int width, height;
    int x1, y1, x2, y2; // in the window, with both ends
    int *colors;        // growable array of colour words
    int color_count;
    int format; // an image_format
    int data_count;
    int *pixels; // by rows
};
enum image_format {
    image_of_colors = 0,  // a colour word for each pixel
    image_of_indices = 1, // into the colours
    image_of_runs = 2,    // pairs of a count and an index
};
void release_kovimage(kovimage *picture); // frees all but the record, and clears it; nothing for null

// 0, else 26 without memory, 92 for a format that can't be made.
int convert_kovimage_format(kovimage *picture, int format);

// --- pictures of files; window_services.cpp, picture_list.cpp ---
// Draws a picture into an area of the window (x0, y0, x1, y1), from a place in the picture on (x, y). Both count from
// the upper left corner, on every device.
void put_image_to_window(window_ref *window, const image *picture, const int *area, const int *offset);

// Pictures that have been drawn keep a table of colours, which all lose together.
void include_to_picture_list(image *picture);
void delete_from_pict_list(const image *picture);
void release_all_ptt();

// The window's pixels as bytes, one after the other: 1 while there are more. A new picture begins with first.
int get_color_byte(window_ref *window, unsigned char *byte, int first);
