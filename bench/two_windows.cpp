// The least that a program with two windows does on X: the fonts, and one window after the other.
#include <X11/Xlib.h>

#include <initializer_list>

static void show_window(Display *display, int y) {
    const Window window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, y, 600, 300, 0, 0, 0);
    XSelectInput(display, window, ExposureMask);
    XMapWindow(display, window);
    XEvent exposure;
    XWindowEvent(display, window, ExposureMask, &exposure);
}

int main() {
    Display *const display = XOpenDisplay(nullptr);
    if (!display) return 1;
    for (const char *name : {"9x15", "6x13", "8x13"})
        if (!XLoadQueryFont(display, name)) return 1;
    show_window(display, 0);
    show_window(display, 400);
    XCloseDisplay(display);
}
