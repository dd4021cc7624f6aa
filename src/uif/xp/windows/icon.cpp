/*
 * Builds and runs the icon that stands for a client: a title frame whose offsets are the icon's
 * place, and an image frame attached to it, so that moving the title moves both. One xp_icon ties
 * the widgets together; the title form hands it out as user data, and it is deleted when the title
 * frame is destroyed. Both buttons feed follow_mouse, where a press stores the start, a move draws
 * an outline, and a release ends in drop or click. The arrangement functions keep a vector of
 * slots, in which icon->slot is an index.
 */
#include "uif/xp/windows/icon.h"

#include "uif/callbacks.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/rubber_band.h"
#include "uif/xp/windows/drag.h"
#include "uif/xp/windows/window_menu.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_app.h"
#include "uif/xp_controls.h"

#include <Xm/Form.h>
#include <Xm/Frame.h>
#include <Xm/PushB.h>
#include <Xm/RowColumn.h>

#include <algorithm>
#include <iterator>

static constexpr int image_size = 32;

// --- place and size ---

static xp_size size_of(Widget widget) {
    return {xp_get<Dimension>(widget, XmNwidth), xp_get<Dimension>(widget, XmNheight)};
}

// Copies place and size from the widgets. The title's offsets count from the client area, the
// image's from the title frame that it is attached to.
void get_icon_size(xp_icon *icon) {
    const auto read = [](Widget frame) {
        const xp_size size = size_of(frame);
        return xp_geometry{xp_get<int>(frame, XmNleftOffset), xp_get<int>(frame, XmNtopOffset), size.width,
                           size.height};
    };
    icon->title = read(icon->title_frame);
    icon->image = read(icon->image_frame);
}

// Centres the image over the title. An 80 wide title and a 32 wide image give an inset of 24. A 20
// wide title gives -6: the image juts out by 6 on each side, and x is held at 6 or more.
void XpIconClientSetPosition(xp_icon *icon, int x, int y) {
    const int inset = (size_of(icon->title_frame).width - size_of(icon->image_frame).width) / 2;
    xp_set(icon->image_frame, {{XmNleftOffset, inset}, {XmNtopOffset, -size_of(icon->image_frame).height}});
    xp_set(icon->title_frame, {{XmNleftOffset, std::max(x, -inset)}, {XmNtopOffset, y}});
    get_icon_size(icon);
}

// Returns the slot without storing it in the icon or moving the icon. A reused slot leaves the
// icon box as it is, a new one resizes it: a single row ends at the right side of the last slot,
// say 100 + 90 = 190, and several rows take the whole view width.
int XpIconAddArrangement(xp_icon *icon, std::vector<xp_icon_slot> &slots) {
    get_icon_size(icon);
    const std::size_t before = slots.size();
    const int slot = xp_take_icon_slot(slots, icon->title.width, icon->image.width,
                                       icon->title.height + icon->image.height, xp_view_size().width);
    if (slots.size() > before) {
        const xp_icon_slot &last = slots.back();
        const bool one_row = last.y == slots.front().y;
        XpWmSetIconBoxSize(one_row ? last.x + last.width : xp_view_size().width, last.y + icon->title.height);
    }
    return slot;
}

// The entry stays in the vector, so the indexes of other icons still hold. A second call does
// nothing, as the slot is then -1.
void XpIconRemoveArrangement(xp_icon *icon, std::vector<xp_icon_slot> &slots) {
    if (icon->slot != -1) slots[icon->slot].used = false;
    icon->slot = -1;
}

// Old indexes mean nothing after the clear, so they are reset before the iconified clients take
// new slots in their order. Each of those clients needs an icon.
void XpIconUpdateArrangement(const std::vector<xp_client *> &stack, const std::vector<xp_client *> &iconified,
                             std::vector<xp_icon_slot> &slots) {
    slots.clear();
    for (const xp_client *client : stack) {
        if (client->icon) xp_user_data<xp_icon>(client->icon)->slot = -1;
    }
    for (const xp_client *client : iconified) {
        auto *icon = xp_user_data<xp_icon>(client->icon);
        icon->slot = XpIconAddArrangement(icon, slots);
    }
}

// --- the mouse ---

namespace {
void press(xp_icon *icon, Widget widget, XButtonEvent &event) {
    XpWmRaise(icon->client);
    XpWmSetCurrentClient(icon->client, 0);
    // The state is that from just before this press, so a button pressed while another is held
    // starts neither a drag nor the menu.
    const unsigned held = event.state & (Button1Mask | Button2Mask | Button3Mask);
    if (event.button == Button1 && !held) {
        XpRaiseTopShell();
        get_icon_size(icon);
        icon->pressed = true;
        icon->moved = false;
        icon->press_x = event.x;
        icon->press_y = event.y;
    } else if (event.button == Button3 && !held) {
        XpIconClientPostMenu(widget, icon, reinterpret_cast<XEvent *>(&event));
    }
}

// Title and image stay inside the client area at the left and at the top.
xp_spot target(const xp_icon *icon, int x, int y) {
    const int leftmost = std::max(0, (icon->image.width - icon->title.width) / 2);
    return {std::max(leftmost, icon->title.x + x - icon->press_x),
            std::max(icon->image.height, icon->title.y + y - icon->press_y)};
}

// Goes clockwise around the image and the title below it as one shape; the ninth point repeats the
// first to close it.
void draw_outline(const xp_icon *icon, xp_spot title) {
    const int left = title.x, right = title.x + icon->title.width;
    const int image_left = left + (icon->title.width - icon->image.width) / 2;
    const int image_right = image_left + icon->image.width;
    const int top = title.y - icon->image.height, bottom = title.y + icon->title.height;
    const auto point = [](int x, int y) { return XPoint{static_cast<short>(x), static_cast<short>(y)}; };
    const XPoint outline[] = {
        point(image_left, top), point(image_right, top),    point(image_right, title.y),
        point(right, title.y),  point(right, bottom),       point(left, bottom),
        point(left, title.y),   point(image_left, title.y), point(image_left, top),
    };
    XpDrawClientRbPoly(outline, static_cast<int>(std::size(outline)));
}

void drop(xp_icon *icon, xp_spot place) {
    XpIconClientSetPosition(icon, place.x, place.y);
    XpEndClientRb();
    // A slot that the icon holds moves along with it, so the vector records where the icon now is.
    if (icon->slot == -1) return;
    xp_icon_slot &slot = xp_main_client_area()->icon_slots[icon->slot];
    slot.x = place.x;
    slot.y = place.y;
}

// A double click may go from one icon to another: then it opens the second.
void click(xp_icon *icon, Time time) {
    static struct {
        bool seen;
        Time time;
    } last;
    // A first click sets seen and returns. A second one in time clears it and opens the window;
    // one that comes too late counts as a first again. After opening, the next click starts a new
    // pair.
    last.seen = !(last.seen && xp_is_double_click(last.time, time));
    last.time = time;
    if (last.seen) return;
    XpIconClientUnpostMenu(icon);
    XpWmDeIconify(icon->client);
}

void follow_mouse(Widget widget, XtPointer data, XEvent *event, Boolean *) {
    auto *icon = static_cast<xp_icon *>(data);
    if (event->type == ButtonPress) {
        press(icon, widget, event->xbutton);
    } else if (event->type == MotionNotify && icon->pressed) {
        const XMotionEvent &motion = event->xmotion;
        // Stays set once the pointer has gone far enough, so an icon that is dragged back gets
        // dropped, not clicked.
        icon->moved |= !xp_is_still(motion.x - icon->press_x, motion.y - icon->press_y);
        if (icon->moved) draw_outline(icon, target(icon, motion.x, motion.y));
    } else if (event->type == ButtonRelease && event->xbutton.button == Button1 && icon->pressed) {
        icon->pressed = false;
        icon->moved ? drop(icon, target(icon, event->xbutton.x, event->xbutton.y)) : click(icon, event->xbutton.time);
    }
}
} // namespace

// Needs a button event. There x_root - x is the left side of the widget on the screen. Counted
// from an 80 wide title, the right side of a 32 wide image lies at (80 + 32) / 2 = 56; from the
// image itself, at 32. The menu ends 4 pixels above the image.
void XpIconClientPostMenu(Widget widget, xp_icon *icon, XEvent *event) {
    get_icon_size(icon);
    constexpr int distance = 4;
    const int menu_height = size_of(icon->icon_menu).height;
    const bool on_title = widget == icon->title_button;
    const int image_right = on_title ? (icon->title.width + icon->image.width) / 2 : icon->image.width;
    const int image_top = on_title ? -icon->image.height : 0;

    XButtonEvent place = event->xbutton; // the menu stands above the image, at its right
    place.x_root += image_right - place.x + distance;
    place.y_root += image_top - menu_height - place.y - distance;
    XmMenuPosition(icon->icon_menu, &place);
    XtManageChild(icon->icon_menu);
}

void XpIconClientUnpostMenu(xp_icon *icon) {
    XtUnmanageChild(icon->icon_menu);
}

// --- creation ---

namespace {
// A square in a frame.
Pixmap create_default_image(const xp_client_area *area, Widget widget) {
    Display *display = XtDisplay(widget);
    const Pixmap image = XCreatePixmap(display, RootWindowOfScreen(XtScreen(widget)), image_size, image_size,
                                       static_cast<unsigned>(xp_get<int>(widget, XmNdepth)));
    GC gc = XCreateGC(display, image, 0, nullptr);
    XSetForeground(display, gc, area->background);
    // A new pixmap has undefined contents, so the whole square is filled first.
    XFillRectangle(display, image, gc, 0, 0, image_size, image_size);
    XSetForeground(display, gc, area->foreground);
    // XDrawRectangle covers one pixel more than its width, here 2 to 29. The filled square goes
    // from 4 to 27, which leaves a ring of one pixel between them.
    XDrawRectangle(display, image, gc, 2, 2, 27, 27);
    XSetForeground(display, gc, xp_get<Pixel>(XpGetMainClientArea(), XmNtopShadowColor));
    XFillRectangle(display, image, gc, 4, 4, 24, 24);
    XFreeGC(display, gc);
    return image;
}

Pixmap image_of(const xp_icon *icon) {
    if (const Pixmap image = _uif_client_iconimage(icon->image_form, icon->component)) return image;
    uif_warning(warning_type::warning, "Client %s has no Icon Image", icon->name.c_str());
    // Made for the first icon that needs it and then shared by later ones, so no single icon may
    // free it.
    static const Pixmap image = create_default_image(xp_main_client_area(), icon->image_form);
    return image;
}

std::wstring title_of(const xp_icon *icon) {
    if (const wchar_t *title = _uif_client_icontitle(icon->component)) return title;
    uif_warning(warning_type::warning, "Client %s has no Icon Title", icon->name.c_str());
    return xp_wide(icon->name.c_str());
}

void XpIconDeIconifyAction(Widget widget, XEvent *, String *, Cardinal *) {
    if (const auto *icon = xp_user_data<xp_icon>(widget)) XpWmDeIconify(icon->client);
}

// The keys that open the window. The action has to be known before its name is read.
XtTranslations opening_keys() {
    static XtActionsRec action{const_cast<char *>("XpIconDeIconifyAction"), XpIconDeIconifyAction};
    // Each icon asks for the keys, but the static makes the action register just once.
    static const bool known = (XtAppAddActions(XpgetAppContext(), &action, 1), true);
    static_cast<void>(known);
    return xp_translations(":<Key>osfActivate: XpIconDeIconifyAction()\n"
                           "~s ~m ~a<Key>Return: XpIconDeIconifyAction()\n"
                           ":<Key>KP_Enter: XpIconDeIconifyAction()");
}

Widget create_frame(const xp_icon *icon, Widget parent, xp_arguments place) {
    place.add(XmNshadowThickness, 0).add(XmNnavigationType, XmNONE);
    return place.create(XmCreateFrame, parent, icon->name.c_str());
}

Widget create_form(xp_icon *icon, Widget frame) {
    xp_arguments look{{XmNuserData, icon},
                      {XmNborderWidth, 0},
                      {XmNshadowThickness, 0},
                      {XmNnavigationType, XmNONE},
                      {XmNbackground, xp_main_client_area()->background}};
    return look.create(XmCreateForm, frame, "wm_form");
}

void add_mouse(xp_icon *icon, Widget widget) {
    XtAddEventHandler(widget, ButtonPressMask | ButtonReleaseMask | ButtonMotionMask, False, follow_mouse, icon);
}

void create_title(xp_icon *icon) {
    xp_arguments look{{XmNuserData, icon},
                      {XmNborderWidth, 0},
                      {XmNshadowThickness, 0},
                      {XmNhighlightThickness, 0},
                      {XmNalignment, XmALIGNMENT_CENTER},
                      {XmNbackground, xp_main_client_area()->background},
                      {XmNleftAttachment, XmATTACH_FORM},
                      {XmNrightAttachment, XmATTACH_FORM},
                      {XmNbottomAttachment, XmATTACH_FORM}};
    look.add_colors(icon->component->foreground, -1).add_string(XmNlabelString, title_of(icon).c_str());
    if (XmFontList fonts = _uif_client_font(icon->component, attribute::label_font)) look.add(XmNfontList, fonts);
    icon->title_button = look.create(XmCreatePushButton, icon->title_form, icon->name.c_str());
    // Overriding merges with what the button has, so the second call keeps these keys unless it
    // names the same events.
    XtOverrideTranslations(icon->title_button, opening_keys());
    XtOverrideTranslations(icon->title_button, xp_translations(xp_no_drag));
    XtManageChild(icon->title_button);
    add_mouse(icon, icon->title_button);
}

// The image is a button too: from a mere label, Motif opens a menu that takes no keys.
void create_image(xp_icon *icon) {
    xp_arguments look{{XmNuserData, icon},      {XmNbackground, xp_main_client_area()->background},
                      {XmNwidth, image_size},   {XmNheight, image_size},
                      {XmNmarginWidth, 0},      {XmNmarginHeight, 0},
                      {XmNshadowThickness, 0},  {XmNhighlightThickness, 0},
                      {XmNfillOnArm, False},    {XmNtraversalOn, False},
                      {XmNlabelType, XmPIXMAP}, {XmNlabelPixmap, image_of(icon)}};
    icon->image_button = look.create(XmCreatePushButton, icon->image_form, icon->name.c_str());
    XtOverrideTranslations(icon->image_button, xp_translations(xp_no_drag));
    XtManageChild(icon->image_button);
    add_mouse(icon, icon->image_button);
    XmAddToPostFromList(icon->icon_menu, icon->image_button); // the menu belongs to the title
}

void free_icon(Widget, XtPointer icon, XtPointer) {
    delete static_cast<xp_icon *>(icon);
}
} // namespace

// The order matters: the menu needs the title button, the image frame attaches to the title frame,
// and the image button is added to the menu. Frames and forms stay unmanaged until
// XpManageIconClient. The first offsets put the title at 36 and the image 32 above it, at 4.
Widget XpCreateIconClient(Widget parent, xp_client *client) {
    if (!parent) parent = XpGetMainClientArea();
    auto *icon = new xp_icon;
    icon->client = client;
    icon->component = client->component;
    icon->name = client->name;

    icon->title_frame = create_frame(icon, parent,
                                     {{XmNleftAttachment, XmATTACH_FORM},
                                      {XmNtopAttachment, XmATTACH_FORM},
                                      {XmNleftOffset, 4},
                                      {XmNtopOffset, 36}});
    icon->title_form = create_form(icon, icon->title_frame);
    XtAddCallback(icon->title_form, XmNfocusCallback, xp_client_focus_callback, client);
    create_title(icon);
    icon->icon_menu = XpWmSetupIconPopupMenu(icon, icon->title_button);

    icon->image_frame = create_frame(icon, parent,
                                     {{XmNleftAttachment, XmATTACH_OPPOSITE_WIDGET},
                                      {XmNleftWidget, icon->title_frame},
                                      {XmNtopAttachment, XmATTACH_OPPOSITE_WIDGET},
                                      {XmNtopWidget, icon->title_frame},
                                      {XmNtopOffset, -image_size}});
    icon->image_form = create_form(icon, icon->image_frame);
    create_image(icon);
    XtAddCallback(icon->title_frame, XmNdestroyCallback, free_icon, icon);
    return icon->title_form;
}

// The icon is deleted with its title frame, so that frame goes last and the icon must not be read
// afterwards. The focus callback is removed first, so that a focus change during the destruction
// doesn't reach the client. The slot isn't given back here; XpIconRemoveArrangement does that.
int XpDestroyIconClient(Widget title_form) {
    auto *icon = xp_user_data<xp_icon>(title_form);
    if (!icon) return 0;
    XtRemoveAllCallbacks(title_form, XmNfocusCallback);
    XtDestroyWidget(icon->image_frame);
    XtDestroyWidget(icon->title_frame);
    return 1;
}

// --- showing ---

int XpModifyClientIcontitle(xp_client *client) {
    auto *icon = xp_user_data<xp_icon>(client->icon);
    if (!icon) return 0;
    if (const wchar_t *title = _uif_client_icontitle(client->component))
        xp_set_string(icon->title_button, XmNlabelString, title);
    // A place of -1 means that none has been read yet. Otherwise the new title may have another
    // width, so the image is centred over it again.
    if (icon->title.x != -1) XpIconClientSetPosition(icon, icon->title.x, icon->title.y);
    return 1;
}

static int for_both_frames(Widget title_form, int (*call)(Widget)) {
    const auto *icon = xp_user_data<xp_icon>(title_form);
    if (!icon) return 0;
    call(icon->title_frame);
    call(icon->image_frame);
    return 1;
}

// The forms are managed here for the first time and stay so, as XpUnmanageIconClient hides only
// the frames.
int XpManageIconClient(Widget title_form) {
    if (!for_both_frames(title_form, XpManage)) return 0;
    // A frame takes the size of a child that it gets while it shows.
    const auto *icon = xp_user_data<xp_icon>(title_form);
    XtManageChild(icon->title_form);
    XtManageChild(icon->image_form);
    return 1;
}
int XpUnmanageIconClient(Widget title_form) {
    return for_both_frames(title_form, XpUnmanage);
}
int XpRaiseIconClient(Widget title_form) {
    return for_both_frames(title_form, XpRaise);
}
int XpLowerIconClient(Widget title_form) {
    return for_both_frames(title_form, XpLower);
}

// --- what its menu does ---

int XpIconClientExit(xp_icon *icon) {
    return XpClientExit(icon->client);
}
// Opens the client, as a double click on the icon does; no size is set here.
int XpIconClientMaximize(xp_icon *icon) {
    return XpWmDeIconify(icon->client);
}
