#include "graphics/backends/x11/resources.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/colours/colour_maps.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/server/fonts.h"
#include "graphics/colours.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace {

// A class without a set of its own points to that of another one. Sets stay to the end of the process.
struct {
    resource_set own; // without a visual: none
    resource_set *set;
} classes[resource_class_count];

int preferred_visual; // a kind of x_get_visual

struct {
    bool are_given, are_checked;
    Colormap colormap;
    VisualID visual_id;
    int indices[4];
    const XVisualInfo *visual; // null: they can't be used
} user_resources;

bool is_class(int type) {
    return type >= 0 && type < resource_class_count;
}

// --- visuals ---

// The first one that fits, in a copy: the list goes.
XVisualInfo *find_visual(Display *display, long mask, XVisualInfo pattern,
                         const std::function<bool(const XVisualInfo &)> &fits) {
    int count = 0;
    XVisualInfo *const list = XGetVisualInfo(display, mask, &pattern, &count);
    if (!list) return nullptr;
    XVisualInfo *const found = std::find_if(list, list + count, fits);
    XVisualInfo *const copy = found == list + count ? nullptr : new XVisualInfo(*found);
    XFree(list);
    return copy;
}

XVisualInfo *find_class(Display *display, int screen, int visual_class, int least_depth) {
    XVisualInfo pattern{};
    pattern.screen = screen;
    pattern.c_class = visual_class;
    return find_visual(display, VisualScreenMask | VisualClassMask, pattern,
                       [&](const XVisualInfo &visual) { return visual.depth >= least_depth; });
}

XVisualInfo *find_deep_class(Display *display, int screen, int visual_class) {
    XVisualInfo *const deep = find_class(display, screen, visual_class, 8);
    return deep ? deep : find_class(display, screen, visual_class, 6);
}

bool has_colors(const XVisualInfo *visual) {
    return visual->c_class == PseudoColor || visual->c_class == DirectColor || visual->c_class == TrueColor;
}

// --- sets ---

void create_set(Display *display, int screen, Window root, int resource_class) {
    resource_set &own = classes[resource_class].own;
    if (own.visual) return;
    void *visual = nullptr, *gcs = nullptr, *colors = nullptr;
    int flag = 0;
    if (!bound::dep_xwin_create_resource(display, screen, root, resource_class, &visual, &gcs, &colors, &flag)) crash();
    own = {static_cast<XVisualInfo *>(visual), static_cast<gc_set *>(gcs), static_cast<colormap_record *>(colors),
           flag};
}

void create_all_sets(Display *display, int screen, Window root) {
    for (int type = 0; type < resource_class_count; ++type) {
        const int shared = bound::dep_xwin_map_wintype(type);
        create_set(display, screen, root, shared);
        classes[type].set = &classes[shared].own;
    }
}

} // namespace

int x11_set_visual(int visual_class) {
    return preferred_visual = visual_class;
}

XVisualInfo *x_visual_with_id(Display *display, VisualID id) {
    XVisualInfo pattern{};
    pattern.visualid = id;
    return find_visual(display, VisualIDMask, pattern, [](const XVisualInfo &) { return true; });
}
XVisualInfo *x_get_visual(Display *display, int screen, int kind) {
    switch (kind) {
    case 0:
        if (XDefaultDepth(display, screen) <= 5) return nullptr;
        return x_visual_with_id(display, XVisualIDFromVisual(XDefaultVisual(display, screen)));
    case 1:
        return find_deep_class(display, screen, PseudoColor);
    case 2:
        return find_deep_class(display, screen, DirectColor);
    case 4:
        return find_class(display, screen, StaticGray, 0);
    case 5:
        return find_class(display, screen, TrueColor, 24);
    default:
        return nullptr;
    }
}

XVisualInfo *x_create_visual_graphics(Display *display, int screen) {
    XVisualInfo *const preferred = x_get_visual(display, screen, preferred_visual);
    if (preferred && has_colors(preferred)) return preferred;
    delete preferred;
    for (int kind : {1, 2, 0, 4})
        if (XVisualInfo *const visual = x_get_visual(display, screen, kind)) return visual;
    return nullptr;
}

// Contexts belong to a depth, not to a drawable: the one for which they are made may go.
void x_create_gc_graphics(Display *display, Window root, const XVisualInfo *visual, gc_set *gcs) {
    const Pixmap drawable = XCreatePixmap(display, root, 1, 1, visual->depth);
    for (gc_set::entry &entry : gcs->entries)
        entry = {XCreateGC(display, drawable, 0, nullptr), {}};
    XFreePixmap(display, drawable);
}

void x_setup_gc(Display *display, resource_set *set) {
    for (gc_role role : {gc_fill, gc_drawing, gc_text, gc_menu_text}) {
        auto &[gc, values] = set->gcs->entries[role];
        values.function = GXcopy;
        values.foreground = x_get_cache_color_index(set, role == gc_drawing ? color_geometry : color_letter);
        values.background = x_get_cache_color_index(set, color_background);
        values.line_width = 0;
        values.line_style = LineSolid;
        values.fill_style = FillSolid;
        XChangeGC(display, gc, GCFunction | GCForeground | GCBackground | GCLineWidth | GCLineStyle | GCFillStyle,
                  &values);
    }
}

void x_setup_basic_resources(Display *display, int screen_number, Window root) {
    if (!classes[0].set) create_all_sets(display, screen_number, root);
    for (int type = 0; type < resource_class_count; ++type) {
        resource_set &own = classes[type].own;
        if (!own.visual || bound::dep_xwin_init_resource(display, type, &own)) continue;
        kov_printf("Couldn't setup basic window resources.\n");
        crash();
    }
}

resource_set *x_xwin_choose_resources(int resource_class) {
    return classes[is_class(resource_class) ? resource_class : 0].set;
}

void x_set_resource_fonts(Display *display) {
    const Font text = x_get_window_font_id(text_font, 0), menu = x_get_window_font_id(menu_font, 0);
    for (const auto &[own, set] : classes) {
        if (!own.visual) continue;
        XSetFont(display, (*own.gcs)[gc_fill], text);
        XSetFont(display, (*own.gcs)[gc_text], text);
        XSetFont(display, (*own.gcs)[gc_menu_text], menu);
    }
}

// --- the functions of X11 ---

int x11_xwin_map_wintype(int type) {
    if (!is_class(type)) crash();
    return 0;
}

int x_make_resources(Display *display, Window root, XVisualInfo *chosen, void **visual, void **gcs, void **colors,
                     int *flag) {
    *flag = 0;
    if (!chosen) return 0;
    auto *const contexts = new gc_set;
    x_create_gc_graphics(display, root, chosen, contexts);
    auto *const map = new colormap_record;
    x_create_cmap_graphics(display, chosen, map);
    *visual = chosen;
    *gcs = contexts;
    *colors = map;
    return 1;
}

int x11_xwin_create_resource(Display *display, int screen, unsigned long root, int resource_class, void **visual,
                             void **gcs, void **colors, int *flag) {
    if (resource_class != 0) crash();
    return x_make_resources(display, root, x_create_visual_graphics(display, screen), visual, gcs, colors, flag);
}

int x11_xwin_init_resource(Display *display, int, resource_set *set) {
    x_setup_color_map(display, set);
    x_setup_gc(display, set);
    return 1;
}

// --- those of an application with colours of its own ---

void tab_user_def_resources(Colormap colormap, VisualID visual, const int indices[4]) {
    user_resources = {.are_given = true,
                      .are_checked = false,
                      .colormap = colormap,
                      .visual_id = visual,
                      .indices = {},
                      .visual = nullptr};
    std::copy_n(indices, 4, user_resources.indices);
}

int tab_xwin_map_wintype(int type) {
    if (!is_class(type)) crash();
    return 1;
}

int tab_xwin_create_resource(Display *display, int screen, unsigned long root, int resource_class, void **visual,
                             void **gcs, void **colors, int *flag) {
    if (resource_class != 1) crash();
    if (!std::exchange(user_resources.are_checked, true) && user_resources.are_given && user_resources.colormap)
        user_resources.visual = x_visual_with_id(display, user_resources.visual_id);
    XVisualInfo *const chosen =
        user_resources.visual ? new XVisualInfo(*user_resources.visual) : x_create_visual_graphics(display, screen);
    if (!x_make_resources(display, root, chosen, visual, gcs, colors, flag)) return 0;
    if (user_resources.visual) static_cast<colormap_record *>(*colors)->standard.colormap = user_resources.colormap;
    return 1;
}

static void take_user_color(Display *display, resource_set *set, int pixel) {
    double rgb[3];
    if (set->has_true_pixels()) {
        x_decode_pixval(set, pixel, rgb);
    } else {
        XColor color{};
        color.pixel = pixel;
        XQueryColor(display, set->colors->standard.colormap, &color);
        rgb[0] = color.red / 65535.0;
        rgb[1] = color.green / 65535.0;
        rgb[2] = color.blue / 65535.0;
    }
    x_set_map_of(set, user_resources.indices[pixel], pixel);
    x_set_color_of_index(set, pixel, rgb);
    x_store_color_of_index(display, set, pixel, rgb);
}

int tab_xwin_init_resource(Display *display, int, resource_set *set) {
    if (user_resources.visual)
        for (int pixel = 0; pixel < 4; ++pixel)
            take_user_color(display, set, pixel);
    else
        x_setup_color_map(display, set);
    x_setup_gc(display, set);
    return 1;
}
