/*
 * A window keeps a stack of view matrices, and its combined matrix is the product of the top
 * entry, pan and zoom, and the conversion to pixels. These tests push, pop, pan and zoom and then
 * compare that product, the stack counters or the visible area. Points are rows multiplied from
 * the left, so the leftmost matrix acts first and a translation stands in elements 12 to 14.
 * Several tests change the current window or delete it during a pick, to see that pushes and pops
 * stay paired on the same window.
 */
#include "graphics/toolkit/windows/deletion.h"
#include "graphics/toolkit/windows/matrix_stack.h"
#include "graphics/toolkit/windows/pan_zoom.h"

#include "graphics/input.h"
#include "graphics/input/window_input.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"
#include "support/captured_output.h"

#include <cmath>
#include <limits>

namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

// The window is looked up once, before the test body. Tests that make or enter other windows have
// to keep their own pointers, since this member does not follow the current window.
class Matrices : public ToolkitWindows {
protected:
    Matrices() : window(get_current_window_address()) {}

    // Like the one of the window: the top, pan and zoom, the pixels.
    void expect_combined(const matrix4 top) {
        matrix4 expected;
        matrix4_x_matrix4(top, window->pan_zoom, expected);
        // The result overwrites an operand, so this relies on matrix4_x_matrix4 working in place.
        matrix4_x_matrix4(expected, window->pixel, expected);
        EXPECT_THAT(window->combined, Pointwise(DoubleNear(1e-9), expected));
        EXPECT_DOUBLE_EQ(window->combined_scale, get_matrix4_scale(expected));
    }

    graph_window *window;
};

struct turned {
    matrix4 matrix;
    turned(double angle, double shift, double scale = 1) {
        get_transform_matrix4(matrix, angle);
        // Element 15 is left at its value, because scaling it as well would cancel the scale in
        // homogeneous coordinates. The shift is stored afterwards and is therefore not scaled.
        for (double &part : matrix)
            part *= &part == matrix + 15 ? 1 : scale;
        matrix[12] = shift;
    }
};

TEST_F(Matrices, FollowTheStackThroughPushesAndPops) {
    std::vector<turned> pushed;
    // Nine different matrices on top of entry 0 fill the stack; one more would end the program, as
    // the test of misuse shows.
    for (int i = 1; i <= 9; i++) {
        pushed.emplace_back(0.3 * i, 10 * i);
        push_view_matrix4(pushed.back().matrix);
        expect_combined(pushed.back().matrix);
    }
    while (pushed.size() > 1) {
        pop_view_matrix4();
        pushed.pop_back();
        expect_combined(pushed.back().matrix);
    }
}

TEST_F(Matrices, CountPushesOfTheSameMatrix) {
    const turned first(1, 2), same(1, 2);
    // The counts begin from a known state: the push of first gives 1, the equal matrix 2 and the
    // multiplication by nothing 3. Two pops lead back to 1, with first still on top. Equality is
    // judged by the contents, as same is another object.
    reset_window_stack_matrices(window);
    push_view_matrix4(first.matrix);
    const int top = window->matrices.top;
    push_view_matrix4(same.matrix);
    push_and_multiply_view_matrix4(nullptr);
    EXPECT_EQ(window->matrices.top, top);
    EXPECT_EQ(window->matrices.entries[top].push_count, 3);
    pop_view_matrix4();
    pop_view_matrix4();
    expect_combined(first.matrix);
    // The identity equals the entry below, so the top entry is given up and top falls by one.
    replace_view_matrix4(nullptr); // only counts on the identity below
    EXPECT_EQ(window->matrices.top, top - 1);
    expect_combined(window->matrices.entries[0].matrix);
}

TEST_F(Matrices, EndTheProgramWhenTheStackIsMisused) {
    // The statement runs in a child process, so the stack of this process stays usable for the
    // next line. There, angles begin at 1 because turned(0, 0) would be the identity, which only
    // raises the count of entry 0 and would not use up a place.
    EXPECT_EXIT(pop_view_matrix4(), testing::ExitedWithCode(2), "");
    EXPECT_EXIT(for (int i = 0; i < 10; i++) push_view_matrix4(turned(i + 1, 0).matrix), testing::ExitedWithCode(2),
                "");
}

TEST_F(Matrices, ArePoppedWhereTheyWerePushedWhenThePickWasInAnotherWindowOfTheBundle) {
    // Static, because the pick function below captures nothing and could not reach a local
    // variable.
    static graph_window *picked;
    graph_window *const current = drawing_window(occupy_window(make_window(), 3, L"a"));
    picked = drawing_window(occupy_window(make_window(), 3, L"a"));
    merge_kov_window_bundles();
    enter_window(current);
    click_in(current);
    set_get_pick_user_pick([](double *, int *button) {
        *button = pick_code::left;
        return enter_window(picked);
    });
    int changed;
    printed_by([&] { window_pan_center(&changed); });
    set_get_pick_user_pick(nullptr);
    EXPECT_FALSE(changed) << "by a point of another window";
    EXPECT_EQ(get_current_window_address(), current);
    // Both top and push_count are needed: a pushed identity raises only the count of entry 0, so a
    // pop that went to the wrong window could leave top at 0 in both.
    for (const graph_window *const member : {current, picked}) {
        EXPECT_EQ(member->matrices.top, 0);
        EXPECT_EQ(member->matrices.entries[0].push_count, 1);
    }
}

// Reports that no input is waiting. It is installed in all windows, so the pick does not depend on
// the fake device for further events.
int nobody_is_there(graph_window *, int *, double *, int *, int *, int *, int *, const wchar_t **, menu_row *,
                    resize_record **, input_event *) {
    return 0;
}

TEST_F(Matrices, AreAsBeforeWhenTheFirstCornerOfAnAreaWasPickedInAnotherWindow) {
    for (const bool are_related : {false, true}) { // and take over each other's matrices
        // Each round makes new windows, so the relation set in the second one cannot affect the
        // first.
        graph_window *const current = drawing_window(occupy_window(make_window(), 3, L"a"));
        graph_window *const picked = drawing_window(occupy_window(make_window(), 3, L"a"));
        if (are_related) set_window_class_attributes(picked, current, window_class::related, 1);
        merge_kov_window_bundles();
        enter_window(current);
        const turned view(1, 2);
        const pushed_view_matrix of_the_model(current, view.matrix);
        for (graph_window *window = get_first_window(); window; window = window->next)
            window->functions.get_buttons_pointers = nobody_is_there;
        click_in(picked);
        set_input_window(picked->id, 1);
        int changed;
        printed_by([&] { window_zoom_in(&changed); });
        set_input_window(picked->id, 0);
        EXPECT_EQ(get_current_window_address(), picked);
        // Related windows take the view matrix along when one is entered, so picked has one entry
        // then and none otherwise; the bool compares as 1 or 0.
        EXPECT_EQ(picked->matrices.top, are_related);
        enter_window(current);
        // Entry 1 is compared by its contents, since a depth of 1 alone would also fit a matrix
        // taken from the other window.
        EXPECT_THAT(current->matrices.entries[1].matrix, testing::ElementsAreArray(view.matrix));
        EXPECT_EQ(current->matrices.top, 1);
    }
}

TEST_F(Matrices, MayGoWithTheirWindowWhileThePickIsAwaited) {
    enter_window(make_window());
    click_in(get_current_window_address());
    // The current window is deleted while window_pan_center waits for this function. When it goes
    // on, its pointer may lead to the new window, which never received the push that would now be
    // popped.
    set_get_pick_user_pick([](double *, int *button) {
        *button = pick_code::left;
        kov_rid_edit_window(get_current_window_ptr());
        return get_window_id(make_window()); // may stand in the place of the other one
    });
    int changed;
    printed_by([&] { window_pan_center(&changed); });
    set_get_pick_user_pick(nullptr);
    EXPECT_FALSE(get_window_address(0)->matrices.top);
}

TEST_F(Matrices, StayAsTheyAreWhenThePlaceOrTheAreaIsNone) {
    const double infinite = std::numeric_limits<double>::infinity();
    matrix4 before;
    copy_matrix4(window->pan_zoom, before);
    for (const double broken : {std::nan(""), infinite, -infinite}) {
        vector point = {3, broken, 0};
        window_pan(point);
        // The first two areas have a coordinate that is no finite number. The third is finite, but
        // fitting a width of 1e300 would need a scale near 1e-297, and that is refused as well.
        const outline areas[] = {{0, 0, 0, 9, broken, 0}, {broken, 0, 0, 9, 9, 0}, {0, 0, 0, 1e300, 9, 0}};
        for (const outline &area : areas) {
            int changed;
            window_zoom_in_(&changed, area);
            EXPECT_FALSE(changed);
        }
        EXPECT_FALSE(window_zoom(broken));
        EXPECT_THAT(window->pan_zoom, testing::ElementsAreArray(before));
    }
}

TEST_F(Matrices, AreSavedAroundOtherDrawingAndBeginAnewInAnEmptiedWindow) {
    // other has a scale of 4, so that a restore which forgets the combined scale would be noticed
    // in expect_combined.
    const turned kept(1, 2), other(2, 3, 4);
    push_view_matrix4(kept.matrix);
    save_matrix_stacks(window);
    push_view_matrix4(other.matrix);
    restore_matrix_stacks(window);
    expect_combined(kept.matrix);
    EXPECT_EQ(window->matrices.top, 1);
    kov_exit_window(window);
    EXPECT_EQ(window->matrices.top, 0);
    EXPECT_EQ(window->matrices.entries[0].push_count, 1);
}

TEST_F(Matrices, GoAlongBetweenRelatedWindows) {
    graph_window *const child = drawing_window(make_window());
    set_window_class_attributes(child, window, window_class::related, 1);
    enter_window(window);
    const turned first(1, 2), second(2, 3);
    push_view_matrix4(first.matrix);
    enter_window(child);
    EXPECT_THAT(get_view_matrix(child)[12], 2);
    push_view_matrix4(second.matrix);
    // The child is the current window and goes away here. Its matrix has to pass to the remaining
    // window, which so far knew only first.
    delete_related_windows(window); // the current one among them
    expect_combined(second.matrix);
}

TEST_F(Matrices, LeadToTheScreenThroughThePanAndZoomOfAViewportAndBack) {
    matrix4 zoom;
    copy_matrix4(nullptr, zoom);
    // The view matrix acts before this one: x goes from 5 to 105, doubled to 210 and shifted to
    // 240. In the other order it would be 140.
    zoom[0] = zoom[5] = zoom[10] = 2;
    zoom[12] = 30;
    viewport *const current = window->current_viewport;
    current->shown->view_matrix[12] = 100;
    current->pan_zoom = zoom;
    set_current_viewport(current->shown);
    const vector point = {5, 6, 7};
    vector seen, back;
    point_x_matrix4(get_view_matrix(window), point, seen);
    EXPECT_THAT(seen, ElementsAre(240, 12, 14));
    convert_to_database(seen, back);
    EXPECT_THAT(back, Pointwise(DoubleNear(1e-9), point));
    // zoom is a local variable and the viewport holds only a pointer to it, so the pointer must be
    // cleared before the test returns.
    current->pan_zoom = nullptr;
}

// The depth that a shading device gets is enough for the model however it is turned.
TEST_F(Matrices, LeaveRoomForAModelThatIsTurned) {
    outline model = {0, 0, 10, 1, 1, 20};
    set_hardware_outline(model, turned(0, 0).matrix);
    outline room;
    get_hard_outline(room);
    // The model reaches from 10 to 20 in depth, but a turn about the x axis can bring it to nearly
    // -20 or slightly past 20, at most the square root of 401.
    for (double angle = 0; angle < 6; angle += 0.5) {
        matrix4 about_x;
        copy_matrix4(nullptr, about_x);
        const vector axis = {1, 0, 0};
        rotate_vector_matrix4(axis, std::sin(angle), std::cos(angle), about_x);
        outline seen;
        outline_x_matrix4(about_x, model, seen);
        // The two depths of room may come in either order, hence the minimum and maximum.
        EXPECT_GE(seen[2], std::min(room[2], room[5])) << angle;
        EXPECT_LE(seen[5], std::max(room[2], room[5])) << angle;
    }
}

TEST_F(Matrices, TellWhenTheyMirror) {
    matrix4 mirror;
    copy_matrix4(nullptr, mirror);
    mirror[0] = -1;
    push_view_matrix4(mirror);
    EXPECT_EQ(window->is_mirrored, 1);
    // A null matrix pushes the identity here and does not repeat the top entry, otherwise the
    // window would still be mirrored.
    push_view_matrix4(nullptr);
    EXPECT_EQ(window->is_mirrored, 0);
}

TEST_F(Matrices, LeaveOutPanAndZoomWhenTheBundleAsksForIt) {
    window->pan_zoom[0] = window->pan_zoom[5] = window->pan_zoom[10] = 3;
    get_current_window_ptr()->zoom_mode = zoom_mode::ignored;
    // Writing to pan_zoom or zoom_mode does not change the combined matrix; this call computes it
    // anew.
    update_window_zoom_params(window);
    EXPECT_THAT(window->combined, Pointwise(DoubleNear(1e-12), window->pixel));
    get_current_window_ptr()->zoom_mode = zoom_mode::normal;
    update_window_zoom_params(window);
    EXPECT_DOUBLE_EQ(window->combined[0], 3 * window->pixel[0]);
}

TEST_F(Matrices, FindTheirInversesAlsoWhenPixelsAreNotSquare) {
    const vector origin = {}, end = {1000, 843.75, 0}, bottom = {0, 400, 0}, top = {1000, 0, 0};
    // 1000 units become 1000 pixels across, but 843.75 units become 400 pixels in height with the
    // direction reversed. An inverse built from a single scale would fail for y.
    set_drawing_matrices(window->pixel, window->inverse_pixel, origin, end, bottom, top);
    window->pan_zoom[0] = window->pan_zoom[5] = window->pan_zoom[10] = 2;
    window->pan_zoom[12] = 25;
    update_window_zoom_params(window);
    vector point = {300, 200, 0}, back;
    point_x_matrix4(window->pan_zoom_pixel, point, back);
    point_x_matrix4(window->inverse_pan_zoom_pixel, back, back);
    EXPECT_THAT(back, Pointwise(DoubleNear(1e-9), point));
}

// The area that is asked for is seen afterwards, in the middle and as large as possible.
TEST_F(Matrices, ShowTheAreaThatIsZoomedInto) {
    const outline area = {100, 100, 0, 300, 150, 0};
    int changed;
    window_zoom_in_(&changed, area);
    ASSERT_TRUE(changed);
    window_pz_info seen;
    get_window_pz_info(&seen);
    // The area is 200 wide and 50 high. 1000 / 200 = 5 is less than 843.75 / 50 = 16.875, so the
    // width decides and the whole area stays visible.
    EXPECT_DOUBLE_EQ(seen.scale, 5);
    EXPECT_THAT(seen.middle, Pointwise(DoubleNear(1e-9), {200, 125, 0}));
    EXPECT_THAT(seen.half_width, DoubleNear(100, 1e-9));

    // Only the width is too small, though the height of 8 would be acceptable. The refusal has to
    // leave the scale at 5.
    const outline nothing = {1, 1, 0, 1.00001, 9, 0};
    window_zoom_in_(&changed, nothing);
    EXPECT_FALSE(changed);
    EXPECT_DOUBLE_EQ(window->pan_zoom[0], 5);

    double point[] = {0, 0, 0};
    window_pan(point);
    get_window_pz_info(&seen);
    EXPECT_THAT(seen.middle, Pointwise(DoubleNear(1e-9), {0, 0, 0}));
}

TEST_F(Matrices, ZoomOutUntilNothingCanBeSeenAndBackOneStep) {
    ASSERT_TRUE(window_zoom_out());
    ASSERT_TRUE(window_zoom_out());
    EXPECT_DOUBLE_EQ(window->pan_zoom[0], 0.25);
    // One earlier state is remembered and exchanged with the present one, so two calls lead back
    // to 0.25.
    pz_zoom_previous(0);
    EXPECT_DOUBLE_EQ(window->pan_zoom[0], 0.5);
    pz_zoom_previous(0);
    EXPECT_DOUBLE_EQ(window->pan_zoom[0], 0.25);
    int steps = 0;
    // From 0.25 another 21 halvings give about 1.19e-7, and the next would fall below 1e-7 and is
    // refused. The count only keeps a failure from looping forever.
    while (window_zoom_out())
        ASSERT_LT(steps++, 100);
    EXPECT_GE(window->pan_zoom[0], 1e-7);
    EXPECT_LT(window->pan_zoom[0], 2e-7);
}

TEST_F(Matrices, FitTheWorldIntoTheScreen) {
    window->pixel_outline[3] = 1280;
    window->pixel_outline[4] = 1024;
    update_window_zoom_params(window);
    // The world of 1000 by 843.75 is extended, not cut. At 1280 by 1024 the height fills the
    // screen and the width becomes 843.75 * 1.25 = 1054.6875; a square screen extends the height
    // to 1000 instead.
    EXPECT_THAT(window->zoomed_outline, ElementsAre(0, 0, 0, 1054.6875, 843.75, 0));
    window->pixel_outline[3] = window->pixel_outline[4] = 1000;
    update_window_zoom_params(window);
    EXPECT_THAT(window->zoomed_outline, ElementsAre(0, 0, 0, 1000, 1000, 0));
}

TEST_F(Matrices, FitABoxIntoItsViewport) {
    view *const shown = window->current_viewport->shown;
    const outline area = {0, 0, 0, 100, 100, 0};
    const view_box flat = {{0, 0, 0}, {2, 1, 0}}, screen = {{0, 0, 0}, {1000, 843.75, 0}};
    set_default_view_params(&flat, nullptr);
    add_viewport(window, {.area = area});
    const double *const fitted = window->current_viewport->shown->viewport_matrix;
    // The box of 2 by 1 allows factors of 50 and 100, and the smaller one is used for both
    // directions. Its height then takes 50 of the 100 units, so it is shifted up by 25 to the
    // middle.
    EXPECT_THAT((std::vector{fitted[0], fitted[5], fitted[12], fitted[13]}), ElementsAre(50, 50, 0, 25));
    set_default_view_params(&screen, nullptr);
    EXPECT_NE(window->current_viewport->shown, shown);
}

} // namespace
