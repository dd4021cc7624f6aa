// The dialogs for messages and questions, whose windows an application's resource files describe.
#include "base/text_codec.h"
#include "uif/attributes.h"
#include "uif/calls.h"
#include "uif/classes/component_access.h"
#include "uif/classes/file_texts.h"
#include "uif/windows.h"

#include <span>
#include <vector>

int uif_standard_dialog(const char *window, int type, uif_attr *attributes, int n) {
    // These are the names under which the windows are looked for in the resource files, so they
    // must match the names there. Null marks a type that has no dialog.
    const char *entity = type == standard_dialog::message   ? "stdmess"
                         : type == standard_dialog::error   ? "stderror"
                         : type == standard_dialog::warning ? "stdwarn"
                                                            : nullptr;
    if (!entity) {
        uif_warning(warning_type::error, "Dialog: invalid type (%d)", type);
        return -1;
    }
    // A copy, so that reset_ok can be added without touching the caller's array. It stands last,
    // after whatever the caller gave.
    std::vector<uif_attr> all(attributes, attributes + n);
    all.push_back(attr(attribute::reset_ok, 1));
    return uif_popup_window(window, entity, all.data(), all.size());
}

// Shows a text again that has become a file name.
static void show_as_file_name(uif_component *component, int id, int kind) {
    const auto *text = resource_as<wchar_t *>(component, id);
    // A component without such a text is left alone. The converted text is a temporary that lasts
    // until modify_attribute returns.
    if (text) modify_attribute(component, id, text_to_show(component, text, kind).c_str());
}

static void _uif_set_prompt_file_flags(uif_component *window, uif_component *panel,
                                       std::span<const uif_attr> attributes) {
    for (const uif_attr &given : attributes) {
        switch (given.id) {
        case attribute::value_from_file:
            // This flag belongs to the window and concerns its title; the flag for the field's own
            // value comes with file_data. The popup is already open at this point, so its title
            // has to be set once more after the flag.
            window->value_is_file = 1;
            show_as_file_name(window, attribute::title, file_text::value);
            break;
        case attribute::file_data:
            // The value needs no second showing: prompt sets it only after the flags.
            panel->value_is_file = 1;
            break;
        case attribute::label_from_file:
            panel->label_is_file = 1;
            show_as_file_name(panel, attribute::label, file_text::label);
            break;
        }
    }
}

static void set_limits(uif_component *panel, std::span<const uif_attr> attributes) {
    // Declared outside the loop because limits points to its characters until the panel is
    // modified.
    std::wstring format;
    std::vector<uif_attr> limits;
    for (const uif_attr &given : attributes) {
        if (given.id == attribute::max_length) limits.push_back(given);
        // A format without a value is skipped. Others come as char and are converted to wide
        // characters before the panel gets them.
        if (given.id != attribute::output_format || !given.value) continue;
        format = wstr_ret(attr_value<const char *>(given));
        limits.push_back(attr(attribute::output_format, format.c_str()));
    }
    // Without a maximum length or a format the panel isn't touched.
    if (!limits.empty()) uif_id_modify_component(panel, limits.data(), limits.size());
}

// One body for the three kinds of value; the type of value picks the uif_set_value at the end,
// while the parameter type only sets up the panel. The order matters: the popup must exist before
// its panel can be found, and type, flags and limits are in place before the value comes.
template <class Value> static int prompt(const char *window, uif_attr *attributes, int n, int type, Value value) {
    if (type != panel_type::integer && type != panel_type::real && type != panel_type::string) {
        uif_warning(warning_type::error, "Invalid Prompt type (%d)", type);
        return -1;
    }
    // Any result but 0 ends the call and is handed to the caller as it is.
    if (const int code = uif_popup_window(window, "stdpromp", attributes, n)) return code;
    uif_component *popup = live_component(window, window);
    uif_component *panel = live_component(
        window, "Value", {component_class::input_panel, component_class::prompt, component_class::display_panel});
    // A window without a field named "Value" counts as shown: the result is 0 and no value is set.
    if (!popup || !panel) return 0;
    uif_id_input_panel_set_type(panel, type);
    _uif_set_prompt_file_flags(popup, panel, std::span(attributes, n));
    set_limits(panel, std::span(attributes, n));
    return uif_set_value(window, "Value", value);
}

int uif_standard_prompt(const char *window, uif_attr *attributes, int n, int type, int value) {
    return prompt(window, attributes, n, type, value);
}

int uif_standard_prompt(const char *window, uif_attr *attributes, int n, int type, double value) {
    return prompt(window, attributes, n, type, value);
}

int uif_standard_prompt(const char *window, uif_attr *attributes, int n, int type, const wchar_t *value) {
    return prompt(window, attributes, n, type, value);
}
