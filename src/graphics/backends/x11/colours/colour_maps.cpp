/*
 * Prepares the colours of a resource set in two stages. First a record gets the screen's default
 * map, an index map and a cache of fitting size; then the class of the visual picks the way to
 * fill them. Static visuals take the nearest cells that the server offers, GrayScale and
 * PseudoColor allocate cells or fall back on a private map, and the rest compute pixels from
 * masks. The map size and the reserve for other programs are shared settings, read during set-up,
 * so they must be changed before it.
 */
#include "graphics/backends/x11/colours/colour_maps.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/colours.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <bit>
#include <cwchar>
#include <iterator>

namespace {

// The tables of basic colours need at least this many entries, as x_basic_colors() hands out a
// span of this length.
constexpr int basic_color_count = 15;
constexpr int first_free_index = 18; // of the logical colours, where colours have cells
constexpr int least_map_size = 40, greatest_map_size = 256;

int map_size = greatest_map_size;
int reserved_cells = 35; // for other programs, where they share the map

// Basic colours.

constexpr double black[3] = {0, 0, 0}, white[3] = {1, 1, 1};

// Replaces the basic colours for StaticGray, where a logical colour becomes plain white or black.
// Index 3, the background, is black here but white in pictures of tests.
constexpr struct {
    int index;
    bool is_white;
} colors_without_color[] = {
    {0, true},  {1, true}, {2, true},   {3, false},  {4, true},  {5, false},  {6, true},   {7, true},
    {8, false}, {9, true}, {10, false}, {12, false}, {15, true}, {16, false}, {17, false},
};

// In pictures of tests, everything but the background is black.
constexpr predefined_color test_colors[basic_color_count] = {
    {0, {0, 0, 0}}, {1, {0, 0, 0}},  {2, {0, 0, 0}},  {3, {1, 1, 1}},  {4, {0, 0, 0}},
    {5, {0, 0, 0}}, {6, {0, 0, 0}},  {8, {0, 0, 0}},  {9, {0, 0, 0}},  {10, {0, 0, 0}},
    {7, {0, 0, 0}}, {12, {0, 0, 0}}, {15, {0, 0, 0}}, {16, {0, 0, 0}}, {17, {0, 0, 0}}};

void complain_about_size(int least) {
    kov_printf("Colormap is too short !! Need at least %d color cells.\n", least);
    crash();
}

bool is_default_visual(Display *display, const XVisualInfo &visual) {
    return visual.visual == XDefaultVisual(display, visual.screen);
}

// A map of its own for a visual that can't use the screen's.
void choose_map(Display *display, resource_set *set) {
    // The record already holds the screen's default map, which stays for the default visual. X
    // refuses a window whose map belongs to another visual, hence the new one. AllocNone is the
    // only choice that X accepts for static classes and TrueColor.
    const XVisualInfo &visual = *set->visual;
    if (!is_default_visual(display, visual))
        set->colors->standard.colormap =
            XCreateColormap(display, XRootWindow(display, visual.screen), visual.visual, AllocNone);
}

// --- colours in fixed cells ---

void take_nearest_cell(Display *display, resource_set *set, int index, const double *rgb) {
    // XAllocColor overwrites the cell with the pixel and the colour that the server grants. The
    // cache keeps the colour that was asked for, with the pixel as its slot. Without a grant, the
    // index keeps its old entry.
    XColor cell = x_color(0, rgb);
    if (!XAllocColor(display, set->colors->standard.colormap, &cell)) return;
    x_set_map_of(set, index, static_cast<int>(cell.pixel));
    x_set_color_cache(set, static_cast<int>(cell.pixel), pack_rgb(rgb), static_cast<int>(cell.pixel));
}

// Made during the set-up of StaticGray, shared by all resource sets, and handed out by
// x_get_tile().
struct {
    Pixmap dots, dense_dots, diamonds;
} tiles;

void make_tiles(Display *display, Window root) {
    static constexpr char dots[] = {'\x88', 0, '\x22', 0}, dense[] = {'\x99', '\x66', '\x99', '\x66'},
                          diamonds[] = {0,      '\x01', 0, '\x40', '\x04', 0,      '\x10', '\x10', 0,
                                        '\x04', '\x40', 0, '\x01', 0,      '\x01', '\x04', '\x40', 0,
                                        '\x10', '\x10', 0, '\x40', '\x04', 0,      0,      '\x01', 0};
    // Rows of a bitmap fill whole bytes, so 17 pixels take three, and nine rows make 27 bytes. A
    // new size needs data to match.
    tiles = {XCreateBitmapFromData(display, root, dots, 8, 4), XCreateBitmapFromData(display, root, dense, 8, 4),
             XCreateBitmapFromData(display, root, diamonds, 17, 9)};
    if (!tiles.dots || !tiles.dense_dots || !tiles.diamonds) kov_printf("XCreateBitmapFromData failed\n");
}

void set_up_static_gray(Display *display, resource_set *set) {
    choose_map(display, set);
    for (const auto &[index, is_white] : colors_without_color)
        take_nearest_cell(display, set, index, is_white ? white : black);
    make_tiles(display, XRootWindow(display, set->visual->screen));
}

void set_up_static_color(Display *display, resource_set *set) {
    if (set->visual->colormap_size < basic_color_count) complain_about_size(basic_color_count);
    choose_map(display, set);
    for (const predefined_color &color : x_basic_colors())
        take_nearest_cell(display, set, color.index, color.rgb);
}

// --- colours in cells that can be changed ---

struct basic_cells {
    // The plane is a mask of one bit, which is clear in the pixels. With the bit set, a pixel
    // names the second cell of its colour.
    unsigned long pixels[basic_color_count], plane;
};

// Cells keep their numbers from one map to the other. XQueryColors also sets the flags that
// XStoreColors goes by. The target's cells must be writable.
void copy_cells(Display *display, Colormap from, Colormap to, int count) {
    std::vector<XColor> cells(count);
    for (int i = 0; i < count; ++i)
        cells[i].pixel = i;
    XQueryColors(display, from, cells.data(), count);
    XStoreColors(display, to, cells.data(), count);
}

// With the colours of the shared map, so that the screen keeps its look as far as possible while this one is shown.
basic_cells make_private_map(Display *display, resource_set *set, int copied) {
    const XVisualInfo &visual = *set->visual;
    Colormap &map = set->colors->standard.colormap;
    // AllocAll makes every cell writable at once, so cells can be chosen by counting, without
    // asking the server.
    map = XCreateColormap(display, XRootWindow(display, visual.screen), visual.visual, AllocAll);
    copy_cells(display, XDefaultColormap(display, visual.screen), map, copied);
    // The plane is the lowest bit and the pixels are even, so colour 3 of the table gets cells 6
    // and 7. Together the basic colours take cells 0 to 29.
    basic_cells cells{.pixels = {}, .plane = 1};
    for (int i = 0; i < basic_color_count; ++i)
        cells.pixels[i] = 2 * i;
    return cells;
}

// Drawing with XOR flips one plane. So each colour has two cells, which differ in that plane alone.
void store_basic_colors(Display *display, resource_set *set, const basic_cells &cells) {
    std::vector<XColor> stored;
    x_set_xor_plane(static_cast<int>(cells.plane));
    for (int i = 0; i < basic_color_count; ++i) {
        const predefined_color &color = x_basic_colors()[i];
        const unsigned long pixel = cells.pixels[i];
        // The index map leads to the cell with the plane clear. The cache gets both, so either
        // pixel leads back to the colour.
        x_set_map_of(set, color.index, static_cast<int>(pixel));
        for (const unsigned long cell : {pixel, pixel | cells.plane}) {
            x_set_color_cache(set, static_cast<int>(cell), pack_rgb(color.rgb), static_cast<int>(cell));
            stored.push_back(x_color(cell, color.rgb));
        }
    }
    XStoreColors(display, set->colors->standard.colormap, stored.data(), static_cast<int>(stored.size()));
}

// As many cells as the server still grants.
std::vector<unsigned long> allocate_cells(Display *display, Colormap map, int count) {
    // XAllocColorCells grants all cells or none, so each refusal is followed by a request for one
    // less. The result may be empty, and is so at once for a negative count.
    std::vector<unsigned long> cells(std::max(count, 0));
    while (!cells.empty() &&
           !XAllocColorCells(display, map, False, nullptr, 0, cells.data(), static_cast<unsigned>(cells.size())))
        cells.pop_back();
    return cells;
}

void store_free_colors(Display *display, resource_set *set, const std::vector<unsigned long> &cells) {
    std::vector<XColor> stored;
    for (const unsigned long cell : cells) {
        const int pixel = static_cast<int>(cell);
        // The size of stored is the number of cells done so far, so the first cell gets index 18
        // and the next 19. All start out black.
        x_set_map_of(set, first_free_index + static_cast<int>(stored.size()), pixel);
        x_set_color_cache(set, pixel, 0, pixel);
        stored.push_back(x_color(cell, black));
    }
    const int count = static_cast<int>(stored.size());
    if (count > 0) XStoreColors(display, set->colors->standard.colormap, stored.data(), count);
    set->colors->free_start = first_free_index;
    set->colors->free_count = count;
}

void set_up_cells(Display *display, resource_set *set) {
    const XVisualInfo &visual = *set->visual;
    // With 256 cells and the default settings, the reserve is 35 and at least 75 cells are needed.
    // A visual with 64 cells lowers the reserve to 12 and the need to 52.
    const int size = std::min(visual.colormap_size, map_size);
    const int reserve = size < greatest_map_size ? std::min(reserved_cells, 12) : reserved_cells;
    if (size < reserve + least_map_size) complain_about_size(reserve + least_map_size);

    const bool is_default = is_default_visual(display, visual);
    const Colormap shared_map = XDefaultColormap(display, visual.screen);
    constexpr int basic_cell_count = 2 * basic_color_count;
    basic_cells cells;
    std::vector<unsigned long> free_cells;
    // Asks the shared map for 15 pixels and one plane, which makes 30 cells. As the server grants
    // all or none, a refusal leaves nothing to give back before the private map is made.
    if (is_default && XAllocColorCells(display, shared_map, False, &cells.plane, 1, cells.pixels, basic_color_count)) {
        store_basic_colors(display, set, cells);
        // With 256 cells and a reserve of 35, that asks for 256 - 30 - 35 = 191.
        free_cells = allocate_cells(display, shared_map, size - basic_cell_count - reserve);
    } else {
        // The colours are read from the screen's default map, so for another visual the count must
        // not go beyond the cells of that map.
        const int copied = is_default ? size : std::min(size, XDisplayCells(display, visual.screen));
        store_basic_colors(display, set, make_private_map(display, set, copied));
        // No reserve is held back in a private map: of 256 cells, 30 to 255 are free.
        for (int cell = basic_cell_count; cell < size; ++cell)
            free_cells.push_back(cell);
    }
    store_free_colors(display, set, free_cells);
}

// --- colours in the pixels ---

void store_pixels(resource_set *set) {
    // Slots follow the order of the table, not the logical index: in the table for tests, 7 stands
    // eleventh and gets slot 10. The masks and the base pixel must be final by now, since the
    // pixels are computed from them. The rest of the cache is left to users.
    int slot = 0;
    for (const predefined_color &color : x_basic_colors()) {
        x_set_map_of(set, color.index, slot);
        x_set_color_of_index(set, slot++, color.rgb);
    }
    set->colors->free_start = slot;
    set->colors->free_count = static_cast<int>(set->colors->cache.size()) - slot;
}

void set_up_true_color(Display *display, resource_set *set) {
    choose_map(display, set);
    store_pixels(set);
}

struct planes {
    int red, green, blue;
};

// One less of blue, then of green, then of red.
planes next_fewer(const planes &tried) {
    // From 8, 8, 8 the steps are 8, 8, 7, then 8, 7, 7, then 7, 7, 7. Red never has fewer planes
    // than green, nor green fewer than blue.
    if (tried.blue == tried.red) return {tried.red, tried.green, tried.blue - 1};
    if (tried.green == tried.red) return {tried.red, tried.green - 1, tried.blue};
    return {tried.red - 1, tried.green, tried.blue};
}

// The lowest bit of the mask is the distance between neighbours. With 3 planes and a mask of 28,
// the step is 4, and entry 3 goes to pixel 12 | base with 3 * 65535 / 7 = 28086. The value stands
// in all three parts, but the flag lets just one be stored, so the ramps don't overwrite each
// other. At least one plane is needed, or the division is by zero.
void add_ramp(std::vector<XColor> &stored, int plane_count, unsigned long mask, unsigned long base, char flag) {
    const unsigned long step = mask & -mask;
    const int last = (1 << plane_count) - 1;
    for (int i = 0; i <= last; ++i) {
        const auto value = static_cast<unsigned short>(i * 65535L / last);
        stored.push_back({i * step | base, value, value, value, flag, 0});
    }
}

struct part {
    unsigned long max, multiplier;
};
// A mask of 0x07E0 has 5 zero bits below it, which gives a max of 63 and a multiplier of 32. The
// bits must be contiguous. An empty mask is caught because a shift by its full count of zeros
// would be undefined; it gives a max of 0.
part part_of(unsigned long mask) {
    const int shift = mask ? std::countr_zero(mask) : 0;
    return {mask >> shift, 1ul << shift};
}

void set_masks(XStandardColormap &standard, unsigned long red, unsigned long green, unsigned long blue) {
    const part red_part = part_of(red), green_part = part_of(green), blue_part = part_of(blue);
    standard.red_max = red_part.max;
    standard.red_mult = red_part.multiplier;
    standard.green_max = green_part.max;
    standard.green_mult = green_part.multiplier;
    standard.blue_max = blue_part.max;
    standard.blue_mult = blue_part.multiplier;
}

// Fills the planes with even ramps, as many as the server still grants.
bool store_ramps(Display *display, XStandardColormap &standard) {
    // The last try is 3, 2, 2. True asks for contiguous planes, on which add_ramp() and part_of()
    // rely. After a refusal, continue moves on to the next smaller set.
    for (planes count{8, 8, 8}; count.red > 2; count = next_fewer(count)) {
        unsigned long base, red, green, blue;
        if (!XAllocColorPlanes(display, standard.colormap, True, &base, 1, count.red, count.green, count.blue, &red,
                               &green, &blue))
            continue;
        std::vector<XColor> stored;
        add_ramp(stored, count.red, red, base, DoRed);
        add_ramp(stored, count.green, green, base, DoGreen);
        add_ramp(stored, count.blue, blue, base, DoBlue);
        XStoreColors(display, standard.colormap, stored.data(), static_cast<int>(stored.size()));
        // The planes granted replace the visual's masks: with 7 planes of red, red_max is 127.
        // Encoding adds the base pixel, so both must be stored before any pixel is computed.
        set_masks(standard, red, green, blue);
        standard.base_pixel = base;
        return true;
    }
    return false;
}

void set_up_direct_color(Display *display, resource_set *set) {
    choose_map(display, set);
    // Without ramps the visual's masks stay in force, and the basic colours are still stored with
    // them. Storing comes last because it needs the final masks.
    if (!store_ramps(display, set->colors->standard)) set_hardware_shading(0);
    store_pixels(set);
}

} // namespace

// The run mode is read at each call, so a change shows from the next call on, not in maps already
// filled.
std::span<const predefined_color> x_basic_colors() {
    return {get_run_mode() == black_on_white ? test_colors : get_predef_basic_colors_table(), basic_color_count};
}

// Sizes out of range are clamped. With 40, the basic colours take 30 cells and 10 are left.
void set_pseudocolor_map_size(int size) {
    map_size = std::clamp(size, least_map_size, greatest_map_size);
    reserved_cells = 0;
}

// Answers 0 when the size was taken, and 100 when it wasn't; the earlier settings then stay. What
// follows the number is ignored, so 64x counts as 64.
int x_pseudocolor_mapsize(const wchar_t *value) {
    int size;
    if (std::swscanf(value, L"%d", &size) != 1) return 100;
    if (size < least_map_size || size > greatest_map_size) {
        kov_fprintf(stderr, "Warning : config colormap size %1d  out of range [%1d-%1d] - ignored\n", size,
                    least_map_size, greatest_map_size);
        return 100;
    }
    set_pseudocolor_map_size(size);
    return 0;
}

int x_get_tile(int color, Pixmap *tile, int highlighted) {
    // Where the answer is 0, *tile is left alone. For color_hidden it makes no difference whether
    // it is highlighted.
    if (color != color_highlight && color != color_hidden) return 0;
    *tile = color == color_hidden ? tiles.diamonds : highlighted ? tiles.dense_dots : tiles.dots;
    return 1;
}

void x_create_cmap_graphics(Display *display, const XVisualInfo *visual, colormap_record *record) {
    *record = {};
    const bool has_true_pixels = visual->c_class == TrueColor || visual->c_class == DirectColor;
    // For DirectColor these masks are provisional: store_ramps() puts in those of the planes it is
    // granted.
    if (has_true_pixels) set_masks(record->standard, visual->red_mask, visual->green_mask, visual->blue_mask);
    record->standard.colormap = XDefaultColormap(display, visual->screen);
    x_create_qel_color_map(&record->index_map, &record->index_map_size);
    // Cells are cached under their pixel, so the cache needs an entry for each cell of the map.
    // Where pixels hold the colour, slots are merely counted, and one for each logical colour will
    // do. x_set_color_cache() refuses slots beyond this size.
    record->cache.resize(has_true_pixels ? logical_color_count : visual->colormap_size);
}

void x_setup_color_map(Display *display, resource_set *set) {
    // The order is that of X's class numbers, from StaticGray as 0 to DirectColor as 5, since the
    // class is the index.
    static constexpr void (*set_ups[])(Display *, resource_set *) = {
        set_up_static_gray, set_up_cells, set_up_static_color, set_up_cells, set_up_true_color, set_up_direct_color,
    };
    const int visual_class = set->visual->c_class;
    if (visual_class < 0 || visual_class >= static_cast<int>(std::size(set_ups))) crash();
    set_ups[visual_class](display, set);
    // Sends what Xlib still has in its buffer, without waiting for the server to work it off.
    XFlush(display);
}
