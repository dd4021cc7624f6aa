#include "uif/resources/entity_builder.h"

#include "uif/appearance.h"
#include "uif/attributes.h"
#include "uif/commands.h"
#include "uif/instances.h"
#include "uif/resources/defaults_database.h"
#include "uif/texts.h"

#include <algorithm>
#include <utility>

namespace {

struct {
    int ignores_subcomponents;
    int creation_type;
    uif_attr *inherited; // from the main window
} settings;

int refuse(int error) {
    kovuif_datab_set_error(error);
    return 0;
}

uif_component *find_local(const uif_local_entities &entities, const std::string &name) {
    const auto found = std::ranges::find(entities, name, &uif_local_entity::name);
    return found == entities.end() ? nullptr : found->entity;
}

// Puts the entity that the component stands for below it.
int resolve_reference(uif_component *component, const uif_local_entities *local_entities) {
    const char *const name = component->entity_reference;
    uif_component *entity = nullptr;
    if (component->class_id == component_class::layout && local_entities) entity = find_local(*local_entities, name);
    if (!entity && settings.ignores_subcomponents) return 1;
    if (!entity) entity = uif_find_or_read_entity(name);
    return _uif_add_children_to_component(component, &entity, 1);
}

// The component stays also when what it stands for is missing.
int _uif_add_component_to_entity(uif_component *parent, const uif_component_line &line,
                                 const uif_local_entities *local_entities, uif_component **added) {
    if (!parent) return refuse(db_error::null_pointer);
    const char *const name = line.name ? line.name : "";
    if (uif_id_get_component(parent, name)) return refuse(db_error::component_name_in_use);

    const bool is_deferred = line.class_id == component_class::popup_defer;
    uif_component *const component =
        _uif_new_component(name, is_deferred ? component_class::push_button : line.class_id, line.entity_reference,
                           parent, parent->parent ? parent->parent : parent, 1);
    component->declared_class = line.class_id;
    _uif_setup_component_colors(component);
    _uif_add_children_to_component(parent, &component, 1);
    *added = component;
    return !component->entity_reference || resolve_reference(component, local_entities);
}

int _uif_complete_entity(uif_component *entity, const char *file_name) {
    if (!entity) return refuse(db_error::null_pointer);
    switch (entity->class_id) {
    case component_class::menu_bar:
        completeMenuBarCascades(entity);
        break;
    case component_class::main:
        _uif_free_resource_list(&settings.inherited);
        settings.inherited = _uif_inherited_resources(entity->resources);
        break;
    case component_class::popup:
        completePopupButtons(entity);
        _uif_check_layout_attachments(entity, file_name);
        break;
    case component_class::client:
        _uif_check_layout_attachments(entity, file_name);
        add_hidden_cancel(entity);
        break;
    case component_class::layout:
        _uif_check_layout_attachments(entity, file_name);
    }
    return 1;
}

// Does the button open a dialog?
bool has_ellipsis(const uif_component &button) {
    return button.class_id == component_class::popup_button || button.declared_class == component_class::popup_defer;
}

} // namespace

uif_component *uif_find_or_read_entity(const char *name) {
    if (uif_component *const known = kovuif_resource_find_entity(name)) return known;
    return kovuif_get_resources_of(name);
}

uif_component *kovuif_resource_create(const char *name, int class_id, const uif_attr *attributes, int n) {
    uif_component *const entity = _uif_new_component(name, class_id, nullptr, nullptr, nullptr, 1);
    kovuif_attribute_add(entity, attributes, n);
    return entity;
}

int kovuif_attribute_add(uif_component *entity, const uif_attr *attributes, int n) {
    if (!entity) return refuse(db_error::null_pointer);
    return _uif_merge_resources(attributes, n, &entity->resources);
}

int kovuif_component_add(uif_component *parent, const char *name, int class_id, const uif_attr *attributes, int n,
                         const char *entity_reference, uif_component **added) {
    uif_component *component = nullptr;
    const int is_added = kovuif_loc_component_add(parent, {name, class_id, entity_reference}, nullptr, &component);
    if (component && n > 0) kovuif_attribute_add(component, attributes, n);
    if (added) *added = component;
    return is_added;
}

int kovuif_loc_component_add(uif_component *parent, const uif_component_line &line,
                             const uif_local_entities *local_entities, uif_component **added) {
    return _uif_add_component_to_entity(parent, line, local_entities, added);
}

int uif_indirect_button_class(const uif_component *parent, const char *name) {
    const uif_component *const target = _uif_get_indirect_by_name(name);
    const bool looks_like_command =
        _uif_is_command_component(target) && _uif_id_type_component(parent) == component_class::menu;
    return looks_like_command ? target->class_id : component_class::push_button;
}

int kovuif_component_add_indirect(uif_component *parent, const uif_component_line &line, uif_component **added) {
    if (!_uif_add_component_to_entity(parent, line, nullptr, added)) return 0;
    uif_component *const target = _uif_get_indirect_by_name(line.name);
    (*added)->indirect_target = target;
    if (target) (*added)->help_text = copy_of_ws(target->help_text);
    return 1;
}

int kovuif_resource_complete(uif_component *entity) {
    return _uif_resource_file_complete(entity, nullptr);
}

int _uif_resource_file_complete(uif_component *entity, const char *file_name) {
    return _uif_complete_entity(entity, file_name) && DbAddComponent(component_db::entities, entity);
}

int kovuif_loc_resource_complete(uif_component *entity, uif_local_entities *local_entities, const char *file_name) {
    if (!settings.ignores_subcomponents && !_uif_complete_entity(entity, file_name)) return 0;
    local_entities->push_back({entity->name, entity});
    return 1;
}

void kovuif_toplevel_add(const char *name, int class_id, const uif_attr *attributes, int n, const char *entity_name,
                         uif_component **instance) {
    *instance = nullptr;
    uif_component *const known = entity_name ? uif_find_or_read_entity(entity_name) : nullptr;
    if (entity_name && !known) return;
    if (known)
        kovuif_attribute_add(known, attributes, n);
    else if (!kovuif_resource_complete(kovuif_resource_create(name, class_id, attributes, n)))
        return;
    *instance = uif_create_instance(known ? known->name : name, name, component_db::instances);
}

void add_hidden_cancel(uif_component *client) {
    uif_component *cancel = nullptr;
    kovuif_component_add(client, "cancel", component_class::push_button, nullptr, 0, nullptr, &cancel);
    if (cancel) cancel->visibility = 0;
}

void kovuif_add_default_resources(uif_component *entity) {
    for (uif_component *const child : children_of(entity)) {
        if (has_ellipsis(*child)) uif_add_elipses_to_label_of(child);
        uifDefaultsResMergeOntoHigh(&child->resources, uifGetDefaultsFor(child->class_id));
        uifDefaultsResMergeOntoHigh(&child->resources, uifGetDefaultsFor(all_classes));
    }
}

int uif_add_elipses_to_label_of(uif_component *component) {
    uif_attr *const label = _uif_id_find_resource(component, attribute::label);
    if (!label) return 0;
    auto *const before = attr_value<wchar_t *>(*label);
    std::wstring text = before ? before : L"";
    if (text.ends_with(L"...")) return 1;
    label->value = to_word(copy_of_ws((text += L" ...").c_str()));
    rlsmem(before);
    return 1;
}

int kovuif_set_ignore_subcomponents(int flag) {
    return settings.ignores_subcomponents = flag;
}

int uif_set_creation_type(int class_id) {
    return std::exchange(settings.creation_type, class_id);
}
int uif_get_creation_type() {
    return settings.creation_type;
}

uif_attr *uif_global_inherited_resources() {
    return settings.inherited;
}
