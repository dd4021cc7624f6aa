// What stands in a window beside the widgets that take input: forms, labels and separators.
#include "uif/class_data.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/center.h"
#include "uif/xp_classes.h"

#include <Xm/Form.h>
#include <Xm/Label.h>
#include <Xm/Separator.h>

#include <span>

// The form is no tab group itself. It is returned unmanaged, for the caller to fill and show,
// while labels and separators are managed here at once.
Widget XpCreateForm(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add(XmNnavigationType, XmNONE).add_window_colors(component);
    Widget form = arguments.create(XmCreateForm, parent, name);
    XpAddDummyCenterWidget(form);
    return form;
}

Widget XpCreateLabel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add_font(XmNfontList, attribute::label_font, attributes, n).add_offsets(2).add_window_colors(component);
    // Left and right map to Motif's beginning and end. For another justification, or none, nothing
    // is added here; a Motif label centres its text by default.
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id != attribute::label_justify) continue;
        if (given.value == justification::left) arguments.add(XmNalignment, XmALIGNMENT_BEGINNING);
        if (given.value == justification::right) arguments.add(XmNalignment, XmALIGNMENT_END);
    }
    Widget label = arguments.create(XmCreateLabel, parent, name);
    XpCenterWidgetInParent(parent, label, name, attributes, n);
    XtOverrideTranslations(label, xp_translations(xp_no_drag));
    // Managed last, when its place and translations are set, so the parent lays it out once with
    // all of them.
    XtManageChild(label);
    return label;
}

// Goes the way of a label, but with no font or text to set it needs just the window colours.
Widget XpCreateSeparator(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    Widget separator = arguments.add_window_colors(component).create(XmCreateSeparator, parent, name);
    XpCenterWidgetInParent(parent, separator, name, attributes, n);
    XtManageChild(separator);
    return separator;
}
