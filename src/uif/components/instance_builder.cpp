// Builds live trees from entities. A component gets the defaults of its class, what it inherits from the components
// around it, and its own attributes, of which each overrides those before.
#include "uif/components/instance_builder.h"

#include "uif/appearance.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/components.h"
#include "uif/defaults.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/texts.h"
#include "uif/warning.h"

namespace {

// What is decided from outside about a component that is built.
struct surroundings {
    uif_component *parent = nullptr;
    const uif_attr *inherited = nullptr;
    int visibility = 1; // 1 leaves it to the entity
    const char *name = nullptr;
    int class_id = 0; // 0 leaves it to the entity, as null does the name
};

// A root has no parent and passes. The message that is fetched serves as the format itself and
// takes four names: the parent, its window, the entity and the window again.
bool may_stand_in(const uif_component *parent, int class_id, const uif_component *entity) {
    if (!parent || _uif_is_legal_child(parent->class_id, class_id)) return true;
    const char *reason;
    kovuif_resource_error_arg(nullptr, &reason);
    const char *const window = parent->top_window->name;
    uif_warning(warning_type::warning, reason, parent->name, window, entity->name, window);
    return false;
}

void merge(const uif_attr *from, uif_attr **into) {
    const std::span attributes = xar_elements(from);
    _uif_merge_resources(attributes.data(), static_cast<int>(attributes.size()), into);
}

// A fixed class has given its defaults already, together with what is inherited.
uif_attr *attributes_for(const uif_component *entity, const surroundings &around) {
    // A class is fixed only when build follows a reference. Its inherited list then starts with
    // the defaults of the fixed class, and fetching more here would mix in those of the entity's
    // own class.
    uif_attr *attributes = around.class_id ? nullptr : _uifGetDefaultResources(entity->class_id);
    merge(around.inherited, &attributes);
    merge(entity->resources, &attributes);
    return attributes;
}

// A reference carries the entity it stands for as its first child. Null means that the component
// is built as itself.
const uif_component *entity_it_stands_for(const uif_component *component) {
    const std::span children = children_of(component);
    return component->entity_reference && !children.empty() ? children.front() : nullptr;
}

// Needs component->resources in place, as both the sensitive flag and the file texts are taken
// from there.
void take_from_entity(uif_component *component, const uif_component *entity) {
    component->declared_class = entity->declared_class;
    component->indirect_target = entity->indirect_target;
    // A copy, because _uif_free_comp_instance releases the help text of each instance.
    component->help_text = copy_of_ws(entity->help_text);
    // Without the attribute the flag keeps the value the new component came with.
    if (const uif_attr *const sensitive = _uif_id_find_resource(component, attribute::sensitive))
        component->sensitive = sensitive->value != 0;
    _uif_set_file_data_and_labels(component);
    _uif_set_trail_alias(component);
}

// Appends the component to its parent, which so knows all names that are taken. The root is handed out.
void build(const uif_component *entity, const surroundings &around, uif_component **root) {
    uif_component *const parent = around.parent;
    const int class_id = around.class_id ? around.class_id : entity->class_id;
    const char *const name = around.name ? around.name : entity->name;
    // Any value but 1 from outside wins over the entity: with 0 outside and 1 in the entity the
    // component gets 0.
    const int visibility = around.visibility == 1 ? entity->visibility : around.visibility;
    // A name that is taken drops this component and all below it, while its siblings are still
    // built.
    if (parent && uif_id_get_component(parent->top_window, entity->name)) {
        kovuif_datab_set_error(db_error::component_name_in_use);
        return;
    }
    if (!may_stand_in(parent, class_id, entity)) return;

    uif_attr *attributes = attributes_for(entity, around);
    if (const uif_component *const other = entity_it_stands_for(entity)) {
        // The entity is built in place of the reference, under the reference's name, class and
        // visibility. The attributes go along as inherited ones, so the entity's own attributes
        // are merged after them. The call merges them into a list of its own, which is why this
        // one is freed here.
        build(other, {parent, attributes, visibility, name, class_id}, root);
        _uif_free_resource_list(&attributes);
        return;
    }
    uif_component *const component =
        _uif_new_component(name, class_id, nullptr, parent, parent ? parent->top_window : nullptr, visibility);
    // Must be set before the children are built, since they take their top_window from their
    // parent.
    if (!parent) component->top_window = component;
    if (root) *root = component;
    _uif_add_children_to_component(parent, &component, 1);
    component->gdata = uif_gdata_initialise(class_id);
    // From here on the component owns the list, and _uif_free_comp_instance frees it.
    component->resources = attributes;
    // Drawn from the attributes before their marks are cleared. The children only read this list,
    // and it is freed after the last of them.
    uif_attr *inherited = _uif_inherited_resources(attributes);
    _uif_clear_inherited_marks(attributes);
    _uif_setup_component_colors(component);
    _uif_setup_component_fonts(component);
    // A 2 from outside holds for this component only; its children are given the entity's own
    // visibility. Other values go down: if 0 comes from outside, the whole tree below gets 0,
    // whatever its entities say.
    const int visibility_below = around.visibility == 2 ? entity->visibility : visibility;
    for (const uif_component *const child : children_of(entity))
        build(child, {component, inherited, visibility_below}, nullptr);
    _uif_free_resource_list(&inherited);
    take_from_entity(component, entity);
}

// --- texts that are names of files ---

bool holds_a_value(const uif_component *component) {
    switch (component->class_id) {
    case component_class::input_panel:
    case component_class::display_panel:
    case component_class::prompt:
        const int type = _uif_get_panel_dt_frm_res(component);
        return type != panel_type::integer && type != panel_type::real;
    }
    return false;
}

// Does nothing if the attribute is missing or null. The attribute must own its text, because the
// old one is released once the new one has been made from it.
void convert(uif_component *component, int id, int kind) {
    uif_attr *const text = _uif_id_find_resource(component, id);
    if (!text || !text->value) return;
    auto *const before = attr_value<wchar_t *>(*text);
    text->value = to_word(_uif_convert_file_resource(component, before, kind, file_text::to_system));
    rlsmem(before);
}

} // namespace

// The given name goes to the root alone; the components below keep the names of their entities. A
// null name leaves the root its entity's name too.
uif_component *_uif_build_instance(const uif_component *entity, const char *name) {
    uif_component *root = nullptr;
    build(entity, {.inherited = uif_global_inherited_resources(), .name = name}, &root);
    return root;
}

// A panel without a data type counts as a string panel, so its value may be the name of a file.
int _uif_get_panel_dt_frm_res(const uif_component *panel) {
    const uif_attr *const type = _uif_id_find_resource(panel, attribute::data_type);
    return type ? attr_value<int>(*type) : panel_type::string;
}

// Converts in place, so a second run on the same component would convert texts that are converted
// already. The two attributes work independently, and each sets its flag even when there is no
// text to convert.
void _uif_set_file_data_and_labels(uif_component *component) {
    if (has_resource(component, attribute::file_data)) {
        component->value_is_file = 1;
        const bool is_window =
            component->class_id == component_class::client || component->class_id == component_class::popup;
        if (is_window) convert(component, attribute::title, file_text::value);
        if (holds_a_value(component)) convert(component, attribute::value, file_text::value);
    }
    if (has_resource(component, attribute::label_from_file)) {
        component->label_is_file = 1;
        convert(component, attribute::label, file_text::label);
    }
}
