// The user works in several views of a drawing. A replay knows nothing but the trail, and does the same in the same
// windows.
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "graphics/draw/tools/grid.h"
#include "graphics/draw/window_services.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/input/window_input.h"
#include "graphics/menu_binding.h"
#include "graphics/menus/recorded_session.h"
#include "graphics/tools.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <random>

namespace {

// Picks an item, or presses a button in a window, or closes its frame. Windows are counted from the oldest that is
// open.
constexpr int closes = -1;
// A step with an item is a pick in a menu and its other fields don't count. Without one, the
// button is pressed at the point in the window, or the window is closed if the button is closes.
// The window is a place in the list of open windows, not an id.
struct view_step {
    std::string item = {};
    int button = 0;
    int window = 0;
    double x = 0, y = 0;
};

// What the user has still to do. run() fills it, take_step() takes from its front, and once it is
// empty the session ends.
std::deque<view_step> user;
std::vector<std::string> done;

// The window is asked for at the moment of the note, so two logs are equal only if the same things
// happened in the same windows.
int note(const std::string &what) {
    done.push_back(what + " in " + std::to_string(kov_get_current_window()));
    return 0;
}

// What items do.
int make_view() {
    kov_window *const made = create_window("VIEW", 1, nullptr);
    drawing_window(made)->functions = get_window_address(0)->functions; // items can be picked while he works there
    return note("made");
}
int make_side_view() {
    make_view();
    return enter_base_window();
}
// It stays open, unless nobody is there to read it.
int show_text() {
    // A replay creates the window and deletes it at once. In a live session it stays open and
    // counts among the windows that later steps can aim at.
    const bool replays = get_input_mode() == input_modes::trail;
    kov_window *const text = txttool_win_create(24, 80, -1, 0.7, 0, nullptr, replays);
    return text && replays && txttool_win_delete(text);
}
int pick() {
    vector point;
    int button;
    if (!kov_get_pick(point, &button, pick_code::left, 1)) return note("no pick");
    // Tens of units are enough to compare, so small differences between a live point and a
    // replayed one don't matter: 123.4 is logged as 12.
    return note("picked " + std::to_string(std::lround(point[0] / 10)) + " " +
                std::to_string(std::lround(point[1] / 10)));
}
int look() {
    return note("works");
}
int change_grid() {
    ruler grid = {};
    // Each window gets steps of its own, 70 in window 0 and 170 in window 2, so a snapped pick
    // shows whose grid was used.
    grid.first_step = grid.second_step = 70 + 50 * kov_get_current_window();
    set_window_grid(get_current_window_ptr(), grid);
    return 0;
}
int show_in_a_part() {
    graph_window *const window = get_current_window_address();
    const double width = window->canvas.world_width, height = window->canvas.world_height;
    viewport_contents part;
    // The middle half of the width and half of the height, counted from 0.
    const outline area = {width / 4, 0, 0, 3 * width / 4, height / 2, 0};
    part.area = area;
    // Asked for before the new viewport is added, so that the old one is deleted and the window is
    // never without any.
    viewport *const before = get_first_viewport(window);
    add_viewport(window, part);
    return delete_viewport(window, before);
}
int close_view() {
    // Noted first, while the window that is to be closed is still the current one.
    note("closed");
    if (!is_base_window_ptr(get_current_window_ptr())) kov_rid_edit_window(get_current_window_ptr());
    return enter_base_window();
}

// The constructor binds each item with its index in this table, and run_item() finds the function
// again by that index.
constexpr struct {
    const wchar_t *item;
    int (*run)();
} items[] = {
    {L"VIEW", make_view}, {L"SIDE VIEW", make_side_view}, {L"TEXT", show_text},      {L"PICK", pick},
    {L"WHERE", look},     {L"GRID", change_grid},         {L"PART", show_in_a_part}, {L"QUIT WINDOW", close_view}};

class SeveralViews : public RecordedSession {
protected:
    // The base class gets take_step() as the source of input. The menu is made before its items
    // are bound, as a binding needs a menu to go to.
    SeveralViews() : RecordedSession(take_step) {
        init_trl_sp_functions();
        set_multiple_windows(1);
        enable_grid_snap();
        std::vector<const wchar_t *> keys;
        for (const auto &[item, run] : items)
            keys.push_back(item);
        make_menu("VIEWS", keys);
        for (std::size_t i = 0; i < std::size(items); ++i)
            kovmenu_on_button_ws(L"VIEWS", items[i].item, run_item, i, 0);
    }
    // Both settings were switched on for the whole program, so they are switched off again for the
    // tests that follow.
    ~SeveralViews() override {
        set_multiple_windows(0);
        disable_grid_snap();
    }

    struct session {
        std::string trail;
        std::vector<std::string> done;
    };
    // Each run begins with an empty log, no grid in window 0 and that window in view, so that a
    // live run and its replay start alike. The log is copied into the result, since the next run
    // clears it.
    static session run(std::deque<view_step> steps) {
        user = std::move(steps);
        done.clear();
        *get_window_address(0)->grid = {};
        set_viewing_window(get_window_address(0));
        std::string trail = run_menu("VIEWS");
        std::ranges::transform(trail, trail.begin(), uppercase); // as a replay writes the command of a frame
        // The trail has been taken by now, so these closings are not in it. Views left open would
        // change the ids of those that the next run makes.
        for (int id = get_max_num_of_windows() - 1; id >= 0; --id)
            if (is_window_id_valid(id)) kov_rid_edit_window(get_window_address(id));
        enter_base_window();
        return {trail, done};
    }
    // Runs without any steps, so whatever is logged comes from the trail alone.
    static session replay() {
        replay_session();
        return run({});
    }

private:
    static int run_item(std::intptr_t item, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        return items[item].run();
    }

    // Ids can have gaps: if 0 and 2 are open, the window 1 of a step is the one with id 2. The
    // message window is left out, so no step can press a button in it or close it.
    static std::vector<int> open_windows() {
        std::vector<int> open;
        for (int id = 0; id < get_max_num_of_windows(); ++id)
            if (is_window_id_valid(id) && id != get_message_window()) open.push_back(id);
        return open;
    }

    // The first window that is asked answers for all.
    static int take_step(graph_window *, int *id, double *point, int *picked, int *inside, int *button, int *,
                         const wchar_t **, menu_row *, resize_record **, input_event *) {
        if (user.empty()) return set_kov_exit_flag(1), 0;
        const view_step step = user.front();
        user.pop_front();
        if (!step.item.empty()) {
            menu_row row;
            row.slot = find_active_menu_of_item(to_wide(step.item.c_str()).c_str(), &row.row);
            set_current_menu_num(row.slot);
            set_current_menu_item(row.row);
            click_item(row, 0);
            return 0;
        }
        const std::vector<int> open = open_windows();
        // Steps are drawn without knowing how many windows will be open. Window 3 with two open
        // ones is 3 % 2 = 1, the second of them.
        const int window = open[step.window % open.size()];
        if (step.button == closes) {
            wchar_t keys[2];
            // Window 0 is kept, whatever the step says, because every run starts and ends there.
            if (window != 0) delete_application_window(get_window_address(window), keys);
            return 0;
        }
        *id = window;
        point[0] = step.x;
        point[1] = step.y;
        *button = step.button;
        // The result 1 says that a point and a button were filled in. Picks of items and closed
        // windows return 0, as they have done their work already.
        return *picked = *inside = 1;
    }
};

} // namespace

// The seed is fixed, so a failure comes back with the same steps. Each of the 200 rounds plays 16
// steps live and then from the trail, and the first failure ends the test.
TEST_F(SeveralViews, AreWorkedInAgain) {
    std::mt19937 random(7);
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    for (int i = 0; i < 200 && !HasFailure(); ++i) {
        std::deque<view_step> steps;
        std::string names;
        for (int j = 0; j < 16; ++j) {
            constexpr int buttons[] = {pick_code::left, pick_code::left, pick_code::right, pick_code::none, closes};
            view_step step;
            if (below(2))
                step.item = to_narrow(items[below(std::size(items))].item);
            else
                step = {.button = buttons[below(std::size(buttons))],
                        .window = below(4),
                        .x = 20. * below(20),
                        .y = 20. * below(15)};
            names += step.item.empty() ? std::to_string(step.button) + "@" + std::to_string(step.window) : step.item;
            names += ", ";
            steps.push_back(step);
        }
        // The two are initialized from left to right, so the live session is over before the
        // replay starts.
        const session live = run(steps), again = replay();
        EXPECT_EQ(again.done, live.done) << names << "\n" << live.trail;
        EXPECT_EQ(again.trail, live.trail) << names;
    }
}

// Two steps press the left button, but only the second one, in window 0, is logged as a pick.
// WHERE still works in window 0 after the text window was opened.
TEST_F(SeveralViews, AreNoTexts) {
    const std::deque<view_step> steps = {{.item = "TEXT"},
                                         {.item = "WHERE"},
                                         {.item = "PICK"},
                                         {.button = pick_code::left, .window = 1, .x = 20, .y = 20},
                                         {.button = pick_code::left, .window = 0, .x = 100, .y = 100}};
    EXPECT_THAT(run(steps).done, testing::ElementsAre("works in 0", "picked 12 73 in 0"));
}

// Trails before version 422 tell of each change of the window, later ones only of those by picks.
TEST_F(SeveralViews, AreFoundInStoredTrails) {
    // The first number in the lines is the version. The same two items work in window 2 under 873
    // and in window 0 under 421. A change to window 9, which nothing has made, is passed over. In
    // the last case GRID gives window 2 steps of 170, so the pick near the corner snaps to 170 and
    // is logged as 17.
    const struct {
        const char *lines, *place;
    } cases[] = {
        {"873\n#SIDE VIEW\n#WHERE\n", "works in 2"},
        {"421\n#SIDE VIEW\n#WHERE\n", "works in 0"},
        {"421\n#SIDE VIEW\n#WHERE\n#Change_Window 2\n", "works in 2"},
        {"873\n#SIDE VIEW\n#Change_Window 0\n#Change_Window 2\n#Change_Window 0\n#WHERE\n", "works in 0"},
        {"873\n#SIDE VIEW\n0.1 0.1 L\n#WHERE\n", "works in 0"},
        {"873\n#SIDE VIEW\n0.1 0.1 L\n#Change_Window 2\n#WHERE\n", "works in 2"},
        {"873\n#SIDE VIEW\n0.1 0.1 L\n#Change_Window 9\n#WHERE\n", "works in 0"},
        {"873\n#SIDE VIEW\n#GRID\n#PICK\n0.1 0.1 L\n#Change_Window 9\n", "picked 17 17 in 2"},
    };
    for (const auto &[lines, place] : cases) {
        write_file("before.txt", "!trail file version No. " + std::string(lines));
        EXPECT_THAT(replay().done, testing::ElementsAre("made in 2", place)) << lines;
    }
    // SIDE VIEW goes back to the base window by itself, and as no pick did that, the trail has no
    // line for it.
    EXPECT_EQ(run({{.item = "SIDE VIEW"}, {.item = "WHERE"}}).trail, "#SIDE VIEW\n#WHERE\n");
}
