#include "uif/xp/app/replaceable_text.h"

#include "uif/xp/app/strings.h"

#include <X11/Intrinsic.h>
#include <Xm/TextF.h>
#include <Xm/VirtKeys.h>

#include <algorithm>
#include <iterator>
#include <limits>
#include <string>

// It isn't selected as X understands it: that would take away what the user has selected elsewhere to insert it here.
static Widget replaceable; // null for none

// The field whose first key is under way. Motif takes nothing into a full field, not even in the place of its text: so
// it has no limit until that key is through.
static struct {
    Widget field = nullptr;
    int limit = 0;
} at_first_key;

static void end_first_key() {
    if (at_first_key.field) XmTextFieldSetMaxLength(at_first_key.field, at_first_key.limit);
    at_first_key = {};
}

static void begin_first_key(Widget field) {
    at_first_key = {field, XmTextFieldGetMaxLength(field)};
    XmTextFieldSetMaxLength(field, std::numeric_limits<int>::max());
}

static void highlight(XmHighlightMode mode) {
    XmTextFieldSetHighlight(replaceable, 0, XmTextFieldGetLastPosition(replaceable), mode);
}

// Motif would leave parts of the old text and of the cursor.
static void draw_anew(Widget field) {
    if (XtIsRealized(field)) XClearArea(XtDisplay(field), XtWindow(field), 0, 0, 0, 0, True);
}

void xp_keep_text() {
    if (!replaceable) return;
    highlight(XmHIGHLIGHT_NORMAL);
    draw_anew(replaceable);
    replaceable = nullptr;
}

void xp_offer_replacement(Widget widget) {
    if (!XmIsTextField(widget) || !XmTextFieldGetEditable(widget)) return;
    xp_keep_text();
    replaceable = widget;
    highlight(XmHIGHLIGHT_SELECTED);
}

xp_replacement_pause::xp_replacement_pause(Widget field) : offered(field == replaceable ? field : nullptr) {
    if (offered) xp_keep_text();
    if (field == at_first_key.field) end_first_key();
}

xp_replacement_pause::~xp_replacement_pause() {
    if (offered && XmGetFocusWidget(offered) == offered) xp_offer_replacement(offered);
}

// Puts the cursor where the key finds the text that it takes away, and selects what it copies.
static void prepare_for(Widget field, const XKeyEvent &key) {
    Modifiers modifiers;
    KeySym symbol;
    XmTranslateKey(key.display, static_cast<KeyCode>(key.keycode), key.state, &modifiers, &symbol);
    const bool control = key.state & ControlMask, shift = key.state & ShiftMask;
    const XmTextPosition end = XmTextFieldGetLastPosition(field);
    switch (symbol) {
    case osfXK_BackSpace:
        return XmTextFieldSetInsertionPosition(field, end);
    case osfXK_Delete:
        if (!shift) return XmTextFieldSetInsertionPosition(field, 0);
        return XmTextFieldSetSelection(field, 0, end, key.time);
    case osfXK_Insert:
    case XK_c:
    case XK_x:
        if (control) XmTextFieldSetSelection(field, 0, end, key.time);
    }
}

static struct {
    Widget field = nullptr;
    Time time = 0;
} last_key; // that went to a field

// Comes before the field takes the event.
static void touched(Widget field, XtPointer, XEvent *event, Boolean *) {
    const bool is_key = event->type == KeyPress;
    if (is_key && IsModifierKey(XLookupKeysym(&event->xkey, 0))) return;
    if (is_key) last_key = {field, event->xkey.time};
    end_first_key();
    if (field != replaceable) return;
    xp_keep_text();
    if (!is_key) return;
    begin_first_key(field);
    prepare_for(field, event->xkey);
}

static void replace(Widget field, XtPointer, XtPointer data) {
    if (field != at_first_key.field) return;
    auto &change = *static_cast<XmTextVerifyCallbackStruct *>(data);
    const std::string text(change.text->ptr, change.text->length);
    if (xp_wide(text.c_str()).size() > static_cast<std::size_t>(at_first_key.limit)) change.doit = False;
    end_first_key();
    change.startPos = 0;
    change.endPos = XmTextFieldGetLastPosition(field);
    draw_anew(field);
}

static void forget(Widget field, XtPointer, XtPointer) {
    if (field == replaceable) replaceable = nullptr;
    if (field == at_first_key.field) at_first_key = {};
}

static bool leads_on(const XEvent &event) {
    if (event.type != KeyPress) return false;
    Modifiers modifiers;
    KeySym symbol;
    XmTranslateKey(event.xkey.display, static_cast<KeyCode>(event.xkey.keycode), event.xkey.state, &modifiers, &symbol);
    constexpr KeySym keys[] = {XK_Tab, XK_ISO_Left_Tab, osfXK_Up, osfXK_Down, osfXK_Left, osfXK_Right};
    return std::ranges::find(keys, symbol) != std::end(keys);
}

// Other keys, which close a menu or a question, bring the user back to a text that he is still writing. So does an
// arrow in the only field of a window: it leads round to where it was pressed.
static void focus_taken(Widget field, XtPointer, XtPointer) {
    const XEvent *const event = XtLastEventProcessed(XtDisplay(field));
    if (!event || !leads_on(*event) || (field == last_key.field && event->xkey.time == last_key.time)) return;
    xp_offer_replacement(field);
}

void xp_prepare_replacement(Widget field) {
    XtAddCallback(field, XmNfocusCallback, focus_taken, nullptr);
    XtAddCallback(field, XmNmodifyVerifyCallback, replace, nullptr);
    XtAddCallback(field, XmNdestroyCallback, forget, nullptr);
    XtAddEventHandler(field, KeyPressMask | ButtonPressMask, False, touched, nullptr);
}
