#include "uif/commands/macros.h"

#include "base/formatter.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/warning.h"

namespace {

constexpr char list_name[] = "macros";

uif_component *make_list() {
    kovuif_resource_complete(kovuif_resource_create(list_name, component_class::menu));
    return uif_create_instance(list_name, list_name, component_db::instances);
}

uif_component *refuse(const char *format, const char *name) {
    uif_warning(warning_type::error, format, name);
    return nullptr;
}

uif_word run_macro(uif_word, uif_word, uif_callback_info *info) {
    return _uif_start_macro(info->component->indirect_target->name);
}

} // namespace

uif_component *_uif_get_macro_list() {
    return DbFindComponent(component_db::instances, list_name);
}

uif_component *_uif_get_macro_by_name(const char *name) {
    return find_child(_uif_get_macro_list(), name);
}

int _uif_is_macro_component(const uif_component *component) {
    return component && component->indirect_target == component && component->parent == _uif_get_macro_list();
}

macro_data *macro_data_of(const uif_component *component) {
    return _uif_is_macro_component(component) ? static_cast<macro_data *>(indirect_data_of(component)) : nullptr;
}

uif_component *_uif_new_macro(const char *name) {
    if (_uif_get_command_by_name(name)) return refuse("Cannot create macro with name of command %s - ignored", name);
    if (_uif_get_macro_by_name(name)) return refuse("Duplicate macro name %s - ignored", name);

    uif_component *const known = _uif_get_macro_list();
    uif_component *macro = nullptr;
    kovuif_component_add(known ? known : make_list(), name, component_class::push_button, nullptr, 0, nullptr, &macro);
    if (!macro) return nullptr;
    macro->gdata = uif_gdata_initialise(macro->class_id);
    give_indirect_data<macro_data>(macro);
    let_run_macro(macro);
    return macro;
}

int let_run_macro(uif_component *button) {
    return uif_id_add_callback(button, reason::activate, run_macro, 0, 0, 1);
}

void dump_macro(const uif_component *macro) {
    const macro_data *const data = macro_data_of(macro);
    if (!data) return;
    kov_printf("Macro %s\n", macro->name);
    int index = 0;
    for (const macro_operation &operation : data->operations)
        kov_printf("\t%d (%d) %s (%lX)\n", index++, static_cast<int>(operation.kind), operation.name.c_str(),
                   to_word(operation.target));
}

void dump_macros() {
    for (const uif_component *const macro : children_of(_uif_get_macro_list()))
        dump_macro(macro);
}
