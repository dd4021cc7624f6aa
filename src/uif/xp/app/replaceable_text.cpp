#include "uif/xp/app/replaceable_text.h"

#include <X11/Intrinsic.h>
#include <Xm/TextF.h>

#include <limits>

// It isn't selected as X understands it: that would take away what the user has selected elsewhere to insert it here.
static Widget replaceable; // null for none
static bool is_first_key;  // has the key that the field gets now ended the offer

// Motif takes nothing into a full field, not even in the place of its text. So that field may hold twice as much until
// its first key is through.
static struct {
    Widget field = nullptr;
    int limit = 0;
} roomy;

static void take_room_back() {
    if (roomy.field) XmTextFieldSetMaxLength(roomy.field, roomy.limit);
    roomy = {};
}

static void give_room(Widget field) {
    roomy = {field, XmTextFieldGetMaxLength(field)};
    if (roomy.limit < std::numeric_limits<int>::max() / 2) XmTextFieldSetMaxLength(field, 2 * roomy.limit);
}

static void highlight(XmHighlightMode mode) {
    XmTextFieldSetHighlight(replaceable, 0, XmTextFieldGetLastPosition(replaceable), mode);
}

void xp_keep_text() {
    if (replaceable) highlight(XmHIGHLIGHT_NORMAL);
    replaceable = nullptr;
}

void xp_offer_replacement(Widget widget) {
    if (!XmIsTextField(widget) || !XmTextFieldGetEditable(widget)) return;
    xp_keep_text();
    replaceable = widget;
    highlight(XmHIGHLIGHT_SELECTED);
}

// Comes before the field takes the event.
static void touched(Widget field, XtPointer, XEvent *event, Boolean *) {
    const bool is_key = event->type == KeyPress;
    if (is_key && IsModifierKey(XLookupKeysym(&event->xkey, 0))) return;
    take_room_back();
    is_first_key = is_key && field == replaceable;
    if (is_first_key) give_room(field);
    if (field == replaceable) xp_keep_text();
}

static void replace(Widget field, XtPointer, XtPointer data) {
    auto &change = *static_cast<XmTextVerifyCallbackStruct *>(data);
    if (!is_first_key || !change.event) return;
    is_first_key = false;
    take_room_back();
    change.startPos = 0;
    change.endPos = XmTextFieldGetLastPosition(field);
}

static void set_by_program(Widget field, XtPointer, XtPointer data) {
    if (field != replaceable || static_cast<XmAnyCallbackStruct *>(data)->event) return;
    XmGetFocusWidget(field) == field ? highlight(XmHIGHLIGHT_SELECTED) : xp_keep_text();
}

static void forget(Widget field, XtPointer, XtPointer) {
    if (field == replaceable) replaceable = nullptr;
    if (field == roomy.field) roomy = {};
}

void xp_prepare_replacement(Widget field) {
    XtAddCallback(field, XmNmodifyVerifyCallback, replace, nullptr);
    XtAddCallback(field, XmNvalueChangedCallback, set_by_program, nullptr);
    XtAddCallback(field, XmNdestroyCallback, forget, nullptr);
    XtAddEventHandler(field, KeyPressMask | ButtonPressMask, False, touched, nullptr);
}
