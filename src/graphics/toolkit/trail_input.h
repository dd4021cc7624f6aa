// Input that doesn't come from a screen: lines of a trail or of standard input, and commands that wait in a buffer.
// graphics/toolkit.h has the calls for other rooms.
#pragma once

namespace input_modes { // of base/system_info.h
constexpr int interactive = 0;
constexpr int trail = 1; // or a training file
constexpr int standard_input = 2;
constexpr int buffered = 4;
} // namespace input_modes

int set_trail_single_step(int on);
