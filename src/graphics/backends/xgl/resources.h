// What XGL windows draw with: a visual with 24 planes where there is one. All other windows then use another visual
// with a colour map, or share the first one's resources where the screen has no such visual.
#pragma once
#include "graphics/backends/xgl/xgl_window.h"

const XVisualInfo *smi_visual_24(); // null for none
void smi_find_visual_24(Display *display);

int smi_xwin_map_wintype(int type);
int smi_xwin_create_resource(Display *display, int screen, unsigned long root, int resource_class, void **visual,
                             void **gcs, void **colors, int *flag);
int smi_xwin_init_resource(Display *display, int resource_class, resource_set *set);
