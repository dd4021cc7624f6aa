/*
 * Answers the calls of a graphics back end with fixed values and a colour map in memory.
 * no_get_func_table lists the functions to be bound, among them graph_dummy_init for the start and
 * no_get_graph_funcs, which hands out the table of drawing functions. The start creates and
 * initializes the window resources through the bound names, and with this back end bound that
 * fills the shared map. The functions for the map read and write the same array, so they have
 * sensible contents only after the start.
 */
#include "graphics/toolkit/no_graphics.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/device_table.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <iterator>
#include <numeric>

namespace {

constexpr int map_size = 256, basic_color_count = 15;
constexpr int window_resource_kinds = 11;

struct color_map {
    int entries[map_size];
    int first_free, free_count;
};
color_map map;

double world_x = 1000, world_y = 750; // of the menu area; the X11 back end measures it

// Searches by the index stored in the row, not by the position in the table; null when no basic
// colour has that index.
const predefined_color *basic_color(int index) {
    const predefined_color *const colors = get_predef_basic_colors_table();
    const auto found = std::find_if(colors, colors + basic_color_count,
                                    [=](const predefined_color &color) { return color.index == index; });
    return found == colors + basic_color_count ? nullptr : found;
}

// An index without a basic colour gives black and the answer 0, so rgb is set in either case.
int no_inq_deflt_colormap_entry(graph_window *, int index, double *rgb) {
    std::fill(rgb, rgb + 3, 0.0);
    const predefined_color *const found = basic_color(index);
    if (found) std::copy(found->rgb, found->rgb + 3, rgb);
    return found != nullptr;
}

int no_inqire_colormap_entry(graph_window *, int, double *rgb) {
    std::fill(rgb, rgb + 3, 0.0);
    return 0;
}

// All windows share the one map. The visual is just an address that is not null, and there are no
// graphics contexts.
int nograph_xwin_create_resource(_XDisplay *, int, unsigned long, int, void **visual, void **gc_set, void **colour_map,
                                 int *flag) {
    static int placeholder;
    *visual = &placeholder;
    *gc_set = nullptr;
    *colour_map = &map;
    *flag = 0;
    return 1;
}

int nograph_xwin_init_resource(_XDisplay *, int, resource_set *) {
    for (int i = 0; i < basic_color_count; i++)
        map.entries[i] = pack_rgb(get_predef_basic_colors_table()[i].rgb);
    map.first_free = basic_color_count;
    // The free entries run from 15 to 15 + 238 - 1 = 252, so the last three of the 256 are not
    // handed out. Until this has run, free_count is 0 and there are no free entries.
    map.free_count = 238;
    return 1;
}

// The resources of all kinds of windows. They are asked for by name, so that this serves whichever back end is bound.
bool set_up_basic_resources() {
    // Set only after every kind has been created; when one fails, the next call begins again with
    // the first kind.
    static bool created;
    for (int kind = 0; !created && kind < window_resource_kinds; kind++) {
        void *visual, *gc_set, *colour_map;
        int flag;
        const int type = bound::dep_xwin_map_wintype(kind);
        if (!bound::dep_xwin_create_resource(nullptr, 0, 0, type, &visual, &gc_set, &colour_map, &flag)) return false;
    }
    created = true;
    // Runs at each call, also when the resources exist already, and so puts the basic colours and
    // the free range back.
    for (int kind = 0; kind < window_resource_kinds; kind++)
        if (!bound::dep_xwin_init_resource(nullptr, kind, nullptr)) return false;
    return true;
}

// Without resources there is no way to go on, hence the crash; the menu position is set only after
// they are there.
int graph_dummy_init(int) {
    if (!set_up_basic_resources()) {
        kov_printf("Couldn't setup basic window resources.\n");
        crash();
    }
    initialize_menu_position(30.0);
    return 0;
}

// The caller's array needs room for five numbers. The hook comes back as it was given.
int graph_dummy_menu_cons(int hook, double *constants) {
    constexpr double defaults[] = {3.0, 0.62, 0.1371, 0.1, 0.5};
    std::copy(std::begin(defaults), std::end(defaults), constants);
    return hook;
}

graph_fns make_table() {
    graph_fns table;
    // The general filling has to come before the single entries, which it would otherwise
    // overwrite.
    fill_graph_fns_w_dummy(&table);
    table.colormap_changes_allowed = graph_dummy1;
    table.get_free_colormap_indices = no_get_free_colormap_indices;
    table.get_msg_lines = graph_dummy1;
    table.inq_deflt_colormap_entry = no_inq_deflt_colormap_entry;
    table.inqire_colormap_entry = no_inqire_colormap_entry;
    table.is_in_screen = graph_dummy1;
    table.terminate = graph_dummy1;
    return table;
}

// 1 for an index of the map.
int check_index(const char *function, int index) {
    // A wrong index only gets a message in user run mode; in other modes the program crashes so
    // that the mistake is noticed.
    if (index >= 0 && index < map_size) return 1;
    kov_printf("%s: invalid kov color index (%d)\n", function, index);
    if (!user_run_mode()) crash();
    return 0;
}

} // namespace

int no_get_func_table(const func_table **rows) {
    static const func_table functions[] = {
        {bound::dep_chk_config, graph_dummy1},
        {bound::dep_copy_graphics_fns, no_get_graph_funcs},
        {bound::dep_get_default_menu_cons, graph_dummy_menu_cons},
        {bound::dep_init_resolution, graph_dummy},
        {bound::dep_initialize, graph_dummy_init},
        {bound::dep_server_type, graph_dummy},
        {bound::dep_set_display_name, graph_dummy},
        {bound::dep_set_menu_width, graph_dummy},
        {bound::dep_xwin_map_wintype, graph_dummy},
        {bound::dep_xwin_create_resource, nograph_xwin_create_resource},
        {bound::dep_xwin_init_resource, nograph_xwin_init_resource},
    };
    *rows = functions;
    return std::size(functions);
}

// The table is built at the first call, and each caller gets a copy, so changes to the copy do not
// reach the others.
int no_get_graph_funcs(graph_fns *table) {
    static const graph_fns own = make_table();
    *table = own;
    return 1;
}

// Answers the value even when the index was refused and nothing was stored.
int no_set_map_of(int index, int value) {
    if (check_index("no_set_map_of", index)) map.entries[index] = value;
    return value;
}

// A refused index gives 0, which an entry may hold as well.
int no_get_map_of(int index) {
    return check_index("no_get_map_of", index) ? map.entries[index] : 0;
}

// Without a list it only tells how many there are. A list needs room for that many, 238 after the
// start, and receives 15, 16 and so on up to 252.
int no_get_free_colormap_indices(graph_window *, int *list) {
    if (list) std::iota(list, list + map.free_count, map.first_free);
    return map.free_count;
}

void getxyres(double *x, double *y) {
    *x = 1000;
    *y = 843.75;
}

// Changes only what get_wc_xyres answers; getxyres keeps its fixed size.
void set_wc_xyres(double x, double y) {
    world_x = x;
    world_y = y;
}
void get_wc_xyres(double *x, double *y) {
    *x = world_x;
    *y = world_y;
}
