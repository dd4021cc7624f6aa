// Dialogs on a display of their own, from the call to the pixels and away again.
#include "screen_application.h"

#include <Xm/Form.h>
#include <Xm/Label.h>
#include <Xm/PushB.h>
#include <Xm/TextF.h>
#include <Xm/ToggleB.h>

namespace {

// With the two buttons that makes the 30 components named in the comparison. Both sides count with
// these constants, so they grow together.
constexpr int fields = 14, checks = 14; // and two buttons

std::string dialog() {
    std::string text = "Popup OkButton CancelButton\n";
    for (int i = 0; i < fields; i++)
        text += "field" + std::to_string(i) + " \"Field:\" InputPanel Columns 20 AttachRightToForm\n";
    for (int i = 0; i < checks; i++)
        text += "check" + std::to_string(i) + " \"Check\" CheckButton\n";
    return text;
}

// Both sides share the application.
void start_application() {
    // A static local, so the application starts once, in whichever benchmark comes first. The
    // Motif side needs it too, for the shell that its dialog hangs on and for the handling of
    // events.
    static const running_application application({{"many", dialog()}});
}

void of_the_framework(benchmark::State &state) {
    start_application();
    timed_by_the_clock(state, [] {
        // With reuse off, the dialog is to be made anew each time, as the Motif side does.
        const uif_attr once = attr(attribute::popup_reuse, 0);
        uif_popup_window("many", "many", &once, 1);
        uif_process_create_list();
        // The first round of events belongs to showing the dialog, the second, after the destroy
        // list, to taking it away. Both are timed.
        work_off_events();
        uif_remove_popup("many");
        uif_process_destroy_list();
        work_off_events();
    });
}

// The same dialog made by hand: fields, toggles and buttons in a column. The constructor builds
// and shows it, the destructor destroys it.
class motif_dialog {
public:
    motif_dialog() : form(XmCreateFormDialog(XpGetShellId(), const_cast<char *>("many"), nullptr, 0)) {
        for (int i = 0; i < fields; i++)
            add_field();
        for (int i = 0; i < checks; i++)
            add(XmCreateToggleButton, "Check");
        add(XmCreatePushButton, "Ok");
        add(XmCreatePushButton, "Cancel");
        // Managing the form is what pops up a Motif dialog. It comes last, so the form is laid out
        // with its children complete.
        XtManageChild(form);
    }
    // XmCreateFormDialog returns the form, not the dialog shell made around it. Destroying the
    // shell takes the form and its children along.
    ~motif_dialog() { XtDestroyWidget(XtParent(form)); }

private:
    using create_function = Widget (*)(Widget, String, ArgList, Cardinal);

    Widget add(create_function create, const char *name) {
        Widget widget = create(form, const_cast<char *>(name), nullptr, 0);
        // Each widget hangs below the one added before it. The first has none above, as last is
        // still null, and is attached to the form instead.
        xp_set(widget, {{XmNleftAttachment, XmATTACH_FORM},
                        {XmNtopAttachment, last ? XmATTACH_WIDGET : XmATTACH_FORM},
                        {XmNtopWidget, last}});
        XtManageChild(widget);
        return last = widget;
    }
    void add_field() {
        Widget line = add(XmCreateForm, "line");
        // Label and text are made directly, not with add, because they stand side by side within
        // the line. Passing through add would make them last, and the next row would be attached
        // to a widget that isn't its sibling.
        Widget label = XmCreateLabel(line, const_cast<char *>("Field:"), nullptr, 0);
        Widget text = XmCreateTextField(line, const_cast<char *>("text"), nullptr, 0);
        xp_set(label, {{XmNleftAttachment, XmATTACH_FORM}, {XmNbottomAttachment, XmATTACH_FORM}});
        xp_set(text, {{XmNcolumns, 20}, {XmNleftAttachment, XmATTACH_WIDGET}, {XmNleftWidget, label}});
        XtManageChild(label);
        XtManageChild(text);
    }

    Widget form, last = nullptr;
};

void of_motif(benchmark::State &state) {
    start_application();
    timed_by_the_clock(state, [] {
        {
            // The inner block ends the dialog's life before the second work_off_events, so the
            // events of its destruction are handled within the measured time.
            const motif_dialog dialog;
            work_off_events();
        }
        work_off_events();
    });
}

[[maybe_unused]] const int registered =
    compare_processes("show a dialog of 30 components", of_the_framework, "Motif", of_motif, 2);

} // namespace
