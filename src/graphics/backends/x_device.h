// What the X11 and the XGL back end share: the records behind a window on the screen, and the X11 calls that XGL builds
// on. XGL draws with contexts of its own, but into windows, colour maps and menus that X11 makes. Most of the X11 slots
// that an XGL window keeps need no declaration: x11_get_graph_funcs hands them out.
//
// Include it after other headers of the system: Xlib defines plain words as macros.
//
// The sources stand in x11/.
#pragma once
#include "graphics/windows.h"

#include <span>
#include <vector>

#include <X11/Xlib.h>
#include <X11/Xutil.h>

struct softshade_info;
struct wm_decoration;

// What windows of one class draw with. Graphics contexts are known by their role.
enum gc_role {
    gc_fill,    // backgrounds of menus, and titles
    gc_drawing, // all geometry
    gc_text,    // text in graphics windows
    gc_menu_text,
    gc_saved_fill, // copies of the first two, while an exposure is handled
    gc_saved_drawing,
    gc_role_count,
};
struct gc_set {
    struct entry {
        GC gc;
        XGCValues values; // last set for all its roles together; drawing changes the context alone
    };
    entry entries[gc_role_count];

    GC operator[](gc_role role) const { return entries[role].gc; }
};

// Colours take two steps: a logical colour index has a slot in the cache, the slot has a pixel. Where the server has
// cells for its colours, the slot's number is the pixel.
struct color_cache_entry {
    int rgb = -1; // 0x00RRGGBB; both -1: empty
    int pixel = -1;
};
struct colormap_record {
    XStandardColormap standard; // the X colour map, and how TrueColor and DirectColor put a pixel together
    int *index_map;             // the slot of each logical colour
    int index_map_size;
    std::vector<color_cache_entry> cache;

    // What users may define: logical colours from the first one on, or slots with TrueColor and DirectColor.
    int free_start, free_count;
};

struct resource_set {
    XVisualInfo *visual;
    gc_set *gcs;
    colormap_record *colors;
    int flag;

    // Pixels hold red, green and blue, and need no cell of the colour map.
    bool has_true_pixels() const { return visual->c_class == TrueColor || visual->c_class == DirectColor; }
};

// Resource classes of windows, by what they are for.
enum resource_class {
    graphics_class = 0, // and all kinds that have no class of their own
    banner_menu_class = 1,
    menu_class = 2,
    thermometer_class = 3,
    text_class = 4, // the message window
    kind_9_class = 5,
    text_tool_class = 6, // a text tool's window
    conversion_class = 7,
    palette_class = 8,
    question_class = 9,
    graph_class = 10,
    resource_class_count = 11,
};

// The record behind a window or a menu. XGL derives its own from it. All sizes are in pixels.
struct window_info {
    Display *display = nullptr;
    Window window = 0; // 0 until it is created
    int x = 0, y = 0;  // in its parent; y is never negative
    int width = 0, height = 0;
    Font font = 0; // of its title
    wchar_t title[150] = {};
    int backing_store = 0; // 1 when the server keeps what is drawn, and asks for no refresh
    resource_set *resources = nullptr;
    XRectangle exposed = {};   // while an exposure is handled; else empty
    int override_redirect = 0; // 1 when it bypasses the window manager
    int resource_class = graphics_class;
    long event_mask = 0;
    long full_event_mask = 0; // that of its creation; moves of the pointer are switched off and on within it
    Window ext_window = 0;    // a second X window, whose events also belong to it; or 0
    softshade_info *softshade = nullptr;

    window_info() = default;
    window_info(const window_info &) = default;
    window_info &operator=(const window_info &) = default;
    virtual ~window_info() = default;

    GC gc(gc_role role) const { return (*resources->gcs)[role]; }
};

// --- the display; display.cpp, resources.cpp ---
// There is one connection; a framework that has one already lends it.

Display *x_get_curr_display(); // null until it is open
Screen *x_get_current_screen();
int x_get_current_screen_number();
int x_display_is_local(Display *display);
void x_setup_display(Display **display, int *screen_number, Window *root); // ends the program when it can't be opened
int x_inq_config(Display *display, int screen, int *height, int *width, int *entries, int *depth);
void x_setup_basic_resources(Display *display, int screen_number, Window root);
resource_set *x_xwin_choose_resources(int resource_class);

// --- the rest of the start; frames.cpp, display.cpp, system.cpp, back_end.cpp, server/keys.cpp ---
// In this order. The middle three answer their first argument.
int x11_set_wm_decoration(wm_decoration *decoration, int screen, unsigned long root); // 0, or -1 without frames
int x11_init_resolution(int height, int width);
int x11_set_sys(int value); // loads the fonts, opens the devices
int init_xwn(int value);    // tells the size of characters
int x11_set_keysym_table();
void x11_start_on(Display *display, int screen, Window root); // all of it

void x11_get_factors(double *x, double *y, double *z); // pixels in a world unit

// --- what goes into a resource set; resources.cpp, colours/colour_maps.cpp ---
// Each record belongs to the caller.

XVisualInfo *x_get_visual(Display *display, int screen, int kind);
XVisualInfo *x_create_visual_graphics(Display *display, int screen);
void x_create_gc_graphics(Display *display, Window root, const XVisualInfo *visual, gc_set *gcs);
void x_create_cmap_graphics(Display *display, const XVisualInfo *visual, colormap_record *record);
void x_setup_color_map(Display *display, resource_set *set);
void x_setup_gc(Display *display, resource_set *set);

// --- colours of a set; colours/colour_cache.cpp, colours/colour_entries.cpp ---
// Three doubles from 0 to 1 are written rgb. What looks something up answers 1, and 0 when there is no such thing.

int x_get_map_of(const resource_set *set, int index); // the slot of a logical colour
void x_set_map_of(resource_set *set, int index, int slot);
int x_get_color_cache(const resource_set *set, int slot, int *rgb, int *pixel);
int x_get_cache_rgb(const resource_set *set, int slot, double *rgb);
int x_get_cache_color_index(const resource_set *set, int index); // the pixel of a logical colour
int x_get_color_of_index(const resource_set *set, int slot, double *rgb);
int x_set_color_of_index(resource_set *set, int slot, const double *rgb);
int x_store_color_of_index(Display *display, const resource_set *set, int pixel, const double *rgb);
int x11_get_free_colormap(const resource_set *set, int *list); // the number of free entries; the list may be null

// --- windows; windows.cpp, picks.cpp, back_end.cpp ---
// The canvas is the six numbers of a window_canvas.

int x11_get_graph_funcs(graph_fns *table);
unsigned long x11_get_parent_window(graph_window *window); // in its frame, or the root
int x11_create_window(graph_window *window, int id, const wchar_t *title, int kind, const double *canvas);
int x11_create_window_(graph_window *window, const wchar_t *title, int kind, const double *canvas, Display *display,
                       Window parent, int map);
int x11_delete_window(graph_window *window); // -1 without an X window
int x11_resize_window(graph_window *window);
int x11_terminate(graph_window *window);
window_info *xwn_get_vd_id(int id); // null for a window without a device
int x11_get_buttons_pointers(graph_window *window, int *picked_window, double *pick, int *picked, int *inside,
                             int *code, int *state, const wchar_t **keys, menu_row *item, resize_record **resize,
                             input_event *event);

// --- pictures; hard_shade_file.cpp, images.cpp ---
// Files are descriptors.

int x11_hard_shade_save(int file, Display *display, Window window);
int x11_hard_shade_restore(int file, Display *display, Window window); // 0, or 1 when it was refused
int x11_window_bitmap_write(graph_window *window, const kovimage *image, int x, int y, const int *area);

// --- lines; pens.cpp ---
// Any number of points; a request of X has an end.
void x_draw_polyline(Display *display, Drawable drawable, GC gc, std::span<XPoint> points);

// To whole pixels, within the 16 bits that X has for a coordinate: larger ones would come out at the other end. What is
// no number becomes 0.
inline short pixel(float value) {
    if (!(value > -32768)) return value <= -32768 ? -32768 : 0;
    return value >= 32767 ? 32767 : static_cast<short>(static_cast<int>(value + 0.5f));
}
