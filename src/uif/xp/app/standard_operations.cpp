#include "uif/attribute_values.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp_classes.h"

#include <Xm/Form.h>

#include <span>

// Motif leaves the keyboard to what is hidden.
static void leave_hidden(Widget widget) {
    if (!xp_holds_focus(widget)) return;
    Widget focus = XmGetFocusWidget(widget);
    if (!XmProcessTraversal(focus, XmTRAVERSE_NEXT)) XmProcessTraversal(focus, XmTRAVERSE_NEXT_TAB_GROUP);
}

int Xp_standard_modify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    if (!widget) return 1;
    bool hides = false;
    for (const uif_attr &given : std::span(attributes, static_cast<std::size_t>(n))) {
        if (given.extra != 0) continue;
        if (given.id == attribute::sensitive) XtSetSensitive(widget, given.value != 0); // with all that stands in it
        hides |= given.id == attribute::visible && !given.value;
    }
    uif_xlate_attrs_to_args(component, attributes, n).set(widget);
    if (hides) leave_hidden(widget);
    return 1;
}

// The text is handed out until the next inquiry.
static const wchar_t *text_of(Widget widget) {
    static std::wstring text;
    char *value = xp_get<char *>(widget, XmNvalue);
    text = value ? xp_wide(value) : L"";
    XtFree(value);
    return text.c_str();
}

int Xp_standard_inquire(uif_component *, Widget widget, uif_attr *attributes, int n) {
    if (!widget) return 1;
    for (const uif_attr &inquiry : std::span(attributes, static_cast<std::size_t>(n))) {
        switch (inquiry.id) {
        case attribute::toggle_state:
            attr_answer<int>(inquiry, xp_get<unsigned char>(widget, XmNset) == XmSET);
            break;
        case attribute::sensitive:
            attr_answer<int>(inquiry, xp_get<Boolean>(widget, XmNsensitive));
            break;
        case attribute::value:
            attr_answer<const wchar_t *>(inquiry, text_of(widget));
            break;
        case attribute::width:
            attr_answer<int>(inquiry, xp_get<Dimension>(widget, XmNwidth));
            break;
        case attribute::height:
            attr_answer<int>(inquiry, xp_get<Dimension>(widget, XmNheight));
            break;
        }
    }
    return 1;
}

int Xp_standard_manage(Widget widget, uif_component *) {
    if (widget) XtManageChild(widget);
    return 1;
}

int Xp_standard_unmanage(Widget widget, uif_component *) {
    if (widget) XtUnmanageChild(widget);
    return 1;
}

// The components of a window go one after another. Its form must not arrange the rest meanwhile, which may be attached
// to those that are gone.
static void empty_form(Widget form) {
    if (!form || !XmIsForm(form)) return;
    XtUnmanageChildren(xp_get<WidgetList>(form, XmNchildren), xp_get<Cardinal>(form, XmNnumChildren));
}

int Xp_standard_destroy(Widget widget, uif_component *) {
    if (!widget) return 1;
    empty_form(XtParent(widget));
    XtDestroyWidget(widget);
    return 1;
}

Widget XpCreateDummy(Widget, const char *name, uif_component *component, uif_attr *, int) {
    uif_warning(warning_type::message, "Trying to create %s (%d) - No create function\n", name, component->class_id);
    return nullptr;
}
