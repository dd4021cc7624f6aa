// Macros at work. Each round of the main loop does one operation of the macro that was started last; the one that
// started it goes on when it is over.
#include "base/formatter.h"
#include "uif/busy.h"
#include "uif/calls.h"
#include "uif/commands/command_list.h"
#include "uif/commands/macros.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/warning.h"
#include "uif/xp_windows.h"

#include <algorithm>

namespace {

struct running_macro {
    const uif_component *macro;
    std::size_t next_operation = 0;
};
std::vector<running_macro> macro_stack;

bool waits_for_popup;

template <class... Arguments> bool report(int type, const char *format, const Arguments &...arguments) {
    uif_warning(type, format, arguments...);
    return false;
}

// Commands mean the window that the user works with.
void raise_current_window() {
    const char *const name = uif_get_current_window();
    const uif_component *const window = kovuif_instance_find_entity(name, nullptr, component_db::instances);
    if (_uif_id_type_component(window) == component_class::client) uif_raise_window(name);
}

void find_target(macro_operation *operation) {
    if ((operation->target = _uif_get_macro_by_name(operation->name.c_str())))
        operation->kind = operation_kind::macro;
    else if ((operation->target = _uif_get_command_by_name(operation->name.c_str())))
        operation->kind = operation_kind::command;
    else
        operation->kind = operation_kind::invalid;
}

bool run_command(uif_component *command) {
    if (!command_can_run(command)) return report(warning_type::warning, "Command is not sensitive %s", command->name);
    _uif_id_call_callbacks(command, reason::activate, nullptr, 0);
    return true;
}

void run_operation(const uif_component *macro, std::size_t index) {
    macro_operation &operation = macro_data_of(macro)->operations[index];
    const int line = static_cast<int>(index);
    const char *const name = operation.name.c_str();
    if (operation.kind == operation_kind::unknown) {
        find_target(&operation);
        if (operation.kind == operation_kind::invalid)
            report(warning_type::error, "Invalid macro operation %s line %d - %s\n", macro->name, line, name);
    }
    if (operation.kind == operation_kind::invalid) return;
    const bool is_done = operation.kind == operation_kind::macro ? _uif_start_macro(operation.target->name)
                                                                 : run_command(operation.target);
    if (!is_done) report(warning_type::error, "Macro operation failed %s line %d - %s\n", macro->name, line, name);
}

void run_deferred_lists() {
    _uif_process_navigate_list();
    uif_process_create_list();
    uif_process_destroy_list();
}

} // namespace

int _uif_start_macro(const char *name) {
    const uif_component *const macro = _uif_get_macro_by_name(name);
    if (!macro) return report(warning_type::error, "Call to unknown macro %s - ignored", name);
    if (std::ranges::find(macro_stack, macro, &running_macro::macro) != macro_stack.end())
        return report(warning_type::warning, "Recursive macro call to %s - not supported", name);
    raise_current_window();
    macro_stack.push_back({macro});
    return 1;
}

int _uif_is_macro_running() {
    const bool must_wait = !macro_stack.empty() && XpGetBlockingComponent();
    if (must_wait && !waits_for_popup) uif_thaw(1);
    waits_for_popup = must_wait;
    return !macro_stack.empty() && !must_wait;
}

void _uif_do_macro_operation() {
    if (macro_stack.empty()) return;
    const std::size_t top = macro_stack.size() - 1; // the operation may start further macros
    const auto [macro, index] = macro_stack[top];
    if (index >= macro_data_of(macro)->operations.size()) {
        macro_stack.pop_back();
        uif_thaw(1);
        return;
    }
    const int lock = _uif_lock_callbacks(1);
    run_operation(macro, index);
    run_deferred_lists();
    macro_stack[top].next_operation++;
    _uif_lock_callbacks(lock);
}

void dump_macro_stack() {
    for (std::size_t position = macro_stack.size(); position-- > 0;)
        kov_printf("Macro Stack (%d) %s %d\n", static_cast<int>(position), macro_stack[position].macro->name,
                   static_cast<int>(macro_stack[position].next_operation));
}
