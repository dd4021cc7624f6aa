#include "uif/xp/app/motif.h"

#include "uif/xp_app.h"

#include <X11/Xutil.h>
#include <Xm/CascadeB.h>
#include <Xm/Protocols.h>
#include <Xm/RowColumnP.h>

#include <cstdint>
#include <cstdlib>
#include <map>
#include <span>
#include <string>
#include <vector>

void xp_set(Widget widget, std::initializer_list<xp_resource> resources) {
    std::vector<Arg> arguments;
    for (const xp_resource &resource : resources)
        arguments.push_back({const_cast<char *>(resource.name), resource.word});
    XtSetValues(widget, arguments.data(), static_cast<Cardinal>(arguments.size()));
}

bool xp_is_going(Widget widget) {
    return widget->core.being_destroyed;
}

XtTranslations xp_translations(const char *text) {
    static std::map<std::string, XtTranslations, std::less<>> parsed;
    auto found = parsed.find(text);
    if (found == parsed.end()) found = parsed.emplace(text, XtParseTranslationTable(text)).first;
    return found->second;
}

void xp_add_close_callback(Widget shell, XtCallbackProc function, void *data) {
    Display *display = XtDisplay(shell);
    const Atom close = XInternAtom(display, "WM_DELETE_WINDOW", True);
    const Atom protocols = XInternAtom(display, "WM_PROTOCOLS", True);
    if (close && protocols) XmAddProtocolCallback(shell, protocols, close, function, data);
}

static void publish_name(Widget shell, const char *resource, const char *property) {
    char *name = xp_get<char *>(shell, resource); // null for shells without such a name
    const Atom atom = XInternAtom(XtDisplay(shell), property, False);
    XTextProperty text{};
    const bool is_complete =
        name && XmbTextListToTextProperty(XtDisplay(shell), &name, 1, XUTF8StringStyle, &text) == Success;
    if (is_complete)
        XSetTextProperty(XtDisplay(shell), XtWindow(shell), &text, atom);
    else
        XDeleteProperty(XtDisplay(shell), XtWindow(shell), atom); // so that the older one counts
    if (text.value) XFree(text.value);
}

void xp_publish_names(Widget shell) {
    if (!XtIsRealized(shell)) return;
    publish_name(shell, XmNtitle, "_NET_WM_NAME");
    publish_name(shell, XmNiconName, "_NET_WM_ICON_NAME");
}

void xp_place(Widget child, int x, int y, int width, int height) {
    xp_set(child, {{XmNleftAttachment, XmATTACH_FORM},
                   {XmNtopAttachment, XmATTACH_FORM},
                   {XmNrightAttachment, XmATTACH_NONE},
                   {XmNbottomAttachment, XmATTACH_NONE}});
    xp_set(child, {{XmNwidth, width}, {XmNheight, height}});
    xp_set(child, {{XmNleftOffset, x}, {XmNtopOffset, y}}); // last: only with this may the form shrink
}

void xp_run_menu_action(Widget widget, const char *action) {
    Display *display = XtDisplay(widget);
    XEvent event{};
    event.xkey.type = KeyPress;
    event.xkey.serial = NextRequest(display);
    event.xkey.display = display;
    event.xkey.window = XtWindow(widget);
    event.xkey.root = RootWindowOfScreen(XtScreen(widget));
    event.xkey.time = XtLastTimestampProcessed(display) + 1;
    XtCallActionProc(widget, action, &event, nullptr, 0);
}

void xp_close_menu(Widget menu_bar) {
    if (Widget open_menu = RC_PopupPosted(menu_bar)) xp_run_menu_action(open_menu, "MenuShellPopdownDone");
    if (RC_IsArmed(menu_bar)) xp_run_menu_action(menu_bar, "MenuGadgetEscape");

    const CompositePart &buttons = reinterpret_cast<CompositeWidget>(menu_bar)->composite;
    for (Widget button : std::span(buttons.children, buttons.num_children)) {
        if (XmIsCascadeButton(button)) XmCascadeButtonHighlight(button, False);
    }
}

bool xp_is_double_click(Time first, Time second) {
    const auto between = static_cast<std::uint32_t>(second - first); // X counts time in 32 bits
    return between < 2 * static_cast<std::uint32_t>(XtGetMultiClickTime(XpGetDisplay()));
}

bool xp_is_still(int dx, int dy) {
    constexpr int jitter = 3;
    return std::abs(dx) <= jitter && std::abs(dy) <= jitter;
}

xp_shades xp_shades_of(Widget widget, Pixel background) {
    xp_shades shades;
    XmGetColors(XtScreen(widget), xp_get<Colormap>(widget, XmNcolormap), background, &shades.foreground,
                &shades.top_shadow, &shades.bottom_shadow, &shades.pressed);
    return shades;
}
