#include "graphics/action_groups.h"

#include "base/function_registry.h"
#include "graphics/input.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit_windows.h"

#include <cmath>
#include <vector>

namespace {

std::vector<double> delivered;
int keep(std::intptr_t, std::span<const fired_action> fired) {
    for (const fired_action &action : fired)
        delivered.push_back(action.value);
    return 0;
}

class ActionGroups : public ToolkitWindows {
protected:
    ActionGroups() {
        delivered.clear();
        set_using_new_device_code(1);
    }
    ~ActionGroups() override { set_using_new_device_code(0); }

    static int turn_dial(int number, double value) {
        input_event event = {.kind = event_dial, .modifiers = 0, .window = 0, .dial = {number, value, 0}};
        return process_event(&event, 0);
    }
};

TEST_F(ActionGroups, KeepTheirRange) {
    const struct {
        unsigned flags;
        double value, delivered;
    } cases[] = {{0, 1, 0.1},
                 {action_group_flag::wraps, 0.4, 0.5},
                 {action_group_flag::unlimited, 1.4, 0.5},
                 {action_group_flag::absolute, 1, 1}};
    const int group = create_action_group("TURN", {action_input::first_dial});
    register_callback(keep, 0, {group});
    for (const auto &[flags, value, expected] : cases) {
        set_action_group_attribs("TURN", {.value = 0.9, .flags = static_cast<int>(flags)});
        delivered.clear();
        EXPECT_EQ(turn_dial(1, 0.5), 1);
        EXPECT_NEAR(get_ag_from_id(group)->value, value, 1e-12);
        ASSERT_EQ(delivered.size(), 1);
        EXPECT_NEAR(delivered[0], expected, 1e-12);
    }
    set_action_group_attribs("TURN", {.value = 0.5, .flags = action_group_flag::wraps});
    turn_dial(1, 0.5);
    EXPECT_EQ(get_ag_from_id(group)->value, 1) << "the end belongs to the range";
    set_action_group_attribs("TURN", {.minimum = 2, .maximum = 2, .value = 2, .flags = 8});
    turn_dial(1, 0.5);
    EXPECT_EQ(get_ag_from_id(group)->value, 2);
    EXPECT_EQ(turn_dial(2, 0.5), 0);
    EXPECT_EQ(turn_dial(99, 0.5), 0);
}

TEST_F(ActionGroups, TakeAHeldControlKeyForOnePress) {
    bound::control_key_callback.rebind(+[](kov_window **, fired_action *fired) {
        delivered.push_back(fired->value);
        return 1;
    });
    const auto turn_with = [](unsigned modifiers) {
        input_event event = {.kind = event_dial, .modifiers = modifiers, .window = 0, .dial = {1, 0.5, 0}};
        process_event(&event, 0);
    };
    turn_with(0);
    delivered.clear();
    for (const unsigned modifiers : {event_modifier::control, event_modifier::control, 0u, 0u})
        turn_with(modifiers);
    EXPECT_THAT(delivered, testing::ElementsAre(1, -1));
    bound::control_key_callback.rebind(nullptr);
}

TEST_F(ActionGroups, SurviveValuesThatAreNoNumbers) {
    const int group = create_action_group("TURN", {action_input::first_dial});
    register_callback(keep, 0, {group});
    for (const double value : {HUGE_VAL, -HUGE_VAL, std::nan("")})
        turn_dial(1, value);
    EXPECT_EQ(get_ag_from_id(group)->value, 0);
    turn_dial(1, 0.5);
    EXPECT_EQ(get_ag_from_id(group)->value, 0.5);
}

// However many turns that were, as in trails that somebody has changed.
TEST_F(ActionGroups, WrapHugeValuesIntoTheirRange) {
    const int group = create_action_group("TURN", {action_input::first_dial});
    register_callback(keep, 0, {group});
    for (const double value : {1e17, -1e17, 1e300, -1e300}) {
        set_action_group_attribs("TURN",
                                 {.minimum = 5.9, .maximum = 6.2, .value = 6, .flags = action_group_flag::wraps});
        turn_dial(1, value);
        EXPECT_GE(get_ag_from_id(group)->value, 5.9);
        EXPECT_LE(get_ag_from_id(group)->value, 6.2);
    }
}

int keep_once(std::intptr_t, std::span<const fired_action>) {
    return remove_callback(keep_once);
}

TEST_F(ActionGroups, TellAllCallbacksEvenIfOneGoes) {
    const int group = create_action_group("TURN", {action_input::first_dial});
    register_callback(keep_once, 0, {group});
    register_callback(keep, 0, {group});
    turn_dial(1, 0.5);
    EXPECT_EQ(delivered, std::vector{0.5});
}

TEST_F(ActionGroups, HoldEachInputOnce) {
    const int group = create_action_group("MOVE", {40, 41});
    EXPECT_EQ(add_to_action_group("MOVE", {41, 42, 42}), group);
    EXPECT_EQ(remove_from_action_group("MOVE", {42}), group);
    EXPECT_EQ(remove_from_action_group("MOVE", {42}), -1);
    EXPECT_EQ(create_action_group("MOVE", {43}), group);
    EXPECT_EQ(remove_from_all_action_groups(43), group);
    EXPECT_EQ(ag_id_from_name("NOTHING"), -1);
    EXPECT_EQ(change_ag_range("NOTHING", 0, 1), 100);
}

TEST_F(ActionGroups, GetBackButtonsThatWereDisabled) {
    const int group = create_action_group("SPIN", {action_input::left_button});
    disable_left_button(1);
    disable_left_button(1);
    EXPECT_EQ(remove_from_action_group("SPIN", {action_input::left_button}), -1);
    disable_left_button(0);
    EXPECT_EQ(remove_from_action_group("SPIN", {action_input::left_button}), group);
}

} // namespace
