// Polygons, pictures, which are polygons with an image between their corners, and the images.
#pragma once
#include "geometry/entity.h"

int is_polygon(const entity *e);

// Fills a polygon, which is made when there is none. The display info is kept when style is null, the kind when it is
// -1, the points when there are none.
void alloc_init_polygon(const vector *points, int count, const gen_info *style, int kind, polygon_ent **polygon);

// The box of the points. 4 when it is no polygon or has none.
int polygon_outline(const entity *polygon, outline box);

// Ends a polygon where it begins, seen in the plane.
void close_polygon(polygon_ent *polygon);

// The copies are in no list. A polygon that *copy already is gets overwritten; the copy of a picture is always new.
void copy_polygon(const polygon_ent *source, polygon_ent **copy);
void copy_picture(const picture_ent *source, picture_ent **copy);

// Images, whose tables are copied and released with them. Null has no copy. A table of more than 2^16 entries isn't
// copied.
void copy_image(const image *source, image **copy);
void rls_imbuffer(image *buffer);

// The functions of the type table. A new picture takes the image that the function bound as "assign_img_buffer" hands
// out, and owns it from then on.
void init_polygon(polygon_ent *polygon);
void clean_polygon(polygon_ent *polygon);
void init_picture(picture_ent *picture);
void clean_picture(picture_ent *picture);
int point_count_polygon(const polygon_ent *polygon);

// Give a copy its own of what its original owns: the corners, the corners and the image.
void own_corners(polygon_ent *copy);
void own_image(picture_ent *copy);
