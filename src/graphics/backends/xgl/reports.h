// For whoever looks for a fault in XGL: what a window is set to. All but the first report only in the run mode
// trace_xgl.
#pragma once
#include "graphics/backends/xgl/xgl_window.h"

void smi_color_ramp_info(const graph_window *window); // where colours are indexed
void smi_new_frame_action_status(const smi_window_info &info);
void smi_double_buffering_status(const smi_window_info &info);
void smi_new_frame_report();
