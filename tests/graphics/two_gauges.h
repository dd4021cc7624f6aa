// Two gauges for the thermometer tool: a width from 10 to 30, and a turn by up to 180 degrees each way. The first is on
// top.
#pragma once
#include "graphics/text/tools/thermometer.h"

#include <array>

inline std::array<int, 2> make_two_gauges() { // their action groups
    const std::array groups{create_action_group("WIDTH", {action_input::first_slider}),
                            create_action_group("TURN", {action_input::first_slider + 1})};
    set_action_group_attribs("WIDTH", {.minimum = 10, .maximum = 30, .value = 15, .flags = 1});
    set_action_group_attribs("TURN", {.minimum = -180, .maximum = 180, .value = 0, .flags = 0});
    set_thermo_titles("WIDTH", L"Width", "mm");
    set_thermo_titles("TURN", L"Turn", nullptr);
    register_callback(generic_thermo_result, 0, {groups[0], groups[1]});
    return groups;
}
