/*
 * Decides whether a display list may be played again, and marks lists as out of date or pending
 * when what they show has changed. The tests go from a view to its viewport list and then to the
 * flags of that list, weighed against the shared settings. The sweeps take a selection through the
 * windows: viewports are handled directly, stored lists through a bound call that gets the same
 * selection. Windows that aren't their own parent are closed on the way, so pointers to them don't
 * outlast such a step.
 */
#include "graphics/displaylist/validity.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "graphics/displaylist/clumps.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/recorder.h"
#include "graphics/draw_context.h"
#include "graphics/window_calls.h"

#include <utility>
#include <vector>

namespace {

struct {
    int use_data = 0;
    int use_invalid = 0;
    int is_storing = 0;
    int drawings_use_3d = 1;
} settings;

// Null is caught here because find_list would take it for the current view.
const disp_list *main_list(view *shown) {
    const kov_dl *const entry = shown ? find_list(shown, dl_id::viewport, 0) : nullptr;
    return entry ? entry->list : nullptr;
}
disp_list *main_list_of(const viewport *shown) {
    return shown ? const_cast<disp_list *>(main_list(shown->shown)) : nullptr;
}
viewport *current_viewport() {
    viewport *shown = nullptr;
    return *get_current_viewport(&shown);
}

bool is_top_window(const graph_window *window) {
    return window->id == window->parent_id;
}

// Of the application's lists, those that the window shows.
std::intptr_t name_list_of(graph_window *window) {
    if (!bound::get_list_name_by_type || !bound::get_name_list_ptr_by_name) return 0;
    const std::intptr_t name = bound::get_list_name_by_type(window->occupant_type, window);
    return bound::get_name_list_ptr_by_name(name, window);
}

dl_selection selection_of(int type, int id) {
    return {.name_list = 0, .type = type, .id = id, .attributes = {}, .other_attributes = {}};
}

template <class Visit> void for_each_viewport(const graph_window *window, Visit visit) {
    for (viewport *shown = window->first_viewport; shown; shown = shown->next)
        visit(shown);
}

// Compares addresses only, so the viewport asked for may already be deleted.
bool has_viewport(const graph_window *window, const viewport *wanted) {
    const viewport *one = window->first_viewport;
    while (one && one != wanted)
        one = one->next;
    return one;
}

// Closing the windows that belong to another one changes the list of windows, so the walk goes on by their ids.
template <class Visit> void for_each_window_with_views(Visit visit) {
    // The upper bound is read again on each pass, and each id is checked before it is used, so
    // windows may come and go during a visit.
    for (int id = 0; id <= get_number_windows(); ++id) {
        graph_window *const window = is_window_id_valid(id) ? get_window_address(id) : nullptr;
        if (window && is_graphics_window(window) && window->first_viewport && window->first_viewport->value)
            visit(window);
    }
}

// A viewport without a view, or whose view has no attributes, is always selected.
bool is_selected(const viewport *shown, const dl_selection &selection) {
    return !shown->shown || !any_view_attribute_set(shown->shown) ||
           any_view_attr_in_view(shown->shown, selection.attributes);
}

// The selection is a copy, so each window can put its own name list in it. Answers what the last
// operation answered, or 0 if none ran.
int walk_windows(dl_selection selection, dl_viewport_operation operation) {
    int answer = 0;
    for_each_window_with_views([&](graph_window *window) {
        std::vector<viewport *> selected;
        for_each_viewport(window, [&](viewport *shown) {
            if (is_selected(shown, selection)) selected.push_back(shown);
        });
        // disp_list_viewport_invalidate crashes on a window that isn't its own parent, so such a
        // window is closed instead, and nothing may touch it afterwards.
        if (!is_top_window(window) && !selected.empty()) {
            cleanup_related_children(window);
            return;
        }
        for (viewport *const shown : selected)
            answer = operation(window, shown);
        selection.name_list = name_list_of(window);
        bound::saved_dlist_model_operation(&selection, window->first_viewport->value, operation);
    });
    return answer;
}

} // namespace

int disp_list_is_valid_(const disp_list *list) {
    return first_token(list) && (list->valid || settings.use_data);
}
int disp_list_is_pending_(const disp_list *list) {
    return first_token(list) ? list->pending : 0;
}
// With use_invalid at 1, a list with items, valid 0 and pending 1 is played; with 0 it isn't, even
// if it was marked earlier, unless use_data makes it count as valid.
int disp_list_ok_to_play_(const disp_list *list) {
    return disp_list_is_valid_(list) || (disp_list_is_pending_(list) && settings.use_invalid > 0);
}

int disp_list_is_valid() {
    return get_use_display_list_flag() && disp_list_is_valid_(main_list_of(current_viewport()));
}
int can_replay_current_viewport() {
    return disp_list_is_valid();
}
int disp_list_ok_to_play(view *shown) {
    return shown && get_use_display_list_flag() && disp_list_ok_to_play_(main_list(shown));
}

int is_viewport_pending(const viewport *shown) {
    return disp_list_is_pending_(main_list_of(shown)) != 0;
}
int is_pending_view_in_window(window_ref *window) {
    int pending = 0;
    for_each_viewport(drawing_window(window), [&](const viewport *shown) { pending |= is_viewport_pending(shown); });
    return pending;
}
viewport *get_viewport_of_view(window_ref *window, const view *shown) {
    viewport *found = nullptr;
    for_each_viewport(drawing_window(window), [&](viewport *one) {
        if (!found && one->shown == shown) found = one;
    });
    return found;
}
int is_pending_view(const view *shown) {
    return is_viewport_pending(get_viewport_of_view(get_current_window_address(), shown));
}

// Invalidating.

int disp_list_viewport_invalidate(window_ref *ref, viewport *shown) {
    graph_window *const window = drawing_window(ref);
    if (!is_top_window(window)) crash();
    if (!shown || !shown->shown) return 0;
    const int application = get_view_application(shown->shown);
    // An application id from 1 to dl_id::last has a list of its own, which is invalidated in place
    // of the viewport list; other ids fall back to that one.
    const int id = kov_dl_is_valid_appl(application) ? application : dl_id::viewport;
    if (const kov_dl *const entry = find_list(shown->shown, id, 0)) invalidate_disp_list_(entry->list);
    bound::remove_hilited_items(shown);
    invalidate_entity_disp_list(shown->shown);
    kov_dl_invalidate_dependencies(dl_id::viewport, &shown->shown->display.lists);
    return 1;
}

int disp_list_viewport_pending(window_ref *ref, viewport *shown) {
    graph_window *window = drawing_window(ref);
    if (!is_top_window(window)) {
        // Read before the clean-up, which may delete the window; the work then goes on in the
        // parent.
        const int parent = window->parent_id;
        cleanup_related_children(window);
        window = get_window_address(parent);
        if (!has_viewport(window, shown)) return 1; // it went with its window
    }
    disp_list_viewport_invalidate(window, shown);
    // A locked list isn't marked. Otherwise use_invalid 1 or 2 gives pending 1, and 0 gives
    // pending 0.
    if (disp_list *const list = main_list_of(shown); list && !list->lock) list->pending = settings.use_invalid > 0;
    return 1;
}

int invalidate_disp_list(int value) {
    graph_window *const window = get_current_window_address();
    bound::dep_delete_retained_window(window);
    if (is_top_window(window))
        disp_list_viewport_invalidate(window, current_viewport());
    else
        cleanup_related_children(window);
    return value;
}

// For a pending list, use_invalid 1 invalidates it and answers 1, while 2 marks it pending once
// more and answers 0, so that it may still be played. A window that isn't its own parent is closed
// and gives 1 in both cases.
int invalidate_cur_pending_dl() {
    constexpr int marks_anew = 2;
    graph_window *const window = get_current_window_address();
    viewport *const shown = current_viewport();
    if (!is_viewport_pending(shown)) return 0;
    if (settings.use_invalid != marks_anew) {
        invalidate_disp_list(settings.use_invalid);
    } else if (is_top_window(window)) {
        disp_list_viewport_pending(window, shown);
        return 0;
    } else {
        cleanup_related_children(window);
    }
    return 1;
}

// The window must be its own parent if it has viewports, as disp_list_viewport_invalidate crashes
// otherwise.
window_ref *disp_list_window_invalidate(window_ref *ref) {
    graph_window *const window = drawing_window(ref);
    for_each_viewport(window, [=](viewport *shown) { disp_list_viewport_invalidate(window, shown); });
    dl_selection selection = selection_of(2, -1);
    selection.name_list = name_list_of(window);
    const std::intptr_t value = window->first_viewport ? window->first_viewport->value : 0;
    bound::saved_dlist_model_operation(&selection, value, disp_list_viewport_invalidate);
    return ref;
}

int disp_list_default_invalidate() {
    dl_selection selection = selection_of(3, -1);
    set_all_view_attr_low(selection.attributes);
    // These three move to the second set. is_selected reads only the first; the second is just
    // handed on with the selection.
    for (const int attribute : {5, 6, 7}) {
        del_view_attribute_low(selection.attributes, attribute);
        add_view_attribute_low(selection.other_attributes, attribute);
    }
    return walk_windows(selection, disp_list_viewport_pending);
}
int disp_list_all_invalidate() {
    dl_selection selection = selection_of(2, -1);
    set_all_view_attr_low(selection.attributes);
    return walk_windows(selection, disp_list_viewport_invalidate);
}

void invalidate_class_disp_list() {
    kov_dl_invalidate(dl_id::item_class, any_owner, nullptr);
}

int invalidate_all_class_lists(int id) {
    dl_selection selection = selection_of(1, id);
    for_each_window_with_views([&](graph_window *window) {
        for_each_viewport(window, [](const viewport *shown) {
            if (shown->shown) kov_dl_invalidate(dl_id::item_class, shown->shown->number, shown->shown);
        });
        selection.name_list = name_list_of(window);
        if (!settings.is_storing)
            bound::saved_dlist_model_operation(&selection, window->first_viewport->value, nullptr);
    });
    return id;
}

// Only id -1 changes the list: type 2 invalidates it, type 3 also sets pending from use_invalid
// unless it is locked, and type 1 crashes. Id 7, say, answers 1 and leaves the list as it is.
int dlist_invalidate_class_lists(disp_list *list, int id, int type) {
    if (!list) return 0;
    if (id != -1) return 1;
    if (type == 1) crash();
    invalidate_disp_list_(list);
    if (type == 3 && !list->lock) list->pending = settings.use_invalid > 0;
    return 1;
}

// Releasing.

static bool belongs_to_entry(int kind) {
    // Kind 5 and anything beyond -1 to 6 are left out, so release_all_mem_disp_list doesn't follow
    // their lists.
    return (kind >= -1 && kind <= 4) || kind == 6;
}

void release_all_mem_disp_list(disp_list **list) {
    for (dl_token *token = first_token(*list); token && token->kind; token = token->next) {
        if (token->kind != dl_complex_entry) continue;
        auto *const entry = token->data<dl_complex_entry_data>();
        // A looked-up entry only names a list by id and owner; that list belongs to a view and
        // goes when its last holder drops it.
        if (belongs_to_entry(entry->list_kind) && !is_looked_up(*entry)) release_all_mem_disp_list(&entry->list);
        // The word holds the address of an array. It is freed through a local pointer, and the
        // field is zeroed so that no stale address stays behind.
        if (auto *array = reinterpret_cast<int *>(entry->second)) xar_free(&array);
        entry->second = 0;
    }
    give_up_list(list);
}

// Settings.

int use_displist_data(int on) {
    return std::exchange(settings.use_data, on);
}
int config_set_use_invalid_dl(int use) {
    return std::exchange(settings.use_invalid, use);
}
int config_get_use_invalid_dl() {
    return settings.use_invalid;
}
int dl_set_storing_in_progress(int on) {
    return std::exchange(settings.is_storing, on);
}
int set_dwg_use_3d_display_list(int on) {
    return std::exchange(settings.drawings_use_3d, on);
}
int get_use_3d_display_list(int is_drawing) {
    return get_use_display_list_flag() && (!is_drawing || settings.drawings_use_3d) && !get_clipping();
}
