#include "geometry/records/frames.h"

#include "base/growable_array.h"
#include "geometry/records/entity_life.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(Frames, LeaveBorrowedCurvesToTheirOwners) {
    spline *lent = alloc_spline();
    frame *f = alloc_frame();
    *xar_extend(&f->members, 1) = {0.2, 0.6, {}, lent, {}, 3, frame_member_borrowed};
    *xar_extend(&f->members, 1) = {0.6, 1, {}, alloc_spline(), {}, 4, 0};
    frame *copy = duplicate_frame(f);
    EXPECT_EQ(copy->members[0].curve, lent);
    EXPECT_NE(copy->members[1].curve, f->members[1].curve);
    EXPECT_EQ(copy->members[1].start, 0.6);
    release_frame(f);
    release_frame(copy);
    EXPECT_EQ(lent->type, ent_spline);
    release_spline(lent);
}

TEST(Frames, ListsAreCutBeforeTheyAreReleased) {
    frame *first = alloc_frame(), *copy;
    first->next = alloc_frame();
    first->next->prev = first;
    copy_frame_list(first, &copy);
    EXPECT_EQ(copy->next->prev, copy);
    release_frame_list(entity_as<frame>(first->next));
    EXPECT_EQ(first->next, nullptr);
    release_frame_list(first);
    release_frame_list(copy);
}
