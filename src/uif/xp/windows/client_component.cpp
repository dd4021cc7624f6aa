// The component class Client, and the framework's list of client windows.
#include "uif/appearance.h"
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"
#include "uif/menus.h"
#include "uif/trail.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/windows/client.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"

#include <algorithm>
#include <cstdio>
#include <span>

// The focus may name a component that is not in the list, so readers go through
// _uif_get_clientstack_focus.
static uif_clientarea_data client_list;

void _uif_init_clientarea_data() {
    client_list = {};
}
uif_clientarea_data *_uif_get_clientarea_data() {
    return &client_list;
}

// --- what a component says about its window ---

static const wchar_t *text_or_null(const std::wstring &text) {
    // The pointer belongs to the string and holds until that is changed or destroyed.
    return text.empty() ? nullptr : text.c_str();
}

// The class is checked before the class data are taken for those of a client, so callers may pass
// null or a component of another class and get null.
static uif_client_data *data_of(const uif_component *client) {
    return client && client->class_id == component_class::client ? class_data_of<uif_client_data>(client) : nullptr;
}

const wchar_t *_uif_client_windowtitle(uif_component *component) {
    const uif_client_data *data = data_of(component);
    return data ? text_or_null(data->window_title) : nullptr;
}

// Without an icon title the window title serves, and without that the result is null.
const wchar_t *_uif_client_icontitle(uif_component *component) {
    const uif_client_data *data = data_of(component);
    return data && !data->icon_title.empty() ? data->icon_title.c_str() : _uif_client_windowtitle(component);
}

Pixmap _uif_client_iconimage(Widget widget, uif_component *component) {
    const uif_client_data *data = data_of(component);
    return data && !data->icon_image.empty() ? _uif_get_button_pixmap(widget, data->icon_image.c_str()) : 0;
}

// Answers for two font attributes and looks them up in the resources kept with the component; null
// for another attribute or for a component that is no client.
XmFontList _uif_client_font(uif_component *component, int font) {
    if (!data_of(component) || (font != attribute::user_font && font != attribute::label_font)) return nullptr;
    const auto attributes = xar_elements(component->resources);
    return _uif_extract_font_list(font, attributes.data(), static_cast<int>(attributes.size()));
}

// --- the focus and the list ---

static void load_menu_bar(const uif_component *client) {
    // A null client has no data and so ends at the default menu bar, which _uif_no_clients_focus
    // relies on.
    const uif_client_data *data = data_of(client);
    if (data && !data->menubar_name.empty())
        _uif_load_menubar(data->menubar_name.c_str());
    else
        _uif_load_default_menubar();
}

static void show_focus(uif_component *client) {
    // Stored before the two calls, so that code which asks for the focus meanwhile finds the new
    // one.
    client_list.focus = client;
    load_menu_bar(client);
    _uif_clientmenu_update(client);
}

// Returns 1 when the focus has changed. The early return spares loading the same menu bar again.
// The application is not told here; _uif_client_activate does that.
int _uif_set_clientstack_focus(uif_component *client) {
    if (client == client_list.focus) return 0;
    show_focus(client);
    return 1;
}

// _uif_client_activate sets the focus without looking at the list, and a window can become current
// before _uif_manage_client has listed it. Such a focus is answered with null.
uif_component *_uif_get_clientstack_focus() {
    return std::ranges::count(client_list.clients, client_list.focus) ? client_list.focus : nullptr;
}

// The menu bar may be that of a window that went while a popup kept the next one from being told of its focus.
void _uif_no_clients_focus() {
    // Goes straight to show_focus: _uif_set_clientstack_focus would return early when the focus is
    // null already, and the old menu bar would stay.
    show_focus(nullptr);
}

int _uif_client_activate(uif_component *client) {
    if (!data_of(client)) return 0;
    _uif_set_clientstack_focus(client);
    // The callback comes last and the client is not touched after it, as the application may close
    // the window in it.
    return uif_id_callback(client, reason::activate);
}

void _uif_print_clientstack() {
    const auto &clients = client_list.clients;
    std::fprintf(stderr, "\nUIF Client Stack: %d active clients", static_cast<int>(clients.size()));
    for (std::size_t i = 0; i < clients.size(); i++) {
        // A client without a title is left out but keeps its number, so the numbers agree with
        // that of the focus below. With two clients and the focus on the second, the index 1 is
        // printed as Client 2.
        if (const wchar_t *title = _uif_client_windowtitle(clients[i]))
            std::fprintf(stderr, "\nClient %d : Title %s", static_cast<int>(i) + 1, xp_narrow(title).c_str());
    }
    const auto focus = std::ranges::find(clients, client_list.focus);
    if (!client_list.focus)
        std::fputs("\nNo current focus set", stderr);
    else if (focus != clients.end())
        std::fprintf(stderr, "\nCurrent Focus: Client %d", static_cast<int>(focus - clients.begin()) + 1);
    else
        std::fputs("\nError: Current Focus Client not in stack", stderr);
}

// --- operations of the class ---

// Where the component keeps a text that concerns the window, not its widgets; null for other attributes.
static std::wstring *kept_text(uif_client_data *data, int id) {
    switch (id) {
    case attribute::title:
        return &data->window_title;
    case attribute::icon_title:
        return &data->icon_title;
    case attribute::image:
        return &data->icon_image;
    default:
        return nullptr;
    }
}

// A null value clears the text, since a string cannot be assigned from a null pointer.
static void keep(std::wstring *text, const uif_attr &attribute) {
    const auto *value = attr_value<const wchar_t *>(attribute);
    *text = value ? value : L"";
}

// Sorts the attributes: texts and the name of the menu bar stay with the component, the rest goes
// to the window. The class data are attached before XpCreateClient, so that the titles can be
// asked for while the window is made. _uif_destroy_client frees them.
Widget _uif_create_client(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *data = new uif_client_data();
    data->component = component;
    component->class_data = data;
    std::vector<uif_attr> for_window;
    for (const uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        if (std::wstring *text = kept_text(data, attribute.id))
            keep(text, attribute);
        else if (attribute.id == attribute::use_menu_bar)
            data->menubar_name = xp_name(attr_value<const wchar_t *>(attribute));
        else
            for_window.push_back({attribute.id, attribute.value, 0});
    }
    return XpCreateClient(parent, name, component, for_window.data(), static_cast<int>(for_window.size()));
}

// Stores new titles first, then passes the whole list on, titles included, so XpModifyClient can
// already read the new texts from the component.
int _uif_modify_client(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    uif_client_data *data = data_of(component);
    for (const uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        if (data && (attribute.id == attribute::title || attribute.id == attribute::icon_title))
            keep(kept_text(data, attribute.id), attribute);
    }
    return XpModifyClient(component, widget, attributes, n);
}

int _uif_inquire_client(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    int result = 1;
    for (uif_attr &inquiry : std::span(attributes, static_cast<std::size_t>(n))) {
        if (inquiry.id == attribute::shell_window)
            attr_answer<Window>(inquiry, XpGetShellWindow());
        else
            result &= Xp_standard_inquire(component, widget, &inquiry, 1);
    }
    // One failed inquiry makes the result 0, as in 1 & 0 & 1, but those after it are still
    // answered.
    return result;
}

// Cuts the stored title itself at its first line break: "Orders\nopen" becomes "Orders".
static void check_title(std::wstring *title, const char *kind, const uif_component *component) {
    const std::size_t end = title->find(L'\n');
    if (end == std::wstring::npos) return;
    title->resize(end);
    uif_warning(warning_type::warning, "<CR> in %s title for %s (truncated)", kind, component->name);
}

int _uif_manage_client(Widget widget, uif_component *) {
    uif_client_data *data = XpGetClientUserData(widget);
    if (!data) return 0;
    uif_component *component = data->component;
    check_title(&data->window_title, "window", component);
    check_title(&data->icon_title, "icon", component);
    if (data->window_title.empty()) {
        if (uif_get_debug_level() != 0)
            uif_warning(warning_type::warning, "Device has no window title: %s", component->name);
        else
            data->window_title = L" ";
    }
    _uif_set_default_button(component);
    const component_watch watch(component); // the application hears that the window is current, and may close it
    // If the component went meanwhile, its data were deleted with it, so neither may be used
    // below.
    if (!XpManageClient(widget) || !watch) return 0;

    // Managing a window that is listed already must not list it twice.
    if (!data->on_stack) {
        _uif_log_window_create(component, 1);
        client_list.clients.push_back(component);
        data->on_stack = true;
    }
    _uif_clientmenu_update(component);
    return 1;
}

int _uif_unmanage_client(Widget widget, uif_component *) {
    uif_client_data *data = XpGetClientUserData(widget);
    if (!data) return 0;
    // The list, the focus and on_stack are settled before XpUnmanageClient, because the
    // application may act on them from within that call.
    std::erase(client_list.clients, data->component);
    if (client_list.clients.empty()) {
        _uif_no_clients_focus();
    } else {
        // The menu bar stays as it is here; loading the default one would only last until the next
        // window gets the focus.
        if (client_list.focus == data->component) client_list.focus = nullptr; // another window gets it soon
        _uif_clientmenu_update(data->component);
    }
    data->on_stack = false;
    const int result = XpUnmanageClient(widget); // makes another window current, and the application may close this one
    // The list is tested again, as the application may have closed more windows during the call.
    // The data are not used any more at this point.
    if (trail_mode() && !client_list.clients.empty()) _uif_set_clientstack_focus(XpGetTopClient());
    return result;
}

int _uif_destroy_client(Widget widget, uif_component *) {
    uif_client_data *data = XpGetClientUserData(widget);
    if (!data) return 0;
    if (data->on_stack) _uif_unmanage_client(widget);
    const int result = XpDestroyClient(widget);
    // Detached before the deletion, so that the component keeps no pointer to freed data.
    data->component->class_data = nullptr;
    delete data;
    return result;
}
