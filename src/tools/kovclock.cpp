// The busy clock of the graphics toolkit: a small window with a turning hand.
//
//     kovclock =WIDTHxHEIGHT+X+Y -display NAME -delay TENTHS -visualid ID -colormap ID -bg PIXEL -fg PIXEL
//
// Standard input says when the toolkit is busy: "b" it begins, "e" it has ended, "x" there is no more need for a clock,
// nor is there when the input ends. Work that is done before the delay is over shows no clock; then the hand moves on
// with each delay.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <poll.h>
#include <span>
#include <unistd.h>

namespace {

struct clock_options {
    const char *geometry = "=60x60+0+0", *display = "", *delay = "5";
    const char *visual = "0", *colormap = "0", *background = "0", *foreground = "1"; // 0: the screen's own
};

clock_options read_options(int count, char **arguments) {
    clock_options options;
    const struct {
        const char *name;
        const char **value;
    } known[] = {
        {"-display", &options.display},   {"-delay", &options.delay},   {"-visualid", &options.visual},
        {"-colormap", &options.colormap}, {"-bg", &options.background}, {"-fg", &options.foreground},
    };
    for (int i = 1; i < count; i++) {
        if (arguments[i][0] == '=') options.geometry = arguments[i];
        for (const auto &[name, value] : known)
            if (i + 1 < count && std::strcmp(arguments[i], name) == 0) *value = arguments[i + 1];
    }
    return options;
}

unsigned long number(const char *text) {
    return std::strtoul(text, nullptr, 10);
}

class clock_window {
public:
    clock_window(Display *display, const clock_options &options) : display(display) {
        const int screen = DefaultScreen(display);
        int x = 0, y = 0;
        XParseGeometry(options.geometry, &x, &y, &width, &height);
        width = std::clamp(width, 8u, 1000u);
        height = std::clamp(height, 8u, 1000u);

        XVisualInfo wanted = {}, *found = nullptr;
        wanted.visualid = number(options.visual);
        int visuals = 0;
        if (wanted.visualid) found = XGetVisualInfo(display, VisualIDMask, &wanted, &visuals);
        XSetWindowAttributes attributes = {};
        attributes.background_pixel = number(options.background);
        attributes.border_pixel = number(options.foreground);
        attributes.override_redirect = True; // it has no frame, and takes no input
        attributes.colormap = number(options.colormap);
        if (!found || !attributes.colormap) attributes.colormap = DefaultColormap(display, screen);
        window = XCreateWindow(display, RootWindow(display, screen), x, y, width, height, 0,
                               found ? found->depth : CopyFromParent, InputOutput,
                               found ? found->visual : static_cast<Visual *>(CopyFromParent),
                               CWBackPixel | CWBorderPixel | CWOverrideRedirect | CWColormap, &attributes);
        if (found) XFree(found);
        XSelectInput(display, window, ExposureMask);
        context = XCreateGC(display, window, 0, nullptr);
        XSetForeground(display, context, number(options.foreground));
        XSetLineAttributes(display, context, 2, LineSolid, CapRound, JoinRound);
    }

    void draw() {
        constexpr double turn = 2 * std::numbers::pi;
        const int size = static_cast<int>(std::min(width, height)) - 6;
        const int left = (static_cast<int>(width) - size) / 2, top = (static_cast<int>(height) - size) / 2;
        XClearWindow(display, window);
        XDrawArc(display, window, context, left, top, size, size, 0, 360 * 64);
        for (int hour = 0; hour < 12; hour++)
            draw_radius(turn * hour / 12, 0.42 * size, 0.47 * size);
        draw_radius(turn * step / 12, 0, 0.36 * size);
        draw_radius(turn * step / 144, 0, 0.22 * size);
        XFlush(display);
    }

    void show() {
        XMapRaised(display, window);
        step++;
        draw();
    }
    void hide() {
        XUnmapWindow(display, window);
        XFlush(display);
    }

private:
    // From the middle, clockwise from the top.
    void draw_radius(double angle, double from, double to) {
        const double x = width / 2.0, y = height / 2.0, across = std::sin(angle), up = std::cos(angle);
        XDrawLine(display, window, context, std::lround(x + from * across), std::lround(y - from * up),
                  std::lround(x + to * across), std::lround(y - to * up));
    }

    Display *const display;
    unsigned width = 60, height = 60;
    Window window;
    GC context;
    int step = 0;
};

// Carries out the orders that have come. False when the clock shall end.
bool take_orders(clock_window &clock, bool &is_busy) {
    char orders[64];
    const ssize_t count = read(STDIN_FILENO, orders, sizeof orders);
    if (count <= 0 || std::find(orders, orders + count, 'x') != orders + count) return false;
    for (const char order : std::span(orders, count)) {
        if (order == 'b') is_busy = true;
        if (order != 'e') continue;
        is_busy = false;
        clock.hide();
    }
    return true;
}

void redraw_exposed(Display *display, clock_window &clock) {
    bool is_exposed = false;
    for (XEvent event; XPending(display);) {
        XNextEvent(display, &event);
        is_exposed |= event.type == Expose;
    }
    if (is_exposed) clock.draw();
}

} // namespace

int main(int count, char **arguments) {
    const clock_options options = read_options(count, arguments);
    Display *const display = XOpenDisplay(*options.display ? options.display : nullptr);
    if (!display) {
        std::fprintf(stderr, "kovclock: can't open the display \"%s\"\n", options.display);
        return 1;
    }
    clock_window clock(display, options);
    const int delay = 100 * static_cast<int>(std::clamp(number(options.delay), 1ul, 100ul));
    bool is_busy = false;
    for (;;) {
        pollfd sources[] = {{STDIN_FILENO, POLLIN, 0}, {ConnectionNumber(display), POLLIN, 0}};
        const int ready = poll(sources, 2, is_busy ? delay : -1);
        if (ready == 0) clock.show();
        if (sources[0].revents && !take_orders(clock, is_busy)) break;
        redraw_exposed(display, clock);
    }
    XCloseDisplay(display);
}
