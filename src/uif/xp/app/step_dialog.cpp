// The dialog in which a replay that goes step by step waits for the user.
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/events.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp_app.h"

#include <Xm/DialogS.h>
#include <Xm/Form.h>
#include <Xm/Label.h>
#include <Xm/PushB.h>

namespace {
struct {
    Widget shell;
    std::vector<Window> windows; // all of the dialog's
    int choice;                  // 0 while it waits
} dialog;

void xp_step_choice_cb(Widget, XtPointer choice, XtPointer) {
    dialog.choice = static_cast<int>(reinterpret_cast<std::intptr_t>(choice));
}

XtPointer client_data(int choice) {
    return reinterpret_cast<XtPointer>(static_cast<std::intptr_t>(choice));
}

// Buttons stand side by side, a third of the row each.
Widget create_button(Widget form, const char *name, int column, int choice) {
    xp_arguments place{{XmNleftAttachment, XmATTACH_POSITION},  {XmNleftPosition, column},
                       {XmNrightAttachment, XmATTACH_POSITION}, {XmNrightPosition, column + 1},
                       {XmNbottomAttachment, XmATTACH_FORM},    {XmNbottomOffset, 5}};
    Widget button = place.create(XmCreatePushButton, form, name);
    XtAddCallback(button, XmNactivateCallback, xp_step_choice_cb, client_data(choice));
    return button;
}

void xp_create_step_box() {
    dialog.shell = xp_arguments{{XtNtitle, "Single Step"}, {XmNdeleteResponse, XmDO_NOTHING}}.create(
        XmCreateDialogShell, XpGetShellId(), "UifSingleStep");
    Widget form = xp_arguments{{XmNautoUnmanage, False}, {XmNfractionBase, 3}, {XmNmarginHeight, 50}}.create(
        XmCreateForm, dialog.shell, "SingleStepForm");

    Widget step = create_button(form, "Step", 0, step_choice::step);
    Widget go_on = create_button(form, "Continue", 1, step_choice::go_on);
    Widget interactive = create_button(form, "Interactive", 2, step_choice::interactive);
    xp_arguments above{{XmNleftAttachment, XmATTACH_FORM},
                       {XmNrightAttachment, XmATTACH_FORM},
                       {XmNtopAttachment, XmATTACH_FORM},
                       {XmNtopOffset, 5},
                       {XmNbottomAttachment, XmATTACH_WIDGET},
                       {XmNbottomWidget, step},
                       {XmNbottomOffset, 5}};
    Widget label = above.create(XmCreateLabel, form, "Single Step");

    for (Widget widget : {label, go_on, interactive, step, form})
        XtManageChild(widget);
    xp_add_close_callback(dialog.shell, xp_step_choice_cb, client_data(step_choice::go_on));
    for (Widget widget : {dialog.shell, form, label, step, go_on, interactive})
        dialog.windows.push_back(XtWindow(widget));
}
} // namespace

int XpWaitForStepEvent() {
    if (!dialog.shell)
        xp_create_step_box();
    else
        XtManageChild(dialog.shell);

    XpAddGrab(dialog.shell, True, True);
    dialog.choice = 0;
    xp_take_events(dialog.windows, [] { return dialog.choice != 0; });
    XpRemoveGrab(dialog.shell);
    return dialog.choice;
}

int XpRemoveStepBox() {
    if (!dialog.shell) return 0;
    XtUnmanageChild(dialog.shell);
    return 1;
}
