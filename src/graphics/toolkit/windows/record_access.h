// What applications read and write in a window's record. A bundle stands for its drawing window; the window must exist
// unless a comment says otherwise.
#pragma once
#include "graphics/window_calls.h"

int get_window_type(window_ref *window);            // -1 for null
const wchar_t *get_window_name(window_ref *window); // null for null
int get_window_class(window_ref *window);
kov_window *get_parent_window_ptr(window_ref *window); // null for null
kov_window *get_current_window_parent();
unsigned long get_window_frame(window_ref *window);

// Null, or 0, for null.
void **get_shade_param(window_ref *window);
void *get_p_shade_data(window_ref *window);
graph_window *set_p_shade_data(window_ref *window, void *data);
void **get_cosmetic_mesh_data(window_ref *window);
void *get_window_fem_mesh_data(window_ref *window);
graph_window *set_window_fem_mesh_data(window_ref *window, void *data);
graph_window *fem_mesh_data_getmem(window_ref *window, int size);
int get_window_kovdev_matrix_is_set(window_ref *window);
graph_window *set_window_kovdev_matrix_is_set(window_ref *window, int value);
window_properties *get_window_properties(window_ref *window);
ruler *get_window_grid_ptr(window_ref *window);
int window_bitmap_exists(window_ref *window);
graph_window *get_window_bitmap_col_and_row(window_ref *window, int *columns, int *rows); // either may be null
void *get_display_data(window_ref *window);
graph_window *set_display_data(window_ref *window, void *data);
graph_window *clear_window_update(window_ref *window);

// Lights.
int get_number_lights(window_ref *window);
int set_number_lights(window_ref *window, int count);
graph_window *increment_number_lights(window_ref *window);
graph_window *decrement_number_lights(window_ref *window);
light_entry *get_lite_xarray(window_ref *window);
graph_window *set_lite_xarray(window_ref *window, light_entry *lights);
light_entry *lite_xarray_xar_append(window_ref *window, int n, const light_entry *lights);
void lite_xarray_xar_remove(window_ref *window, int index, int n);
void lite_xarray_xar_free(window_ref *window);
int lite_xarray_xar_count(window_ref *window);

// Texts that a window keeps, each with a key.
window_text *get_text_array(window_ref *window);
window_text *text_array_xar_append(window_ref *window, int n, const window_text *texts);
int text_array_xar_count(window_ref *window);
void text_array_xar_shrink(window_ref *window, int n);
void text_array_xar_free(window_ref *window);
int get_window_text_count(window_ref *window);
graph_window *get_window_text_members(window_ref *window, int index, int *key, text *data); // either may be null

// The name by which the user knows a window, in place of that of its object.
void set_user_vis_kovwin_name(window_ref *window, const wchar_t *name);
const wchar_t *get_user_vis_kovwin_name(window_ref *window);
void init_user_vis_kovwin_name(window_ref *window);
