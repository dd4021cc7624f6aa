// Stands in for whoever brings the calls of graphics/images.h.
#include "graphics/images.h"

[[gnu::weak]] void release_kovimage(kovimage *) {}
[[gnu::weak]] int convert_kovimage_format(kovimage *, int) {
    return 0;
}
