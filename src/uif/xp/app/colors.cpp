// The framework's colours on the display. They are allocated read-only, so the server may give a similar one.
#include "base/memory_blocks.h"
#include "uif/appearance.h"
#include "uif/warning.h"
#include "uif/xp/app/strings.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <array>

namespace {
constexpr int by_percent = 4;

using percents = std::array<int, 3>;
constexpr unsigned short one_percent = 655;

percents percents_of(const XColor &color) {
    return {color.red / one_percent, color.green / one_percent, color.blue / one_percent};
}

bool allocate_by_percent(const int rgb[3], XColor *color) {
    color->red = static_cast<unsigned short>(rgb[0] * one_percent);
    color->green = static_cast<unsigned short>(rgb[1] * one_percent);
    color->blue = static_cast<unsigned short>(rgb[2] * one_percent);
    color->flags = DoRed | DoGreen | DoBlue;
    Screen *screen = XtScreen(XpGetShellId());
    if (!XAllocColor(DisplayOfScreen(screen), DefaultColormapOfScreen(screen), color)) return false;

    const percents got = percents_of(*color);
    if (!std::equal(rgb, rgb + 3, got.begin()))
        uif_warning(warning_type::message, "Similar color allocated. Specified (%u,%u,%u) Allocated (%u,%u,%u)\n",
                    rgb[0], rgb[1], rgb[2], got[0], got[1], got[2]);
    return true;
}

bool allocate_by_name(const wchar_t *name, XColor *color) {
    XColor exact;
    Screen *screen = XtScreen(XpGetShellId());
    if (!XAllocNamedColor(DisplayOfScreen(screen), DefaultColormapOfScreen(screen), xp_narrow(name).c_str(), color,
                          &exact))
        return false;

    if (color->red != exact.red || color->green != exact.green || color->blue != exact.blue) {
        const percents wanted = percents_of(exact), got = percents_of(*color);
        uif_warning(warning_type::message, "Similar color allocated %ws. Specified (%u,%u,%u) Allocated (%u,%u,%u)\n",
                    name, wanted[0], wanted[1], wanted[2], got[0], got[1], got[2]);
    }
    return true;
}
} // namespace

int XpAllocColor(int kind, const wchar_t *name, const int rgb[3], int **pixel) {
    XColor color{};
    if (kind == by_percent ? !allocate_by_percent(rgb, &color) : !allocate_by_name(name, &color)) return 0;
    *pixel = getmem_records<int>();
    **pixel = static_cast<int>(color.pixel);
    return 1;
}

int XpGetColor(int color, int *pixel) {
    const int *known = _uif_color_get_dependent_data(color);
    if (known) *pixel = *known;
    return known != nullptr;
}

Pixel XpBlackPixel(Widget widget) {
    return BlackPixelOfScreen(XtScreen(widget));
}
Pixel XpWhitePixel(Widget widget) {
    return WhitePixelOfScreen(XtScreen(widget));
}
