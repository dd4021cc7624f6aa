// How the calls find the table that they are for.
#pragma once
#include "uif/classes/component_access.h"
#include "uif/classes/table/table_record.h"

// Null, with the complaint about the window and the component, when there is no such table.
inline uif_component *find_table(const char *window, const char *component, int warning, const char *complaint) {
    uif_component *const table = live_component(window, component, {component_class::input_table});
    if (table_of(table)) return table;
    uif_warning(warning, complaint, window, component);
    return nullptr;
}

// What the application has given along with a call, after all else has been done.
inline int set_own_attributes(uif_component *table, const uif_attr *attributes, int n) {
    return n > 0 ? set_attributes(table, std::span(attributes, n)) : 0;
}
