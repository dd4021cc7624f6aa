#include "uif/xp/app/server.h"

#include "uif/warning.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <X11/Xlib.h>

#include <string_view>

static const struct {
    std::string_view prefix; // of the vendor's name
    int type;
    const char *short_name;
} makers[] = {
    {"DECWINDOWS", server::dec, "dec"},
    {"Digital", server::dec, "dec"},
    {"Hewlett", server::hp, "hp"},
    {"International", server::ibm, "ibm"},
    {"Tektronix", server::tek, "tek"},
    {"MITSUBISHI", server::mitsubishi, "mitsubishi"},
    {"Apollo", server::apollo, "apollo"},
    {"X11/NeWS", server::sun, "sun"},
    {"Sun Microsystems, Inc.", server::sun, "sun"},
    {"NEC Corporation", server::nec, "nec"},
    {"Silicon Graphics", server::sgi, "sgi"},
    {"Data General Corporation", server::datageneral, "datageneral"},
    {"AGE", server::age, "age"},
    {"MIPS Computer", server::mips, "mips"},
    {"HITACHI", server::hitachi, "hitachi"},
};

int xp_server_type_of(const char *vendor) {
    for (const auto &maker : makers) {
        if (std::string_view(vendor).starts_with(maker.prefix)) return maker.type;
    }
    return server::generic;
}

const char *xp_short_name_of_server(int type) {
    for (const auto &maker : makers) {
        if (maker.type == type) return maker.short_name;
    }
    return nullptr;
}

int XpServerType(Display *display) {
    static const int type = xp_server_type_of(XServerVendor(display));
    return type;
}

const char *XpServerVendor() {
    Display *display = XpGetDisplay();
    if (!display) return nullptr;
    const char *name = xp_short_name_of_server(XpServerType(display));
    if (!name) uif_warning(warning_type::warning, "Warning: Failed to identify display vendor; assuming generic");
    return name;
}
