// Drawing that keeps its size when a window is zoomed: the way to its reference point is zoomed, the way from there to
// each other point isn't. What switches it on stands in graphics/draw_primitives.h.
#pragma once
#include "graphics/view_calls.h"

// The bundle of a window that draws in this way, or null. The primitives give each of their points to the conversion
// before they draw it, but neither to display lists, which do the same when they are played, nor to clipping, which
// draws what is left with them.
kov_window *bundle_that_keeps_size(graph_window *window);
void zoom_invariance_conversion(const kov_window *bundle, int count, const vector *points, vector *out);

// The same in view coordinates: where a point is drawn, and back. Without such a bundle points stay.
class kept_size {
public:
    explicit kept_size(const kov_window *bundle);
    bool moves_points() const { return window; }
    void move(vector point) const;
    void move_back(vector point) const;

private:
    const graph_window *window = nullptr;
    vector shift;
};

// Drawing in view coordinates, as what was cut or broken into dashes has them, until the end of this object.
class drawing_in_view {
public:
    explicit drawing_in_view(graph_window *window);
    ~drawing_in_view();
    drawing_in_view(const drawing_in_view &) = delete;

private:
    graph_window *window;
    kov_window *bundle; // whose reference point is in view coordinates meanwhile, too
    vector reference_point;
};
