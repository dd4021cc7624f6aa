/*
 * Builds the widgets around a client's work area and places them by attachments in one Motif form.
 * The sizes come from xp_client_frame_sizes, measured once and then shared by the offsets here.
 * xp_create_client_frame makes the parts in an order that serves both stacking and attachment:
 * inner frame, edge handles, buttons, one corner, title, other corners. Handles and buttons are
 * stored in client->decor, where later steps find the neighbours that they attach to. At the end
 * the title and the handles get xp_drag_frame as their mouse handler.
 */
#include "uif/xp/windows/frame.h"

#include "uif/appearance.h"
#include "uif/attribute_values.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp/windows/decorations.h"
#include "uif/xp/windows/drag.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <Xm/CascadeB.h>
#include <Xm/Form.h>
#include <Xm/Frame.h>
#include <Xm/PushB.h>
#include <Xm/RowColumn.h>

#include <algorithm>
#include <span>

// --- sizes ---

static xp_frame_sizes sizes_of_window_manager() {
    // Without a frame from the window manager the defaults hold, a border of 10 and a title of 20.
    if (!XpIsShellReparented()) return {};
    Widget shell = XpGetShellId();
    const int width = xp_get<Dimension>(shell, XmNwidth), height = xp_get<Dimension>(shell, XmNheight);
    auto outer_width = static_cast<unsigned short>(width), outer_height = static_cast<unsigned short>(height);
    Xpgetouterwindowdims(shell, &outer_width, &outer_height);
    // The extra width is two borders; the extra height less that is the title. An 800x600 shell in
    // an 812x632 outer window gives a border of 6 and a title of 32 - 12 = 20.
    return {std::max(4, (outer_width - width) / 2), std::max(10, outer_height + width - height - outer_width)};
}

static int title_text_height() {
    uif_attr label_font = attr(attribute::label_font, _uifGetDefFontFromDatabase(attribute::label_font));
    XmFontList fonts = XpExtractFontList(attribute::label_font, &label_font, 1);
    if (!fonts) fonts = xp_get<XmFontList>(XpGetShellId(), XmNbuttonFontList);
    unsigned short height;
    XpGetFontDims(fonts, nullptr, &height);
    return height;
}

// The window manager's own titles may be lower than ours, or missing.
static xp_frame_sizes read_frame_sizes() {
    xp_frame_sizes sizes = sizes_of_window_manager();
    constexpr int shadows = 2;
    // One pixel of shadow above the text and one below: text 24 high needs a title of 26.
    sizes.title_height = std::max(sizes.title_height, title_text_height() + shadows);
    return sizes;
}

// The first call measures, and its result stays for the life of the program. The shell must exist
// by then, and later changes of font or window manager don't count.
const xp_frame_sizes &xp_client_frame_sizes() {
    static const xp_frame_sizes sizes = read_frame_sizes();
    return sizes;
}

int XpGetFrameDims(int *top, int *side) {
    if (!XpGetMainClientArea()) return 0;
    *top = xp_client_frame_sizes().corner();
    *side = xp_client_frame_sizes().border;
    return 1;
}

// --- places in the form ---

namespace {
struct side {
    const char *attachment, *offset, *widget;
};
const side left{XmNleftAttachment, XmNleftOffset, XmNleftWidget};
const side right{XmNrightAttachment, XmNrightOffset, XmNrightWidget};
const side top{XmNtopAttachment, XmNtopOffset, XmNtopWidget};
const side bottom{XmNbottomAttachment, XmNbottomOffset, XmNbottomWidget};

void to_form(xp_arguments &arguments, const side &side, int offset) {
    arguments.add(side.attachment, XmATTACH_FORM).add(side.offset, offset);
}
void to_widget(xp_arguments &arguments, const side &side, Widget widget, int offset = 0) {
    arguments.add(side.attachment, XmATTACH_WIDGET).add(side.widget, widget).add(side.offset, offset);
}

Widget show(Widget widget) {
    XtManageChild(widget);
    return widget;
}

// --- handles ---

// A handle at one end of a side has a size; the one between leaves room for the corners.
enum place { begin = 0, between = 1, end = 2 };

// Sets one axis, so a handle needs two calls. A handle between the corners is attached on both
// sides and the form stretches it; one at an end is attached there alone and gets a fixed length.
void place_handle(xp_arguments &look, int place, const side &first, const side &last, const char *length, int size) {
    if (place == between) {
        to_form(look, first, xp_client_frame_sizes().corner() - 1);
        to_form(look, last, xp_client_frame_sizes().corner() - 1);
    } else {
        to_form(look, place == begin ? first : last, 0);
        look.add(length, size);
    }
}

// The number splits into column and row, each from 0 to 2. Number 6 gives column 2 and row 1: with
// the default sizes a strip 8 wide at the right, from 29 below the top to 29 above the bottom.
void create_handle(xp_client *client, const xp_frame_handle &handle) {
    const int column = (handle.number - 1) % 3, row = (handle.number - 1) / 3;
    const bool is_corner = column != between && row != between;
    const int size = is_corner ? xp_client_frame_sizes().corner() - 1 : xp_client_frame_sizes().border - 2;
    xp_arguments look{
        {XmNshadowType, XmSHADOW_OUT}, {XmNshadowThickness, 1}, {XmNtraversalOn, False}, {XmNuserData, client}};
    place_handle(look, column, left, right, XmNwidth, size);
    place_handle(look, row, top, bottom, XmNheight, size);
    client->decor.*handle.widget = show(look.create(XmCreateFrame, client->form, "wm_sep"));
}

// --- the title bar ---

xp_arguments flat_button() {
    // With XmNrecomputeSize off, a new label doesn't resize the button, so the attachments keep
    // deciding.
    return {{XmNshadowThickness, 1}, {XmNhighlightThickness, 0}, {XmNfillOnArm, False},  {XmNmarginHeight, 0},
            {XmNmarginWidth, 0},     {XmNrecomputeSize, False},  {XmNtraversalOn, False}};
}

void add_picture(xp_arguments &look, int index) {
    look.add_loaded_font()
        .add(XmNlabelType, XmPIXMAP)
        .add(XmNalignment, XmALIGNMENT_CENTER)
        .add(XmNlabelPixmap, GetDecorPixmap(index));
}

Widget show_without_drag(Widget button) {
    XtOverrideTranslations(button, xp_translations(xp_no_drag));
    return show(button);
}

// The bar fills the top left corner between the edge handles, which must exist already. With the
// default sizes it reaches from 8, just under the top handle, to 28, one above the left handle
// that begins at 29: exactly the title height of 20.
void create_menu_button(xp_client *client) {
    xp_decorations &decor = client->decor;
    xp_arguments bar_look = flat_button();
    to_widget(bar_look, top, decor.top);
    to_widget(bar_look, bottom, decor.left, 1);
    to_widget(bar_look, left, decor.left);
    to_widget(bar_look, right, decor.top);
    Widget bar = bar_look.create(XmCreateMenuBar, client->form, "wm_menu");

    xp_arguments look = flat_button();
    add_picture(look, 0);
    look.add(XmNheight, xp_client_frame_sizes().title_height).add(XmNwidth, xp_client_frame_sizes().title_height - 1);
    decor.menu = show_without_drag(look.add(XmNuserData, client).create(XmCreateCascadeButton, bar, "wm_menu"));
    xp_set(decor.menu, {{XmNmarginWidth, 0}}); // Motif has given it one for menu bars
    show(bar);
}

// Maximise fills the top right corner between the edge handles. Minimise attaches to it and so
// comes second, with a width of its own because its left side is free.
void create_size_buttons(xp_client *client) {
    xp_decorations &decor = client->decor;
    xp_arguments maximise = flat_button();
    add_picture(maximise, 2);
    to_widget(maximise, top, decor.top);
    to_widget(maximise, right, decor.right);
    to_widget(maximise, left, decor.top);
    to_widget(maximise, bottom, decor.right, 1);
    decor.maximise = show_without_drag(maximise.create(XmCreatePushButton, client->form, "wm_max"));

    xp_arguments minimise = flat_button();
    add_picture(minimise, 1);
    to_widget(minimise, top, decor.top);
    to_widget(minimise, right, decor.maximise);
    to_widget(minimise, bottom, decor.right, 1);
    minimise.add(XmNwidth, xp_client_frame_sizes().title_height + 1);
    decor.minimise = show_without_drag(minimise.create(XmCreatePushButton, client->form, "wm_min"));
}

// A title that is too long shows its begin.
void align_title(Widget title) {
    const xp_string text(xp_get<XmString>(title, XmNlabelString));
    const bool fits =
        XmStringWidth(xp_get<XmFontList>(title, XmNfontList), text.get()) <= xp_get<Dimension>(title, XmNwidth);
    const unsigned char alignment = fits ? XmALIGNMENT_CENTER : XmALIGNMENT_BEGINNING;
    if (alignment != xp_get<unsigned char>(title, XmNalignment)) xp_set(title, {{XmNalignment, alignment}});
}

// The width is known only once the form has laid out the title, so the alignment is checked again
// whenever the title is mapped or resized.
void follow_title_width(Widget title, XtPointer, XEvent *event, Boolean *) {
    if (event->type == MapNotify || event->type == ConfigureNotify) align_title(title);
}

// Attaches to the minimise button and the top left handle, so both must exist. With a null title
// Motif shows the widget's name, here client->name.
void create_title(xp_client *client, const wchar_t *title, XmFontList fonts) {
    xp_decorations &decor = client->decor;
    xp_arguments look = flat_button();
    to_widget(look, top, decor.top);
    to_widget(look, right, decor.minimise);
    to_widget(look, left, decor.top_left);
    to_widget(look, bottom, decor.right, 1);
    if (title) look.add_string(XmNlabelString, title);
    if (fonts) look.add(XmNfontList, fonts);
    decor.title = show_without_drag(look.create(XmCreatePushButton, client->form, client->name.c_str()));
    client->title = decor.title;
    XtAddEventHandler(client->title, StructureNotifyMask, False, follow_title_width, nullptr);
}

// The top offset of corner() - 2, 28 with the default sizes, is where the title bar ends. The user
// data lets GrabClientFocus find the client on its way up from a widget inside.
Widget create_inner_frame(xp_client *client) {
    const int inset = xp_client_frame_sizes().border - 2;
    xp_arguments look{
        {XmNshadowType, XmSHADOW_IN}, {XmNshadowThickness, 1}, {XmNnavigationType, XmNONE}, {XmNuserData, client}};
    to_form(look, left, inset);
    to_form(look, right, inset);
    to_form(look, bottom, inset);
    to_form(look, top, xp_client_frame_sizes().corner() - 2);
    return show(look.create(XmCreateFrame, client->form, "inner"));
}
} // namespace

// The parts overlap, and what is made first lies on top: the corners are squares behind the title bar.
Widget xp_create_client_frame(xp_client *client, Widget parent, const wchar_t *title, XmFontList fonts) {
    xp_arguments look{{XmNshadowType, XmSHADOW_OUT}, {XmNshadowThickness, 1}, {XmNnavigationType, XmNONE}};
    to_form(look, left, xp_client_frame_sizes().border);
    to_form(look, top, xp_client_frame_sizes().border + xp_client_frame_sizes().corner());
    client->frame = look.create(XmCreateFrame, parent, client->name.c_str());

    xp_arguments form_look{{XmNnavigationType, XmNONE}};
    client->form = form_look.create(XmCreateForm, client->frame, "wm_form");
    Widget inner = create_inner_frame(client);

    const std::span edges(xp_frame_handles, 4), corners(xp_frame_handles + 4, 4);
    for (const xp_frame_handle &edge : edges)
        create_handle(client, edge);
    create_menu_button(client);
    create_size_buttons(client);
    // The title attaches to this corner, so it is made before the title and the others after it.
    create_handle(client, corners[0]);
    create_title(client, title, fonts);
    for (const xp_frame_handle &corner : corners.subspan(1))
        create_handle(client, corner);

    // Moves arrive only while a button is held. The menu, maximise and minimise buttons don't get
    // the handler, so a press on them starts no drag.
    constexpr EventMask mouse = ButtonPressMask | ButtonReleaseMask | ButtonMotionMask;
    XtAddEventHandler(client->title, mouse, False, xp_drag_frame, client);
    for (const xp_frame_handle &handle : xp_frame_handles)
        XtAddEventHandler(client->decor.*handle.widget, mouse, False, xp_drag_frame, client);
    return inner;
}

// The title doesn't resize for its label, so no ConfigureNotify would align the new text; it is
// done here.
void xp_set_client_title(xp_client *client, const wchar_t *title) {
    xp_set_string(client->title, XmNlabelString, title);
    align_title(client->title);
}
