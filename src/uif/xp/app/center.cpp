#include "uif/xp/app/center.h"

#include "uif/warning.h"

#include <Xm/Form.h>

static constexpr char dummy_name[] = "__Centered__";

Widget XpAddDummyCenterWidget(Widget form) {
    return XtVaCreateManagedWidget(dummy_name, xmFormWidgetClass, form, XmNnavigationType, XmNONE, XmNtraversalOn,
                                   False, XmNmappedWhenManaged, False, XmNleftAttachment, XmATTACH_POSITION,
                                   XmNleftPosition, 50, XmNtopAttachment, XmATTACH_POSITION, XmNtopPosition, 50,
                                   nullptr);
}

Widget XpGetDummyCenterWidOf(Widget form) {
    Widget found = XtNameToWidget(form, dummy_name);
    return found && XtParent(found) == form ? found : nullptr;
}

static int half(Widget widget, const char *size) {
    return xp_get<Dimension>(widget, size) / 2;
}

int XpCenterWidgetInParent(Widget parent, Widget widget, const char *name, const uif_attr *attributes, int n) {
    bool horizontally = false, vertically = false;
    for (int i = 0; i < n; i++) {
        horizontally |= attributes[i].id == attribute::center_horiz_in_form;
        vertically |= attributes[i].id == attribute::center_vert_in_form;
    }
    if (!horizontally && !vertically) return 0;

    Widget dummy = XpGetDummyCenterWidOf(parent);
    if (!dummy) {
        uif_warning(warning_type::warning, "Could not center %0s in its parent\n", name);
        return 0;
    }
    if (horizontally)
        xp_set(
            widget,
            {{XmNleftAttachment, XmATTACH_WIDGET}, {XmNleftWidget, dummy}, {XmNleftOffset, -half(widget, XmNwidth)}});
    if (vertically)
        xp_set(widget,
               {{XmNtopAttachment, XmATTACH_WIDGET}, {XmNtopWidget, dummy}, {XmNtopOffset, -half(widget, XmNheight)}});
    return 1;
}

void XpReCenterWidgetInParent(Widget parent, Widget widget) {
    Widget dummy = XpGetDummyCenterWidOf(parent);
    if (!dummy) return;
    if (xp_get<Widget>(widget, XmNleftWidget) == dummy) xp_set(widget, {{XmNleftOffset, -half(widget, XmNwidth)}});
    if (xp_get<Widget>(widget, XmNtopWidget) == dummy) xp_set(widget, {{XmNtopOffset, -half(widget, XmNheight)}});
}
