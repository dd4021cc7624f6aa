// Stands in for whoever brings the calls of graphics/images.h.
#include "graphics/images.h"

[[gnu::weak]] void release_kovimage(kovimage *) {}
[[gnu::weak]] int convert_kovimage_format(kovimage *, int) {
    return 0;
}
[[gnu::weak]] void put_image_to_window(window_ref *, const image *, const int *, const int *) {}
[[gnu::weak]] void include_to_picture_list(image *) {}
[[gnu::weak]] void delete_from_pict_list(const image *) {}
[[gnu::weak]] void release_all_ptt() {}
[[gnu::weak]] int get_color_byte(window_ref *, unsigned char *, int) {
    return 0;
}
