// Draws entities in the current window. Each type has its display function; this library brings them for the types that
// have a picture, and everything else that the geometry asks of a display (geometry/records/display_services.h).
//
// flags are display_flags (drawing_state.h). The scale is that of the view, for what has its size on the screen.
#pragma once
#include "entity_display/drawing_state.h"
#include "geometry/entity.h"

struct window_ref;

void init_entity_display(); // once, at the start

// With its own display info; the drawing context is as before afterwards. 0, or -1 for null. The first three leave no
// items in a display list that is recorded.
int display_entity(entity *e, int flags);
int display_entity_unity_scale(entity *e, int flags);
int display2d(entity *e, int flags);
int display_entity_(entity *e, int flags);
int kov_display_entity(entity *e, int flags, double scale);
void draw_comp_crv_ents(const compcrv *curve, int flags, double scale);

// Texts. The second one is for display lists that are played.
void xdisplay_text_entity(text *record, int flags);
void xdisplay_dl_text_entity(text *record, int flags);
using text_color_function = void (*)();
text_color_function set_change_text_color_func(text_color_function function); // called before each text
text_color_function get_change_text_color_func();

// Curves as one polyline.
void draw_gen_entity(const entity *e);
void show_conic(const conic *curve);

// Whether the centres of arcs and circles are marked: any value that isn't 0. Setting answers the one before.
std::intptr_t crosses_at_centers();
std::intptr_t set_disp_draft_centers(std::intptr_t value);
