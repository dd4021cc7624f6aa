// Working dialogs: they show how far long work is, and let the user stop it. The newest one hides those before it.
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/calls.h"
#include "uif/classes/component_access.h"
#include "uif/component_life.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/texts.h"
#include "uif/xp_controls.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

constexpr char entity_name[] = "stdwork";

// The names of the dialogs that there are, oldest first: something else may close them.
static std::vector<std::string> dialogs;

// The name is passed twice because a dialog's window and its top component share it. The answer is
// null once the dialog has been closed elsewhere.
static uif_component *dialog_of(const std::string &name) {
    return live_component(name.c_str(), name.c_str());
}

// Has to run before dialogs.back() is used: afterwards each name left has a live component, so
// dialog_of gives no null there.
static void forget_closed_dialogs() {
    std::erase_if(dialogs, [](const std::string &name) { return !dialog_of(name); });
}

// The resource is built at the first call and kept for later dialogs. A failure isn't remembered,
// so the next call tries again.
static bool _uif_define_working_dialog() {
    static bool defined = false;
    if (defined) return true;
    const uif_attr title = attr(attribute::title, uif_xlate_wstr(L"Working"));
    uif_component *entity = kovuif_resource_create(entity_name, component_class::popup, &title, 1);
    if (!entity) {
        uif_warning(warning_type::message, "Unable to create working dialog resource %s\n", entity_name);
        return false;
    }
    const uif_attr text[] = {attr(attribute::attach_left_to_form, 0), attr(attribute::attach_right_to_form, 0),
                             attr(attribute::attach_top_to_form, 0), attr(attribute::no_label, 0),
                             attr(attribute::value, uif_xlate_wstr(L"Working"))};
    // shape and uif_check_working look the parts up by the names "text" and "gauge", so the names
    // must change together.
    kovuif_component_add(entity, "text", component_class::display_panel, text, std::size(text));
    const uif_attr gauge[] = {attr(attribute::attach_left_to_form, 0), attr(attribute::attach_right_to_form, 0)};
    kovuif_component_add(entity, "gauge", component_class::gauge, gauge, std::size(gauge));
    kovuif_resource_complete(entity);
    return defined = true;
}

// The loop doesn't stop at a match, so the last one wins: show_gauge given as 0 and then as 1
// yields 1. Without a match the caller's default comes back.
static int number_of(std::span<const uif_attr> attributes, int id, int otherwise) {
    for (const uif_attr &given : attributes)
        if (given.id == id) otherwise = attr_value<int>(given);
    return otherwise;
}

// Before its widgets are made, a dialog loses what the caller doesn't want.
static void shape(uif_component *dialog, std::span<const uif_attr> attributes) {
    if (dialog->class_id == component_class::layout) uif_change_component_type(dialog, component_class::popup);
    uif_attr *cancel = _uif_id_find_resource(dialog, attribute::cancel_button);
    // Cancel stays unless show_cancel is given as 0, while the gauge below goes unless show_gauge
    // is given as nonzero.
    if (cancel && !number_of(attributes, attribute::show_cancel, 1)) cancel->id = 0;

    uif_component *gauge = uif_id_get_component(dialog, "gauge");
    if (gauge && !number_of(attributes, attribute::show_gauge, 0)) gauge->visibility = 0;

    if (uif_component *text = uif_id_get_component(dialog, "text"))
        uif_add_xar_arg(&text->resources, attribute::columns,
                        number_of(attributes, attribute::working_text_columns, 20));
}

int uif_working_dialog(const char *name, uif_attr *attributes, int n) {
    uif_component *dialog =
        _uif_define_working_dialog() ? uif_create_instance(entity_name, name, component_db::instances) : nullptr;
    if (!dialog) {
        uif_warning(warning_type::error, "Cannot create working dialog - %s\n", name);
        return uif_refused;
    }
    shape(dialog, std::span(attributes, n));
    forget_closed_dialogs();
    // The list still ends with the previous dialog here, as the new name is added only after the
    // new dialog is shown.
    if (!dialogs.empty()) uif_id_unmanage_component(dialog_of(dialogs.back()));
    uif_id_create_component(dialog);
    uif_id_manage_component(dialog);
    dialogs.push_back(name);
    return 0;
}

static uif_component *find_dialog(const char *name) {
    uif_component *dialog = live_component(name, name);
    if (!dialog) uif_warning(warning_type::error, "uif_check_working - invalid working window - %s", name);
    return dialog;
}

static bool cancel_was_pressed(uif_component *dialog) {
    const Widget cancel = widget_of(uif_id_get_component(dialog, "cancel"));
    return cancel && XpCheckIfPressed(cancel);
}

// Returns 1 while the work may go on and 0 once cancel was pressed. An unknown dialog also gives
// 1, so losing it doesn't stop the work. A null text leaves the shown one as it is.
int uif_check_working(const char *name, const wchar_t *text, int percent) {
    uif_component *dialog = find_dialog(name);
    if (!dialog) return 1;
    const uif_component *gauge = uif_id_get_component(dialog, "gauge");
    if (gauge && gauge->visibility) uif_gauge_set_position(name, "gauge", percent);
    if (text && uif_id_get_component(dialog, "text")) uif_set_value(name, "text", text);

    const bool known = std::ranges::find(dialogs, name) != dialogs.end();
    // In trail mode the button isn't asked, so the answer is 1. A live window that isn't in the
    // list gives 1 too.
    return !(known && !uif_trail_mode() && cancel_was_pressed(dialog));
}

int uif_remove_working(const char *name) {
    uif_component *dialog = find_dialog(name);
    if (!dialog) return uif_refused;
    forget_closed_dialogs();
    const auto found = std::ranges::find(dialogs, name);
    // A live component may bear this name without being a working dialog; it is refused and left
    // alone.
    if (found == dialogs.end()) return uif_refused;
    // Must be worked out before the erase, which makes the iterator invalid.
    const bool was_newest = found == dialogs.end() - 1;
    dialogs.erase(found);
    uif_id_unmanage_component(dialog);
    uif_id_destroy_instance(dialog, component_db::instances);
    // With A, B and C open, removing B leaves C on the screen, while removing C brings B back.
    if (was_newest && !dialogs.empty()) uif_id_manage_component(dialog_of(dialogs.back()));
    return 0;
}
