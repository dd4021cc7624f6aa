/*
 * Fills, measures, closes and copies polygons, and looks after the image that a picture adds to
 * them. An image belongs to one picture: it is adopted together with a note to the display, and
 * the display is told to forget it before its memory goes. Copies start with the pointers of the
 * original, which own_corners and own_image then replace.
 */
#include "geometry/records/pictures.h"
#include "geometry/records/display_services.h"
#include "geometry/records/entity_types.h"
#include "geometry/records/record_parts.h"

#include "base/function_registry.h"
#include "math/outlines.h"

#include <cstring>

namespace {

constexpr int corner_step = 5;
constexpr int largest_table_bits = 16; // of more bits, as 24 for true colours, no file has tables

template <class T> T *copy_block(const T *source, std::size_t count) {
    if (!source || !count) return nullptr;
    T *copy = getmem_records<T>(count);
    std::memcpy(copy, source, count * sizeof(T));
    return copy;
}

// Multiplied as std::size_t, since 50000 rows of 50000 columns are more than an int holds. Empty
// or negative sizes give 0, and so no copy of the pixels.
std::size_t pixel_count(const image *picture) {
    if (picture->rows <= 0 || picture->columns <= 0) return 0;
    return std::size_t(picture->rows) * picture->columns;
}

// One entry for each value of a sample: 8 bits give 256 entries, 16 give 65536, and 24 give 0, so
// that copy_block copies no table.
std::size_t table_length(const image *picture) {
    return picture->bits_per_sample > largest_table_bits ? 0 : std::size_t{1} << picture->bits_per_sample;
}

// The display looks after the colours of all images that it knows.
void adopt_image(picture_ent *picture, image *adopted) {
    picture->picture = adopted;
    if (adopted) get_display_services().include_picture(adopted);
}

// The display has to forget the image while the pointer still stands for it. The picture is left
// with null, so a second call does nothing.
void drop_image(picture_ent *picture) {
    if (!picture->picture) return;
    get_display_services().forget_picture(picture->picture);
    get_display_services().release_picture_colors();
    rls_imbuffer(std::exchange(picture->picture, nullptr));
}

} // namespace

// A picture has a base type of its own and is no polygon here, so polygon_outline and copy_polygon
// turn it down.
int is_polygon(const entity *e) {
    return base_type(e) == ent_polygon;
}

void alloc_init_polygon(const vector *points, int count, const gen_info *style, int kind, polygon_ent **polygon) {
    if (!*polygon) *polygon = make_entity<polygon_ent>(ent_polygon);
    polygon_ent *filled = *polygon;
    if (style) filled->gen_info = *style;
    if (kind != -1) filled->kind = kind;
    if (!points || count <= 0) return;
    // Copied before the old corners are freed, so that points may be the corners of this very
    // polygon.
    vector *copy = array_to_xarray(points, count, corner_step);
    xar_free(&filled->points);
    filled->points = copy;
}

int polygon_outline(const entity *polygon, outline box) {
    if (!is_polygon(polygon)) return ent_not_found;
    int start = 1;
    // start is 1 for the first point only. If it is still 1 after the loop, there was no point and
    // the box is untouched.
    for (const vector &point : xar_elements(entity_as<polygon_ent>(polygon)->points))
        update_box(box, point, std::exchange(start, 0));
    return start ? ent_not_found : ent_ok;
}

// Three corners that don't meet get a fourth, element 3, equal to element 0. Heights aren't
// compared, so ends that lie above each other count as closed.
void close_polygon(polygon_ent *polygon) {
    const int count = point_count_polygon(polygon);
    if (count < 2) return;
    const double *first = polygon->points[0], *last = polygon->points[count - 1];
    if (std::fabs(first[0] - last[0]) < math_zero_length && std::fabs(first[1] - last[1]) < math_zero_length) return;
    xar_replicate(&polygon->points, 0, count);
}

void copy_polygon(const polygon_ent *source, polygon_ent **copy) {
    // Made before the source is checked: with a source that is no polygon, the caller still gets a
    // new, empty one.
    if (!*copy) *copy = make_entity<polygon_ent>(ent_polygon);
    if (!is_polygon(source) || !is_polygon(*copy)) return;
    copy_whole_entity(source, *copy);
    (*copy)->next = (*copy)->prev = nullptr;
}

void copy_picture(const picture_ent *source, picture_ent **copy) {
    *copy = entity_as<picture_ent>(curve_copy(source));
}

void copy_image(const image *source, image **copy) {
    *copy = nullptr;
    if (!source) return;
    image *made = getmem_records<image>();
    *made = *source;
    // The assignment above copied the pointers too. Each of them is replaced below, or both images
    // would release the same memory.
    const std::size_t entries = table_length(source), pixels = pixel_count(source);
    made->gray_response = copy_block(source->gray_response, entries);
    // Three values per entry, so 768 for 8 bits.
    made->color_response = copy_block(source->color_response, 3 * entries);
    made->color_map = copy_block(source->color_map, 3 * entries);
    made->pixels_8 = copy_block(source->pixels_8, pixels);
    // Left null when there are pixels_8, even if the source has both.
    made->pixels_32 = source->pixels_8 ? nullptr : copy_block(source->pixels_32, pixels);
    made->translation = xar_cpy(&source->translation);
    *copy = made;
}

// Clears only its own copy of the pointer; the caller has to drop his, as drop_image does.
void rls_imbuffer(image *buffer) {
    if (!buffer) return;
    relmem(&buffer->gray_response);
    relmem(&buffer->color_response);
    relmem(&buffer->color_map);
    relmem(&buffer->pixels_8);
    relmem(&buffer->pixels_32);
    xar_free(&buffer->translation);
    relmem(&buffer);
}

void init_polygon(polygon_ent *polygon) {
    clear_geometry(polygon);
    polygon->kind = -1;
    polygon->points = xar_alloc<vector>(0, corner_step);
}

void clean_polygon(polygon_ent *polygon) {
    xar_free(&polygon->points);
}

// init_polygon empties just the polygon part of the record. The image is set by adopt_image, to
// null if the function hands out none.
void init_picture(picture_ent *picture) {
    init_polygon(picture);
    image *assigned = nullptr;
    kov_call_as<void(image **)>("assign_img_buffer")(&assigned);
    adopt_image(picture, assigned);
}

void clean_picture(picture_ent *picture) {
    clean_polygon(picture);
    drop_image(picture);
}

int point_count_polygon(const polygon_ent *polygon) {
    return xar_count_func(&polygon->points);
}

void own_corners(polygon_ent *copy) {
    own_array(&copy->points);
}

void own_image(picture_ent *copy) {
    own_corners(copy);
    // At this point the picture still points to the image of the original. It is replaced without
    // drop_image, which would release that one.
    image *own;
    copy_image(copy->picture, &own);
    adopt_image(copy, own);
}
