// Switching the lights of a window.
#pragma once
#include "graphics/backends/xgl/xgl_window.h"

void smi_lights_on(smi_window_info &info);
void smi_lights_off(smi_window_info &info); // for surfaces with colours of their own
