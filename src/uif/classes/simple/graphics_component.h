// Graphics and Pixmap components: areas that the application draws itself.
#pragma once
#include "uif/xp_types.h"

struct gwindow_data {
    Window window = 0; // as the last expose said
    int width = 100, height = 100;
    int event_mask = 0; // of the component's callbacks
    int reuse = 0;
};

// --- graphics_frames.cpp ---

// A component that goes is no graphics frame any more.
void forget_graphics_frame(const uif_component *component);
