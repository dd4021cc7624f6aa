#include "uif/xp/app/widget_link.h"

static void forget(Widget, XtPointer remembered, XtPointer) {
    *static_cast<Widget *>(remembered) = nullptr;
}

xp_widget_link &xp_widget_link::operator=(Widget other) {
    if (widget) XtRemoveCallback(widget, XmNdestroyCallback, forget, &widget);
    widget = other;
    if (widget) XtAddCallback(widget, XmNdestroyCallback, forget, &widget);
    return *this;
}
