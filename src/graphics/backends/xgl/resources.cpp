/*
 * Chooses the visual and the resource class for each type of window. smi_find_visual_24 has to run
 * first: it fills the state the other functions read, and until then all types share class 0.
 */
#include "graphics/backends/xgl/resources.h"

#include "base/diagnostics.h"
#include "graphics/backends/x11/resources.h"

#include <algorithm>

namespace {

constexpr int xgl_class = 0, other_class = 1;

struct {
    bool is_found = false;
    XVisualInfo visual{};
    bool others_differ = false; // there is a visual with a colour map for all other windows
} deep;

} // namespace

const XVisualInfo *smi_visual_24() {
    return deep.is_found ? &deep.visual : nullptr;
}

void smi_find_visual_24(Display *display) {
    XVisualInfo pattern{};
    pattern.c_class = TrueColor;
    int count = 0;
    // XGetVisualInfo selects by class alone, so the depth is tested below. If it finds nothing,
    // the list is null and the count 0, and the search ends at once. The match is copied before
    // the list is freed.
    XVisualInfo *const list = XGetVisualInfo(display, VisualClassMask, &pattern, &count);
    const XVisualInfo *const found =
        std::find_if(list, list + count, [](const XVisualInfo &visual) { return visual.depth == 24; });
    deep.is_found = found != list + count;
    if (deep.is_found) deep.visual = *found;
    if (list) XFree(list);

    // Only whether such a visual exists matters here, so it is deleted again.
    XVisualInfo *const indexed = x_get_visual(display, x_get_current_screen_number(), 1);
    deep.others_differ = deep.is_found && indexed;
    delete indexed;
}

int smi_xwin_map_wintype(int type) {
    if (type < 0 || type >= resource_class_count) crash();
    const bool is_drawn_by_xgl = type == graphics_class || type == kind_9_class || type == graph_class;
    return deep.others_differ && !is_drawn_by_xgl ? other_class : xgl_class;
}

int smi_xwin_create_resource(Display *display, int screen, unsigned long root, int resource_class, void **visual,
                             void **gcs, void **colors, int *flag) {
    if (resource_class != xgl_class && resource_class != other_class) crash();
    XVisualInfo *chosen = nullptr;
    // A copy on the heap, like the results of x_get_visual, so x_make_resources gets the same kind
    // of pointer either way.
    if (resource_class == xgl_class && deep.is_found) chosen = new XVisualInfo(deep.visual);
    if (!chosen) chosen = x_get_visual(display, screen, 1);
    if (!chosen) chosen = x_create_visual_graphics(display, screen);
    return x_make_resources(display, root, chosen, visual, gcs, colors, flag);
}

int smi_xwin_init_resource(Display *display, int, resource_set *set) {
    x_setup_color_map(display, set);
    x_setup_gc(display, set);
    return 1;
}
