#include "uif/class_operations.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/held_input.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <Xm/ScrollBar.h>

#include <algorithm>

static const struct {
    const char *callback;
    int motif_reason;
    int reason;
} scroll_callbacks[] = {
    {XmNvalueChangedCallback, XmCR_VALUE_CHANGED, scroll_reason::value_changed},
    {XmNincrementCallback, XmCR_INCREMENT, scroll_reason::increment},
    {XmNdecrementCallback, XmCR_DECREMENT, scroll_reason::decrement},
    {XmNpageIncrementCallback, XmCR_PAGE_INCREMENT, scroll_reason::page_increment},
    {XmNpageDecrementCallback, XmCR_PAGE_DECREMENT, scroll_reason::page_decrement},
    {XmNtoTopCallback, XmCR_TO_TOP, scroll_reason::to_top},
    {XmNtoBottomCallback, XmCR_TO_BOTTOM, scroll_reason::to_bottom},
    {XmNdragCallback, XmCR_DRAG, scroll_reason::drag},
};

// One that is locked or hidden while the mouse holds it still tells of the release.
static void scrolled(Widget scrollbar, XtPointer data, XtPointer call_data) {
    auto *component = static_cast<uif_component *>(data);
    if (xp_is_going(scrollbar) || !XtIsSensitive(scrollbar) || !component->visible) return;
    xp_check_held_input();
    const auto &change = *static_cast<XmScrollBarCallbackStruct *>(call_data);
    for (const auto &known : scroll_callbacks) {
        if (known.motif_reason != change.reason) continue;
        _uif_scrollbar_CB(component, known.reason, change.value);
        return;
    }
}

Widget XpScrollbarCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add(XmNuserData, &component->class_data).add(XmNtraversalOn, True).add(XmNhighlightThickness, 2);
    Widget scrollbar = arguments.add_offsets(2).add_input_colors(component).create(XmCreateScrollBar, parent, name);
    for (const auto &known : scroll_callbacks)
        XtAddCallback(scrollbar, known.callback, scrolled, component);
    XtManageChild(scrollbar);
    return scrollbar;
}

int XpScrollbarModify(uif_component *component, Widget scrollbar, uif_attr *attributes, int n) {
    return Xp_standard_modify(component, scrollbar, attributes, n);
}

int XpScrollbarDestroy(Widget scrollbar) {
    return Xp_standard_destroy(scrollbar);
}

// The slider covers a ninth of the range, which Motif wants on top of it.
Widget XpScrollbarSetParams(Widget scrollbar, int value, int minimum, int maximum) {
    const int slider = std::max((maximum - minimum) / 9, 1);
    xp_set(scrollbar,
           {{XmNminimum, minimum}, {XmNmaximum, maximum + slider}, {XmNsliderSize, slider}, {XmNvalue, value}});
    return scrollbar;
}

Widget XpScrollbarSetIncrement(Widget scrollbar, int increment) {
    xp_set(scrollbar, {{XmNincrement, increment}});
    return scrollbar;
}

Widget XpScrollbarSetPageIncrement(Widget scrollbar, int increment) {
    xp_set(scrollbar, {{XmNpageIncrement, increment}});
    return scrollbar;
}

void **XpScrollbarGetStatusInfo(Widget scrollbar) {
    return xp_user_data<void *>(scrollbar);
}
