// The callbacks that a component has, and calling them. A callback may add and remove callbacks of its own component,
// and free it, while they are being called.
#include "uif/callbacks.h"

#include "base/memory_blocks.h"
#include "uif/busy.h"
#include "uif/class_operations.h"
#include "uif/component_life.h"
#include "uif/components/component_watch.h"
#include "uif/trail.h"
#include "uif/warning.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace {

std::map<int, std::vector<int>> uif_class_reasons;

// Goes through the callbacks of a component. Those that are removed meanwhile are not called.
class callback_walk {
public:
    explicit callback_walk(const uif_component *of) : component(of), next(of->callbacks), outer(innermost) {
        innermost = this;
    }
    ~callback_walk() { innermost = outer; }
    callback_walk(const callback_walk &) = delete;
    callback_walk &operator=(const callback_walk &) = delete;

    uif_callback_rec *step() {
        uif_callback_rec *const current = next;
        if (current) next = current->next;
        return current;
    }

    static void end_all(const uif_component *component) {
        for (callback_walk *walk = innermost; walk; walk = walk->outer)
            if (walk->component == component) walk->next = nullptr;
    }

private:
    static inline callback_walk *innermost;

    const uif_component *const component;
    uif_callback_rec *next;
    callback_walk *const outer;
};

uif_callback_rec **end_of(uif_component *component) {
    uif_callback_rec **end = &component->callbacks;
    while (*end)
        end = &(*end)->next;
    return end;
}

void append(uif_component *component, const uif_callback_rec &callback) {
    uif_callback_rec *const added = getmem_records<uif_callback_rec>();
    *added = callback;
    *end_of(component) = added;
}

bool draws_itself(const uif_component *component) {
    return component->class_id == component_class::graphics || component->class_id == component_class::pixmap;
}

// Drawing areas tell each callback only of the events that it is for.
bool wants(const uif_callback_rec &callback, const uif_component *component, const void *call_data) {
    if (callback.reason != reason::graphics_input || !draws_itself(component)) return true;
    return _uif_gframe_is_event_selected(callback.event_mask, static_cast<const uif_gwindow_cb_data *>(call_data));
}

bool is_whole(const uif_component *component) {
    return component && component->name && component->top_window && component->top_window->name;
}

} // namespace

void uif_add_class_callback_type(int class_id, int reason) {
    std::vector<int> &reasons = uif_class_reasons[class_id];
    if (!std::ranges::count(reasons, reason)) reasons.push_back(reason);
}

int uif_is_valid_callback_type(int class_id, int reason) {
    const auto known = uif_class_reasons.find(class_id);
    return known != uif_class_reasons.end() && std::ranges::count(known->second, reason);
}

int uif_get_default_callback_type(int class_id) {
    const auto known = uif_class_reasons.find(class_id);
    return known == uif_class_reasons.end() ? -1 : known->second.front();
}

int uif_id_add_callback(uif_component *component, int reason, uif_callback_fn function, uif_data data1, uif_data data2,
                        int owner) {
    if (!uif_is_valid_callback_type(component->class_id, reason)) {
        uif_warning(warning_type::warning, "uif_set_callback: Invalid callback type %d for component %s", reason,
                    component->name);
        return 0;
    }
    for (uif_callback_rec *callback = component->callbacks; callback; callback = callback->next) {
        if (callback->reason != reason || !callback->owner || !owner) continue;
        callback->function = function;
        callback->data1 = data1;
        callback->data2 = data2;
        return 1;
    }
    append(component, {reason, function, data1, data2, nullptr, owner, 0});
    return 1;
}

// Each event goes to the function that asked for it last.
void uif_id_add_input_callback(uif_component *component, uif_callback_fn function, uif_data data1, uif_data data2,
                               int event_mask) {
    bool is_known = false;
    for (uif_callback_rec *callback = component->callbacks; callback; callback = callback->next) {
        if (callback->reason != reason::graphics_input) continue;
        if (is_known || callback->function != function) {
            callback->event_mask &= ~event_mask;
            continue;
        }
        is_known = true;
        callback->data1 = data1;
        callback->data2 = data2;
        callback->event_mask = event_mask;
    }
    if (!is_known) append(component, {reason::graphics_input, function, data1, data2, nullptr, 0, event_mask});
}

void uif_id_reset_callbacks(uif_component *component) {
    if (!component) {
        uif_warning(warning_type::warning, "uif_id_reset_callbacks: NULL component");
        return;
    }
    callback_walk::end_all(component);
    while (uif_callback_rec *const callback = component->callbacks) {
        component->callbacks = callback->next;
        rlsmem(callback);
    }
}

int _uif_id_has_callback(const uif_component *component, int reason, int owner) {
    for (const uif_callback_rec *callback = component->callbacks; callback; callback = callback->next)
        if ((reason == -1 || callback->reason == reason) && callback->owner == owner) return 1;
    return 0;
}

int uif_id_find_callback(const uif_component *component, uif_callback_fn *function, uif_word *data1, uif_word *data2) {
    const uif_callback_rec *const first = component ? component->callbacks : nullptr;
    if (!first) return -1;
    *function = first->function;
    *data1 = first->data1;
    *data2 = first->data2;
    return 0;
}

int _uif_id_call_callbacks(uif_component *component, int reason, void *call_data, int log) {
    if (!is_whole(component) || uif_id_in_destroy_list(component)) return 0;
    const component_watch watch(component);
    uif_callback_info info{component, reason, call_data};
    bool is_logged = false;
    callback_walk walk(component);
    while (const uif_callback_rec *const callback = walk.step()) {
        if (callback->reason != reason || !wants(*callback, component, call_data)) continue;
        // What a graphics event means in a trail, the first callback says.
        const bool says_it_first = reason != reason::graphics_event;
        if (log && says_it_first && !std::exchange(is_logged, true)) uif_log_trail_event(component, reason, call_data);
        if (callback->function) {
            uif_freeze(); // uif_id_callback thaws, when all that it has led to is over
            callback->function(callback->data1, callback->data2, &info);
        }
        if (log && watch && !std::exchange(is_logged, true)) uif_log_trail_event(component, reason, call_data);
    }
    return is_logged;
}
