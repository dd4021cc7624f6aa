/*
 * Turns colours, drawing modes, widths and dashes into settings of X graphics contexts. A context
 * holds only pixels and flags, so pen remembers which colour, mode and line style led to them, and
 * later calls build on that. The x11_ functions take a window and change its drawing or text
 * context, while x_set_gc_color and the line functions work on the context they are given. The
 * mode has to be in place before a colour is set: without true pixels, x_set_gc_color reads the
 * function back from the context to choose the pixel.
 */
#include "graphics/backends/x11/pens.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/colours/colour_maps.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

// Kept once for the whole program, not for each window or context.
struct {
    int line_width = 0;
    int definition = solid_line;
    int display_mode = 0; // not 0: everything is dimmed
    int last_color = color_geometry;
    bool inverts = false;

    bool erases = false;
    int text_color = 0, color = 0; // to go on with after erasing
} pen;

// The entry of a colour in the cache; a true colour that isn't there takes the most similar one, or a new one.
int slot_of_true_color(const resource_set *set, int word) {
    int flag, index, packed, slot;
    true_color_explode(word, &flag, &index, &packed);
    if (x_search_color_cache(set, packed, &slot) || x_find_similar_rgb(set, packed, &slot)) return slot;
    // A negative answer is no colour, so the slot of color_geometry is taken instead.
    const int created = create_user_defined_color(word);
    return x_get_map_of(set, created < 0 ? color_geometry : created);
}

unsigned long true_pixel(const resource_set *set, int color) {
    if (color > 0 && is_true_color(color)) {
        int index;
        double rgb[3];
        true_color_to_rgb(color, &index, rgb);
        return x_encode_pixval(set, rgb);
    }
    int packed, pixel;
    x_get_color_cache(set, x_get_map_of(set, color), &packed, &pixel);
    // By way of unsigned, because a pixel with its highest bit set is negative as an int and would
    // fill the upper half of a longer type with ones.
    return static_cast<unsigned>(pixel);
}

// The inverted pixel must give back the background when it is drawn twice.
unsigned long inverting_pixel(const resource_set *set, int pixel) {
    // With background 5 and pixel 9 this gives 12: drawn over the background, 5 ^ 12 shows 9, and
    // drawn again, 9 ^ 12 is back at 5.
    if (set->visual->c_class == PseudoColor) return x_get_map_of(set, color_background) ^ pixel;
    return static_cast<unsigned>(x_get_xor_plane());
}

// Lines and text change together, so that neither stays behind in the old mode.
void use_function(const window_info &info, int function, bool sets_planes) {
    for (const gc_role role : {gc_drawing, gc_text}) {
        if (sets_planes) XSetPlaneMask(info.display, info.gc(role), AllPlanes);
        XSetFunction(info.display, info.gc(role), function);
    }
}

void invert(const window_info &info) {
    if (info.resources->visual->c_class == StaticGray) x_set_xor_plane(1);
    use_function(info, GXxor, !info.resources->has_true_pixels());
}

void begin_erasing(const window_info &info) {
    // Only the first of several erase calls in a row saves the colours. A second one would save
    // the background that the first has set, and the old colours would be lost.
    if (!std::exchange(pen.erases, true)) { // before the first colours, things are drawn in these two
        pen.text_color = std::max(get_text_color(), int{color_letter});
        pen.color = get_color() < 0 ? int{color_geometry} : get_color();
    }
    use_function(info, GXcopy, true); // first: while lines are inverted, the background has another pixel
    set_color(color_background);
    set_text_color(color_background);
}
void end_erasing() {
    // Without erasing before, there is nothing to restore, so x11_draw_mode may call this for each
    // other mode.
    if (!std::exchange(pen.erases, false)) return;
    set_text_color(pen.text_color);
    set_color(pen.color);
}

void send_line(Display *display, GC gc) {
    constexpr int styles[] = {LineSolid, LineOnOffDash, LineDoubleDash};
    // The definition is the index into styles, so it is checked first; an unknown one is drawn
    // solid.
    const bool is_known = pen.definition >= solid_line && pen.definition <= alternating_dashes;
    const bool needs_width = pen.definition == on_off_dashes && x_server_type() == server::datageneral;
    XSetLineAttributes(display, gc, needs_width ? std::max(pen.line_width, 1) : pen.line_width,
                       is_known ? styles[pen.definition] : LineSolid, CapButt, JoinRound);
}

// Rounds and keeps within the limits: 2.6 becomes 3.1 and then 3, while 0.3 with a least of 1
// becomes 1. Clamping comes before the cast, as a double too large for an int must not be cast.
// What isn't finite gives the least value.
int whole(double value, int least, int most) {
    return std::isfinite(value) ? static_cast<int>(std::clamp(value + 0.5, double(least), double(most))) : least;
}

} // namespace

// Colours.

void x_set_gc_color(const window_info &info, int color, GC gc) {
    const resource_set *const set = info.resources;
    const bool is_gray = set->visual->c_class == StaticGray;
    // The highlight may have left the context tiling, and a tiled fill ignores the foreground.
    // This has to be asked before last_color is overwritten.
    if (is_gray && pen.last_color == color_highlight) XSetFillStyle(info.display, gc, FillSolid);
    pen.last_color = color;
    if (set->has_true_pixels()) {
        XSetForeground(info.display, gc, true_pixel(set, color));
        return;
    }
    const bool is_word = color > 0 && is_true_color(color);
    const int pixel = is_word ? slot_of_true_color(set, color) : x_get_map_of(set, color);
    XGCValues values;
    // The context is asked and not pen.inverts, because x_other_color switches a single context to
    // GXcopy while the mode goes on inverting.
    XGetGCValues(info.display, gc, GCFunction, &values);
    Pixmap tile;
    if (values.function == GXxor) {
        XSetForeground(info.display, gc, inverting_pixel(set, pixel));
    } else if (is_gray && color == color_highlight && x_get_tile(color, &tile, 0)) {
        XSetTile(info.display, gc, tile);
        XSetFillStyle(info.display, gc, FillTiled);
    } else {
        XSetForeground(info.display, gc, pixel);
    }
}

// The tile is missing here because x_set_gc_color sets one for color_highlight alone, so there is
// no other to bring back.
static constexpr unsigned long changed_parts = GCFunction | GCPlaneMask | GCForeground | GCFillStyle;

x_other_color::x_other_color(const window_info &info, int color, GC gc)
    : info(info), gc(gc), color_before(pen.last_color) {
    XGetGCValues(info.display, gc, changed_parts, &before);
    // Copying must be on before the colour is set, or x_set_gc_color would choose an inverting
    // pixel.
    XSetFunction(info.display, gc, GXcopy);
    XSetPlaneMask(info.display, gc, AllPlanes);
    x_set_gc_color(info, color, gc);
}
x_other_color::~x_other_color() {
    XChangeGC(info.display, gc, changed_parts, &before);
    // Goes back together with the fill style, since the next x_set_gc_color judges by it whether
    // the context may still be tiling.
    pen.last_color = color_before;
}

// Whoever restores the colour before the first one brings a negative one.

int x11_set_color(graph_window *window, int color) {
    constexpr int dims = 1, shades = 2;
    // In these two modes the context keeps color_hidden. The refused colour isn't stored here;
    // x11_set_disp_mode asks get_color when the mode ends.
    if (color < 0 || pen.display_mode == dims || pen.display_mode == shades) return 0;
    x_set_gc_color(*window->device, color, window->device->gc(gc_drawing));
    x_flush(window);
    return 0;
}
int x11_set_text_color(graph_window *window, int color) {
    if (color < 0) return 0;
    x_set_gc_color(*window->device, color, window->device->gc(gc_text));
    x_flush(window);
    return 0;
}
int x11_set_disp_mode(graph_window *window, int mode) {
    pen.display_mode = mode;
    const int color = mode == 1 || mode == 2 ? int(color_hidden) : get_color();
    // Straight to the context, since x11_set_color would refuse while the display is dimmed.
    if (color >= 0) x_set_gc_color(*window->device, color, window->device->gc(gc_drawing));
    x_flush(window);
    return 0;
}

// Modes.

bool x_inverts() {
    return pen.inverts;
}

int x11_draw_mode(graph_window *window, int mode) {
    constexpr int second_copy = 2;
    const window_info &info = *window->device;
    pen.inverts = mode == draw_modes::invert;
    if (mode == draw_modes::invert)
        invert(info);
    else if (mode == draw_modes::copy || mode == second_copy)
        use_function(info, GXcopy, true);
    else if (mode == draw_modes::erase)
        begin_erasing(info);
    else if (!user_run_mode())
        kov_printf("draw_mode mode %d error\n", mode);
    // Comes after the new function is set, so that the restored colours get pixels that suit it.
    // An unknown mode ends erasing, too.
    if (mode != draw_modes::erase) end_erasing();
    x_flush(window);
    return 0;
}

// Lines.

void x_draw_polyline(Display *display, Drawable drawable, GC gc, std::span<XPoint> points) {
    constexpr std::size_t most_points = 1 << 20;
    // Neighbouring parts share a point, so no segment is missing between them: 2000000 points are
    // sent from 0 and from 1048575. Fewer than two points draw nothing.
    for (std::size_t first = 0; first + 1 < points.size(); first += most_points - 1) { // the next part goes on there
        const std::span<XPoint> part = points.subspan(first, std::min(most_points, points.size() - first));
        XDrawLines(display, drawable, gc, part.data(), static_cast<int>(part.size()), CoordModeOrigin);
    }
}

// Widths and dashes.

int x_line_definition() {
    return pen.definition;
}

int x_set_line_width(Display *display, GC gc, const line_width_record *width) {
    constexpr int widest = 32767;
    // Without a record the width so far is sent again.
    if (width) pen.line_width = whole(width->width, 0, widest);
    send_line(display, gc);
    return 0;
}

int x_set_line_style(Display *display, GC gc, const linestyle *style) {
    constexpr int longest_dash = 255;
    pen.definition = style->definition;
    send_line(display, gc);
    // A solid line needs no dash list, and X refuses an empty one.
    if (style->definition == solid_line || style->dash_count <= 0) return 0;
    std::vector<char> dashes(style->dash_count);
    // X refuses dashes of length 0 and takes each length as one byte, hence 1 to 255.
    std::transform(style->dashes, style->dashes + style->dash_count, dashes.begin(),
                   [](double length) { return static_cast<char>(whole(length, 1, longest_dash)); });
    XSetDashes(display, gc, whole(style->dash_offset, -32768, 32767), dashes.data(), style->dash_count);
    return 0;
}

int x11_set_gc_value(graph_window *window, int kind, const linestyle *style, const line_width_record *width) {
    constexpr int style_changes = 2, width_changes = 3;
    const window_info &info = *window->device;
    if (kind == style_changes) return x_set_line_style(info.display, info.gc(gc_drawing), style);
    if (kind == width_changes) return x_set_line_width(info.display, info.gc(gc_drawing), width);
    return 0;
}
