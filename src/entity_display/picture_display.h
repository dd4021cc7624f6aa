// Pictures: an image that is drawn where the corners of its polygon are seen.
#pragma once
#include "geometry/entity.h"

// Nothing for a picture without an image, or with fewer than four corners.
void display_image_entity(const picture_ent *picture);
void display_image_bound(const picture_ent *picture); // its polygon

// In pixels: where the image goes, cut at the polygon's box and at the window; and where it begins in the image.
struct image_placement {
    int area[4], offset[2];
};
image_placement place_image(const image &shown, const int picture_box[4], const int window_box[4]);
