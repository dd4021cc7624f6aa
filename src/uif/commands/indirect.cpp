// Commands and macros alike, found by their names. Commands go first.
#include "uif/commands/command_list.h"
#include "uif/commands/macros.h"
#include "uif/components.h"

uif_component *_uif_get_indirect_by_name(const char *name) {
    uif_component *const command = _uif_get_command_by_name(name);
    return command ? command : _uif_get_macro_by_name(name);
}

int _uif_is_indirect_name(const char *name) {
    return _uif_get_indirect_by_name(name) != nullptr;
}

int _uif_is_indirect_component(const uif_component *component) {
    return _uif_is_command_component(component) || _uif_is_macro_component(component);
}

indirect_data *indirect_data_of(const uif_component *component) {
    return _uif_is_indirect_component(component) ? class_data_of<indirect_data>(component) : nullptr;
}

int _uif_may_contain_indirect(const uif_component *menu) {
    const int class_id = _uif_id_type_component(menu);
    return class_id == component_class::menu || class_id == component_class::tool_bar;
}

int _uif_button_is_indirect(const uif_component *button) {
    return button && button->indirect_target;
}
