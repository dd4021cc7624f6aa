/*
 * Drives the thermometer tool without a mouse, with a queue of clicks in place of the pointer and
 * a list that collects the reported events. A test fills clicks(), calls run() to open the tool on
 * two gauges, and looks at the values, events and recorded trail. Some tests feed that trail back
 * and run again with an empty queue. Queue and list are static and outlive a test, so the fixture
 * empties them.
 */
#include "graphics/text/tools/thermometer.h"

#include "graphics/named_functions.h"
#include "graphics/text/tools/recorded_tool.h"
#include "graphics/two_gauges.h"
#include "math/matrix4.h"

#include <deque>
#include <random>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct click {
    double x, y; // in the grid of the tool
    int button;
};
std::deque<click> &clicks() {
    static std::deque<click> left;
    return left;
}
// Hands out the front click and returns whether a button was pressed, so that button 0 is a mere
// movement. The tool must be open, since its matrix and id are used whichever window was asked.
int next_click(graph_window *, int *id, double *point, int *picked, int *inside, int *button, int *,
               const wchar_t **typed, menu_row *, resize_record **, input_event *event) {
    // Ends a tool that wants more clicks than the test gave, which could otherwise wait for ever.
    if (clicks().empty()) throw std::runtime_error("nothing left to click");
    const click next = clicks().front();
    clicks().pop_front();
    graph_window *const tool = get_thermo_win()->drawing;
    const vector place = {next.x, next.y, 0};
    point_x_matrix4(tool->pan_zoom_pixel, place, point);
    *id = tool->id;
    *typed = nullptr;
    *button = next.button;
    *picked = next.button != 0;
    *inside = 1;
    *event = {.kind = event_mouse, .modifiers = 0, .window = tool->id, .mouse = {point[0], point[1], next.button}};
    return *picked;
}

struct told {
    thermo_reason reason;
    std::vector<double> values;
};
std::vector<told> &events() {
    static std::vector<told> all;
    return all;
}

class Thermometer : public RecordedTool {
protected:
    Thermometer() {
        set_using_new_device_code(1);
        for (graph_window *each = get_first_window(); each; each = each->next)
            each->functions.get_buttons_pointers = next_click;
        clicks().clear();
        events().clear();
    }
    ~Thermometer() override { set_using_new_device_code(0); }

    const double *run() {
        const std::array<int, 2> groups = make_two_gauges();
        const thermometer_set set = {
            .title = "Sizes", .exit_kind = 0, .data = 0, .groups = groups, .callback = [](const thermo_event &event) {
                events().push_back({event.reason, {event.values.begin(), event.values.end()}});
            }};
        return thermo_tool(set);
    }
};

// Heights in the grid: gauges are stacked 2.8 apart, the first on top, with the result area above
// them. With a single gauge, 2.8 + 0.84 therefore picks the result.
constexpr double first_gauge = 2.8 + 0.84, second_gauge = 0.84, result_area = 5.6 + 0.84;

TEST_F(Thermometer, FollowsThePointerUntilTheResultIsPicked) {
    // Across, 4 is a quarter of the scale and 7.6 is half of it, as the fractions in the trail
    // below show; they give 20 and 180.
    clicks() = {{4, first_gauge, 1}, {7.6, second_gauge, 1}, {4, result_area, 1}};
    const double *const values = run();
    ASSERT_TRUE(values);
    EXPECT_NEAR(values[0], 20, 1e-6);
    EXPECT_NEAR(values[1], 180, 1e-6);
    ASSERT_EQ(events().size(), 3u);
    EXPECT_EQ(events()[0].reason, thermo_drawn);
    EXPECT_THAT(events()[0].values, ElementsAre(15, 0));
    EXPECT_EQ(events()[1].reason, thermo_changed);
    EXPECT_EQ(get_thermo_status(), nullptr);
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());

    const std::string recorded = trail();
    EXPECT_THAT(recorded, HasSubstr("*WIDTH 0.250000 \n*TURN 0.500000 \n*THERMO_EXIT 1.000000 \n"));
    replay(recorded);
    const double *const replayed = run();
    ASSERT_TRUE(replayed);
    EXPECT_NEAR(replayed[0], 20, 1e-6);
    EXPECT_NEAR(replayed[1], 180, 1e-6);
    EXPECT_EQ(trail(), recorded);
}

// Trails from before there were lines for action groups name the gauge behind each pick.
TEST_F(Thermometer, ReplaysPicksThatNameTheirPlace) {
    // The picks have nearly the same place, so only the names tell them apart: Width becomes 20,
    // PassiveZone changes nothing and Rezult Box ends the tool.
    replay("0.004 0.0001 L\n@@Width\n0.004 0 L\n@@PassiveZone\n0.004 0 L\n@@Rezult Box\n0.5 0.5 L\n");
    const double *const values = run();
    ASSERT_TRUE(values);
    EXPECT_NEAR(values[0], 20, 1e-6);
    EXPECT_EQ(values[1], 0);
}

TEST_F(Thermometer, ShowsAsManyDecimalsAsTheRangeNeeds) {
    // The range decides, not the value: a range of 0.02 shows three decimals, 0.2 two, 2 one and
    // 18 none. A half goes away from zero, as -2.5 becomes -3.
    const struct {
        double minimum, maximum, value;
        const wchar_t *text;
    } cases[] = {{0, 0.02, 0.0125, L"0.013"}, {0, 0.2, 0.126, L"0.13"}, {0, 2, 1.26, L"1.3"}, {-9, 9, -2.5, L"-3"}};
    for (const auto &shown : cases) {
        const int group = create_action_group("LENGTH", {action_input::first_slider});
        set_action_group_attribs(
            "LENGTH", {.minimum = shown.minimum, .maximum = shown.maximum, .value = shown.value, .flags = 1});
        set_thermo_titles("LENGTH", L"Length", " ");
        const thermometer_set set = {
            .title = "Sizes", .exit_kind = 0, .data = 0, .groups = {&group, 1}, .callback = nullptr};
        clicks() = {{4, 2.8 + 0.84, 1}};
        taken();
        thermo_tool(set);
        EXPECT_THAT(taken(), testing::Contains(shown.text));
    }
}

TEST_F(Thermometer, KeepsItsArrowsOnTheScale) {
    static float tip;
    // Must come before thermo_tool, whose window takes its device functions from here. They are
    // those of the message window, except that a filled triangle leaves the x of its first corner
    // in tip.
    bound::dep_copy_graphics_fns.rebind(+[](graph_fns *table) {
        *table = get_message_window_ptr()->drawing->functions;
        table->draw_filled_triangle = [](graph_window *, const float *a, const float *, const float *) {
            tip = a[0];
            return 0;
        };
        return 1;
    });
    static std::vector<float> tips;
    tips.clear();
    const auto draw_arrows = [](const thermo_event &) {
        // Both ends of the scale, then a value beyond each, which must be drawn at the nearer end:
        // -5 like 0 and 12 like 9.
        for (const double value : {0, 9, -5, 12}) {
            thermo_arrow(get_thermo_status(), 0, value);
            tips.push_back(tip);
        }
    };
    const int group = create_action_group("LENGTH", {action_input::first_slider});
    set_action_group_attribs("LENGTH", {.minimum = 0, .maximum = 9, .value = 3, .flags = 1});
    clicks() = {{4, 2.8 + 0.84, 1}};
    thermo_tool({.title = "Sizes", .exit_kind = 0, .data = 0, .groups = {&group, 1}, .callback = draw_arrows});
    ASSERT_GE(tips.size(), 4u);
    EXPECT_LT(tips[0], tips[1]);
    EXPECT_EQ(tips[2], tips[0]);
    EXPECT_EQ(tips[3], tips[1]);
}

TEST_F(Thermometer, LeavesGroupsWithoutARangeAlone) {
    const int group = create_action_group("LENGTH", {action_input::first_slider});
    set_action_group_attribs("LENGTH", {.minimum = 5, .maximum = 5, .value = 5, .flags = 1});
    // One group more than the tool takes. It must refuse before it asks for a click, because the
    // queue is empty by then.
    const std::vector<int> groups(most_gauges + 1, group);
    thermometer_set set = {.title = "Sizes", .exit_kind = 0, .data = 0, .groups = {&group, 1}, .callback = nullptr};
    clicks() = {{4, 0.84, 1}, {4, 0.84, pick_code::right}, {4, 2.8 + 0.84, 1}};
    ASSERT_TRUE(thermo_tool(set));
    EXPECT_EQ(get_ag_from_id(group)->value, 5);
    set.groups = groups;
    EXPECT_EQ(thermo_tool(set), nullptr);
}

TEST_F(Thermometer, ReplaysWhateverWasClicked) {
    std::mt19937 random(7);
    // The heights stay below 5.6, where the result area begins, so no random click can end the
    // tool before the last one does. The fixed seed repeats the same clicks in each run of the
    // test.
    std::uniform_real_distribution<double> x(-1, 9), y(-1, 5.6);
    for (int round = 0; round < 20; round++) {
        for (int i = 0; i < 50; i++)
            clicks().push_back({x(random), y(random), random() % 4 == 0 ? pick_code::none : pick_code::left});
        clicks().push_back({4, result_area, pick_code::left});
        trl_open_output();
        const double *const values = run();
        ASSERT_TRUE(values);
        // Copied before the replay, because values is read again after the second run. The trail
        // keeps six decimals of a fraction, hence the wider tolerance there.
        const std::vector<double> shown(values, values + 2);
        EXPECT_TRUE(clicks().empty());
        const std::string recorded = trail();
        replay(recorded);
        ASSERT_TRUE(run());
        EXPECT_NEAR(values[0], shown[0], 1e-3);
        EXPECT_EQ(trail(), recorded);
        stop_replay();
    }
}

TEST_F(Thermometer, LeavesTheWindowOfTheApplicationAsTheCurrentOne) {
    const thermometer_set set = {
        .title = "Sizes", .exit_kind = 0, .data = 0, .groups = {}, .callback = [](const thermo_event &event) {
            // Leaves the tool in the worst state, with its own window current and an exception on
            // the way out; the base window must be current again all the same.
            enter_window(event.window);
            throw 1;
        }};
    EXPECT_THROW(thermo_tool(set), int);
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
    EXPECT_EQ(get_thermo_status(), nullptr);
}

TEST_F(Thermometer, IsCancelledWhenItsWindowIsClosed) {
    get_base_window_ptr()->drawing->functions.get_buttons_pointers =
        [](graph_window *base, int *id, double *, int *picked, int *, int *, int *, const wchar_t **, menu_row *,
           resize_record **, input_event *event) {
            // Closes the window while the tool waits for the pointer, and then reports a movement
            // without a pick. Later calls find no window and skip this.
            if (kov_window *const tool = get_thermo_win()) delete_window_(tool);
            *id = base->id;
            *event = {.kind = event_mouse, .modifiers = 0, .window = base->id, .mouse = {9, 9, 0}};
            return *picked = 0;
        };
    EXPECT_EQ(run(), nullptr);
    EXPECT_EQ(get_thermo_status(), nullptr);
    // The added line shows where the replay stops: a cancelled tool may read its own lines but
    // must leave the next one.
    const std::string recorded = trail() + "next\n";
    replay(recorded);
    EXPECT_EQ(run(), nullptr);
    trail_line line;
    EXPECT_STREQ(trl_look_ws(line), L"next\n");
}

TEST_F(Thermometer, IsCancelledByTheMiddleButton) {
    clicks() = {{7.6, first_gauge, 1}, {1, 1, pick_code::middle}};
    EXPECT_EQ(run(), nullptr);
    EXPECT_EQ(get_thermo_win(), nullptr);
}

} // namespace
