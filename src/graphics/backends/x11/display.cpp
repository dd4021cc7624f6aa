#include "graphics/backends/x11/display.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/host_services.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/errors.h"
#include "graphics/backends/x11/menus.h"
#include "graphics/backends/x11/pictures.h"
#include "graphics/backends/x11/server/letters.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include <X11/Xatom.h>

namespace {

struct {
    Display *display;
    bool is_lent;
    Screen *screen;
    int screen_number;
    std::optional<screen_area> work_area;
    std::string name;
    double x_factor, y_factor, z_factor;
} current;

constexpr double world_width = 33, world_height = 28;

Display *connect(const char *name) {
    if (bound::toolkit_get_display_func) {
        current.is_lent = true;
        return bound::toolkit_get_display_func();
    }
    current.is_lent = false;
    return XOpenDisplay(*name ? name : nullptr);
}

// Names of one host, with or without its domain.
bool is_same_host(std::string_view a, std::string_view b) {
    if (a.size() > b.size()) std::swap(a, b);
    return b.starts_with(a) && (a.size() == b.size() || b[a.size()] == '.');
}

// What the window manager tells on the root window.
std::vector<long> numbers_on_screen(const char *property) {
    constexpr long most_numbers = 1000;
    Atom type;
    int format;
    unsigned long count, left;
    unsigned char *data = nullptr;
    XGetWindowProperty(current.display, XRootWindowOfScreen(current.screen),
                       XInternAtom(current.display, property, False), 0, most_numbers, False, XA_CARDINAL, &type,
                       &format, &count, &left, &data);
    std::vector<long> numbers;
    if (data && type == XA_CARDINAL && format == 32) {
        const long *const first = reinterpret_cast<const long *>(data);
        numbers.assign(first, first + count);
    }
    if (data) XFree(data);
    return numbers;
}

// An area stands there for each desktop. One that leaves less than half of the screen is none to work in: it may come
// from a screen of another size, or be that of another monitor.
screen_area find_work_area() {
    const long width = XWidthOfScreen(current.screen), height = XHeightOfScreen(current.screen);
    const screen_area whole = {0, 0, static_cast<int>(width), static_cast<int>(height)};
    if (bound::toolkit_init_active_area_func) return whole; // windows stand in the framework's
    const std::vector<long> areas = numbers_on_screen("_NET_WORKAREA"),
                            desktop = numbers_on_screen("_NET_CURRENT_DESKTOP");
    const std::size_t desktops = areas.size() / 4;
    if (desktops == 0) return whole;
    const bool is_known = !desktop.empty() && desktop[0] >= 0 && static_cast<std::size_t>(desktop[0]) < desktops;
    const long *const area = &areas[is_known ? 4 * desktop[0] : 0];
    const long left = std::clamp(area[0], 0L, width), right = std::clamp(area[0] + area[2], left, width);
    const long top = std::clamp(area[1], 0L, height), bottom = std::clamp(area[1] + area[3], top, height);
    if (2 * (right - left) < width || 2 * (bottom - top) < height) return whole;
    return {static_cast<int>(left), static_cast<int>(top), static_cast<int>(right - left),
            static_cast<int>(bottom - top)};
}

} // namespace

Display *x_open_display(const char *name) {
    if (current.display) return current.display;
    const std::string wanted = name ? name : current.name;
    Display *const display = connect(wanted.c_str());
    if (!display) {
        kov_printf("Error opening display %s\n", wanted.c_str());
        return nullptr;
    }
    if (!user_run_mode() && std::getenv("_KovXSynchronize")) XSynchronize(display, True);
    current.display = display;
    current.screen_number = XDefaultScreen(display);
    current.screen = XScreenOfDisplay(display, current.screen_number);
    current.work_area.reset();
    current.name = XDisplayString(display);
    x_handle_errors(display, current.is_lent);
    return display;
}

int x_close_display() {
    Display *const display = std::exchange(current.display, nullptr);
    if (display) x_forget_pictures();
    x_forget_letters();
    return display && !current.is_lent ? XCloseDisplay(display) : 0;
}

void x_setup_display(Display **display, int *screen_number, Window *root) {
    *display = nullptr;
    *screen_number = 0;
    *root = 0;
    if (get_graphics_type() == 0) return;
    *display = x_open_display(nullptr);
    if (!*display) std::exit(-1);
    *screen_number = current.screen_number;
    *root = XRootWindow(*display, current.screen_number);
}

Display *x_get_curr_display() {
    return current.display;
}
Display *x_set_curr_display(Display *display) {
    return current.display = display;
}
Screen *x_get_current_screen() {
    return current.screen;
}
Screen *x_set_current_screen(Screen *screen) {
    return current.screen = screen;
}
int x_get_current_screen_number() {
    return current.screen_number;
}
int x_set_current_screen_number(int number) {
    return current.screen_number = number;
}
const char *x_get_display_name() {
    return current.name.c_str();
}
const char *x_set_display_name(const char *name) {
    current.name = name;
    return name;
}

bool x_is_local_name(std::string_view display_name) {
    const std::string_view host = display_name.substr(0, display_name.find(':'));
    char this_host[256];
    return host.empty() || host == "unix" ||
           (get_hostname(this_host, sizeof this_host) && is_same_host(host, this_host));
}
int x_display_is_local(Display *display) {
    return x_is_local_name(XDisplayString(display));
}

screen_area x_work_area() {
    if (!current.display) return {};
    if (!current.work_area) current.work_area = find_work_area();
    return *current.work_area;
}

int x_inq_config(Display *, int, int *height, int *width, int *entries, int *depth) {
    *width = x_work_area().width;
    *height = x_work_area().height;
    bound::toolkit_init_active_area_func(width, height);
    const XVisualInfo &visual = *x_xwin_choose_resources(graphics_class)->visual;
    *entries = visual.colormap_size;
    *depth = visual.depth;
    return 1;
}

// --- the world on the screen ---

void x11_set_factors(double x, double y, double z) {
    current.x_factor = x;
    current.y_factor = y;
    current.z_factor = z;
}
void x11_get_factors(double *x, double *y, double *z) {
    *x = current.x_factor;
    *y = current.y_factor;
    *z = current.z_factor;
}

int x11_init_resolution(int height, int width) {
    const bool is_wide = height < width;
    const double x = is_wide ? (height - 1) * world_width / world_height : width - 1;
    const double y = is_wide ? height - 1 : width * world_height / world_width;
    set_wc_xyres(x, y);
    const double x_factor = x / world_width, y_factor = y / world_height;
    x11_set_factors(x_factor, y_factor, 1);

    menu_constants sizes = x11_menu_constants();
    if (const wm_decoration &frame = *get_wm_decoration(); frame.measured) {
        x11_set_win_cons(frame.header, frame.left);
        sizes.title_height = frame.header / y_factor;
        sizes.margin = frame.left / x_factor;
    }
    x11_set_default_menu_cons({.item_width = round_to_mult(sizes.item_width, x_factor),
                               .title_height = round_to_mult(sizes.title_height, y_factor),
                               .margin = round_to_mult(sizes.margin, x_factor),
                               .gap = round_to_mult(sizes.gap, y_factor),
                               .item_height = round_to_mult(sizes.item_height, y_factor)});
    return height;
}

int x11_is_in_screen(graph_window *, double x, double y) {
    static const auto [height, width] = [] {
        struct {
            int height, width;
        } size;
        int entries, depth;
        x_inq_config(current.display, current.screen_number, &size.height, &size.width, &entries, &depth);
        return size;
    }();
    const double across = x * current.x_factor, down = y * current.y_factor;
    return across > 0 && across < width && down > 0 && down < height;
}
