/*
 * Changes and reads attributes of live components, by window and component name or by pointer. The
 * calls by name look the component up, warn if that fails, and pass on to the calls by pointer,
 * which hand the attributes to the operations of the component's class. Modifying also updates the
 * sensitive and visible flags kept in the component itself.
 */
#include "uif/component_values.h"

#include "uif/components.h"
#include "uif/warning.h"

#include <span>

namespace {

// Null, with a warning that begins with the word.
uif_component *find(const char *word, const char *window, const char *component, int db) {
    if (!window) {
        uif_warning(warning_type::warning, "%s: null device", word);
        return nullptr;
    }
    uif_component *const found = uif_get_component_of_entity(window, component, db);
    if (!found) uif_warning(warning_type::warning, "%s: (%s,%s) not found", word, window, component);
    return found;
}

// A null attribute array is accepted when n is 0. A component without gdata has no operations to
// call and is refused.
bool can_be_called(const uif_component *component, const uif_attr *attributes, int n) {
    return component && component->gdata && (attributes || n == 0);
}

} // namespace

int uif_modify_component(const char *window, const char *component, int db, uif_attr *attributes, int n) {
    uif_component *const found = find("Modify", window, component, db);
    if (!found) return 0;
    // The uif_defined mark blocks changes by name alone; uif_id_modify_component does not look at
    // it, and inquiring stays possible.
    if (!_uif_id_is_uif_defined(found)) return uif_id_modify_component(found, attributes, n);
    uif_warning(warning_type::warning, "Modify: (%s,%s) uif_defined", window, component);
    return 0;
}

int uif_inquire_component(const char *window, const char *component, int db, uif_attr *attributes, int n) {
    // A failed search has already warned, and its null is turned into 0 by can_be_called.
    return uif_id_inquire_component(find("Inquire", window, component, db), attributes, n);
}

int uif_id_modify_component(uif_component *component, uif_attr *attributes, int n) {
    if (!can_be_called(component, attributes, n)) return 0;
    const uif_gdata &gdata = *component->gdata;
    if (gdata.ops.modify) gdata.ops.modify(component, gdata.widget, attributes, n);
    // The flags are stored after the class operation and even when the class has none, because
    // dispatch decides by them whether the component may act.
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::sensitive) component->sensitive = given.value != 0;
        if (given.id == attribute::visible) component->visible = given.value != 0;
    }
    return 1;
}

int uif_id_inquire_component(uif_component *component, uif_attr *attributes, int n) {
    if (!can_be_called(component, attributes, n)) return 0;
    const uif_gdata &gdata = *component->gdata;
    if (gdata.ops.inquire) gdata.ops.inquire(component, gdata.widget, attributes, n);
    return 1;
}
