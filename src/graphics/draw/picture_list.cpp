// The pictures that are shown. Each has a table from its pixel values to colours, made when it is drawn; these are only
// good as long as nobody gives the colours away.
#include "base/growable_array.h"
#include "graphics/images.h"

#include <algorithm>
#include <vector>

static std::vector<image *> pictures;

void include_to_picture_list(image *picture) {
    pictures.push_back(picture);
}

void release_all_ptt() {
    for (image *const picture : pictures)
        xar_free(&picture->translation);
}

void delete_from_pict_list(const image *picture) {
    if (std::erase(pictures, picture)) release_all_ptt();
}
