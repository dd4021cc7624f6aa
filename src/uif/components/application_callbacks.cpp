// Callbacks that an application sets by name. Those for components that don't exist yet wait for them.
#include "base/narrow_strings.h"
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/commands.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/warning.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

namespace {

struct application_callback {
    uif_callback_fn function;
    uif_word data1, data2;
    std::vector<uif_attr> attributes;

    // Null when the attribute isn't there.
    const uif_attr *option(int id) const {
        const auto found = std::ranges::find(attributes, id, &uif_attr::id);
        return found == attributes.end() ? nullptr : &*found;
    }
};

struct waiting_callback {
    std::string window; // empty for the main window of an application that has not started yet
    std::string component;
    application_callback callback;
};
std::vector<waiting_callback> unresolved;

const char *window_name(const waiting_callback &waiting) {
    const char *const application = uif_application_name();
    return waiting.window.empty() && application ? application : waiting.window.c_str();
}

bool is_standard_button(const std::string &name) {
    return std::ranges::any_of(std::initializer_list<const char *>{"ok", "cancel", "apply", "help"},
                               [&](const char *button) { return u_strcmp(name.c_str(), button) == 0; });
}

// The standard buttons of a popup have no widget of their own: they are there as soon as any component is.
bool waits_for(const waiting_callback &waiting, const uif_component *component) {
    return u_strcmp(window_name(waiting), component->top_window->name) == 0 &&
           (u_strcmp(waiting.component.c_str(), component->name) == 0 || is_standard_button(waiting.component));
}

template <class... Arguments> int refuse(int type, const char *format, const Arguments &...arguments) {
    uif_warning(type, format, arguments...);
    return -1;
}

// Who asks a command whether it is active or on gets an answer from the application.
void set_queries(uif_component *command, const application_callback &callback, int reason, const char *window) {
    const struct {
        int id;
        int (*set)(uif_component *, uif_callback_fn, int, uif_data, uif_data);
        const char *complaint;
    } queries[] = {
        {attribute::query_state, _uif_command_set_query_state, "uif_set_callback: no function to get state for %s@%s"},
        {attribute::query_active, _uif_command_set_query_active,
         "uif_set_callback: no function to get active for %s@%s"},
    };
    for (const auto &[id, set, complaint] : queries) {
        const uif_attr *const query = callback.option(id);
        if (query && !set(command, attr_value<uif_callback_fn>(*query), reason, callback.data1, callback.data2))
            uif_warning(warning_type::error, complaint, command->name, window);
    }
}

int set_on(uif_component *component, const application_callback &callback, const char *window) {
    const uif_attr *const wanted = callback.option(attribute::callback_reason);
    const int reason = wanted ? attr_value<int>(*wanted) : uif_get_default_callback_type(component->class_id);
    const char *const name = component->name;
    if (reason == -1)
        return refuse(warning_type::warning, "uif_set_callback: No default callback for device %s, component %s",
                      window, name);
    if (_uif_id_is_uif_defined(component))
        return refuse(warning_type::warning, "uif_set_callback: Uif-defined device %s, component %s", window, name);
    if (const uif_component *const target = component->indirect_target; target && target != component)
        return refuse(warning_type::error, "uif_set_callback: component %s@%s references command %s", window, name,
                      target->name);

    if (const uif_attr *const mask = callback.option(attribute::event_mask)) {
        uif_id_add_input_callback(component, callback.function, callback.data1, callback.data2, attr_value<int>(*mask));
        return 1;
    }
    if (!uif_id_add_callback(component, reason, callback.function, callback.data1, callback.data2, 1)) return 0;
    if (_uif_is_command_component(component)) set_queries(component, callback, reason, window);
    const uif_attr *const policy = callback.option(attribute::set_selection_policy);
    const bool is_refused = policy && !modify_attribute(component, attribute::set_selection_policy, policy->value);
    return is_refused ? -2 : 1;
}

int set(const char *window, const char *name, const application_callback &callback) {
    const bool of_main_window = !name;
    const char *const component_name = of_main_window ? window : name;
    const char *const application = uif_application_name();
    if (of_main_window) window = application ? application : "";

    if (uif_component *const component = uif_get_component_of_entity(window, component_name, component_db::instances))
        return set_on(component, callback, window);
    if (!of_main_window) {
        if (DbFindComponent(component_db::instances, window))
            return refuse(warning_type::warning, "uif_set_callback: Unable to find component %s in device %s",
                          component_name, window);
        uif_warning(warning_type::warning, "uif_set_callback: Unresolved callback for device %s, component %s", window,
                    component_name);
    }
    unresolved.push_back({window, component_name, callback});
    return -1;
}

} // namespace

int uif_set_callback(const char *window, const char *component, uif_callback_fn function, uif_data data1,
                     uif_data data2, const uif_attr *attributes, int n) {
    if (!window) return -1;
    return set(window, component, {function, data1, data2, {attributes, attributes + n}});
}

int _uif_has_unresolved_callback(const char *window, const char *component) {
    return std::ranges::any_of(unresolved, [&](const waiting_callback &waiting) {
        return std::string_view(window_name(waiting)) == window && waiting.component == component;
    });
}

void uif_resolve_callbacks(uif_component *component) {
    if (!component->name || !component->top_window) return;
    const auto others = std::ranges::stable_partition(
        unresolved, [&](const waiting_callback &waiting) { return !waits_for(waiting, component); });
    const std::vector<waiting_callback> ready(others.begin(), others.end());
    unresolved.erase(others.begin(), others.end());
    for (const waiting_callback &waiting : ready) {
        const char *const window = window_name(waiting), *const name = waiting.component.c_str();
        uif_warning(warning_type::message, "Removing unresolved callback for device %s component %s", window, name);
        set(window, name, waiting.callback);
    }
}
