// The menu Window: entries that arrange the client windows, then a button for each of the first nine, and an entry that
// opens the list of all when there are more. Entries of the application stand before these.
#include "base/memory_blocks.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/commands/standard_commands.h"
#include "uif/component_life.h"
#include "uif/component_values.h"
#include "uif/entities.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"
#include "uif/menus/entries.h"
#include "uif/menus/window_list.h"
#include "uif/texts.h"
#include "uif/xp_menus.h"
#include "uif/xp_windows.h"

#include <span>
#include <string>
#include <utility>

namespace {

// Up to nine, each number is a single digit, so one key can serve as its mnemonic.
constexpr std::size_t most_buttons = 9;

// Without a client area the span is empty, which spares the callers a test for null. It views the
// area's own container, so it mustn't be kept while clients come or go.
std::span<uif_component *const> client_windows() {
    const uif_clientarea_data *const area = _uif_get_clientarea_data();
    return area ? std::span(area->clients) : std::span<uif_component *const>();
}

// --- the entries that arrange windows ---

uif_word has_windows(uif_word, uif_word, uif_callback_info *) {
    return !client_windows().empty();
}

// Trails don't tell which windows the user has minimised: there may be none in a replay, and nothing to arrange then.
uif_word has_icons(uif_word, uif_word, uif_callback_info *) {
    return trail_mode() || XpWmIconifiedClients() > 0;
}

// Adding and updating both go by these rows. The is_active functions must not use their arguments,
// because update_arranging_entries passes zeros and a null info.
constexpr struct {
    menu_entry entry;
    const char *command;
    uif_callback_fn is_active;
} arranging_entries[] = {
    {{"Cascade", component_class::push_button, L"&Cascade", L"Cascade all windows"}, "WindowCascade", has_windows},
    {{"Tile", component_class::push_button, L"&Tile", L"Tile all windows"}, "WindowTile", has_windows},
    {{"Arrange", component_class::push_button, L"&Arrange Icons", L"Arrange all icons"}, "WindowArrange", has_icons},
};

void add_arranging_entries(uif_component *menu) {
    for (const auto &[entry, command_name, is_active] : arranging_entries) {
        // An entry that already has this name is kept, so an application can bring its own "Tile".
        if (find_child(menu, entry.name)) continue;
        uif_component *const button = _uif_add_btn_to_menu_low(menu, entry);
        if (!button) continue;
        // Where a command of that name exists, the button works through it and the command is told
        // how to find out whether it is active. Otherwise the button calls the standard function
        // itself.
        button->indirect_target = _uif_get_command_by_name(command_name);
        if (button->indirect_target)
            _uif_command_set_query_active(button->indirect_target, is_active, reason::activate, 0, 0);
        else
            uif_id_add_callback(button, reason::activate, standard_command_function(command_name), 0, 0, 1);
        _uif_create_menu_subcomponent(button, menu);
    }
}

void update_arranging_entries(const uif_component *menu) {
    for (const auto &row : arranging_entries)
        _uif_id_set_active(find_child(menu, row.entry.name), static_cast<int>(row.is_active(0, 0, nullptr)));
}

// --- the buttons of client windows ---

// The class data of these buttons. Their labels are drawn, with a mark.
struct client_button_data {
    // Both texts are copies that belong to the button; _uif_set_clntbtn_label replaces the label.
    // The client is not owned, and each update sets it anew.
    wchar_t *label, *mnemonic;
    uif_component *client;
};

// Class data has no type of its own, so the mark attribute tells these buttons from other
// components before the data is read as client_button_data. Null and unmarked buttons give null.
client_button_data *client_button_data_of(const uif_component *button) {
    const bool has_mark = button && has_resource(button, attribute::mark_kind);
    return has_mark ? class_data_of<client_button_data>(button) : nullptr;
}

uif_word show_client(uif_word, uif_word, uif_callback_info *info) {
    uif_show_client_window(client_button_data_of(info->component)->client);
    return 0;
}

// The number is a place in the list, not a window: "uifwinbtn_3" serves whichever client is third
// at the moment.
std::string button_name(std::size_t number) {
    return "uifwinbtn_" + std::to_string(number);
}

// "2 Ann's volume", the number alone for a window without a title.
std::wstring button_label(std::size_t number, const uif_component *client) {
    const std::wstring title = client_window_title(client);
    return std::to_wstring(number) + (title.empty() ? L"" : L' ' + title + L' ');
}

// Doubles each ampersand of the title, then puts a single one before the number. "3 R&D " has one
// at 3, becomes "3 R&&D ", and the search goes on at 5; the result is "&3 R&&D ". With a step of 1
// the search would find the inserted character again and never end.
std::wstring with_mnemonic(std::wstring label) {
    for (std::size_t place = 0; (place = label.find(L'&', place)) != std::wstring::npos; place += 2)
        label.insert(place, 1, L'&');
    return L'&' + label;
}

uif_component *add_client_button(uif_component *menu, std::size_t number, const std::wstring &label) {
    const std::string name = button_name(number);
    const std::wstring marked_label = with_mnemonic(label);
    uif_component *const button = _uif_add_btn_to_menu_low(
        menu, {name.c_str(), component_class::push_button, marked_label.c_str(), L"Select Window"});
    if (!button) return nullptr;
    // Must be there before client_button_data_of is asked about this button, or it would return
    // null.
    const uif_attr mark = attr(attribute::mark_kind, mark_kind::check);
    kovuif_attribute_add(button, &mark, 1);
    // Keeps the plain label, without the ampersands that the menu entry got. The client stays null
    // until update_client_buttons sets it right after this call.
    button->class_data =
        new client_button_data{copy_of_ws(label.c_str()), copy_of_ws(std::to_wstring(number).c_str()), nullptr};
    uif_id_add_callback(button, reason::activate, show_client, 0, 0, 1);
    _uif_create_menu_subcomponent(button, menu);
    return button;
}

// Buttons are made when first needed and later hidden, not removed. When five clients become
// three, buttons 1 to 3 get the present clients and labels, and 4 and 5 are hidden.
void update_client_buttons(uif_component *menu) {
    const std::span clients = client_windows();
    for (std::size_t number = 1; number <= most_buttons; number++) {
        uif_component *button = find_child(menu, button_name(number).c_str());
        if (number <= clients.size()) {
            uif_component *const client = clients[number - 1];
            const std::wstring label = button_label(number, client);
            if (!button) button = add_client_button(menu, number, label);
            client_button_data *const data = client_button_data_of(button);
            // Either no button could be made or a component of this name lacks the mark; both are
            // passed over.
            if (!data) continue;
            data->client = client;
            Xp_set_winmenu_pixmap(button, label.c_str(), client == _uif_get_clientstack_focus());
        }
        show_menu_entry(button, number <= clients.size());
    }
}

// --- the whole menu ---

constexpr char last_standard_entry[] = "LowSep";

void update_menu(uif_component *menu) {
    const int clients = static_cast<int>(client_windows().size());
    // This separator divides the application's entries from the standard ones, so it shows only if
    // there is a visible entry above it to divide off.
    show_menu_entry(find_child(menu, "TopSep"), _uif_menu_cont_vis_user_el(menu));
    update_arranging_entries(menu);
    show_menu_entry(find_child(menu, last_standard_entry), clients > 0);
    // Comes before add_window_list, so that the nine buttons are in the menu before "More" is
    // added. With ten clients "More" shows; back at nine it stays in the menu but is hidden.
    update_client_buttons(menu);
    if (clients > static_cast<int>(most_buttons)) add_window_list(menu);
    show_menu_entry(find_child(menu, "More"), clients > static_cast<int>(most_buttons));
    XpShowWindowMenu(menu, clients);
}

// Without client windows only the application's entries are of use; before the menu was made it may have some.
bool is_of_use(const uif_component *cascade) {
    if (!client_windows().empty()) return true;
    if (const uif_component *const menu = menu_of(cascade)) return _uif_menu_cont_vis_user_el(menu);
    // standard_cascade gives a cascade without a reference its own name. "Window" referring to
    // "Window" thus means that the application named no menu, and the button is of no use yet.
    return referenced_menu(cascade) != cascade->name;
}

} // namespace

// Adds the parts in the order in which they are to stand. "LowSep" comes last and also marks the
// menu as complete: _uif_clientmenu_update fills only a menu that has it.
uif_component *_uif_create_win_submenu(uif_component *cascade) {
    if (!_uif_get_current_menubar_data()) return nullptr;
    uif_component *const menu = _uif_cascademenu_create(cascade);
    if (!menu) return nullptr;
    add_separator_once(menu, "TopSep");
    add_arranging_entries(menu);
    add_separator_once(menu, last_standard_entry);
    _uif_clientmenu_update(cascade);
    return menu;
}

// The argument is ignored; the cascade is that of the current bar, and -1 means there is none. The
// cascade's active state is set even if its menu isn't made yet.
int _uif_clientmenu_update(uif_component *) {
    const uif_menubar_data *const data = _uif_get_current_menubar_data();
    if (!data || !data->window_cascade) return -1;
    uif_component *const menu = menu_of(data->window_cascade);
    if (menu && find_child(menu, last_standard_entry)) update_menu(menu);
    _uif_id_set_active(data->window_cascade, is_of_use(data->window_cascade));
    return 0;
}

// Returns 1 only if the text changed. The new copy is made before the old text is released, so
// label may point into the old one.
int _uif_set_clntbtn_label(uif_component *button, const wchar_t *label) {
    client_button_data *const data = client_button_data_of(button);
    if (!data || !label || std::wcscmp(data->label, label) == 0) return 0;
    rlsmem(std::exchange(data->label, copy_of_ws(label)));
    return 1;
}

// Lends the button's own texts, which the caller must not release. The label is good only until
// _uif_set_clntbtn_label replaces it; for other buttons both results are null.
void _uif_get_menuelement_label(const uif_component *button, wchar_t **label, wchar_t **mnemonic) {
    const client_button_data *const data = client_button_data_of(button);
    *label = data ? data->label : nullptr;
    *mnemonic = data ? data->mnemonic : nullptr;
}
