// Whether what lists show is still so. A list stays as it was recorded until something changes that it shows; then it
// is invalidated, and recorded anew when it is next displayed. Meanwhile it may be pending: still good enough to be
// played.
#pragma once
#include "graphics/displaylist/tokens.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"

int disp_list_is_valid_(const disp_list *list);
int disp_list_is_pending_(const disp_list *list);
int disp_list_ok_to_play_(const disp_list *list);

// The main list of the current viewport, or of a view.
int disp_list_is_valid();
int can_replay_current_viewport();
int disp_list_ok_to_play(view *shown);
int is_viewport_pending(const viewport *shown);
int is_pending_view_in_window(window_ref *window);
int is_pending_view(const view *shown); // in the current window
viewport *get_viewport_of_view(window_ref *window, const view *shown);

// Invalidating. Windows that share the viewports of their parent are closed, not invalidated.
int disp_list_viewport_invalidate(window_ref *window, viewport *shown); // 0 without a viewport
int disp_list_viewport_pending(window_ref *window, viewport *shown);
int invalidate_disp_list(int value); // the current viewport's; answers the value
int invalidate_cur_pending_dl();     // 1 when it is out of date now
window_ref *disp_list_window_invalidate(window_ref *window);
int disp_list_default_invalidate(); // in all windows: what they show is pending
int disp_list_all_invalidate();
int invalidate_all_class_lists(int id);

// What the application does to the lists that are stored with its models: the type says which of them are meant.
struct dl_selection {
    std::intptr_t name_list; // of the application
    int type, id;            // id -1: all
    unsigned attributes[view_attribute_words], other_attributes[view_attribute_words];
};
int dlist_invalidate_class_lists(disp_list *list, int id, int type); // 0 without a list

void release_all_mem_disp_list(disp_list **list); // with the lists that belong to its complex entries

// Settings; each answers the value before.
int use_displist_data(int on);          // lists count as valid as long as they have items
int config_set_use_invalid_dl(int use); // 0: never; 1: while they are pending; 2: the current viewport, too
int config_get_use_invalid_dl();
int dl_set_storing_in_progress(int on);
int set_dwg_use_3d_display_list(int on);
int get_use_3d_display_list(int is_drawing);
