/*
 * Keeps the display lists of each view in an array of entries that are found by id and owner, and
 * records, plays, nests and deletes them. Recording replaces or reuses an entry, makes its view
 * current, and runs a display function between the constructor and destructor of a guard that
 * redirects drawing into the list. Playing looks the entry up, checks that it is usable and
 * complete, sets the transformation and plays it. A second array runs parallel to the entries and
 * must grow and shrink with them. Pointers to entries last only until the array changes.
 */
#include "graphics/displaylist/list_lookup.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/displaylist/copying.h"
#include "graphics/displaylist/playback.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/displaylist/validity.h"
#include "graphics/draw_context.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/matrix_stack.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int recreating_run = 5262; // a run mode

struct {
    bool is_on;
    int last;
} visit;

// Read when a recording starts, so a change doesn't touch one that is under way.
int sorted_recording;

// The viewport of a view is the current one until the end of this object. Null changes nothing. Display functions may
// open, empty and delete windows meanwhile.
class in_view {
public:
    explicit in_view(view *shown) : window(shown ? get_current_window_address() : nullptr) {
        if (!window) return;
        // Must be read before the viewport changes, as null then means the new view.
        before = view_or_current(nullptr);
        push_view_matrix4_(window, nullptr);
        set_current_viewport(shown);
    }
    ~in_view() {
        if (!window || !is_window_valid(window)) return;
        // The matrix and the viewport to put back belong to the window that was current at first,
        // so that one is entered again.
        if (window != get_current_window_address()) enter_window(window);
        if (get_viewport_from_view(before)) set_current_viewport(before);
        pop_view_matrix_if_there(window);
    }
    in_view(const in_view &) = delete;

private:
    graph_window *window;
    view *before = nullptr;
};

std::intptr_t run(const dl_display_call *call) {
    if (!call || !call->function) return 0;
    const auto &a = call->arguments;
    return call->function(call->user_data, a[0], a[1], a[2], a[3], a[4]);
}

void release_callbacks(kov_dl *entry) {
    for (dl_callback_node *&chain : entry->callbacks)
        while (dl_callback_node *const first = chain) {
            chain = first->next;
            delete first;
        }
}

bool is_similar(const double *matrix, const matrix4 recorded) {
    matrix4 difference;
    return matrix4_similar(matrix, recorded, difference);
}

void check_marks(const view *shown) {
    if (xar_count_func(&shown->display.lists) != xar_count_func(&shown->display.owners)) crash();
}

} // namespace

// Finding and adding.

view *view_or_current(view *shown) {
    if (!shown) get_current_view_and_object(&shown, nullptr);
    return shown;
}

// With null lists a visit is switched on or off. During a visit, calls with any_owner go on after
// the last match: for entries with ids 3, 7, 3, asking for 3 gives index 0, then 2, then null,
// which ends the visit. Without a visit each call starts from 0 and gives the first match. The
// array must keep its order during a visit, since only an index is remembered.
kov_dl *kov_dl_locate(kov_dl *const *lists, int id, std::intptr_t owner, int *index) {
    if (index) *index = -1;
    if (!lists) {
        visit = {.is_on = !visit.is_on, .last = -1};
        return nullptr;
    }
    const bool goes_on = visit.is_on && owner == any_owner;
    // A visit covers all owners; asking for a single one meanwhile is an error.
    if (visit.is_on && !goes_on) dbg_err_crash("kov_dl_locate", "illegal procedure");
    for (int i = goes_on ? visit.last + 1 : 0; i < xar_count_func(lists); ++i) {
        kov_dl &entry = (*lists)[i];
        if (entry.id != id || (owner != any_owner && entry.owner != owner)) continue;
        if (goes_on) visit.last = i;
        if (index) *index = i;
        return &entry;
    }
    if (goes_on) visit.is_on = false;
    return nullptr;
}

// Leaves the visit of kov_dl_locate alone, so it can be called during one. With any_owner the
// first entry of that id is found.
kov_dl *find_list(view *shown, int id, std::intptr_t owner) {
    shown = view_or_current(shown);
    if (!shown) return nullptr;
    const auto lists = xar_elements(shown->display.lists);
    const auto found = std::ranges::find_if(
        lists, [=](const kov_dl &entry) { return entry.id == id && (owner == any_owner || entry.owner == owner); });
    return found == lists.end() ? nullptr : &*found;
}

static void drop_list(kov_dl *entry) {
    release_callbacks(entry);
    disp_list *list = std::exchange(entry->list, nullptr);
    // kov_dl_add starts holders at 1. A list with 2 holders goes down to 1 and lives on; at 0 it
    // is released with the lists that belong to its entries.
    if (list && --list->holders <= 0) release_all_mem_disp_list(&list);
}

void remove_entry(view *shown, int index) {
    drop_list(&shown->display.lists[index]);
    // Both arrays lose the same index, or check_marks would crash at the next kov_dl_add.
    xar_remove(&shown->display.lists, index, 1);
    xar_remove(&shown->display.owners, index, 1);
}

kov_dl *kov_dl_add(int id, int kind, std::intptr_t owner, const disp_list *header, view *shown) {
    shown = view_or_current(shown);
    check_marks(shown);
    const kov_dl made{.owner = owner,
                      .kind = kind,
                      .list = header ? new disp_list(*header) : new disp_list{},
                      .id = id,
                      .attribute_0 = 0,
                      .renders = 0,
                      .is_hidden = 0,
                      .attribute_2 = 0,
                      .callbacks = {}};
    // A copied header brings the count of its original, which doesn't apply to the new list.
    made.list->holders = 1;
    const std::intptr_t mark = shown->number;
    xar_alloc_or_append(&shown->display.owners, 1, 1, &mark);
    // This may move the array, so entries found earlier must be looked up again.
    return xar_alloc_or_append(&shown->display.lists, 1, 1, &made);
}

int kov_dl_is_valid_appl(int id) {
    return id >= 1 && id <= dl_id::last;
}

// Recording.

namespace {

// Everything that a recording changes, and what comes back after it, also when the display function raises an error.
class recording_of_list {
public:
    recording_of_list(disp_list *list, int kind, int id, const double *matrix)
        : window(get_current_window_address()), list(list), is_viewport(id == dl_id::viewport) {
        const bool is_3d = kind == dl_kind::from_all_sides;
        dl_record_multi_lines();
        // Saved before the steps below can alter it, and restored as the last step of the
        // destructor.
        save_dl_graphics_context(&context);
        record_for_view_before(nullptr);
        release_disp_list(list);
        list->block_size = is_3d ? dl_3d_block_size : dl_block_size;
        list->generation = -1;
        restart_dl_list(list);
        // Kept with the list: kov_dl_is_valid compares it with the matrix asked for, and
        // play_in_view needs it to relate the recorded view to the present one.
        copy_matrix4(matrix, list->view_matrix);
        recording_dl_set();
        set_current_disp_list(list);
        sorted = set_sorted_recording(sorted_recording);
        // A list for all sides is recorded without the view matrix, because play_from_all_sides
        // supplies one at playback; the others are recorded under it and carry a dl_viewmatrix
        // item.
        push_view_matrix4_(window, is_3d ? nullptr : matrix);
        creation_3d = set_3d_disp_list_creation(is_3d);
        if (!is_3d) kov_dl_record_item(window, dl_viewmatrix);
        // Not changed here, but the display function may change it, so the destructor puts it
        // back.
        use_lists = get_use_display_list_flag();
        interface_mode = get_interface_mode();
        put_interface_mode(0);
        invalidate_gc_attributes();
        if (is_viewport) viewport_list = kov_dl_set_vprt_recording_dl(list);
    }
    ~recording_of_list() {
        if (is_viewport) kov_dl_set_vprt_recording_dl(viewport_list);
        recording_dl_unset();
        // is_done is still false if the display function threw; the half-recorded list then
        // mustn't pass for valid.
        if (!is_done) invalidate_disp_list_(list);
        set_3d_disp_list_creation(creation_3d);
        set_sorted_recording(sorted);
        put_interface_mode(interface_mode);
        put_use_display_list_flag(use_lists);
        pop_view_matrix_if_there(window);
        restore_dl_graphics_context(&context);
    }
    recording_of_list(const recording_of_list &) = delete;

    bool is_done = false;

private:
    graph_window *window;
    disp_list *list;
    bool is_viewport;
    dl_graphics_context context;
    int sorted, creation_3d, use_lists, interface_mode;
    disp_list *viewport_list = nullptr;
};

} // namespace

disp_list *kov_dl_create_display_list(disp_list *list, int kind, int id, const double *matrix,
                                      const dl_display_call *call, std::intptr_t *answer) {
    // Declared first and so destroyed last: the list stays in use until the recording has been
    // wound up.
    const list_in_use in_use(list);
    recording_of_list recording(list, kind, id, matrix);
    const std::intptr_t drawn = run(call);
    if (answer) *answer = drawn;
    recording.is_done = true;
    return list;
}

// What is drawn is as new as can be, or isn't recorded at all.
static bool needs_no_recording(const double *matrix, view *shown, int id, std::intptr_t owner,
                               const dl_display_call *call) {
    // A valid list needs nothing. With lists switched off, the function draws directly and its
    // answer is dropped, so kov_dl_create answers 0 in both cases.
    if (get_use_display_list_flag()) return kov_dl_is_valid(id, owner, shown, matrix);
    run(call);
    return true;
}

// A list that is recorded anew keeps the callbacks and attributes that applications have given it.
std::intptr_t kov_dl_create(const double *matrix, view *shown, int id, int kind, std::intptr_t owner,
                            const dl_display_call *call) {
    const in_view here(shown);
    if (needs_no_recording(matrix, shown, id, owner, call)) return 0;
    kov_dl before{};
    if (kov_dl *const old = find_list(shown, id, owner)) {
        before = *old;
        // before now holds the callback chains. Unless the old entry lets go of them,
        // kov_dl_delete would free the nodes that the new entry is about to get.
        std::ranges::fill(old->callbacks, nullptr);
        kov_dl_delete(id, owner, shown);
    }
    kov_dl *const entry = kov_dl_add(id, kind, owner, nullptr, shown);
    entry->attribute_0 = before.attribute_0;
    entry->renders = before.renders;
    entry->is_hidden = before.is_hidden;
    entry->attribute_2 = before.attribute_2;
    std::ranges::copy(before.callbacks, entry->callbacks);
    std::intptr_t answer = 0;
    // entry isn't used after this: the display function may add lists, which may move the array.
    kov_dl_create_display_list(entry->list, kind, id, matrix, call, &answer);
    return answer;
}

std::intptr_t kov_dl_recreate(const double *matrix, view *shown, int id, int kind, std::intptr_t owner,
                              const dl_display_call *call) {
    if (get_run_mode() != recreating_run) dbg_err_crash("kov_dl_recreate", "Should NOT have gotten here.");
    kov_dl *const entry = find_list(shown, id, owner);
    // A missing list or one in use isn't recorded over but left to kov_dl_create. Otherwise the
    // entry and its disp_list stay, and with them the callbacks and attributes.
    if (!entry || !entry->list || entry->list->users) return kov_dl_create(matrix, shown, id, kind, owner, call);
    const in_view here(shown);
    if (needs_no_recording(matrix, shown, id, owner, call)) return 0;
    entry->kind = kind;
    std::intptr_t answer = 0;
    kov_dl_create_display_list(entry->list, kind, id, matrix, call, &answer);
    return answer;
}

// Playing.

static int play_from_all_sides(disp_list *list, const double *matrix) {
    const bool copies = get_copying_engaged();
    const double *const to_pixels =
        copies || get_interface_mode() ? nullptr : get_pzpixel_matrix(get_current_window_address());
    set_current_dl_transformation(copies ? nullptr : matrix, to_pixels, 1);
    return dl_play_display_list(nullptr, dl_kind::from_all_sides, list);
}

bool may_be_seen(disp_list *list, const double *since_recorded) {
    // A box whose minimum exceeds its maximum is empty and says nothing about the place, so the
    // list is played. Written as a negation, the test also catches NaN.
    if (!(list->box[0] <= list->box[3])) return true;
    outline seen;
    outline_x_matrix4(since_recorded, list->box, seen);
    // A reach of 6 pixels at a scale of 3 gives 2, so x from 10 to 20 becomes 8 to 22. The third
    // axis isn't widened.
    const double reach = list->pixel_reach > 0 ? list->pixel_reach / get_pzpixel_scale(get_current_window_ptr()) : 0;
    for (int axis = 0; axis < 2; ++axis) {
        seen[axis] -= reach;
        seen[axis + 3] += reach;
    }
    return outline_within_window(seen);
}

static int play_in_view(disp_list *list, const double *matrix) {
    invalidate_gc_attributes();
    const list_played_now in_use(list);
    const view_delta delta(list, matrix);
    // A copy must hold everything, so nothing is skipped while copying. A skipped list answers 0
    // like a played one, so display_list doesn't invalidate it.
    if (!get_copying_engaged() && !may_be_seen(list, delta.matrix())) {
        constexpr int trace_items = 22;
        if (get_run_mode() == trace_items) kov_printf("Object is outside window; skipping playback.\n");
        return 0;
    }
    const bool exports = get_interface_mode();
    set_current_dl_transformation(nullptr, exports ? nullptr : get_pzpixel_matrix(get_current_window_address()),
                                  !exports);
    return disp_list_playback(list);
}

static int display_list(int id, std::intptr_t owner, view *shown, const double *matrix) {
    const in_view here(shown);
    const kov_dl *const entry = find_list(nullptr, id, owner);
    if (!entry) return dl_answer::no_such_list;
    disp_list *const list = entry->list;
    if (!disp_list_ok_to_play_(list)) return dl_answer::not_valid;
    if (list->state != dl_complete) return dl_answer::not_complete;
    const kept_transformation outer;
    if (entry->kind == dl_kind::from_all_sides) return play_from_all_sides(list, matrix);
    const int status = play_in_view(list, matrix);
    // A failed playback puts the list out of date, so that a later kov_dl_create records it anew.
    if (status) kov_dl_invalidate(id, owner, nullptr);
    return status;
}

int kov_dl_display(int id, std::intptr_t owner, view *shown, const double *matrix) {
    constexpr int view_list_too = 20;
    if (!get_use_display_list_flag()) return dl_answer::lists_are_off;
    // Dependencies may take the place of the list, which then isn't looked up at all; the answer
    // is 0.
    if (kov_dl_display_dependencies(id, shown, dl_dependency::displayed_instead)) return 0;
    const int status = display_list(id, owner, shown, matrix);
    if (!status && (id == dl_id::viewport || id == view_list_too))
        kov_dl_display_dependencies(id, shown, dl_dependency::displayed_after);
    return status;
}

int kov_dl_erase(int id, std::intptr_t owner, view *shown, const double *matrix) {
    const erasing_playback erasing;
    return kov_dl_display(id, owner, shown, matrix);
}

// Unpacks what kov_dl_copy packs: the id travels as user_data, then come owner, view and matrix;
// the last two words are unused.
static std::intptr_t display_source(std::intptr_t id, std::intptr_t owner, std::intptr_t shown, std::intptr_t matrix,
                                    std::intptr_t, std::intptr_t) {
    return kov_dl_display(static_cast<int>(id), owner, reinterpret_cast<view *>(shown),
                          reinterpret_cast<const double *>(matrix));
}

int kov_dl_copy(int id, std::intptr_t owner, view *shown, int new_id, std::intptr_t new_owner, view *new_view,
                const double *matrix) {
    if (!get_use_display_list_flag()) return dl_answer::lists_are_off;
    const in_view here(shown);
    const kov_dl *const source = find_list(nullptr, id, owner);
    // A null new_view means the view of the source, which is current here. A valid target answers
    // is_there even when the source is missing.
    if (kov_dl_is_valid(new_id, new_owner, new_view, matrix)) return dl_answer::is_there;
    if (!source) return dl_answer::no_such_list;
    // Read before the deletion, which shifts the entries and may leave source pointing at another
    // one.
    const int kind = source->kind;
    kov_dl_delete(new_id, new_owner, new_view);
    const copying_now copying;
    const dl_display_call call{
        .function = display_source,
        .user_data = id,
        .arguments = {owner, reinterpret_cast<std::intptr_t>(shown), reinterpret_cast<std::intptr_t>(matrix)}};
    return static_cast<int>(kov_dl_create(matrix, new_view, new_id, kind, new_owner, &call));
}

// Lists inside others.

constexpr int owner_in_entry = 4; // a lookup mode

// In mode 4 the owner is user_word; other positive modes read it through the owner pointer.
// Without a lookup the entry carries the list itself.
bool is_looked_up(const dl_complex_entry_data &entry) {
    return entry.lookup == owner_in_entry || (entry.owner && entry.lookup > 0);
}
std::intptr_t owner_of_complex_entry(const dl_complex_entry_data &entry) {
    return entry.lookup == owner_in_entry ? entry.user_word : *entry.owner;
}
disp_list *list_of_complex_entry(const dl_complex_entry_data &entry) {
    if (!is_looked_up(entry)) return entry.list;
    // Searches the current view, so the answer depends on which view that is.
    const kov_dl *const found = find_list(nullptr, entry.id, owner_of_complex_entry(entry));
    return found ? found->list : nullptr;
}

int kov_dl_attatch_disp_list(int id, std::intptr_t owner, view *shown, const double *matrix) {
    const kov_dl *const found = find_list(shown, id, owner);
    if (!found) return dl_answer::no_such_list;
    // Only id and owner are recorded, not the address of the list, so the attached list may be
    // recorded anew without this one.
    dl_complex_entry_data entry{};
    matrix4_double_float(matrix, entry.transform);
    entry.play = dl_play_kov_dl_complex_entry;
    entry.list_kind = found->kind;
    entry.user_word = owner;
    entry.id = id;
    entry.lookup = owner_in_entry;
    matrix4 view_matrix;
    copy_matrix4(view_or_current(shown)->view_matrix, view_matrix);
    kov_dl_record_item(get_current_window_address(), dl_complex_entry, &entry, view_matrix);
    return 0;
}

int kov_dl_attach_complex_dls(int count, const int *ids, const std::intptr_t *owners, view *shown,
                              const matrix4 *matrices) {
    // Each list is tried even after a failure: statuses 0, 5, 0 would answer 5.
    int last_failure = 0;
    for (int i = 0; i < count; ++i)
        if (const int status = kov_dl_attatch_disp_list(ids[i], owners[i], shown, matrices ? matrices[i] : nullptr))
            last_failure = status;
    return last_failure;
}

static void widen_by_entry(dl_token *token, void *widened) {
    const disp_list *const list = list_of_complex_entry(*token->data<dl_complex_entry_data>());
    // Empty boxes are passed over, as their reversed limits would spoil the outline.
    if (list && list->box[0] <= list->box[3]) update_outline(static_cast<double *>(widened), list->box, 0);
}

// Only attached lists count, at each depth; the list's own box isn't read. The caller must set out
// beforehand, because it is widened and not reset here.
int kov_dl_calculate_outline(int id, std::intptr_t owner, view *shown, outline out) {
    const dl_token_row attached{.kind = dl_complex_entry, .function = widen_by_entry, .user_data = out};
    if (const kov_dl *const entry = find_list(shown, id, owner)) process_dl_tokens(entry->list, 1, 1, &attached);
    return id;
}

// Attached lists may contain each other.
disp_list *process_dl_tokens(disp_list *list, int recurse, int row_count, const dl_token_row *rows) {
    // A list in state dl_played_nested is not entered again, which ends the descent when two lists
    // contain each other.
    if (!first_token(list) || !rows || row_count <= 0 || list->state == dl_played_nested) return list;
    const list_played_now in_use(list);
    for (dl_token *token = first_token(list); token && token->kind; token = token->next) {
        if (recurse && token->kind == dl_complex_entry)
            process_dl_tokens(list_of_complex_entry(*token->data<dl_complex_entry_data>()), 1, row_count, rows);
        // Kind -1 takes every token. The functions must leave the token in its list, since next is
        // read after them.
        for (const dl_token_row &row : std::span(rows, row_count))
            if (row.kind == -1 || row.kind == token->kind) row.function(token, row.user_data);
    }
    return list;
}

// Recording in parts.

int kov_dl_pause_record(int id, std::intptr_t owner, view *shown) {
    const kov_dl *const entry = find_list(shown, id, owner);
    if (!entry) return dl_answer::no_such_list;
    if (id == dl_id::viewport) disp_list_pause_record();
    if (id != dl_id::viewport || get_current_disp_list() == entry->list) // the user may be in another window by now
        disp_list_pause_record_(entry->list);
    return 0;
}

int kov_dl_stop_record(int id, std::intptr_t owner, view *shown) {
    dl_record_multi_lines();
    const int status = kov_dl_pause_record(id, owner, shown);
    set_3d_disp_list_creation(0);
    return status;
}

int kov_dl_resume_record(int id, std::intptr_t owner, view *shown) {
    if (!get_use_display_list_flag()) return dl_answer::lists_are_off;
    const kov_dl *const entry = find_list(shown, id, owner);
    if (!entry) return dl_answer::no_such_list;
    set_dl_recording_window(get_current_window_address());
    // kov_dl_stop_record switches this off, so it is set again from the kind of the list.
    set_3d_disp_list_creation(entry->kind == dl_kind::from_all_sides);
    if (id == dl_id::viewport) {
        kov_dl_set_vprt_recording_dl(entry->list);
        disp_list_resume_record(dl_recording);
    } else {
        disp_list_resume_record_(entry->list, dl_recording);
    }
    return 0;
}

// A missing list has no state, so kov_dl_is_recording and kov_dl_is_idle can both answer 0.
static bool has_state(int id, std::intptr_t owner, view *shown, int state) {
    const kov_dl *const entry = find_list(shown, id, owner);
    return entry && entry->list && entry->list->state == state;
}
int kov_dl_is_recording(int id, std::intptr_t owner, view *shown) {
    return has_state(id, owner, shown, dl_recording);
}
int kov_dl_is_idle(int id, std::intptr_t owner, view *shown) {
    return has_state(id, owner, shown, dl_complete);
}

// Answers -1 when lists are off or the view, its viewport or the entry is missing; a list that is
// merely pending may still answer is_there.
int kov_dl_get_status(int id, std::intptr_t owner, view *shown) {
    shown = view_or_current(shown);
    if (!get_use_display_list_flag() || !shown || !get_viewport_from_view(shown)) return -1;
    const kov_dl *const entry = find_list(shown, id, owner);
    if (!entry) return -1;
    return disp_list_ok_to_play_(entry->list) ? dl_answer::is_there : dl_answer::not_valid;
}

int kov_dl_is_valid(int id, std::intptr_t owner, view *shown, const double *matrix) {
    shown = view_or_current(shown);
    if (kov_dl_get_status(id, owner, shown) != dl_answer::is_there) return 0;
    const kov_dl *const entry = find_list(shown, id, owner);
    // A list of kind of_its_view is good only for a matrix similar to the one it was recorded
    // with; other kinds do for any. The entry can't be null after the status above.
    return entry->kind != dl_kind::of_its_view || is_similar(matrix, entry->list->view_matrix);
}

// Invalidating and deleting.

int kov_dl_invalidate(int id, std::intptr_t owner, view *shown) {
    shown = view_or_current(shown);
    if (!shown || !shown->display.lists) return dl_answer::no_such_list;
    const kov_dl *const entry = find_list(shown, id, owner);
    if (entry) invalidate_disp_list_(entry->list);
    if (id == dl_id::viewport) kov_dl_invalidate_dependencies(id, &shown->display.lists);
    return entry ? 0 : dl_answer::no_such_list;
}

static void invalidate_all_of(int id, const view *shown, bool hidden_too) {
    if (!shown) return;
    // kov_dl_invalidate_appl spares hidden entries; the other two callers include them.
    for (const kov_dl &entry : xar_elements(shown->display.lists))
        if (entry.id == id && (hidden_too || !entry.is_hidden)) invalidate_disp_list_(entry.list);
}

int kov_dl_invalidate_appl(int id, view *shown) {
    shown = view_or_current(shown);
    invalidate_all_of(id, shown, false);
    if (shown && id == dl_id::viewport) kov_dl_invalidate_dependencies(id, &shown->display.lists);
    return id;
}
void kov_dl_appl_invalidate(int application, view *shown) {
    // Unlike the calls around it, this one takes null as no view, not as the current one.
    if (kov_dl_is_valid_appl(application)) invalidate_all_of(application, shown, true);
}
int kov_dl_appl_delete(int id, view *shown) {
    if (kov_dl_is_valid_appl(id)) {
        shown = view_or_current(shown);
        // The entries stay in the array and keep their callbacks; they are only invalidated.
        invalidate_all_of(id, shown, true);
        if (shown && id == dl_id::viewport) kov_dl_invalidate_dependencies(id, &shown->display.lists);
    }
    return id;
}

static int delete_entry(int id, std::intptr_t owner, view *shown) {
    shown = view_or_current(shown);
    if (!shown || !get_viewport_from_view(shown)) return dl_answer::no_such_list;
    if (id == dl_id::viewport) kov_dl_invalidate_dependencies(id, &shown->display.lists);
    kov_dl *const entry = find_list(shown, id, owner);
    if (!entry) return dl_answer::no_such_list;
    // owner may be any_owner, so the owner that was found is passed on.
    kov_dl_reassign_owner(get_current_window_address(), shown, id, entry->owner);
    remove_entry(shown, static_cast<int>(entry - shown->display.lists));
    return 0;
}
int kov_dl_delete(int id, std::intptr_t owner, view *shown) {
    return delete_entry(id, owner, shown);
}
int kov_dl_release_saved_dl(int id, std::intptr_t owner, view *shown) {
    return delete_entry(id, owner, shown);
}
int kov_dl_release_saved_vprt_dl(view *shown) {
    return delete_entry(dl_id::viewport, 0, shown);
}

void kov_dl_release_dls(view *shown) {
    if (!shown) return;
    for (kov_dl &entry : xar_elements(shown->display.lists))
        drop_list(&entry);
    xar_free(&shown->display.lists);
    xar_free(&shown->display.owners);
}

int kov_dl_set_lock(int id, std::intptr_t owner, view *shown, int value) {
    shown = view_or_current(shown);
    if (!get_use_display_list_flag() || !shown) return dl_answer::no_such_list;
    int status = dl_answer::no_such_list;
    for (const kov_dl &entry : xar_elements(shown->display.lists)) {
        // With any_owner all matching entries are set, otherwise just the first. The lock keeps a
        // list from being marked pending.
        if (entry.id != id || (owner != any_owner && entry.owner != owner) || !entry.list) continue;
        entry.list->lock = value;
        status = 0;
        if (owner != any_owner) break;
    }
    return status;
}

int kov_dl_redefine(int id, std::intptr_t owner, view *shown, int new_id, std::intptr_t new_owner) {
    kov_dl *const entry = find_list(shown, id, owner);
    if (!entry) return dl_answer::no_such_list;
    if (find_list(shown, new_id, new_owner) && get_run_mode() != 0)
        kov_printf("kov_dl_redefine: kov_dl already exists! proceeding anyway...\n");
    entry->id = new_id;
    entry->owner = new_owner;
    return 0;
}

// Lists that are stored with their view.

disp_list *kov_dl_get_saved_dl_head(int id, std::intptr_t owner, view *shown) {
    // any_owner is narrowed to owner 0, so it doesn't match the first entry that comes along.
    const kov_dl *const entry = find_list(shown, id, owner == any_owner ? 0 : owner);
    return entry ? entry->list : nullptr;
}
void kov_dl_define_saved_vprt_dl(const disp_list *header, view *shown) {
    // A second viewport list would stay hidden behind the first in find_list.
    if (find_list(shown, dl_id::viewport, 0)) crash();
    kov_dl_add(dl_id::viewport, dl_kind::of_its_view, 0, header, shown);
}

int get_disp_list_version_(const disp_list *list) {
    // A recording starts with -1 as well, so this doesn't tell a missing list from one just begun.
    return list ? list->generation : -1;
}
int set_context_recording(int sorted) {
    return std::exchange(sorted_recording, sorted);
}
