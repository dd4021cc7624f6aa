/*
 * Turns the words of script lines into drawing calls, most of them for the current window, and
 * into settings for what is drawn later. Points come from host_line::point as three doubles, the
 * form in which the calls take them. No settings are stored here: they go straight on, so a script
 * has to give them before the lines they should affect. The same holds for start, move, draw and
 * flush, which pass on one step at a time.
 */
#include "base/text_conversions.h"
#include "graphics/draw/clipping/clip_variants.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/host/commands.h"
#include "graphics/window_calls.h"

namespace {

using point = std::array<double, 3>;

void line(host_line &words) {
    // Two declarators are initialised from left to right, so the first pair of words is the start.
    // As two arguments of one call their order would be open.
    const point from = words.point(), to = words.point();
    putlin(get_current_window_ptr(), from.data(), to.data());
}

void polyline(host_line &words) {
    std::vector<point> points;
    while (!words.ended())
        points.push_back(words.point());
    // The arrays lie one behind the other with three doubles each, so the calls can read them as
    // vectors.
    put_polyline(get_current_window_ptr(), reinterpret_cast<const vector *>(points.data()),
                 static_cast<int>(points.size()));
}

// Without words clipping is switched off and the rectangle is dropped. With only some of the four
// numbers, point throws before anything has changed.
void clip(host_line &words) {
    if (words.ended()) {
        set_rect_clip_filter(nullptr);
        set_clipping(0);
        return;
    }
    const point lower = words.point(), upper = words.point();
    // Both corners with z = 0: "clip 1 2 5 6" gives {1, 2, 0, 5, 6, 0}. The words must name the
    // lower corner first, as nothing sorts them.
    const outline rectangle = {lower[0], lower[1], 0, upper[0], upper[1], 0};
    set_rect_clip_filter(rectangle);
    set_clipping(1);
}

// Its value alone, or with the reference point.
void keep_size(host_line &words) {
    // The value stands first in the line, so it is read before the optional point, though it is
    // set after it.
    const int value = words.integer();
    kov_set_invariance_ref_point(words.ended() ? nullptr : words.point().data());
    kov_set_invariance(value);
}

const host_commands drawing{
    {"color", "COLOR", [](host_line &words) { set_color(words.integer()); }},
    {"text_color", "COLOR", [](host_line &words) { set_text_color(words.integer()); }},
    {"draw_mode", "MODE", [](host_line &words) { draw_mode(words.integer()); }},
    {"line_style", "STYLE", [](host_line &words) { set_line_type(words.integer()); }},
    {"line_width", "WIDTH", [](host_line &words) { kov_set_line_width(words.real()); }},
    {"clip", "[X1 Y1 X2 Y2]", clip},
    {"keep_size", "VALUE [X Y]", keep_size},
    {"line", "X1 Y1 X2 Y2", line},
    {"polyline", "X Y ...", polyline},
    {"start", "", [](host_line &) { g_start(); }},
    {"move", "X Y", [](host_line &words) { g_move(words.point().data()); }},
    {"draw", "X Y", [](host_line &words) { g_draw(words.point().data()); }},
    {"flush", "", [](host_line &) { g_flush(); }},
    {"device_text", "X Y CHARACTERS",
     [](host_line &words) {
         const point place = words.point();
         horwchar(place.data(), to_wide(words.rest().c_str()).c_str(), 0);
     }},
};

} // namespace
