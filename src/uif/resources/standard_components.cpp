// The components that every popup and every menu bar has, whether its file says so or not.
#include "base/memory_blocks.h"
#include "uif/attributes.h"
#include "uif/resources/entity_builder.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <algorithm>

namespace {

// Popups make these buttons themselves; the components carry their callbacks.
struct standard_button {
    const char *name;
    int button, label; // the popup's attributes that announce it
    const wchar_t *usual_label;
};
constexpr standard_button cancel_button = {"cancel", attribute::cancel_button, attribute::cancel_label, L"Cancel"};
constexpr standard_button ok_button = {"ok", attribute::ok_button, attribute::ok_label, L"Ok"};
constexpr standard_button other_buttons[] = {
    {"help", attribute::help_button, attribute::help_label, L"Help"},
    {"apply", attribute::apply_button, attribute::apply_label, L"Apply"},
};

void add_flag(uif_component *popup, int id) {
    if (!has_resource(popup, id)) uif_add_xar_arg(&popup->resources, id, 0);
}

void add_text(uif_component *popup, int id, const wchar_t *text) {
    const uif_attr label = attr(id, text);
    kovuif_attribute_add(popup, &label, 1);
}

// The popup's own label for the button goes before the usual one.
bool add_hidden_button(uif_component *popup, const standard_button &button) {
    const auto *label = resource_as<const wchar_t *>(popup, button.label);
    if (!label) add_text(popup, button.label, label = uif_xlate_wstr(button.usual_label));
    const uif_attr attributes[] = {attr(attribute::label, label)};
    uif_component *added = nullptr;
    kovuif_component_add(popup, button.name, component_class::push_button, attributes, 1, nullptr, &added);
    if (added) added->visibility = 0;
    return added;
}

// What has the button's name is the button, and a field only by mistake.
void make_button_of(uif_component *component, const uif_component *popup) {
    if (component->class_id == component_class::push_button || component->class_id == component_class::popup_button)
        return;
    uif_warning(warning_type::warning, "%s in %s is a button of the popup, not a field", component->name, popup->name);
    component->class_id = component_class::push_button;
    relmem(&component->gdata); // that of a field; a live popup gives it a new one
}

// False when the popup has no such button.
bool complete_button(uif_component *popup, const standard_button &button) {
    if (uif_component *const component = find_child(popup, button.name)) {
        make_button_of(component, popup);
        add_flag(popup, button.button);
        if (const auto *const label = resource_as<const wchar_t *>(component, attribute::label))
            add_text(popup, button.label, label);
        component->visibility = 0;
        return true;
    }
    if (!has_resource(popup, button.button)) return false;
    if (!add_hidden_button(popup, button) && &button == &cancel_button)
        uif_warning(warning_type::message, "Failed to create STD CANCEL .\n");
    return true;
}

struct standard_cascade {
    const char *name;
    const wchar_t *label;
    int unwanted; // the attribute of menu bars without it
    const char *is_defined, *not_created;
};
constexpr standard_cascade window_cascade = {
    "Window",
    L"&Window",
    attribute::no_window,
    "Window cascade defined for noWindow menubar",
    "Failed to create Window Cascade",
};
constexpr standard_cascade help_cascade = {
    "Help", L"&Help", attribute::no_help, "Help cascade defined for noCascade menubar", "Failed to create Help Cascade",
};

// True when it was added.
bool complete_cascade(uif_component *menu_bar, const standard_cascade &cascade) {
    const bool is_unwanted = has_resource(menu_bar, cascade.unwanted);
    if (find_child(menu_bar, cascade.name)) {
        if (is_unwanted) uif_warning(warning_type::error, cascade.is_defined);
        return false;
    }
    if (is_unwanted) return false;
    const uif_attr label = attr(attribute::label, uif_xlate_wstr(cascade.label));
    if (kovuif_component_add(menu_bar, cascade.name, component_class::cascade_button, &label, 1)) return true;
    uif_warning(warning_type::error, cascade.not_created);
    return false;
}

} // namespace

void completePopupButtons(uif_component *popup) {
    const bool has_cancel = complete_button(popup, cancel_button);
    const bool has_ok = complete_button(popup, ok_button);
    for (const standard_button &button : other_buttons)
        complete_button(popup, button);
    if (has_cancel) return;
    add_hidden_button(popup, cancel_button); // closing the window counts as pressing it
    if (!has_ok && _uif_is_blocking_popup(popup)) add_flag(popup, attribute::cancel_button);
}

void completeMenuBarCascades(uif_component *menu_bar) {
    const bool is_window_added = complete_cascade(menu_bar, window_cascade);
    complete_cascade(menu_bar, help_cascade);
    if (!is_window_added) return;
    const std::span cascades = children_of(menu_bar);
    const auto window = std::ranges::find(cascades, find_child(menu_bar, window_cascade.name));
    const auto help = std::ranges::find(cascades, find_child(menu_bar, help_cascade.name));
    if (help < window) std::iter_swap(help, window);
}
