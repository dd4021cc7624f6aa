// The window "Color Range": a column with the colours of the rainbow, beside it the values that belong to some of them.
// The user picks colours to give them a value, to change it and to take it back.
#pragma once
#include "graphics/draw/colours/rainbow.h"

struct kov_window;
struct window_ref;

namespace color_range_flag {
constexpr unsigned shows_only = 0x1;     // and leaves the window up
constexpr unsigned is_narrow = 0x2;      // no wider than the column with its values
constexpr unsigned in_corner = 0x4;      // of the screen
constexpr unsigned asks_for_value = 0x8; // of each new relation
constexpr unsigned interpolates = 0x10;  // a new value by its place between its neighbours, not their mean
constexpr unsigned only_changes = 0x20;  // relations stay as many as they are
constexpr unsigned uses_menu = 0x40;     // for the buttons
} // namespace color_range_flag

struct color_range_control {
    unsigned flags;
    wchar_t title[21], first_label[21], second_label[21]; // may be empty
};
void init_cr_control(color_range_control *control);

// Edits a growable array of relations. It is as it was when the user quits. 100 when there is no window for the tool.
int get_user_color_relation_(color_relation **relations, double minimum, double maximum,
                             const color_range_control *control);
color_relation **get_user_color_relation(color_relation **relations, double minimum, double maximum, unsigned flags);

int delete_color_relation_window(); // 100 when there is none
