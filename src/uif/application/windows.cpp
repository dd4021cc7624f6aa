/*
 * Opens client windows, popups and toolbars from named entities. All of them start in
 * make_instance, which creates the instance and settles its class, and then get their widgets.
 * Client windows and popups are put on the create list to be shown later, whereas a toolbar is
 * managed at once. Attributes are looked up by id, and those that a call does not look for have no
 * effect.
 */
#include "uif/windows.h"

#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/texts.h"
#include "uif/trail.h"
#include "uif/warning.h"

#include <algorithm>
#include <span>

static const int *size_hint; // of the client window that is being made

// Null when there is no such entity, or it describes another kind of window. Layouts may become any window.
static uif_component *make_instance(int class_id, const char *kind, const char *name, const char *entity,
                                    int blocking = 0) {
    uif_set_creation_type(class_id);
    uif_component *window = uif_create_instance(entity, name, component_db::instances);
    if (!window) return nullptr;
    // A blocking value that the entity brings along wins over the caller's, and 0 adds none.
    if (blocking && !has_resource(window, attribute::blocking))
        uif_add_xar_arg(&window->resources, attribute::blocking, blocking);
    // A layout is not converted for a toolbar, so it fails the next test and is refused.
    if (window->class_id == component_class::layout && class_id != component_class::tool_bar)
        uif_change_component_type(window, class_id);
    if (window->class_id == class_id) return window;
    uif_warning(warning_type::error, "cannot create %s: %s is the wrong type of component", kind, entity);
    // The database entry goes first, so that it never points to a freed instance.
    DbDeleteComponent(component_db::instances, name);
    _uif_free_comp_instance(&window);
    return nullptr;
}

// The first attribute with the id, as a pointer into the caller's array, or null.
static const uif_attr *find(std::span<const uif_attr> attributes, int id) {
    const auto found = std::ranges::find(attributes, id, &uif_attr::id);
    return found == attributes.end() ? nullptr : &*found;
}

int uif_application_window(const char *name, const char *entity, const uif_attr *attributes, int n) {
    const uif_attr *const hint = find(std::span(attributes, n), attribute::size_hint);
    const uif_attr *const trail_name = find(std::span(attributes, n), attribute::trail_name);
    // Set before the window is created, so that get_sizehint_for_create can answer meanwhile; null
    // clears the hint of an earlier window.
    size_hint = hint ? attr_value<const int *>(*hint) : nullptr;
    uif_component *const window = make_instance(component_class::client, "window", name, entity);
    if (!window || !uif_id_create_component(window)) return -1;
    uif_add_to_create_list(window);
    if (trail_name) {
        // The component owns its window_name: the old text is freed and the new one copied, so the
        // caller keeps his own.
        rlsmem(window->window_name);
        window->window_name = copy_of_s(attr_value<const char *>(*trail_name));
    }
    if (size_hint) modify_attribute(window, attribute::size_hint, size_hint);
    return 0;
}

const int *get_sizehint_for_create() {
    return size_hint;
}

static void reset_button(uif_component *popup, const char *name) {
    if (uif_component *const button = uif_id_get_component(popup, name)) uif_id_reset_callbacks(button);
}

// A popup that is used again must not call what its last user set.
static void reset_buttons(uif_component *popup, std::span<const uif_attr> attributes) {
    // A caller without attributes leaves all buttons as they are. With some, "cancel", "apply" and
    // "help" are cleared, but "ok" only when reset_ok is among them.
    if (attributes.empty()) return;
    for (const char *name : {"cancel", "apply", "help"})
        reset_button(popup, name);
    if (find(attributes, attribute::reset_ok)) reset_button(popup, "ok");
}

// Blocking is 1 for popups and 2 for secondary windows, unless the entity has its own value.
static int open_popup(const char *name, const char *entity, int blocking, std::span<const uif_attr> attributes) {
    uif_component *const popup = make_instance(component_class::popup, "window", name, entity, blocking);
    if (!popup || !uif_id_create_component(popup)) return uif_refused;
    if (const uif_attr *const reuse = find(attributes, attribute::popup_reuse))
        modify_attribute(popup, attribute::popup_reuse, reuse->value);
    uif_add_to_create_list(popup);
    reset_buttons(popup, attributes);
    return 0;
}

int uif_popup_window(const char *name, const char *entity, const uif_attr *attributes, int n) {
    return open_popup(name, entity, 1, std::span(attributes, n));
}
int uif_secondary_window(const char *name, const char *entity, const uif_attr *attributes, int n) {
    return open_popup(name, entity, 2, std::span(attributes, n));
}

int uif_add_toolbar(const char *name, const char *entity) {
    uif_component *const toolbar = make_instance(component_class::tool_bar, "toolbar", name, entity);
    if (!toolbar) return -1;
    uif_id_create_component(toolbar);
    // Zero counts as failure here, just like a negative answer.
    if (uif_id_manage_component(toolbar) <= 0) {
        uif_warning(warning_type::error, "uif_add_toolbar: cannot manage toolbar %s", name);
        return -1;
    }
    // Reached only by a toolbar that is managed, so a failed one is not logged here.
    _uif_log_window_create(toolbar, 1);
    return 0;
}

void uif_remove_toolbar(const char *name) {
    uif_destroy_entity(name);
}
