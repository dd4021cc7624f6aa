#include "uif/xp/app/placed_label.h"

#include "uif/xp/app/arguments.h"

#include <Xm/Label.h>

#include <algorithm>

namespace {
// The label stands at one side of the form, and the field hangs on it with that side. All other sides of the two reach
// the form, but for the label's towards the field.
struct placement_rule {
    int placement;
    const char *label_offset;
    const char *label_free_side;
    const char *field_side;
    const char *field_neighbour;
};
const placement_rule placements[] = {
    {attribute::label_above, XmNtopOffset, XmNbottomAttachment, XmNtopAttachment, XmNtopWidget},
    {attribute::label_to_left, XmNleftOffset, XmNrightAttachment, XmNleftAttachment, XmNleftWidget},
    {attribute::label_to_right, XmNrightOffset, XmNleftAttachment, XmNrightAttachment, XmNrightWidget},
    {attribute::label_below, XmNbottomOffset, XmNtopAttachment, XmNbottomAttachment, XmNbottomWidget},
};

xp_arguments filling_the_form() {
    return {{XmNleftAttachment, XmATTACH_FORM},
            {XmNtopAttachment, XmATTACH_FORM},
            {XmNrightAttachment, XmATTACH_FORM},
            {XmNbottomAttachment, XmATTACH_FORM}};
}
} // namespace

Widget XpCreatePlacedLabel(Widget form, Widget field, XmString text, int placement, XmFontList fonts,
                           int vertical_offset, int horizontal_offset, int reduction, int foreground, int background) {
    xp_arguments field_place = filling_the_form();
    field_place.add(XmNleftOffset, horizontal_offset - reduction).add(XmNrightOffset, horizontal_offset - reduction);
    field_place.add(XmNtopOffset, vertical_offset - reduction).add(XmNbottomOffset, vertical_offset - reduction);

    const auto rule = std::ranges::find(placements, placement, &placement_rule::placement);
    if (!text || rule == std::end(placements)) {
        field_place.set(field);
        return nullptr;
    }

    xp_arguments look{{XmNlabelString, text}};
    if (fonts) look.add(XmNfontList, fonts);
    Widget label = look.add_colors(foreground, background).create(XmCreateLabel, form, "label");
    XtOverrideTranslations(label, xp_translations(xp_no_drag));
    XtManageChild(label);

    const bool beside = placement == attribute::label_to_left || placement == attribute::label_to_right;
    field_place.add(rule->field_side, XmATTACH_WIDGET).add(rule->field_neighbour, label).set(field);
    filling_the_form()
        .add(rule->label_free_side, XmATTACH_NONE)
        .add(rule->label_offset, beside ? horizontal_offset : vertical_offset)
        .set(label);
    return label;
}
