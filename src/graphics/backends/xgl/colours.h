// The colour that XGL draws with.
#pragma once
#include "graphics/backends/xgl/xgl_window.h"

void smi_take_line_color(graph_window *window);        // the toolkit's, or that of dimmed lines
bool smi_take_color(smi_window_info &info, int color); // without an effect on materials; false when it was sent last
