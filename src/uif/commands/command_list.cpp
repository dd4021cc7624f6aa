/*
 * Keeps the list of commands and answers whether one is active or on. At start-up an entity is
 * read or made, the standard commands join it, and an instance of it becomes the list, whose
 * children each get a command_data record. The list is found by name in the database of instances,
 * so nothing here holds a pointer to it. Later calls reach the record through command_data_of, and
 * the functions that the application stores there are asked afresh for every query.
 */
#include "uif/commands/command_list.h"

#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/commands/command_file.h"
#include "uif/commands/key_sequences.h"
#include "uif/commands/standard_commands.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/texts.h"

#include <cstring>

namespace {

// Names the entity, its instance and the file that is tried second, so the look-up in
// _uif_get_command_list depends on it.
constexpr char list_name[] = "commands";

// The application's own file goes before the common one. With neither, an empty entity is made, so
// that the standard commands still have a place.
uif_component *read_entity() {
    const char *const application = uif_application_name();
    if (uif_component *const entity = application ? kovuif_get_commands(application, ".cmd") : nullptr) return entity;
    if (uif_component *const entity = kovuif_get_commands(list_name, ".res")) return entity;
    uif_component *const entity = kovuif_resource_create(list_name, component_class::menu);
    return kovuif_resource_complete(entity) ? entity : nullptr;
}

void make_command(uif_component *component) {
    give_indirect_data<command_data>(component);
    const auto *const help = resource_as<const wchar_t *>(component, attribute::help_text);
    // A help text that the component already has is kept.
    if (help && !component->help_text) component->help_text = copy_of_ws(help);
    if (const auto *const keys = resource_as<const wchar_t *>(component, attribute::short_cut))
        load_key_sequence(component, keys);
}

// What the application says; 1 when it says nothing.
int ask(const command_query &query, uif_component *command) {
    if (!query.function) return 1;
    uif_callback_info info{command, query.reason, nullptr};
    // Only an answer of exactly 1 counts as yes; 2 gives 0.
    return query.function(query.data1, query.data2, &info) == 1;
}

} // namespace

int _uif_load_command_file() {
    uif_component *const entity = read_entity();
    if (!entity) return 0;
    // Has to come before the instance is made, since the loop below gives records to the children
    // of the instance.
    _uif_add_std_commands(entity);
    const uif_component *const list = uif_create_instance(list_name, list_name, component_db::instances);
    for (uif_component *const command : children_of(list))
        make_command(command);
    _uif_add_std_cmd_callbacks();
    return list != nullptr;
}

uif_component *_uif_get_command_list() {
    return DbFindComponent(component_db::instances, list_name);
}

uif_component *_uif_get_command_by_name(const char *name) {
    return find_child(_uif_get_command_list(), name);
}

// A button also has an indirect_target, but only a command or macro points to itself; the parent
// then tells commands from macros.
int _uif_is_command_component(const uif_component *component) {
    return component && component->indirect_target == component && component->parent == _uif_get_command_list();
}

// Null for anything but a command. The cast relies on make_command having given each child of the
// list a record of this type.
command_data *command_data_of(const uif_component *component) {
    return _uif_is_command_component(component) ? static_cast<command_data *>(indirect_data_of(component)) : nullptr;
}

// 0 only when a command that can be on or off gets no function; the one set before then stays. For
// other components nothing is stored and the answer is 1.
int _uif_command_set_query_state(uif_component *command, uif_callback_fn function, int reason, uif_data data1,
                                 uif_data data2) {
    command_data *const data = command_data_of(command);
    if (!data || command->class_id != component_class::check_button) return 1;
    if (function) data->state = {function, reason, data1, data2};
    return function != nullptr;
}

int _uif_command_set_query_active(uif_component *command, uif_callback_fn function, int reason, uif_data data1,
                                  uif_data data2) {
    command_data *const data = command_data_of(command);
    // A null function leaves the earlier one in place, and the result is 1 all the same.
    if (data && function) data->active = {function, reason, data1, data2};
    return 1;
}

int _uif_query_command_active(uif_component *command) {
    const command_data *const data = command_data_of(command);
    return !data || ask(data->active, command);
}

int _uif_get_command_state(uif_component *command) {
    const command_data *const data = command_data_of(command);
    return !data || ask(data->state, command);
}

bool command_can_run(uif_component *command) {
    // The application isn't asked about a command that has been made insensitive.
    return command->sensitive && _uif_query_command_active(command);
}

int _uif_set_command_active(const char *pattern, int active) {
    // Only what stands before a star is compared: "File*" compares four letters. Without a star
    // the pattern is still just a beginning, so "Save" also finds "SaveAs".
    const int length = static_cast<int>(std::strcspn(pattern, "*"));
    int found = 0;
    for (uif_component *const command : children_of(_uif_get_command_list())) {
        if (upper_strncmp(command->name, pattern, length) != 0) continue;
        _uif_id_set_active(command, active);
        found = 1;
    }
    return found;
}

void _uif_dump_command_list() {
    for (const uif_component *const command : children_of(_uif_get_command_list())) {
        // In the output, a 0 in the first or last place inside the brackets means that the
        // application has set no function for the state or for being active.
        const command_data *const data = command_data_of(command);
        kov_printf("Command %s data %lX (%lX %lX %lX)\n", command->name, to_word(data), to_word(data->state.function),
                   to_word(data->shortcut), to_word(data->active.function));
    }
}
