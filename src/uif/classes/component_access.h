// How application calls and classes reach live components.
#pragma once
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/warning.h"

#include <initializer_list>
#include <span>

// A component of a live window, of one of the classes where some are named; null when there is none.
uif_component *live_component(const char *window, const char *name, std::initializer_list<int> classes = {});

const char *window_name_of(const uif_component *component);

// Changes a component: 0, or 4 when it has nothing on the screen.
int set_attributes(uif_component *component, std::span<const uif_attr> attributes);
int set_attributes(uif_component *component, std::initializer_list<uif_attr> attributes);

// Asks a component: false when it has nothing on the screen. The type is that which ids.h gives.
template <class T> bool get_attribute(uif_component *component, int id, T *answer) {
    uif_attr inquiry = attr(id, answer);
    return uif_id_inquire_component(component, &inquiry, 1);
}
