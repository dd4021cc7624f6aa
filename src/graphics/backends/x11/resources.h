// What windows draw with: visuals, graphics contexts and colour maps, in one set for each class of windows.
//
// The functions that make the sets are bound by name, so that each back end has its own. Here are those of X11, with
// which all classes share one set, and those of an application that brings its own colour map.
#pragma once
#include "graphics/backends/x_device.h"

int x11_xwin_map_wintype(int type);
int x11_xwin_create_resource(Display *display, int screen, unsigned long root, int resource_class, void **visual,
                             void **gcs, void **colors, int *flag);
int x11_xwin_init_resource(Display *display, int resource_class, resource_set *set);

XVisualInfo *x_visual_with_id(Display *display, VisualID id); // a copy, which the caller deletes; null for none

// What a class needs, for a visual from here on; 0 without one.
int x_make_resources(Display *display, Window root, XVisualInfo *chosen, void **visual, void **gcs, void **colors,
                     int *flag);

// The application's: four logical colours get the pixels 0 to 3 of its colour map. It binds them itself.
void tab_user_def_resources(Colormap colormap, VisualID visual, const int indices[4]);
int tab_xwin_map_wintype(int type);
int tab_xwin_create_resource(Display *display, int screen, unsigned long root, int resource_class, void **visual,
                             void **gcs, void **colors, int *flag);
int tab_xwin_init_resource(Display *display, int resource_class, resource_set *set);

// All sets get the fonts that were loaded.
void x_set_resource_fonts(Display *display);
