// The X11 back end on a server, with colours and fonts, but without windows and menus.
#pragma once
#include "graphics/screen/on_server.h"

#include "base/function_registry.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/resources.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

struct started_display {
    Display *display;
    int screen;
    Window root;
    resource_set *set;

    // The order counts: the functions are bound before the resources are made, the resources need
    // the open display, and a set is chosen only when they exist.
    started_display() {
        set_graphics_type(8);
        bound::dep_xwin_map_wintype.bind(x11_xwin_map_wintype);
        bound::dep_xwin_create_resource.bind(x11_xwin_create_resource);
        bound::dep_xwin_init_resource.bind(x11_xwin_init_resource);
        bound::dep_true_encode_color.bind(x11_true_encode_color);
        bound::dep_true_decode_color.bind(x11_true_decode_color);
        x_setup_display(&display, &screen, &root);
        x_setup_basic_resources(display, screen, root);
        set = x_xwin_choose_resources(graphics_class);
    }

    // The constructor doesn't do this, so a test that needs fonts calls it first. The resolution
    // follows from the size of the screen.
    void load_fonts() const {
        int height, width, entries, depth;
        x_inq_config(display, screen, &height, &width, &entries, &depth);
        x11_set_sys(x11_init_resolution(height, width));
    }
};

inline void on_started_display(screen_size server, const std::function<void(const started_display &)> &work) {
    test_screen screen(server);
    // The temporary lives until work has returned.
    run_on(screen, [&work] { work(started_display()); });
}
