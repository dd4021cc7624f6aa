// The class PopupButton: a push button that opens a dialog.
#include "uif/callbacks.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp_classes.h"

#include <Xm/PushB.h>

// A callback may destroy the button, which then still wants to tell that it was released.
template <int reason> static void report(Widget button, XtPointer component, XtPointer) {
    if (!xp_is_going(button)) uif_id_callback(static_cast<uif_component *>(component), reason);
}

Widget XpCreatePopupButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments look = uif_xlate_attrs_to_args(component, attributes, n);
    look.add_font(XmNfontList, attribute::user_font, attributes, n).add_input_colors(component);
    Widget button = look.add(XmNuserData, component).create(XmCreatePushButton, parent, name);
    xp_arguments().add_offsets(2 - xp_get<Dimension>(button, XmNhighlightThickness)).set(button);
    XtAddCallback(button, XmNactivateCallback, report<reason::activate>, component);
    XtAddCallback(button, XmNarmCallback, report<reason::arm>, component);
    XtAddCallback(button, XmNdisarmCallback, report<reason::disarm>, component);
    XtManageChild(button);
    return button;
}
