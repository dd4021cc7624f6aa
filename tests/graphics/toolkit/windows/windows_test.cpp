/*
 * Windows are made, shown, grouped, resized, turned into icons and deleted, and the records are
 * inspected after each step. A graph_window is a single drawing window with its viewports, while a
 * kov_window is a bundle of those that show the same object. Giving a window an object with
 * occupy_window and then calling merge_kov_window_bundles is what brings equal ones into one
 * bundle. Tests that call use_device work with a fake device that records what it is told and can
 * refuse a window. The last suite applies random operations and checks the agreement of all these
 * records.
 */
#include "graphics/toolkit_windows.h"

#include "base/function_registry.h"
#include "base/growable_array.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/toolkit/windows/current.h"
#include "graphics/toolkit/windows/deletion.h"
#include "graphics/toolkit/windows/iconify.h"
#include "graphics/toolkit/windows/record_access.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/toolkit/windows/viewports.h"
#include "graphics/view_calls.h"
#include "support/captured_output.h"

#include <algorithm>
#include <array>
#include <random>
#include <set>

namespace {

using testing::ElementsAre;

class Viewports : public ToolkitWindows {
protected:
    // Follows the list of the current window in its own order, so that a wrong link shows as well
    // as a missing viewport.
    std::vector<int> ids() {
        std::vector<int> found;
        for (const viewport *v = get_first_viewport(get_current_window_ptr()); v; v = v->next)
            found.push_back(v->id);
        return found;
    }
    viewport *at(int id) { return get_viewport_address(get_current_window_address()->id, id); }
};

TEST_F(Viewports, LeaveADefaultOneWhenTheLastIsDeleted) {
    kov_window *const window = get_current_window_ptr();
    const outline area = {10, 10, 0, 20, 20, 0};
    EXPECT_EQ(add_viewport(window, {.area = area, .value = 5}), 1);
    EXPECT_EQ(add_viewport(window), 2);
    const vector point = {15, 15, 0};
    EXPECT_EQ(get_viewport_id(point), 0);
    set_current_viewport_id(1);
    // Viewport 1 is the current one, so its deletion moves the choice to 0; when 0 goes, the
    // choice falls on 2.
    EXPECT_EQ(delete_viewport(window, at(1)), 0);
    EXPECT_EQ(get_current_viewport_id(), 0);
    EXPECT_EQ(delete_viewport(window, at(0)), 0);
    EXPECT_EQ(get_current_viewport_id(), 2);
    EXPECT_EQ(delete_viewport(window, at(2)), 0);
    // The viewport with id 2 was the last, and the one with id 0 was made in its place: a window
    // is never left without any.
    EXPECT_THAT(ids(), ElementsAre(0));
    // Deletion answers 0 when it succeeds, so a null view is reported by a nonzero code.
    EXPECT_EQ(delete_viewport_of_view(nullptr), 4);
}

TEST_F(Viewports, KeepTheirSubViewportsInAChain) {
    kov_window *const window = get_current_window_ptr();
    add_sub_viewport(window, at(0), {});
    add_sub_viewport(window, at(0), {});
    // The parent points to its first sub viewport only, and the others are reached through
    // next_at_level.
    EXPECT_EQ(at(0)->first_sub_viewport, at(1));
    EXPECT_EQ(at(1)->next_at_level, at(2));
    delete_viewport(window, at(1));
    EXPECT_EQ(at(0)->first_sub_viewport, at(2));
    // Deleting the parent does not delete the sub viewport that is left, which would otherwise
    // keep a pointer to a record that is gone.
    delete_viewport(window, at(0));
    EXPECT_EQ(at(2)->parent, nullptr);
}

TEST_F(Viewports, MayShowTheEditViewWhichGoesWithItsWindow) {
    kov_window *const window = make_window(), *const child = make_window();
    set_window_class_attributes(child, window, window_class::related, 1);
    view *edited, *of_child;
    // The result is 1 when the view had to be made and 0 when it existed already. The related
    // child gets the view of its parent, so both pointers are equal.
    EXPECT_EQ(kovwindow_editview(window, &edited), 1);
    EXPECT_EQ(kovwindow_editview(child, &of_child), 0);
    EXPECT_EQ(of_child, edited);
    add_viewport(window, {.kind = 0, .shown = edited});
    add_viewport(window, {.kind = 0, .shown = edited});
    // One of two viewports that show the view is deleted, and then a window that shares it.
    // Neither may take the view away while the other viewport of the first window needs it.
    delete_viewport(window, get_window_current_viewport(window));
    kov_rid_edit_window(child);
    EXPECT_EQ(kovwindow_get_view(window), edited);
    kov_exit_window(window);
    EXPECT_EQ(kovwindow_get_view(window), nullptr);
}

TEST_F(Viewports, AreSharedByRelatedWindows) {
    graph_window *const parent = drawing_window(get_current_window_ptr()), *const child = drawing_window(make_window());
    set_window_class_attributes(child, parent, window_class::related, 1);
    EXPECT_EQ(child->first_viewport, parent->first_viewport);
    // Restarting the viewports of one related window must not give it a list of its own, or the
    // two would drift apart.
    restart_window_viewports(child);
    EXPECT_EQ(child->first_viewport, parent->first_viewport);
    EXPECT_EQ(child->current_viewport, parent->current_viewport);
    EXPECT_TRUE(windows_related_by_class(parent, child, window_class::related));
    kov_rid_edit_window(child);
    // The list is still in use by the parent when the child goes, so reading the current viewport
    // here would fail if it had been released.
    EXPECT_EQ(parent->current_viewport->id, 0);
}

class Bundles : public ToolkitWindows {
protected:
    // Two windows in one bundle.
    static std::pair<graph_window *, graph_window *> make_pair_of_windows() {
        graph_window *const first = drawing_window(occupy_window(make_window(), 3, L"a"));
        graph_window *const second = drawing_window(occupy_window(make_window(), 3, L"a"));
        merge_kov_window_bundles();
        return {first, second};
    }
};

TEST_F(Bundles, HoldTheWindowsThatShowOneObject) {
    kov_window *const first = occupy_window(make_window(), 3, L"bracket");
    kov_window *const second = occupy_window(make_window(), 3, L"plate");
    graph_window *const moved = drawing_window(second);
    // Names of objects are compared without regard to case.
    EXPECT_EQ(which_window(3, L"BRACKET"), first);
    EXPECT_NE(first, second);

    occupy_window(moved, 3, L"BRACKET");
    // The window moves into the bundle that stood first, and with no window left for the plate,
    // the search for it finds nothing.
    EXPECT_EQ(merge_kov_window_bundles(), first);
    ASSERT_EQ(xar_count_func(&first->members), 2);
    EXPECT_EQ(occupy_window(moved, 3, L"bracket"), first);
    EXPECT_EQ(which_window(3, L"PLATE"), nullptr);

    enter_window(moved);
    add_viewport(moved);
    // Leaving a bundle has three effects: the window gets a bundle of its own, the viewports added
    // for the old object go, and the old bundle has to choose another drawing window.
    kov_window *const own = occupy_window(moved, 4, L"bolt");
    EXPECT_EQ(get_first_viewport(moved)->next, nullptr) << "it still has a viewport of the object before";
    EXPECT_NE(own, first);
    EXPECT_EQ(xar_count_func(&first->members), 1);
    EXPECT_NE(first->drawing, moved) << "the bundle still names the window that left it";
}

TEST_F(Bundles, AreMergedWithAllTheirWindows) {
    graph_window *const a = drawing_window(occupy_window(make_window(), 3, L"a"));
    graph_window *const b = drawing_window(occupy_window(make_window(), 3, L"b"));
    graph_window *const c = drawing_window(occupy_window(make_window(), 3, L"b"));
    merge_kov_window_bundles();
    ASSERT_EQ(kov_window_from_drawing_window(b), kov_window_from_drawing_window(c));
    // The whole bundle of b gets the new object, so c, which is not named here, must follow to the
    // bundle of a.
    occupy_all_windows(b, 3, L"A");
    merge_kov_window_bundles();
    for (graph_window *const window : {b, c})
        EXPECT_EQ(kov_window_from_drawing_window(window), kov_window_from_drawing_window(a));
}

TEST_F(Bundles, LoseTheWindowThatIsDeletedAndNoOther) {
    const auto [kept, gone] = make_pair_of_windows();
    kov_window *const bundle = kov_window_from_drawing_window(kept);
    enter_window(kept);
    // The id is kept because the record behind gone may not be read after the deletion.
    const int id = gone->id;
    EXPECT_EQ(kov_rid_edit_window(gone), 1);
    EXPECT_FALSE(is_window_id_valid(id));
    EXPECT_EQ(bundle->drawing, kept);
    EXPECT_EQ(get_current_window_address(), kept);
}

// The address of the list and the id to stop at arrive as plain words. The id is read through
// bundle->drawing, so the walk has to make each window the drawing one before it calls.
std::intptr_t note_id(kov_window *bundle, std::intptr_t list, std::intptr_t stop_at, std::intptr_t, std::intptr_t,
                      std::intptr_t, std::intptr_t) {
    reinterpret_cast<std::vector<int> *>(list)->push_back(bundle->drawing->id);
    return bundle->drawing->id == stop_at;
}

TEST_F(Bundles, AreWalkedWindowByWindow) {
    const auto [a, b] = make_pair_of_windows();
    kov_window *const bundle = kov_window_from_drawing_window(a);
    enter_base_window();
    std::vector<int> visited;
    // The four words that are not given are zero.
    const std::intptr_t words[6] = {reinterpret_cast<std::intptr_t>(&visited), a->id};
    // This walk ends at the first result that is not zero, so only a is noted, and it enters the
    // earlier window again.
    EXPECT_EQ(kov_window_operation(bundle, note_id, words), 1);
    EXPECT_THAT(visited, ElementsAre(a->id));
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
    // This walk ignores the results and visits both windows.
    kov_window_simple_operation(bundle, note_id, words);
    EXPECT_THAT(visited, ElementsAre(a->id, a->id, b->id));
    // This one also stops at a, but leaves it as the current window in place of going back.
    EXPECT_EQ(kov_window_select_entry(bundle, note_id, words), 1);
    EXPECT_EQ(get_current_window_address(), a);
}

std::intptr_t delete_bundle(kov_window *bundle, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                            std::intptr_t, std::intptr_t) {
    return kov_window_delete(bundle);
}

TEST_F(Bundles, MayBeDeletedByWhatIsCalledForTheirWindows) {
    const std::intptr_t words[6] = {};
    // Generic, because each lambda passed below has its own type. A new pair is made for each
    // walk, as the one before has been deleted.
    const auto delete_in = [&](auto operation) {
        const auto [a, b] = make_pair_of_windows();
        // A second viewport gives the walk over viewports something to go on to after the bundle
        // has been deleted under it.
        add_viewport(a);
        // Both windows are gone after the operation, so their ids must be read before it.
        const int first = a->id, second = b->id;
        operation(kov_window_from_drawing_window(a));
        EXPECT_FALSE(is_window_id_valid(first) || is_window_id_valid(second));
    };
    delete_in([&](kov_window *bundle) { kov_window_operation(bundle, delete_bundle, words); });
    delete_in([&](kov_window *bundle) { kov_window_simple_operation(bundle, delete_bundle, words); });
    delete_in([&](kov_window *bundle) {
        const auto delete_window = [](kov_window *shown, viewport *, const std::intptr_t *) -> std::intptr_t {
            return kov_window_delete(shown);
        };
        kov_window_viewport_operation(bundle, delete_window, words);
    });
}

TEST_F(Bundles, OfSpecialWindowsStayAlone) {
    // The message window shows the same object as an ordinary one, yet the merge finds nothing to
    // join and answers null.
    kov_window *const messages = occupy_window(get_message_window_ptr(), 3, L"a");
    occupy_window(make_window(), 3, L"a");
    EXPECT_EQ(merge_kov_window_bundles(), nullptr);
    EXPECT_EQ(get_message_window_ptr(), messages);
}

TEST_F(Bundles, DrawInTheSameWindowAfterAnotherOneWasResized) {
    use_device();
    const auto [drawing, resized] = make_pair_of_windows();
    // This makes drawing the one in which the bundle draws. Going to the base window then leaves
    // that choice in the bundle, where resizing the other member could disturb it.
    enter_window(drawing);
    enter_base_window();
    const resize_record request = {
        .id = resized->id, .kind = 2, .width = 300, .height = 200, .x = 1, .y = 1, .redraw = 1};
    resize_window(&request);
    EXPECT_EQ(kov_window_from_drawing_window(drawing)->drawing, drawing);
}

TEST_F(Bundles, MayBeDeletedInTheLastCallForTheirData) {
    const window_data data = {[](kov_window *bundle, std::intptr_t, int, const std::intptr_t *) {
                                  // The last call itself deletes the data and then the window.
                                  // Either would start the last call again if the record were
                                  // still attached, so it has to be detached before the function
                                  // is called.
                                  kov_delete_window_data(bundle);
                                  return kov_rid_edit_window(bundle);
                              },
                              {}};
    // The plus sign turns the lambda into a plain function pointer, so that both elements of the
    // list have one type.
    for (const auto end : {kov_delete_window_data, +[](kov_window *bundle) { return kov_rid_edit_window(bundle); }}) {
        kov_window *const bundle = make_window();
        const int id = get_window_id(bundle);
        kov_add_window_data(bundle, &data);
        end(bundle);
        EXPECT_FALSE(is_window_id_valid(id));
    }
}

TEST_F(Bundles, TakeOneRecordOfDataAndGiveItItsLastCall) {
    static std::vector<int> events;
    events.clear();
    const window_data data = {[](kov_window *, std::intptr_t, int event, const std::intptr_t *words) {
                                  events.push_back(event * 10 + static_cast<int>(words[0]));
                                  return 0;
                              },
                              {7}};
    kov_window *const bundle = make_window();
    EXPECT_EQ(kov_add_window_data(bundle, &data), 0);
    // A bundle has one record at a time, and a second one is refused with 26 and does not replace
    // the first.
    EXPECT_EQ(kov_add_window_data(bundle, &data), 26);
    kov_execute_window_data(bundle, 1);
    kov_rid_edit_window(bundle);
    // An event is noted as ten times its number plus the word 7: the call asked for gives 17, and
    // the deletion gives 27 as the last call.
    EXPECT_THAT(events, ElementsAre(17, 27));
}

class WindowLife : public ToolkitWindows {};

TEST_F(WindowLife, EndsWithTheIdsOfOrdinaryWindowsButSpecialOnesHaveTheirOwn) {
    // Windows are made until none is left to be had, at id 10.
    while (make_window()) {
    }
    // The result is the highest id in use and no count: deleting window 9 below leaves it at 10,
    // and deleting window 10 then drops it to 8.
    EXPECT_EQ(get_number_windows(), 10);
    kov_window *const conversion = make_window(7);
    ASSERT_NE(conversion, nullptr);
    // The conversion window has an id beyond the ordinary ones, so it can be made although those
    // are used up.
    EXPECT_EQ(get_conversion_window(), 11);
    EXPECT_EQ(kov_create_window("MESSAGES", 2, nullptr), -1);
    kov_rid_edit_window(conversion);
    EXPECT_EQ(get_conversion_window(), -1);
    kov_rid_edit_window(get_window_address(9));
    EXPECT_EQ(get_number_windows(), 10);
    kov_rid_edit_window(get_window_address(10));
    EXPECT_EQ(get_number_windows(), 8);
}

// Counts the frame, stores the address of the fake device as its handle, and returns 1, the last
// operand of the comma expression. The handle only needs to differ from null, as delete_frame does
// not read through it.
unsigned long make_frame(int, int, int, int, uif_component **frame) {
    return ++the_device().frames, *frame = reinterpret_cast<uif_component *>(&the_device()), 1;
}
// Returns the count before it is lowered, which is nonzero as long as there was a frame.
int delete_frame(uif_component *) {
    return the_device().frames--;
}

TEST_F(WindowLife, LeavesNothingOfAWindowThatTheDeviceRefuses) {
    use_device();
    bound::toolkit_create_window_frame_func.rebind(make_frame);
    bound::toolkit_delete_window_frame_func.rebind(delete_frame);
    // A refusal is used up by one attempt, which is why the next make_window succeeds without a
    // reset. The same holds for the sub window below.
    the_device().refuses = 1;
    EXPECT_EQ(make_window(), nullptr);
    // The frame is made before the window is refused, so the failed attempt has to delete it
    // again.
    EXPECT_EQ(the_device().frames, 0);
    // With no functions bound, the windows that follow are made without frames.
    bound::toolkit_create_window_frame_func.rebind(nullptr);
    bound::toolkit_delete_window_frame_func.rebind(nullptr);
    EXPECT_FALSE(is_window_id_valid(2));
    EXPECT_NE(make_window(), nullptr);
    const double place[] = {100, 50, 10, 10};
    the_device().refuses = 1;
    EXPECT_EQ(create_sub_window(2, place), nullptr);
    ASSERT_NE(create_sub_window(2, place), nullptr);
    // The id is taken now, because deleting the outer window also ends this one and its record.
    const int inner = get_current_window_address()->id;
    EXPECT_EQ(get_window_address(inner)->parent_id, 2);
    kov_rid_edit_window(get_window_address(2)); // and the window in it
    EXPECT_FALSE(is_window_id_valid(inner));
}

TEST_F(WindowLife, KeepsTheIdOfTheConversionWindowFree) {
    const double place[] = {100, 50, 10, 10};
    ASSERT_NE(create_sub_window(0, place), nullptr);
    set_create_train_text_window(0);
    ASSERT_NE(make_window(), nullptr);
    ASSERT_NE(make_window(7), nullptr);
    // The id is 11 although lower ones are still free, so it does not depend on how many windows
    // there are.
    EXPECT_EQ(get_conversion_window(), 11);
}

TEST_F(WindowLife, BecomesRealOnceThereAreGraphics) {
    graph_window *const window = get_window_address(0);
    // Without a device the window exists only as a record, but with a size, so that matrices can
    // be computed from it.
    EXPECT_EQ(window->creation, creation_state::waits_for_device);
    EXPECT_EQ(window->canvas.width, 1000);
    use_device();
    EXPECT_EQ(window->creation, creation_state::waits_for_refresh);
    // The upper edge of the world is converted to pixel 0, as pixels are counted downwards and the
    // world upwards.
    vector top = {0, window->canvas.world_height, 0};
    point_x_matrix4(window->pixel, top, top);
    EXPECT_NEAR(top[1], 0, 1e-9);
}

TEST_F(WindowLife, EmptiesTheBaseWindowInPlaceOfDeletingIt) {
    occupy_window(get_base_window_ptr(), 5, L"part");
    graph_window *const base = get_window_address(0);
    // Both matrices are set, since a previous one that survived would bring the old zoom into the
    // emptied window.
    base->pan_zoom[0] = base->previous_pan_zoom[0] = 4;
    EXPECT_EQ(kov_rid_edit_window(base), 1);
    EXPECT_EQ(kov_rid_edit_window(base), 1); // as often as the user likes
    ASSERT_TRUE(is_window_id_valid(0));
    EXPECT_FALSE(taken_window(base));
    EXPECT_EQ(base->pan_zoom[0], 1);
    EXPECT_EQ(base->previous_pan_zoom[0], 1);
    EXPECT_EQ(get_base_window_ptr()->drawing, base);
    // The message window is neither deleted nor emptied, and the refusal is 0.
    EXPECT_EQ(kov_rid_edit_window(get_message_window_ptr()), 0);
}

// The trail gets the user's last command.
TEST_F(WindowLife, EndsWithACommandOfTheUserWhoClosesTheFrame) {
    EXPECT_EQ(abort_edit_window(get_base_window_ptr()), 1);
    EXPECT_STREQ(get_last_user_command(), "Exit");
    // The command would otherwise still wait at the top when the next test begins.
    kovmenu_clear_top_command();
}

TEST_F(WindowLife, GoesOnWhenAViewOfTheSameObjectIsClosed) {
    graph_window *const base = get_window_address(0), *const view = drawing_window(make_window());
    for (graph_window *const each : {base, view})
        occupy_window(each, 3, L"a");
    merge_kov_window_bundles();
    enter_window(view);
    // The bundle contains the base window too, but the window that was closed decides: only the
    // view ends, so the command is not Exit.
    EXPECT_EQ(abort_edit_window(view), 1);
    EXPECT_STREQ(get_last_user_command(), "Quit Window");
    kovmenu_clear_top_command();
}

TEST_F(WindowLife, AsksBeforeTheBaseWindowGoesThoughTheUserWorksInAnotherViewOfTheSameObject) {
    graph_window *const base = get_window_address(0), *const view = drawing_window(make_window());
    for (graph_window *const each : {base, view})
        occupy_window(each, 3, L"a");
    merge_kov_window_bundles();
    enter_window(view);
    // Here the base window is closed while the view is the current one, so choosing by the current
    // window would give Quit Window.
    EXPECT_EQ(abort_edit_window(base), 1);
    EXPECT_STREQ(get_last_user_command(), "Exit");
    // So far only a command has been entered; the window keeps its object until that command is
    // carried out.
    EXPECT_TRUE(taken_window(base));
    kovmenu_clear_top_command();
}

TEST_F(WindowLife, LeavesTheMessagesToBeViewedWhenTheViewedWindowGoes) {
    kov_window *const viewed = make_window();
    set_viewing_window(viewed);
    kov_rid_edit_window(viewed);
    // Without this fallback the viewing window would be a pointer to a deleted record.
    EXPECT_EQ(drawing_window(get_viewing_window()), drawing_window(get_message_window_ptr()));
}

TEST_F(WindowLife, FollowsTheSizeThatTheUserGives) {
    use_device();
    graph_window *const base = get_window_address(0);
    resize_record request = {.id = 0, .kind = 2, .width = 800, .height = 600, .x = 5, .y = 6, .redraw = 1};
    resize_window(&request);
    EXPECT_THAT((std::array{base->canvas.x, base->canvas.y}), ElementsAre(5, 6));
    vector corner = {base->canvas.world_width, 0, 0};
    // The world of 1000 by 843.75 allows factors of 0.8 and 0.711 for 800 by 600. The smaller one
    // fits both, so the right edge stands at 711.1 and the bottom at 600.
    point_x_matrix4(base->pixel, corner, corner);
    EXPECT_NEAR(corner[0], 711.1, 0.1);
    EXPECT_NEAR(corner[1], 600, 1e-9);
    vector world;
    point_x_matrix4(base->inverse_pixel, corner, world);
    EXPECT_NEAR(world[0], 1000, 1e-9);
    EXPECT_NEAR(world[1], 0, 1e-9);
    request.height = 900; // more than the world needs, which stands at the bottom
    // Now the width decides with 0.8, and the world needs 675 of the 900 pixels. The spare part is
    // at the top, so y = 0 becomes pixel 900.
    resize_window(&request);
    point_x_matrix4(base->pixel, world, corner);
    EXPECT_NEAR(corner[0], 800, 1e-9);
    EXPECT_NEAR(corner[1], 900, 1e-9);
    // A size of zero would leave no usable scale, so the request is ignored and the width of 800
    // remains.
    request = {.id = 0, .kind = 2, .width = 0, .height = 0, .x = 0, .y = 0, .redraw = 0};
    resize_window(&request);
    EXPECT_EQ(base->canvas.width, 800);
}

TEST_F(WindowLife, DrawsTheWindowsInsideAgainThatAreMadeAgain) {
    // Static, so that the refresh function, which captures nothing, can count in it.
    static int refreshed;
    refreshed = 0;
    use_device();
    graph_window *const outer = drawing_window(make_window(window_kind::messages));
    constexpr double place[] = {100, 50, 10, 10};
    graph_window *const inner = create_sub_window(outer->id, place);
    ASSERT_NE(inner, nullptr);
    ASSERT_FALSE(outer->is_main_window);
    inner->refresh = [](graph_window *) { return ++refreshed; };
    const resize_record request = {
        .id = outer->id, .kind = 2, .width = 300, .height = 200, .x = 0, .y = 0, .redraw = 1};
    resize_window(&request);
    // Exactly one call: none would leave the inner window blank, two would draw it twice.
    EXPECT_EQ(refreshed, 1);
}

TEST_F(WindowLife, ClipsInPixelsWhatIsGivenInTheModel) {
    use_device();
    graph_window *const base = get_window_address(0);
    static std::vector<float> corners;
    base->functions.set_hardware_clipping = [](graph_window *, const float *lower, const float *upper) {
        corners = {lower[0], lower[1], upper[0], upper[1]};
        return 0;
    };
    // The corners are given in model units, over the whole world. Because y is reversed in pixels,
    // the lower corner has the larger y: it becomes (0, height) and the upper one (width, 0).
    const vector lower = {}, upper = {base->canvas.world_width, base->canvas.world_height, 0};
    set_hardware_clipping_(base, lower, upper);
    const float width = base->canvas.width, height = base->canvas.height;
    EXPECT_THAT(corners, testing::Pointwise(testing::FloatNear(1e-3f), {0.0f, height, width, 0.0f}));
}

TEST_F(WindowLife, MarksTheTitleOfTheCurrentWindow) {
    use_device();
    kov_window *const view = make_window();
    // Only the titles set from here on are kept, so the last one belongs to the call that follows.
    the_device().titles.clear();
    occupy_window(view, 3, L"bracket");
    EXPECT_THAT(the_device().titles.back(), testing::StartsWith(L"*VIEW "));
    EXPECT_THAT(the_device().titles.back(), testing::EndsWith(L": BRACKET*"));
    the_device().titles.clear();
    enter_base_window();
    // The old window loses its stars first, then the new one gets them; at the end a single title
    // is marked.
    EXPECT_THAT(the_device().titles.front(), testing::StartsWith(L" VIEW "));
    EXPECT_THAT(the_device().titles.back(), testing::StartsWith(L"*MAIN"));
}

TEST_F(WindowLife, TakesAllWindowsAwayWithTheBaseWindow) {
    use_device();
    make_window();
    kov_window *const single = make_window();
    // This window is an icon before the others are taken away, so it is missing from the list and
    // is not brought back with them either.
    iconify_kov(single);
    kov_iconify_kovr();
    EXPECT_THAT(the_device().unmapped, ElementsAre(0, 1, 2));
    // A window deleted in the meantime must not be mapped again, which leaves 0 and 1.
    kov_rid_edit_window(get_window_address(2));
    kov_uniconify_kovr();
    EXPECT_THAT(the_device().mapped, ElementsAre(0, 1));

    const int id = get_window_id(single);
    kov_rid_edit_window(single);
    // The lowest free ids are given out again, so successor gets that of the deleted icon. It must
    // not inherit the state of an icon, or the next call would pass it over.
    kov_window *const other = make_window(), *const successor = make_window();
    ASSERT_EQ(get_window_id(successor), id); // of the window that was an icon
    iconify_kov(other);
    uniconify_kov(get_window_id(other));
    the_device().unmapped.clear();
    kov_iconify_kovr();
    // Four windows: the base, the messages, other, which is no icon any more, and successor.
    EXPECT_EQ(the_device().unmapped.size(), 4u);
    kov_uniconify_kovr();
}

TEST_F(WindowLife, TakesOnlyAViewAwayThatShowsTheSameObjectAsTheBaseWindow) {
    use_device();
    graph_window *const base = get_window_address(0), *const view = drawing_window(make_window());
    for (graph_window *const each : {base, view})
        occupy_window(each, 3, L"a");
    merge_kov_window_bundles();
    enter_window(view);
    // The view is in the bundle of the base window, but is not the base window itself. Deciding by
    // the bundle would take all windows off the screen, and the list would not be empty.
    iconify_kov(view);
    EXPECT_THAT(the_device().unmapped, ElementsAre());
    uniconify_kov(view->id);
    EXPECT_THAT(the_device().mapped, ElementsAre());
    kov_iconify_kovr();
    EXPECT_THAT(the_device().unmapped, ElementsAre(0, 1, 2));
    kov_uniconify_kovr();
}

TEST_F(WindowLife, ShowsNothingWhileAShellCommandRunsThatNeedsTheScreen) {
    use_device();
    // The shell command true does nothing and succeeds, so what is recorded comes from the calls
    // before and after it.
    dcl_com_iconify("true");
    EXPECT_THAT(the_device().unmapped, ElementsAre(0, 1));
    EXPECT_THAT(the_device().mapped, ElementsAre(0, 1));
}

TEST_F(WindowLife, EntersTheWindowAgainInWhichASelectionBegan) {
    graph_window *first, *second;
    graph_window *const view = drawing_window(make_window());
    // The new view is current at this point, so first stands for it and second for the base
    // window.
    store_window_select(&first);
    enter_base_window();
    store_window_select(&second);
    enter_window(view);
    restore_window_select(&second);
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
    const int id = view->id;
    kov_rid_edit_window(view);
    // The new window gets the same id, so a restore that compared ids alone would enter it by
    // mistake.
    EXPECT_EQ(get_window_id(make_window()), id);
    enter_base_window();
    restore_window_select(&first); // that window has gone, though another one has its id
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
}

// Whatever is done to windows, each stands in one bundle, the current one exists, and ids, list and table agree.
class RandomWindowLife : public ToolkitWindows, public testing::WithParamInterface<int> {
protected:
    // A failed assertion returns from this function only, so the caller has to ask for
    // HasFatalFailure to stop.
    void check() {
        std::set<graph_window *> listed, bundled;
        for (graph_window *window = get_first_window(); window; window = window->next) {
            // A window that comes a second time means a loop or a double link, and the return also
            // ends what would be an endless walk.
            ASSERT_TRUE(listed.insert(window).second);
            ASSERT_EQ(get_window_address(window->id), window);
            ASSERT_NE(window->first_viewport, nullptr);
            ASSERT_TRUE(get_viewport_address(window->id, window->current_viewport_id) == window->current_viewport);
            ASSERT_TRUE(is_window_id_valid(window->parent_id));
            // No operation may leave a pushed matrix behind when it returns.
            ASSERT_EQ(window->matrices.top, 0);
        }
        for (kov_window *bundle = get_first_kov_window_ptr(); bundle; bundle = bundle->next) {
            const auto members = xar_elements(bundle->members);
            // The drawing window has to be a member, as the walks and the titles depend on it.
            ASSERT_NE(std::ranges::find(members, bundle->drawing), members.end());
            for (graph_window *const member : members)
                ASSERT_TRUE(bundled.insert(member).second);
        }
        // Equality works in both directions: no window without a bundle, and no bundle with a
        // window that has left the list.
        ASSERT_EQ(listed, bundled);
        ASSERT_TRUE(is_window_valid(get_current_window_ptr()));
        ASSERT_TRUE(is_window_id_valid(0));
    }
};

TEST_P(RandomWindowLife, LeavesSoundRecords) {
    std::mt19937 random(GetParam());
    // Yields 0 to n - 1, so n must not be 0. The list of windows below is never empty because the
    // base window cannot be deleted.
    const auto any = [&](int n) { return static_cast<int>(random() % n); };
    const auto window = [&] {
        std::vector<graph_window *> all;
        for (graph_window *w = get_first_window(); w; w = w->next)
            all.push_back(w);
        return all[any(all.size())];
    };
    const wchar_t *const names[] = {L"a", L"b", L"C"};
    // The ten kinds and three names match the bounds any(10) and any(3) below; change them
    // together.
    const int kinds[] = {1, 3, 4, 8, 9, 11, 14, 15, 7, 10};
    // Odd seeds run with the fake device and even ones with records alone.
    if (GetParam() % 2) use_device();
    printed_by([&] {
        for (int step = 0; step < 300; step++) {
            // Set anew in each step, so a refusal that no creation used up does not pass on to the
            // next. On average one step in eight has it.
            the_device().refuses = any(8) == 0;
            // The added 1.0 keeps the first two values above zero, while the last two may be 0.
            const double place[] = {any(400) + 1.0, any(300) + 1.0, double(any(50)), double(any(50))};
            // Creating and occupying have two cases each and are therefore twice as likely as the
            // rest, which keeps enough windows for the others to work on.
            switch (any(13)) {
            case 0:
            case 1:
                create_window("VIEW", kinds[any(10)], place);
                break;
            case 2:
                create_sub_window(window()->id, place);
                break;
            case 3:
            case 4:
                occupy_window(window(), 1 + any(2), names[any(3)]);
                break;
            case 5:
                // This may hit the base window, which is then emptied, or one that has others
                // inside.
                kov_rid_edit_window(window());
                break;
            case 6:
                enter_window(window());
                break;
            case 7: {
                // Width and height may be 0, which resize_window has to ignore.
                const resize_record request = {window()->id, 2, double(any(900)), double(any(900)), 1, 1, any(2)};
                resize_window(&request);
                break;
            }
            case 8:
                // The ids run from -1 to 10, so many of them name no window or one that is no
                // icon.
                any(2) ? iconify_kov(window()) : uniconify_kov(any(12) - 1);
                break;
            case 9:
                add_viewport(window());
                break;
            case 10:
                // The two windows are drawn separately, so the viewport may belong to another
                // window than the one that is passed.
                delete_viewport(window(), window()->current_viewport);
                break;
            case 11: {
                // Child and parent may turn out to be the same window, or may be related already.
                graph_window *const child = window(), *const parent = window();
                set_window_class_attributes(child, parent, window_class::related, 1);
                break;
            }
            case 12: {
                graph_window *const edited = window();
                view *shown;
                kovwindow_editview(edited, &shown);
                add_viewport(edited, {.kind = 0, .shown = shown});
                break;
            }
            }
            check();
            // The step together with the seed names the failing sequence. Arguments with several
            // random calls are evaluated in an order the language leaves open, so another compiler
            // may produce a different sequence from the same seed.
            if (HasFatalFailure()) FAIL() << "step " << step;
        }
    });
}
// The upper end is not included: the seeds are 1 to 12, six of them with a device.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomWindowLife, testing::Range(1, 13));

} // namespace
