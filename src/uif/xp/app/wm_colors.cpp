// The colours of the desktop's window manager, as its resources name them: the client windows shall look like the
// desktop's own.
#include "uif/xp/app/motif.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <Xm/MwmUtil.h>
#include <Xm/VendorS.h>

#include <optional>
#include <string>

namespace {
struct frame_colors {
    Pixel foreground, background, top_shadow, bottom_shadow;
};

struct window_manager {
    const char *prefix; // of its resources
    bool names_all;     // or only the background, and the rest follows from that
    const char *background, *background_class;
    const char *fallback; // for the background
};
constexpr window_manager mwm{"Mwm*", true, "activeBackground", "Background", "CadetBlue"};
constexpr window_manager mwm_of_dec{"Mwm*", true, "activeBackground", "Background", "PeachPuff4"};
constexpr window_manager four_d_wm{"4DWm*", true, "activeBackground", "Background", "cornsilk3"};
constexpr window_manager olwm{"OpenWindows*", false, "windowColor", "WindowColor", "grey80"};

window_manager running_window_manager(Display *display) {
    if (XmIsMotifWMRunning(XpGetShellId())) {
        if (XInternAtom(display, "_SGI_TELL_WM", True)) return four_d_wm;
    } else if (XInternAtom(display, "_OL_DECOR_DEL", True)) {
        return olwm;
    }
    switch (XpServerType(display)) {
    case server::dec:
        return mwm_of_dec;
    case server::sun:
        return olwm;
    default:
        return mwm;
    }
}

Colormap colormap_of(Widget widget) {
    return xp_get<Colormap>(widget, XmNcolormap);
}

std::optional<Pixel> allocate(Widget widget, const char *color_name) {
    XColor color;
    if (!XParseColor(XtDisplay(widget), colormap_of(widget), color_name, &color)) return {};
    if (!XAllocColor(XtDisplay(widget), colormap_of(widget), &color)) return {};
    return color.pixel;
}

std::optional<Pixel> resource_color(Widget widget, const window_manager &manager, const char *name,
                                    const char *class_name) {
    char *type;
    XrmValue value;
    const std::string full_name = std::string(manager.prefix) + name;
    const std::string full_class = std::string(manager.prefix) + class_name;
    if (!XrmGetResource(XtDatabase(XtDisplay(widget)), full_name.c_str(), full_class.c_str(), &type, &value)) return {};
    return allocate(widget, static_cast<const char *>(value.addr));
}

// The colours that Motif finds to go with a background.
frame_colors colors_around(Widget widget, Pixel background, Pixel *select = nullptr) {
    frame_colors colors{};
    colors.background = background;
    XmGetColors(XtScreen(widget), colormap_of(widget), background, &colors.foreground, &colors.top_shadow,
                &colors.bottom_shadow, select);
    return colors;
}

// The select colour of the window in which the widget stands.
Pixel last_resort(Widget widget) {
    Widget shell = widget;
    while (shell && !XtIsSubclass(shell, vendorShellWidgetClass))
        shell = XtParent(shell);
    Pixel select;
    colors_around(widget, xp_get<Pixel>(shell ? shell : widget, XmNbackground), &select);
    return select;
}

frame_colors find_colors(Widget widget) {
    const window_manager manager = running_window_manager(XtDisplay(widget));
    const auto background = resource_color(widget, manager, manager.background, manager.background_class);
    if (!background) {
        const auto fallback = allocate(widget, manager.fallback);
        return colors_around(widget, fallback ? *fallback : last_resort(widget));
    }
    frame_colors colors = colors_around(widget, *background);
    if (!manager.names_all) return colors;
    const auto take = [&](const char *name, const char *class_name, Pixel &color) {
        if (const auto named = resource_color(widget, manager, name, class_name)) color = *named;
    };
    take("activeTopShadowColor", "TopShadowColor", colors.top_shadow);
    take("activeBottomShadowColor", "BottomShadowColor", colors.bottom_shadow);
    take("activeForeground", "Foreground", colors.foreground);
    return colors;
}
} // namespace

void XpGetWmColors(Widget widget, Pixel *foreground, Pixel *background, Pixel *top_shadow, Pixel *bottom_shadow) {
    static const frame_colors colors = find_colors(widget);
    *foreground = colors.foreground;
    *background = colors.background;
    *top_shadow = colors.top_shadow;
    *bottom_shadow = colors.bottom_shadow;
}
