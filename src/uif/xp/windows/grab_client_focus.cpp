/*
 * Gives the focus to the innermost client around a widget that doesn't have it yet and has a
 * component; if the walk up the parents finds none, a scroll bar takes the keyboard itself.
 */
#include "uif/component_values.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/replaceable_text.h"
#include "uif/xp/windows/window_stack.h"

#include <Xm/ScrollBar.h>

void GrabClientFocus(Widget widget, XEvent *, String *, Cardinal *) {
    for (Widget around = widget; around; around = XtParent(around)) {
        void *user_data = xp_user_data<void>(around);
        // Other widgets keep other things in their user data, such as an icon, so the pointer is
        // looked up before the cast.
        if (!XpWmFindClient(user_data)) continue;
        auto *client = static_cast<xp_client *>(user_data);
        if (XpWmIsFocus(client)) continue;

        client->focus_widget = widget;
        if (!client->component) continue;
        modify_attribute(client->component, attribute::make_current, 1);
        xp_keep_text(); // a click puts the cursor into it
        _uif_client_activate(client->component);
        return;
    }
    if (XtIsSubclass(widget, xmScrollBarWidgetClass)) XmProcessTraversal(widget, XmTRAVERSE_CURRENT);
}
