// Values, states and texts of components that an application names.
#include "base/wide_strings.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/classes/file_texts.h"
#include "uif/commands.h"
#include "uif/help.h"

#include <algorithm>

namespace id = component_class;

// These are the classes whose record is a PanelData. Callers test this before takes_text, which
// casts the record to that type without looking at the class.
static bool is_panel(const uif_component *component) {
    return component->class_id == id::input_panel || component->class_id == id::prompt ||
           component->class_id == id::display_panel;
}

// Shared by both the text and the number form of uif_set_value. The message is given here, so the
// callers just return 0 when they get null.
static uif_component *find_for_value(const char *window, const char *component) {
    uif_component *found = live_component(window, component);
    if (!found)
        uif_warning(warning_type::warning, "uif_set_value: Component (%s,%s) does not exist", window, component);
    return found;
}

// Answers 0 so that callers can return it directly. Since uif_set_value answers 0 after success as
// well, the warning is the only sign that nothing was set.
static int wrong_type(const char *window, const char *component) {
    uif_warning(warning_type::warning, "Error: Calling uif_set_value on wrong type (%s,%s).", window, component);
    return 0;
}

static void set_title(const char *window, const char *component, const std::wstring &title) {
    uif_attr attributes[] = {attr(attribute::title, title.c_str())};
    uif_modify_component(window, component, component_db::instances, attributes, 1);
}

// A panel without a record, and one whose type is unset, count as text panels. So when the answer
// is false, the record is there and its type is integer or real; the number form of uif_set_value
// relies on this.
static bool takes_text(const uif_component *panel) {
    const auto *data = class_data_of<PanelData>(panel);
    return !data || data->data_type == panel_type::string || data->data_type == panel_type::unset;
}

int uif_set_value(const char *window, const char *component, const wchar_t *text) {
    uif_component *found = find_for_value(window, component);
    if (!found) return 0;
    switch (found->class_id) {
    case id::label:
    case id::push_button:
    case id::option_button:
    case id::input_table:
    case id::list:
    case id::message:
    case id::error:
    case id::warning:
    case id::main:
        // For these classes the text that is set is the label, so it is converted as a label. The
        // titles of windows below are converted as values instead.
        modify_attribute(found, attribute::label, text_to_show(found, text, file_text::label).c_str());
        return 0;
    case id::popup:
    case id::client:
        set_title(window, component, text_to_show(found, text, file_text::value));
        return 0;
    case id::text_area:
        // The text is handed on as it was given, without going through text_to_show as labels and
        // titles do.
        uif_manage_text(window, component, 1, 1, &text, nullptr, 0);
        return 0;
    }
    // Only classes without a case above get here. The class must be tested first, because
    // takes_text reads the record as a PanelData.
    if (!is_panel(found) || !takes_text(found)) return wrong_type(window, component);
    uif_input_panel_set_value(window, component, text);
    return 0;
}

// A panel of a number takes any number.
int uif_set_value(const char *window, const char *component, double number) {
    const uif_component *found = find_for_value(window, component);
    if (!found) return 0;
    if (!is_panel(found) || takes_text(found)) return wrong_type(window, component);
    // Converting a double outside the range of int is undefined in C++, so the number is first
    // brought to the nearest limit: 3e9 gives 2147483647. Within the range the fraction is cut
    // towards zero: 2.9 gives 2 and -2.9 gives -2.
    const int whole = static_cast<int>(std::clamp(number, -2147483648.0, 2147483647.0));
    // The record needs no test for null, since takes_text has already answered false. The value
    // goes on by address, so what is pointed at must fit the panel's type: an int for an integer
    // panel, a double for the others.
    if (class_data_of<PanelData>(found)->data_type == panel_type::integer)
        uif_input_panel_set_value(window, component, &whole);
    else
        uif_input_panel_set_value(window, component, &number);
    return 0;
}

int uif_set_value(const char *window, const char *component, int number) {
    // A double holds each 32-bit int exactly, so an integer panel gets the same number back after
    // the clamping.
    return uif_set_value(window, component, static_cast<double>(number));
}

static int text_area_value(uif_component *component, wchar_t **out) {
    // The caller gets a pointer into this string. It is valid until the next text area is queried,
    // and the caller must not free it.
    static std::wstring value;
    wchar_t *text = nullptr;
    if (!out || !get_attribute(component, attribute::value, &text) || !text) return -1;
    value = value_to_give(component, text);
    *out = value.data();
    return 1;
}

// What out must point to depends on the class: a uif_callback_info pointer for an option button, a
// wchar_t pointer for a text area. Unlike uif_set_value, this gives no message of its own for an
// unknown component or another class; it just answers -1.
int uif_query_value(const char *window, const char *component, void *out) {
    uif_component *found = live_component(window, component);
    // A missing component or a null out becomes 0, which matches no case and so ends at -1.
    switch (found && out ? found->class_id : 0) {
    case id::option_button:
        return get_attribute(found, attribute::value, static_cast<uif_callback_info **>(out)) ? 1 : -1;
    case id::input_panel:
    case id::prompt:
        return uif_input_panel_get_value(window, component, out);
    case id::text_area:
        return text_area_value(found, static_cast<wchar_t **>(out));
    }
    return -1;
}

int _uif_set_secret(const char *window, const char *component) {
    uif_attr attributes[] = {attr(attribute::secret, 1)};
    return uif_modify_component(window, component, component_db::instances, attributes, 1);
}

static bool is_toggle(const uif_component *component) {
    return component->class_id == id::toggle_button || component->class_id == id::check_button ||
           component->class_id == id::radio_button;
}

int uif_toggle_set_state(const char *window, const char *component, int on) {
    uif_component *found = live_component(window, component);
    int type = warning_type::warning;
    const char *refusal = nullptr;
    if (!found) {
        refusal = "uif_toggle_set_state: Invalid component %s@%s";
    } else if (!is_toggle(found)) {
        // The class is tested before the rules for radio buttons, commands and uif_defined
        // toggles; the first test that fails chooses the message.
        refusal = "uif_toggle_set_state: Invalid component type %s@%s";
    } else if (found->class_id == id::radio_button && on != 1) {
        refusal = "uif_toggle_set_state: Cannot set radio button to false %s@%s";
    } else if (_uif_is_command_component(found)) {
        type = warning_type::error;
        refusal = "uif_toggle_set_state: Cannot set state of a command %s";
    } else if (_uif_id_is_uif_defined(found)) {
        refusal = "uif_toggle_set_state: Toggle %s uif_defined";
    }
    // With no refusal, the answer is that of _uif_id_toggle_set_state, so a check button given 2
    // ends with 1 and no message from here.
    if (!refusal) return _uif_id_toggle_set_state(found, on);
    uif_warning(type, refusal, component, window);
    return uif_refused;
}

int _uif_id_toggle_set_state(uif_component *component, int on) {
    if (on != 0 && on != 1) return 1;
    if (component->class_id != id::radio_button) {
        // Toggle and check buttons stand alone, so the attribute is all that changes.
        modify_attribute(component, attribute::toggle_state, on);
    } else if (on && !_uif_id_toggle_get_state(component)) {
        // Reached only when a radio button goes from off to on. Its group is then told through the
        // parent. Asking for 0, or for a button that is already on, changes nothing and still
        // answers 0.
        modify_attribute(component, attribute::toggle_state, 1);
        uif_set_radio_but_from_grp(component->parent, component);
    }
    return 0;
}

// Each refusal answers 0, the same as a toggle that is off; only the message tells them apart.
int uif_toggle_get_state(const char *window, const char *component) {
    uif_component *found = live_component(window, component);
    if (!found)
        uif_warning(warning_type::warning, "uif_toggle_get_state: Invalid component %s@%s", component, window);
    else if (_uif_is_command_component(found))
        uif_warning(warning_type::error, "uif_toggle_get_state: Cannot query state of a command %s", component);
    else if (!is_toggle(found))
        uif_warning(warning_type::warning, "uif_toggle_get_state: Invalid component type %s@%s", component, window);
    else
        return _uif_id_toggle_get_state(found);
    return 0;
}

int _uif_id_toggle_get_state(uif_component *component) {
    return inquire_attribute<int>(component, attribute::toggle_state) != 0;
}

int uif_set_active(const char *window, const char *component, int active) {
    uif_component *found = live_component(window, component);
    if (!found) {
        uif_warning(warning_type::error, "uif_set_active: Invalid component %s@%s", component, window);
        return 2;
    }
    if (_uif_id_is_uif_defined(found)) {
        uif_warning(warning_type::error, "uif_set_active: Component %s@%s uif-defined", component, window);
        return 2;
    }
    // The sensitive field is compared with 0 and 1, so any other value must become 1 first;
    // otherwise 5 would look like a change on an active component.
    const int wanted = active != 0;
    // This only reports. The change is still made below.
    if (found->sensitive != wanted && found->indirect_target)
        uif_warning(warning_type::message, "uif_set_active: Invalid component %s@%s", component, window);
    return _uif_id_set_active(found, wanted);
}

int _uif_id_set_active(uif_component *component, int active) {
    // The caller passes 0 or 1, as the value is compared and stored as it is.
    if (!component || component->sensitive == active) return 2;
    modify_attribute(component, attribute::sensitive, active);
    // The field must follow the attribute: uif_is_active answers from it, and the test above uses
    // it to skip a state that is already set.
    component->sensitive = active;
    return 0;
}

int uif_is_active(const char *window, const char *component) {
    const uif_component *found = live_component(window, component);
    if (found) return found->sensitive;
    uif_warning(warning_type::error, "uif_is_active: Invalid component %s@%s", component, window);
    return 0;
}

// Entries of menus and menu bars come and go with their menu.
static bool _uif_is_menu_element(const uif_component *component) {
    // 0 stands for no parent, so a component without one is not taken for a menu entry.
    const int parent = component->parent ? component->parent->class_id : 0;
    switch (component->class_id) {
    case id::cascade_button:
        return parent == id::menu_bar || parent == id::menu;
    case id::push_button:
    case id::check_button:
    case id::radio_button:
    case id::popup_button:
    case id::popup_defer:
    case id::separator:
        // The same classes are used outside menus too, so the parent decides: a push button in a
        // menu is an entry, one elsewhere can be shown and hidden.
        return parent == id::menu;
    }
    return false;
}

int uif_set_visible(const char *window, const char *component, int visible) {
    // Messages therefore carry the name of the other function.
    return uif_set_wind_comp_visible(window, component, visible);
}

int uif_set_wind_comp_visible(const char *window, const char *component, int visible) {
    uif_component *found = live_component(window, component);
    const int wanted = visible != 0;
    if (!found) {
        uif_warning(warning_type::warning, "uif_set_wind_comp_visible: Invalid component %s@%s", component, window);
    } else if (_uif_is_menu_element(found)) {
        uif_warning(warning_type::warning, "uif_set_wind_comp_visible: Invalid menu element %s@%s", component, window);
    } else if (found->visible == wanted) {
        // Asking for the state that is already there counts as refused here, while uif_set_active
        // answers 2 for it.
        uif_warning(warning_type::message, "uif_set_wind_comp_visible: set to same state %s@%s", component, window);
    } else {
        modify_attribute(found, attribute::visible, wanted);
        found->visible = wanted;
        return 0;
    }
    return uif_refused;
}

int uif_is_component(const char *window, const char *component) {
    return live_component(window, component) != nullptr;
}

int uif_set_help_text(const char *window, const char *component, const wchar_t *text) {
    uif_component *found = live_component(window, component, {id::input_table, id::list});
    if (!found) {
        uif_warning(warning_type::error, "uif_set_help_text: (%s@%s) invalid component", component, window);
        return uif_refused;
    }
    wchar_t *old = found->help_text;
    // The new copy is made before the old text is released, so the caller may pass the component's
    // own help text. Null leaves the component without one. The display is called last, once the
    // field holds the new text.
    found->help_text = text ? mknewwstr(text) : nullptr;
    relmem(&old);
    _uif_display_help_text(found, help_display::again);
    return 0;
}
