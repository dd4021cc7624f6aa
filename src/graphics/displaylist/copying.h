// While lists are copied or exported, playing them doesn't draw: items go to the recorder as they are, or through the
// drawing calls, which record them in their turn, or to the export functions of an application.
#pragma once
#include "graphics/displaylist/playback_state.h"

// Copies the main list of a view into that of another one: 26 when one of them has none or both are in one viewport, -1
// without anything to copy, 105 for a valid target that isn't to be replaced, 114 when the views differ by more than
// scale and place. With redraw the items are drawn, too.
int copy_display_list(view *from, view *to, int redraw, int replace);
int dl_copy_display_lists(disp_list *source, disp_list *target, int redraw);

int set_copying_engaged(int on); // through the drawing calls; answers the value before
int get_copying_engaged();
int set_dl_intf_mode(int mode); // 1: lists are exported; answers the mode before

// Where items go while copying is on.
void select_copy_play_table();   // through the drawing calls
void select_record_play_table(); // to the recorder
void select_intf_play_table();   // to the export functions

class copying_now {
public:
    copying_now() : before(set_copying_engaged(1)) {}
    ~copying_now() {
        set_copying_engaged(before);
        if (before && get_dl_intf_mode() == 1) select_intf_play_table();
    }
    copying_now(const copying_now &) = delete;

private:
    int before;
};

// For clumps whose texts get more room: the recorder takes their items.
class copying_text_now {
public:
    explicit copying_text_now(const void *clump);
    ~copying_text_now();
    copying_text_now(const copying_text_now &) = delete;
};

// From the view under which a list was recorded to the one under which it is played, until the end of this object.
class view_delta {
public:
    view_delta(const disp_list *list, const double *view_matrix);
    ~view_delta();
    view_delta(const view_delta &) = delete;

    const double *matrix() const { return playback().has_delta ? playback().delta : nullptr; }
    bool is_similar() const { return similar; }

private:
    bool had_delta, similar = true;
    matrix4 before;
};
