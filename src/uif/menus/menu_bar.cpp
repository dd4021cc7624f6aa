// Which menu bar the main window shows. All of them share one widget; one that was replaced keeps its cascade buttons
// until it shows again.
#include "base/narrow_strings.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/component_life.h"
#include "uif/entities.h"
#include "uif/instances.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"
#include "uif/trail.h"
#include "uif/warning.h"
#include "uif/xp_menus.h"

#include <cstring>
#include <utility>

namespace {

// Both may be null. _uifMenuBarDestroy clears whichever points to the bar it destroys.
uif_component *current_bar, *default_bar;

// Only the exact name makes a standard cascade.
uif_component *standard_cascade(const uif_component *menu_bar, const char *name, int unwanted) {
    uif_component *const cascade = find_child(menu_bar, name);
    if (!cascade || std::strcmp(cascade->name, name) != 0) return nullptr;
    // A bar that rules the cascade out but has a child of that name gets an error, and the null
    // result keeps the child out of the menu bar data: it stays an ordinary cascade.
    if (has_resource(menu_bar, unwanted)) {
        uif_warning(warning_type::error, "Error:cannot create std cascade %s: no%s set", name,
                    unwanted == attribute::no_window ? "window" : "help");
        return nullptr;
    }
    // A cascade without a reference gets its own name, so "Window" refers to "Window". is_of_use
    // in window_menu.cpp takes any other name as a menu of the application.
    if (referenced_menu(cascade).empty()) refer_to_menu(cascade, name);
    return cascade;
}

// Runs when the Window cascade is activated, so that the menu is up to date as it opens.
uif_word update_window_menu(uif_word, uif_word, uif_callback_info *info) {
    return _uif_clientmenu_update(info->component);
}

bool has_callback(const uif_component *component, uif_callback_fn function) {
    for (const uif_callback_rec *callback = component->callbacks; callback; callback = callback->next)
        if (callback->function == function) return true;
    return false;
}

void set_up(uif_component *menu_bar) {
    // The data comes from _uifMenuBarCreate; a bar without it is left alone. Init has to run
    // before setup, which reads the window_cascade it stores.
    auto *const data = class_data_of<uif_menubar_data>(menu_bar);
    if (!data) return;
    _uif_init_menubar_data(data);
    _uif_setup_standard_cascades(data);
}

void hide_current_bar() {
    // Emptied before the widget is looked at, so that a bar without one stops being current too.
    uif_component *const menu_bar = std::exchange(current_bar, nullptr);
    const Widget widget = widget_of(menu_bar);
    if (!widget) return;
    XpMenuBarUnmanage(widget);
    XpDestroyMenuBar(widget);
    // The component and its class data survive. show_again makes a new widget only where this is
    // null, so a pointer left here would pass for a live widget.
    menu_bar->gdata->widget = nullptr;
}

uif_component *known_menu_bar(const char *name) {
    if (default_bar && u_strcmp(default_bar->name, name) == 0) return default_bar;
    uif_component *const instance = kovuif_instance_find_entity(name, nullptr, component_db::instances);
    // An instance of another class counts as unknown; make_menu_bar then checks the class of the
    // entity.
    return _uif_id_type_component(instance) == component_class::menu_bar ? instance : nullptr;
}

// A menu bar that was shown before.
void show_again(uif_component *menu_bar, uif_attr *attributes, int n) {
    // Goes straight to XpCreateMenuBar, so the class data from the first showing stays as it is.
    // If a condition fails, the bar has no new widget and _uif_load_menubar finds that out at its
    // end.
    const Widget main_window = widget_of(uif_get_main_window_id());
    if (menu_bar->gdata && !menu_bar->gdata->widget && main_window)
        menu_bar->gdata->widget = XpCreateMenuBar(main_window, menu_bar->name, menu_bar, attributes, n);
}

uif_component *make_menu_bar(const char *name, const uif_attr *attributes, int n) {
    const uif_component *const entity = uif_find_or_read_entity(name);
    if (entity && entity->class_id != component_class::menu_bar) {
        uif_warning(warning_type::error, "cannot create menubar: %s is the wrong type of component", name);
        return nullptr;
    }
    // uif_create_instance takes no class, so the class is set just before it.
    uif_set_creation_type(component_class::menu_bar);
    uif_component *const menu_bar = uif_create_instance(name, name, component_db::instances);
    if (!menu_bar) return nullptr;
    kovuif_attribute_add(menu_bar, attributes, n);
    _uif_create_menu_subcomponent(menu_bar, uif_get_main_window_id());
    return menu_bar;
}

} // namespace

uif_component *_uif_get_main_menubar() {
    return current_bar;
}
uif_component *_uif_get_default_menubar() {
    return default_bar;
}
uif_menubar_data *_uif_get_current_menubar_data() {
    return class_data_of<uif_menubar_data>(current_bar);
}
void _uif_set_current_menubar(uif_component *menu_bar) {
    current_bar = menu_bar;
}
void _uif_set_default_menubar(uif_component *menu_bar) {
    default_bar = menu_bar;
}

// Looks both cascades up afresh and may therefore run at every load; a cascade that is absent or
// refused leaves null.
void _uif_init_menubar_data(uif_menubar_data *data) {
    data->window_cascade = standard_cascade(data->menu_bar, "Window", attribute::no_window);
    data->help_cascade = standard_cascade(data->menu_bar, "Help", attribute::no_help);
}

void _uif_setup_standard_cascades(uif_menubar_data *data) {
    uif_component *const cascade = data->window_cascade;
    if (!cascade) return;
    // A bar keeps its callbacks while hidden and comes through here at each load. Without the
    // test, every return of the bar would add one more update.
    if (!has_callback(cascade, update_window_menu)) uif_id_add_callback(cascade, reason::activate, update_window_menu);
    _uif_clientmenu_update(cascade);
}

// Only a null name is refused. Other failures also return 0, so that result doesn't prove that the
// bar shows.
int _uif_load_menubar(const char *name, uif_attr *attributes, int n) {
    if (!name) return uif_refused;
    if (!uif_get_main_window_id()) return 0;
    if (current_bar && u_strcmp(current_bar->name, name) == 0) return 0;
    // The old bar goes before the new one is found or made: if make_menu_bar fails, no bar is
    // current.
    hide_current_bar();

    uif_component *menu_bar = known_menu_bar(name);
    if (menu_bar)
        show_again(menu_bar, attributes, n);
    else if (!(menu_bar = make_menu_bar(name, attributes, n)))
        return 0;
    _uif_log_window_create(menu_bar, 1);
    // show_again doesn't set this, and set_up needs it: _uif_clientmenu_update works on the data
    // of the current bar, not on its argument.
    current_bar = menu_bar;
    set_up(menu_bar);
    if (const Widget widget = widget_of(menu_bar))
        XpMenuBarManage(widget);
    else
        uif_warning(warning_type::error, "uif_load_menubar: menubar %s not created", name);
    return 0;
}

int _uif_load_default_menubar() {
    if (!default_bar) return uif_refused;
    return current_bar == default_bar ? 0 : _uif_load_menubar(default_bar->name);
}

Widget _uifMenuBarCreate(Widget parent, const char *name, uif_component *menu_bar, uif_attr *attributes, int n) {
    if (!menu_bar->class_data) menu_bar->class_data = new uif_menubar_data{menu_bar, nullptr, nullptr};
    const Widget widget = XpCreateMenuBar(parent, name, menu_bar, attributes, n);
    _uif_create_indirect_menus(widget);
    _uif_set_current_menubar(menu_bar);
    return widget;
}

// The widget stays with the other menu bars.
int _uifMenuBarDestroy(Widget widget, uif_component *menu_bar) {
    if (current_bar == menu_bar) current_bar = nullptr;
    if (default_bar == menu_bar) default_bar = nullptr;
    // Compared before the class data is deleted. If the shared widget holds the data of another
    // bar it is left alone, and the result is 0.
    const bool shows = XpGetMenuBarData(widget) == menu_bar->class_data;
    if (shows) XpDestroyMenuBar(widget);
    delete class_data_of<uif_menubar_data>(menu_bar);
    menu_bar->class_data = nullptr;
    return shows;
}
