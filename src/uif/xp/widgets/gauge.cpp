// A bar that fills to the right or upwards.
#include "uif/class_data.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"

#include <Xm/Form.h>
#include <Xm/Frame.h>

#include <algorithm>

// Even an empty gauge shows a sliver.
static xp_resource place_of_end(const GaugeData &gauge) {
    // Position is in hundredths of the form, Motif's default fraction base. Upright, 30 puts the
    // top edge at 70, so the lowest 30 are filled; otherwise the right edge is at 30. A position
    // of 0 counts as 1.
    const int position = std::max(gauge.position, 1);
    if (gauge.orientation == orientation::vertical) return {XmNtopPosition, 100 - position};
    return {XmNrightPosition, position};
}

// The fill lies in a form and the form in a frame. The frame is returned unmanaged, for the caller
// to show.
Widget XpGaugeCreate(Widget parent, const char *, uif_component *component, uif_attr *attributes, int n) {
    const auto &gauge = *class_data_of<GaugeData>(component);
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add(XmNuserData, component).add(XmNshadowType, XmSHADOW_ETCHED_IN).add_offsets(2);
    Widget frame = arguments.add_input_colors(component).create(XmCreateFrame, parent, "gauge_frame");

    // The size of a cell when no font is given: 20 columns are then 200 pixels wide.
    unsigned short cell_width = 10, cell_height = 10;
    if (XmFontList fonts = XpExtractFontList(attribute::user_font, attributes, n))
        XpGetFontDims(fonts, &cell_width, &cell_height);
    // Without a resize policy of none, the form could change its size along with the fill.
    Widget background = xp_arguments({{XmNresizePolicy, XmRESIZE_NONE},
                                      {XmNwidth, gauge.columns * cell_width},
                                      {XmNheight, gauge.rows * cell_height}})
                            .add_input_colors(component)
                            .create(XmCreateForm, frame, "gauge_bg");

    const bool upright = gauge.orientation == orientation::vertical;
    // Three sides hold to the form and the moving one to a position, so a change of the gauge
    // needs just that position.
    Widget fill =
        xp_arguments({{XmNbackground, xp_shades_of(background, xp_get<Pixel>(background, XmNbackground)).pressed},
                      {XmNleftAttachment, XmATTACH_FORM},
                      {XmNbottomAttachment, XmATTACH_FORM},
                      {XmNtopAttachment, upright ? XmATTACH_POSITION : XmATTACH_FORM},
                      {XmNrightAttachment, upright ? XmATTACH_FORM : XmATTACH_POSITION},
                      place_of_end(gauge)})
            .create(XmCreateForm, background, "gauge_fg");
    XtManageChild(fill);
    XtManageChild(background);
    return frame;
}

int XpGaugeModify(uif_component *component, Widget frame, uif_attr *attributes, int n) {
    // The path uses the names given in XpGaugeCreate. The attachments stay as created, so the
    // orientation must still be the one of that time.
    xp_set(XtNameToWidget(frame, "gauge_bg.gauge_fg"), {place_of_end(*class_data_of<GaugeData>(component))});
    return Xp_standard_modify(component, frame, attributes, n);
}

int XpGaugeDestroy(Widget frame) {
    return Xp_standard_destroy(frame);
}

uif_component *XpGaugeGetComponent(Widget frame) {
    return xp_user_data<uif_component>(frame);
}
