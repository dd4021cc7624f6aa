#include "graphics/toolkit/windows/bundles.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/wide_strings.h"
#include "graphics/display_lists.h"
#include "graphics/input.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit/windows/current.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/toolkit/windows/titles.h"
#include "graphics/toolkit/windows/viewports.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <cwchar>
#include <utility>
#include <vector>

namespace {

kov_window *first_bundle;

std::span<graph_window *> members_of(const kov_window *bundle) {
    return xar_elements(bundle->members);
}

bool is_member(const kov_window *bundle, const graph_window *window) {
    return std::ranges::find(members_of(bundle), window) != members_of(bundle).end();
}

bool show_the_same(const graph_window *a, const graph_window *b) {
    return a->occupant_type == b->occupant_type && std::wcscmp(a->occupant_name, b->occupant_name) == 0;
}

void copy_name(const wchar_t *name, wchar_t (&out)[33]) {
    std::wcsncpy(out, name, 32);
    out[32] = 0;
}

void add_member(kov_window *bundle, graph_window *window) {
    xar_alloc_or_append(&bundle->members, 1, 10, &window);
}

// What is left of a bundle needs a drawing window among its members.
void remove_member(kov_window *bundle, graph_window *window) {
    const auto members = members_of(bundle);
    xar_remove(&bundle->members, static_cast<int>(std::ranges::find(members, window) - members.begin()), 1);
    if (bundle->drawing == window && !members_of(bundle).empty()) bundle->drawing = bundle->members[0];
}

void unlink(kov_window *bundle) {
    kov_window **link = &first_bundle;
    while (*link != bundle)
        link = &(*link)->next;
    *link = bundle->next;
}

void free_bundle(kov_window *bundle) {
    unlink(bundle);
    kov_release_all_wind_data(bundle);
    xar_free(&bundle->members);
    relmem(&bundle->model_volume);
    delete_all_callbacks(bundle->callbacks);
    delete_all_action_groups(bundle->action_groups);
    *bundle = {};
    relmem(&bundle);
}

// The current window must be another one before this one goes.
void enter_another_window(const graph_window *window) {
    window_ref *next = get_message_window_ptr();
    if (!next || drawing_window(next) == window) next = get_base_window_ptr();
    if (!next || drawing_window(next) == window) {
        graph_window *other = get_first_window();
        while (other && (other == window || !kov_window_from_drawing_window(other)))
            other = other->next;
        next = other;
    }
    if (next)
        enter_window(next);
    else
        forget_current_window();
}

std::intptr_t call(window_function function, kov_window *bundle, const std::intptr_t words[6]) {
    return function(bundle, words[0], words[1], words[2], words[3], words[4], words[5]);
}

// The member of this id, unless it or the whole bundle has gone.
graph_window *member_of(const kov_window *bundle, int id) {
    const kov_window *listed = first_bundle;
    while (listed && listed != bundle)
        listed = listed->next;
    if (!listed || !is_window_id_valid(id) || !is_member(bundle, get_window_address(id))) return nullptr;
    return get_window_address(id);
}

// The members as they are now: what is called for them may add and delete windows, and the bundle with them.
std::vector<int> member_ids(const kov_window *bundle) {
    std::vector<int> ids;
    for (const graph_window *member : members_of(bundle))
        ids.push_back(member->id);
    return ids;
}

// Enters each member, and ends when visit answers false.
template <class F> void for_each_entered(kov_window *bundle, F visit) {
    const int current = get_window_id(get_current_window_ptr());
    for (const int id : member_ids(bundle)) {
        graph_window *const member = member_of(bundle, id);
        if (!member) continue;
        enter_window_low(member);
        if (!visit(member)) break;
    }
    if (is_window_id_valid(current)) enter_window_low(get_window_address(current));
}

// Makes each member the drawing window, without entering it.
template <class F> void for_each_drawing(kov_window *bundle, F visit) {
    const int drawing = bundle->drawing->id;
    for (const int id : member_ids(bundle)) {
        graph_window *const member = member_of(bundle, id);
        if (!member) continue;
        bundle->drawing = member;
        visit(member);
    }
    if (graph_window *const member = member_of(bundle, drawing)) bundle->drawing = member;
}

} // namespace

kov_window *add_kov_window(graph_window *window, int kind) {
    kov_window *const bundle = static_cast<kov_window *>(getmem_null(sizeof(kov_window)));
    if (!bundle) return nullptr;
    *bundle = {};
    bundle->tag = 1;
    bundle->drawing = window;
    add_member(bundle, window);
    std::ranges::fill(bundle->reference_point, no_near_clip);
    bundle->input_words[0] = 101;
    kov_window **link = &first_bundle;
    while (*link)
        link = &(*link)->next;
    *link = bundle;
    if (kind == 0 || kind == 1) bound::init_graphical_input(bundle);
    return bundle;
}

kov_window *kov_window_from_drawing_window(window_ref *window) {
    if (!window) return nullptr;
    if (is_bundle(window)) return static_cast<kov_window *>(window);
    kov_window *bundle = first_bundle;
    while (bundle && !is_member(bundle, static_cast<graph_window *>(window)))
        bundle = bundle->next;
    return bundle;
}

int delete_window_from_kov_window(graph_window *window) {
    kov_window *const bundle = kov_window_from_drawing_window(window);
    if (!bundle) return 0;
    if (members_of(bundle).size() > 1) {
        remove_member(bundle, window);
        return 0;
    }
    if (bundle == get_current_window_ptr()) enter_another_window(window);
    forget_special_window(bundle);
    free_bundle(bundle);
    return 1;
}

kov_window *break_window_from_bundle(kov_window *bundle, graph_window *member) {
    const auto members = members_of(bundle);
    if (members.size() == 1) return bundle;
    const auto sibling = std::ranges::find_if(members, [=](const graph_window *other) { return other != member; });
    if (sibling == members.end()) crash();
    if (show_the_same(member, *sibling)) return bundle;
    const bool was_drawing = bundle->drawing == member;
    remove_member(bundle, member);
    kov_window *const own = add_kov_window(member, member->kind);
    if (was_drawing && bundle == get_current_window_ptr()) enter_window_low(own);
    return own;
}

kov_window *merge_kov_window_bundles() {
    for (kov_window *kept = first_bundle; kept; kept = kept->next)
        for (kov_window *merged = kept->next; kept->drawing->occupant_type && merged; merged = merged->next) {
            if (!show_the_same(kept->drawing, merged->drawing)) continue;
            if (merged->drawing->class_flags & window_class::related) continue;
            if (is_special_window(kept) || is_special_window(merged)) continue; // they are known by their bundle
            for (graph_window *const member : members_of(merged))
                add_member(kept, member);
            kept->drawing = merged->drawing;
            enter_window(kept);
            free_bundle(merged);
            return kept;
        }
    return nullptr;
}

kov_window *which_window(int type, const wchar_t *name) {
    kov_window *bundle = first_bundle;
    while (bundle && (bundle->drawing->occupant_type != type || std::wcscmp(bundle->drawing->occupant_name, name) != 0))
        bundle = bundle->next;
    return bundle;
}

graph_window *kov_get_window_name_and_type(window_ref *window, wchar_t *name, int *type) {
    graph_window *const drawing = drawing_window(window);
    if (name) std::wcscpy(name, drawing->occupant_name);
    if (type) *type = drawing->occupant_type;
    return drawing;
}

int taken_window(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return !drawing || drawing->occupant_type != 0;
}

void vacate_window(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    drawing->occupant_type = 0;
    drawing->occupant_name[0] = 0;
    disp_list_clean_window(drawing);
}

kov_window *occupy_window(window_ref *window, int type, const wchar_t *name) {
    graph_window *const drawing = drawing_window(window);
    kov_window *bundle = kov_window_from_drawing_window(window);
    if (!drawing) return bundle;
    wchar_t capitals[33];
    copy_name(name, capitals);
    wcnvrt_to_upper(capitals, capitals);
    if (drawing->occupant_type == type && std::wcscmp(drawing->occupant_name, capitals) == 0) return bundle;
    if (taken_window(drawing)) {
        if (get_run_mode() == 77) kov_printf("Occupying an already BUSY window??\n");
        kov_exit_window(drawing);
    }
    drawing->occupant_type = type;
    std::wcscpy(drawing->occupant_name, capitals);
    wchar_t title[title_room];
    form_window_name(title, type, capitals, drawing);
    kov_put_title(drawing, title);
    bundle = kov_window_from_drawing_window(drawing);
    kov_window *const own = break_window_from_bundle(bundle, drawing);
    if (own == bundle) return bundle;
    kov_window *const merged = merge_kov_window_bundles();
    return merged ? merged : own;
}

window_ref *occupy_all_windows(window_ref *window, int type, const wchar_t *name) {
    for (graph_window *const member : members_of(kov_window_from_drawing_window(window))) {
        member->occupant_type = type;
        copy_name(name, member->occupant_name);
    }
    return window;
}

kov_window *get_first_kov_window_ptr() {
    return first_bundle;
}
kov_window *get_next_window_ptr(window_ref *window) {
    return kov_window_from_drawing_window(window)->next;
}

int kov_window_put_title(window_ref *bundle, const wchar_t *title) {
    if (!is_bundle(bundle)) return 52;
    for (graph_window *const member : members_of(static_cast<kov_window *>(bundle)))
        kov_put_title(member, title);
    return 0;
}

kov_window *redraw_kov_window_bundle(kov_window *bundle) {
    for_each_drawing(bundle, [=](graph_window *) { bound::window_redraw(bundle); });
    return bundle;
}

std::intptr_t kov_window_operation(kov_window *bundle, window_function function, const std::intptr_t words[6]) {
    std::intptr_t result = 0;
    for_each_entered(bundle, [&](graph_window *) { return (result = call(function, bundle, words)) == 0; });
    return result;
}

std::intptr_t kov_window_select_entry(kov_window *bundle, window_function function, const std::intptr_t words[6]) {
    std::intptr_t result = 0;
    int chosen = -1;
    for_each_entered(bundle, [&](const graph_window *member) {
        const int id = member->id;
        if ((result = call(function, bundle, words)) != 0) chosen = id;
        return result == 0;
    });
    if (is_window_id_valid(chosen)) enter_window(get_window_address(chosen));
    return result;
}

std::intptr_t **kov_window_full_operation(kov_window *bundle, window_function function, const std::intptr_t words[6]) {
    static std::intptr_t *results;
    xar_free(&results);
    for_each_entered(bundle, [&](graph_window *) {
        const std::intptr_t result = call(function, bundle, words);
        xar_alloc_or_append(&results, 1, 10, &result);
        return true;
    });
    return &results;
}

int kov_window_simple_operation(kov_window *bundle, window_function function, const std::intptr_t words[6]) {
    for_each_drawing(bundle, [=](graph_window *) { call(function, bundle, words); });
    return 0;
}

kov_window *kov_window_viewport_operation(kov_window *bundle,
                                          std::intptr_t (*function)(kov_window *, viewport *, const std::intptr_t *),
                                          const std::intptr_t words[6]) {
    bool stopped = false;
    for_each_drawing(bundle, [&](graph_window *window) {
        const int id = window->id;
        std::vector<viewport *> viewports;
        for (viewport *shown = window->first_viewport; shown; shown = shown->next)
            viewports.push_back(shown);
        for (viewport *const shown : viewports) {
            if (stopped || !member_of(bundle, id)) return;
            if (has_viewport(get_window_address(id), shown)) stopped = function(bundle, shown, words) == 26;
        }
    });
    return bundle;
}

kov_window *kov_window_select_delete(kov_window *bundle, window_function function, const std::intptr_t words[6]) {
    std::vector<int> chosen;
    for_each_entered(bundle, [&](const graph_window *member) {
        const int id = member->id;
        if (call(function, bundle, words) != 0) chosen.push_back(id);
        return true;
    });
    for (const int id : chosen)
        if (is_window_id_valid(id)) kov_rid_edit_window(get_window_address(id));
    return bundle;
}

int collect_kov_window_objects(window_object **objects) {
    static std::vector<window_object> found;
    found.clear();
    for (kov_window *bundle = first_bundle; bundle; bundle = bundle->next)
        if (is_graphics_window(bundle))
            found.push_back({bundle->drawing->occupant_name, bundle->drawing->occupant_type});
    *objects = found.empty() ? nullptr : found.data();
    return static_cast<int>(found.size());
}

int kov_add_window_data(kov_window *bundle, const window_data *data) {
    if (!bundle || bundle->data) return 26;
    bundle->data_object = bound::get_window_object(bundle);
    bundle->data = getmem_records<window_data>();
    *bundle->data = *data;
    return 0;
}

// The function may delete the data, or the window with them.
static void call_window_data(kov_window *bundle, const window_data data, int event) {
    const std::intptr_t object = bound::get_window_object(bundle);
    if (object != bundle->data_object) {
        if (event != 2) kov_delete_window_data(bundle);
        dbg_err_crash("kov_execute_window_data", "window model & cur model differ!");
    } else if (data.callback) {
        data.callback(bundle, event == 1 ? object : 0, event, data.words);
    }
}

int kov_delete_window_data(kov_window *bundle) {
    if (!bundle->data) return 4;
    const window_data deleted = *bundle->data;
    relmem(&bundle->data);
    call_window_data(bundle, deleted, 2);
    return 0;
}

kov_window *kov_release_all_wind_data(kov_window *bundle) {
    kov_delete_window_data(bundle);
    return bundle;
}

kov_window *kov_execute_window_data(kov_window *bundle, int event) {
    if (bundle->data) call_window_data(bundle, *bundle->data, event);
    return bundle;
}

mouse_callback *kov_set_mouse_callback(kov_window *bundle, decltype(mouse_callback::function) function,
                                       std::intptr_t data) {
    mouse_callback *const previous = getmem_records<mouse_callback>();
    *previous = std::exchange(bundle->mouse, {function, data});
    return previous;
}

void kov_reset_mouse_callback(kov_window *bundle, mouse_callback *saved) {
    if (!saved) {
        if (!user_run_mode()) kov_printf("kov_reset_mouse_callback: called with NULL pointer.\n");
        return;
    }
    bundle->mouse = *saved;
    relmem(&saved);
}
