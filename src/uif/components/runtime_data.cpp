/*
 * Creates the gdata record of components, which carries the operations of their class, and looks
 * it up by name.
 */
#include "uif/components.h"
#include "uif/vocabulary.h"

uif_gdata *uif_gdata_initialise(int class_id) {
    uif_gdata *const gdata = getmem_records<uif_gdata>();
    gdata->ops = class_operations_of(class_id);
    return gdata;
}

// Covers everything below the component but not the component itself, whose gdata the caller must
// see to.
void init_gdatas_in_tree(uif_component *component) {
    for (uif_component *const child : children_of(component)) {
        init_gdatas_in_tree(child);
        if (!child->gdata) child->gdata = uif_gdata_initialise(child->class_id);
    }
}

int uif_gdata_of(uif_component *component, const char *name, uif_gdata **gdata) {
    if (!component || !name || !gdata) {
        kovuif_datab_set_error(db_error::null_pointer);
        return 0;
    }
    // Starts at the parent if there is one, so siblings are found too. The record handed out still
    // belongs to its component.
    const uif_component *const found = uif_id_get_component(component->parent ? component->parent : component, name);
    if (!found) {
        kovuif_datab_set_error(db_error::not_found);
        return 0;
    }
    *gdata = found->gdata;
    return 1;
}
