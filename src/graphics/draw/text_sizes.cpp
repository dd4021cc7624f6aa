#include "graphics/draw/text_sizes.h"

#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"

#include <cmath>
#include <cwchar>

// Lets the device measure in pixels: measure(width, height). Without one, a character is one unit wide.
template <class Measure>
static void measure_text(window_ref *window, const wchar_t *text, double *width, double *height, Measure measure) {
    *width = static_cast<double>(std::wcslen(text));
    *height = 16;
    if (!get_graphics_type()) return;
    measure(width, height);
    const double scale = get_pzpixel_scale(window);
    if (!(scale > 0)) return;
    *width /= scale;
    *height /= scale;
}

void get_text_outline(window_ref *window, const wchar_t *text, double *width, double *height) {
    measure_text(window, text, width, height,
                 [&](double *w, double *h) { bound::dep_get_text_outline(0, text, w, h); });
}

void get_text_outline_(window_ref *window, const wchar_t *text, double *width, double *height) {
    graph_window *const drawing = drawing_window(window);
    measure_text(window, text, width, height,
                 [&](double *w, double *h) { drawing->functions.get_text_outline(drawing, text, w, h); });
}

void get_text_outline_for_font(window_ref *window, int font, const wchar_t *text, double *width, double *height) {
    graph_window *const drawing = drawing_window(window);
    measure_text(window, text, width, height, [&](double *w, double *h) {
        drawing->functions.get_text_outline_for_font(drawing, font, text, w, h);
    });
}

void write_text_(window_ref *window, const vector point, const wchar_t *text) {
    if (!*text) return;
    vector pixel;
    point2_x_matrix4(get_pzpixel_matrix(window), point, pixel);
    const float_point position = {float(pixel[0]), float(pixel[1]), float(pixel[2])};
    indep_write_text(drawing_window(window), position, text);
}

// As the device draws it. The pitch is for those that can't tell.
static double advance_of(wchar_t letter, double pitch) {
    const wchar_t text[] = {letter, 0};
    double width = pitch, height;
    if (get_graphics_type()) bound::dep_get_text_outline(0, text, &width, &height);
    return width;
}

const wchar_t *adjust_horchar_left(const wchar_t *text, float *x, double advance) {
    for (; *text && *x < 0; ++text)
        *x += std::trunc(advance_of(*text, advance) + 0.5);
    return text;
}
