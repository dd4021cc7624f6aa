#include "graphics/displaylist/recorder.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/colours.h"
#include "graphics/displaylist/line_buffers.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/overlap_store.h"
#include "graphics/displaylist/record_table.h"
#include "graphics/displaylist/recorder_state.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/linear_systems.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>
#include <utility>

void recorder_state::widen_by_box(const float *box) const {
    if (!list || !(box[0] <= box[3]) || !std::all_of(box, box + 6, [](float side) { return std::isfinite(side); }))
        return;
    for (int axis = 0; axis < 3; ++axis) {
        list->box[axis] = std::min<double>(list->box[axis], box[axis]);
        list->box[axis + 3] = std::max<double>(list->box[axis + 3], box[axis + 3]);
    }
}
void recorder_state::widen(const float_point point, float reach) const {
    float box[6];
    for (int axis = 0; axis < 3; ++axis) {
        box[axis] = point[axis] - reach;
        box[axis + 3] = point[axis] + reach;
    }
    widen_by_box(box);
}
void recorder_state::widen_by_pixels(const float_point point, double reach) const {
    widen(point);
    if (list && std::isfinite(reach)) list->pixel_reach = std::max(list->pixel_reach, reach);
}

void outline_minmax_check(const float_point a, const float_point b) {
    recorder().widen(a);
    recorder().widen(b);
}

// The drawing context.

namespace {

bool is_same_width(double a, double b) {
    return std::fabs(a - b) < 1e-9;
}

// Attributes that nobody has set yet are negative.
dl_drawing_context current_context() {
    const int color = get_color();
    int slot = 0;
    get_physical_id(get_line_style(), &slot);
    return {color < 0 ? int{color_geometry} : color,
            text_color_in_use(),
            std::max(slot, 0),
            get_draw_mode(),
            kov_get_disp_mode(),
            true,
            std::max(get_line_width(), 0.0)};
}

} // namespace

void dl_capture_context() {
    recorder_state &state = recorder();
    if (state.is_sorted) return;
    state.pending = current_context();
    state.written = {-1, -1, -1, -1, -1, false, -1};
}

void dl_take_context() {
    if (recorder().is_sorted)
        recorder().sorting_key = current_context();
    else
        dl_capture_context();
}

static void write_context(recorder_state &state, dl_drawing_context now) {
    const dl_drawing_context before = state.written;
    now.has_disp_mode = true;
    const bool same_width = is_same_width(now.line_width, before.line_width);
    const bool same_mode = now.disp_mode == before.disp_mode && before.has_disp_mode;
    if (same_width) now.line_width = before.line_width;
    if (now == before) return;
    if (!state.is_sorted) dl_record_multi_lines();
    if (now.draw_mode != before.draw_mode) dl_append_data(state.list, dl_drawmode, now.draw_mode);
    if (now.color != before.color) dl_append_data(state.list, dl_color, now.color);
    if (now.text_color != before.text_color) dl_append_data(state.list, dl_textcolor, now.text_color);
    if (now.line_style != before.line_style) dl_append_data(state.list, dl_linetype, now.line_style);
    if (!same_mode) dl_append_data(state.list, dl_disp_mode, now.disp_mode);
    if (!same_width) dl_append_data(state.list, dl_linewidth, static_cast<float>(now.line_width));
    state.written = now;
}

// The draw mode isn't an attribute by which lines are sorted, and stays as it is among them.
void dl_flush_item_context() {
    recorder_state &state = recorder();
    if (!state.is_recording) return;
    dl_drawing_context &now = state.is_sorted ? state.sorting_key : state.pending;
    if (state.is_sorted) now.draw_mode = state.written.draw_mode;
    if (now != state.written) write_context(state, now);
}

// Items.

bool records_from(window_ref *ref) {
    const recorder_state &state = recorder();
    return state.is_recording && state.list && state.window && drawing_window(ref) == state.window;
}

// Rare: its message stays out of the way that every item takes.
[[gnu::noinline]] static void record_in_invalid_list(dl_item_kind kind, const void *first, const void *second,
                                                     const void *third, const void *fourth) {
    if (get_run_mode() != 0) kov_printf("kov_dl_record_item: Recording in an invalid display list!\n");
    record_item_of_kind(kind, first, second, third, fourth);
}

void kov_dl_record_item(window_ref *ref, dl_item_kind kind, const void *first, const void *second, const void *third,
                        const void *fourth) {
    if (!records_from(ref)) return;
    if (!recorder().list->valid) return record_in_invalid_list(kind, first, second, third, fourth);
    record_item_of_kind(kind, first, second, third, fourth);
}

int appending_disp_list() {
    return recorder().is_recording;
}

// The status: whether items are recorded, drawn, or both.

static bool is_main_list(const recorder_state &state) {
    if (state.viewport_list && state.viewport_list == state.list) return true;
    const viewport *const shown = state.window ? state.window->current_viewport : nullptr;
    const kov_dl *const main = shown && shown->shown ? find_list(shown->shown, dl_id::viewport, 0) : nullptr;
    return main && main->list == state.list;
}

// A complete list gets more only where windows are redrawn from their lists alone.
static bool takes_items(const disp_list *list) {
    if (!list || list->state == dl_played_nested) return false;
    if (list->state == dl_recording) return true;
    return !async_redraw() && get_draw_mode() != draw_modes::invert && total_software_refresh();
}

void update_disp_list_append_status() {
    recorder_state &state = recorder();
    if (state.is_suspended) return;
    const bool records = takes_items(state.list) && (state.uses_lists || !is_main_list(state));
    state.is_recording = records;
    if (state.window)
        state.window->output =
            !records ? output_bits::draws : output_bits::records | (state.draws_too ? output_bits::draws : 0);
}

disp_list *set_current_disp_list(disp_list *list) {
    recorder_state &state = recorder();
    dl_record_multi_lines();
    state.written = {-1, -1, -1, -1, -1, false, -1};
    disp_list *const before = std::exchange(state.list, list);
    update_disp_list_append_status();
    return before;
}
disp_list *get_current_disp_list() {
    return recorder().list;
}
graph_window *get_dl_recording_window() {
    return recorder().window;
}
void set_dl_recording_window(graph_window *window) {
    recorder_state &state = recorder();
    if (state.window && state.window != window) state.window->output = output_bits::draws;
    state.window = window;
    if (window) update_dl_recording_matrix(window, get_view_matrix(window));
    update_disp_list_append_status();
}
void forget_recording_window(const graph_window *window) {
    if (recorder().window == window) recorder().window = nullptr;
}

int suspend_append_mode() {
    recorder().is_suspended = 1;
    return std::exchange(recorder().is_recording, 0);
}
void resume_append_mode(int state) {
    recorder().is_suspended = 0;
    recorder().is_recording = state;
}

// Beginning and ending.

void recording_dl_set() {
    set_dl_recording_window(get_current_window_address());
    dl_reset_context_buffers();
    invalidate_gc_attributes();
    dl_capture_context();
    if (recorder().checks_overlaps) opt_init_overlap_lines();
}

void recording_dl_unset() {
    const recorder_state &state = recorder();
    dl_record_multi_lines();
    if (state.list && state.list->state != dl_played_nested) state.list->state = dl_complete;
    invalidate_gc_attributes();
}

int disp_list_pause_record_(disp_list *list) {
    dl_record_multi_lines();
    const int before = list ? list->state : int{dl_complete};
    if (list && before != dl_played_nested) list->state = dl_complete;
    recorder().list = nullptr;
    update_disp_list_append_status();
    return before;
}

constexpr int nothing_paused = -2;

// What is drawn into another window isn't recorded anyway.
int disp_list_pause_record() {
    const recorder_state &state = recorder();
    graph_window *const window = get_current_window_address();
    if (!window) return nothing_paused;
    dl_record_gcontext_changes(window);
    const bool is_recorded = state.uses_lists && state.list && state.window == window && is_main_list(state);
    return is_recorded ? disp_list_pause_record_(state.list) : nothing_paused;
}
int disp_list_stop_record() {
    dl_record_multi_lines();
    return disp_list_pause_record();
}

void disp_list_resume_record_(disp_list *list, int token) {
    recorder_state &state = recorder();
    state.list = list;
    if (list && list->state != dl_played_nested) list->state = token == -1 ? int{dl_recording} : token;
    update_disp_list_append_status();
    invalidate_gc_attributes();
    dl_take_context();
}

void disp_list_resume_record(int token) {
    recorder_state &state = recorder();
    if (!state.uses_lists || token == nothing_paused || !state.window) return;
    if (!state.viewport_list) {
        const viewport *const shown = state.window->current_viewport;
        const kov_dl *const main = shown && shown->shown ? find_list(shown->shown, dl_id::viewport, 0) : nullptr;
        state.viewport_list = main ? main->list : nullptr;
    }
    if (state.viewport_list) disp_list_resume_record_(state.viewport_list, token);
}

void save_dl_graphics_context(dl_graphics_context *saved) {
    saved->written = recorder().written;
    saved->list = recorder().list;
    saved->window = recorder().window;
    saved->model_level = recorder().model_level;
    copy_matrix4(recorder().to_view_of_list, saved->to_view_of_list);
    get_current_dl_transform_data(&saved->transformation);
}
void restore_dl_graphics_context(const dl_graphics_context *saved) {
    set_current_disp_list(nullptr);
    recorder().model_level = saved->model_level;
    copy_matrix4(saved->to_view_of_list, recorder().to_view_of_list);
    set_dl_recording_window(is_window_valid(saved->window) ? saved->window : nullptr);
    set_current_disp_list(saved->list);
    recorder().written = saved->written;
    const dl_transformation &way = saved->transformation;
    if (way.mode != -1) set_current_dl_transformation(way.matrix, way.view, way.mode);
}

// Lists of entities.

void setup_entity_dl() {
    set_dl_recording_window(get_current_window_address());
    dl_record_multi_lines();
    dl_reset_context_buffers();
    invalidate_gc_attributes();
}
void entity_list_begin_record() {
    setup_entity_dl();
    recorder().entity_list = 1;
}
int recording_entity_list() {
    return recorder().entity_list;
}
void entity_list_end_record() {
    recorder().entity_list = 0;
}

void disp_list_clean_window(window_ref *window) {
    if (!window) return;
    for (viewport *shown = get_first_viewport(window); shown; shown = shown->next) {
        bound::remove_hilited_items(shown);
        if (shown->shown) kov_dl_delete(dl_id::highlighted, 0, shown->shown);
    }
    invalidate_gc_attributes();
}

// The way from what is drawn to what is recorded.

static const double *view_matrix_of(const graph_window *window) {
    const viewport *const shown = window->current_viewport;
    return shown && shown->shown ? shown->shown->view_matrix : nullptr;
}

// From what is seen to the model, also with perspective. 0 when there is such a way.
static int find_way_back(const matrix4 view, matrix4 out) {
    if (!is_matrix_perspective(view)) return inv_matrix4(view, out);
    constexpr double least_pivot = 1e-12;
    matrix4 columns;
    for (int i = 0; i < 16; ++i)
        columns[i] = view[4 * (i % 4) + i / 4];
    copy_matrix4(nullptr, out);
    return solvelin_tol_m(4, 4, columns, out, least_pivot);
}

void update_dl_recording_matrix(window_ref *ref, const matrix4 matrix) {
    recorder_state &state = recorder();
    const graph_window *const window = drawing_window(ref);
    if (!window || window != state.window) return;
    dl_map_buffered_lines();
    if (!state.makes_3d_list) return matrix4_x_matrix4(matrix, state.to_view_of_list, state.matrix);
    const double *const view_matrix = view_matrix_of(window);
    const bool is_identity = !matrix4_not_identical(matrix, nullptr, math_matrix_tolerance);
    const bool is_model = is_identity ? window->matrices.top <= state.model_level
                                      : !matrix4_not_identical(matrix, view_matrix, math_matrix_tolerance);
    copy_matrix4(nullptr, state.matrix);
    matrix4 from_view;
    if (is_model || !view_matrix || find_way_back(view_matrix, from_view) != 0) return;
    matrix4_x_matrix4(matrix, from_view, state.matrix);
}

void record_for_view_before(const double *way_back) {
    recorder_state &state = recorder();
    copy_matrix4(way_back, state.to_view_of_list);
    if (state.window) update_dl_recording_matrix(state.window, get_view_matrix(state.window));
}

const double *view_below_parts(const graph_window *window) {
    const recorder_state &state = recorder();
    const bool is_in_model = state.makes_3d_list && window == state.window && window->matrices.top <= state.model_level;
    return is_in_model ? view_matrix_of(window) : nullptr;
}

static void begin_model(recorder_state &state) {
    state.model_level = state.window->matrices.top;
    update_dl_recording_matrix(state.window, get_view_matrix(state.window));
}
drawn_in_model::drawn_in_model() : outer_level(recorder().model_level) {
    recorder_state &state = recorder();
    const bool is_recorded = state.window && state.window == get_current_window_address(); // others are drawn into
    if (state.makes_3d_list && is_recorded) begin_model(state);
}
drawn_in_model::~drawn_in_model() {
    recorder().model_level = outer_level; // and the matrix that is popped next brings the new way
}

// Settings.

int put_use_display_list_flag(int on) {
    return std::exchange(recorder().uses_lists, on);
}
int get_use_display_list_flag() {
    return recorder().uses_lists;
}
int set_display_list_clumping(int on) {
    return std::exchange(recorder().clumping, on);
}
int get_display_list_clumping() {
    return recorder().clumping;
}
int set_disp_list_text_type(int layout) {
    return std::exchange(recorder().text_layout, layout);
}
int set_dl_record_text_size(int bytes) {
    return std::exchange(recorder().text_room, bytes);
}
disp_list *kov_dl_set_vprt_recording_dl(disp_list *list) {
    return std::exchange(recorder().viewport_list, list);
}
int set_3d_disp_list_creation(int on) {
    recorder_state &state = recorder();
    const int before = std::exchange(state.makes_3d_list, on);
    if (!state.window) return before;
    begin_model(state);
    return before;
}
int creating_3d_display_list() {
    return recorder().makes_3d_list;
}
int immediate_graphics_display(int on) {
    if (graph_window *const window = get_current_window_address(); on && window) window->output |= output_bits::draws;
    return std::exchange(recorder().draws_too, on);
}

int set_sorted_recording(int on) {
    recorder_state &state = recorder();
    if (state.is_sorted == on) return on;
    dl_flush_context();
    dl_record_multi_lines(); // lines of the other kind
    dl_reset_context_buffers();
    const int before = std::exchange(state.is_sorted, on);
    if (on)
        state.sorting_key = state.pending;
    else
        dl_capture_context();
    return before;
}
