// Push buttons, check buttons and radio buttons, in windows, menus and tool bars.
#include "uif/callbacks.h"
#include "uif/components.h"
#include "uif/menus.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/center.h"
#include "uif/xp/app/mark_pixmaps.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"

#include <Xm/PushB.h>
#include <Xm/ToggleB.h>

#include <algorithm>
#include <map>

static bool stands_in(const uif_component *button, int parent_class) {
    return _uif_id_type_component(button->parent) == parent_class;
}

// --- pictures in place of labels ---

// Marks of menu entries belong to their button; pictures that several buttons may show do not.
static std::map<Widget, Pixmap> own_pixmaps;

static void free_own_pixmap(Widget button, XtPointer, XtPointer) {
    if (const Pixmap pixmap = own_pixmaps[button]) XFreePixmap(XtDisplay(button), pixmap);
    own_pixmaps.erase(button);
}

// The button no longer shows the pixmap that it had.
static void keep_own_pixmap(Widget button, Pixmap pixmap) {
    // An entry means that the destroy callback is already there, so it is added once for each
    // button. The entry stays, with a null pixmap, when the button goes back to text, which keeps
    // this true.
    if (own_pixmaps.contains(button))
        free_own_pixmap(button, nullptr, nullptr);
    else
        XtAddCallback(button, XmNdestroyCallback, free_own_pixmap, nullptr);
    own_pixmaps[button] = pixmap;
}

int XpBtnHasPixmapLabel(Widget button) {
    return button && xp_get<unsigned char>(button, XmNlabelType) == XmPIXMAP;
}

// Takes the pixmap over: it is freed when another one comes or the button is destroyed, so don't
// pass one that other buttons show. Null brings the text back.
Widget XpBtnUpdatePixmap(Widget button, Pixmap pixmap) {
    if (!button) return nullptr;
    if (pixmap)
        xp_set(button, {{XmNlabelType, XmPIXMAP}, {XmNmarginLeft, 0}, {XmNlabelPixmap, pixmap}});
    else
        xp_set(button, {{XmNlabelType, XmSTRING}, {XmNlabelPixmap, XmUNSPECIFIED_PIXMAP}});
    // After the set, since this frees the old pixmap, which the button must have stopped showing.
    keep_own_pixmap(button, pixmap);
    return button;
}

Widget XpBtnSetLabelMargin(Widget button, int margin) {
    if (button) xp_set(button, {{XmNmarginLeft, margin}});
    return button;
}

static Pixmap create_mark(Widget menu, uif_component *entry, uif_attr *attributes, int n) {
    int kind = 0;
    // The last mark kind given counts; 0, or none given, means no mark and no pixmap.
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::mark_kind) kind = attr_value<int>(given);
    if (!kind) return 0;
    wchar_t *text, *underlined;
    _uif_get_menuelement_label(entry, &text, &underlined);
    return XpCreateMarkButtonPixmap(menu, XpExtractFontList(attribute::user_font, attributes, n), text, underlined,
                                    kind, 1);
}

// --- push buttons ---

// A callback may destroy the button, which then still wants to tell that it was released.
template <int reason> static void report(Widget button, XtPointer component, XtPointer) {
    // Each reason makes a function of its own, so that XtRemoveCallback can take one of them away
    // by function and component.
    if (!xp_is_going(button)) uif_id_callback(static_cast<uif_component *>(component), reason);
}

// Motif's own buttons don't notice when they are released while Control is down.
static void finish_button(Widget button, uif_component *component) {
    // In Xt a modifier that isn't named may be up or down, so Btn1Up matches with Control held
    // too. Activate comes before Disarm: the application may destroy the button when it hears of
    // the first, and report then drops the second. In a menu the press is left to Motif's BtnDown.
    XtOverrideTranslations(button, xp_translations(stands_in(component, component_class::menu)
                                                       ? "<BtnDown>: GrabClientFocus() BtnDown()"
                                                       : "<Btn1Down>: GrabClientFocus() Arm()\n"
                                                         "<Btn1Up>: Activate() Disarm()\n"
                                                         "~s ~m ~a <Key>Return: ArmAndActivate()"));
    XtOverrideTranslations(button, xp_translations(xp_no_drag));
    XtManageChild(button);
    XtAddCallback(button, XmNactivateCallback, report<reason::activate>, component);
    XtAddCallback(button, XmNarmCallback, report<reason::arm>, component);
    XtAddCallback(button, XmNdisarmCallback, report<reason::disarm>, component);
}

Widget XpCreateButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n,
                      Pixmap pixmap) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add_font(XmNfontList, attribute::user_font, attributes, n).add_input_colors(component);
    // Leaves room around a button in a window for the border of a default button;
    // XpSetNoDefaultBorder takes it away again.
    if (!stands_in(component, component_class::menu) && !stands_in(component, component_class::tool_bar))
        arguments.add(XmNdefaultButtonShadowThickness, 1);

    // Made on the parent, as the button doesn't exist yet and needs the mark among its arguments.
    // A pixmap that was passed in comes first and stays the caller's, while the mark is handed to
    // the button below and freed with it.
    const Pixmap mark = pixmap ? 0 : create_mark(parent, component, attributes, n);
    if (pixmap) arguments.add(XmNmarginHeight, 0).add(XmNmarginWidth, 0);
    if (pixmap || mark) arguments.add(XmNlabelType, XmPIXMAP).add(XmNlabelPixmap, pixmap ? pixmap : mark);

    Widget button = arguments.add(XmNuserData, component).create(XmCreatePushButton, parent, name);
    if (mark) keep_own_pixmap(button, mark);
    XpCenterWidgetInParent(parent, button, name, attributes, n);
    finish_button(button, component);
    return button;
}

// Opens a dialog.
Widget XpCreatePopupButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add_font(XmNfontList, attribute::user_font, attributes, n).add_input_colors(component);
    Widget button = arguments.add(XmNuserData, component).create(XmCreatePushButton, parent, name);
    // The button must exist before its highlight thickness can be read. A thickness of 2 gives an
    // offset of 0, and 1 gives 1, so that both together take 2 pixels.
    xp_arguments().add_offsets(2 - xp_get<Dimension>(button, XmNhighlightThickness)).set(button);
    finish_button(button, component);
    return button;
}

// Cuts the button off from its component and leaves the widget itself alone. Activate runs before
// Disarm, so a disarm may still be due when this is called from a callback; its list is emptied
// even without a component in the user data.
int XpDestroyButton(Widget button) {
    if (auto *component = xp_user_data<uif_component>(button)) {
        XtRemoveCallback(button, XmNactivateCallback, report<reason::activate>, component);
        XtRemoveCallback(button, XmNarmCallback, report<reason::arm>, component);
    }
    XtRemoveAllCallbacks(button, XmNdisarmCallback);
    return 1;
}

int XpSetNoDefaultBorder(Widget button) {
    xp_set(button, {{XmNdefaultButtonShadowThickness, 0}});
    return 1;
}

// --- check and radio buttons ---

static void check_changed(Widget button, XtPointer component, XtPointer) {
    if (xp_is_going(button)) return;
    int on = XmToggleButtonGetState(button);
    uif_id_callback(static_cast<uif_component *>(component), reason::activate, &on);
}

// A radio button goes off only when another one goes on.
static void radio_changed(Widget button, XtPointer component, XtPointer data) {
    // Motif has already switched the button when this runs. A click on the one that was on has
    // turned it off, so it is set again, which calls no callbacks: the application hears nothing.
    if (XmToggleButtonGetState(button))
        check_changed(button, component, data);
    else
        xp_set(button, {{XmNset, XmSET}});
}

static Widget create_toggle(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n,
                            unsigned char indicator, XtCallbackProc changed) {
    const bool in_menu = stands_in(component, component_class::menu);
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add_font(XmNfontList, attribute::user_font, attributes, n).add_input_colors(component);
    arguments.add(XmNindicatorType, indicator);
    // A tick, or a fill as dark as the text: Motif's usual fill is a shade of grey away from none.
    if (indicator == XmN_OF_MANY)
        arguments.add(XmNindicatorOn, XmINDICATOR_CHECK_BOX);
    else
        arguments.add(XmNselectColor, XmREVERSED_GROUND_COLORS);
    Widget button = arguments.create(XmCreateToggleButton, parent, name);
    XpCenterWidgetInParent(parent, button, name, attributes, n);
    // Select switches the button and reports the change before Disarm. In a menu the press is left
    // to BtnDown and Return to KeySelect, Motif's actions for toggles in menus.
    XtOverrideTranslations(button, xp_translations(in_menu ? "<Btn1Down>: GrabClientFocus() BtnDown()\n"
                                                             "~s ~m ~a <Key>Return: KeySelect()"
                                                           : "<Btn1Down>: GrabClientFocus() Arm()\n"
                                                             "<Btn1Up>: Select() Disarm()\n"
                                                             "~s ~m ~a <Key>Return: ArmAndActivate()"));
    XtOverrideTranslations(button, xp_translations(xp_no_drag));
    XtManageChild(button);
    XtAddCallback(button, XmNvalueChangedCallback, changed, component);
    // In a menu, check and radio buttons both get this tick, whatever indicator they were created
    // with.
    constexpr int tick_size = 11;
    if (in_menu) // which has set its own marks when it took the button in
        xp_set(button, {{XmNindicatorOn, XmINDICATOR_CHECK}, {XmNindicatorSize, tick_size}});
    return button;
}

Widget XpCreateCheckButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create_toggle(parent, name, component, attributes, n, XmN_OF_MANY, check_changed);
}

Widget XpCreateRadioButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create_toggle(parent, name, component, attributes, n, XmONE_OF_MANY, radio_changed);
}

// --- labels and all buttons ---

static void press(Widget button) {
    // Widgets without such a callback, such as labels and toggles, answer XtCallbackNoList, and an
    // empty list answers XtCallbackHasNone. XpBtnModify may be given any of them, so both end
    // here.
    if (XtHasCallbacks(button, XmNactivateCallback) != XtCallbackHasSome) return;
    XmPushButtonCallbackStruct data{};
    data.reason = XmCR_ACTIVATE;
    data.click_count = 1;
    XtCallCallbacks(button, XmNactivateCallback, &data);
}

// A null widget counts as done. Centring follows the change because a new label may change the
// width. The press comes last, so its callbacks find the button in its new state, and it comes
// once however often activate_now is given.
int XpBtnModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    if (!widget) return 1;
    const int result = Xp_standard_modify(component, widget, attributes, n);
    XpReCenterWidgetInParent(XtParent(widget), widget);
    const std::span given(attributes, n);
    if (std::ranges::count(given, attribute::activate_now, &uif_attr::id)) press(widget);
    return result;
}

// --- a button that stops long work ---

// The frame of a popup presses its Cancel. Other closes and messages stay in the queue for those whom they concern.
static bool was_closed(Widget button) {
    // Layout ends as the child of the shell that holds the button: for a button in a form in a
    // shell it is the form, which is then asked for its cancel button.
    Widget shell = button, layout = button;
    for (; !XtIsShell(shell); shell = XtParent(shell))
        layout = shell;
    if (xp_get<Widget>(layout, XmNcancelButton) != button) return false;

    struct message {
        Window window;
        Atom protocol;
    } close{XtWindow(shell), XInternAtom(XtDisplay(shell), "WM_DELETE_WINDOW", False)};
    // Xlib takes a plain function, so the lambda captures nothing and gets window and protocol
    // through the pointer.
    const auto is_close = [](Display *, XEvent *event, XPointer data) -> Bool {
        const auto *const close = reinterpret_cast<const message *>(data);
        return event->type == ClientMessage && event->xclient.window == close->window &&
               static_cast<Atom>(event->xclient.data.l[0]) == close->protocol;
    };
    XEvent event;
    // Doesn't wait. A match is taken out of the queue, so it counts as a press of this button and
    // isn't dispatched later.
    return XCheckIfEvent(XtDisplay(shell), &event, is_close, reinterpret_cast<XPointer>(&close));
}

// Lets long work ask, without an event loop, whether its button was pressed. Pending exposes are
// handled first, so windows get painted while the work keeps the program busy.
int XpCheckIfPressed(Widget widget) {
    xpflush();
    XmUpdateDisplay(XpGetShellId());
    if (!XpGetWindow(widget)) return 0;
    bool pressed = was_closed(widget);
    XEvent event;
    // Takes the presses and releases in this window out of the queue, so they don't activate the
    // button later as well. One press of the first button is enough: the release after it doesn't
    // clear pressed.
    while (XCheckWindowEvent(XtDisplay(widget), XtWindow(widget), ButtonPressMask | ButtonReleaseMask, &event))
        pressed |= event.type == ButtonPress && event.xbutton.button == Button1;
    return pressed;
}
