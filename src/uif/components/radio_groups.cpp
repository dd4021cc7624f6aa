// Radio buttons of one parent: one of them is on at a time.
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"

namespace {

bool is_radio_button(const uif_component *component) {
    return component->class_id == component_class::radio_button;
}

void tell(uif_component *button) {
    _uif_id_call_callbacks(button, reason::radio_change, nullptr, 0);
}

bool may_hold_a_group(int class_id) {
    return class_id == component_class::layout || class_id == component_class::client ||
           class_id == component_class::popup;
}

} // namespace

// The button's own state isn't changed here; it is told first, then its siblings.
void uif_set_radio_but_from_grp(uif_component *parent, uif_component *button) {
    const component_watch watch(parent); // callbacks may free the window
    tell(button);
    // Callbacks may also add or remove children, so the list is fetched anew each round and walked
    // by index. An iterator could be left invalid.
    for (std::size_t i = 0; watch && i < children_of(parent).size(); i++) {
        uif_component *const child = children_of(parent)[i];
        if (child == button || !is_radio_button(child)) continue;
        // Only a button that is on is switched off, but each sibling radio button is told, even
        // one that was off already.
        if (_uif_id_toggle_get_state(child)) modify_attribute(child, attribute::toggle_state, 0);
        tell(child);
    }
}

// Null when the container is of a class that holds no group, and also when none of its radio
// buttons is on. Only direct children count.
const char *uif_radio_get_selection(const char *window, const char *container) {
    const uif_component *const parent = uif_get_component_of_entity(window, container, component_db::instances);
    if (!may_hold_a_group(_uif_id_type_component(parent))) return nullptr;
    for (uif_component *const child : children_of(parent))
        if (is_radio_button(child) && _uif_id_toggle_get_state(child)) return child->name;
    return nullptr;
}
