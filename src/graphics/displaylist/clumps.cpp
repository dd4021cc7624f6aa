#include "graphics/displaylist/clumps.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/trap_stack.h"
#include "graphics/displaylist/clump_playback.h"
#include "graphics/displaylist/clump_space.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/displaylist/validity.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"
#include "math/vectors.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

constexpr int lists_are_off_run = 47999; // a run mode

struct {
    disp_list *list = nullptr; // that gets the clump which is recorded
    graph_window *window = nullptr;
    int graphics_type = 0;
    dl_graphics_context context{};
} recording;

// Without a valid list the answer is null.
disp_list *valid_entity_list(view *shown, int id) {
    if (id != dl_id::highlighted) {
        if (get_run_mode() != 0) kov_printf("Invalid clump display list type\n");
        crash();
        return nullptr;
    }
    const kov_dl *const entry = find_list(shown, id, 0);
    return entry && entity_disp_list_valid(entry->list) ? entry->list : nullptr;
}

// What was recorded in perspective, or is to be seen in it, can be moved and scaled, but not turned.
bool can_follow(const disp_list *list, const view *shown) {
    matrix4 since_recorded;
    return matrix4_similar(shown->view_matrix, list->view_matrix, since_recorded) ||
           (!is_matrix_perspective(shown->view_matrix) && !is_matrix_perspective(list->view_matrix));
}

// Null when all has to be recorded anew, for which the list is then ready.
disp_list *entity_list_to_play(view *shown, int id) {
    disp_list *const list = valid_entity_list(shown, id);
    if (!list || can_follow(list, shown)) return list;
    invalidate_entity_disp_list(shown);
    return nullptr;
}

disp_list *entity_list_to_record(view *shown) {
    const kov_dl *entry = find_list(shown, dl_id::highlighted, 0);
    if (!entry) entry = kov_dl_add(dl_id::highlighted, dl_kind::of_its_view, 0, nullptr, shown);
    if (!entry->list->valid) {
        entry->list->block_size = dl_block_size;
        restart_entity_disp_list(entry->list);
        copy_matrix4(view_or_current(shown)->view_matrix, entry->list->view_matrix);
    }
    return entry->list;
}

// The device gets everything again, and drawing goes on as before the clump.
void finish_recording() {
    *recording.window->graphics_type = recording.graphics_type;
    pop_view_matrix4_(recording.window);
    restore_dl_graphics_context(&recording.context);
    invalidate_gc_attributes();
    recording.list = nullptr;
}

void abandon_clump(const trap_word (&)[trap_cleanup_words]) {
    dl_clump_ref *const entry = set_current_clump_ptr(nullptr);
    finish_recording();
    if (entry) give_up_list(&entry->scratch);
}

template <class Use> int for_each_clump(view *shown, int id, dl_clump_ref *const *entries, int count, Use use) {
    if (!should_use_entity_disp_lists()) return 0;
    disp_list *const list = valid_entity_list(shown, id);
    if (!list) return clump_answer::not_valid;
    for (int i = 0; i < count; ++i)
        if (entries[i]) use(list, entries[i]);
    return 0;
}

struct current_attributes {
    int color = get_color(), text_color = get_text_color(), line_style = 0;
    double line_width = get_line_width();

    current_attributes() { get_physical_id(get_line_style(), &line_style); }
    void write_to(disp_list *list, dl_clump_ref *entry) const {
        update_clump_attributes_(list, entry, color, text_color, line_style, line_width);
    }
};

} // namespace

int should_use_entity_disp_lists() {
    return get_run_mode() != lists_are_off_run;
}

// Recording.

dl_clump_ref *start_clump(view *shown, int, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3, std::intptr_t k4) {
    if (get_current_clump_ptr()) {
        if (get_run_mode() != 0) {
            kov_printf("Start clump(): clump already started!\n");
            crash();
        }
        return nullptr;
    }
    if (!should_use_entity_disp_lists()) return nullptr;
    graph_window *const window = get_current_window_address();
    disp_list *const list = entity_list_to_record(shown);
    recording.list = list;
    recording.window = window;
    save_dl_graphics_context(&recording.context);
    recording.graphics_type = std::exchange(*window->graphics_type, 0);
    setup_entity_dl();
    matrix4 way_back;
    matrix4_similar(list->view_matrix, view_or_current(shown)->view_matrix, way_back);
    record_for_view_before(way_back);
    push_view_matrix4_(window, nullptr);
    trp_add_cleanup(abandon_clump, list);
    dl_clump_ref *const entry = create_clump_index_entry(list);
    dl_start_clump(window, list, entry, {k1, k2, k3, k4});
    return entry;
}

void end_clump(dl_clump_ref *const *handle) {
    if (!should_use_entity_disp_lists() || !recording.list) return;
    if (*handle != get_current_clump_ptr()) dbg_err_crash("end_clump", "clump ptrs do not match");
    const dl_clump_ref *const entry = get_current_clump_ptr();
    if (!entry || get_current_disp_list() != entry->scratch)
        dbg_err_crash("end_clump", "recording entity list changed!");
    trp_rm_cleanup_of(abandon_clump, reinterpret_cast<trap_word>(recording.list));
    if (entry) dl_end_clump(recording.list);
    finish_recording();
}

// The whole list.

int entity_disp_list_valid(const disp_list *list) {
    return disp_list_is_valid_(list);
}
int is_entity_disp_list_valid(view *shown) {
    return entity_list_to_play(view_or_current(shown), dl_id::highlighted) != nullptr;
}
int one_entity_disp_list_valid() {
    for (const viewport *one = get_first_viewport(get_current_window_address()); one; one = one->next)
        if (one->shown && is_entity_disp_list_valid(one->shown)) return 1;
    return 0;
}

static std::intptr_t dl_invalidate_entity_list_of(kov_window *, std::intptr_t shown, std::intptr_t, std::intptr_t,
                                                  std::intptr_t, std::intptr_t, std::intptr_t) {
    kov_dl_invalidate(dl_id::highlighted, any_owner, reinterpret_cast<view *>(shown));
    return 0;
}
view *invalidate_entity_disp_list(view *shown) {
    const std::intptr_t words[6] = {reinterpret_cast<std::intptr_t>(shown)};
    kov_window_operation(get_current_window_ptr(), dl_invalidate_entity_list_of, words);
    return shown;
}

void restart_entity_disp_list(disp_list *list) {
    restart_dl_list(list);
    update_disp_list_append_status();
}

// Playing.

static bool may_be_seen_in(disp_list *list, const view *shown) {
    matrix4 since_recorded;
    matrix4_similar(shown->view_matrix, list->view_matrix, since_recorded);
    return may_be_seen(list, since_recorded);
}

clump_playback::clump_playback(disp_list *list, const view *shown) : use(list), notifies(set_notify_active(0)) {
    save_dl_graphics_context(&context);
    update_disp_list_append_status();
    invalidate_gc_attributes();
    matrix4 since_recorded;
    matrix4_similar(shown->view_matrix, list->view_matrix, since_recorded);
    set_current_dl_transformation(since_recorded, get_pzpixel_matrix(get_current_window_address()), 1);
}
clump_playback::~clump_playback() {
    restore_dl_graphics_context(&context);
    set_notify_active(notifies);
}

namespace {

struct mode_of_playing {
    std::optional<erasing_playback> erasing;
    explicit mode_of_playing(int mode) {
        if (mode == erase_clumps) erasing.emplace();
    }
};

// What can't be played has to be recorded anew.
int play(disp_list *list, const dl_clump_ref *entry, view *shown) {
    const int status = disp_list_clump_playback(list, entry, shown->view_matrix);
    if (status) invalidate_entity_disp_list(shown);
    return status;
}

} // namespace

int entity_disp_list_playback(view *shown, int mode) {
    if (!should_use_entity_disp_lists()) return 0;
    shown = view_or_current(shown);
    disp_list *const list = entity_list_to_play(shown, dl_id::highlighted);
    if (!list) return clump_answer::not_valid;
    if (!may_be_seen_in(list, shown)) return 0;
    const clump_playback playback(list, shown);
    const mode_of_playing how(mode);
    return play(list, nullptr, shown);
}

int display_clump(view *shown, int id, dl_clump_ref *const *entries, int count, int mode) {
    if (!should_use_entity_disp_lists()) return 0;
    shown = view_or_current(shown);
    disp_list *const list = entity_list_to_play(shown, id);
    if (!list) return clump_answer::not_valid;
    const held_flush together(get_current_window_address());
    const clump_playback playback(list, shown);
    const mode_of_playing how(mode);
    for (int i = 0; i < count; ++i)
        if (entries[i] && entries[i]->start)
            if (const int status = play(list, entries[i], shown)) return status;
    return 0;
}

// Changing.

dl_clump_ref *get_clump_address(view *shown, int id, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3,
                                std::intptr_t k4) {
    if (!should_use_entity_disp_lists()) return nullptr;
    disp_list *const list = valid_entity_list(shown, id);
    return list ? get_clump_index_address(list, k1, k2, k3, k4) : nullptr;
}

int delete_clump(view *shown, int id, dl_clump_ref **entries, int count) {
    const int status = for_each_clump(shown, id, entries, count,
                                      [](disp_list *list, dl_clump_ref *entry) { dl_delete_clump(list, entry); });
    if (!status) std::fill_n(entries, count, nullptr);
    return status;
}

int update_clump_attributes(view *shown, int id, dl_clump_ref *const *entries, int count) {
    const current_attributes attributes;
    return for_each_clump(shown, id, entries, count,
                          [&](disp_list *list, dl_clump_ref *entry) { attributes.write_to(list, entry); });
}

int set_clump_override_attributes(view *shown, int id, dl_clump_ref *const *entries, int count, int color) {
    return for_each_clump(shown, id, entries, count,
                          [=](disp_list *, dl_clump_ref *entry) { set_clump_override_attributes_(0, entry, color); });
}

namespace {

// All that is played moves, for good; the list then belongs to the view that has moved by the same offset.
class moved_clumps {
public:
    moved_clumps(disp_list *list, const double *offset) : moves(offset && vector_length(offset) > 1e-9) {
        if (!moves) return;
        set_dl_translate_engaged(1, offset);
        outline there;
        for (int axis = 0; axis < 3; ++axis) {
            list->view_matrix[12 + axis] += offset[axis];
            there[axis] = list->box[axis] + offset[axis];
            there[axis + 3] = list->box[axis + 3] + offset[axis];
        }
        if (there[0] <= there[3]) update_outline(list->box, there, 0);
    }
    ~moved_clumps() {
        if (moves) set_dl_translate_engaged(0, nullptr);
    }
    moved_clumps(const moved_clumps &) = delete;

private:
    bool moves;
};

} // namespace

int process_clump_entity_list(view *shown, int id, int operation, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3,
                              std::intptr_t k4, int mode, const double *offset, clump_filter filter, void *user_data) {
    if (operation < play_clumps || operation > move_clumps) {
        if (get_run_mode() != 0) kov_printf("Invalid process type\n");
        crash();
        return clump_answer::not_valid;
    }
    if (!should_use_entity_disp_lists()) return 0;
    shown = view_or_current(shown);
    const bool plays = operation == play_clumps || operation == move_clumps;
    disp_list *const list = plays ? entity_list_to_play(shown, id) : valid_entity_list(shown, id);
    if (!list || (operation == move_clumps && !offset)) return clump_answer::not_valid;

    const held_flush together(get_current_window_address());
    const mode_of_playing how(mode);
    const current_attributes attributes;
    const moved_clumps moved(list, operation == move_clumps ? offset : nullptr);
    std::optional<clump_playback> playing;
    if (plays) playing.emplace(list, shown);
    const bool is_played = operation == move_clumps || (plays && may_be_seen_in(list, shown));
    for (dl_clump_ref *entry = nullptr; (entry = dl_get_next_address(list, entry, k1, k2, k3, k4));) {
        if (filter && !filter(entry->start->data<dl_clump_start_data>()->keys, list, entry, user_data)) continue;
        if (operation == delete_clumps) {
            dl_delete_clump(list, entry);
        } else if (operation == update_clumps) {
            attributes.write_to(list, entry);
        } else if (is_played) {
            if (const int status = play(list, entry, shown)) return status;
        }
    }
    return 0;
}
