// Messages with the sign of their kind, inside a window.
#include "uif/attribute_values.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp_classes.h"

#include <Xm/MessageB.h>

#include <span>

// The three creators below differ only in the type they pass, which picks Motif's symbol.
static Widget create_box(int type, Widget parent, const char *name, uif_component *component, uif_attr *attributes,
                         int n) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add(XmNdialogType, type).add_offsets(2).add_window_colors(component);
    // The label becomes the message text. As the span covers n attributes, the array needs no end
    // mark, but n must be right.
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::label) arguments.add_string(XmNmessageString, attr_value<wchar_t *>(given));
    arguments.add(XmNmarginWidth, 1).add(XmNmarginHeight, 1);
    Widget box = arguments.create(XmCreateMessageBox, parent, name);

    // Motif makes these parts with every message box. Unmanaging them leaves the symbol and the
    // message; the box still owns them.
    for (const unsigned char part :
         {XmDIALOG_OK_BUTTON, XmDIALOG_CANCEL_BUTTON, XmDIALOG_HELP_BUTTON, XmDIALOG_SEPARATOR})
        XtUnmanageChild(XmMessageBoxGetChild(box, part));
    // The font belongs to the label inside the box, which doesn't exist until the box has been
    // created, so it is set in a second step.
    xp_arguments font;
    font.add_font(XmNfontList, attribute::label_font, attributes, n);
    font.set(XmMessageBoxGetChild(box, XmDIALOG_MESSAGE_LABEL));
    return box;
}

Widget XpCreateMessageDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create_box(XmDIALOG_MESSAGE, parent, name, component, attributes, n);
}
Widget XpCreateErrorDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create_box(XmDIALOG_ERROR, parent, name, component, attributes, n);
}
Widget XpCreateWarningDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create_box(XmDIALOG_WARNING, parent, name, component, attributes, n);
}

// Attributes are handled one by one, because a label has to go to the message string, while the
// others take the standard way as a list of one.
int XpModifyDialog(uif_component *component, Widget box, uif_attr *attributes, int n) {
    int changed = 0;
    for (uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::label)
            xp_set_string(box, XmNmessageString, attr_value<wchar_t *>(given));
        else
            changed = Xp_standard_modify(component, box, &given, 1);
    }
    return changed;
}

// A null box is accepted and gives 0.
int XpDialogManage(Widget box, uif_component *) {
    if (box) XtManageChild(box);
    return box != nullptr;
}

// It stays in its window, which is hidden as a whole.
int XpDialogUnmanage(Widget box, uif_component *) {
    return box != nullptr;
}
