#include "graphics/backends/x11/menus.h"

#include "base/diagnostics.h"
#include "base/language.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/colours/colour_maps.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/colours.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <cwchar>
#include <iterator>

namespace {

constexpr int no_color = -1;

menu_constants sizes{.item_width = 3, .title_height = 0.5, .margin = 0.1, .gap = 0.1, .item_height = 0.5};
int frame_above, frame_beside;

std::array<std::array<menu_item_outline, most_menu_rows>, most_menu_windows> outlines;

struct world_scale {
    double x, y, z;

    world_scale() { x11_get_factors(&x, &y, &z); }
    int across(double width) const { return static_cast<int>(width * x); }
    int down(double height) const { return static_cast<int>(height * y); }
};

// A menu that has no window yet, or none any more, has no record here.
window_info *menu_on_screen(int slot) {
    window_info *const info = xwn_get_menu_vd_id(slot);
    return info && info->display && info->window ? info : nullptr;
}

// --- making ---

void place(window_info &info, int slot, double frame_height) {
    const world_scale scale;
    const wm_decoration &frame = *get_wm_decoration();
    double width, height;
    get_wc_xyres(&width, &height);
    const int y_offset = is_banner_menu_type(get_qel_menu_type(slot)) ? frame.y_offset : frame.x_offset;
    info.x = static_cast<int>(get_menu_position(slot, 0) * scale.x + frame.x_offset);
    info.y = static_cast<int>(height - (frame_height + get_menu_position(slot, 1)) * scale.y + y_offset);
}

int server_keeps_menus() {
    constexpr int careless[] = {server::hp,  server::ibm,         server::tek, server::mitsubishi,
                                server::sun, server::datageneral, server::age};
    const bool is_careless = std::ranges::find(careless, x_server_type()) != std::end(careless);
    return !is_careless && XDoesBackingStore(x_get_current_screen());
}

void open_menu_window(window_info &info, int slot, unsigned type) {
    x_create_window(&info);
    if (*info.title) x_put_title(&info);
    if (slot == 0 && info.override_redirect) {
        XSetInputFocus(info.display, info.window, RevertToPointerRoot, CurrentTime);
        XFlush(info.display);
    }
    if (is_header_menu_type(type) && get_wm_decoration()->measured) x11_enable_header_border_events(info.window);
}

void share_window(window_info &info, const window_info &before) {
    info.display = before.display;
    info.window = before.window;
    info.x = before.x;
    info.y = before.y;
    info.width = before.width;
    info.height = before.height;
    std::copy(std::begin(before.title), std::end(before.title), info.title);
    info.event_mask = before.event_mask;
    info.full_event_mask = before.full_event_mask;
    info.resource_class = before.resource_class;
    info.resources = x_xwin_choose_resources(info.resource_class);
}

// --- drawing ---

struct box {
    int x, y, width, height;

    box inside(int left, int top, int less_width, int less_height) const {
        return {x + left, y + top, width - less_width, height - less_height};
    }
};

// Draws one row, and is busy meanwhile.
class row_painter {
public:
    row_painter(const window_info &info, const menu_item_outline &outline)
        : info(info), row{outline.x, outline.y, outline.width, outline.height}, fill_gc(info.gc(gc_fill)),
          was_busy(set_graphics_busy(1)) {}
    ~row_painter() {
        XFlush(info.display);
        set_graphics_busy(was_busy);
    }
    row_painter(const row_painter &) = delete;

    void set_color(GC gc, int color) const {
        XSetForeground(info.display, gc, x_get_cache_color_index(info.resources, color));
    }

    void fill(const box &area, int color) const {
        if (area.width <= 0 || area.height <= 0) return;
        Pixmap tile;
        const bool is_gray = info.resources->visual->c_class == StaticGray;
        if (is_gray && is_one_of_patterns(color) && x_get_tile(color, &tile, 0)) return fill_with_tile(area, tile);
        set_color(fill_gc, color);
        fill_rectangle(area);
    }

    // The shadows of a button, and what is left inside them.
    box button(int background, int face, int light, int dark) const {
        box inner = row.inside(1, 1, 4, 3);
        if (light != no_color && dark != no_color) draw_bevel(inner, light, dark);
        inner = inner.inside(2, 2, 3, 3);
        if (face != no_color && face != background) fill_face(inner, face);
        return inner;
    }

    void mark(const box &area, int left, int color, bool is_raised) const {
        constexpr double tick[][2] = {{0.2, 0.55}, {0.4, 0.2}, {0.8, 0.95}};
        const world_scale scale;
        XPoint points[std::size(tick)];
        std::transform(std::begin(tick), std::end(tick), points, [&](const double(&point)[2]) {
            const int x = left + scale.across(0.4 * point[0]) + (is_raised ? 1 : 0);
            const int y = area.y + static_cast<int>(area.height - 0.5 * scale.y * point[1]) + (is_raised ? 2 : 0);
            return XPoint{static_cast<short>(x), static_cast<short>(y)};
        });
        set_color(fill_gc, color);
        for (int line = 0; line < 2; ++line) { // two pixels thick
            XDrawLines(info.display, info.window, fill_gc, points, std::size(points), CoordModeOrigin);
            for (XPoint &point : points)
                ++point.y;
        }
    }

    void swatch(const box &area, int left, int color) const {
        if (info.resources->visual->c_class == StaticGray) return;
        const world_scale scale;
        const int height = static_cast<int>(0.7 * area.height), width = scale.across(0.28);
        const box place = {left, area.y + (area.height - height) / 2, width, height};
        fill(place, color);
        set_color(fill_gc, color_background);
        XDrawRectangle(info.display, info.window, fill_gc, place.x, place.y, place.width, place.height);
    }

    void write(const box &area, int left, int base_line, int color, const wchar_t *text) const {
        const GC gc = info.gc(gc_menu_text);
        XRectangle clip = {static_cast<short>(area.x), static_cast<short>(area.y),
                           static_cast<unsigned short>(std::max(area.width, 0)),
                           static_cast<unsigned short>(std::max(area.height, 0))};
        set_color(gc, color);
        XSetClipRectangles(info.display, gc, 0, 0, &clip, 1, Unsorted);
        x_draw_string(info.display, info.window, gc, x_get_all_cs_fonts(menu_font), left, base_line, text);
        XSetClipMask(info.display, gc, 0);
    }

    void stipple(const box &area, int color) const {
        if (area.width <= 0 || area.height <= 0) return;
        set_color(fill_gc, color);
        XSetStipple(info.display, fill_gc, pattern());
        XSetFillStyle(info.display, fill_gc, FillStippled);
        fill_rectangle(area);
        XSetFillStyle(info.display, fill_gc, FillSolid);
    }

    void triangle(const box &area, const double (*corners)[2], int color) const {
        const world_scale scale;
        XPoint points[3];
        std::transform(corners, corners + 3, points, [&](const double(&corner)[2]) {
            return XPoint{static_cast<short>(row.x + scale.across(corner[0])),
                          static_cast<short>(area.y + area.height - scale.down(corner[1]))};
        });
        set_color(fill_gc, color);
        XFillPolygon(info.display, info.window, fill_gc, points, 3, Convex, CoordModeOrigin);
    }

    const window_info &info;
    const box row;

private:
    static bool is_one_of_patterns(int color) { return color == color_highlight || color == color_dimmed_menu; }

    void fill_rectangle(const box &area) const {
        XFillRectangle(info.display, info.window, fill_gc, area.x, area.y, area.width, area.height);
    }
    void fill_with_tile(const box &area, Pixmap tile) const {
        XSetTile(info.display, fill_gc, tile);
        XSetFillStyle(info.display, fill_gc, FillTiled);
        fill_rectangle(area);
        XSetFillStyle(info.display, fill_gc, FillSolid);
    }

    // Maps with few cells have no colour of their own for greyed buttons.
    void fill_face(const box &area, int face) const {
        constexpr int greyed_face = 17, few_cells = 16;
        const resource_set &set = *info.resources;
        if (face == greyed_face && !set.has_true_pixels() && set.visual->colormap_size <= few_cells)
            return stipple(area, color_dimmed_menu);
        fill(area, face);
    }

    void draw_bevel(const box &area, int light, int dark) const {
        const int left = area.x, top = area.y, right = left + area.width, bottom = top + area.height;
        const auto draw = [&](int color, std::array<std::array<int, 4>, 4> lines) {
            XSegment segments[4];
            std::ranges::transform(lines, segments, [](const std::array<int, 4> &line) {
                const auto [x1, y1, x2, y2] = line;
                return XSegment{static_cast<short>(x1), static_cast<short>(y1), static_cast<short>(x2),
                                static_cast<short>(y2)};
            });
            set_color(fill_gc, color);
            XDrawSegments(info.display, info.window, fill_gc, segments, std::size(segments));
        };
        draw(light, {{{left, top, right, top},
                      {left, top, left, bottom},
                      {left + 1, top + 1, right - 1, top + 1},
                      {left + 1, top + 1, left + 1, bottom - 1}}});
        draw(dark, {{{right, top + 1, right, bottom},
                     {left + 1, bottom, right, bottom},
                     {right - 1, top + 2, right - 1, bottom - 1},
                     {left + 2, bottom - 1, right, bottom - 1}}});
    }

    Pixmap pattern() const {
        static const char rows[] = {'\x88', '\x88', '\x22', '\x22', '\x88', '\x88', '\x22', '\x22',
                                    '\x88', '\x88', '\x22', '\x22', '\x88', '\x88', '\x22', '\x22'};
        static const Pixmap bitmap =
            XCreateBitmapFromData(info.display, RootWindowOfScreen(x_get_current_screen()), rows, 16, 8);
        return bitmap;
    }

    const GC fill_gc;
    const int was_busy;
};

} // namespace

// Sizes.

menu_constants x11_menu_constants() {
    return sizes;
}
void x11_set_default_menu_cons(const menu_constants &constants) {
    sizes = constants;
}

int x11_get_default_menu_cons(int hook, double *constants) {
    const bool has_shadows = button_display_mode();
    const double values[] = {sizes.item_width + (has_shadows ? 0.2 : 0), sizes.title_height, sizes.margin, sizes.gap,
                             sizes.item_height + (has_shadows ? 0.08 : 0)};
    std::copy(std::begin(values), std::end(values), constants);
    return hook;
}

void x11_set_win_cons(int above, int beside) {
    frame_above = above;
    frame_beside = beside;
}
int x11_get_win_cons(graph_window *, double *first, double *second) {
    *first = frame_above;
    *second = frame_beside;
    return 0;
}

// On small screens the usual rows are lower than letters.
void x_fit_menu_rows_to_font() {
    const world_scale scale;
    int width, height;
    x_get_text_outline(x_get_all_cs_fonts(menu_font), L"Z", &width, &height);
    sizes.item_height = std::max(sizes.item_height, round_to_mult(height / scale.y, scale.y));
}

int x11_set_menu_width(int width, int characters) {
    static constexpr wchar_t sample[] = L"WWWWWWabcdefghijklmnopqrstuvwxyz";
    constexpr int length = std::size(sample) - 1;
    const world_scale scale;
    int text_width, text_height;
    x_get_text_outline(x_get_all_cs_fonts(menu_font), sample, &text_width, &text_height);
    sizes.item_width = characters * (text_width / length) / scale.x + 0.1;
    if (custom_font_installed() || button_display_mode())
        sizes.item_height = std::max(text_height / scale.y * 1.125, 0.5);
    return width;
}

void get_kovclock_geometry(int *x, int *y, int *width, int *height) {
    const world_scale scale;
    const wm_decoration &frame = *get_wm_decoration();
    double column, rows, world_width, world_height;
    get_menu_stand_column_start(&column, &rows);
    get_wc_xyres(&world_width, &world_height);
    *width = scale.across(3);
    *height = scale.down(3);
    *x = x_work_area().x + frame.x_offset + scale.across(column);
    *y = x_work_area().y + static_cast<int>(world_height) + frame.y_offset - *height - frame.header - frame.footer;
}

// Menus come and go.

int x11_make_menu(graph_window *, int type, int menu, const wchar_t *title, double, double, double height, double width,
                  double frame_height) {
    constexpr int placeholder = -1, refused = 1;
    const int slot = number_active_menus();
    window_info *const info = xwn_get_menu_vd_id(slot);
    if (!info) return refused;
    *info = {};
    if (menu == placeholder) return 0;
    outlines[slot] = {};
    if (!is_frame_menu_type(type)) {
        if (slot > 0) share_window(*info, *xwn_get_menu_vd_id(slot - 1));
        return 0;
    }
    const world_scale scale;
    const bool has_banner = is_banner_menu_type(type);
    info->display = x_get_curr_display();
    info->resource_class = has_banner ? banner_menu_class : menu_class;
    info->font = x_get_window_font_id(menu_font, 0);
    info->width = scale.across(width);
    info->height = scale.down(height);
    if (has_banner && title) std::wcsncpy(info->title, title, std::size(info->title) - 1);
    place(*info, slot, frame_height);
    info->backing_store = server_keeps_menus();
    open_menu_window(*info, slot, type);
    return 0;
}

int x11_delete_menu(graph_window *, int slot) {
    window_info *const info = menu_on_screen(slot);
    if (!info) return 0;
    if (is_frame_menu_type(get_qel_menu_type(slot))) {
        Window focus;
        int revert;
        XGetInputFocus(info->display, &focus, &revert);
        const window_info *const before = slot > 0 ? menu_on_screen(slot - 1) : nullptr;
        if (focus == info->window && (before || slot == 0))
            XSetInputFocus(info->display, before ? before->window : PointerRoot, RevertToPointerRoot, CurrentTime);
        XFlush(info->display);
        x_delete_window(info->display, info->window);
    }
    info->window = 0;
    return 0;
}

int x11_clear_menu(graph_window *, int slot) {
    const window_info *const info = menu_on_screen(slot);
    if (!info || !menu_requires_background(get_qel_menu_type(slot))) return 0;
    const row_painter painter(*info, {});
    painter.fill({0, 0, info->width, info->height}, color_letter);
    return 0;
}

static int restack(int slot, int (*request)(Display *, Window)) {
    const window_info *const info = menu_on_screen(slot);
    if (!info) return 0;
    request(info->display, info->window);
    XFlush(info->display);
    return 0;
}
int x11_pop_menu(graph_window *, int slot) {
    return restack(slot, XRaiseWindow);
}
int x11_push_menu(graph_window *, int slot) {
    return restack(slot, XLowerWindow);
}

// Whether the server redraws it: a record that says so is asked only once.
static int takes_refresh(window_info *info) {
    constexpr int asks_once = -1;
    if (!info || info->backing_store != asks_once) return 0;
    return info->backing_store = 1;
}
int x11_hardware_refresh_menu(graph_window *, int slot) {
    return takes_refresh(menu_on_screen(slot));
}
int x11_hardware_refresh_window(graph_window *window) {
    return takes_refresh(window->device);
}

int x11_update_menu_frame_pos(graph_window *, int slot) {
    window_info *const info = menu_on_screen(slot);
    if (!info) return 0;
    XSync(info->display, False);
    XWindowAttributes attributes;
    if (!XGetWindowAttributes(info->display, info->window, &attributes) || attributes.map_state == IsUnmapped) return 0;
    const wm_decoration &frame = *get_wm_decoration();
    Window child;
    int x, y;
    XTranslateCoordinates(info->display, info->window, attributes.root, 0, 0, &x, &y, &child);
    info->x = x - x_work_area().x - frame.left;
    info->y = y - x_work_area().y - frame.header;
    const world_scale scale;
    double width, height;
    get_wc_xyres(&width, &height);
    set_menu_position(slot, 0, info->x / scale.x);
    set_menu_position(slot, 1, (height - info->y - (frame.footer + frame.header + info->height)) / scale.y);
    return 1;
}

// Rows.

int x11_define_menu_item_arr(int slot, double x, double y, double width, double height, int row, double x_step,
                             double y_step, int count) {
    const window_info *const info = xwn_get_menu_vd_id(slot);
    if (!info || row < 0 || count < 0 || row + count > most_menu_rows) return 0;
    const world_scale scale;
    const auto across = [&](double value) { return static_cast<int>(value * scale.x + 0.5); };
    const auto down = [&](double value) { return static_cast<int>(value * scale.y + 0.5); };
    const int top = std::max(info->height - down(y + height), 0);
    const int item_height = down(y + height) - down(y), item_width = across(width);
    for (int i = 0; i < count; ++i)
        outlines[slot][row + i] = {.is_defined = true,
                                   .x = across(x) + i * across(x_step),
                                   .y = top + i * static_cast<int>(-scale.y * y_step),
                                   .width = item_width < 0 ? info->width : item_width,
                                   .height = item_height < 0 ? info->height : item_height};
    return 1;
}

menu_item_outline x11_menu_item_outline(const menu_row &item) {
    const bool exists = item.slot >= 0 && item.slot < most_menu_windows && item.row >= 0 && item.row < most_menu_rows;
    return exists ? outlines[item.slot][item.row] : menu_item_outline{};
}

int x11_put_menu_item(graph_window *, const menu_row *pick, int text, int background, int mark, int swatch, int face,
                      int light, int dark) {
    const window_info *const info = menu_on_screen(pick->slot);
    const menu_item_outline outline = x11_menu_item_outline(*pick);
    if (!info || !outline.is_defined) return 0;
    const bool is_raised = button_display_mode(), is_highlighted = background == color_highlight;
    if (get_run_mode() == black_on_white && (is_highlighted || background == color_dimmed_menu))
        text = color_background;

    const row_painter painter(*info, outline);
    painter.fill(painter.row, background);
    box inner = painter.row;
    if (is_raised) inner = painter.button(background, face, light, dark).inside(0, 0, 2, 0);

    const world_scale scale;
    const int column = scale.across(0.4);
    int left = painter.row.x;
    if (mark >= 0) {
        if (mark != face) painter.mark(inner, left, mark, is_raised);
        left += column;
    }
    if (swatch >= 0) {
        painter.swatch(inner, left, swatch);
        left += column;
    }
    if (left == painter.row.x) left += scale.across(0.1);

    const double below = get_language() == language_japanese ? 0.1 : 0.25;
    const int pressed = is_raised && face == color_highlight ? 1 : 0;
    const int base_line = static_cast<int>(inner.y + inner.height - below * inner.height) + pressed;
    painter.write(inner, left, base_line, text, s_m_item_text_ws(pick->slot, pick->row));
    if (is_raised && background == color_dimmed_menu && text == color_letter) painter.stipple(inner, face);
    return 0;
}

int x11_put_scroll_menu_item(graph_window *, const menu_row *pick, const double (*triangle)[2], int arrow,
                             int background, int face, int light, int dark) {
    const window_info *const info = menu_on_screen(pick->slot);
    const menu_item_outline outline = x11_menu_item_outline(*pick);
    if (!info || !outline.is_defined) return 0;
    const row_painter painter(*info, outline);
    painter.fill(painter.row, background);
    const box inner = button_display_mode() ? painter.button(background, face, light, dark) : painter.row;
    painter.triangle(inner, triangle, arrow);
    return 0;
}

// Corners, and the keyboard.

int x11_top_right(graph_window *window, double *corner) {
    corner[0] = window->canvas.width;
    corner[1] = corner[2] = 0;
    return 0;
}
int x11_bottom_left(graph_window *window, double *corner) {
    corner[0] = corner[2] = 0;
    corner[1] = window->canvas.height;
    return 0;
}

static int set_focus(const window_info *info, Window target) {
    if (!info || !info->window) return 0;
    XSetInputFocus(info->display, target, RevertToPointerRoot, CurrentTime);
    XFlush(info->display);
    return 0;
}
int x11_grab_input_focus(graph_window *window, int) {
    return set_focus(window->device, window->device ? window->device->window : 0);
}
int x11_release_input_focus(graph_window *window, int) {
    return set_focus(window->device, PointerRoot);
}
