// Stands in for whoever brings the calls of graphics/images.h.
#include "graphics/images.h"

[[gnu::weak]] void release_kovimage(kovimage *) {}
[[gnu::weak]] int convert_kovimage_format(kovimage *, int) {
    return 0;
}
[[gnu::weak]] void put_image_to_window(window_ref *, const image *, const int *, const int *) {}
[[gnu::weak]] int get_color_byte(window_ref *, unsigned char *, int) {
    return 0;
}
