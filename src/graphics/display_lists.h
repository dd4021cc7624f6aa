// Display lists: what was drawn into a window, kept so that the window can be drawn again without asking the program.
// The drawing calls hand each item to the recorder; everything else about the lists is done by those who own them.
//
// The sources stand in displaylist/.
#pragma once

#include "math/math_types.h"

#include <cstdint>

struct graph_window;
struct view;
struct viewport;
struct window_ref;

// The kinds of items, with the arguments that kov_dl_record_item takes for them. All are passed by address: points and
// directions as three floats in model coordinates unless the comment says otherwise, other reals as double, whole
// numbers as int, texts as wide characters. The kinds without arguments here are written by the lists themselves.
//
// What a new kind needs, for example dl_star:
//   draw/marks.cpp                       the drawing call, which records it (kov_dl_record_item)
//   displaylist/tokens.h                 its data, where they are more than a number or some points
//   displaylist/item_taker.h             who takes it from a list that is copied or exported
//   displaylist/item_takers.cpp          draws it again for a copy, and exports it
//   displaylist/record_table.cpp         writes it into a list, also at the end, in the table
//   displaylist/geometry_players.cpp     its player: without one, it vanishes when the window is drawn anew. Others
//                                        stand in attribute_, invariance_, nested_ and shading_players.cpp
//   displaylist/item_positions.cpp       where it stands, when its list is moved
//   displaylist/playback_trace.cpp       its name for those who look for faults
//   tests/graphics/displaylist/item_kinds_test.cpp, tests/graphics/listed_tokens.h
enum dl_item_kind {
    DL_ATTR_END_OF_LIST = 0,
    dl_viewmatrix = 1, // a matrix4, null for the identity
    dl_complex_entry = 2,
    dl_empty_entity = 3,
    dl_color = 4,          // the colour
    dl_textcolor = 5,      // the colour
    dl_drawmode = 6,       // the mode
    dl_linetype = 7,       // the slot of the line style, not its reference id
    dl_linewidth = 8,      // the width
    dl_set_wire_color = 9, // a color
    dl_reset_wire_color = 10,
    dl_putlin = 11,             // start, end
    dl_putarc = 12,             // a float_arc
    dl_movepoint = 13,          // the point
    dl_drawpoint = 14,          // the point
    dl_array_line = 15,         // the points of all polylines, their counts, the number of polylines
    dl_hortext = 16,            // position in window coordinates, text
    dl_vertext = 17,            // the same
    dl_drawbox = 18,            // two corners
    dl_drawfilledbox = 19,      // two corners
    dl_drawfilledtriangle = 20, // three corners
    dl_drawfilledpoly = 21,     // points, count, fill colour, edge colour
    dl_clearblock = 22,         // two corners in window coordinates
    dl_setclipping = 24,        // two corners
    dl_resetclipping = 25,
    dl_multi_line = 26,     // starts, ends, count
    dl_multi_polyline = 27, // as dl_array_line
    dl_text_entity = 28,    // a text, its stroke_text_entry
    DL_ATTR_ITEM_DELETED = 29,
    DL_ATTR_CLUMP_START = 30,
    DL_ATTR_END_OF_CLUMP = 31,
    dl_viewport = 32,
    dl_ellipse = 33,   // two semi-axes, a matrix4 with its place, the centre mark
    dl_disp_mode = 34, // the mode
    DL_ATTR_COLOR_OVERRIDE = 35,
    dl_clip_plane = 36, // plane, value, direction as a vector, offset
    dl_triangles = 37,
    dl_transform = 38,
    dl_load_orientation = 39, // a matrix4
    dl_reset_window = 40,
    dl_triangle_array = 41,
    dl_trans_override = 42,      // the value
    dl_arc3 = 43,                // a float_arc_z
    dl_clear_zbuffer = 44,       // the value
    dl_star = 45,                // the centre
    dl_triangle_block = 46,      // a shaded_block (displaylist/tokens.h), which bound::shade_triangles shades
    dl_set_invariance = 47,      // the invariance value of the window's bundle
    dl_set_invar_ref_point = 48, // the point; 1e9 in all coordinates for none
    dl_zi_primitive = 49,        // the point, its type (2 to 4), its size in pixels
    dl_zi_text = 50,             // the point, its text
    dl_filled_circle = 51,       // centre, radius, the least radius in pixels
    dl_item_kinds,
};

// --- recording; recorder.cpp ---
// Adds an item to the list that is being recorded. Nothing happens unless the window is the one that is recorded, so
// that drawing calls needn't ask.
void kov_dl_record_item(window_ref *window, dl_item_kind kind, const void *first = nullptr,
                        const void *second = nullptr, const void *third = nullptr, const void *fourth = nullptr);

int appending_disp_list(); // 1 while items are recorded

// Whoever draws what the list shall not keep stops the recorder meanwhile. Each first call answers what its second one
// takes. Pausing leaves the list complete and without its recorder; suspending only looks away for a moment.
int disp_list_pause_record();
void disp_list_resume_record(int token);
int suspend_append_mode();
void resume_append_mode(int state);

// Drawing that belongs in no list, until the end of this object.
class paused_recording {
public:
    paused_recording() : token(disp_list_pause_record()) {}
    ~paused_recording() { disp_list_resume_record(token); }
    paused_recording(const paused_recording &) = delete;

private:
    int token;
};

// Drawing that the list has as one item already, until the end of this object.
class not_recorded {
public:
    not_recorded() : state(suspend_append_mode()) {}
    ~not_recorded() { resume_append_mode(state); }
    not_recorded(const not_recorded &) = delete;

private:
    int state;
};

// 1 while a list is recorded that can be seen from all sides, as the model is.
int creating_3d_display_list();

// Whether there are lists at all; without them, drawing only reaches the device. Answers the old value.
int put_use_display_list_flag(int on);

// --- playing; playback.cpp, copying.cpp ---
// What the owner of a playback has set; not 0 while one is running that keeps the colours of wireframes to itself.
std::intptr_t disp_list_playback_mode();

// Off: playing a list does nothing, in the whole process. Answers the old value.
int set_disp_list_output_device(int on);

int get_dl_intf_mode(); // 1 while lists are played for the export interface

// --- the start, and the view; dependencies.cpp, recorder.cpp ---
// Defines which lists go with which others. Once, at the start.
void kov_dl_initialize();

// The view-matrix stack reports its new top, null for the identity.
void update_dl_recording_matrix(window_ref *window, const matrix4 top);

// What stands below the parts of a model that are placed on top of the identity: the view, while a list is recorded
// that can be seen from all sides. Otherwise null.
const double *view_below_parts(const graph_window *window);

// --- the lists of a view; view_lists.cpp, shared_lists.cpp, recorder.cpp, validity.cpp ---
// A view owns those that it recorded, and may show others that another window's view owns: they have the number of that
// view as their mark.
void kov_dl_release_dls(view *shown);                      // all of them
void kov_dl_appl_invalidate(int application, view *shown); // those of an application, 1 to 44
void init_shared_dl_info(view *shown);                     // the view owns all that it has
void check_shared_dl_info(const view *shown);              // ends the process unless it does
int delete_shared_dl_info(view *shown);                    // drops what others own; 1 when there was something

// Shows the lists of the window's current view in that of a new viewport, too, which has none yet.
void new_window_share_dls(graph_window *window, viewport *added);

// Before a window goes: hands the lists of its view to other windows that show them, and drops what others own.
void kov_dl_giveup_references(graph_window *window, view *shown);

void forget_recording_window(const graph_window *window); // it goes: nothing more is recorded from it

// Drops the lists of highlighted items in all views of a window; nothing for null.
void disp_list_clean_window(window_ref *window);

// The current viewport's list of a class of items, such as datum points, is out of date.
void invalidate_class_disp_list();
