// Pictures of the pixels of a window: compared, cut out, coloured, and kept in text files of numbers.
#pragma once
#include "graphics/images.h"

struct image_area {
    int x1, y1, x2, y2; // with both ends, as the picture itself has them
};

void init_kovimage(kovimage *picture);
int copy_kovimage(const kovimage *from, kovimage *to);      // releases what the target was
int compare_kovimage(const kovimage *a, const kovimage *b); // how many pixels differ; all, when the sizes do

// Where two pictures differ, as one of two colours: null when they are the same. The format is 0 or 1. 0, else 26 when
// they can't be converted, 92 when their sizes differ, 100 without memory.
int kovimage_difference(kovimage *a, kovimage *b, kovimage **difference, int format);

int extract_kovimage(kovimage *from, kovimage *to, const image_area *area);     // 26 for an area outside
int fill_kovimage_region(kovimage *picture, const image_area *area, int color); // 26, too, for a colour it doesn't have

// The tag tells one use from another. 0, else 100 when the file can't be opened, 32 when it can't be written, 26 when
// the picture makes no sense.
int save_kovimage(const wchar_t *file, kovimage *picture, int tag, const char *text);

// The text has 256 characters. 0, else 4 when the file can't be opened, 32 for a damaged one, 52 for another tag.
int load_kovimage(const wchar_t *file, kovimage *picture, int tag, char *text);
