// The life of a window: made from its entity, hidden and taken back, freed.
#include "uif/instances.h"

#include "base/narrow_strings.h"
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/component_life.h"
#include "uif/components/component_watch.h"
#include "uif/components/instance_builder.h"
#include "uif/entities.h"
#include "uif/trail.h"
#include "uif/warning.h"

#include <ranges>
#include <utility>

namespace {

// The error is set first, because the message that is then fetched belongs to it. The null result
// lets callers return the call directly.
uif_component *refuse(int type, int error, const char *instance_name) {
    const char *message;
    kovuif_datab_set_error(error);
    kovuif_resource_error_arg(nullptr, &message);
    uif_warning(type, "%s (%s)", message, instance_name);
    return nullptr;
}

// Moves the same object from the hidden database to db, with the state it had when it was hidden.
uif_component *take_back(const char *name, int db) {
    uif_component *const instance = DbFindComponent(component_db::hidden, name);
    if (!instance) return nullptr;
    DbDeleteComponent(component_db::hidden, name);
    DbAddComponent(db, instance);
    return instance;
}

// Only unlinks the instance from the database and from its parent. The caller still has to store
// it elsewhere or free it.
void take_out(uif_component *instance, int db) {
    DbDeleteComponent(db, instance->name);
    _uif_remove_child_from_component(instance->parent, instance);
}

// The operations in gdata depend on the class, so class_id must have its new value before this
// call. The widgets held in the old record are forgotten.
void renew_gdata(uif_component *component) {
    rlsmem(component->gdata);
    component->gdata = uif_gdata_initialise(component->class_id);
}

// The window holds plain pointers to these two components, which would dangle once the component
// is freed. The window itself needs no such care, as it goes together with its fields.
void forget_in_window(const uif_component *component) {
    uif_component *const window = component->top_window;
    if (!window || window == component) return;
    if (window->default_cr_button == component) window->default_cr_button = nullptr;
    if (window->focus_component == component) window->focus_component = nullptr;
}

} // namespace

// Looks for the name in db, then among the hidden instances, and only then reads the entity. A
// hidden instance is returned whichever entity_name is given, since that name isn't looked at
// before.
uif_component *uif_create_instance(const char *entity_name, const char *instance_name, int db) {
    if (!entity_name || !instance_name) return refuse(warning_type::error, db_error::null_pointer, instance_name);
    if (DbFindComponent(db, instance_name))
        return refuse(warning_type::error, db_error::component_name_in_use, instance_name);
    if (uif_component *const hidden = take_back(instance_name, db)) return hidden;
    const uif_component *const entity = uif_find_or_read_entity(entity_name);
    if (!entity) return refuse(warning_type::warning, db_error::not_found, entity_name);
    uif_component *instance = _uif_build_instance(entity, instance_name);
    // If the database doesn't take the instance, it is freed and the variable becomes null, so the
    // caller gets null.
    if (!DbAddComponent(db, instance)) _uif_free_comp_instance(&instance);
    return instance;
}

// The instance stays allocated. Its widgets aren't unmanaged here, so a caller such as
// uif_destroy_entity does that first.
int uif_hide_instance(const char *name, int db) {
    uif_component *const instance = DbFindComponent(db, name);
    if (!instance) {
        uif_warning(warning_type::warning, "Database: Failed to hide component %s (not found)", name);
        return 0;
    }
    uif_remove_from_create_list(instance);
    take_out(instance, db);
    return DbAddComponent(component_db::hidden, instance);
}

// Despite the name nothing is freed: the instance goes to the hidden database, and the next
// uif_create_instance with this name brings it back.
void uif_destroy_entity(const char *name) {
    uif_component *const instance = DbFindComponent(component_db::instances, name);
    if (!instance) return;
    uif_id_unmanage_component(instance);
    uif_hide_instance(name, component_db::instances);
}

int uif_id_destroy_instance(uif_component *instance, int db) {
    // The pointer must be the very instance that db holds under this name. A hidden one is
    // therefore refused unless db is component_db::hidden.
    if (!instance || DbFindComponent(db, instance->name) != instance) {
        uif_warning(warning_type::warning, "Database: Failed to destroy component %s (not found)",
                    instance ? instance->name : nullptr);
        return 0;
    }
    // The log and the trail get the instance while it is still whole and in its database.
    _uif_log_window_create(instance, 0);
    _uif_trl_ply_reset_window(instance);
    take_out(instance, db);
    // This clears the parameter only; pointers kept by the caller are invalid afterwards.
    _uif_free_comp_instance(&instance);
    return 1;
}

// The variable is cleared before anything else, so a second call with it does nothing.
void _uif_free_comp_instance(uif_component **variable) {
    uif_component *const component = std::exchange(*variable, nullptr);
    if (!component) return;
    // Children go first, last to first, while their window still exists for forget_in_window. The
    // loop variable is a copy, so clearing it leaves the parent's list intact during the walk.
    for (uif_component *child : std::views::reverse(children_of(component)))
        _uif_free_comp_instance(&child);
    _uif_free_children_info(component);
    uif_id_reset_callbacks(component);
    end_component_watches(component);
    forget_in_window(component);
    // The destroy operation is handed the component, so it runs before the attributes, the name
    // and gdata are released.
    if (const uif_gdata *const gdata = component->gdata; gdata && gdata->widget && gdata->ops.destroy)
        gdata->ops.destroy(gdata->widget, component);
    _uif_free_resource_list(&component->resources);
    rlsmem(component->gdata);
    rlsmem(component->name);
    rlsmem(component->window_name);
    rlsmem(component->entity_reference);
    rlsmem(component->trail_alias);
    rlsmem(component->help_text);
    rlsmem(component);
}

// Only a layout can become a popup or a client; anything else gives a warning and leaves the
// instance unchanged.
void uif_change_component_type(uif_component *instance, int class_id) {
    const bool is_possible = instance->class_id == component_class::layout &&
                             (class_id == component_class::popup || class_id == component_class::client);
    if (!is_possible) {
        uif_warning(warning_type::warning,
                    "***********************\nBad attempted conversion from type %0d to type "
                    "%1d\n**********************",
                    instance->class_id, class_id);
        return;
    }
    instance->class_id = class_id;
    renew_gdata(instance);
    if (class_id == component_class::popup) {
        completePopupButtons(instance);
        kovuif_add_default_resources(instance);
    } else {
        add_hidden_cancel(instance);
    }
    // Comes last so that children added by the steps above get their gdata too. Those that have
    // one keep it.
    init_gdatas_in_tree(instance);
}

// Returns 1 only for a "cancel" button with visibility 0, and 0 for any other. A widget that is
// already set stays, and the result is still 1.
int _uif_gdata_init_hidden_button(uif_component *window, const char *name, Widget widget) {
    if (u_strcmp(name, "cancel") != 0) return 0;
    uif_component *const cancel = uif_id_get_component(window, name);
    if (!cancel || cancel->visibility != 0) return 0;
    if (!cancel->gdata) cancel->gdata = uif_gdata_initialise(cancel->class_id);
    if (!cancel->gdata->widget) cancel->gdata->widget = widget;
    return 1;
}
