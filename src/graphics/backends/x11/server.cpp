#include "graphics/backends/x11/server.h"

#include "base/language.h"
#include "graphics/back_end.h"

#include <string_view>

#include <X11/cursorfont.h>

int server_type_of(const char *vendor) {
    static constexpr struct {
        std::string_view prefix;
        server_type type;
    } makers[] = {
        {"DECWINDOWS", dec_server},
        {"Digital", dec_server},
        {"Hewlett", hewlett_server},
        {"International", international_server},
        {"Tektronix", tektronix_server},
        {"MITSUBISHI", mitsubishi_server},
        {"Apollo", apollo_server},
        {"X11/NeWS", sun_server},
        {"Sun Microsystems, Inc.", sun_server},
        {"NEC Corporation", nec_server},
        {"Silicon Graphics", silicon_server},
        {"Data General Corporation", data_general_server},
        {"AGE", age_server},
        {"MIPS Computer", mips_server},
        {"HITACHI", hitachi_server},
    };
    for (const auto &maker : makers)
        if (std::string_view(vendor).starts_with(maker.prefix)) return maker.type;
    return other_server;
}

int x_server_type() {
    static int type = other_server;
    Display *const display = x_get_curr_display();
    if (type == other_server && display) type = server_type_of(XServerVendor(display));
    return type;
}
int x11_server_type() {
    return x_server_type();
}

int is_bad_japanese_server() {
    return get_language() == language_japanese && x_server_type() == international_server;
}

static void make_red(Display *display, Cursor cursor, Colormap colors) {
    XColor red, white, exact;
    if (XAllocNamedColor(display, colors, "red", &red, &exact) &&
        XAllocNamedColor(display, colors, "white", &white, &exact))
        XRecolorCursor(display, cursor, &red, &white);
}

Cursor x_get_cursor(int resource_class) {
    static Cursor cursor;
    if (cursor) return cursor;
    Display *const display = x_get_curr_display();
    cursor = XCreateFontCursor(display, XC_top_left_arrow);
    if (x_server_type() == silicon_server)
        make_red(display, cursor, x_xwin_choose_resources(resource_class)->colors->standard.colormap);
    return cursor;
}
