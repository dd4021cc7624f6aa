/*
 * Settles where the keyboard focus of a window starts and which button Return presses, first from
 * attributes and then from the component tree. uif_set_creation_focus handles one component: it
 * fills gdata->focus_widget and may enter the component in its window as focus_component or
 * default_cr_button. _uif_set_default_button later works on the whole window, keeps what was
 * entered and fills the gaps with its own choice. uif_set_return_button does the like for one
 * input and may fall back on the popup's default_cr_button, so that has to be settled first. Both
 * pass their result on as the return_widget attribute.
 */
#include "uif/components/focus.h"

#include "base/text_conversions.h"
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/warning.h"

namespace {

// Classes that aren't listed, such as toggle buttons, get null, and _uif_can_get_focus then turns
// them down.
Widget focus_widget_of(uif_component *component) {
    switch (component->class_id) {
    case component_class::push_button:
    case component_class::check_button:
    case component_class::radio_button:
    case component_class::cascade_button:
    case component_class::message:
    case component_class::graphics:
    case component_class::scrollbar:
        return component->gdata->widget;
    // For these classes the component itself is asked which widget takes the focus, but only once
    // it has a widget.
    case component_class::option_button:
    case component_class::input_panel:
    case component_class::input_table:
    case component_class::list:
    case component_class::prompt:
    case component_class::text_area:
    case component_class::graph:
    case component_class::tree:
        return component->gdata->widget ? inquire_attribute<Widget>(component, attribute::focus_component) : nullptr;
    }
    return nullptr;
}

void report(int type, const char *format, const uif_component *first, const uif_component *second) {
    uif_warning(type, format, first->name, second->name);
}

// The first component that claims the place keeps it. A later one gets an error even if it could
// take the focus.
void make_focus_component(uif_component *component, uif_component *window) {
    if (window->focus_component)
        report(warning_type::error, "Duplicate FocusComponent ignored (%s@%s)", window, component);
    else if (_uif_can_get_focus(component))
        window->focus_component = component;
    else
        report(warning_type::error, "Invalid component for FocusComponent ignored (%s@%s)", window, component);
}

// Here only the class counts: a push button that is insensitive or invisible is accepted too.
void make_default_button(uif_component *component, uif_component *popup) {
    if (popup->default_cr_button)
        report(warning_type::error, "Duplicate DefaultCrButton ignored (%s@%s)", popup, component);
    else if (component->class_id == component_class::push_button)
        popup->default_cr_button = component;
    else
        report(warning_type::warning, "DefaultCrButton must be PushButton in a popup (%s@%s)", popup, component);
}

bool takes_text(const uif_component *component) {
    return component->class_id == component_class::text_area || component->class_id == component_class::prompt ||
           component->class_id == component_class::input_panel;
}

// These never ask for the focus, but a window may hold nothing else.
bool is_modest_button(const uif_component *component) {
    return component->class_id == component_class::toggle_button ||
           component->class_id == component_class::popup_button || component->class_id == component_class::popup_defer;
}

// Each field keeps the first match of the walk and stays null without one. A text input that comes
// first fills both any and text.
struct focus_candidates {
    uif_component *any, *text, *modest;
};

// The first ones, children before their parents.
void find_candidates(uif_component *parent, focus_candidates *found) {
    for (uif_component *const child : children_of(parent)) {
        find_candidates(child, found);
        // This has to come before the focus test, which would skip these classes because
        // focus_widget_of has no widget for them.
        if (!found->modest && is_modest_button(child) && child->sensitive && child->visible) found->modest = child;
        if (!_uif_can_get_focus(child)) continue;
        if (!found->any) found->any = child;
        if (!found->text && takes_text(child)) found->text = child;
    }
}

// "ok" wins over "cancel"; a popup with neither gives null.
uif_component *usual_button(uif_component *popup) {
    uif_component *const ok = uif_id_get_component(popup, "ok");
    return ok ? ok : uif_id_get_component(popup, "cancel");
}

// Null when Return belongs to the input itself.
uif_component *return_button_of(const uif_component *input) {
    uif_component *const popup = input->top_window;
    const bool has_callback = _uif_id_has_callback(input, uif_get_default_callback_type(input->class_id), 1);
    // A button named by the input itself goes before the popup's default. If the name isn't found
    // the result is null, with no fallback to the default button.
    if (const auto *const wide_name = resource_as<const wchar_t *>(input, attribute::cr_button)) {
        const std::string name = to_narrow(wide_name);
        if (has_callback) {
            uif_warning(warning_type::error, "Cannot set CR_Button and have a callback \"%s\"@\"%s\"\n", input->name,
                        popup->name);
            return nullptr;
        }
        uif_component *const button = uif_id_get_component(popup, name.c_str());
        if (!button)
            uif_warning(warning_type::warning, "CR_Button does not exist \"%s\"@\"%s\"\n", name.c_str(), popup->name);
        return button;
    }
    // Only these two classes fall back on the default button. A list or a text area gets one
    // through cr_button alone.
    const bool is_line = input->class_id == component_class::input_panel || input->class_id == component_class::prompt;
    if (!is_line || has_callback || has_resource(input, attribute::no_cr_button)) return nullptr;
    return popup->default_cr_button;
}

} // namespace

void uif_set_creation_focus(uif_component *component) {
    // Comes first because make_focus_component tests the component through _uif_can_get_focus,
    // which needs this widget.
    component->gdata->focus_widget = focus_widget_of(component);
    uif_component *const window = component->top_window;
    if (has_resource(component, attribute::focus_component)) make_focus_component(component, window);
    if (has_resource(component, attribute::default_cr_button) && window->class_id == component_class::popup)
        make_default_button(component, window);
}

// Looks at the component's own flags only; a hidden parent makes no difference here.
int _uif_can_get_focus(const uif_component *component) {
    return component && component->gdata && component->gdata->focus_widget && component->sensitive &&
           component->visible;
}

void _uif_set_default_button(uif_component *window) {
    const bool is_popup = window->class_id == component_class::popup;
    if (is_popup && !window->default_cr_button) window->default_cr_button = usual_button(window);

    // A reference, so that the choices below are stored in the window.
    uif_component *&focus = window->focus_component;
    // The component may have been hidden or made insensitive since it claimed the focus.
    if (focus && !(focus->sensitive && focus->visible)) focus = nullptr;
    if (!focus) {
        focus_candidates found{};
        find_candidates(window, &found);
        // Text inputs come first everywhere. A popup without one takes its default button, even if
        // that is null, and never looks at found.any: with a list and an "ok" button, "ok" gets
        // the focus. Other windows take the first component that can have the focus, then a modest
        // button.
        focus = found.text ? found.text : is_popup ? window->default_cr_button : found.any ? found.any : found.modest;
    }
    if (!focus || !focus->gdata) return;
    // The standard buttons of a popup are made by the popup.
    const Widget widget = focus->gdata->focus_widget ? focus->gdata->focus_widget : focus->gdata->widget;
    if (widget) modify_attribute(window, attribute::return_widget, widget);
}

// Without a button the attribute stays as it is.
void uif_set_return_button(uif_component *input) {
    const uif_component *const button = return_button_of(input);
    if (button) modify_attribute(input, attribute::return_widget, widget_of(button));
}
