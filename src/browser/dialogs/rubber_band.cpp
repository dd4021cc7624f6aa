#include "browser/dialogs/rubber_band.h"

#include "browser/view/document_window.h"
#include "browser/view/page_picture.h"
#include "uif/calls.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <cstdlib>

constexpr int band_events = graphics_kind::button_press | graphics_kind::button_release | graphics_kind::drag;
constexpr int smallest_band = 5;

namespace {
struct corner {
    int x, y;
};
struct {
    corner anchor, moving;
    bool is_open = false;
    rectangle_taker taken = nullptr;
} band;
} // namespace

// Drawn twice, it is gone.
static void draw_band() {
    const Drawable canvas = uif_pixmap_get_window_ptr(get_volume_window_name(), "g_window");
    const auto [x1, y1] = band.anchor;
    const auto [x2, y2] = band.moving;
    const pen_keeper pen;
    uif_pixmap_set_mode(pen_mode::swap);
    uif_pixmap_draw_line(canvas, x1, y1, x2, y1);
    uif_pixmap_draw_line(canvas, x2, y1, x2, y2);
    uif_pixmap_draw_line(canvas, x2, y2, x1, y2);
    uif_pixmap_draw_line(canvas, x1, y2, x1, y1);
}

static void end_band() {
    draw_band();
    band.is_open = false;
    const int width = std::abs(band.moving.x - band.anchor.x), height = std::abs(band.moving.y - band.anchor.y);
    if (width > smallest_band && height > smallest_band)
        band.taken(std::min(band.anchor.x, band.moving.x), std::min(band.anchor.y, band.moving.y), width, height);
}

static uif_word follow_pointer(uif_word, uif_word, uif_callback_info *info) {
    int button = 0, x = 0, y = 0;
    uif_pixmap_get_CB_data(info, &button, nullptr, nullptr, &x, &y, nullptr, nullptr);
    const int kind = uif_pixmap_get_CB_reason(info);
    if (kind == graphics_kind::button_press && button && !band.is_open) {
        band.anchor = band.moving = {x, y};
        band.is_open = true;
        draw_band();
    } else if (kind == graphics_kind::drag && band.is_open) {
        draw_band();
        band.moving = {x, y};
        draw_band();
    } else if (kind == graphics_kind::button_release && band.is_open) {
        end_band();
    }
    return 0;
}

void start_rubber_band(rectangle_taker taken) {
    band.taken = taken;
    band.is_open = false;
    set_mouse_function(mouse_user::rubber_band, follow_pointer, band_events);
}

void stop_rubber_band() {
    set_mouse_function(mouse_user::rubber_band, nullptr);
}
