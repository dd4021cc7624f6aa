/*
 * Recognises the X server by its vendor string and makes the cursor of graphics windows, whose
 * colours depend on that server; both answers are kept.
 */
#include "graphics/backends/x11/server/server.h"

#include "base/language.h"
#include "graphics/back_end.h"

#include <X11/cursorfont.h>

int x_server_type() {
    static int type = server::generic;
    Display *const display = x_get_curr_display();
    // A generic answer is asked for again, so a call before the display is open doesn't settle the
    // type.
    if (type == server::generic && display) type = x_server_type_of(XServerVendor(display));
    return type;
}
int x11_server_type() {
    return x_server_type();
}

int is_bad_japanese_server() {
    return get_language() == language_japanese && x_server_type() == server::ibm;
}

static void make_red(Display *display, Cursor cursor, Colormap colors) {
    XColor red, white, exact;
    // The cursor keeps its own colours unless both of these can be had.
    if (XAllocNamedColor(display, colors, "red", &red, &exact) &&
        XAllocNamedColor(display, colors, "white", &white, &exact))
        XRecolorCursor(display, cursor, &red, &white);
}

Cursor x_get_cursor(int resource_class) {
    static Cursor cursor;
    // Only the first call's resource class has an effect, through its colormap.
    if (cursor) return cursor;
    Display *const display = x_get_curr_display();
    cursor = XCreateFontCursor(display, XC_top_left_arrow);
    if (x_server_type() == server::sgi)
        make_red(display, cursor, x_xwin_choose_resources(resource_class)->colors->standard.colormap);
    return cursor;
}
