#include "graphics/toolkit/windows/records.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "graphics/display_lists.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/toolkit/windows/current.h"
#include "graphics/toolkit/windows/deletion.h"
#include "graphics/toolkit/windows/iconify.h"
#include "graphics/tools.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <utility>

namespace {

graph_window *windows[most_windows]; // by id
bool is_table_made;
graph_window *first_window;
int graphics_type;
int number_of_windows = -1; // the highest id

void set_identities(graph_window *window) {
    for (double *const matrix : {window->pan_zoom, window->inverse_pan_zoom, window->previous_pan_zoom, window->pixel,
                                 window->inverse_pixel, window->pan_zoom_pixel, window->inverse_pan_zoom_pixel})
        copy_matrix4(nullptr, matrix);
}

void append(graph_window *window) {
    graph_window **link = &first_window;
    while (*link)
        link = &(*link)->next;
    *link = window;
}

void remove(graph_window *window) {
    graph_window **link = &first_window;
    while (*link && *link != window)
        link = &(*link)->next;
    if (*link) *link = window->next;
}

} // namespace

int allocate_window_ptrs_array(int value) {
    if (std::exchange(is_table_made, true)) crash();
    return value;
}

int reset_window_ptrs(int value) {
    std::ranges::fill(windows, nullptr);
    return value;
}

int get_max_num_of_windows() {
    return most_windows;
}
int max_unreserved_window_num() {
    return most_windows - 5;
}

int set_number_windows(int highest) {
    return number_of_windows = highest;
}
int get_number_windows() {
    return number_of_windows;
}
int is_window_id_valid(int id) {
    return id >= 0 && id < most_windows && windows[id];
}

int is_window_valid(window_ref *window) {
    // It may have gone: only its address is looked at.
    const kov_window *bundle = get_first_kov_window_ptr();
    while (bundle && bundle != window)
        bundle = bundle->next;
    return window && (bundle || std::ranges::find(windows, window) != std::end(windows));
}

graph_window *get_window_address(int id) {
    if (!is_window_id_valid(id)) crash();
    return windows[id];
}

kov_window *get_window_ptr(int id) {
    return kov_window_from_drawing_window(get_window_address(id));
}

int get_window_id(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->id : -1;
}

int free_window_id(int first, int last) {
    graph_window **const end = windows + last + 1, **const found = std::find(windows + first, end, nullptr);
    return found == end ? -1 : static_cast<int>(found - windows);
}

graph_window *get_first_window() {
    return first_window;
}
graph_window *set_first_window(graph_window *window) {
    return first_window = window;
}

int get_graphics_type() {
    return graphics_type;
}
int set_graphics_type(int type) {
    return graphics_type = type;
}

int is_graphics_window(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing && (drawing->kind == 0 || drawing->kind == 1);
}

graph_window *add_new_window_to_list(int id) {
    graph_window *const window = getmem_records<graph_window>();
    append(window);
    windows[id] = window;
    window->id = window->parent_id = id;
    window->class_flags = window_class::plain;
    set_identities(window);
    getxyres(&window->pixel_outline[3], &window->pixel_outline[4]);
    window->output = output_bits::draws;
    window->busy = get_graphics_device_ptr();
    window->hardware_status = get_hardware_status_ptr();
    window->graphics_type = &graphics_type;
    fill_graph_fns_w_dummy(&window->functions);
    window->inherited_words[1] = -1;
    window->line_style_scale = 1;
    window->near_clip = no_near_clip;
    reset_window_stack_matrices(window);
    add_viewport(window);
    return window;
}

int delete_window_from_list(graph_window *window) {
    delete_related_windows(window);
    release_class_data(window);
    xar_free(&window->lights);
    xar_free(&window->bitmap_colors);
    relmem(&window->grid);
    relmem(&window->properties);
    relmem(&window->scroll_bar);
    relmem(&window->horizontal_scroll_bar);
    relmem(&window->user_visible_name);
    forget_iconified(window);
    forget_selected(window);
    forget_recording_window(window);
    remove(window);
    windows[window->id] = nullptr;
    relmem(&window);
    return 0;
}
