// What applications do with their lists: display them, and be told when one has to be recorded.
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "graphics/device_shims.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/validity.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

namespace {

constexpr int several_callbacks = 5262; // a run mode
const auto no_callback = reinterpret_cast<dl_callback>(std::intptr_t{-1});

bool keeps_several() {
    return get_run_mode() == several_callbacks;
}

int call_chain(const dl_callback_node *node, const dl_event &event) {
    int answer = 0;
    for (const dl_callback_node *next; node; node = next) {
        next = keeps_several() ? node->next : nullptr; // the callback may remove itself
        if (!node->function || node->function == no_callback) continue;
        answer = node->function(&event, 0, node->user_data);
        if (answer < 0) break;
    }
    return answer;
}

// The chains of all lists with the id, where any owner is meant.
template <class Change> void for_each_chain(int id, std::intptr_t owner, int event, Change change) {
    const view *const shown = view_or_current(nullptr);
    if (!shown || event < 0 || event >= dl_event_type::count) return;
    for (kov_dl &entry : xar_elements(shown->display.lists))
        if (entry.id == id && (owner == any_owner || entry.owner == owner)) change(&entry.callbacks[event]);
}

void add_callback(dl_callback_node **place, dl_callback function, std::intptr_t user_data) {
    if (!keeps_several() && *place) {
        (*place)->function = function;
        (*place)->user_data = user_data;
        return;
    }
    for (; *place; place = &(*place)->next)
        if ((*place)->function == function && (*place)->user_data == user_data) return;
    *place = new dl_callback_node{function, user_data, nullptr};
}
void remove_callback(dl_callback_node **place, dl_callback function) {
    while (*place && (*place)->function != function)
        place = &(*place)->next;
    if (*place) delete std::exchange(*place, (*place)->next);
}

} // namespace

int kov_dl_set_callback(int id, std::intptr_t owner, int event, dl_callback function, std::intptr_t user_data) {
    for_each_chain(id, owner, event, [=](dl_callback_node **chain) { add_callback(chain, function, user_data); });
    return id;
}

int kov_dl_remove_callback(int id, std::intptr_t owner, int event, dl_callback function) {
    for_each_chain(id, owner, event, [=](dl_callback_node **chain) { remove_callback(chain, function); });
    return id;
}

int kov_dl_set_attrib(int id, std::intptr_t owner, int type, int value) {
    view *const shown = view_or_current(nullptr);
    if (!shown) return id;
    for (kov_dl &entry : xar_elements(shown->display.lists)) {
        if (entry.id != id || entry.owner != owner || entry.is_hidden) continue;
        if (type == 0) entry.attribute_0 = value > 2 ? 3 : 2;
        if (type == 1) entry.renders = value != 0;
        if (type == 2) entry.attribute_2 = value;
        break;
    }
    return id;
}

// Callbacks may add, delete and record lists, so each entry is found anew by its owner. They may also open other
// windows, and empty or delete the one that is displayed.
int kov_dl_appl_display(int id, view *shown, const double *matrix) {
    shown = view_or_current(shown);
    graph_window *const window = get_current_window_address();
    const auto is_there = [=] { return shown && is_window_valid(window) && get_viewport_of_view(window, shown); };
    for (int i = 0; is_there() && i < xar_count_func(&shown->display.lists); ++i) {
        const kov_dl listed = shown->display.lists[i];
        if (listed.id != id || listed.is_hidden) continue;
        const std::intptr_t owner = listed.owner;
        const auto call = [=](int event) {
            const kov_dl *const entry = find_list(shown, id, owner);
            const int answer = entry ? call_chain(entry->callbacks[event], {event, id, owner, 0}) : 0;
            if (is_there() && window != get_current_window_address()) enter_window(window);
            return answer;
        };
        if (call(dl_event_type::display) || !is_there()) continue;
        if (!kov_dl_is_valid(id, owner, shown, shown->view_matrix)) call(dl_event_type::record);
        const kov_dl *const entry = is_there() ? find_list(shown, id, owner) : nullptr;
        if (!entry || !disp_list_ok_to_play_(entry->list)) continue;
        kov_dl_display(id, owner, shown, matrix);
        call(dl_event_type::displayed);
    }
    return id;
}

// Displays lists in a window. Its rendering starts for those of them that want it.
static void display_in(window_ref *window, view *shown, std::span<const int> ids, const double *matrix) {
    const auto renders = [=](const kov_dl &entry) {
        return !entry.is_hidden && entry.renders == 1 && std::ranges::find(ids, entry.id) != ids.end();
    };
    graph_window *const drawing = drawing_window(window), *before = nullptr;
    store_window_select(&before);
    enter_window(drawing);
    const view *const current = view_or_current(nullptr);
    const bool starts = current && std::ranges::any_of(xar_elements(current->display.lists), renders);
    gfn_start_render(drawing, starts);
    for (const int id : ids)
        kov_dl_appl_display(id, shown, matrix);
    if (is_window_valid(drawing)) gfn_finish_render(drawing);
    restore_window_select(&before);
}

int display_application_window(window_ref *window, view *shown, int id, const double *matrix) {
    display_in(window, shown, {&id, 1}, matrix);
    return id;
}
int display_window(window_ref *window, view *shown, const double *matrix) {
    shown = view_or_current(shown);
    if (!shown) return 0;
    const view_display_data &display = shown->display;
    const std::size_t count = display.applications ? display.application_count : 0;
    const std::vector<int> ids(display.applications, display.applications + count);
    display_in(window, shown, ids, matrix);
    return static_cast<int>(count);
}

int kov_dl_generate_event(int id, int event, std::intptr_t value) {
    const view *const shown = view_or_current(nullptr);
    if (!shown || event < 0 || event >= dl_event_type::count) return 0;
    const auto lists = xar_elements(shown->display.lists);
    const std::vector<kov_dl> listed(lists.begin(), lists.end());
    int answer = 0;
    for (const kov_dl &entry : listed) {
        if (id != -1 && entry.id != id) continue;
        const kov_dl *const still_there = find_list(nullptr, entry.id, entry.owner);
        if (still_there && call_chain(still_there->callbacks[event], {0, id, entry.owner, value})) answer = 1;
    }
    return answer;
}

int kov_dl_search(view *shown, const dl_search_call *call) {
    const auto &w = call->words;
    for (int i = 0; i < xar_count_func(&shown->display.lists); ++i) {
        const kov_dl &entry = shown->display.lists[i];
        if (const int answer = call->function(shown, entry.id, entry.owner, w[0], w[1], w[2], w[3], w[4], w[5]))
            return answer;
    }
    return 0;
}
