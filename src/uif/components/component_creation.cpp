// Makes the widgets of a live tree, parents before their children, and sets the callbacks that the framework itself has
// on buttons.
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/components/focus.h"
#include "uif/execute.h"
#include "uif/help.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/windows.h"

namespace {

bool needs_no_parent(int class_id) {
    switch (class_id) {
    case component_class::client:
    case component_class::main:
    case component_class::popup:
    case component_class::tool_bar:
    case component_class::menu_bar:
        return true;
    }
    return false;
}

void create_widget(uif_component *component, Widget parent) {
    const std::span attributes = xar_elements(component->resources);
    const auto create = component->gdata->ops.create;
    if (component->visibility != 1 || !create) return;
    component->gdata->widget =
        create(parent, component->name, component, attributes.data(), static_cast<int>(attributes.size()));
}

// --- callbacks of the framework ---

uif_word change_radio_group(uif_word parent, uif_word button, uif_callback_info *) {
    uif_set_radio_but_from_grp(word_as<uif_component *>(parent), word_as<uif_component *>(button));
    return 1;
}

uif_word open_sub_entity(uif_word button, uif_word, uif_callback_info *) {
    return uif_sub_entity(word_as<uif_component *>(button));
}

void show_help_while_pressed(uif_component *button) {
    uif_id_add_callback(button, reason::arm, uif_arm_cb, button);
    uif_id_add_callback(button, reason::disarm, uif_disarm_cb, button);
}

void take_last_help_text(uif_component *button) {
    const auto *const text = word_as<const wchar_t *>(_uif_id_get_resource_last(button, attribute::help_text));
    if (!text) return;
    rlsmem(button->help_text);
    button->help_text = copy_of_ws(text);
}

bool runs_a_command(const uif_component *button) {
    return has_resource(button, attribute::execute) || has_resource(button, attribute::execute_args);
}

// One radio button of a group is on.
void check_radio_buttons(uif_component *container) {
    uif_component *first = nullptr, *on = nullptr;
    for (uif_component *const child : children_of(container)) {
        if (child->class_id != component_class::radio_button) continue;
        if (!first) first = child;
        if (!_uif_id_toggle_get_state(child)) continue;
        if (!on) {
            on = child;
            continue;
        }
        uif_warning(warning_type::warning, "Multiple RadioButtons have SetOn in %s@%s reset %s", container->name,
                    container->top_window->name, child->name);
        modify_attribute(child, attribute::toggle_state, 0);
    }
    if (first && !on) _uif_id_toggle_set_state(first, 1);
}

void set_own_callbacks(uif_component *component) {
    switch (component->class_id) {
    case component_class::push_button:
        show_help_while_pressed(component);
        if (runs_a_command(component)) uif_id_add_callback(component, reason::activate, uif_exec_cb, component, 0, 1);
        break;
    case component_class::radio_button:
        if (_uif_id_type_component(component->parent) != component_class::tool_bar)
            uif_id_add_callback(component, reason::activate, change_radio_group, component->parent, component);
        break;
    case component_class::popup_button:
        take_last_help_text(component);
        show_help_while_pressed(component);
        [[fallthrough]];
    case component_class::cascade_button:
        uif_id_add_callback(component, reason::activate, open_sub_entity, component);
        break;
    case component_class::menu:
    case component_class::layout:
    case component_class::popup:
    case component_class::client:
        check_radio_buttons(component);
    }
}

} // namespace

int uif_id_create_component(uif_component *component, uif_component *parent) {
    if (component && !parent && !needs_no_parent(component->class_id)) {
        uif_warning(warning_type::warning, "Component %0s has no parent popup or application window. Cannot create.\n",
                    component->name);
        return 0;
    }
    return uif_id_create_comp_low(component, widget_of(parent));
}

int uif_id_create_comp_low(uif_component *component, Widget parent) {
    if (!component) return 0;
    if (component->gdata && !component->gdata->widget) {
        create_widget(component, parent);
        if (component->gdata->widget)
            for (uif_component *const child : children_of(component))
                if (child->visibility == 1) uif_id_create_component(child, component);
        uif_set_creation_focus(component);
        set_own_callbacks(component);
    }
    uif_resolve_callbacks(component);
    return 1;
}

int _uif_create_menu_subcomponent(uif_component *component, uif_component *parent) {
    if (!component) return -1;
    if (!component->gdata) component->gdata = uif_gdata_initialise(component->class_id);
    return uif_id_create_component(component, parent);
}
