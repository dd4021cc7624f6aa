// What the recorder keeps, and its buffers share.
#pragma once
#include "graphics/device_path.h"
#include "graphics/displaylist/recorder.h"

struct recorder_state {
    int is_recording = 0;
    graph_window *window = nullptr; // whose drawing is recorded
    disp_list *list = nullptr;
    disp_list *viewport_list = nullptr;
    int uses_lists = 1;
    int is_suspended = 0;
    int draws_too = 0; // while it records
    int makes_3d_list = 0;
    int model_level = 0; // of the window's matrix stack: the identity means the model there, and the view above it
    int clumping = 0;
    int entity_list = 0;
    int text_layout = 0, text_room = 4;

    int is_sorted = 0;
    int checks_overlaps = 0;

    // From what is drawn to what is recorded. A list that can be seen from all sides gets model coordinates: only the
    // part that the view itself doesn't have.
    matrix4 matrix = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    matrix4 to_view_of_list = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}; // for lists that have one

    dl_drawing_context pending{2, 2, 0, 1, 0, true, 0};        // as it was reported last
    dl_drawing_context sorting_key{2, 2, 0, 1, 0, false, 0};   // the same while lines are sorted
    dl_drawing_context written{-1, -1, -1, -1, -1, false, -1}; // what the list has so far

    template <class Point> void map(const Point *point, float *out) const { map_point(matrix, point, out); }
    void widen_by_box(const float *box) const; // minima, then maxima; nothing for an empty one
    void widen(const float_point point, float reach = 0) const;
    void widen_by_pixels(const float_point point, double reach) const; // of what keeps its size
};
inline recorder_state &recorder() {
    static constinit recorder_state state;
    return state;
}

// Write the attributes that have changed since the last item: the second one for lines, unless they are sorted and
// bring their own; the first one for everything else.
void dl_flush_item_context();
inline void dl_flush_context() {
    const recorder_state &state = recorder();
    if (!state.is_sorted && state.pending != state.written) dl_flush_item_context();
}
void dl_capture_context(); // takes them from the drawing context
