// The choice of a graphics back end, and the words of the process that describe its state.
#pragma once

namespace graphics_types {
constexpr int none = 0;
constexpr int xgl = 3;
constexpr int x_windows = 8;
} // namespace graphics_types

int is_available_graphics(const char *name); // its type, or -1 with a message
int get_default_graphics_type();

// Whoever chooses the graphics type raises the priority; from 2 on the configuration can't change it any more.
int get_graphics_priority();
int set_graphics_priority(int priority);

int set_light_status(int code); // 6 to 9 switch lights 0 to 3 on, 10 to 13 off; answers how the light was before
