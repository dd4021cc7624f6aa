// The menu Help: entries that ask the documentation browser, and those that the application adds for its own commands.
// Entries of the application's menu stand before these.
#include "uif/help.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/calls.h"
#include "uif/commands.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"
#include "uif/menus/entries.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <optional>

namespace {

// --- standard entries ---

uif_word show_contents(uif_word, uif_word, uif_callback_info *) {
    return uif_display_lumidex_help(L"helpcontents");
}

uif_word search_help(uif_word, uif_word, uif_callback_info *) {
    return uif_display_lumidex_mode("search");
}

uif_word explain_help(uif_word, uif_word, uif_callback_info *) {
    return uif_display_lumidex_mode("help");
}

constexpr struct {
    menu_entry entry;
    uif_callback_fn callback;
} standard_entries[] = {
    {{"Contents", component_class::push_button, L"&Contents", L"Displays online information contents"}, show_contents},
    {{"Search", component_class::popup_defer, L"&Search for Help on", L"Displays online information options"},
     search_help},
    {{"How", component_class::push_button, L"&How To Use Help", L"Displays online information for using Help"},
     explain_help},
};

void add_standard_entries(uif_component *menu) {
    for (const auto &[entry, callback] : standard_entries) {
        uif_component *const button = find_child(menu, entry.name) ? nullptr : _uif_add_btn_to_menu_low(menu, entry);
        if (!button) continue;
        uif_id_add_callback(button, reason::activate, callback, 0, 0, 1);
        _uif_create_menu_subcomponent(button, menu);
    }
}

// --- entries for commands ---

uif_component *add_command_entry(uif_component *menu, const menu_entry &entry, const char *command) {
    uif_component *const button = find_child(menu, entry.name) ? nullptr : _uif_add_btn_to_menu_low(menu, entry);
    if (!button) return nullptr;
    button->indirect_target = _uif_get_command_by_name(command);
    _uif_create_menu_subcomponent(button, menu);
    return button;
}

void add_about(uif_component *menu) {
    std::wstring label = uif_xlate_wstr(L"&About");
    label += L' ' + to_wide(uif_application_name());
    wcnvrt_to_upper(label.c_str() + label.rfind(L' '), label.data() + label.rfind(L' '));
    add_command_entry(menu, {"About", component_class::popup_defer, label.c_str(), L"Displays version information"},
                      "HelpAbout");
}

struct help_button {
    std::string command;
    std::optional<std::wstring> label, description; // without a label it doesn't show
};
std::vector<help_button> help_buttons;

const wchar_t *text_of(const std::optional<std::wstring> &text) {
    return text ? text->c_str() : nullptr;
}

std::optional<std::wstring> optional_text(const wchar_t *text) {
    return text ? std::optional<std::wstring>(text) : std::nullopt;
}

void add_help_buttons(uif_component *menu) {
    for (const help_button &row : help_buttons) {
        const char *const name = row.command.c_str();
        uif_component *const button = add_command_entry(
            menu, {name, component_class::popup_defer, text_of(row.label), text_of(row.description)}, name);
        if (button && !row.label) show_menu_entry(button, false);
    }
}

// --- help about the window that the user works in ---

uif_word show_focus_help(uif_word, uif_word, uif_callback_info *) {
    const uif_component *const client = _uif_get_clientstack_focus();
    if (!client) return uif_display_lumidex_help(to_wide(uif_application_name()).c_str());
    const auto *const key = resource_as<const wchar_t *>(client, attribute::help_key);
    return key && uif_display_lumidex_help(key);
}

void let_command_show_focus_help() {
    uif_component *const command = _uif_get_command_by_name("HelpFocus");
    if (command && !_uif_id_has_callback(command, reason::activate, 1))
        uif_id_add_callback(command, reason::activate, show_focus_help, 0, 0, 1);
}

uif_component *find_help_button(const char *name) {
    const uif_menubar_data *const data = _uif_get_current_menubar_data();
    const uif_component *const menu = data && data->help_cascade ? menu_of(data->help_cascade) : nullptr;
    return find_child(menu, name);
}

} // namespace

uif_component *_uif_create_help_submenu(uif_component *cascade) {
    if (!_uif_get_current_menubar_data()) return nullptr;
    uif_component *const menu = _uif_cascademenu_create(cascade);
    if (!menu) return nullptr;
    if (_uif_menu_cont_vis_user_el(menu)) add_separator_once(menu, "HelpSep");
    add_standard_entries(menu);
    add_separator_once(menu, "AboutSep");
    add_about(menu);
    add_help_buttons(menu);
    let_command_show_focus_help();
    return menu;
}

int uif_create_help_button(const char *command) {
    if (!_uif_get_command_by_name(command)) {
        uif_warning(warning_type::error, "uif_add_help_button: name must be a command %s", command);
        return uif_refused;
    }
    help_buttons.push_back({command, std::nullopt, std::nullopt});
    return 0;
}

int uif_label_help_button(const char *name, const wchar_t *label, const wchar_t *description) {
    if (uif_component *const button = find_help_button(name)) {
        uif_set_value(button->top_window->name, name, label);
        rlsmem(button->help_text);
        button->help_text = copy_of_ws(description);
        show_menu_entry(button, true);
        return 0;
    }
    const auto row = std::ranges::find(help_buttons, name, &help_button::command);
    if (row == help_buttons.end()) return uif_refused;
    row->label = optional_text(label);
    row->description = optional_text(description);
    return 0;
}

int uif_hide_help_button(const char *name) {
    uif_component *const button = find_help_button(name);
    show_menu_entry(button, false);
    return button ? uif_done : uif_refused;
}
