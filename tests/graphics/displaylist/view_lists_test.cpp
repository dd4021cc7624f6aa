#include "graphics/displaylist/list_lookup.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/trap_stack.h"
#include "graphics/displaylist/copying.h"
#include "graphics/displaylist/list_window.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/displaylist/validity.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

namespace {

class DisplayListsOfViews : public ListWindow {
protected:
    disp_list *list(int id = 1) {
        const kov_dl *const entry = find_list(shown, id, 0);
        return entry ? entry->list : nullptr;
    }
};

void draw_triangle(window_ref *window) {
    constexpr vector a = {100, 100, 0}, b = {300, 120, 0}, c = {200, 300, 0};
    draw_filled_triangle(window, a, b, c, 7);
}

TEST_F(DisplayListsOfViews, AreRecordedOnlyWhenTheyAreOutOfDate) {
    EXPECT_EQ(record(draw_line), 1);
    EXPECT_EQ(record(draw_line), 0);
    EXPECT_EQ(kov_dl_get_status(1, 0, shown), dl_answer::is_there);
    EXPECT_EQ(kov_dl_invalidate(1, 0, shown), 0);
    EXPECT_EQ(kov_dl_display(1, 0, shown, shown->view_matrix), dl_answer::not_valid);
    EXPECT_EQ(record(draw_line), 1);
    EXPECT_EQ(kov_dl_display(2, 0, shown, shown->view_matrix), dl_answer::no_such_list);

    EXPECT_EQ(kov_dl_set_lock(1, any_owner, shown, 1), 0);
    kov_dl_invalidate(1, 0, shown);
    EXPECT_EQ(record(draw_line), 0);

    put_use_display_list_flag(0);
    EXPECT_EQ(kov_dl_display(1, 0, shown, shown->view_matrix), dl_answer::lists_are_off);
    device.take();
    EXPECT_EQ(record(draw_line), 0); // but drawn
    EXPECT_GT(device.take().count(), 0);
    put_use_display_list_flag(1);
}

TEST_F(DisplayListsOfViews, GoWithOthers) {
    kov_dl_initialize();
    record(draw_line, 31);
    record(draw_line, 13);
    record(draw_triangle);
    const int line_alone = play(31).count(), triangle = draw_directly(draw_triangle).count();
    const int both = play().count();
    EXPECT_GT(both, triangle);
    EXPECT_LE(both, triangle + line_alone);
    kov_dl_invalidate(1, 0, shown);
    EXPECT_EQ(kov_dl_get_status(13, 0, shown), dl_answer::not_valid);
    EXPECT_EQ(kov_dl_get_status(31, 0, shown), dl_answer::is_there);

    EXPECT_EQ(kov_dl_inquire_dependencies(1, 19), 3);
    kov_dl_define_dependency(2, 3, dl_dependency::displayed_instead);
    record(draw_line, 2);
    record(draw_triangle, 3);
    EXPECT_EQ(play(2).count(), triangle);
    kov_dl_remove_dependency(2, 3, dl_dependency::displayed_instead);
    EXPECT_EQ(kov_dl_inquire_dependencies(200, 3), 0);
}

int calls, last_event;
int count_call(const dl_event *event, std::intptr_t, std::intptr_t user_data) {
    calls += static_cast<int>(user_data);
    last_event = event->type;
    return 0;
}

TEST_F(DisplayListsOfViews, TellTheirApplications) {
    record(draw_line, 7);
    kov_dl_set_callback(7, 0, dl_event_type::record, count_call, 1);
    kov_dl_set_callback(7, 0, dl_event_type::record, count_call, 10);
    kov_dl_set_callback(7, 0, 99, count_call, 1);
    calls = 0;
    EXPECT_EQ(kov_dl_generate_event(-1, dl_event_type::record, 5), 0);
    EXPECT_EQ(calls, 10); // the second one has replaced the first
    kov_dl_invalidate(7, 0, shown);
    kov_dl_appl_display(7, shown, shown->view_matrix);
    EXPECT_EQ(calls, 20);
    EXPECT_EQ(record(draw_line, 7), 1);
    kov_dl_generate_event(7, dl_event_type::record, 5);
    EXPECT_EQ(calls, 30); // it stays when the list is recorded anew
    kov_dl_remove_callback(7, 0, dl_event_type::record, count_call);
    kov_dl_generate_event(7, dl_event_type::record, 5);
    EXPECT_EQ(calls, 30);

    find_list(shown, 7, 0)->is_hidden = 1; // that stays, too
    kov_dl_invalidate(7, 0, shown);
    record(draw_line, 7);
    device.take();
    kov_dl_appl_display(7, shown, shown->view_matrix);
    EXPECT_EQ(device.take().count(), 0);

    kov_dl_add(7, 0, 1234, nullptr, shown);
    kov_dl_set_callback(7, any_owner, 6, count_call, 100);
    kov_dl_generate_event(7, 6, 5);
    EXPECT_EQ(calls, 230); // the lists of both owners
    EXPECT_EQ(last_event, 0);

    view *const other = make_view(L"OTHER");
    kov_dl_set_callback(7, any_owner, dl_event_type::display, count_call, 1000);
    kov_dl_appl_display(7, other, other->view_matrix);
    EXPECT_EQ(calls, 230); // it has no such lists
    free_view(other);

    kov_window *const second = make_window();
    enter_window(window);
    display_application_window(second, nullptr, 7, shown->view_matrix);
    EXPECT_EQ(get_current_window_address(), window);
}

// Lists that delete themselves while they are drawn, and errors, leave nothing behind.
view *view_of_list;
void delete_own_list(window_ref *window) {
    kov_dl_delete(4, 0, view_of_list);
    const vector from = {0, 0, 0}, to = {9, 9, 0};
    putlin(window, from, to);
}
void raise_error(window_ref *) {
    put_use_display_list_flag(0);
    throw std::runtime_error("no model");
}

TEST_F(DisplayListsOfViews, SurviveWhatApplicationsDoMeanwhile) {
    view_of_list = shown;
    record(delete_own_list, 4);
    EXPECT_EQ(list(4), nullptr);

    const int output = window->output, top = window->matrices.top;
    EXPECT_THROW(record(raise_error, 5), std::runtime_error);
    EXPECT_EQ(window->output, output);
    EXPECT_EQ(window->matrices.top, top);
    EXPECT_TRUE(get_use_display_list_flag());
    EXPECT_EQ(get_current_disp_list(), nullptr);
    EXPECT_EQ(kov_dl_get_status(5, 0, shown), dl_answer::not_valid);
    EXPECT_EQ(record(draw_line, 5), 1);
}

TEST_F(DisplayListsOfViews, SurviveTheWindowsOfTheirApplications) {
    static graph_window *drawn_into;
    const struct {
        const char *name;
        draw_function change;
    } changes[] = {
        {"opened", [](window_ref *) { make_window(); }},
        {"emptied", [](window_ref *) { kov_exit_window(drawn_into); }},
        {"deleted", [](window_ref *) { kov_rid_edit_window(drawn_into); }},
        {"replaced", [](window_ref *) { kov_rid_edit_window(drawn_into), make_window(); }},
    };
    const dl_callback change_windows = [](const dl_event *, std::intptr_t, std::intptr_t change) {
        reinterpret_cast<draw_function>(change)(drawn_into);
        return 0;
    };
    const int first_id = get_window_id(make_window());
    for (const auto &[name, change] : changes)
        for (const bool calls_back : {false, true}) {
            SCOPED_TRACE(name);
            for (int id = first_id; id < get_max_num_of_windows(); ++id)
                if (is_window_id_valid(id)) kov_rid_edit_window(get_window_address(id));
            drawn_into = drawing_window(make_window());
            view *const edited = drawn_into->current_viewport->shown;
            if (calls_back) {
                record(draw_line, 7, 0, edited);
                kov_dl_invalidate(7, 0, edited);
                kov_dl_set_callback(7, 0, dl_event_type::record, change_windows,
                                    reinterpret_cast<std::intptr_t>(change));
                enter_base_window();
                display_application_window(drawn_into, edited, 7, nullptr);
                EXPECT_EQ(get_current_window_address(), window);
            } else {
                record(change, 2, dl_kind::from_all_sides, edited);
                EXPECT_EQ(get_dl_recording_window(), nullptr);
            }
            enter_base_window();
            EXPECT_EQ(record(draw_line, 5), 1);
            EXPECT_GT(play(5).count(), 100);
            kov_dl_delete(5, 0, shown);
        }
}

// An entity that is displayed pauses the recording.
TEST_F(DisplayListsOfViews, HaveWhatWasDrawnIntoTheirWindowAlone) {
    static graph_window *other;
    other = drawing_window(make_window());
    enter_base_window();
    const auto draw = [](window_ref *) {
        window_ref *const own = get_current_window_address();
        draw_line(own);
        enter_window(other);
        {
            const paused_recording without_list;
            draw_triangle(other);
        }
        enter_base_window();
        draw_triangle(own);
    };
    const picture direct = draw_directly(draw);
    picture_device screen(other);
    record(draw);
    EXPECT_EQ(play(), direct);
    const picture triangle = screen.take();
    EXPECT_GT(triangle.count(), 100);
    enter_window(other);
    draw_triangle(other);
    EXPECT_EQ(screen.take(), triangle);
}

// A window that is opened while another one is recorded gets a list of its own.
TEST_F(DisplayListsOfViews, GoOnBehindTheListOfAnotherWindow) {
    static graph_window *other;
    static decltype(this) test;
    test = this;
    other = drawing_window(make_window());
    enter_base_window();
    shown->view_matrix[12] = 50;
    record([](window_ref *own) {
        draw_line(own);
        enter_window(other);
        test->record(draw_triangle, 2, 0, other->current_viewport->shown);
        enter_base_window();
        draw_triangle(own);
    });
    const picture direct = draw_directly([](window_ref *own) {
        draw_line(own);
        draw_triangle(own);
    });
    EXPECT_EQ(play(), direct);
}

TEST_F(DisplayListsOfViews, AreCopiedAndPutIntoOthers) {
    for (const int kind : {0, dl_kind::from_all_sides}) {
        SCOPED_TRACE(kind);
        record(draw_triangle, 2, kind);
        const picture original = play(2);
        EXPECT_EQ(kov_dl_copy(2, 0, shown, 3, 0, shown, shown->view_matrix), 0);
        EXPECT_EQ(play(3), original);
        EXPECT_EQ(kov_dl_copy(2, 0, shown, 3, 0, shown, shown->view_matrix), dl_answer::is_there);
        for (const int id : {2, 3})
            kov_dl_delete(id, 0, shown);
    }
    record(draw_triangle, 2);
    const picture original = play(2);
    view_of_list = shown;
    record([](window_ref *) { kov_dl_attatch_disp_list(2, 0, view_of_list, nullptr); }, 6);
    EXPECT_EQ(play(6), original);
    kov_dl_delete(2, 0, shown);
    EXPECT_EQ(play(6).count(), 0);
}

TEST_F(DisplayListsOfViews, AreFoundInsideOthersWhereTheyAreNow) {
    view_of_list = shown;
    record(draw_line, 2);
    record([](window_ref *) { kov_dl_attatch_disp_list(2, 0, view_of_list, nullptr); }, 6);
    kov_dl_invalidate(2, 0, shown);
    const auto draw_elsewhere = [](window_ref *window) {
        constexpr vector from = {700, 600, 0}, to = {800, 700, 0};
        putlin(window, from, to);
    };
    record(draw_elsewhere, 2);
    constexpr outline around_it = {650, 550, 0, 850, 750, 0};
    int changed;
    window_zoom_in_(&changed, around_it);
    update_window_zoom_params(window);
    EXPECT_EQ(play(6), draw_directly(draw_elsewhere));
}

TEST_F(DisplayListsOfViews, ShowWhatKeepsItsSizeInZoomedWindows) {
    const auto draw = [](window_ref *window) {
        constexpr vector reference = {500, 400, 0}, from = {700, 400, 0}, to = {700, 500, 0};
        kov_set_invariance_ref_point(reference);
        kov_set_invariance(zoom_mode::converts_points);
        putlin(window, from, to);
        kov_set_invariance(zoom_mode::normal);
        kov_set_invariance_ref_point(nullptr);
    };
    record(draw, 2);
    constexpr outline around_reference = {400, 300, 0, 600, 500, 0};
    int changed;
    window_zoom_in_(&changed, around_reference);
    update_window_zoom_params(window);
    const picture direct = draw_directly(draw);
    EXPECT_GT(direct.count(), 50);
    EXPECT_EQ(play(2), direct);
}

TEST_F(DisplayListsOfViews, AreTurnedInsideOthers) {
    get_transform_matrix4(shown->view_matrix, 0.5);
    shown->view_matrix[12] = 300;
    view_of_list = shown;
    record(draw_triangle, 2, dl_kind::from_all_sides);
    const picture alone = play(2);
    for (const int kind : {0, dl_kind::from_all_sides}) {
        SCOPED_TRACE(kind);
        record([](window_ref *) { kov_dl_attatch_disp_list(2, 0, view_of_list, nullptr); }, 6, kind);
        EXPECT_EQ(play(6), alone);
        EXPECT_EQ(kov_dl_copy(6, 0, shown, 7, 0, shown, shown->view_matrix), 0);
        EXPECT_EQ(play(7), alone) << "copied";
        for (const int id : {6, 7})
            kov_dl_delete(id, 0, shown);
    }
}

TEST_F(DisplayListsOfViews, AreSeenAsTheViewShowsThemThatTheyAreCopiedTo) {
    record(draw_triangle);
    view *const from = shown;
    const int first = get_current_viewport_id();
    const int second = add_viewport(window, {.kind = viewport_kind::own_view});
    shown = get_viewport_address(window->id, second)->shown;
    record(draw_line);
    set_current_viewport_id(first);
    shown->view_matrix[12] += 80;
    EXPECT_EQ(copy_display_list(from, shown, 0, 0), dl_answer::is_there);
    EXPECT_EQ(copy_display_list(from, shown, 0, 1), 0);
    EXPECT_EQ(play(), draw_directly(draw_triangle));
}

std::vector<std::string> exported;
int export_line(const float *from, const float *to) {
    exported.push_back("line from " + std::to_string(int(from[0])) + " to " + std::to_string(int(to[0])));
    return 0;
}
int export_polygon(const float (*)[3], int count) {
    exported.push_back("polygon of " + std::to_string(count));
    return 0;
}

TEST_F(DisplayListsOfViews, AreExported) {
    bound::kovintf_line_f.rebind(export_line);
    bound::kovintf_filled_poly_f.rebind(export_polygon);
    record([](window_ref *window) {
        draw_line(window);
        draw_triangle(window);
    });
    set_dl_intf_mode(1);
    put_interface_mode(1);
    record(draw_line, 9);
    EXPECT_EQ(get_interface_mode(), 1);
    put_interface_mode(0);
    { const copying_now copying; }
    device.take();
    EXPECT_EQ(kov_dl_display(1, 0, shown, shown->view_matrix), 0);
    set_dl_intf_mode(0);
    EXPECT_EQ(device.take().count(), 0);
    EXPECT_THAT(exported, testing::UnorderedElementsAre("line from 100 to 400", "polygon of 3"));
}

TEST_F(DisplayListsOfViews, StayWhileAnotherViewShowsThem) {
    record(draw_line, 2);
    disp_list *const recorded = list(2);
    const kov_dl shared = *find_list(shown, 2, 0);
    view *const other = make_view(L"OTHER");
    other->number = 5;
    viewport second{};
    second.shown = other;
    new_window_share_dls(window, &second);
    EXPECT_EQ(other->display.lists[0].list, shared.list);
    kov_dl_delete(2, 0, shown);
    EXPECT_EQ(other->display.lists[0].list, recorded);
    EXPECT_EQ(recorded->holders, 1);
    EXPECT_TRUE(first_token(recorded));
    free_view(other);
}

TEST_F(DisplayListsOfViews, StayBehindWhenTheirViewIsStoredThatShowsThemForAnother) {
    record(draw_line, 2);
    record(draw_line, 3);
    shown->display.owners[0] = shown->number + 1;
    view *const stored = make_view(L"STORED");
    kov_window_view_data(shown, stored, 1, 1);
    ASSERT_EQ(xar_count_func(&stored->display.lists), 1);
    EXPECT_EQ(stored->display.lists[0].id, 3);
    free_view(stored);
}

TEST_F(DisplayListsOfViews, GetAnotherOwnerWhenTheirsGivesThemUp) {
    graph_window *const first = drawing_window(occupy_window(make_window(), 3, L"a"));
    graph_window *const second = drawing_window(occupy_window(make_window(), 3, L"a"));
    merge_kov_window_bundles();
    enter_window(first);
    view *const owner = first->current_viewport->shown, *const sharer = second->current_viewport->shown;
    owner->number = 4;
    sharer->number = 5;
    record(draw_line, 2, 0, owner);
    new_window_share_dls(first, second->current_viewport);
    kov_dl_delete(2, 0, owner);
    ASSERT_EQ(xar_count_func(&sharer->display.owners), 1);
    EXPECT_EQ(sharer->display.owners[0], 5);
}

TEST_F(DisplayListsOfViews, ArePendingWhereTheyMayStillBeUsed) {
    record(draw_line);
    config_set_use_invalid_dl(1);
    disp_list_viewport_pending(window, window->current_viewport);
    EXPECT_FALSE(disp_list_is_valid());
    EXPECT_TRUE(disp_list_ok_to_play(shown));
    EXPECT_TRUE(is_pending_view_in_window(window));
    config_set_use_invalid_dl(0);
    EXPECT_FALSE(disp_list_ok_to_play(shown));
    use_displist_data(1);
    EXPECT_TRUE(disp_list_is_valid());
    use_displist_data(0);
}

TEST_F(DisplayListsOfViews, ArePendingAfterASubWindowHasGone) {
    constexpr double place[] = {100, 50, 10, 10};
    graph_window *const inner = create_sub_window(window->id, place);
    ASSERT_NE(inner, nullptr);
    EXPECT_EQ(disp_list_viewport_pending(inner, inner->current_viewport), 1);
}

TEST_F(DisplayListsOfViews, AreTracedWhileTheyArePlayed) {
    record(draw_line);
    set_run_mode(22);
    testing::internal::CaptureStdout();
    play();
    const std::string printed = testing::internal::GetCapturedStdout();
    set_run_mode(0);
    EXPECT_THAT(printed, testing::HasSubstr("dl_play_viewmatrix\n"));
    EXPECT_THAT(printed, testing::HasSubstr("dl_play_color 5\n"));
    EXPECT_THAT(printed, testing::HasSubstr("dl_play_multi_line (1)\n"));
}

} // namespace
