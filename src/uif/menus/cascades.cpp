#include "uif/menus/cascades.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "uif/attributes.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/entities.h"
#include "uif/menus.h"
#include "uif/warning.h"
#include "uif/windows.h"
#include "uif/xp_menus.h"

#include <algorithm>

namespace {

template <class... Arguments> int refuse(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::error, format, arguments...);
    return uif_refused;
}

// The default menu bar is a part of the main window.
uif_component *_uif_find_cascade(const char *window, const char *cascade) {
    uif_component *const default_bar = _uif_get_default_menubar();
    if (default_bar && u_strcmp(default_bar->name, window) == 0) return find_child(default_bar, cascade);
    return uif_get_component_of_entity(window, cascade, component_db::instances);
}

// The class data of a cascade button is the menu that its widget opens. Null when it opens none, or another by now.
const uif_component *linked_menu(const uif_component *cascade) {
    const bool is_cascade = cascade->class_id == component_class::cascade_button;
    const uif_component *const menu = is_cascade ? menu_of(cascade) : nullptr;
    return menu == cascade->class_data ? menu : nullptr;
}

bool leads_to(const uif_component *menu, const uif_component *wanted) {
    return menu == wanted || std::ranges::any_of(children_of(menu), [&](const uif_component *entry) {
               const uif_component *const next = linked_menu(entry);
               return next && leads_to(next, wanted);
           });
}

uif_component *find_opener(const uif_component *entries, const uif_component *menu) {
    for (uif_component *const entry : children_of(entries)) {
        const uif_component *const opened = linked_menu(entry);
        if (opened == menu) return entry;
        if (uif_component *const below = find_opener(opened, menu)) return below;
    }
    return nullptr;
}

} // namespace

std::string referenced_menu(const uif_component *cascade) {
    const auto *const name = resource_as<const wchar_t *>(cascade, attribute::reference_entity);
    return name ? to_narrow(name) : std::string();
}

void refer_to_menu(uif_component *cascade, const char *name) {
    const std::wstring menu = to_wide(name);
    const uif_attr reference = attr(attribute::reference_entity, menu.c_str());
    kovuif_attribute_add(cascade, &reference, 1);
}

uif_component *menu_of(const uif_component *cascade) {
    uif_component *const menu =
        kovuif_instance_find_entity(referenced_menu(cascade).c_str(), nullptr, component_db::instances);
    return _uif_id_type_component(menu) == component_class::menu ? menu : nullptr;
}

uif_component *cascade_that_opens(const uif_component *menu) {
    return _uif_id_type_component(menu) == component_class::menu ? find_opener(_uif_get_main_menubar(), menu) : nullptr;
}

uif_component *_uif_cascademenu_create(uif_component *cascade) {
    if (referenced_menu(cascade).empty()) refer_to_menu(cascade, cascade->name);
    if (uif_component *const menu = menu_of(cascade)) return menu;
    uif_component *menu = nullptr;
    kovuif_toplevel_add(referenced_menu(cascade).c_str(), component_class::menu, nullptr, 0, nullptr, &menu);
    if (!menu) return nullptr;
    _uif_id_set_uif_defined(menu, 1);
    uif_id_create_component(menu, cascade);
    return menu;
}

void _uif_menu_update(uif_component *cascade, uif_component *menu) {
    if (leads_to(menu, cascade->parent)) { // Motif would follow the circle for ever
        uif_warning(warning_type::error, "Menu %s leads to itself at %s", menu->name, cascade->name);
        return;
    }
    cascade->class_data = menu;
    XpLinkCascadeToMenu(menu, widget_of(cascade));
}

int _uif_load_menu(const char *menu, const char *window, const char *cascade_name, uif_attr *attributes, int n) {
    if (!menu || !window || !cascade_name) return uif_refused;
    if (!_uif_get_current_menubar_data()) return refuse("uif_load_menu: No current menubar");
    uif_component *const cascade = _uif_find_cascade(window, cascade_name);
    if (!cascade) return refuse("uif_load_menu: Cascade %s not found", cascade_name);
    const std::string previous = referenced_menu(cascade);
    if (menu_of(cascade) && u_strcmp(previous.c_str(), menu) == 0) {
        uif_warning(warning_type::warning, "uif_load_menu: Menu %s already loaded", menu);
        return refuse("uif_load_menu: unable to unload existing menu ");
    }
    refer_to_menu(cascade, menu);
    uif_sub_entity(cascade);
    if (!menu_of(cascade)) {
        refer_to_menu(cascade, previous.c_str());
        return refuse("uif_load_menu: unable to load menu %s", menu);
    }
    if (n > 0) uif_modify_component(menu, menu, component_db::instances, attributes, n);
    return 0;
}
