/*
 * Clips segments, entity lists and single entities against one box and checks what is left of
 * them. The entities are released from their owners before they are clipped, because clipping may
 * replace them, and the resulting list is freed as a whole from its first entity. Where the exact
 * pieces aren't fixed, the tests add up lengths instead of comparing pieces one by one.
 */
#include "base/growable_array.h"
#include "geometry/records/entity_lists.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/clipping.h"
#include "math/samples.h"

using namespace testing;

namespace {

const outline box = {0, 0, 7, 10, 10, 8}; // its z doesn't count

} // namespace

TEST(Clipping, SegmentKeepsWhatLiesInside) {
    const struct {
        vector start, end;
        int remains;
        vector clipped_start, clipped_end;
    } cases[] = {
        {{-5, 5, 0}, {15, 5, 20}, 1, {0, 5, 5}, {10, 5, 15}}, // through it, with its z
        {{1, 1}, {2, 2}, 1, {1, 1}, {2, 2}},
        {{5, 5}, {5, 20}, 1, {5, 5}, {5, 10}},
        {{-1, 1}, {1, -1}, 0, {}, {}}, // touches a corner
        {{-2, 9}, {2, 13}, 0, {}, {}}, // its box overlaps
        {{5, 5, 0}, {5, 5, 9}, 0, {}, {}},
    };
    for (const auto &one : cases) {
        // In the first case x runs from -5 to 15, so the edges at 0 and 10 are met after a quarter
        // and three quarters of the way, where z is 5 and 15.
        vector start, end;
        const outline before = {box[0], box[1], box[2], box[3], box[4], box[5]};
        ASSERT_EQ(clip_line_to_box(one.start, one.end, start, end, box), one.remains);
        EXPECT_THAT(box, ElementsAreArray(before));
        if (!one.remains) continue;
        EXPECT_THAT(start, near(one.clipped_start));
        EXPECT_THAT(end, near(one.clipped_end));
    }
}

TEST(Clipping, ListKeepsItsOrderWithPiecesInThePlaceOfCurves) {
    entity *first = nullptr, *last = nullptr;
    entity *const inside = make_circle({5, 5}, 1).release();
    for (entity *e : {as_entity(make_circle({30, 5}, 1).release()), as_entity(make_line({-5, 5}, {5, 5}).release()),
                      as_entity(make_circle({10, 5}, 2).release()), inside})
        link_entity(&first, &last, e, 0);
    clip_entlist_to_outline(&first, box);

    EXPECT_THAT(entity_as<line_ent>(first)->end1, ElementsAre(0, 5, 0));
    double length = 0;
    const entity *e = first->next;
    for (; e && e->type == ent_line; e = e->next) {
        const line_ent *line = entity_as<line_ent>(e);
        // Reading e->next needs no check for null here, because the circle inside the box must
        // follow the last piece.
        EXPECT_EQ(e->next->prev, e);
        EXPECT_LE(std::max(line->end1[0], line->end2[0]), 10);
        length += dist(line->end1, line->end2);
    }
    EXPECT_NEAR(length, 2 * 3.14159, 0.1); // half of the circle
    EXPECT_EQ(e, inside);
    EXPECT_EQ(e->next, nullptr);
    release_entity_list(first);
}

namespace {

// What a call leaves on the stack is found there by the next one.
[[gnu::noinline]] void leave_on_stack(int value) {
    // Nothing reads these words, and volatile keeps the writes from being optimized away.
    volatile int words[4000];
    for (volatile int &word : words)
        word = value;
}

// Measures from end to end, which is the length of an entity only if it is straight.
double total_length(const entity *first) {
    double sum = 0;
    for (const entity *e = first; e; e = e->next)
        sum += dist(eval(e, 0).point, eval(e, 1).point);
    return sum;
}

} // namespace

TEST(Clipping, EveryStraightPieceInsideIsKept) {
    const std::initializer_list<point_values> square = {{5, 5}, {20, 5}, {20, 8}, {5, 8}, {5, 5}};
    owned<compcrv> chain = make_compcrv({});
    for (const point_values *corner = square.begin() + 1; corner != square.end(); ++corner)
        *xar_extend(&chain->members, 1) = {make_line(corner[-1], *corner).release(), 1, 1};
    for (entity *e : {as_entity(make_polyline(square).release()), as_entity(chain.release())}) {
        entity *last;
        leave_on_stack(1);
        ASSERT_EQ(clip_entity_to_outline(&e, &last, box), 0);
        // The box ends at x = 10, so 5 remains of the lower and of the upper side, the left side
        // of 3 is whole and the right one at x = 20 is gone.
        EXPECT_NEAR(total_length(e), 5 + 5 + 3, 1e-9);
        EXPECT_EQ(last->next, nullptr);
        release_entity_list(e);
    }
}

TEST(Clipping, Helpers) {
    double t = 1.0000001, a, b, c;
    EXPECT_TRUE(correct_parameter(&t));
    EXPECT_EQ(t, 1);
    EXPECT_FALSE(correct_parameter(&t));

    const vector p = {1, 2}, q = {5, 4}, above_p = {1, 2, 5};
    mid_perp2d(p, q, &a, &b, &c);
    EXPECT_EQ(a * 3 + b * 3, c); // their middle
    // The points differ by 5 in z alone and still agree, so z plays no part in this comparison.
    EXPECT_EQ(compare_points(p, above_p, 0), points_agree);
    EXPECT_EQ(compare_points(p, q, 3), points_differ);
}
