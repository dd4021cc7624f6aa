// What live components are set to: attributes through their classes, radio groups, and the typed values of panels.
#pragma once
#include "uif/attribute_values.h"

// --- attributes; components/component_values.cpp ---

// Hand attributes to the component's class, to change it or to answer them. 1, or 0 when there is no such live
// component; the named calls then warn. Applications can't modify what the framework made itself.
int uif_modify_component(const char *window, const char *component, int db, uif_attr *attributes, int n);
int uif_inquire_component(const char *window, const char *component, int db, uif_attr *attributes, int n);
int uif_id_modify_component(uif_component *component, uif_attr *attributes, int n);
int uif_id_inquire_component(uif_component *component, uif_attr *attributes, int n);

inline int modify_attribute(uif_component *component, int id, uif_data value) {
    uif_attr attribute{id, value, 0};
    return uif_id_modify_component(component, &attribute, 1);
}

// The answer to one inquiry; the type is that which ids.h gives. 0 or null when the class has none.
template <class T> T inquire_attribute(uif_component *component, int id) {
    T answer{};
    uif_attr attribute = attr(id, &answer);
    uif_id_inquire_component(component, &attribute, 1);
    return answer;
}

// --- radio groups; components/radio_groups.cpp ---

// A radio button was switched on: tells it, and switches the others of its parent off and tells them.
void uif_set_radio_but_from_grp(uif_component *parent, uif_component *button);
const char *uif_radio_get_selection(const char *window, const char *container); // null for none

// --- panels; components/panel_values.cpp ---

// The value of a panel, as its type says: an int, a double or a wchar_t *, which is valid until the next call. 1, 0
// when the panel is empty or missing, -1 when its text is no such number.
int uif_input_panel_get_value(const char *window, const char *panel, void *value);
int uif_input_panel_id_get_value(uif_component *panel, void *value);

// Shows the int, double or text that value points to. 0 when the panel is missing.
int uif_input_panel_set_value(const char *window, const char *panel, const void *value);
int uif_input_panel_id_set_value(uif_component *panel, const void *value);

void uif_id_input_panel_set_type(uif_component *panel, int panel_type);
int uif_get_input_type(const char *window, const char *panel); // a panel_type, 0 when it is no panel
