#include "uif/application.h"

#include "base/language.h"
#include "uif/warning.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/errors.h"
#include "uif/xp/app/events.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"
#include "uif/xp_windows.h"

#include <X11/Shell.h>
#include <X11/Xmd.h>
#include <Xm/Display.h>
#include <Xm/DragDrop.h>

#include <poll.h>

#include <chrono>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {
struct {
    XtAppContext context;
    Widget shell;
    Atom notify;
    Cursor cursor;
    bool reparented;
    unsigned short max_width, max_height; // 0 for no limit
} application;

char *const fallback_resources[] = {
    const_cast<char *>("*geometry:                     1000x750"),
    const_cast<char *>("*clientarea.background:                white"),
    const_cast<char *>("*clientarea.iconbox.background:        white"),
    const_cast<char *>("*messageform.marginWidth:     5"),
    const_cast<char *>("*messageform.marginHeight:    5"),
    const_cast<char *>("*UifSingleStep*background: red"),
    const_cast<char *>("*autoDragModel: auto_drag_disabled"),
    nullptr,
};

XtActionsRec actions[] = {
    {const_cast<char *>("XpWmResetFocusOn"), XpWmResetFocusOn},
    {const_cast<char *>("XpMessageAction"), XpMessageAction},
    {const_cast<char *>("XpMapAction"), XpMapAction},
    {const_cast<char *>("XpReparentAction"), XpReparentAction},
    {const_cast<char *>("DummyDrag"), DummyDrag},
    {const_cast<char *>("GrabClientFocus"), GrabClientFocus},
    {const_cast<char *>("XpTextParagraph"), XpTextParagraph},
    {const_cast<char *>("XpTextSelectAll"), XpTextSelectAll},
    {const_cast<char *>("XpOptionBtnPost"), XpOptionBtnPost},
    {const_cast<char *>("XpOptionBtnIndex"), XpOptionBtnIndex},
    {const_cast<char *>("XpOptionListTraverse"), XpOptionListTraverse},
    {const_cast<char *>("XpOptionListUnpost"), XpOptionListUnpost},
};

constexpr char shell_translations[] = "<FocusOut>Normal: XpWmResetFocusOn(O)\n"
                                      "<FocusIn>Normal: XpWmResetFocusOn(I)\n"
                                      "<Message>: XpMessageAction()\n"
                                      "<MapNotify>: XpMapAction(T)\n"
                                      "<UnmapNotify>: XpMapAction(F)\n"
                                      "<Reparent>: XpReparentAction()";

const char *display_option(int argc, char **argv) {
    const char *name = nullptr;
    for (int i = 1; i < argc - 1; i++) {
        if (std::strcmp(argv[i], "-display") == 0) name = argv[i + 1];
    }
    return name;
}

// Motif's own font draws texts byte by byte. Where a character may have several, widgets without a font get the same
// one as a set, unless the user has chosen another. Motif's tool tip, which never shows, needs no set.
void choose_system_font(Display *display) {
    if (MB_CUR_MAX == 1) return;
    XrmDatabase resources = XtScreenDatabase(DefaultScreenOfDisplay(display));
    std::string fonts = "*TipLabel.fontList: fixed\n";
    // Layouts, menus and dialogs take the fonts of buttons and labels from the application's shell: each with a font of
    // its own, a dialog would take twice as long to show.
    for (const char *const resource : {"*fontList", "?.buttonFontList", "?.labelFontList"})
        fonts.append(resource).append(": -misc-fixed-medium-r-semicondensed--13-*-*-*-*-*-*-*:\n");
    XrmCombineDatabase(XrmGetStringDatabase(fonts.c_str()), &resources, False);
}

// Xt would change the locale when it opens the display, but the program has read names of files already. A locale that
// X doesn't know gives way to one in which these stay the same.
String choose_locale(Display *, String, XtPointer) {
    take_locale_of_user();
    if (!XSupportsLocale()) std::setlocale(LC_CTYPE, language_is_unicode() ? "C.UTF-8" : "C");
    XSetLocaleModifiers("");
    return std::setlocale(LC_CTYPE, nullptr);
}

Display *open_display(const char *application_class, int *argc, char **argv) {
    Display *display = XtOpenDisplay(application.context, nullptr, nullptr, application_class, nullptr, 0, argc, argv);
    if (display) choose_system_font(display);
    return display;
}

void create_shell(Display *display, const char *application_class, const char *title) {
    application.shell = XtVaAppCreateShell(nullptr, application_class, applicationShellWidgetClass, display, XtNtitle,
                                           title, XmNkeyboardFocusPolicy, XmEXPLICIT, XmNdeleteResponse, XmDO_NOTHING,
                                           XtNallowShellResize, True, nullptr);
    XtAppAddActions(application.context, actions, XtNumber(actions));
    XtAugmentTranslations(application.shell, xp_translations(shell_translations));
    _uif_set_iconic(xp_get<Boolean>(application.shell, XtNiconic));
}
} // namespace

// Xlib keeps the atoms that the titles of all windows need, and would ask for them one by one.
static void fetch_atoms(Display *display) {
    char notify[] = "UIF_Notify", title[] = "_NET_WM_NAME", icon_name[] = "_NET_WM_ICON_NAME", text[] = "UTF8_STRING";
    char *names[] = {notify, title, icon_name, text};
    Atom atoms[std::size(names)];
    XInternAtoms(display, names, std::size(names), False, atoms);
    application.notify = atoms[0];
}

int XpInitialize(int *argc, char **argv, const char *application_class, const char *title) {
    xp_catch_display_errors();
    XtSetLanguageProc(nullptr, choose_locale, nullptr);
    XtToolkitInitialize();
    application.context = XtCreateApplicationContext();
    xp_catch_xt_errors(application.context);
    XtAppSetFallbackResources(application.context, const_cast<char **>(fallback_resources));

    const char *display_name = display_option(*argc, argv);
    Display *display = open_display(application_class, argc, argv);
    if (!display) {
        display_name = XDisplayName(display_name);
        uif_warning(warning_type::error, "Failed to open display \"%s\": aborting", display_name);
        std::printf("Error opening display %s\n", display_name);
        return 0;
    }
    if (std::getenv("UIF_SYNCHRONIZE")) XSynchronize(display, True);

    if (XpServerType(display) == server::dec) XpSetDecPxgWorkaround();
    create_shell(display, application_class, title);
    fetch_atoms(display);
    xp_set(XmGetXmDisplay(display), {{XmNdragInitiatorProtocolStyle, XmDRAG_NONE}});
    return 1;
}

XtAppContext XpgetAppContext() {
    return application.context;
}
Widget XpGetShellId() {
    return application.shell;
}
Display *XpGetDisplay() {
    return application.shell ? XtDisplay(application.shell) : nullptr;
}
Window XpGetShellWindow() {
    return application.shell ? XtWindow(application.shell) : 0;
}
int XpIsShellReparented() {
    return application.reparented;
}
Atom xp_notify_atom() {
    return application.notify;
}

int XpGetFocusPolicy() {
    return application.shell && xp_get<unsigned char>(application.shell, XmNkeyboardFocusPolicy) == XmPOINTER;
}

void XpSetDecPxgWorkaround() {
    application.max_width = 1280;
    application.max_height = 1024;
}

int XpGetSizeLimits(unsigned short *max_width, unsigned short *max_height) {
    if (max_width) *max_width = application.max_width;
    if (max_height) *max_height = application.max_height;
    return application.max_width != 0;
}

int XpSetMainCursor(int shape) {
    if (!XpGetShellWindow()) return 0;
    const Cursor cursor = XpGetCursor(shape);
    if (cursor == application.cursor) return 0;
    XDefineCursor(XpGetDisplay(), XpGetShellWindow(), cursor);
    application.cursor = cursor;
    return 1;
}

// --- the shell on the screen ---

// One program at a time may ask to be told of all new windows: the window manager.
static bool has_window_manager(Screen *screen) {
    XWindowAttributes root;
    return XGetWindowAttributes(DisplayOfScreen(screen), RootWindowOfScreen(screen), &root) &&
           root.all_event_masks & SubstructureRedirectMask;
}

// A window manager that puts a frame around the window does so before it shows the window.
static Bool is_reparented_or_mapped(Display *, XEvent *event, XPointer shell) {
    return (event->type == ReparentNotify || event->type == MapNotify) &&
           event->xany.window == *reinterpret_cast<Window *>(shell);
}

static bool await_frame() {
    using namespace std::chrono;
    Display *display = XpGetDisplay();
    Window shell = XpGetShellWindow();
    const auto end = steady_clock::now() + seconds(2);
    XEvent event;
    while (!XCheckIfEvent(display, &event, is_reparented_or_mapped, reinterpret_cast<XPointer>(&shell))) {
        const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        if (left <= 0) return false;
        pollfd connection{ConnectionNumber(display), POLLIN, 0};
        poll(&connection, 1, static_cast<int>(left));
    }
    XPutBackEvent(display, &event);
    return event.type == ReparentNotify;
}

int XpRealizeTopShell() {
    const bool mapped = _uif_is_mapped();
    if (!mapped) xp_set(application.shell, {{XtNmappedWhenManaged, False}});
    XtRealizeWidget(application.shell);
    xp_publish_names(application.shell);
    XFlush(XpGetDisplay());
    if (mapped && has_window_manager(XtScreen(application.shell)) && await_frame()) application.reparented = true;
    return 1;
}

int XpMapTopShell() {
    const int mapped = _uif_is_mapped();
    xp_set(application.shell, {{XtNmappedWhenManaged, mapped}});
    const auto set = mapped ? XMapWindow : XUnmapWindow;
    set(XpGetDisplay(), XpGetShellWindow()); // the popups follow
    xpflush();
    return mapped;
}

void XpRaiseTopShell() {
    if (!XpGetShellWindow() || XpGetFocusPolicy() != 0) return;
    XWindowChanges changes{};
    changes.stack_mode = Above;
    XReconfigureWMWindow(XpGetDisplay(), XpGetShellWindow(), XScreenNumberOfScreen(XtScreen(application.shell)),
                         CWStackMode, &changes);
    XpRaisePopups(1); // which block it
}

void XpFocusTopShell() {
    if (!XpGetShellWindow()) return;
    const xp_error_shield hidden_shell(XpGetDisplay()); // which can't have the focus, and may be hidden at any moment
    XSetInputFocus(XpGetDisplay(), XpGetShellWindow(), RevertToParent, CurrentTime);
}

// --- actions ---

void XpMessageAction(Widget, XEvent *event, String *, Cardinal *) {
    if (event->type != ClientMessage || event->xclient.message_type != application.notify) return;
    char text[sizeof event->xclient.data.b + 1]{}; // another program's text need not end
    std::memcpy(text, event->xclient.data.b, sizeof event->xclient.data.b);
    _uif_main_notify_CB(text);
}

void XpMapAction(Widget, XEvent *, String *parameters, Cardinal *count) {
    const bool mapped = *count == 0 || parameters[0][0] == 'T';
    if (mapped) XpSetMainCursor(cursor_shape::normal);
    _uif_handle_shell_mapped(mapped);
    XpRaisePopups(1);
}

void XpReparentAction(Widget widget, XEvent *event, String *, Cardinal *) {
    if (widget == application.shell && event->type == ReparentNotify) application.reparented = true;
}

void DummyDrag(Widget, XEvent *, String *, Cardinal *) {}
