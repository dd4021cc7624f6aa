/*
 * Follows entities from allocation to release. Block counts, or replaced release and display
 * functions, show what a release reaches: owned members, lists and images. A test that swaps a
 * global function or service puts the former one back or unbinds it before it ends, since later
 * tests use the same globals. The last two tests turn to the point counts of polylines, multilines
 * and polygons.
 */
#include "geometry/records/entity_life.h"

#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/growable_array.h"
#include "geometry/records/display_services.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/pictures.h"
#include "geometry/sample_entities.h"
#include "support/captured_output.h"
#include "support/memory_settings.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(EntityLife, EveryTypeStartsWithoutLinksAndIdAndLeavesNothingBehind) {
    const memory_settings blocks{only_blocks};
    const std::int64_t before = live_blocks();
    int made = 0;
    for (enttype type = 1; type < ent_base_bits; ++type) {
        entity *e = nullptr;
        // Numbers without a record are skipped, so the count at the end is what notices a type
        // that can no longer be made.
        if (alloc_entity(type, &e)) continue;
        SCOPED_TRACE(get_3d_ent_name(type));
        ++made;
        EXPECT_EQ(e->type, type);
        EXPECT_EQ(e->next, nullptr);
        EXPECT_EQ(get_entity_flip(e), 1);
        EXPECT_EQ(e->id, get_ent_info(e)->functions.init ? -1 : 0);
        EXPECT_EQ(release_sec_entity(e), ent_ok);
    }
    EXPECT_EQ(made, 39); // of 40 types with a row, a wire has no record
    EXPECT_EQ(live_blocks(), before);
}

TEST(EntityLife, TypesWithoutARecordAreNotMade) {
    for (enttype type : {0, 7, 14, 200, int{ent_wire}}) {
        entity *e = nullptr;
        EXPECT_EQ(alloc_entity(type, &e), ent_unsupported) << type;
        EXPECT_EQ(e, nullptr);
    }
}

TEST(EntityLife, ConstructionEntitiesHaveAFontAndAColourOfTheirOwn) {
    auto *line = make_entity<line_ent>(ent_construction | enttype{ent_line});
    EXPECT_EQ(line->gen_info.font, 4);
    EXPECT_EQ(line->gen_info.color, 5);
    release_sec_entity(line);
    auto *label = make_entity<text>(ent_construction | enttype{ent_text});
    EXPECT_EQ(label->height, 0); // where others keep their font and their colour
    release_sec_entity(as_entity(label));
}

TEST(EntityLife, CompositeCurveReleasesOnlyWhatItOwns) {
    // Static, because the lambda must convert to a plain function pointer and so can't capture
    // anything.
    static std::vector<entity *> released;
    entity *owned = make_entity<entity>(ent_line), *borrowed = make_entity<entity>(ent_line);
    auto *curve = make_entity<compcrv>(ent_compcrv);
    *xar_extend(&curve->members, 1) = {borrowed, 1, 0};
    *xar_extend(&curve->members, 1) = {owned, 1, 1};

    // The replacement just records its argument: first the curve, then the member whose third
    // value is 1. The member with 0 stays with the test, which releases it itself.
    const entity_release_function before = set_ent_release_func([](entity *e) { released.push_back(e); });
    release_sec_entity(curve);
    set_ent_release_func(before);
    EXPECT_THAT(released, ElementsAre(curve, owned));
    release_sec_entity(borrowed);
}

TEST(EntityLife, ListsAreReleasedAlongTheirNextLinks) {
    const memory_settings blocks{only_blocks};
    const std::int64_t before = live_blocks();
    entity *first = make_entity<entity>(ent_line);
    first->next = make_entity<entity>(ent_line);
    first->next->next = make_entity<entity>(ent_polygon);
    EXPECT_EQ(release_entity_list(first), ent_ok);
    EXPECT_EQ(live_blocks(), before);
}

TEST(EntityLife, DamagedRecordIsNotReleased) {
    entity damaged = {};
    damaged.type = 200;
    EXPECT_EQ(release_sec_entity(&damaged), ent_impossible);
    // In this mode the same call ends the program with code 2, so it runs in the child process of
    // EXPECT_EXIT, where the changed settings don't reach other tests. The message goes to
    // standard error because the macro matches it there.
    const auto in_debug_mode = [&] {
        print_on_standard_error();
        set_run_mode(5);
        release_sec_entity(&damaged);
    };
    EXPECT_EXIT(in_debug_mode(), ExitedWithCode(2), "release_sec_entity:  unknown entity size");
}

namespace {

image *next_image;
int known_images;

// Hands the image over once; later calls give null, so the first picture made gets it and the
// second none.
void hand_out_image(image **out) {
    *out = std::exchange(next_image, nullptr);
}

} // namespace

TEST(EntityLife, PictureTakesTheImageThatIsHandedOutAndTellsTheDisplay) {
    const display_services before = get_display_services();
    display_services counting = before;
    counting.include_picture = [](image *) { ++known_images; };
    counting.forget_picture = [](image *) { --known_images; };
    set_display_services(counting);
    kov_rebind("assign_img_buffer", hand_out_image);

    next_image = getmem_records<image>();
    auto *picture = make_entity<picture_ent>(ent_picture), *without = make_entity<picture_ent>(ent_picture);
    EXPECT_NE(picture->picture, nullptr);
    EXPECT_EQ(without->picture, nullptr);
    // The picture without an image isn't counted. The copy brings an image of its own, so the
    // count rises to 2, and it falls to 0 once the three are released.
    EXPECT_EQ(known_images, 1);
    picture_ent *copy;
    copy_picture(picture, &copy);
    EXPECT_EQ(known_images, 2);
    for (entity *e : {picture, without, copy})
        release_sec_entity(e);
    EXPECT_EQ(known_images, 0);
    kov_rebind("assign_img_buffer", nullptr);
    set_display_services(before);
}

TEST(Polylines, HaveNoMorePointsThanTheirArrays) {
    const owned<polyline_ent> line = make_polyline({{0, 0}, {1, 0}, {2, 0}});
    const owned<multiline_ent> lines(make_entity<multiline_ent>(ent_multiline));
    xar_resize(&lines->first_points, 3);
    xar_resize(&lines->second_points, 2);
    // The arrays limit the stated count: -1 and 1000 both give the 3 points present, while 1 stays
    // 1. A multiline goes by its shorter array, here 2.
    for (const auto &[stated, of_polyline] : {std::pair{-1, 3}, {1, 1}, {1000, 3}}) {
        line->point_count = lines->point_count = stated;
        EXPECT_EQ(entity_point_count(line.get()), of_polyline);
        EXPECT_EQ(entity_point_count(lines.get()), std::min(of_polyline, 2));
    }
}

TEST(Polygons, CloseWhereTheyBeginInThePlane) {
    const struct {
        vector last;
        int count;
    } cases[] = {{{0, 0, 5}, 3}, {{1e-10, 0, 0}, 3}, {{1, 0, 0}, 4}};
    // close_polygon repeats the first corner unless the last one already lies there in x and y. A
    // z of 5 doesn't count as a gap, nor does 1e-10 in x, but 1 does, and a fourth point is added.
    for (const auto &[last, count] : cases) {
        const vector corners[] = {{0, 0, 0}, {3, 4, 1}, {last[0], last[1], last[2]}};
        polygon_ent *polygon = nullptr;
        alloc_init_polygon(corners, 3, nullptr, -1, &polygon);
        close_polygon(polygon);
        EXPECT_EQ(entity_point_count(polygon), count);
        outline box;
        EXPECT_EQ(polygon_outline(polygon, box), ent_ok);
        EXPECT_EQ(box[3], 3);
        release_sec_entity(polygon);
    }
}
