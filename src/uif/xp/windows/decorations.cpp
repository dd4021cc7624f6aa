/*
 * Paints the frames of client windows in active or inactive colours and supplies the pictures on
 * their buttons. Colours and pictures are made once and shared by the windows. Each painting first
 * tries to make them, which works when the main area is realized and the shell reparented; until
 * then painting changes nothing. For an iconified window the title button of the icon is coloured
 * instead of the frame.
 */
#include "uif/xp/windows/decorations.h"

#include "uif/xp/app/widget_calls.h"
#include "uif/xp/windows/client_area.h"
#include "uif/xp/windows/frame.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp_app.h"

#include <utility>

namespace {
struct frame_colors {
    Pixel foreground, background, top_shadow, bottom_shadow;
};

// The order is that of the pictures in GetDecorPixmap; the last value is their count.
enum button : int { menu = 0, minimise = 1, maximise = 2, buttons = 3 };

// Indexed by whether the frame is active, 0 or 1. Being static it starts zeroed, so made is false,
// and the rest counts only once made is true.
struct {
    bool made;
    frame_colors colors[2]; // of inactive frames and of active ones
    Pixmap pictures[2][buttons];
} look;

// A raised box on the button, a little in from the left for the menu.
Pixmap draw(Widget widget, const frame_colors &colors, xp_size size, int inset) {
    Display *display = XtDisplay(widget);
    // Needs a realized widget, whose window tells X the screen. The depth must be that of the
    // widgets that will show the picture.
    const Pixmap picture =
        XCreatePixmap(display, XtWindow(widget), static_cast<unsigned>(size.width), static_cast<unsigned>(size.height),
                      static_cast<unsigned>(xp_get<int>(widget, XmNdepth)));
    const auto pen = [&](Pixel color) {
        XGCValues values{};
        values.foreground = color;
        return XCreateGC(display, picture, GCForeground, &values);
    };
    GC background = pen(colors.background), top = pen(colors.top_shadow), bottom = pen(colors.bottom_shadow);
    // A new pixmap has undefined contents, so the whole of it is filled before the box is drawn.
    XFillRectangle(display, picture, background, 0, 0, static_cast<unsigned>(size.width),
                   static_cast<unsigned>(size.height));
    XpDrawShadowBox(display, picture, inset, 0, size.width - inset, size.height, 1, top, bottom);
    for (GC gc : {background, top, bottom})
        XFreeGC(display, gc);
    return picture;
}

// Motif derives the foreground and the shadows from the frame's own background; the active colours
// come from XpGetWmColors instead.
frame_colors inactive_colors(Widget frame) {
    frame_colors colors{};
    colors.background = xp_get<Pixel>(frame, XmNbackground);
    XmGetColors(XtScreen(frame), xp_get<Colormap>(frame, XmNcolormap), colors.background, &colors.foreground,
                &colors.top_shadow, &colors.bottom_shadow, nullptr);
    return colors;
}

void color_icon(const xp_client *client, bool active) {
    const xp_client_area *area = xp_main_client_area();
    const auto *icon = xp_user_data<xp_icon>(client->icon);
    if (!area || !icon) return;
    // An inactive icon takes the colours of the area in which it stands, not those of an inactive
    // frame.
    xp_set(icon->title_button, {{XmNbackground, active ? look.colors[true].background : area->background},
                                {XmNforeground, active ? look.colors[true].foreground : area->foreground}});
}
} // namespace

int XpWmSetupDecorPixmaps(xp_client *client, int width, int height) {
    Widget area = XpGetMainClientArea();
    // 0 means either made before or not possible yet, so the painter looks at look.made and not at
    // the result.
    if (look.made || !area || !XtIsRealized(area) || !XpIsShellReparented()) return 0;
    frame_colors &active = look.colors[true];
    XpGetWmColors(client->frame, &active.foreground, &active.background, &active.top_shadow, &active.bottom_shadow);
    look.colors[false] = inactive_colors(client->frame);
    for (const bool is_active : {false, true}) {
        const frame_colors &colors = look.colors[is_active];
        Pixmap *pictures = look.pictures[is_active];
        // For a title bar of 20 the pictures are 15 by 4, 4 by 4 and 12 by 12. The height must
        // exceed 8, since X refuses a pixmap without extent.
        pictures[menu] = draw(area, colors, {width - 5, 4}, 2);
        pictures[minimise] = draw(area, colors, {4, 4}, 0);
        pictures[maximise] = draw(area, colors, {width - 8, height - 8}, 0);
    }
    look.made = true;
    return 1;
}

Pixmap GetDecorPixmap(int index) {
    if (!look.made) return XmUNSPECIFIED_PIXMAP;
    // Three pictures for each state: index 5 gives 5 / 3 = 1, active, and 5 % 3 = 2, maximise. An
    // index out of range gives the inactive menu picture.
    if (index < 0 || index >= 2 * buttons) index = 0;
    return look.pictures[index / buttons][index % buttons];
}

void xp_wm_paint_decoration(xp_client *client, int active) {
    const int title_height = xp_client_frame_sizes().title_height;
    XpWmSetupDecorPixmaps(client, title_height, title_height);
    if (!look.made) return;
    if (xp_client_is_iconified(client)) return color_icon(client, active != 0);

    const frame_colors &colors = look.colors[active != 0];
    const xp_decorations &decor = client->decor;
    const auto paint = [&](Widget widget) {
        xp_set(widget, {{XmNbackground, colors.background},
                        {XmNforeground, colors.foreground},
                        {XmNtopShadowColor, colors.top_shadow},
                        {XmNbottomShadowColor, colors.bottom_shadow}});
    };
    for (Widget widget : {decor.title, decor.maximise, decor.minimise, decor.menu})
        paint(widget);
    for (const xp_frame_handle &handle : xp_frame_handles)
        paint(decor.*handle.widget);
    // The pictures contain the background colour, so they change with it; otherwise the old colour
    // would remain around the boxes.
    const Pixmap *pictures = look.pictures[active != 0];
    xp_set(decor.menu, {{XmNlabelPixmap, pictures[menu]}});
    xp_set(decor.minimise, {{XmNlabelPixmap, pictures[minimise]}});
    xp_set(decor.maximise, {{XmNlabelPixmap, pictures[maximise]}});
}
