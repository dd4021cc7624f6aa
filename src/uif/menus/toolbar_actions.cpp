// Buttons of tool bars press entries of the menus. "File/Save" names one by the labels on the way there.
#include "uif/attributes.h"
#include "uif/busy.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/components.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"
#include "uif/xp_windows.h"

#include <sstream>

namespace {

bool can_be_pressed(const uif_component *entry) {
    switch (entry->class_id) {
    case component_class::push_button:
    case component_class::popup_button:
    case component_class::check_button:
    case component_class::radio_button:
        return true;
    default:
        return false;
    }
}

// The menu is made when its cascade button is pressed for the first time.
const uif_component *open_menu(uif_component *cascade) {
    _uif_id_call_callbacks(cascade, reason::activate, nullptr, 0);
    return menu_of(cascade);
}

// Callbacks of toggles get the new state as their call data.
void press(uif_component *entry) {
    int is_on = 1;
    if (entry->class_id == component_class::check_button)
        is_on = !_uif_id_toggle_get_state(entry);
    else if (entry->class_id != component_class::radio_button)
        return void(_uif_id_call_callbacks(entry, reason::activate, nullptr, 0));
    _uif_id_toggle_set_state(entry, is_on);
    _uif_id_call_callbacks(entry, reason::activate, &is_on, 0);
}

} // namespace

int _uif_toolbar_find_action(uif_old_command *command) {
    if (command->target || !command->action) return 0;
    const uif_component *menu = _uif_get_main_menubar();
    std::wistringstream labels(command->action);
    for (std::wstring label; menu && std::getline(labels, label, L'/');) {
        uif_component *const entry = label.empty() ? nullptr : _uif_get_comp_by_label(menu, label.c_str());
        if (!entry) continue;
        if (can_be_pressed(entry)) {
            command->target = entry;
            return 1;
        }
        if (entry->class_id == component_class::cascade_button) menu = open_menu(entry);
    }
    return 0;
}

uif_word _uif_toolbar_action_CB(uif_word data, uif_word, uif_callback_info *) {
    uif_component *const entry = word_as<uif_old_command *>(data)->target;
    if (!entry) return 0;
    _uif_setup_command_button(entry); // as when its menu opens
    if (!entry->sensitive) {
        _uif_beep();
        return 0;
    }
    press(entry);
    return 1;
}

uif_word _uif_toolbar_state_CB(uif_word toolbar, uif_word index, uif_callback_info *) {
    const auto *const data = class_data_of<ToolbarData>(word_as<uif_component *>(toolbar));
    const toolbar_button &row = data->buttons[index];
    const int is_on = _uif_id_toggle_get_state(row.command->target);
    return XpToolbarSetColor(widget_of(row.button), is_on ? row.on_color : row.off_color, is_on);
}
