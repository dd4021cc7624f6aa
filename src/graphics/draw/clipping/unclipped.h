// Drawing what is clipped already: in view coordinates, and without being clipped again.
#pragma once
#include "graphics/draw/zoom_invariance.h"

#include <utility>

class unclipped_drawing {
public:
    explicit unclipped_drawing(graph_window *window)
        : window(window), clips(std::exchange(window->clips, 0)), view(window) {}
    ~unclipped_drawing() { window->clips = clips; }
    unclipped_drawing(const unclipped_drawing &) = delete;

private:
    graph_window *window;
    int clips;
    drawing_in_view view;
};
