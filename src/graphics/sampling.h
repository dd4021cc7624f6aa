// Picking points while the user sees what they will make: a rubber band, a box that is dragged open, a shape that
// moves.
// The source is draw/tools/sampling.cpp.
#pragma once
#include "graphics/feedback.h"
#include "math/math_types.h"

// What is shown while the user picks, and who is told. The feedback draws by inverting: it is called with draw 0 to
// erase what it drew before. While a button is held, on_drag is called in its place, and draws. Each of the functions
// may be missing, and each answers what the loop answers if nothing is called after it.
struct sample_loop_calls {
    int (*feedback)(const vector base, const vector point, int draw) = nullptr;
    int (*on_sample)(const vector base, const vector anchor, vector sample, int *button, int dragging) = nullptr;
    int (*on_accept)(const vector base, const vector sample, int) = nullptr;
    int (*on_abort)(const vector base, const vector sample, int) = nullptr;
    int (*on_button)(const vector base, const vector anchor, const vector sample, int) = nullptr; // for other buttons
    int (*on_drag)(const vector base, const vector anchor, const vector sample, int held) = nullptr;

    // For a command of a menu that can't run at once, and waits: an answer other than 0 ends the loop. Without this
    // function such commands are refused. Those of dialogs never end the loop.
    int (*on_command)(int *value) = nullptr;
};

struct sample_loop_options {
    int accepting_buttons = 1, aborting_buttons = 4;
    int erase_first = 0; // the feedback stands on the screen already
    int snap = 0;
    int color = 2;
    double line_width = 0;
};

// Samples the pointer until the user presses a button of one of the two masks; with on_drag, until the button is let
// go. The base stays, while the anchor takes each sample, but for those of a drag: until the button is let go, it stays
// where the drag began. With erase_first, it begins as the point whose feedback is on the screen.
int sample_loop(const vector base, vector anchor, vector sample, int *button, const sample_loop_calls &calls,
                const sample_loop_options &options);

// The same, with each motion of the mouse in the trail.
int sample_loop_full_trail(const vector base, vector anchor, vector sample, int *button, const sample_loop_calls &calls,
                           const sample_loop_options &options);

// One sample of the current window. held may be null. In event mode a command that comes is left to the caller.
enum sample_result { sample_taken = 0, no_command_left = 93, command_waits = 138 };
int kov_sample_xy_(vector sample, int *button, int *held, int snap, int event_mode);
int kov_sample_xy(vector sample, int *button, int snap);    // 0 for a sample
int kov_sample_event(vector sample, int *button, int snap); // 1 for a sample

// The window was cleared meanwhile: there is no feedback to be erased.
int set_asynchronous_window_clear(int on);

int set_dynamic_application_window(window_ref *window, const vector point); // null for none
int get_flag_reset_thermo_tools();                                          // and clears it

// A box that the user drags open, from a corner that may be null: then it is picked first. 0 without a first corner, -1
// when the user wants to begin again. The two corners may be null. It shows what calls.feedback draws; kov_getbox
// (feedback.h) shows the box itself. The corners don't snap: snap_to_ruler moves them to the grid.
int kov_pick_box(const vector corner, outline box, double *first, double *second, const sample_loop_calls &calls,
                 int color);
void get_box_outline(outline box, const vector a, const vector b);
