// The table of device functions that each graphics window carries: its own copy of what the back end offers. Code that
// draws for a window calls its table, so several back ends can be at work at once.
#pragma once

#include "math/math_types.h"

using float_point = float[3]; // in device pixels

struct color;
struct edge_record;
struct float_arc;
struct graph_window;
struct image;
struct input_event;
struct kovimage;
struct line_width_record;
struct linestyle;
struct menu_row;
struct mouse_info;
struct resize_record;
struct softshade_vertex;
struct strip_vertex;
struct triangle_record;
struct window_info; // of the back end

struct graph_fns {
#define DEVICE_SLOT(number, result, name, ...) result (*name)(__VA_ARGS__);
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
};
constexpr int graph_fns_count = sizeof(graph_fns) / sizeof(void (*)());
static_assert(graph_fns_count == 184);

// What an empty slot holds: it does nothing and answers 0. Assigned to a slot, it takes the slot's type.
template <class R, class... A> R graph_dummy(A...) {
    return R{};
}
template <class... A> int graph_dummy1(A...) {
    return 1;
}

void fill_graph_fns_w_dummy(graph_fns *table);
