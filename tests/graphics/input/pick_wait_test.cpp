// What a user does with mouse and keyboard lies in the trail, and a replay does it again.
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/input/window_input.h"
#include "graphics/menu_binding.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/recorded_session.h"
#include "graphics/menus/records.h"
#include "graphics/menus/rows.h"
#include "graphics/sampling.h"
#include "graphics/trail.h"
#include "graphics/trail/comment_actions.h"
#include "graphics/trail/reading.h"
#include "graphics/trail/writing.h"
#include "graphics/view_calls.h"
#include "support/captured_output.h"
#include "support/leaks.h"
#include "support/temporary_directory.h"

#include <cmath>
#include <deque>
#include <random>

using testing::ElementsAre;

namespace {

// Clicks on an item, types keys, moves the mouse in a window or presses a button there. Behind the last one the session
// ends.
struct user_step {
    std::string item = {};
    std::wstring keys = {};
    int button = 0;
    double x = 0, y = 0;
    int window = 0;
};

std::deque<user_step> user;

class WaitForPicks : public RecordedSession {
protected:
    static inline std::vector<std::string> events; // what items did
    static inline int rubber_bands;                // that the device has drawn

    WaitForPicks() : RecordedSession(take_step) {
        events.clear();
        for (int id = 0; id <= get_number_windows(); id++)
            if (is_window_id_valid(id))
                get_window_address(id)->functions.draw_box = [](graph_window *, const float *, const float *) {
                    return ++rubber_bands;
                };
        make_menu("MAIN", {L"SAVE", L"PICK", L"LOOK", L"NOW", L"MORE", L"BOX", L"DONE"});
        make_menu("MORE", {L"FIT", L"SAVE", L"PICK", L"DONE"});
        for (const char *menu : {"MAIN", "MORE"}) {
            kovmenu_on_button(menu, "SAVE", write_menu, find_menu_named(menu), 0);
            kovmenu_on_button(menu, "PICK", pick, 0, 0);
            kovmenu_on_button(menu, "DONE", kovmenu_exit_action_up2, 0, 3);
            kovmenu_on_button(menu, menu, kovmenu_exit_action_up2, 0, 4);
        }
        kovmenu_on_button("MAIN", "LOOK", pick, 0, 0);
        kovmenu_priority("MAIN", "LOOK", asynchronous_priority);
        kovmenu_on_button("MAIN", "NOW", pick, 0, 0);
        kovmenu_priority("MAIN", "NOW", immediate_priority);
        kovmenu_on_button("MAIN", "MORE", open_more, 0, 0);
        kovmenu_on_button("MAIN", "BOX", pick_box, 0, 0);
        kovmenu_on_button("MORE", "FIT", write_menu, 99, 0);
    }

    // The trail behind its first line.
    std::string run(std::deque<user_step> steps) {
        user = std::move(steps);
        events.clear();
        rubber_bands = 0;
        return run_menu("MAIN");
    }

    std::string replay() {
        replay_session();
        return run({});
    }

    static int take_step(graph_window *window, int *id, double *point, int *picked, int *inside, int *button, int *,
                         const wchar_t **keys, menu_row *, resize_record **, input_event *) {
        static user_step step;
        *id = window->id;
        if (user.empty() && window->id == 0) return set_kov_exit_flag(1), 0;
        if (user.empty() || user.front().window != window->id) return 0;
        step = user.front();
        user.pop_front();
        *inside = 1;
        if (!step.item.empty()) {
            menu_row row;
            row.slot = find_active_menu_of_item(to_wide(step.item.c_str()).c_str(), &row.row);
            if (row.slot < 0) return 0;
            set_current_menu_num(row.slot);
            set_current_menu_item(row.row);
            click_item(row, 0);
            return 0;
        }
        if (!step.keys.empty()) *keys = step.keys.c_str();
        point[0] = step.x;
        point[1] = step.y;
        *button = step.button;
        *picked = step.button != 0;
        return step.keys.empty();
    }

private:
    static int write_menu(std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                          std::intptr_t) {
        events.push_back("saved " + std::to_string(menu));
        return 0;
    }
    static int pick(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        vector point;
        int button;
        events.push_back("picking");
        if (kovmenu_get_pick(point, &button, pick_code::buttons))
            events.push_back("picked with " + std::to_string(button));
        else
            events.push_back(std::string("no pick, but ") + what_is_next_command());
        return 0;
    }
    static int pick_box(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        outline box;
        const int is_box = kov_getbox(nullptr, box);
        events.push_back(is_box ? "a box " + std::to_string(std::lround(box[3] - box[0])) + " wide" : "no box");
        return 0;
    }
    static int open_more(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        kovmenu_make(0, "MORE");
        events.push_back("MORE left with " + std::to_string(kovmenu_action("MORE")));
        return 0;
    }
};

} // namespace

TEST_F(WaitForPicks, RunsACommandOnceThatEndsThePickOfAnother) {
    const std::string trail = run({{.keys = L"look\r"}, {.keys = L"save\r"}});
    const std::vector<std::string> done = events;
    EXPECT_THAT(done, ElementsAre("picking", "no pick, but SAVE", "saved 0"));
    EXPECT_EQ(trail, "#LOOK\n#SAVE\n");
    EXPECT_EQ(replay(), trail);
    EXPECT_EQ(events, done);
}

// It takes clicks and typed names like any other, and the pick goes on behind it.
TEST_F(WaitForPicks, GoesOnBehindAMenuThatWasOpenedMeanwhile) {
    kovmenu_priority("MAIN", "MORE", asynchronous_priority);
    for (const user_step &opening : {user_step{.item = "MORE"}, user_step{.keys = L"more\r"}}) {
        const std::string trail = run({{.item = "PICK"},
                                       opening,
                                       {.item = "FIT"},
                                       {.keys = L"fit\r"},
                                       {.item = "DONE"},
                                       {.button = 1, .x = 3, .y = 4}});
        const std::vector<std::string> done = events;
        EXPECT_THAT(done, ElementsAre("picking", "saved 99", "saved 99", "MORE left with 3", "picked with 1"));
        EXPECT_EQ(replay(), trail);
        EXPECT_EQ(events, done);
    }
}

TEST_F(WaitForPicks, HasOneLineForTheReleaseOfAButton) {
    trl_open_output();
    user = {{.button = 1, .x = 3, .y = 4}, {.x = 5, .y = 6}, {.x = 7, .y = 8}, {.x = 9, .y = 8}};
    while (!user.empty()) {
        graphic_pick picked;
        int held;
        mousexy(&picked, &held, 0);
    }
    trl_close_output();
    std::string letters;
    std::istringstream lines(read_file("trail.txt.1"));
    for (std::string line; std::getline(lines, line);)
        letters += line.back();
    EXPECT_THAT(letters, testing::EndsWith("LU")); // perhaps behind the release of a button before
}

// Moves are seen, but the trail needs only the clicks; those in another window are none of its own.
TEST_F(WaitForPicks, FollowsTheMouseWithARubberBand) {
    graph_window *const other = drawing_window(create_window("OTHER", 1, nullptr));
    other->functions.get_buttons_pointers = take_step;
    set_input_window(other->id, 1);
    enter_window(get_window_address(0));
    set_viewing_window(get_window_address(0));
    const int away = other->id;
    const std::string trail = run({{.item = "BOX"},
                                   {.button = 1, .x = 3, .y = 4},
                                   {.x = 5, .y = 6},
                                   {.button = 1, .x = 100, .y = 100, .window = away},
                                   {.x = 7, .y = 8},
                                   {.button = 1, .x = 9, .y = 8}});
    const std::vector<std::string> done = events;
    EXPECT_EQ(rubber_bands, 4); // each is drawn twice, which removes it
    EXPECT_EQ(std::ranges::count(trail, '\n'), 3) << trail;
    EXPECT_EQ(replay(), trail);
    EXPECT_EQ(events, done);
}

TEST_F(WaitForPicks, HasEachMotionInAFullTrailAlsoTheOneBehindAClick) {
    const auto follow = [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        vector base, anchor, sample;
        int button;
        kovmenu_get_pick(base, &button, pick_code::buttons);
        sample_loop_calls calls;
        calls.on_sample = [](const vector, const vector, vector point, int *, int) {
            events.push_back(std::to_string(std::lround(point[0])));
            return 0;
        };
        return sample_loop_full_trail(base, anchor, sample, &button, calls, {});
    };
    kovmenu_on_button("MAIN", "PICK", follow, 0, 0);
    const std::string trail = run({{.item = "PICK"},
                                   {.button = 1, .x = 30, .y = 4},
                                   {.x = 50, .y = 6},
                                   {.x = 70, .y = 8},
                                   {.button = 1, .x = 90, .y = 8}});
    const std::vector<std::string> done = events;
    EXPECT_EQ(done.size(), 3u);
    EXPECT_EQ(replay(), trail);
    EXPECT_EQ(events, done) << trail;
}

// Nothing waits behind it for ever, or stands in the way of the next item.
TEST_F(WaitForPicks, RefusesCommandsDuringARubberBandThatEndAnotherPick) {
    run({{.item = "BOX"},
         {.button = 1, .x = 3, .y = 4},
         {.item = "NOW"},
         {.item = "SAVE"},
         {.item = "NOW"},
         {.button = 2, .x = 5, .y = 6},
         {.button = 1, .x = 9, .y = 8}});
    EXPECT_THAT(events, ElementsAre("picking", "no pick, but SAVE", "picking", "picked with 2", "a box 7 wide"));
}

// An application may close a window as soon as somebody picks in it.
TEST_F(WaitForPicks, OutlivesWindowsThatArePickedIn) {
    for (const int answer : {0, 1}) {
        kov_window *const other = create_window("OTHER", 1, nullptr);
        graph_window *const drawing = drawing_window(other);
        set_input_window(drawing->id, 1);
        drawing->functions.get_buttons_pointers = [](graph_window *window, int *id, double *, int *picked, int *inside,
                                                     int *button, int *, const wchar_t **, menu_row *, resize_record **,
                                                     input_event *) -> int {
            *id = window->id;
            return *picked = *inside = *button = 1;
        };
        kept(kov_set_mouse_callback(
            other,
            [](kov_window *window, const vector, int, int, std::intptr_t answer) {
                kov_rid_edit_window(window);
                return static_cast<int>(answer);
            },
            answer));
        enter_base_window();
        user = {{.item = "NONE"}, {.button = 2, .x = 3, .y = 4}};
        vector point;
        int button;
        EXPECT_EQ(kov_get_pick(point, &button, pick_code::buttons, 0), 1);
        EXPECT_EQ(button, 2);
    }
}

// The second window shows its model in a part of it, and an application hears of its picks.
TEST_F(WaitForPicks, PicksInTheSameWindowsAgain) {
    static std::deque<user_step> steps;
    std::vector<std::string> done[2];
    for (const bool replays : {false, true}) {
        kov_window *const other = create_window("OTHER", 1, nullptr);
        graph_window *const drawing = drawing_window(other);
        const double width = drawing->canvas.world_width, height = drawing->canvas.world_height;
        viewport_contents half;
        const outline area = {width / 4, 0, 0, 3 * width / 4, height / 2, 0};
        half.area = area;
        add_viewport(drawing, half);
        delete_viewport(drawing, get_first_viewport(drawing));
        set_input_window(drawing->id, 1);
        kept(kov_set_mouse_callback(
            other,
            [](kov_window *, const vector point, int button, int, std::intptr_t) {
                if (button) events.push_back("heard of " + std::to_string(std::lround(point[0])));
                return 0;
            },
            0));
        steps = {{.button = 1, .x = 150, .y = 290}, {.button = 2, .x = 160, .y = 280}};
        drawing->functions.get_buttons_pointers = [](graph_window *window, int *id, double *point, int *picked,
                                                     int *inside, int *button, int *, const wchar_t **, menu_row *,
                                                     resize_record **, input_event *) -> int {
            *id = window->id;
            if (steps.empty()) return 0;
            point[0] = steps.front().x;
            point[1] = steps.front().y;
            *button = steps.front().button;
            steps.pop_front();
            return *picked = *inside = 1;
        };
        enter_base_window();
        events.clear();
        trl_open_output();
        EXPECT_EQ(!replays || execute_trail_low(1, L"again"), true);
        for (int i = 0; i < 2; ++i) {
            user = {{.item = "NONE"}, {.item = "NONE"}};
            vector point;
            int button;
            printed_by([&] { kov_get_pick(point, &button, pick_code::buttons, 0); });
            events.push_back(std::to_string(button) + " at " + std::to_string(std::lround(point[0])) + " " +
                             std::to_string(std::lround(point[1])) + " in " + std::to_string(kov_get_current_window()));
        }
        trl_close_output();
        events.push_back(read_file("trail.txt.1"));
        std::filesystem::rename("trail.txt.1", "again.txt");
        done[replays] = events;
        kov_rid_edit_window(other);
    }
    EXPECT_EQ(done[1], done[0]);
    EXPECT_THAT(done[0], ElementsAre("heard of 353", "1 at 207 321 in 2", "heard of 377", "2 at 254 369 in 2",
                                     testing::HasSubstr("\n#Change_Window 2\n")));
}

TEST_F(WaitForPicks, StaysInTheWindowThatAReplayHasEntered) {
    graph_window *const other = drawing_window(create_window("OTHER", 1, nullptr));
    enter_base_window();
    set_viewing_window(get_current_window_address());
    set_input_window(0, 1);
    kovmenu_make(0, "MAIN");
    write_file("again.txt", "!trail file version No. 873\n#Change_Window " + std::to_string(other->id) + "\n");
    ASSERT_EQ(execute_trail_low(1, L"again"), 1);
    user = {{.item = "SAVE"}};
    int command;
    printed_by([&] { seek_command(&command); });
    EXPECT_EQ(kov_get_current_window(), other->id);
    kov_rid_edit_window(other);
}

// It runs behind the item that waits for the pick.
TEST_F(WaitForPicks, GoesOnBehindAnItemThatPushesACommand) {
    const auto push = [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        return kovmenu_push_command("SAVE");
    };
    kovmenu_on_button("MAIN", "LOOK", push, 0, 0);
    const std::string trail = run({{.item = "PICK"}, {.item = "LOOK"}, {.button = 1, .x = 3, .y = 4}});
    const std::vector<std::string> done = events;
    EXPECT_THAT(done, ElementsAre("picking", "picked with 1", "saved 0"));
    EXPECT_EQ(replay(), trail);
    EXPECT_EQ(events, done);
}

TEST_F(WaitForPicks, RunsADefaultItemOnceBehindAPickThatALessonWants) {
    trl_on_comment("test_pick", [](int, const wchar_t *const *) {
        set_in_user_pick();
        return 1;
    });
    kovmenu_set_default_item("MAIN", "SAVE");
    write_file("again.txt", "!trail file version No. 873\n`test_pick\n#SAVE\n");
    ASSERT_EQ(execute_trail_low(1, L"again"), 1);
    run({});
    trl_on_comment("test_pick", nullptr);
    EXPECT_THAT(events, ElementsAre("saved 0"));
}

TEST_F(WaitForPicks, ShowsOneReplayedItemAtATimeAsTheOneUnderThePointer) {
    kovmenu_make(0, "MAIN");
    write_file("again.txt", "!trail file version No. 873\n#SAVE\n#PICK\n");
    ASSERT_EQ(execute_trail_low(1, L"again"), 1);
    for (const char *const item : {"SAVE", "PICK"}) {
        int command;
        char run[256];
        printed_by([&] { seek_command(&command); });
        pop_command_from_stack(run);
        kovmenu_highlight("MAIN", item); // as long as it runs
        kovmenu_dehighlight("MAIN", item);
    }
    EXPECT_EQ(menus[0].rows[0].background, color_background);
    EXPECT_EQ(menus[0].rows[1].background, 0);
}

TEST_F(WaitForPicks, ShowsTheRowOfAReplayedItemInAScrolledMenu) {
    const int menu = make_menu("LONG", 30);
    kovmenu_make(0, "LONG");
    _scroll_menu_num_(menu, -5);
    write_file("again.txt", "!trail file version No. 873\n#ITEM 7\n");
    ASSERT_EQ(execute_trail_low(1, L"again"), 1);
    int command;
    char run[256];
    printed_by([&] { seek_command(&command); });
    pop_command_from_stack(run);
    EXPECT_NE(get_current_menu_item(), 7);
    EXPECT_EQ(get_current_menu_item(), find_row_of_menu_item(menu, 7));
}

TEST_F(WaitForPicks, IsReplayedAsItWas) {
    std::mt19937 random(5);
    static const user_step steps[] = {{.item = "SAVE"},
                                      {.item = "PICK"},
                                      {.item = "LOOK"},
                                      {.item = "NOW"},
                                      {.item = "MORE"},
                                      {.item = "FIT"},
                                      {.item = "DONE"},
                                      {.keys = L"save\r"},
                                      {.keys = L"lo"},
                                      {.keys = L"ok\r"},
                                      {.button = 1, .x = 3, .y = 4},
                                      {.button = 2, .x = 5, .y = 6},
                                      {.button = 3},
                                      {.x = 7, .y = 8}};
    for (int session = 0; session < 60 && !HasFailure(); session++) {
        std::deque<user_step> all;
        std::string names;
        for (int i = 0; i < 12; i++) {
            all.push_back(steps[random() % std::size(steps)]);
            names += all.back().item + to_narrow(all.back().keys.c_str()) + std::to_string(all.back().button) + " ";
        }
        const std::string trail = run(all);
        const std::vector<std::string> done = events;
        EXPECT_EQ(replay(), trail) << names;
        EXPECT_EQ(events, done) << names << "\n" << trail;
    }
}
