// Records what is drawn into display lists. One list at a time is the current one; it gets the items that are drawn
// into the recording window while its state is dl_recording. What belongs to all lists stands in
// graphics/display_lists.h.
#pragma once
#include "graphics/displaylist/playback.h"
#include "graphics/displaylist/tokens.h"

// The list that gets the items, null for none. What is buffered for the old one, which is answered, is written first.
disp_list *set_current_disp_list(disp_list *list);
disp_list *get_current_disp_list();

// The window whose drawing is recorded, null for none. All others are drawn into.
graph_window *get_dl_recording_window();
void set_dl_recording_window(graph_window *window);
bool records_from(window_ref *window); // now, into the current list

// A recording: begin, make the list the current one, draw, end. The list is complete then.
void recording_dl_set();
void recording_dl_unset();
void update_disp_list_append_status(); // after the state of the current list has changed

// Pauses and resumes one list, which must be the current one. The first answers its state, which the second takes.
int disp_list_pause_record_(disp_list *list);
void disp_list_resume_record_(disp_list *list, int state);
int disp_list_stop_record(); // writes what is buffered, then pauses; answers what disp_list_resume_record takes

// What is drawn next stands in a view that has moved by this matrix since the list began; null: it is the same one.
void record_for_view_before(const double *way_back);

// The identity on top of the matrix stack means the view, or the model itself until the end of this object. A list that
// can be seen from all sides has everything where it is in the model.
class drawn_in_model {
public:
    drawn_in_model();
    ~drawn_in_model();
    drawn_in_model(const drawn_in_model &) = delete;

private:
    int outer_level;
};

// The attributes as the current list has them, the list, the window, and how lists are transformed while they are
// played.
struct dl_drawing_context {
    int color, text_color, line_style, draw_mode, disp_mode; // line_style: a slot
    bool has_disp_mode;
    double line_width;

    bool operator==(const dl_drawing_context &) const = default;
};
struct dl_graphics_context {
    dl_drawing_context written;
    disp_list *list;
    graph_window *window;
    int model_level;
    matrix4 to_view_of_list;
    dl_transformation transformation;
};
void save_dl_graphics_context(dl_graphics_context *saved);
void restore_dl_graphics_context(const dl_graphics_context *saved);

// Settings; each answers the value before.
int get_use_display_list_flag();
int set_display_list_clumping(int on); // tokens go to the clump that is recorded
int get_display_list_clumping();
disp_list *kov_dl_set_vprt_recording_dl(disp_list *list); // counts as the viewport's main list
int set_3d_disp_list_creation(int on);
int set_sorted_recording(int on); // lines are gathered by their attributes
int immediate_graphics_display(int on);

// How texts of entities are recorded: where the room for a longer text is (dl_text_entity_data), and its bytes.
int set_disp_list_text_type(int layout);
int set_dl_record_text_size(int bytes);

// Lists of entities: from the first call to the last, what is drawn belongs to single entities.
void setup_entity_dl();
void entity_list_begin_record();
int recording_entity_list();
void entity_list_end_record();

void dl_take_context();                                              // the attributes as they are now
void dl_record_multi_lines();                                        // writes all buffered lines
void outline_minmax_check(const float_point a, const float_point b); // widens the outline of the current list
