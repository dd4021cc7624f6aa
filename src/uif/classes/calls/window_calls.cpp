// An application's windows and its place in the flow of events: which window is current, messages to itself, timers.
#include "base/formatter.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/busy.h"
#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/commands.h"
#include "uif/component_life.h"
#include "uif/instances.h"
#include "uif/menus.h"
#include "uif/trail.h"
#include "uif/windows.h"
#include "uif/xp_app.h"
#include "uif/xp_menus.h"
#include "uif/xp_windows.h"

#include <cstring>
#include <memory>

namespace {
// What a timer needs to call the application and to start again. While the timer is pending only
// Xt holds the record; at other times a unique_ptr owns it.
struct uif_timeout {
    uif_timeout_fn function;
    void *data;
    int interval; // in milliseconds
    int freeze;
};
} // namespace

static int start(std::unique_ptr<uif_timeout> timeout);

// Xt calls this when the time has come.
static void _uif_timeout_CB(void *record, unsigned long *) {
    // Takes back what start released. The record is freed at the end of this call unless start
    // hands it to a new timer.
    std::unique_ptr<uif_timeout> timeout(static_cast<uif_timeout *>(record));
    if (timeout->freeze) uif_freeze();
    const int again = timeout->function(timeout->data);
    if (timeout->freeze) uif_thaw(0);
    // Only a result of exactly 1 repeats the timer. The new interval begins after the function has
    // returned, so with 1000 milliseconds and a function that takes 200, the calls are about 1200
    // apart.
    if (again == 1) start(std::move(timeout));
    // The function may have asked for windows to be opened or removed; such requests wait in
    // lists, as in _uif_id_remove_window, and are carried out here once it has returned.
    _uif_process_navigate_list();
    uif_process_create_list();
    uif_process_destroy_list();
}

// 0, or 4 when there can be no more timers.
static int start(std::unique_ptr<uif_timeout> timeout) {
    // On failure the unique_ptr still owns the record and frees it.
    if (!XpAddTimeout(_uif_timeout_CB, timeout.get(), timeout->interval)) return uif_refused;
    timeout.release(); // the timer has it until it ends
    return 0;
}

int uif_add_timeout(uif_timeout_fn function, void *data, int milliseconds, int freeze) {
    if (!function) return uif_refused;
    // A negative time is raised to 0, which makes the timer due at once.
    return start(std::make_unique<uif_timeout>(uif_timeout{function, data, std::max(milliseconds, 0), freeze}));
}

void uif_flush() {
    xpflush();
}

int uif_notify(const char *name) {
    constexpr std::size_t longest = 19;
    if (!name) return uif_refused;
    // A longer name is sent all the same, cut to 19 characters, but the caller gets uif_refused:
    // of a name with 25 characters the first 19 go out.
    const std::string sent(name, strnlen(name, longest));
    return XpNotify(sent.c_str()) && sent == name ? uif_done : uif_refused;
}

int uif_raise_window(const char *name) {
    uif_component *window = kovuif_instance_find_entity(name, nullptr, component_db::instances);
    if (!window) {
        uif_warning(warning_type::error, "uif_raise: Invalid window name %s", name);
        return uif_refused;
    }
    // Only windows of the class client are raised; others get a warning.
    if (window->class_id == component_class::client) return set_attributes(window, {attr(attribute::raise, 1)});
    uif_warning(warning_type::warning, "uif_raise: Invalid window type %s", name);
    return uif_refused;
}

int uif_remove_window(const char *name) {
    // The window's name stands for the component too, which finds the window itself.
    uif_component *window = live_component(name, name);
    if (!window) {
        uif_warning(warning_type::warning, "uif_remove_window: Invalid device type %s", name);
        return uif_refused;
    }
    if (!_uif_id_is_uif_defined(window)) return _uif_id_remove_window(window);
    uif_warning(warning_type::warning, "uif_remove_window: Window %s uif_defined", name);
    return uif_refused;
}

int uif_remove_popup(const char *name) {
    return uif_remove_window(name);
}

int _uif_id_remove_window(uif_component *window) {
    if (!window) return uif_refused;
    // Reuse is assumed unless the attribute says otherwise. A blocking popup is then destroyed at
    // once; any other window is put on the list that uif_process_destroy_list works off, for
    // instance at the end of _uif_timeout_CB.
    int reuse = 1;
    get_attribute(window, attribute::popup_reuse, &reuse);
    if (_uif_is_blocking_popup(window) && reuse)
        uif_destroy_entity(window->name);
    else
        uif_id_add_to_destroy_list(window);
    return 0;
}

// Hands out the components' own names, not copies. Without a component both become null, and
// without a top window just the window's name does.
static void store_names(const uif_component *component, char **window, char **name) {
    if (window) *window = component && component->top_window ? component->top_window->name : nullptr;
    if (name) *name = component ? component->name : nullptr;
}

uif_component *uif_get_current_component(char **window, char **component) {
    uif_component *current = uif_get_CB_component();
    store_names(current, window, component);
    return current;
}

int uif_query_callback(uif_callback_info *info, char **window, char **component, int *reason) {
    if (!info) return uif_refused;
    // The reason is stored even when the info has no component and the call is refused.
    if (reason) *reason = info->reason;
    if (!info->component) return uif_refused;
    store_names(info->component, window, component);
    return 0;
}

char *uif_get_focus_popup() {
    const uif_component *popup;
    // While a macro runs, the popup is the one that blocks; otherwise it is the window of the
    // component whose callback is running, provided that this is a popup.
    if (_uif_is_macro_running()) {
        popup = XpGetBlockingComponent();
    } else {
        const uif_component *current = uif_get_CB_component();
        popup = current ? current->top_window : nullptr;
        if (popup && popup->class_id != component_class::popup) popup = nullptr;
    }
    return popup ? popup->name : nullptr;
}

char *uif_last_application_window() {
    const uif_component *client = _uif_get_clientstack_focus();
    return client ? client->name : nullptr;
}

char *uif_get_current_window() {
    char *popup = uif_get_focus_popup();
    // An open popup goes before the application window; null when there is neither.
    return popup ? popup : uif_last_application_window();
}

int uif_reload_menu(const char *menu, const char *window, const char *cascade, uif_attr *attributes, int n) {
    if (!menu || !cascade) return uif_refused;
    // Without a window the menu is set for the cascade by name alone, and the attributes aren't
    // used.
    return window ? _uif_load_menu(menu, window, cascade, attributes, n) : _uif_set_cascade_menu(cascade, menu);
}

int uif_debug_mode(int on) {
    return XpSetDebugMenus(on);
}

int uif_trail_app_version() {
    int version, number;
    uif_trl_input_versions(&version, &number);
    // Both numbers have to be fetched together, though only the second is wanted.
    return number;
}

void _uif_print_version() {
    kov_printf("Uif version %s\n", "U-03-45");
}
