#include "browser/view/canvas.h"

#include "browser/documents/paths.h"
#include "browser/documents/volume.h"
#include "browser/view/document_window.h"
#include "browser/view/page_picture.h"
#include "browser/view/page_strip.h"
#include "browser/windows/window.h"
#include "uif/calls.h"
#include "uif/windows.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <utility>
#include <vector>

constexpr int line_increment = 5;
constexpr int mark_color = 3;

namespace {
struct picture {
    Pixmap pixmap = 0;
    int width = 0, height = 0;
    int page = -1; // the one that it shows
};

struct {
    std::vector<picture> pictures;
    int wanted_y = 0;
    int shown_y = -1;                // of the canvas as it is; -1 when nothing shows
    std::optional<row_range> limits; // without them, all pages can be reached
    mark_layers layers;
} view;

page_strip current_strip() {
    return is_volume_current() ? page_strip{get_volume_height(), get_volume_max_page()} : page_strip{};
}

row_range scroll_range() {
    return view.limits.value_or(row_range{0, current_strip().height()});
}

Drawable canvas() {
    return uif_pixmap_get_window_ptr(get_volume_window_name(), "g_window");
}
} // namespace

int get_canvas_width() {
    int width = 0, height;
    uif_pixmap_get_sizes(get_volume_window_name(), "g_window", &width, &height);
    return width;
}

int get_canvas_height() {
    int width, height = 0;
    uif_pixmap_get_sizes(get_volume_window_name(), "g_window", &width, &height);
    return height;
}

// --- pictures of pages ---

static picture *picture_of(int page) {
    const auto found = std::ranges::find(view.pictures, page, &picture::page);
    return found != view.pictures.end() ? &*found : nullptr;
}

static std::string page_file(int page) {
    return find_file_in_dir(get_volume_directory(), get_volume_page_name(page));
}

// Pictures are as high as a page and as wide as the canvas. What is too small for them now goes.
static void drop_small_pictures(int width, int height) {
    std::erase_if(view.pictures, [=](const picture &picture) {
        const bool is_small = picture.width < width || picture.height < height;
        if (is_small) uif_destroy_pixmap(picture.pixmap);
        return is_small;
    });
}

static picture &load_page(int page, picture &target) {
    if (!target.pixmap) {
        target.width = std::min(get_canvas_width(), page_picture_size);
        target.height = std::min(get_volume_height(), page_picture_size);
        target.pixmap = uif_create_pixmap(target.width, target.height);
    }
    const std::string &name = get_volume_page_name(page);
    const std::string file = page_file(page);
    if (file.empty()) std::fprintf(stderr, "Can't find file %s in %s\n", name.c_str(), get_volume_directory().c_str());
    if (!load_pixmap_file(file.c_str(), get_volume_x_offset(page), target.pixmap))
        show_note(message::page_unreadable, readable_name(get_volume_directory() + name).c_str());
    target.page = page;
    return target;
}

void page_reset() {
    for (picture &picture : view.pictures)
        picture.page = -1;
    view.shown_y = -1;
}

static const volume_reset_hook when_volume_goes([] {
    page_reset();
    view.limits.reset();
});

// --- drawing ---

static void fill_with_paper(int left, int top, int right, int bottom) {
    if (left >= right || top >= bottom) return;
    uif_pixmap_set_color(paper_color());
    uif_pixmap_fill_rect(canvas(), left, top, right, bottom);
}

static void copy_band(const picture &picture, const page_strip &strip, int width, int height) {
    const page_band band = visible_band(strip, picture.page, view.shown_y, height);
    if (band.height == 0) return;
    uif_pixmap_copy_area(picture.pixmap, 0, band.from, std::min(width, page_picture_size), band.height, canvas(), 0,
                         band.canvas_y);
}

static picture &unused_picture(const page_span &needed) {
    const auto is_needed = [&](const picture &picture) { return needed.holds(picture.page); };
    const auto unused = std::ranges::find_if_not(view.pictures, is_needed);
    return unused != view.pictures.end() ? *unused : view.pictures.emplace_back();
}

// Directly, while there is no picture yet: the display takes its time to make one.
static void draw_at_once(const page_strip &strip, int page, int height) {
    const page_band band = visible_band(strip, page, view.shown_y, height);
    const std::string file = page_file(page);
    if (file.empty()) return;
    draw_page_file(file.c_str(), get_volume_x_offset(page), band.canvas_y - band.from, band.from + band.height,
                   canvas());
    uif_flush();
}

// What is there already shows before the rest is read. A page that doesn't show yet is read last, for the next step.
static void show_pages(const page_strip &strip, int width, int height) {
    const page_span needed = needed_pages(strip, view.shown_y, height);
    std::vector<int> missing;
    for (int page = needed.first; needed.holds(page); page++)
        if (const picture *ready = picture_of(page))
            copy_band(*ready, strip, width, height);
        else
            missing.push_back(page);

    const auto is_visible = [&](int page) { return visible_band(strip, page, view.shown_y, height).height > 0; };
    std::ranges::stable_partition(missing, is_visible);
    for (const int page : missing) {
        if (!is_visible(page)) uif_flush();
        picture &target = unused_picture(needed);
        if (!target.pixmap && is_visible(page)) draw_at_once(strip, page, height);
        copy_band(load_page(page, target), strip, width, height);
    }
}

void page_redraw() {
    if (!canvas()) return;
    const pen_keeper pen;
    uif_pixmap_set_mode(pen_mode::copy);
    const int width = get_canvas_width(), height = get_canvas_height();
    const page_strip strip = current_strip();
    if (strip.pages == 0) return fill_with_paper(0, 0, width, height);

    drop_small_pictures(std::min(width, page_picture_size), std::min(strip.page_height, page_picture_size));
    view.shown_y = shown_y(scroll_range(), view.wanted_y, height);
    fill_with_paper(page_picture_size, 0, width, height);
    fill_with_paper(0, strip.height() - view.shown_y, width, height);
    show_pages(strip, width, height);
    for (int layer = 0; layer < mark_layer::count; layer++)
        paint_marks(layer, 1);
}

void page_force_redraw() {
    page_reset();
    if (is_volume_current()) page_redraw();
}

// --- moving ---

// The scroll bar stands where the view does, so that each step from there on is seen.
static void go_to(int y) {
    view.wanted_y = y;
    uif_scrollbar_set_position(get_volume_window_name(), "s_bar", shown_y(scroll_range(), y, get_canvas_height()));
    page_redraw();
}

static bool scrolls_one_page() {
    const auto [first, end] = scroll_range();
    return first + current_strip().page_height == end;
}

// On the first page, also where pages are lower than the offset: few volumes give one.
static int start_position() {
    return std::max(0, std::min(get_volume_first_offset(), get_volume_height()) - get_canvas_height());
}

static void set_range(int minimum, int maximum) {
    view.limits.reset();
    if (minimum >= 0 && maximum >= 0) view.limits = {minimum, maximum};
    const auto [first, end] = scroll_range();
    const int page_height = get_volume_height();
    uif_scrollbar_set_parameters(get_volume_window_name(), "s_bar", first, end, line_increment,
                                 scrolls_one_page() ? page_height / 2 : page_height, first);
}

void start_volume_display(int y, int minimum, int maximum) {
    set_range(minimum, maximum);
    go_to(y < 0 ? start_position() : y);
}

int is_view_limited() {
    return view.limits.has_value();
}

void set_volume_y(int y) {
    const page_strip strip = current_strip();
    if (strip.page_at(y) * strip.page_height < scroll_range().end) go_to(view_of_row(strip, y, get_canvas_height()));
}

void reset_volume_y(int y) {
    set_range(-1, -1);
    move_volume_y(y < 0 ? start_position() : y);
}

void move_volume_y(int y) {
    const auto [first, end] = scroll_range();
    set_volume_y(std::clamp(y, first, std::max(first, end - 1)));
}

int get_current_y() {
    return is_volume_current() ? view.shown_y : -1;
}

// The last page may stand below the top of the canvas, where the view can't go further.
int get_current_page() {
    const page_strip strip = current_strip();
    return strip.page_at(std::min(std::max(view.wanted_y, view.shown_y) + 1, std::max(0, scroll_range().end - 1)));
}

void display_next() {
    const page_strip strip = current_strip();
    const int next = get_current_page() + 1;
    if (next < strip.pages) move_volume_y(next * strip.page_height);
}

void display_prev() {
    const int page = get_current_page();
    if (page > 0) move_volume_y((page - 1) * current_strip().page_height);
}

// --- the scroll bar ---

static void show_page_id(int page) {
    constexpr char window[] = "button_display_window";
    const std::wstring &id = get_volume_page_id(page);
    if (id.empty()) return;
    if (!uif_is_component(window, window)) uif_secondary_window(window, "lmxbutds");
    uif_set_value(window, "select", id.c_str());
}

static void remove_page_id() {
    constexpr char window[] = "button_display_window";
    if (uif_is_component(window, window)) uif_remove_window(window);
}

uif_word scroll_y(uif_word, uif_word, uif_callback_info *) {
    const page_strip strip = current_strip();
    const int page_height = strip.page_height;
    int position = 0, reason = 0;
    uif_scrollbar_get_position(get_volume_window_name(), "s_bar", &position);
    uif_scrollbar_get_reason(get_volume_window_name(), "s_bar", &reason);
    if (page_height <= 0) return 0;

    const int page_top = strip.page_at(position) * page_height;
    switch (reason) {
    case scroll_reason::increment:
    case scroll_reason::decrement:
        go_to(position);
        break;
    case scroll_reason::page_increment:
        go_to(scrolls_one_page() ? position : page_top);
        break;
    case scroll_reason::page_decrement:
        go_to(scrolls_one_page() ? position : strip.page_at(position + page_height - 1) * page_height);
        break;
    case scroll_reason::to_top:
        go_to(scroll_range().first);
        break;
    case scroll_reason::to_bottom:
        go_to(strip.page_at(scroll_range().end - 1) * page_height);
        break;
    case scroll_reason::drag:
        show_page_id(strip.page_at(std::min(position, scroll_range().end - 1)));
        break;
    case scroll_reason::value_changed:
        go_to(page_top);
        remove_page_id();
        break;
    }
    return 0;
}

// --- coordinates and marks ---

void canvas_to_page_coord(int x, int y, int *page_x, int *page_y) {
    *page_x = x;
    *page_y = y + view.shown_y;
}

void page_to_canvas_coord(int x, int y, int *canvas_x, int *canvas_y) {
    *canvas_x = x;
    *canvas_y = y - view.shown_y;
}

// The part of the rectangle that lies on one page.
static void hilite_on_page(const page_strip &strip, int page, int x, int y, int width, int height) {
    const picture *const picture = picture_of(page);
    const int page_top = page * strip.page_height;
    const int top = std::max(y, page_top), bottom = std::min(y + height, page_top + strip.page_height);
    int canvas_x, canvas_y;
    page_to_canvas_coord(x, top, &canvas_x, &canvas_y);
    if (picture && top < bottom)
        uif_pixmap_copy_area(picture->pixmap, x, top - page_top, width, bottom - top, canvas(), canvas_x, canvas_y);
}

int page_hilite(int on, int x, int y, int width, int height) {
    const page_strip strip = current_strip();
    if (strip.pages == 0 || view.shown_y < 0 || y < 0) return on;
    const pen_keeper pen;
    if (on) {
        uif_pixmap_set_color(mark_color);
        uif_pixmap_set_mode(pen_mode::clear);
    }
    const page_span shown = needed_pages(strip, view.shown_y, get_canvas_height());
    for (int page = shown.first; shown.holds(page); page++)
        hilite_on_page(strip, page, x, y, width, height);
    return on;
}

void set_mark_layer(int layer, mark_painter paint) {
    view.layers[layer] = std::move(paint);
}

mark_layers get_mark_layers() {
    return view.layers;
}
void set_mark_layers(mark_layers layers) {
    view.layers = std::move(layers);
}

void paint_marks(int layer, int on) {
    if (view.layers[layer]) view.layers[layer](on);
}

void hide_marks(int layer) {
    paint_marks(layer, 0);
    for (int other = 0; other < mark_layer::count; other++)
        if (other != layer) paint_marks(other, 1);
}

void erase_marks(int layer) {
    hide_marks(layer);
    view.layers[layer] = nullptr;
}
