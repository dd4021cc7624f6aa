// Menus and dialogs that buttons open. They are made when they are wanted for the first time.
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "uif/attributes.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"
#include "uif/windows.h"

#include <algorithm>
#include <vector>

namespace {

// The application has put another menu under a cascade button.
struct cascade_menu {
    std::string cascade;
    std::string menu; // empty when the button has its own menu back
    std::string own_menu;
};
// A row lasts from _uif_set_cascade_menu until choose_menu has given the button its own menu back.
std::vector<cascade_menu> cascade_menus;

auto find_row(const char *cascade) {
    return std::ranges::find_if(cascade_menus,
                                [&](const cascade_menu &row) { return u_strcmp(row.cascade.c_str(), cascade) == 0; });
}

// Carries out what _uif_set_cascade_menu noted. If a button refers to "a" and "b" is chosen,
// own_menu becomes "a" and the button refers to "b"; with menu empty later, it refers to "a" again
// and the row goes.
void choose_menu(uif_component *cascade) {
    const auto row = find_row(cascade->name);
    if (row == cascade_menus.end()) return;
    // Saved only once: after the first change the button refers to the replacement, which must not
    // pass for its own menu.
    if (row->own_menu.empty()) row->own_menu = referenced_menu(cascade);
    refer_to_menu(cascade, row->menu.empty() ? row->own_menu.c_str() : row->menu.c_str());
    // Last, because the names passed to refer_to_menu belong to the row.
    if (row->menu.empty()) cascade_menus.erase(row);
}

uif_component *find_instance(const std::string &name) {
    return DbFindComponent(component_db::instances, name.c_str());
}

const char *instance_name_of(const uif_component *button, const std::string &entity) {
    return button->entity_reference ? button->entity_reference : entity.c_str();
}

// The menu is updated and managed at each opening, not just the first. An instance that turns out
// to be no menu goes on the create list instead. Null when it cannot be made.
uif_component *_uif_create_submenu(const std::string &entity, uif_component *cascade) {
    uif_component *menu = find_instance(entity);
    if (!menu) {
        uif_set_creation_type(component_class::cascade_button);
        menu = uif_create_instance(entity.c_str(), instance_name_of(cascade, entity), component_db::instances);
        if (!menu || !uif_id_create_component(menu, cascade)) return nullptr;
        if (menu->class_id != component_class::menu) uif_add_to_create_list(menu);
    }
    if (menu->class_id == component_class::menu) {
        _uif_menu_update(cascade, menu);
        uif_id_manage_component(menu);
    }
    return menu;
}

// The application's part of these menus comes first, when there is one.
uif_component *create_standard_menu(uif_component *cascade, uif_component *(*complete)(uif_component *)) {
    const std::string entity = referenced_menu(cascade);
    // A cascade that refers to its own name has no separate part from the application. Whether
    // that part could be made does not matter, as complete decides the result.
    if (!entity.empty() && entity != cascade->name) _uif_create_submenu(entity, cascade);
    uif_component *const menu = complete(cascade);
    if (menu) _uif_menu_update(cascade, menu);
    return menu;
}

uif_component *open_menu(uif_component *cascade) {
    // Must come before referenced_menu is asked, here and in create_standard_menu, or the button
    // would still open the menu it had before.
    choose_menu(cascade);
    const uif_menubar_data *const menu_bar = _uif_get_current_menubar_data();
    if (menu_bar && cascade == menu_bar->window_cascade) return create_standard_menu(cascade, _uif_create_win_submenu);
    if (menu_bar && cascade == menu_bar->help_cascade) return create_standard_menu(cascade, _uif_create_help_submenu);
    const std::string entity = referenced_menu(cascade);
    return entity.empty() ? nullptr : _uif_create_submenu(entity, cascade);
}

// An instance that already has the name is returned as it is, so pressing the button again makes
// no second one.
uif_component *_uif_create_subentity(uif_component *button) {
    const std::string entity = referenced_menu(button);
    if (entity.empty()) return nullptr;
    const char *const name = instance_name_of(button, entity);
    if (uif_component *const open = find_instance(name)) return open;

    const bool is_popup = button->class_id == component_class::popup_button;
    uif_set_creation_type(is_popup ? component_class::popup : button->class_id);
    uif_component *const instance = uif_create_instance(entity.c_str(), name, component_db::instances);
    if (!instance) return nullptr;
    // The class has to change before the widgets are made, since they are made for the class the
    // instance has then.
    if (is_popup && instance->class_id == component_class::layout)
        uif_change_component_type(instance, component_class::popup);
    // A popup gets no parent component; anything else is made under its button.
    if (uif_id_create_component(instance, is_popup ? nullptr : button)) uif_add_to_create_list(instance);
    return instance;
}

} // namespace

int uif_sub_entity(uif_component *button) {
    const bool is_cascade = button->class_id == component_class::cascade_button;
    return (is_cascade ? open_menu(button) : _uif_create_subentity(button)) ? 0 : -1;
}

// Only notes the choice, which takes effect when the cascade is next opened. A null menu asks for
// the button's own one, and changes nothing when no other was chosen. 0 only for a null cascade.
int _uif_set_cascade_menu(const char *cascade, const char *menu) {
    if (!cascade) return 0;
    const auto row = find_row(cascade);
    if (row != cascade_menus.end())
        row->menu = menu ? menu : "";
    else if (menu)
        cascade_menus.push_back({cascade, menu, {}});
    return 1;
}
