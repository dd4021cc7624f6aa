// Shows live trees, and takes them off the screen.
#include "base/narrow_strings.h"
#include "base/wide_strings.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"
#include "uif/components/contents.h"
#include "uif/components/focus.h"
#include "uif/help.h"
#include "uif/trail.h"
#include "uif/warning.h"

#include <algorithm>
#include <cwchar>
#include <vector>

namespace {

// True for the input classes listed here when they stand in a popup; prepare then sets up the
// return button for them.
bool can_press_a_button(const uif_component *component) {
    switch (component->class_id) {
    case component_class::input_panel:
    case component_class::input_table:
    case component_class::list:
    case component_class::prompt:
        return _uif_id_type_component(component->top_window) == component_class::popup;
    }
    return false;
}

void _uif_check_title_set(uif_component *popup) {
    for (const uif_attr &title : xar_elements(popup->resources)) {
        if (title.id != attribute::title) continue;
        // The title is cut in place at its first line feed and then set again, so that the
        // shortened text also goes through modify_attribute. "Open\nfile" becomes "Open".
        auto *const text = attr_value<wchar_t *>(title);
        wchar_t *const line_feed = text ? std::wcschr(text, L'\n') : nullptr;
        if (!line_feed) continue;
        *line_feed = L'\0';
        uif_warning(warning_type::warning, "<CR> in window title for %s (truncated)", popup->name);
        modify_attribute(popup, attribute::title, text);
    }
    if (has_resource(popup, attribute::title)) return;
    // A popup without a title gets a warning when debugging, and otherwise a title of one blank.
    if (uif_get_debug_level() != 0)
        uif_warning(warning_type::warning, "Device has no title: %s", popup->name);
    else
        modify_attribute(popup, attribute::title, L" ");
}

// Runs before the widget is managed, and for components that turn out not to be shown as well,
// since uif_id_manage_component checks visibility afterwards.
void prepare(uif_component *component) {
    if (component->class_id == component_class::push_button && component->name &&
        u_strcmp(component->name, "help") == 0)
        _uif_load_std_help(component);
    if (can_press_a_button(component)) uif_set_return_button(component);
    if (component->class_id != component_class::popup) return;
    _uif_check_title_set(component);
    _uif_set_default_button(component);
    _uif_log_window_create(component, 1);
}

// Gives the visible push buttons directly under the parent the largest width and the largest
// height found among them. Buttons of 60 by 20 and 80 by 18 both become 80 by 20.
void uif_make_buttons_same_size(uif_component *parent) {
    std::vector<uif_component *> buttons;
    int width = 0, height = 0;
    for (uif_component *const child : children_of(parent)) {
        // Buttons without a widget are left out, so they neither affect the common size nor
        // receive it.
        if (child->class_id != component_class::push_button || child->visibility != 1 || !widget_of(child)) continue;
        buttons.push_back(child);
        width = std::max(width, inquire_attribute<int>(child, attribute::width));
        height = std::max(height, inquire_attribute<int>(child, attribute::height));
    }
    if (buttons.size() < 2) return;
    uif_attr size[] = {attr(attribute::width, width), attr(attribute::height, height)};
    for (uif_component *const button : buttons)
        uif_id_modify_component(button, size, 2);
}

int unmanage(uif_component *component) {
    if (!widget_of(component)) return -1;
    const auto operation = component->gdata->ops.unmanage;
    return operation ? operation(component->gdata->widget, component) : -1;
}

// Goes depth first, so what lies below a child is unmanaged before the child. The result is that
// of the last visible direct child, or -1 if there is none.
int unmanage_children(uif_component *parent) {
    int result = -1;
    for (uif_component *const child : children_of(parent)) {
        unmanage_children(child);
        if (child->visibility == 1) result = unmanage(child);
    }
    return result;
}

} // namespace

// Answers 0 for null, -1 when the component is not visible or has no widget or manage operation,
// and otherwise what the operation answers. Results of children are not passed on.
int uif_id_manage_component(uif_component *component) {
    if (!component) return 0;
    prepare(component);
    const uif_gdata *const gdata = component->gdata;
    if (component->visibility != 1 || !gdata || !gdata->ops.manage || !gdata->widget) return -1;
    // Sizes are settled and the children managed before the parent, whose own manage operation
    // comes last.
    uif_make_buttons_same_size(component);
    for (uif_component *const child : children_of(component))
        uif_id_manage_component(child);
    return gdata->ops.manage(gdata->widget, component);
}

int uif_id_unmanage_component(uif_component *component) {
    if (!component) return 0;
    if (!widget_of(component)) return -1;
    // Unmanaging may lead to callbacks that free the component. The watch then turns null, and the
    // function must leave before it touches the component again.
    const component_watch watch(component);
    unmanage(component);
    if (!watch) return 1;
    // Contents are reset while the children still have to be unmanaged, and just for popups.
    if (component->class_id == component_class::popup) uif_reset_comp_contents_to_dflt(component);
    return unmanage_children(component);
}
