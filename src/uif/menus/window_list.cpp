/*
 * Lets the user pick a client window from a list and brings that window to the front.
 * add_window_list makes the dialog's entity when it is first needed and adds a menu entry that
 * refers to it. Each activation of the entry fills the list again and keeps the clients in the
 * same order as the rows, so a selected position is also an index into listed_clients. A window
 * may close while the dialog is open, so uif_show_client_window looks for it among the present
 * clients before it uses it.
 */
#include "uif/menus/window_list.h"

#include "uif/attributes.h"
#include "uif/calls.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/entities.h"
#include "uif/menus.h"
#include "uif/menus/entries.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/xp_windows.h"

#include <algorithm>

namespace {

constexpr char dialog[] = "stdlist", list[] = "client_list";

// The client windows that the dialog shows, in its order; some may be gone when the user chooses.
std::vector<uif_component *> listed_clients;

uif_component *make_entity() {
    const uif_attr of_dialog[] = {
        attr(attribute::title, uif_xlate_wstr(L"Select Window")),
        attr(attribute::ok_button, 0),
        attr(attribute::cancel_button, 0),
    };
    const uif_attr of_list[] = {
        attr(attribute::width, 300),
        attr(attribute::attach_left_to_form, 0),
        attr(attribute::attach_right_to_form, 0),
        attr(attribute::attach_top_to_form, 0),
        attr(attribute::attach_bottom_to_form, 0),
        attr(attribute::no_label, 0),
        attr(attribute::visible_item_count, 10),
    };
    uif_component *const entity =
        kovuif_resource_create(dialog, component_class::popup, of_dialog, std::size(of_dialog));
    kovuif_component_add(entity, list, component_class::list, of_list, std::size(of_list));
    // Only a completed entity is returned. On null, add_window_list leaves the menu without the
    // entry.
    if (kovuif_resource_complete(entity)) return entity;
    uif_warning(warning_type::message, "Unable to create More Windows popup resource %s\n", dialog);
    return nullptr;
}

uif_word choose_window(uif_word, uif_word, uif_callback_info *info) {
    int *positions = nullptr;
    if (uif_list_get_selections(dialog, list, &positions) < 1) return 0;
    // A negative position becomes a huge std::size_t, so one comparison rejects both ends: with
    // three clients, -1 fails just as 3 does.
    const std::size_t chosen = positions[0];
    if (chosen < listed_clients.size()) uif_show_client_window(listed_clients[chosen]);
    // This callback serves the list and "ok"; only an activation in the list removes the dialog
    // here.
    if (info->component->class_id == component_class::list) uif_remove_window(dialog);
    return 0;
}

// The entry has just opened the dialog.
uif_word fill_dialog(uif_word, uif_word, uif_callback_info *) {
    // A copy, so that rows and clients still match when windows open or close later.
    listed_clients = _uif_get_clientarea_data()->clients;
    std::vector<std::wstring> titles;
    std::ranges::transform(listed_clients, std::back_inserter(titles), client_window_title);
    std::vector<const wchar_t *> texts;
    // The pointers lead into titles, which must be complete by now and outlive the call that sets
    // the entries.
    for (const std::wstring &title : titles)
        texts.push_back(title.c_str());
    uif_set_callback(dialog, "ok", choose_window);
    uif_set_callback(dialog, list, choose_window);
    uif_set_selection_policy(dialog, list, selection_policy::single);
    uif_list_set_entries(dialog, list, static_cast<int>(texts.size()), texts.data());
    return 0;
}

} // namespace

std::wstring client_window_title(const uif_component *client) {
    const auto *const data = class_data_of<uif_client_data>(client);
    return data ? data->window_title : std::wstring();
}

void add_window_list(uif_component *menu) {
    if (find_child(menu, "More")) return;
    if (!kovuif_resource_find_entity(dialog) && !make_entity()) return;
    uif_component *const entry = _uif_add_btn_to_menu_low(
        menu, {"More", component_class::popup_button, L"&More Windows...", L"Displays list of windows"});
    if (!entry) return;
    // Has to spell the same name as dialog, in wide characters.
    const uif_attr opened = attr(attribute::reference_entity, L"stdlist");
    kovuif_attribute_add(entry, &opened, 1);
    _uif_create_menu_subcomponent(entry, menu);
    uif_id_add_callback(entry, reason::activate, fill_dialog, 0, 0, 1);
}

void uif_show_client_window(uif_component *client) {
    const uif_clientarea_data *const area = _uif_get_clientarea_data();
    // Compares addresses only, so a client that is already gone isn't touched.
    if (!area || std::ranges::count(area->clients, client) == 0) return;
    uif_attr attributes[] = {
        attr(attribute::make_current, 1),
        attr(attribute::deiconify, 1),
        attr(attribute::raise, 1),
    };
    uif_id_modify_component(client, attributes, std::size(attributes));
    _uif_client_activate(client);
}
