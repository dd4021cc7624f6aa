#include "graphics/toolkit/windows/record_access.h"

#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "graphics/stroke_text.h"

#include <utility>

namespace {

template <class T> void store(T *out, const T &value) {
    if (out) *out = value;
}

} // namespace

int get_window_type(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->occupant_type : -1;
}

const wchar_t *get_window_name(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->occupant_name : nullptr;
}

int get_window_class(window_ref *window) {
    return drawing_window(window)->class_flags;
}

kov_window *get_parent_window_ptr(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing && is_window_id_valid(drawing->parent_id) ? get_window_ptr(drawing->parent_id) : nullptr;
}

kov_window *get_current_window_parent() {
    return get_parent_window_ptr(get_current_window_ptr());
}

window_canvas *get_window_canvas(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->canvas : nullptr;
}

unsigned long get_window_frame(window_ref *window) {
    return drawing_window(window)->frame_window;
}

text_params *get_text_params(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->text_parameters : nullptr;
}

void **get_shade_param(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->shade_data : nullptr;
}
void *get_p_shade_data(window_ref *window) {
    void **const data = get_shade_param(window);
    return data ? *data : nullptr;
}
graph_window *set_p_shade_data(window_ref *window, void *data) {
    *get_shade_param(window) = data;
    return drawing_window(window);
}

void **get_cosmetic_mesh_data(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->fem_mesh_data : nullptr;
}
void *get_window_fem_mesh_data(window_ref *window) {
    void **const data = get_cosmetic_mesh_data(window);
    return data ? *data : nullptr;
}
graph_window *set_window_fem_mesh_data(window_ref *window, void *data) {
    *get_cosmetic_mesh_data(window) = data;
    return drawing_window(window);
}
graph_window *fem_mesh_data_getmem(window_ref *window, int size) {
    return set_window_fem_mesh_data(window, getmem(size));
}

int get_window_kovdev_matrix_is_set(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->device_matrix_is_set : 0;
}
graph_window *set_window_kovdev_matrix_is_set(window_ref *window, int value) {
    graph_window *const drawing = drawing_window(window);
    if (drawing) drawing->device_matrix_is_set = value;
    return drawing;
}

window_properties *get_window_properties(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->properties : nullptr;
}

ruler *get_window_grid_ptr(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->grid : nullptr;
}

window_bitmap *get_window_att_bitmap(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->bitmap : nullptr;
}
int window_bitmap_exists(window_ref *window) {
    return drawing_window(window)->bitmap.rows != nullptr;
}
graph_window *get_window_bitmap_col_and_row(window_ref *window, int *columns, int *rows) {
    graph_window *const drawing = drawing_window(window);
    store(columns, drawing->bitmap.column_count);
    store(rows, drawing->bitmap.row_count);
    return drawing;
}

void *get_display_data(window_ref *window) {
    return drawing_window(window)->display_data;
}
graph_window *set_display_data(window_ref *window, void *data) {
    graph_window *const drawing = drawing_window(window);
    drawing->display_data = data;
    return drawing;
}

graph_window *clear_window_update(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    drawing->update_word = 0;
    return drawing;
}

graph_fns *get_graph_fn_ptr(window_ref *window) {
    return &drawing_window(window)->functions;
}
graph_fns *save_graph_fn_ptr(window_ref *window) {
    graph_fns *const saved = getmem_records<graph_fns>();
    *saved = *get_graph_fn_ptr(window);
    return saved;
}
window_ref *restore_graph_fn_ptr(window_ref *window, graph_fns *saved) {
    *get_graph_fn_ptr(window) = *saved;
    relmem(&saved);
    return window;
}

int get_number_lights(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->light_count : 0;
}
int set_number_lights(window_ref *window, int count) {
    if (graph_window *const drawing = drawing_window(window)) drawing->light_count = count;
    return 0;
}
graph_window *increment_number_lights(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    drawing->light_count++;
    return drawing;
}
graph_window *decrement_number_lights(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    drawing->light_count--;
    return drawing;
}

light_entry *get_lite_xarray(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->lights : nullptr;
}
graph_window *set_lite_xarray(window_ref *window, light_entry *lights) {
    graph_window *const drawing = drawing_window(window);
    if (drawing) drawing->lights = lights;
    return drawing;
}
light_entry *lite_xarray_xar_append(window_ref *window, int n, const light_entry *lights) {
    return xar_alloc_or_append(&drawing_window(window)->lights, n, 4, lights);
}
void lite_xarray_xar_remove(window_ref *window, int index, int n) {
    xar_remove(&drawing_window(window)->lights, index, n);
}
void lite_xarray_xar_free(window_ref *window) {
    xar_free(&drawing_window(window)->lights);
}
int lite_xarray_xar_count(window_ref *window) {
    return xar_count_func(&drawing_window(window)->lights);
}

window_text *get_text_array(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->text_array : nullptr;
}
window_text *text_array_xar_append(window_ref *window, int n, const window_text *texts) {
    return xar_alloc_or_append(&drawing_window(window)->text_array, n, 20, texts);
}
int text_array_xar_count(window_ref *window) {
    return xar_count_func(&drawing_window(window)->text_array);
}
void text_array_xar_shrink(window_ref *window, int n) {
    xar_shrink(&drawing_window(window)->text_array, n);
}
void text_array_xar_free(window_ref *window) {
    xar_free(&drawing_window(window)->text_array);
}
int get_window_text_count(window_ref *window) {
    return text_array_xar_count(window);
}
graph_window *get_window_text_members(window_ref *window, int index, int *key, text *data) {
    graph_window *const drawing = drawing_window(window);
    const window_text &found = drawing->text_array[index];
    store(key, found.key);
    store(data, found.data);
    return drawing;
}

int graphics_interrupted(window_ref *window) {
    const graph_window *const drawing = window ? drawing_window(window) : get_current_window_address();
    return drawing ? drawing->graphics_interrupted : 0;
}
int set_graphics_interrupted(window_ref *window, int value) {
    graph_window *const drawing = window ? drawing_window(window) : get_current_window_address();
    return drawing ? std::exchange(drawing->graphics_interrupted, value) : 0;
}
int reset_graphics_interrupted(window_ref *window) {
    set_graphics_interrupted(window, 0);
    return 1;
}

void set_user_vis_win_name(graph_window *window, const wchar_t *name) {
    save_db_string(&window->user_visible_name, name);
}
const wchar_t *get_user_vis_win_name(const graph_window *window) {
    return window->user_visible_name;
}
void set_user_vis_kovwin_name(window_ref *window, const wchar_t *name) {
    set_user_vis_win_name(drawing_window(window), name);
}
const wchar_t *get_user_vis_kovwin_name(window_ref *window) {
    return get_user_vis_win_name(drawing_window(window));
}
void init_user_vis_kovwin_name(window_ref *window) {
    relmem(&drawing_window(window)->user_visible_name);
}

int set_win_immediate_pick_func(graph_window *window,
                                int (*function)(graph_window *, const double *point, int first, int second)) {
    if (window) window->immediate_pick = function;
    return window != nullptr;
}

int pick_immediate_proc(graph_window *window, const double *pixel, int first, int second) {
    if (!window || !window->immediate_pick) return 0;
    vector point = {pixel[0], pixel[1], 0};
    point_x_matrix4(window->inverse_pan_zoom_pixel, point, point);
    return window->immediate_pick(window, point, first, second);
}
