#include "graphics/displaylist/copying.h"

#include "graphics/clip.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/displaylist/validity.h"
#include "graphics/draw_context.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <utility>

namespace {

struct {
    int is_on = 0;
    int interface_mode = 0;
} copying;

void select(item_taker &taker) {
    playback_state &play = playback();
    play.taker = copying.is_on ? &taker : nullptr;
    play.copies_settings = play.taker && play.taker != &exporting_taker();
}

} // namespace

void select_copy_play_table() {
    select(drawing_taker());
}
void select_record_play_table() {
    select(recording_taker());
}
void select_intf_play_table() {
    select(exporting_taker());
}

int set_copying_engaged(int on) {
    const int before = std::exchange(copying.is_on, on);
    select(on ? drawing_taker() : recording_taker());
    return before;
}
int get_copying_engaged() {
    return copying.is_on;
}

int set_dl_intf_mode(int mode) {
    copying.is_on = mode == 1;
    select(mode == 1 ? exporting_taker() : recording_taker());
    return std::exchange(copying.interface_mode, mode);
}
int get_dl_intf_mode() {
    return copying.interface_mode;
}

copying_text_now::copying_text_now(const void *clump) {
    copying.is_on = 1;
    playback().copied_text = clump;
    select(recording_taker());
}
copying_text_now::~copying_text_now() {
    playback().copied_text = nullptr;
    set_copying_engaged(0);
}

view_delta::view_delta(const disp_list *list, const double *view_matrix) : had_delta(playback().has_delta) {
    playback_state &play = playback();
    copy_matrix4(play.delta, before);
    play.has_delta = matrix4_not_identical(view_matrix, list->view_matrix, math_matrix_tolerance);
    if (play.has_delta) similar = matrix4_similar(view_matrix, list->view_matrix, play.delta);
}
view_delta::~view_delta() {
    playback().has_delta = had_delta;
    copy_matrix4(before, playback().delta);
}

// Whole lists.

int dl_copy_display_lists(disp_list *source, disp_list *target, int redraw) {
    constexpr int as_is = 0;
    const list_played_now playing(source);
    const list_in_use recorded(target);
    target->block_size = dl_3d_block_size;
    if (!disp_list_is_valid_(target)) restart_dl_list(target);
    dl_record_multi_lines();
    dl_graphics_context context;
    save_dl_graphics_context(&context);
    recording_dl_set();
    set_current_disp_list(target);
    {
        const copying_now copying;
        if (!redraw) select_record_play_table();
        disp_list_playback(source);
    }
    recording_dl_unset();
    restore_dl_graphics_context(&context);
    return as_is;
}

int copy_display_list(view *from, view *to, int redraw, int replace) {
    constexpr int impossible = 26, nothing_there = -1, views_differ = 114;
    const viewport *const from_viewport = get_viewport_from_view(from), *const to_viewport = get_viewport_from_view(to);
    if (!from_viewport || !to_viewport || from_viewport == to_viewport) return impossible;
    const kov_dl *const source = find_list(from, dl_id::viewport, 0), *const target = find_list(to, dl_id::viewport, 0);
    if (!source || !target) return impossible;
    if (!disp_list_is_valid_(source->list)) return nothing_there;
    if (disp_list_is_valid_(target->list) && !replace) return dl_answer::is_there;
    const view_delta delta(source->list, to->view_matrix);
    if (!delta.is_similar()) return views_differ;
    invalidate_disp_list_(target->list);
    copy_matrix4(to->view_matrix, target->list->view_matrix);
    const struct part_of_drawing {
        part_of_drawing() { set_drawing_a_part(1); }
        ~part_of_drawing() { set_drawing_a_part(0); }
    } part;
    return dl_copy_display_lists(source->list, target->list, redraw);
}
