// What guides the user's hand in a window: the grid and the points that snap to it, the crosshair, rubber bands.
// The sources stand in draw/tools/.
#pragma once

#include "math/math_types.h"

struct graph_window;
struct window_ref;

// --- the grid; grid.cpp, ../window_services.cpp ---
// set_window_grid (draw/tools/grid.h) gives a window its grid, and the application draws it while it is active. Picks
// that are asked for with snap keep to it after enable_grid_snap() (draw/window_services.h), or line up with the
// window's reference point.
void update_window_grid_status(window_ref *window); // whether it is wide enough to be shown; zooming does it, too
void snap_to_ruler(window_ref *window, vector point, int snap, int align);
int grid_snap_needed(int window);
void set_ruler_user_world_scale(double scale); // of the lengths that are read out in the current window

// --- the crosshair, and the position of the pointer; crosshair.cpp ---
// The window of this id gets a crosshair that is switched off. Then its lines follow the pointer, in window
// coordinates, while it is on.
void init_crosshair(int window);
void set_crosshair_(window_ref *window, int on);
void set_crosshair_angle_(window_ref *window, double angle);
void draw_mouse_crosshair_(window_ref *window, const double *point);

// Drafting, in which the position of the pointer is read out. Off in the window of this id.
void init_draft_data(int window);

// Binds "draft_convert_point", which writes the position for windows that draft.
void bind_draft_convert_functions();

// --- dragging; sampling.cpp ---
// Asks the user for a box, from a corner that may be null. 0 when there is none.
int kov_getbox(const vector corner, outline box);

// The crosshair and the rubber band are inverted lines: what they cross comes back when they are drawn again. They are
// gone with what is cleared, as is the mark of the window's reference point.
void forget_feedback(graph_window *cleared);

// Stands while uncovered parts of a window are drawn, and then draws them there again.
class feedback_put_back {
public:
    explicit feedback_put_back(graph_window *window);
    ~feedback_put_back();
    feedback_put_back(const feedback_put_back &) = delete;

private:
    graph_window *window;
    bool has_crosshair, has_reference_mark, has_rubber_band;
};

// Called for each sample while the user drags something, and for picks outside the window; they may change the point
// and the code of the button. Answer the old function.
using sample_function = int (*)(vector point, int *button);
sample_function set_sample_loop_user_pick(sample_function function);
sample_function set_samplexy_user_pick(sample_function function);

// A window whose last sample stands in for picks in others: its id, -1 for none, and the sample.
void get_dynamic_application_window(int *window, vector sample);
void set_flag_reset_thermo_tools(); // such a pick was taken
