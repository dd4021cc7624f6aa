// Tool bars. Their buttons press entries of the menu bar, which Command components name by their labels.
#include "base/growable_array.h"
#include "base/wide_strings.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/classes/component_access.h"
#include "uif/commands.h"
#include "uif/menus.h"
#include "uif/xp_controls.h"
#include "uif/xp_windows.h"

#include <algorithm>

// Entries of the menu bar outlive tool bars, and their callbacks with them.
static std::vector<const uif_component *> live_toolbars;

static uif_word entry_changed(uif_word toolbar, uif_word index, uif_callback_info *info) {
    const bool live = std::ranges::find(live_toolbars, word_as<uif_component *>(toolbar)) != live_toolbars.end();
    return live ? _uif_toolbar_state_CB(toolbar, index, info) : 0;
}

static int side_of(const uif_component *toolbar) {
    for (int side : {attribute::attach_bottom_to_form, attribute::attach_left_to_form, attribute::attach_right_to_form})
        if (has_resource(toolbar, side)) return side;
    return attribute::attach_top_to_form;
}

static void turn_separators(const uif_component *toolbar, int direction) {
    for (uif_component *child : children_of(toolbar)) {
        if (child->class_id != component_class::separator) continue;
        if (uif_attr *given = _uif_id_find_resource(child, attribute::orientation))
            given->value = direction;
        else
            uif_add_xar_arg(&child->resources, attribute::orientation, direction);
    }
}

Widget _uifToolbarCreate(Widget, const char *name, uif_component *component, uif_attr *, int) {
    auto *toolbar = new_class_data<ToolbarData>(component);
    toolbar->side = side_of(component);
    const bool upright =
        toolbar->side == attribute::attach_left_to_form || toolbar->side == attribute::attach_right_to_form;
    turn_separators(component, upright ? orientation::horizontal : orientation::vertical);
    live_toolbars.push_back(component);
    return XpToolbarCreate(name, component, toolbar->side);
}

// Tool bars have nothing that can be changed or asked.
int _uifToolbarModify(uif_component *, Widget, uif_attr *, int) {
    return 0;
}

int _uifToolbarInquire(uif_component *, Widget, uif_attr *, int) {
    return 0;
}

// The button shows whether the entry is on, now and whenever the entry changes.
static void follow_entry(uif_component *toolbar, int index, const toolbar_button &row) {
    uif_component *entry = row.command->target;
    int changed;
    if (entry->class_id == component_class::check_button)
        changed = reason::activate;
    else if (entry->class_id == component_class::radio_button)
        changed = reason::radio_change;
    else
        return;
    uif_id_add_callback(entry, changed, entry_changed, toolbar, index);
    if (_uif_id_toggle_get_state(entry)) XpToolbarSetColor(widget_of(row.button), row.on_color, 1);
}

// The command of that name whose menu entry is there; null for none.
static uif_old_command *command_of(const std::vector<uif_old_command *> &commands, const wchar_t *action) {
    for (uif_old_command *command : commands) {
        if (wu_strcmp(command->label, action) != 0) continue;
        if (command->target || _uif_toolbar_find_action(command)) return command;
        uif_warning(warning_type::warning, "Toolbar invalid action %ws", action);
    }
    return nullptr;
}

static void bind_button(uif_component *component, ToolbarData *toolbar, uif_component *button,
                        const std::vector<uif_old_command *> &commands) {
    const Widget widget = widget_of(button);
    toolbar_button row{button, 0, 0, nullptr};
    XpToolbarGetColors(widget, &row.off_color, &row.on_color);
    XpSetNoDefaultBorder(widget);
    if (const auto *action = resource_as<wchar_t *>(button, attribute::action))
        row.command = command_of(commands, action);
    toolbar->buttons.push_back(row);
    if (!row.command) return;
    follow_entry(component, toolbar->buttons.size() - 1, row);
    uif_id_add_callback(button, reason::activate, _uif_toolbar_action_CB, row.command);
}

static void bind_buttons(uif_component *component, ToolbarData *toolbar) {
    std::vector<uif_old_command *> commands;
    for (const uif_component *child : children_of(component))
        if (child->class_id == component_class::command && child->class_data)
            commands.push_back(class_data_of<uif_old_command>(child));
    for (uif_component *child : children_of(component))
        if (child->class_id == component_class::push_button) bind_button(component, toolbar, child, commands);
}

int _uifToolbarManage(Widget widget, uif_component *component) {
    auto *toolbar = class_data_of<ToolbarData>(component);
    if (!toolbar) return 0;
    if (!toolbar->bound) bind_buttons(component, toolbar);
    toolbar->bound = true;
    if (toolbar->shown) return 0;
    toolbar->shown = XpShowToolbar(widget, toolbar->side);
    return toolbar->shown;
}

int _uifToolbarUnmanage(Widget widget, uif_component *component) {
    auto *toolbar = class_data_of<ToolbarData>(component);
    if (!toolbar || !toolbar->shown || !XpHideToolbar(widget, toolbar->side)) return 0;
    toolbar->shown = false;
    return 1;
}

int _uifToolbarDestroy(Widget, uif_component *component) {
    std::erase(live_toolbars, component);
    delete_class_data<ToolbarData>(component);
    return 0;
}
