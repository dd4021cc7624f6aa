// Where labels and centred widgets stand in their form.
#include <gtest/gtest.h> // X's headers break it, so it goes first

#include "support/test_screen.h"

#include "uif/attribute_values.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/center.h"
#include "uif/xp/app/placed_label.h"
#include "uif/xp_app.h"

#include <Xm/Form.h>
#include <Xm/PushB.h>
#include <Xm/TextF.h>

namespace {

// Edges relative to the parent. Right and bottom are the first pixels outside, so two boxes touch
// when the right of one equals the left of the other.
struct box {
    int left, top, right, bottom;
};
box box_of(Widget widget) {
    const int x = xp_get<Position>(widget, XmNx), y = xp_get<Position>(widget, XmNy);
    return {x, y, x + xp_get<Dimension>(widget, XmNwidth), y + xp_get<Dimension>(widget, XmNheight)};
}

Widget create_form(Widget parent) {
    Widget form = XmCreateForm(parent, const_cast<char *>("form"), nullptr, 0);
    XtManageChild(form);
    return form;
}

// Answers the number of labels that don't stand at their side of the field.
int misplaced_labels() {
    int wrong = 0;
    for (const int side :
         {attribute::label_above, attribute::label_to_left, attribute::label_to_right, attribute::label_below}) {
        Widget form = create_form(XpGetShellId());
        Widget field = XmCreateTextField(form, const_cast<char *>("field"), nullptr, 0);
        const xp_string text = wstrtoXpString(L"Name");
        Widget label = XpCreatePlacedLabel(form, field, text.get(), side, nullptr, 2, 2, 0, -1, -1);
        XtManageChild(field);
        // The form gives its children their places only when it is laid out, so the boxes are read
        // after this and not before.
        XtRealizeWidget(XpGetShellId());
        const box f = box_of(field), l = box_of(label);
        // Two pixels must lie between the form's edge and whatever comes first, and two more
        // between label and field. For a label above with a height of 20, the field has to begin
        // at 24. Only this direction is checked, not how the two are aligned across it.
        const bool right = side == attribute::label_above     ? l.top == 2 && l.bottom + 2 == f.top
                           : side == attribute::label_to_left ? l.left == 2 && l.right + 2 == f.left
                           : side == attribute::label_below   ? f.top == 2 && f.bottom + 2 == l.top
                                                              : f.left == 2 && f.right + 2 == l.left;
        wrong += !right;
        // The next side needs a shell without the old form.
        XtDestroyWidget(form);
    }
    return wrong;
}

int distance_from_centre(Widget form, Widget widget) {
    const box outer = box_of(form), inner = box_of(widget);
    // This is twice the distance, as both edges of the widget are added. In a form 100 wide, a
    // widget from 32 to 72 gives -4, thus 2 pixels off. The form's own position plays no part,
    // since the widget's edges are counted from it.
    const int across = (outer.right - outer.left) - (inner.left + inner.right);
    const int down = (outer.bottom - outer.top) - (inner.top + inner.bottom);
    return std::max(std::abs(across), std::abs(down)) / 2;
}

int open_display() {
    int count = 1;
    // Laid out like the arguments of main, with a null at the end, and writable because Xt may
    // take options out.
    char name[] = "demo", *arguments[] = {name, nullptr};
    return XpInitialize(&count, arguments, "demo", "Demo");
}

} // namespace

TEST(Placement, LabelsStandAtTheirSideOfTheField) {
    test_screen display;
    // The exit code carries the number of wrong labels. There are four sides, so 5 can only mean
    // that no display was opened.
    program &shown = display.start([] { return open_display() ? misplaced_labels() : 5; });
    EXPECT_EQ(shown.wait_for_end(), 0);
}

TEST(Placement, CentredWidgetsStayCentredWhenTheyGrow) {
    test_screen display;
    program &shown = display.start([] {
        open_display();
        Widget form = create_form(XpGetShellId());
        XpAddDummyCenterWidget(form);
        Widget button = XmCreatePushButton(form, const_cast<char *>("Middle"), nullptr, 0);
        const uif_attr centred[] = {attr(attribute::center_horiz_in_form, 0), attr(attribute::center_vert_in_form, 0)};
        XpCenterWidgetInParent(form, button, "Middle", centred, 2);
        XtManageChild(button);
        XtRealizeWidget(XpGetShellId());
        const int before = distance_from_centre(form, button);
        // Growing alone would leave the left and top edges where they were, so the widget has to
        // be centred again below.
        xp_set(button, {{XmNwidth, 301}, {XmNheight, 81}});
        XpReCenterWidgetInParent(form, button);
        const int after = distance_from_centre(form, button);
        std::printf("%d pixels, then %d\n", before, after);
        // One pixel is allowed for rounding. The button must also still be managed, as an
        // unmanaged one could have the right place without being shown.
        return before <= 1 && after <= 1 && XtIsManaged(button) ? 0 : 1;
    });
    EXPECT_EQ(shown.wait_for_end(), 0);
}
