/*
 * Finds components among the live instances and changes their attributes, turning the answer of
 * the component layer into uif_done or uif_refused.
 */
#include "uif/classes/component_access.h"

#include <algorithm>
#include <vector>

uif_component *live_component(const char *window, const char *name, std::initializer_list<int> classes) {
    uif_component *component = uif_get_component_of_entity(window, name, component_db::instances);
    if (!component || classes.size() == 0) return component;
    // A component of another class counts as missing, so callers test for null only.
    return std::ranges::find(classes, component->class_id) != classes.end() ? component : nullptr;
}

const char *window_name_of(const uif_component *component) {
    return component->top_window ? component->top_window->name : component->name;
}

int set_attributes(uif_component *component, std::span<const uif_attr> attributes) {
    // The modify call gets a copy, so the caller's attributes stay untouched.
    std::vector<uif_attr> list(attributes.begin(), attributes.end());
    return uif_id_modify_component(component, list.data(), list.size()) ? uif_done : uif_refused;
}
int set_attributes(uif_component *component, std::initializer_list<uif_attr> attributes) {
    return set_attributes(component, std::span(attributes.begin(), attributes.size()));
}
