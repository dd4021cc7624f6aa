// The keys that run commands and macros.
#include "base/language.h"
#include "base/narrow_strings.h"
#include "uif/attributes.h"
#include "uif/commands/command_list.h"
#include "uif/commands/macros.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/defaults.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/xp_menus.h"

namespace {

uif_component *find_shortcut(const uif_component *list, const char *keys) {
    for (uif_component *const component : children_of(list)) {
        const char *const text = _uif_get_indirect_string(component);
        if (text && u_strcmp(text, keys) == 0) return component;
    }
    return nullptr;
}

// Whether commands have keys at all. The defaults file decides; Japanese input needs all keys for itself.
bool accelerators_are_on() {
    bool is_on = get_language() != language_japanese;
    for (const uif_default &given : uifGetDefaultsFor(all_classes)) {
        if (given.id == attribute::accel_disabled) return false;
        if (given.id == attribute::accel_enabled) is_on = true;
    }
    return is_on;
}

const uif_shortcut *shortcut_in_use(const uif_component *target) {
    const indirect_data *const data = indirect_data_of(target);
    if (!data || (_uif_is_command_component(target) && !accelerators_are_on())) return nullptr;
    return data->shortcut;
}

template <class... Arguments> int refuse(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::error, format, arguments...);
    return 0;
}

// Motif knows keys only by the buttons of menus. So the list is a menu of the menu bar, under a button that never
// shows.
int create_hidden_menu(Widget menu_bar, uif_component *list) {
    if (!menu_bar || !list || widget_of(list)) return 0;
    uif_attr hidden = attr(attribute::visible, 0);
    const Widget cascade = XpCreateCascadeButton(menu_bar, list->name, list, &hidden, 1);
    uif_id_create_comp_low(list, cascade);
    XpLinkCascadeToMenu(list, cascade);
    uif_id_manage_component(list);
    return 1;
}

void set_accelerator(const uif_component *component, const uif_shortcut &keys) {
    if (widget_of(component)) XpSetAccelarator(widget_of(component), keys.key, keys.shift, keys.control, keys.alt);
}

} // namespace

uif_component *_uif_get_indirect_by_shortcut(const char *keys) {
    uif_component *const command = find_shortcut(_uif_get_command_list(), keys);
    return command ? command : find_shortcut(_uif_get_macro_list(), keys);
}

const uif_shortcut *_uif_get_shortcut(const uif_component *button) {
    const bool stands_for_another = button && button->indirect_target != button;
    return stands_for_another ? shortcut_in_use(button->indirect_target) : nullptr;
}

const uif_shortcut *_uif_get_accelerator(const uif_component *component) {
    return shortcut_in_use(component);
}

const char *_uif_get_indirect_string(const uif_component *component) {
    const indirect_data *const data = indirect_data_of(component);
    return data && data->shortcut ? data->shortcut->text : nullptr;
}

int _uif_load_indirect_shortcut(uif_component *component, const char *key, int shift, int control, int alt,
                                const char *text) {
    if (!component) return 0;
    if (const uif_component *const holder = _uif_get_indirect_by_shortcut(text))
        return refuse("Duplicate shortcut string %s for %s (previous %s)", text, component->name, holder->name);
    indirect_data *const data = indirect_data_of(component);
    if (!data) return refuse("Cannot load shortcut key - command or macro %s does not exist\n", component->name);
    if (data->shortcut)
        return refuse("Cannot load shortcut key - %s %s is already loaded\n",
                      _uif_is_command_component(component) ? "command" : "macro", component->name);
    data->shortcut = new uif_shortcut{copy_of_s(key), shift, control, alt, copy_of_s(text)};
    return 1;
}

int _uif_create_indirect_menus(Widget menu_bar) {
    const int has_commands = create_hidden_menu(menu_bar, _uif_get_command_list());
    const int has_macros = create_hidden_menu(menu_bar, _uif_get_macro_list());
    return has_commands && has_macros;
}

void _uif_conflicting_shortcuts(int on) {
    static char nobody_types[] = "A";
    static const uif_shortcut out_of_the_way{nobody_types, 1, 1, 0, nullptr};
    for (const uif_default &given : uifGetDefaultsFor(all_classes)) {
        if (given.id != attribute::conflict_accel) continue;
        for (const char *const keys : xar_elements(attr_value<char **>(given))) {
            const uif_component *const component = _uif_get_indirect_by_shortcut(keys);
            if (const uif_shortcut *const own = _uif_get_accelerator(component))
                set_accelerator(component, on ? *own : out_of_the_way);
        }
    }
}
