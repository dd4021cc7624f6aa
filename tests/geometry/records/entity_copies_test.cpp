/*
 * Checks that copied entities share nothing with their originals. Maker functions build filled
 * entities, and the first test copies, overwrites and releases each of them while comparing the
 * number of live blocks, so that a leak shows as well as a shared block. The other tests look at
 * what a copy contains: values, links, ids, references between the entities of a list, and pixels.
 * The first two release the original before they use the copy, so a pointer taken over would lead
 * into released memory.
 */
#include "geometry/records/entity_copies.h"

#include "base/growable_array.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"
#include "geometry/records/frames.h"
#include "geometry/records/pictures.h"
#include "support/memory_settings.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

const vector triangle[] = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};
const double numbers[] = {0, 0.5, 1};

// An entity of every type that owns something, with something in all that it owns.

entity *full_spline() {
    spline *curve = alloc_spline();
    xar_append(&curve->points, 3, triangle);
    xar_append(&curve->tangents, 3, triangle);
    xar_append(&curve->params, 3, numbers);
    return curve;
}

entity *full_b_spline() {
    b_spline *curve = alloc_b_spline();
    xar_append(&curve->ctrl_pts, 3, triangle);
    xar_append(&curve->knots, 3, numbers);
    curve->weights = array_to_xarray(numbers, 3, 4);
    return curve;
}

entity *full_polyline() {
    auto *line = make_entity<polyline_ent>(ent_polyline);
    xar_append(&line->points, 3, triangle);
    return line;
}

entity *full_multiline() {
    auto *lines = make_entity<multiline_ent>(ent_multiline);
    xar_append(&lines->first_points, 3, triangle);
    xar_append(&lines->second_points, 3, triangle);
    return lines;
}

// A member holds its curve, the direction, and 1 if the composite curve owns that curve. Both are
// owned here, so releasing the composite has to release the spline and the polyline as well.
entity *full_compcrv() {
    auto *curve = make_entity<compcrv>(ent_compcrv);
    const compcrv_member members[] = {{full_spline(), 1, 1}, {full_polyline(), -1, 1}};
    xar_append(&curve->members, 2, members);
    return curve;
}

entity *full_datum() {
    auto *datum = make_entity<datum_ent>(ent_layout_datum);
    datum->attached = full_polyline();
    datum->line = make_entity<line_ent>(ent_line);
    return datum;
}

entity *full_dimension() {
    auto *dimension = make_entity<dimension_ent>(ent_dimension);
    xar_alloc_or_extend(&dimension->items, 2, 2);
    return dimension;
}

// Leaves the pointers null for the caller to fill. 2 rows of 3 columns make 6 pixels, hence the
// pixel buffers of 6 elements.
image image_of_six_pixels() {
    image picture = {};
    picture.rows = 2;
    picture.columns = 3;
    picture.bits_per_sample = 1;
    return picture;
}

// Ownership goes three levels deep: the picture owns the image, and the image owns its colour map
// and its pixels, each a block of its own.
entity *full_picture() {
    auto *picture = make_entity<picture_ent>(ent_picture);
    xar_append(&picture->points, 3, triangle);
    picture->picture = getmem_records<image>();
    *picture->picture = image_of_six_pixels();
    picture->picture->color_map = getmem_records<std::uint16_t>(6);
    picture->picture->pixels_8 = getmem_records<std::uint8_t>(6);
    return picture;
}

entity *full_cosmetic() {
    entity *e = nullptr, *list = full_compcrv();
    list->next = full_datum();
    alloc_cosmetic_ent(cosmetic_entity_list, 5, nullptr, list, nullptr, 3, &e);
    return e;
}

entity *cosmetic_plane_with_text() {
    entity *e = nullptr;
    alloc_cosmetic_ent(cosmetic_plane, 5, make_entity<entity>(ent_text), nullptr, nullptr, 3, &e);
    return e;
}

entity *full_vertex() {
    auto *vertex = make_entity<vertex_ent>(ent_vertex);
    xar_extend(&vertex->entries, 2);
    xar_extend(&vertex->further_entries, 2);
    return vertex;
}

entity *full_frame() {
    frame *f = alloc_frame();
    for (std::int16_t kind : {1, 3, 4, 5}) {
        frame_member *member = xar_extend(&f->members, 1);
        member->kind = kind;
        // A member of kind 1 gets no curve here, so copying and releasing also meet a member
        // without one.
        if (kind > 1) member->curve = full_spline();
    }
    xar_extend(&f->items, 3);
    *xar_extend(&f->groups, 1) = xar_alloc<int>(2, 4);
    // The copy of a frame leaves this array out, which is the one block that the first test
    // subtracts.
    f->runtime[0] = xar_alloc<int>(2, 4);
    return f;
}

entity *full_sketched_text() {
    return make_entity<entity>(ent_sketched_text);
}

const auto makers = {full_spline, full_b_spline,  full_polyline,     full_multiline, full_compcrv,
                     full_datum,  full_dimension, full_picture,      full_cosmetic,  cosmetic_plane_with_text,
                     full_vertex, full_frame,     full_sketched_text};

line_ent *line_of_length(double length) {
    auto *line = make_entity<line_ent>(ent_line);
    line->end2[0] = length;
    return line;
}

} // namespace

// Two owners of one block would release it twice, which ends the program; a block without an owner stays behind.
TEST(EntityCopies, OutliveTheirOriginals) {
    const memory_settings blocks{only_blocks};
    for (const auto make : makers) {
        const std::int64_t before = live_blocks();
        entity *original = make();
        SCOPED_TRACE(get_3d_ent_name(original->type));
        const std::int64_t owned = live_blocks() - before;
        entity *copy = curve_copy(original);
        release_sec_entity(original);
        // The target is full as well, so copy_entity has to release its old contents; what it
        // forgot would show up in the count.
        entity *overwritten = make();
        copy_entity(copy, overwritten);
        release_sec_entity(copy);
        // Is 1 for a frame and 0 for the others. By now just the overwritten entity is left, so
        // the count must equal that of one full entity, less the array that frames don't pass on.
        const std::int64_t run_time_arrays = base_type(overwritten) == ent_frame;
        EXPECT_EQ(live_blocks() - before, owned - run_time_arrays);
        release_sec_entity(overwritten);
        EXPECT_EQ(live_blocks(), before);
    }
}

TEST(EntityCopies, HoldWhatTheirOriginalsHold) {
    entity *original = full_compcrv();
    // curve_copy takes the id along, while copy_entity leaves an overwritten entity its own id.
    original->flip = -1;
    original->id = 5;
    entity *copy = curve_copy(original);
    release_sec_entity(original);
    EXPECT_EQ(copy->flip, -1);
    EXPECT_EQ(copy->id, 5);
    const auto members = xar_elements(entity_as<compcrv>(copy)->members);
    ASSERT_EQ(members.size(), 2);
    EXPECT_EQ(members[1].direction, -1);
    EXPECT_EQ(entity_as<spline>(members[0].curve)->params[1], 0.5);
    EXPECT_THAT(entity_as<polyline_ent>(members[1].curve)->points[2], ElementsAre(7, 8, 9));
    release_sec_entity(copy);
}

// The source is a member of the target, so its contents must be copied before the target's old
// members are released. The outer curve goes from its single member to the 2 members of the inner
// one.
TEST(EntityCopies, MayReplaceWhatOwnsTheOriginal) {
    auto *outer = make_entity<compcrv>(ent_compcrv);
    *xar_extend(&outer->members, 1) = {full_compcrv(), 1, 1};
    copy_entity(outer->members[0].curve, outer);
    EXPECT_EQ(xar_count_func(&outer->members), 2);
    release_sec_entity(outer);
}

TEST(EntityCopies, KeepTheirPlaceAndTheirIdWhenOverwritten) {
    entity *first = nullptr, *last = nullptr, *original = line_of_length(7);
    for (int i = 0; i < 3; ++i)
        link_entity(&first, &last, line_of_length(i), 0);
    // The lines of length 0, 1 and 2 get the ids 0, 1 and 2. After the copy the middle one has
    // length 7, but still the id 1 and its old neighbours.
    assign_ent_ids(first);
    entity *middle = first->next;
    copy_entity(original, middle);
    EXPECT_EQ(entity_as<line_ent>(middle)->end2[0], 7);
    EXPECT_EQ(middle->id, 1);
    EXPECT_EQ(middle->prev, first);
    EXPECT_EQ(middle->next, last);
    release_sec_entity(original);
    release_entity_list(first);
}

TEST(EntityCopies, TextsOfAListReferToCopies) {
    entity *first = nullptr, *last = nullptr;
    for (enttype type : {ent_text, ent_text, ent_circle})
        link_entity(&first, &last, make_entity<entity>(type), 0);
    int outside = 0;
    // value_a can hold the address of another entity. The first text refers to the circle, so its
    // copy must refer to the copied circle; the second refers to something outside the list, and
    // that address must stay as it is.
    entity_as<text>(first)->value_a = reinterpret_cast<std::intptr_t>(last);
    entity_as<text>(first->next)->value_a = reinterpret_cast<std::intptr_t>(&outside);

    entity *copy = copy_entity_list(first);
    EXPECT_EQ(entity_as<text>(copy)->value_a, reinterpret_cast<std::intptr_t>(copy->next->next));
    EXPECT_EQ(entity_as<text>(copy->next)->value_a, reinterpret_cast<std::intptr_t>(&outside));
    EXPECT_EQ(copy->next->next->prev, copy->next);
    EXPECT_EQ(copy->next->next->next, nullptr);
    release_entity_list(first);
    release_entity_list(copy);
}

TEST(EntityCopies, OfShapesNeedTheSameType) {
    line_ent *line = line_of_length(3), *other = line_of_length(4);
    auto *center_line = make_entity<line_ent>(ent_center_line);
    auto *polyline = full_polyline(), *empty = static_cast<entity *>(make_entity<polyline_ent>(ent_polyline));
    line->flip = -1;
    EXPECT_EQ(copy_ent_geom(line, other), 1);
    EXPECT_EQ(other->end2[0], 3);
    EXPECT_EQ(other->flip, -1);
    // A centre line has the same record type as a line, yet the different entity type is enough to
    // refuse the copy.
    EXPECT_EQ(copy_ent_geom(line, center_line), 0);
    EXPECT_EQ(copy_ent_geom(polyline, empty), 0) << "polylines have no such copy";
    for (entity *e : {static_cast<entity *>(line), static_cast<entity *>(other), static_cast<entity *>(center_line),
                      polyline, empty})
        release_sec_entity(e);
}

TEST(EntityCopies, OfImagesKeepTheSmallerPixels) {
    // These buffers lie on the stack, so rls_imbuffer may be given the copy alone. With both 8-bit
    // and 32-bit pixels present, the copy takes the 8-bit ones and leaves the other pointer null.
    std::uint8_t small[6] = {1, 2, 3, 4, 5, 6};
    std::uint32_t large[6] = {};
    std::uint16_t map[6] = {10, 20, 30, 40, 50, 60};
    image original = image_of_six_pixels();
    original.pixels_8 = small;
    original.pixels_32 = large;
    original.color_map = map;
    image *copy;
    copy_image(&original, &copy);
    EXPECT_THAT(std::span(copy->pixels_8, 6), ElementsAreArray(small));
    EXPECT_THAT(std::span(copy->color_map, 6), ElementsAreArray(map));
    EXPECT_EQ(copy->pixels_32, nullptr);
    rls_imbuffer(copy);

    original.pixels_8 = nullptr;
    original.color_map = nullptr;
    original.bits_per_sample = 24; // true colours, without tables
    copy_image(&original, &copy);
    EXPECT_NE(copy->pixels_32, nullptr);
    rls_imbuffer(copy);
}
