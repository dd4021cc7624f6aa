/*
 * Records clumps into the display list of a window, plays them on a test device and compares pixel
 * counts, handles and list links. Most tests go through add, which records one clump of lines
 * under a key and returns its handle, and drawn, which plays the list and counts the pixels. The
 * device keeps its picture until it is taken, so the order of playing, erasing and taking matters.
 * Clumps of equal line count give equal pixel counts, which is why many checks compare multiples.
 */
#include "graphics/displaylist/clumps.h"

#include "base/growable_array.h"
#include "base/trap_stack.h"
#include "graphics/displaylist/clump_space.h"
#include "graphics/displaylist/list_window.h"
#include "graphics/displaylist/validity.h"
#include "math/matrix4.h"

#include <random>
#include <vector>

namespace {

constexpr int all = -1;

class DisplayListClumps : public ListWindow {
protected:
    // As many lines as wanted, side by side at a place that belongs to the key.
    dl_clump_ref *add(int key, int line_count = 1) {
        dl_clump_ref *entry = start_clump(shown, 0, key, 0, 0, 0);
        for (int i = 0; i < line_count; ++i) {
            const double x = 10 + 20 * key, y = 50 + 2 * i;
            const vector from = {x, y, 0}, to = {x + 10, y, 0};
            set_color(5 + i % 3);
            putlin(window, from, to);
        }
        end_clump(&entry);
        return entry;
    }
    int drawn() {
        // Throws away what the device holds already, so that only the playback is counted.
        device.take();
        EXPECT_EQ(entity_disp_list_playback(shown, 0), 0);
        return device.take().count();
    }
    disp_list *list() { return find_list(shown, dl_id::highlighted, 0)->list; }
};

TEST_F(DisplayListClumps, AreDrawnFoundRecoloredAndDeletedAlone) {
    const int graphics_type = *window->graphics_type;
    dl_clump_ref *first = add(1), *const second = add(2), *const third = add(3);
    EXPECT_EQ(*window->graphics_type, graphics_type);
    const int all_three = drawn();
    int bytes = 0;
    EXPECT_EQ(disp_list_size(list(), &bytes, nullptr, nullptr), 0);
    // Each clump has one line, so all three are as long as the first.
    EXPECT_EQ(bytes, 3 * first->start->data<dl_clump_start_data>()->used_size);
    EXPECT_GT(all_three, 0);
    EXPECT_EQ(get_clump_address(shown, dl_id::highlighted, 2, all, all, all), second);

    device.take();
    EXPECT_EQ(display_clump(shown, dl_id::highlighted, &second, 1, 0), 0);
    EXPECT_EQ(3 * device.take().count(), all_three);

    set_color(9);
    EXPECT_EQ(update_clump_attributes(shown, dl_id::highlighted, &third, 1), 0);
    EXPECT_EQ(delete_clump(shown, dl_id::highlighted, &first, 1), 0);
    // Deleting by handle clears the handle too. Deleting through the list, as below, leaves it
    // with an empty start.
    EXPECT_EQ(first, nullptr);
    EXPECT_EQ(3 * drawn(), 2 * all_three);
    EXPECT_EQ(process_clump_entity_list(shown, dl_id::highlighted, delete_clumps, all, all, all, all, 0, nullptr,
                                        nullptr, nullptr),
              0);
    EXPECT_EQ(list()->first_clump, nullptr);
    EXPECT_EQ(second->start, nullptr); // its handle is still there
}

TEST_F(DisplayListClumps, CanHaveAColourOfTheirOwn) {
    constexpr int own = 9;
    dl_clump_ref *const first = add(1);
    add(2);
    const int both = drawn();
    const auto count_own = [&] {
        entity_disp_list_playback(shown, 0);
        // Doubled, because one of two equal clumps has this colour and so makes up half the
        // picture. The colours that add uses are 5 to 7, so 9 can come only from the override.
        return 2 * std::ranges::count(device.take().pixels, own);
    };
    EXPECT_EQ(set_clump_override_attributes(shown, dl_id::highlighted, &first, 1, own), 0);
    EXPECT_EQ(count_own(), both); // the other one has its colour still
    entity_disp_list_playback(shown, 0);
    entity_disp_list_playback(shown, erase_clumps);
    EXPECT_EQ(device.take().count(), 0);
    EXPECT_EQ(set_clump_override_attributes(shown, dl_id::highlighted, &first, 1, -1), 0);
    EXPECT_EQ(count_own(), 0);
}

TEST_F(DisplayListClumps, AreDrawnWhenTheyHaveOnlyText) {
    dl_clump_ref *entry = start_clump(shown, 0, 1, 0, 0, 0);
    constexpr vector place = {300, 300, 0};
    set_text_color(5);
    horwchar(place, L"name", 1);
    end_clump(&entry);
    EXPECT_GT(drawn(), 0);
}

TEST_F(DisplayListClumps, AreErasedAndMoved) {
    add(1, 3);
    const int before = drawn();
    entity_disp_list_playback(shown, 0);
    EXPECT_EQ(device.shown().count(), before);
    entity_disp_list_playback(shown, erase_clumps);
    EXPECT_EQ(device.take().count(), 0);

    const vector offset = {300, 0, 0};
    // The view shifts by the same 300 as the offset, so the picture left by the move and the one
    // played anew must agree.
    shown->view_matrix[12] += 300;
    EXPECT_EQ(process_clump_entity_list(shown, dl_id::highlighted, move_clumps, all, all, all, all, 0, offset, nullptr,
                                        nullptr),
              0);
    const picture moved = device.take();
    EXPECT_EQ(moved.count(), before);
    entity_disp_list_playback(shown, 0);
    EXPECT_EQ(device.take(), moved);
    // The line of key 1 ends at 10 + 20 + 10 = 40, and 300 further is 340.
    EXPECT_GE(list()->box[3], 340); // where it is looked for
}

TEST_F(DisplayListClumps, AreRecordedAnewWhereTheyCannotFollowTheView) {
    constexpr matrix4 turned = {0.8, 0, -0.6, 0, 0, 1, 0, 0, 0.6, 0, 0.8, 0, 0, 0, 0, 1},
                      in_perspective = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, -0.001, 0, 0, 0, 1},
                      moved = {1, 0, 0, 0, 0, 1, 0, 0, -0.02, 0, 1, -0.001, 20, 0, 0, 1},
                      turned_in_perspective = {0.8, 0, -0.6, 0.0006, 0, 1, 0, 0, 0.6, 0, 0.8, -0.0008, 0, 0, 0, 1};
    // A recording follows the view as long as entries 3, 7 and 11 of the matrix stay the same.
    // They are 0, 0 and -0.001 in both in_perspective and moved, so the latter follows. In
    // turned_in_perspective they are 0.0006, 0 and -0.0008, and in the last step zeros again, so
    // both need a new recording.
    const struct {
        const double *view;
        bool follow;
    } steps[] = {
        {turned, true}, {in_perspective, false}, {moved, true}, {turned_in_perspective, false}, {turned, false}};
    for (const bool asks_first : {false, true}) {
        add(1);
        for (const auto &[view, follow] : steps) {
            copy_matrix4(view, shown->view_matrix);
            // That a list can't follow shows in either way: by asking, or by a playback that
            // returns nonzero.
            const bool is_there = asks_first ? is_entity_disp_list_valid(shown) : !entity_disp_list_playback(shown, 0);
            EXPECT_EQ(is_there, follow);
            if (!is_there) add(1);
            EXPECT_GT(drawn(), 0);
            // The outdated clump has to be gone, not kept beside the new one.
            EXPECT_EQ(list()->first_clump, list()->last_clump);
        }
        invalidate_entity_disp_list(shown);
    }
}

TEST_F(DisplayListClumps, TakeTheSpaceOfThoseThatWentBefore) {
    std::mt19937 random(7);
    std::vector<std::pair<int, dl_clump_ref *>> there;
    std::size_t blocks = 0;
    for (int step = 0; step < 3000; ++step) {
        // Once there are 20 clumps, their number stays between 19 and 31, so space keeps coming
        // free for new ones of 1 to 40 lines.
        if (there.size() < 20 || random() % 2) {
            if (there.size() > 30) continue;
            const int lines = 1 + random() % 40;
            there.push_back({lines, add(1 + random() % 30, lines)});
            ASSERT_TRUE(there.back().second->start);
        } else {
            const std::size_t which = random() % there.size();
            ASSERT_EQ(delete_clump(shown, dl_id::highlighted, &there[which].second, 1), 0);
            there.erase(there.begin() + which);
        }
        if (step == 1000) blocks = xar_count_func(&list()->blocks);
    }
    // With so few clumps alive at a time, the later steps must get by with at most four more
    // blocks.
    EXPECT_LE(xar_count_func(&list()->blocks), blocks + 4);
    int count = 0;
    for (const dl_token *clump = list()->first_clump; clump; clump = clump->data<dl_clump_start_data>()->next)
        ++count;
    EXPECT_EQ(count, there.size());
}

TEST_F(DisplayListClumps, EndWhenAnErrorIsRaisedInThem) {
    const int graphics_type = *window->graphics_type;
    EXPECT_EQ(trp_run(trap_memory_error,
                      [&] {
                          start_clump(shown, 0, 1, 0, 0, 0);
                          // The error comes while the clump is open, and end_clump is never
                          // reached. Handling the error has to end it, so that the graphics type
                          // is back and the next clump can start.
                          trp_execute(trap_memory_error);
                      }),
              1);
    trp_rm_trap();
    EXPECT_EQ(*window->graphics_type, graphics_type);
    EXPECT_TRUE(add(2)->start);

    constexpr matrix4 moved = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 9, 9, 0, 1};
    // With a matrix of its own on the stack, the test would see a clump ended twice as a lower
    // top.
    const pushed_view_matrix outer(window, moved);
    const int top = window->matrices.top;
    trp_run(trap_memory_error, [&] {
        add(3);
        trp_execute(trap_memory_error);
    });
    trp_rm_trap();
    EXPECT_EQ(window->matrices.top, top); // a clump that is finished has nothing to end
}

} // namespace
