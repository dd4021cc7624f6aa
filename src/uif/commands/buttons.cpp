// Buttons of menus and tool bars that stand for a command or a macro.
#include "uif/busy.h"
#include "uif/class_operations.h"
#include "uif/commands/command_list.h"
#include "uif/commands/macros.h"
#include "uif/components.h"
#include "uif/entities.h"
#include "uif/warning.h"

namespace {

bool is_in(const uif_component *button, int class_id) {
    return _uif_id_type_component(button->parent) == class_id;
}

// Asks with both values of the last argument; a callback under either is enough.
bool has_callback(const uif_component *command) {
    return _uif_id_has_callback(command, reason::activate, 0) || _uif_id_has_callback(command, reason::activate, 1);
}

// Trails hold the button, whose replay runs the command again.
uif_word run_command(uif_word, uif_word, uif_callback_info *info) {
    const uif_component *const button = info->component;
    uif_component *const command = button->indirect_target;
    // Asked anew at each press, since buttons outside menus aren't made insensitive when their
    // command is. On a tool bar such a press is normal and only beeps.
    if (!command_can_run(command)) {
        _uif_beep();
        if (!is_in(button, component_class::tool_bar))
            uif_warning(warning_type::error, "Command is not sensitive %s", command->name);
    } else if (!has_callback(command)) {
        uif_warning(warning_type::error, "No callback loaded on command %s", command->name);
    } else {
        // The command's callbacks get the call data of the button's own event.
        _uif_id_call_callbacks(command, reason::activate, info->call_data, 0);
    }
    return 0;
}

// 0 when the application doesn't say whether the command is on.
int show_state(uif_component *button, uif_component *command) {
    // The button must stand for a command, otherwise there is no record to read.
    const command_data *const data = command_data_of(command);
    const bool is_known = data->state.function;
    if (!is_known) uif_warning(warning_type::error, "No function to get the state for command %s", command->name);
    if (button->class_id == component_class::check_button)
        _uif_id_toggle_set_state(button, is_known && _uif_get_command_state(command));
    return is_known;
}

} // namespace

// A command is its own indirect_target, so the first comparison keeps commands themselves from
// counting as buttons.
int _uif_button_references_command(const uif_component *button) {
    return button && button->indirect_target != button && _uif_is_command_component(button->indirect_target);
}

// 0 when the button stands for neither a command nor a macro. One that opens a dialog gets its
// label marked first.
int _uif_pre_create_indirect_button(uif_component *button) {
    const uif_component *const target = button->indirect_target;
    if (_uif_button_references_command(button)) {
        if (target->declared_class == component_class::popup_defer) uif_add_elipses_to_label_of(button);
        return _uif_load_command_callback(button);
    }
    return target != button && _uif_is_macro_component(target) && let_run_macro(button);
}

int _uif_load_command_callback(uif_component *button) {
    return button->indirect_target && uif_id_add_callback(button, reason::activate, run_command, 0, 0, 1);
}

int _uif_setup_command_button(uif_component *button) {
    // Nothing to show for other buttons, which counts as success.
    if (!_uif_button_references_command(button)) return 1;
    uif_component *const command = button->indirect_target;
    if (is_in(button, component_class::menu)) _uif_id_set_active(button, command_can_run(command));
    // 0 only for a command that can be on or off but has no function to tell which.
    return command->class_id != component_class::check_button || show_state(button, command);
}
