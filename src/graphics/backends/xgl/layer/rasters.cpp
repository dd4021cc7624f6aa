/*
 * Holds pixels in memory or brings them into an X window. Surfaces are drawn into a frame buffer
 * in memory, while lines go to the server directly; put_surfaces carries over what has changed,
 * and has to run before anything else touches the drawable, or the order of drawing is lost. With
 * two buffers, a pixmap takes the drawing and is copied to the window at the switch. One GC serves
 * all of this: copying changes it and sets used_at to 0, so that the next use sets it up again.
 */
#include "graphics/backends/xgl/layer/rasters.h"

#include "graphics/backends/x11/errors.h"
#include "graphics/backends/x11/resources.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace {

constexpr int most_indices = 256;

// Puts a share of 0 to 1 into the bits of a mask: 0.5 under 0xFF00 is 127.5, rounded to 128, and
// becomes 0x8000. Shares outside are limited, and NaN gives 0. An empty mask returns early, as it
// has no lowest bit to shift to.
std::uint32_t part_of_pixel(float share, unsigned long mask) {
    if (!mask) return 0;
    const int shift = std::countr_zero(mask);
    const float most = static_cast<float>(mask >> shift);
    return static_cast<std::uint32_t>((share > 0 ? std::min(share, 1.0F) : 0) * most + 0.5F) << shift;
}

} // namespace

// Memory.

memory_raster::memory_raster()
    : xgl_object(xgl_kind::memory_raster, {{xgl_color_type, xgl_rgb},
                                           {xgl_depth, 32},
                                           {xgl_width, 0},
                                           {xgl_height, 0},
                                           {xgl_memory_pixels, static_cast<std::uint32_t *>(nullptr)}}) {}

// Any setting may move the pixels, so the pointer is stored anew each time and one fetched before
// may no longer hold. A change of width doesn't rearrange what is there.
void memory_raster::set(xgl_attribute attribute, const xgl_value &value) {
    keep(attribute, value);
    // Negative sizes count as 0, and the product is taken in size_t, where an int could overflow.
    pixels.resize(static_cast<std::size_t>(std::max(number(xgl_width), 0)) * std::max(number(xgl_height), 0));
    keep(xgl_memory_pixels, pixels.data());
}

// Windows.

window_raster::window_raster(const xgl_window &on)
    : xgl_object(xgl_kind::window_raster, {{xgl_max_coordinates, std::array<double, 3>{32767, 32767, 16777215}},
                                           {xgl_color_type, xgl_rgb},
                                           {xgl_color_map, &map},
                                           {xgl_width, 0},
                                           {xgl_height, 0},
                                           {xgl_pixel_mapping, std::vector<std::uint32_t>(most_indices)},
                                           {xgl_buffers_requested, 1},
                                           {xgl_buffers_allocated, 1},
                                           {xgl_draw_buffer, 0},
                                           {xgl_display_buffer, 0}}),
      map(xgl_kind{},
          {{xgl_x_colormap, 0}, {xgl_map_size, 0}, {xgl_ramp_count, 0}, {xgl_ramps, std::vector<xgl_ramp>()}}),
      window(on.window) {
    XWindowAttributes attributes{};
    // Set beforehand so that there is a visual to look up even when the window can't be asked.
    attributes.visual = DefaultVisual(on.display, on.screen);
    XGetWindowAttributes(on.display, window, &attributes);
    const std::unique_ptr<XVisualInfo> found(x_visual_with_id(on.display, XVisualIDFromVisual(attributes.visual)));
    if (found) visual = *found;
    XGCValues values;
    // Otherwise the server would answer copies with exposure events that nobody here waits for.
    values.graphics_exposures = False;
    contexts.entries[gc_drawing].gc = XCreateGC(on.display, window, GCGraphicsExposures, &values);
    // From here on, info leads to members of this object by address, so it must stay where it is.
    // take_size needs the display and window in info and comes last.
    set_of_window = {&visual, &contexts, &colors, 0};
    info.display = on.display;
    info.window = window;
    info.resources = &set_of_window;
    take_size();
}

// The window belongs to the caller and stays; the pixmap and the GC were made here.
window_raster::~window_raster() {
    transfer.reset();
    if (second) XFreePixmap(info.display, second);
    XFreeGC(info.display, info.gc(gc_drawing));
}

void window_raster::set(xgl_attribute attribute, const xgl_value &value) {
    if (attribute == xgl_draw_buffer) put_surfaces(); // they belong into the buffer before
    keep(attribute, value);
    // Whatever is requested, one or two buffers are allocated: 3 gives 2, and 0 gives 1.
    if (attribute == xgl_buffers_requested) keep(xgl_buffers_allocated, std::clamp(number(attribute), 1, 2));
    choose_target();
}

// True only if the size has changed; when the window can't be asked, the old one stays. The height
// is limited so that width times height doesn't exceed what a picture can hold. X windows are at
// least one pixel wide, so the division is fine.
bool window_raster::take_size() {
    XWindowAttributes attributes;
    if (!XGetWindowAttributes(info.display, window, &attributes)) return false;
    const int height = std::min(attributes.height, x_picture::most_pixels / attributes.width);
    if (attributes.width == info.width && height == info.height) return false;
    keep(xgl_width, info.width = attributes.width);
    keep(xgl_height, info.height = height);
    return true;
}

// The window shows the display buffer, the pixmap is the other one.
void window_raster::choose_target() {
    const bool has_two = number(xgl_buffers_allocated) == 2;
    if (has_two && !second) {
        // Errors of X arrive later than the call that causes them. XSync waits until the server
        // has dealt with both requests, and only then can refused tell whether there is a pixmap.
        const x_refusals refused(info.display);
        second = XCreatePixmap(info.display, window, info.width, info.height, visual.depth);
        // The new buffer starts with what the window shows.
        XCopyArea(info.display, window, second, info.gc(gc_drawing), 0, 0, info.width, info.height, 0, 0);
        XSync(info.display, False);
        if (refused.any()) { // there is no memory, or no window any more
            second = 0;
            // Goes on with a single buffer, and drawing then goes to the window.
            keep(xgl_buffers_allocated, 1);
        }
    } else if (!has_two && second) {
        XFreePixmap(info.display, second);
        second = 0;
    }
    // With the same number for drawing and display, even two buffers draw straight into the
    // window; 1 and 0 draw into the pixmap.
    info.window = second && number(xgl_draw_buffer) != number(xgl_display_buffer) ? second : window;
}

void window_raster::resize() {
    put_surfaces(); // they have the size of before
    if (!take_size()) return;
    // The picture and the pixmap have the old size. Without its pixmap, choose_target makes
    // another one of the new size, if there are two buffers.
    transfer.reset();
    if (second) XFreePixmap(info.display, second);
    second = 0;
    choose_target();
    used_at = 0;
}

// Colours.

std::uint32_t window_raster::pixel_of(const xgl_color &color) const {
    // The mask keeps the index within 256 entries, so 300 reads entry 44. A mapping that replaces
    // the default must have that many.
    if (!has_rgb()) return get<std::vector<std::uint32_t>>(xgl_pixel_mapping)[color.index & (most_indices - 1)];
    return part_of_pixel(color.rgb[0], visual.red_mask) | part_of_pixel(color.rgb[1], visual.green_mask) |
           part_of_pixel(color.rgb[2], visual.blue_mask);
}
// Takes colours as the frame buffer has them: 0xRRGGBB, or an index in the lowest byte.
std::uint32_t window_raster::pixel_of_bits(std::uint32_t color) const {
    if (!has_rgb()) return pixel_of({.index = static_cast<int>(color & 0xFF)});
    if (has_plain_pixels()) return color;
    const auto share = [color](int shift) { return static_cast<float>(color >> shift & 0xFF) / 255; };
    return pixel_of({{share(16), share(8), share(0)}});
}
void window_raster::set_color(const xgl_color &color) {
    XSetForeground(info.display, info.gc(gc_drawing), pixel_of(color));
}

// Drawing through X.

window_raster::pen window_raster::use(const xgl_context &context) {
    // Surfaces drawn so far must lie below what comes now. This also has to precede the test of
    // used_at, which it may set to 0.
    put_surfaces();
    const pen made = {info.display, info.window, info.gc(gc_drawing)};
    // The GC still fits when nothing has changed anywhere and the same context draws again.
    if (used_at == xgl_change_count() && user == &context) return made;
    used_at = xgl_change_count();
    user = &context;

    const auto [display, drawable, gc] = made;
    // With GXxor, drawing the same thing twice brings back what was there.
    XSetFunction(display, gc, context.number(xgl_raster_operation) == xgl_invert ? GXxor : GXcopy);
    XSetPlaneMask(display, gc, static_cast<unsigned long>(context.number(xgl_plane_mask)));
    const xgl_object *const pattern = context.get<xgl_object *>(xgl_line_pattern);
    const bool has_pattern = context.number(xgl_line_style) && pattern && pattern->number(xgl_segment_count) > 0;
    const double width = context.get<double>(xgl_line_width);
    // Widths up to 1 become 0, which is the thin line that servers draw fastest. Others are
    // rounded, 1.6 to 2, and limited to what the protocol can carry.
    XSetLineAttributes(display, gc, width > 1 ? static_cast<unsigned>(std::min(width, 32767.0) + 0.5) : 0,
                       has_pattern ? LineOnOffDash : LineSolid, CapButt, JoinRound);
    if (has_pattern) {
        const std::vector<float> &segments = pattern->get<std::vector<float>>(xgl_segments);
        std::vector<char> dashes(segments.size());
        // X takes the lengths as bytes, so fractions get lost: 4.7 becomes 4.
        std::ranges::transform(segments, dashes.begin(), [](float length) { return static_cast<char>(length); });
        XSetDashes(display, gc, static_cast<int>(pattern->get<double>(xgl_pattern_offset)), dashes.data(),
                   static_cast<int>(dashes.size()));
    }
    const pixel_area &area = context.pipeline().area;
    if (area == pixel_area{0, 0, info.width, info.height}) {
        XSetClipMask(display, gc, 0);
    } else {
        // An empty area becomes an empty rectangle, which lets nothing through. Without the max, a
        // width of -5 would turn into 65531.
        XRectangle part = {static_cast<short>(area.left), static_cast<short>(area.top),
                           static_cast<unsigned short>(std::max(area.right - area.left, 0)),
                           static_cast<unsigned short>(std::max(area.bottom - area.top, 0))};
        XSetClipRectangles(display, gc, 0, 0, &part, 1, Unsorted);
    }
    return made;
}

// Leaves the clipping as it was, so callers set their own before they copy. Setting used_at to 0
// makes the next use restore function, planes and clipping for its context.
GC window_raster::begin_copying() {
    const GC gc = info.gc(gc_drawing);
    XSetFunction(info.display, gc, GXcopy);
    XSetPlaneMask(info.display, gc, AllPlanes);
    used_at = 0;
    return gc;
}

// Surfaces.

frame_buffer &window_raster::surfaces() {
    surfaces_in_memory.resize(info.width, info.height);
    return surfaces_in_memory;
}

void window_raster::put_surfaces() {
    constexpr int most_runs = 16384; // a request has an end
    const std::vector<pixel_run> &runs = surfaces_in_memory.take_changes();
    if (runs.empty()) return;
    if (!transfer) transfer = std::make_unique<x_picture>(info, info.width, info.height);
    if (!*transfer) return;
    std::vector<std::uint32_t> pixels(info.width);
    const bool is_plain = has_plain_pixels();
    std::vector<XRectangle> parts;
    parts.reserve(runs.size());
    for (const pixel_run &run : runs) {
        const std::span drawn(pixels.data(), run.length);
        // The words of the frame buffer hold more than the colour, so the rest is masked out.
        std::ranges::transform(surfaces_in_memory.colors_of(run), drawn.begin(),
                               [](std::uint32_t color) { return color & frame_buffer::color_bits; });
        if (!is_plain)
            std::ranges::transform(drawn, drawn.begin(), [this](std::uint32_t color) { return pixel_of_bits(color); });
        transfer->set_row(run.x, run.y, drawn);
        // Each run becomes a clip rectangle one pixel high. Whole rows are sent below, but just
        // the drawn pixels get through, and what X has drawn between them stays.
        parts.push_back(
            {static_cast<short>(run.x), static_cast<short>(run.y), static_cast<unsigned short>(run.length), 1});
    }
    const GC gc = begin_copying();
    // 40000 runs go out in three parts, of 16384, 16384 and 7232.
    for (std::size_t first = 0; first < parts.size(); first += most_runs) {
        const int count = static_cast<int>(std::min<std::size_t>(parts.size() - first, most_runs));
        // This relies on runs that are sorted from top to bottom, and YXBanded promises the same
        // to the server.
        const int top = parts[first].y, bottom = parts[first + count - 1].y;
        XSetClipRectangles(info.display, gc, 0, 0, &parts[first], count, YXBanded);
        transfer->put_rows(top, bottom - top + 1);
    }
}

// Frames.

// Frames are often cleared several times before anything is drawn. The window is still clear as long as no other
// request has gone out, and the server has told nothing since: it may have been uncovered.
void window_raster::fill(const pixel_area &area, unsigned long pixel) {
    // XNextRequest less 1 is the last request sent. If that is the fill itself, nothing has been
    // drawn since; the second test makes sure that nothing later has been heard from the server
    // either.
    if (last_fill.request == XNextRequest(info.display) - 1 &&
        LastKnownRequestProcessed(info.display) < last_fill.request && last_fill.drawable == info.window &&
        last_fill.area == area && last_fill.pixel == pixel)
        return;
    const GC gc = begin_copying();
    XSetClipMask(info.display, gc, 0);
    XSetForeground(info.display, gc, pixel);
    XFillRectangle(info.display, info.window, gc, area.left, area.top, area.right - area.left, area.bottom - area.top);
    // Read after the fill has been issued, so that it is the number of this very request.
    last_fill = {info.window, area, pixel, XNextRequest(info.display) - 1};
}

void window_raster::clear(const pixel_area &area, const xgl_color &background, bool depths) {
    if (area.is_empty()) return;
    // Surfaces from before the clearing would otherwise be put over the new background later.
    put_surfaces();
    fill(area, pixel_of(background));
    const auto byte = [&](int i) {
        return static_cast<std::uint32_t>(std::clamp(background.rgb[i], 0.0F, 1.0F) * 255 + 0.5F);
    };
    // The frame buffer keeps 0xRRGGBB whatever the visual is, or the bare index. It has to be
    // cleared along with the window, so that both show the same background.
    const std::uint32_t bits =
        has_rgb() ? byte(0) << 16 | byte(1) << 8 | byte(2) : static_cast<std::uint32_t>(background.index);
    surfaces().clear(area, bits, depths);
}

void window_raster::switch_buffers() {
    put_surfaces();
    if (!second) return;
    const GC gc = begin_copying();
    XSetClipMask(info.display, gc, 0);
    XCopyArea(info.display, second, window, gc, 0, 0, info.width, info.height, 0, 0);
    // The window has got a copy and the pixmap remains the target, so just the numbers change
    // places. keep suffices: they differ as before, and choose_target would decide the same.
    const int shown = number(xgl_display_buffer);
    keep(xgl_display_buffer, number(xgl_draw_buffer));
    keep(xgl_draw_buffer, shown);
}

void window_raster::copy(const memory_raster &from, const xgl_rectangle &part, int x, int y) {
    const int columns = from.number(xgl_width), rows = from.number(xgl_height);
    // Leaves out what lies outside of the source or the window, in coordinates of the source with
    // y up. If part.x is 10 and x is -5, copying starts at column 15, which lands on column 0.
    const int left = std::max({part.x, 0, part.x - x}), bottom = std::max({part.y, 0, part.y - y});
    const int right = std::min({part.x + part.width, columns, part.x - x + info.width}),
              top = std::min({part.y + part.height, rows, part.y - y + info.height});
    if (left >= right || bottom >= top) return;
    put_surfaces();
    x_picture picture(info, right - left, top - bottom);
    if (!picture) return;
    const std::uint32_t *const pixels = from.get<std::uint32_t *>(xgl_memory_pixels);
    std::vector<std::uint32_t> row(right - left);
    for (int line = bottom; line < top; ++line) {
        const std::uint32_t *const source = pixels + static_cast<std::size_t>(line) * columns + left;
        // Memory rasters have red in the lowest byte, so red and blue change places.
        std::transform(source, source + row.size(), row.begin(), [&](std::uint32_t bgr) {
            return pixel_of_bits((bgr & 0xFF) << 16 | (bgr & 0xFF00) | (bgr >> 16 & 0xFF));
        });
        // The source starts with its bottom row, the picture with its top one.
        picture.set_row(0, top - 1 - line, row);
    }
    XSetClipMask(info.display, begin_copying(), 0);
    // Turns y around: in a window 100 high, 20 rows from y = 10 up begin at row 70 and end at row
    // 89.
    picture.put(x + left - part.x, info.height - (y + top - part.y));
}

// The calls of contexts.

void xgl_context_new_frame(xgl_object *object) {
    xgl_context &context = context_of(object);
    window_raster &raster = context.raster();
    const int action = context.number(xgl_new_frame_action);
    // The finished frame has to be shown before the clearing starts the next one.
    if (action & xgl_switch_buffer) raster.switch_buffers();
    if (!(action & xgl_clear)) return;
    const xgl_box &viewport = context.get<xgl_box>(xgl_dc_viewport);
    // Limited as doubles, then cut to whole pixels. The viewport already counts y from the top.
    const auto edge = [](double value, int size) { return static_cast<int>(std::clamp(value, 0.0, double(size))); };
    const pixel_area area = {edge(viewport[0], raster.width()), edge(viewport[2], raster.height()),
                             edge(viewport[1], raster.width()), edge(viewport[3], raster.height())};
    raster.clear(area, context.get<xgl_color>(xgl_background_color), action & xgl_clear_depths);
}

void xgl_context_post(xgl_object *object, int wait) {
    window_raster &raster = context_of(object).raster();
    raster.put_surfaces();
    // XSync returns once the server has carried out everything, XFlush just sends it off. Events
    // stay in the queue either way.
    if (wait)
        XSync(raster.display(), False);
    else
        XFlush(raster.display());
}

void xgl_window_raster_resize(xgl_object *raster) {
    raster_of(raster).resize();
}
unsigned long xgl_window_raster_drawable(const xgl_object *raster) {
    return static_cast<const window_raster *>(raster)->drawable();
}
void xgl_context_copy_raster(xgl_object *context, const xgl_object *memory, const xgl_rectangle &part, int x, int y) {
    context_of(context).raster().copy(*static_cast<const memory_raster *>(memory), part, x, y);
}

// The answer lives in static memory: the next call overwrites it, and the caller mustn't free it.
const xgl_inquiry *xgl_inquire(xgl_object *, const xgl_window &window) {
    static xgl_inquiry answer;
    XVisualInfo pattern{};
    pattern.screen = window.screen;
    pattern.c_class = PseudoColor;
    int count = 0;
    // All that counts is whether the screen has such a visual at all, so the list is freed at once
    // and its pointer then only tested for null.
    XVisualInfo *const indexed = XGetVisualInfo(window.display, VisualScreenMask | VisualClassMask, &pattern, &count);
    if (indexed) XFree(indexed);
    answer = {"Kov:Xlib", 0, indexed ? xgl_has_indexed_colors : 0, 2, 0};
    return &answer;
}
