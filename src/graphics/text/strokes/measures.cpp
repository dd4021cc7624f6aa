/*
 * Answers what a text entity measures, either from its layout or from its actual strokes.
 * text_entity_params copies its results out of the layout, and the smaller getters are built on
 * it. get_text_strokes instead makes a nest of growable arrays: one entry for each character, in
 * it one for each stroke, and in that the points. The functions after it draw, free, print or
 * measure this nest, which belongs to the caller until free_text_strokes.
 */
#include "graphics/text/strokes/measures.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/draw_primitives.h"
#include "graphics/text/strokes/conversions.h"
#include "graphics/text/strokes/drawing.h"
#include "graphics/text/strokes/layout.h"
#include "graphics/text/strokes/text_pen.h"
#include "graphics/windows.h"
#include "math/vectors.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <utility>

// Measures

static double distance(const vector a, const vector b) {
    return std::hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
}

// Without a default font in slot 0 all measures are 0.
text_measures text_entity_params(text *record) {
    text_measures measures{};
    if (!font_in_slot(0).is_loaded()) return measures;
    const scaled_text scaled(current_text_window().window, record);
    // The entry may be shared with other texts, so everything is copied out instead of handing on
    // the reference.
    const stroke_text_entry &layout = *check_set_stroke_text_params(record, default_interface_mode(), false);
    measures.length = distance(layout.end, layout.origin);
    measures.box_height = layout.box_height;
    measures.cap_height = layout.cap_height;
    measures.pitch = layout.parameters->pitch;
    measures.top = distance(layout.baseline[0], layout.top_line[0]);
    std::copy_n(layout.corners[0], 12, measures.corners[0]);
    copy_vector(layout.end, measures.end);
    return measures;
}

// Callers pass null for what they don't need.
int get_text_entity_params(text *record, double *top, double *pitch, double *cap_height, double *length) {
    const text_measures measures = text_entity_params(record);
    if (top) *top = measures.top;
    if (pitch) *pitch = measures.pitch;
    if (cap_height) *cap_height = measures.cap_height;
    if (length) *length = measures.length;
    return 0;
}
double get_text_entity_length(text *record) {
    return text_entity_params(record).length;
}
void get_text_entity_next_posn(text *record, vector end) {
    copy_vector(text_entity_params(record).end, end);
}

// An estimate from the number of codes and the metrics of the font, with no look at the characters
// themselves. Codes that switch to symbols and back are counted as well.
void text_entity_fast_params(text *record, double *width, double *height) {
    const text_style &defaults = default_stroke_params().style;
    const bool is_default = std::fabs(record->height - text_default_height) < 1e-9;
    const double text_height = is_default ? defaults.height : scaled_text_height(current_text_window().window, record);
    const double factor = record->width_factor < 1e-9 ? defaults.width_factor : record->width_factor;
    // A slanted text gets the width of one more character for its lean.
    const double length = std::wcslen(record->text) + (std::fabs(record->slant_angle) > 1e-9);

    int slot, least_nominal_height = 64;
    get_actual_font_id(record->font_id, &slot);
    *width = *height = 0;
    for (const auto &characters : font_in_slot(slot).codesets) {
        if (!characters) continue;
        const font_metrics &metrics = characters->metrics;
        least_nominal_height = std::min<int>(least_nominal_height, metrics.nominal_height);
        // A height of 10 with a nominal height of 15 gives 64 * 10 / 16 = 40. The least nominal
        // height only falls during the loop, so this never shrinks from one codeset to the next.
        const double tallest = 64 * text_height / (least_nominal_height + 1);
        const double widest = metrics.square_units ? tallest : text_height * factor;
        *width = std::max(*width, widest * length);
        *height = std::max(*height, tallest);
    }
}

int text_entity_font_fully_defined(const text *record) {
    stroke_params parameters;
    get_actual_font_id(record->font_id, &parameters.style.slot);
    if (!font_in_slot(parameters.style.slot).is_loaded()) return 0;
    // Only the font's own codesets are filled in. The substitutes stay empty, so a character that
    // the default font would lend counts as missing. No tables are needed, as only the shapes are
    // looked at.
    for (int i = 0; i < font_codesets; ++i)
        parameters.own[i].characters = font_in_slot(parameters.style.slot).codesets[i];
    text_characters characters(parameters, record->text);
    for (placed_character character; characters.next(&character);)
        if (!character.shape) return 0;
    return 1;
}

// Strokes

constexpr int step = 5; // by which the arrays of strokes grow

// The points of a character lie one after another, and the counts of its strokes cut them up, so
// next runs on from stroke to stroke. With a baseline of 4, a point at y 10 is 6 units above the
// pen.
static void collect_strokes(const placed_character &character, double x, double y, double z, vector ***strokes) {
    const font_characters &font = *character.codeset->characters;
    const stroke_table &table = character.codeset->table;
    const glyph_point *next = font.points_of(*character.shape).data();
    for (const int count : font.strokes_of(*character.shape)) {
        vector *points = xar_alloc<vector>(count, step);
        for (vector &point : xar_elements(points)) {
            const int above = next->y - font.metrics.baseline;
            put_3d_vector(x + next->x * table.width_x + above * table.height_x,
                          y + next->x * table.width_y + above * table.height_y, z, point);
            ++next;
        }
        *xar_alloc_or_extend(strokes, 1, step) = points;
    }
}

// Appends to the collector, which stays untouched when the font is missing.
int get_text_strokes(text *record, text_strokes *collector) {
    stroke_params parameters;
    const scaled_text scaled(current_text_window().window, record);
    // Interface mode sets the device scale to 1 and the offset to 0, so the points come out in
    // model units. The local parameters leave the shared sets as they are.
    parameters.style = style_of_text(record, 1, true);
    if (!font_in_slot(parameters.style.slot).is_loaded()) return text_without_font;
    build_stroke_tables(&parameters);
    const stroke_text_entry layout = lay_out_text(record->text, record->position, &parameters, false);

    text_pen pen(layout);
    text_characters characters(parameters, record->text);
    for (placed_character character; characters.next(&character); pen.pass(character)) {
        vector **strokes = nullptr;
        // A character without a shape still gets an entry, a null one, so that positions in the
        // collector match those of the characters.
        if (character.shape) collect_strokes(character, pen.x(), pen.y(), layout.origin[2], &strokes);
        *xar_alloc_or_extend(collector, 1, step) = strokes;
    }
    return 0;
}

void put_text_strokes(window_ref *window, const text_strokes *collector) {
    for (vector **strokes : xar_elements(*collector))
        for (vector *points : xar_elements(strokes))
            put_polyline(window, points, xar_count_func(&points));
}

// Frees from the inside out, since the outer arrays hold the only pointers to the inner ones.
// Without outer_array_too the collector is emptied but kept for the next text.
void free_text_strokes(text_strokes *collector, int outer_array_too) {
    for (vector **&strokes : xar_elements(*collector)) {
        for (vector *&points : xar_elements(strokes))
            xar_free(&points);
        xar_free(&strokes);
    }
    if (outer_array_too)
        xar_free(collector);
    else if (*collector)
        xar_resize(collector, 0);
}

void dbg_text_strokes(const text_strokes *collector) {
    int character = 0;
    for (vector **strokes : xar_elements(*collector)) {
        int line = 0;
        for (vector *points : xar_elements(strokes)) {
            // The three beginnings are equally wide, so the points line up. A character without
            // strokes prints an empty line and is still counted.
            for (int i = 0; i < xar_count_func(&points); ++i) {
                if (i > 0)
                    kov_printf("                      ");
                else if (line > 0)
                    kov_printf("           line: %3d  ", line);
                else
                    kov_printf("char: %3d  line: %3d  ", character, line);
                kov_printf("pnt: %3d  x: %14.6lf  y: %14.6lf\n", i, points[i][0], points[i][1]);
            }
            ++line;
        }
        kov_printf("\n");
        ++character;
    }
}

void stroke_text_height_and_width(text *record, double *height, double *width) {
    double low[2] = {DBL_MAX, DBL_MAX}, high[2] = {-DBL_MAX, -DBL_MAX};
    // The record is turned straight for the call and must get its angle back before returning. The
    // slant stays, and so counts towards the width.
    const double rotation = std::exchange(record->rotation_angle, 0);
    text_strokes collector = nullptr;
    get_text_strokes(record, &collector);
    record->rotation_angle = rotation;
    for (vector **strokes : xar_elements(collector))
        for (vector *points : xar_elements(strokes))
            for (const vector &point : xar_elements(points))
                for (int axis = 0; axis < 2; ++axis) {
                    low[axis] = std::min(low[axis], point[axis]);
                    high[axis] = std::max(high[axis], point[axis]);
                }
    // If no point was found, high is still below low, and the differences are raised to 0.
    free_text_strokes(&collector, 1);
    *width = std::max(0.0, high[0] - low[0]);
    *height = std::max(0.0, high[1] - low[1]);
}
