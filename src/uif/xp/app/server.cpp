#include "uif/warning.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <X11/Xlib.h>

int XpServerType(Display *display) {
    static const int type = x_server_type_of(XServerVendor(display));
    return type;
}

const char *XpServerVendor() {
    Display *display = XpGetDisplay();
    if (!display) return nullptr;
    const char *name = x_short_name_of_server(XpServerType(display));
    if (!name) uif_warning(warning_type::warning, "Warning: Failed to identify display vendor; assuming generic");
    return name;
}
