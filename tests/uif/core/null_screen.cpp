// The screen of the stand-in for the widget layer: the application, its main window, menus, popups and client windows.
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/class_data.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/core/null_widget.h"
#include "uif/core/null_widgets.h"
#include "uif/instances.h"
#include "uif/menus.h"
#include "uif/trail.h"
#include "uif/xp.h"

#include <algorithm>
#include <deque>

using namespace null_widgets;

namespace {

// One state for the whole test program, zero at the start: no display, no menu bar, no clients. It
// isn't reset between tests, so what one leaves open the next one finds.
struct {
    bool is_open;
    int cursor;
    std::vector<uif_component *> blocking; // popups, the topmost last
    // The only menu bar widget, made with the main window and lent to each menu bar component in
    // turn; menu_bar_data is the class data of the present one.
    Widget menu_bar;
    void *menu_bar_data;
    uif_clientarea_data clients;
} screen;

// Work for the main loop, first in, first out; tests add to it with later and timers with
// XpAddTimeout.
std::deque<std::function<void()>> events;
std::deque<std::string> messages; // of other programs
std::deque<int> step_choices;

// Thrown when the loop asks for an event and none is left, as waiting for a user would never end
// here.
struct end_of_events {};

bool take_message() {
    if (messages.empty()) return false;
    // The name is copied and taken off the queue before the callback runs, because the callback
    // may itself send or take messages.
    const std::string name = messages.front();
    messages.pop_front();
    _uif_main_notify_CB(name.c_str());
    return true;
}

} // namespace

void null_widgets::later(std::function<void()> event) {
    events.push_back(std::move(event));
}

// Returns when uif_main_loop ends by itself or when the events run out. In the second case the
// exception also leaves loops nested inside, such as one waiting for a popup that nobody answers.
void null_widgets::run_main_loop() {
    try {
        uif_main_loop();
    } catch (end_of_events) {
    }
}

void null_widgets::choose_steps(std::vector<int> choices) {
    // Replaces choices that an earlier call left unused.
    step_choices.assign(choices.begin(), choices.end());
}

// --- uif/xp_app.h ---

int XpInitialize(int *, char **, const char *application_class, const char *title) {
    note("open display", std::string(application_class) + " \"" + title + "\"");
    // Sets the flag and returns it as 1; XpGetDisplay gives null until this has happened.
    return screen.is_open = true;
}
int XpRealizeTopShell() {
    note("realize shell");
    return 1;
}
int XpMapTopShell() {
    note(_uif_is_mapped() ? "map shell" : "unmap shell");
    return _uif_is_mapped();
}
void XpRaiseTopShell() {}
void XpFocusTopShell() {}
Display *XpGetDisplay() {
    // The address only has to differ from null. It doesn't point to a Display and must not be used
    // as one.
    return screen.is_open ? reinterpret_cast<Display *>(&screen) : nullptr;
}
void XpProcessUserEvent() {
    // Messages go before events, and one call handles exactly one of them.
    if (take_message()) return;
    if (events.empty()) throw end_of_events();
    // Moved out and removed before it is called: the event may queue others or run a nested loop,
    // which must not meet the same event again.
    const auto event = std::move(events.front());
    events.pop_front();
    event();
}
int XpIgnoreEvents() {
    int count = 0;
    // Handles the messages, including those that arrive meanwhile, and returns how many there
    // were. Queued events stay for later.
    while (take_message())
        count++;
    return count;
}
int XpClearEventQueue() {
    // Leaves a note only; what later has queued is not dropped.
    note("drop input");
    return 1;
}
void xpflush() {}
int XpBeep() {
    note("beep");
    return 1;
}
int XpAddTimeout(xp_timeout_fn function, void *data, unsigned long) {
    unsigned long timer = 0;
    // The delay is ignored: the function runs once, when its turn in the queue comes. mutable is
    // needed to pass the address of the captured timer, and that address holds only during the
    // call.
    events.push_back([=]() mutable { function(data, &timer); });
    return 1;
}
int XpWaitForStepEvent() {
    // Without a prepared choice, stepping simply goes on.
    if (step_choices.empty()) return step_choice::go_on;
    const int choice = step_choices.front();
    step_choices.pop_front();
    return choice;
}
int XpRemoveStepBox() {
    return 0;
}
int XpNotify(const char *text) {
    messages.push_back(text);
    return 1;
}
int XpGetNotifyEvent(unsigned long) {
    // Takes a waiting message at once and doesn't wait for the given time; the result is 0 if
    // there is none.
    return take_message();
}
int XpEndTrailMode(int value) {
    note("end trail mode");
    return value;
}

// --- uif/xp_drawing.h ---

int XpAllocColor(int, const wchar_t *, const int *, int **pixel) {
    *pixel = getmem_records<int>();
    return 1;
}
XmFontList XpGetFontByNameStr(const char *) {
    // Every font name gets the same non-null list, whose one element stays null.
    static __XmRenderTableRec *font;
    return &font;
}
XmFontList XpExtractFontList(int, uif_attr *, int) {
    return nullptr;
}
int XpSetMainCursor(int shape) {
    // A shape that is already shown returns 0 and leaves no note, so tests see only real changes.
    if (shape == screen.cursor) return 0;
    note(shape == cursor_shape::busy ? "show busy" : "show ready");
    screen.cursor = shape;
    return 1;
}
int XpSetPopupCursor(int) {
    return 1;
}
const char *XpServerVendor() {
    return "sun";
}
Pixmap XpLoadLabelPixmap(Widget, const xp_bitmap *) {
    return 1;
}

// --- uif/xp_windows.h ---

int XpGetScreenSize(int *width, int *height) {
    *width = 1280;
    *height = 1024;
    return 1;
}
int XpGetClientAreaSize(int *width, int *height) {
    if (width) *width = 800;
    if (height) *height = 600;
    return 1;
}
int XpGetFrameDims(int *top, int *side) {
    if (top) *top = 25;
    if (side) *side = 5;
    return 1;
}

Widget XpCreatePopup(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    Widget popup = create(parent, name, component, attributes, n);
    for (const char *button : {"ok", "apply", "cancel", "help"}) {
        uif_gdata *of_button = nullptr;
        // Gives a widget to those of the four buttons that the component has a place for and that
        // have none yet; a widget made before is kept.
        if (uif_gdata_of(component, button, &of_button) && of_button && !of_button->widget)
            of_button->widget = create(popup, button, uif_id_get_component(component, button));
    }
    return popup;
}
int XpManagePopup(Widget popup) {
    // A popup that is managed again keeps its place among the blocking ones and isn't entered
    // twice.
    if (_uif_is_blocking_popup(popup->component) && !std::ranges::count(screen.blocking, popup->component))
        screen.blocking.push_back(popup->component);
    return manage(popup);
}
int XpUnmanagePopup(Widget popup) {
    // Removed wherever it stands, since a popup below the topmost one may close first.
    std::erase(screen.blocking, popup->component);
    return unmanage(popup);
}
int XpModifyPopup(uif_component *, Widget popup, uif_attr *attributes, int n) {
    return modify(popup, attributes, n);
}
int XpInquirePopup(uif_component *component, Widget popup, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, popup, attributes, n);
}
int XpDestroyPopup(Widget popup) {
    // A popup may be destroyed without being unmanaged; its component would otherwise stay behind
    // as the blocking one.
    std::erase(screen.blocking, popup->component);
    return destroy(popup);
}
uif_component *XpGetBlockingComponent() {
    return screen.blocking.empty() ? nullptr : screen.blocking.back();
}
int XpMapPopups(int mapped) {
    note(mapped ? "map popups" : "unmap popups");
    return 1;
}

void _uif_init_clientarea_data() {
    screen.clients = {};
}
uif_clientarea_data *_uif_get_clientarea_data() {
    return &screen.clients;
}
int _uif_set_clientstack_focus(uif_component *client) {
    // The early return also keeps the menu bar from being loaded again for the client that already
    // has the focus.
    if (client == screen.clients.focus) return 0;
    screen.clients.focus = client;
    // A client can name a menu bar of its own; without a name, or without class data, the default
    // bar returns. The focus is set before the bar is loaded and the window menu updated.
    const auto *const data = class_data_of<uif_client_data>(client);
    if (data && !data->menubar_name.empty())
        _uif_load_menubar(data->menubar_name.c_str());
    else
        _uif_load_default_menubar();
    _uif_clientmenu_update(client);
    return 1;
}
uif_component *_uif_get_clientstack_focus() {
    return screen.clients.focus;
}
int _uif_client_activate(uif_component *client) {
    _uif_set_clientstack_focus(client);
    // The focus moves first, so the callback already finds its window focused; its result is
    // returned.
    return uif_id_callback(client, reason::activate);
}
uif_component *XpGetTopClient() {
    // The top is the client managed last. Giving the focus to another one doesn't change this
    // order.
    return screen.clients.clients.empty() ? nullptr : screen.clients.clients.back();
}
int XpWmIconifiedClients() {
    return 0;
}
void XpWmArrangeIcons() {
    note("arrange icons");
}
void XpWmCascadeClients() {
    note("cascade windows");
}
void XpWmTileClients() {
    note("tile windows");
}

Widget XpToolbarCreate(const char *name, uif_component *component, int) {
    return create(nullptr, name, component);
}
int XpShowToolbar(Widget toolbar, int) {
    return manage(toolbar);
}
int XpHideToolbar(Widget toolbar, int) {
    return unmanage(toolbar);
}
int XpToolbarGetColors(Widget, Pixel *background, Pixel *pressed) {
    *background = 0;
    *pressed = 1;
    return 1;
}
int XpToolbarSetColor(Widget button, Pixel, int pressed) {
    note(pressed ? "press in" : "let out", button->name);
    return 1;
}

// --- uif/xp_menus.h ---

Widget XpGetMenuBar() {
    return screen.menu_bar;
}
Widget XpCreateMenuBar(Widget, const char *, uif_component *component, uif_attr *attributes, int n) {
    // There is no widget to lend before XpCreateMainWindow has run.
    if (!screen.menu_bar) return nullptr;
    screen.menu_bar->component = component;
    screen.menu_bar_data = component->class_data;
    modify(screen.menu_bar, attributes, n);
    return screen.menu_bar;
}
int XpMenuBarManage(Widget bar) {
    return manage(bar);
}
int XpMenuBarUnmanage(Widget bar) {
    return unmanage(bar);
}
int XpDestroyMenuBar(Widget) {
    // Only the data is forgotten; the widget remains for the next menu bar.
    screen.menu_bar_data = nullptr;
    return 0;
}
void *XpGetMenuBarData(Widget) {
    return screen.menu_bar_data;
}
Widget XpCreateMenu(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    // The menu is created next to the widget it is opened from, not inside it. Without a parent
    // there is no menu.
    return parent ? create(parent->parent, name, component, attributes, n) : nullptr;
}
int XpModifyMenu(uif_component *, Widget menu, uif_attr *attributes, int n) {
    return modify(menu, attributes, n);
}
int XpDestroyMenu(Widget menu) {
    // The widget is left as it is; the result just tells whether there was one.
    return menu != nullptr;
}
int XpMenuElementVisible(uif_component *component, int visible) {
    return visible ? uif_id_manage_component(component) : uif_id_unmanage_component(component);
}
Widget XpCreateCascadeButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpModifyCascadeButton(uif_component *component, Widget cascade, uif_attr *attributes, int n) {
    // The callback runs before the attributes are stored in the widget.
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::activate_now && given.value) uif_id_callback(component, reason::activate);
    return modify(cascade, attributes, n);
}
int XpDestroyCascadeButton(Widget cascade) {
    return destroy(cascade);
}
void XpLinkCascadeToMenu(uif_component *menu, Widget cascade) {
    // Needs both widgets; if one is missing, nothing is linked or noted.
    if (!widget_of(menu) || !cascade) return;
    note("link", cascade->name + " " + menu->name);
    cascade->numbers[attribute::reference_entity] = to_word(menu);
}
int XpSetDebugMenus(int) {
    return 0;
}
int XpSetAccelarator(Widget button, const char *key, int shift, int ctrl, int alt) {
    // Modifiers are noted in a fixed order whatever the resource says: F7 with shift and ctrl
    // gives "Ctrl Shift F7".
    note("short-cut " + button->name,
         std::string(ctrl ? "Ctrl " : "") + (alt ? "Alt " : "") + (shift ? "Shift " : "") + key);
    return 1;
}
int XpSetAccelaratorText(Widget button, const char *text) {
    note("short-cut text " + button->name, text);
    return 1;
}
void XpShowWindowMenu(uif_component *, int) {}
uif_component *Xp_set_winmenu_pixmap(uif_component *button, const wchar_t *label, int marked) {
    if (!widget_of(button) || !button->class_data) return button;
    // A null label keeps the text that the button has, while the mark is set in either case.
    if (label) _uif_set_clntbtn_label(button, label);
    widget_of(button)->numbers[attribute::mark_kind] = marked;
    return button;
}

// --- the windows of uif/xp_classes.h ---

Widget XpCreateMainWindow(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    Widget window = create(parent, name, component, attributes, n);
    screen.menu_bar = create(window, "menu bar", nullptr);
    return window;
}
int XpModifyMainWindow(uif_component *, Widget window, uif_attr *attributes, int n) {
    return modify(window, attributes, n);
}

Widget _uif_create_client(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    // The component holds this data until _uif_destroy_client deletes it.
    auto *const data = new uif_client_data();
    data->component = component;
    component->class_data = data;
    Widget window = create(parent, name, component, attributes, n);
    // Read back from the widget after create, which has stored the attributes there by then.
    data->window_title = window->texts[attribute::title];
    data->menubar_name = to_narrow(window->texts[attribute::use_menu_bar].c_str());
    _uif_gdata_init_hidden_button(component, "cancel", create(window, "Close", nullptr));
    return window;
}
int _uif_modify_client(uif_component *component, Widget window, uif_attr *attributes, int n) {
    modify(window, attributes, n);
    // Copied again after each change, so that the title in the class data agrees with the widget.
    class_data_of<uif_client_data>(component)->window_title = window->texts[attribute::title];
    return 1;
}
int _uif_inquire_client(uif_component *component, Widget window, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, window, attributes, n);
}
int _uif_manage_client(Widget window, uif_component *) {
    _uif_set_default_button(window->component);
    manage(window);
    auto *const data = class_data_of<uif_client_data>(window->component);
    // A client can be managed repeatedly, but it is logged and put on the stack only the first
    // time, until it is unmanaged.
    if (!data->on_stack) {
        _uif_log_window_create(window->component, 1);
        screen.clients.clients.push_back(window->component);
        data->on_stack = true;
    }
    _uif_clientmenu_update(window->component);
    return 1;
}
int _uif_unmanage_client(Widget window, uif_component *) {
    // Off the stack before a new focus is chosen, or XpGetTopClient could return the window that
    // is closing. With A and B open and B focused, A is left and gets the focus; with no other
    // client the focus becomes null.
    std::erase(screen.clients.clients, window->component);
    if (screen.clients.focus == window->component) _uif_set_clientstack_focus(XpGetTopClient());
    _uif_clientmenu_update(window->component);
    class_data_of<uif_client_data>(window->component)->on_stack = false;
    return unmanage(window);
}
int _uif_destroy_client(Widget window, uif_component *) {
    uif_component *const component = window->component;
    // Unmanaging reads the class data, so it has to come before the delete. The pointer is then
    // cleared, so that nothing later finds the deleted data through the component.
    if (class_data_of<uif_client_data>(component)->on_stack) _uif_unmanage_client(window);
    delete class_data_of<uif_client_data>(component);
    component->class_data = nullptr;
    return destroy(window);
}
