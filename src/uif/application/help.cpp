/*
 * Shows short help texts in the main window and asks the documentation browser for pages. The
 * short texts go through the main window's help_text attribute when a component is entered or
 * armed, and are taken back when it is left or disarmed. The component entered last is remembered,
 * so that its text can be shown again while it is still the one pointed at.
 */
#include "uif/help.h"

#include "base/formatter.h"
#include "files/channel/help_link.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/component_values.h"
#include "uif/components/component_watch.h"
#include "uif/windows.h"

#include <cstring>

// --- short texts in the main window ---

static component_watch pointed_at;

static void show(const wchar_t *text) {
    modify_attribute(uif_get_main_window_id(), attribute::help_text, text);
}

void _uif_display_help_text(uif_component *component, int kind) {
    if (!component) return;
    switch (kind) {
    case help_display::enter:
        pointed_at = component;
        if (component->help_text) show(component->help_text);
        break;
    case help_display::leave:
        pointed_at = nullptr;
        if (component->help_text) show(nullptr);
        break;
    // The text may be gone by now; null is then shown, just as on leaving.
    case help_display::again:
        if (component == pointed_at) show(component->help_text);
    }
}

uif_word uif_arm_cb(uif_word button, uif_word, uif_callback_info *) {
    if (const wchar_t *const text = word_as<uif_component *>(button)->help_text) show(text);
    return 1;
}

uif_word uif_disarm_cb(uif_word button, uif_word, uif_callback_info *) {
    if (word_as<uif_component *>(button)->help_text) show(L" ");
    return 1;
}

// --- pages in the documentation browser ---

static uif_word show_help_of_window(uif_word, uif_word, uif_callback_info *info) {
    const auto *const key = resource_as<const wchar_t *>(info->component->top_window, attribute::help_key);
    // A window without a help key ends here too, because a null key is answered with 0.
    if (!uif_display_lumidex_help(key)) uif_popup_window("helperror2", "hlperr");
    return 1;
}

void _uif_load_std_help(uif_component *button) {
    uif_id_add_callback(button, reason::activate, show_help_of_window, 0, 0, 1);
}

template <class... Arguments> static int send(const char *format, const Arguments &...arguments) {
    constexpr std::size_t longest = 255;
    // The help application's name fills the first %s, so a format has one place more than the
    // arguments given.
    const char *const request = kov_sprintf(nullptr, format, kov_get_help_application_name(), arguments...);
    // A longer request is given up, not cut: 255 characters are sent, 256 are not.
    return request && std::strlen(request) <= longest && send_lumidex_reference(request);
}

int uif_display_lumidex_help(const wchar_t *key) {
    return key && can_use_lumidex() && send("!%s!%ws!%ws!", key, L"");
}

int uif_display_lumidex_mode(const char *mode) {
    return mode && can_use_lumidex() && send("!%s!%s!", mode);
}
