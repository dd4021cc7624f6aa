/*
 * Turns a text record and the current window into what drawing and layout need: a style, and from
 * it tables that map grid coordinates to offsets on the device. style_of_text fills gaps in the
 * record from the default style, and choose_stroke_params_for finds or builds a set with that
 * style. There are two shared sets, one for the defaults and one that is rebuilt whenever another
 * style comes along. text_characters then walks the codes of a text and finds the shape and
 * advance of each in these sets.
 */
#include "graphics/text/strokes/parameters.h"

#include "base/japanese_codes.h"
#include "base/language.h"
#include "geometry/entity.h"
#include "graphics/windows.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static stroke_window window_in_use;
static bool others_fit_window; // the tables of texts that differ from the defaults

const stroke_window &current_text_window() {
    return window_in_use;
}
// Tables hold the scale of the window, so those of the other texts are given up here. The default
// set is not touched.
void set_current_text_window(const stroke_window &window) {
    window_in_use = window;
    others_fit_window = false;
}

bool same_style(const text_style &a, const text_style &b) {
    const auto equal = [](double first, double second) { return std::fabs(first - second) < 1e-6; };
    return a.slot == b.slot && equal(a.height, b.height) && equal(a.width_factor, b.width_factor) &&
           equal(a.rotation_angle, b.rotation_angle) && equal(a.slant_angle, b.slant_angle) &&
           a.interface_mode == b.interface_mode && a.keeps_size == b.keeps_size && a.mirrored == b.mirrored;
}

// Tables

// The part of the window's matrices that texts follow: they move and scale, but don't turn.
static void set_device(stroke_params *p) {
    const graph_window *window = window_in_use.window;
    // Exports take model units, so nothing is scaled or moved.
    if (p->style.interface_mode || !window) {
        p->scale_x = p->scale_y = 1;
        p->offset_x = p->offset_y = 0;
        return;
    }
    const matrix4 &device = window_in_use.ignores_zoom ? window->pixel : window->pan_zoom_pixel;
    p->scale_x = device[0];
    p->scale_y = device[5];
    p->offset_x = device[12];
    p->offset_y = device[13];
}

// The heights of texts that keep their size are those at zoom 1, in the base window.
static double size_factor(const text_style &style) {
    if (!style.keeps_size) return 1;
    const double zoom = window_in_use.ignores_zoom ? 1 : window_in_use.zoom_scale;
    // At zoom 2 and scale 4 this is 1/2 in interface mode and 1/8 otherwise.
    return 1 / (style.interface_mode ? zoom : zoom * window_in_use.scale);
}

static void build_table(const stroke_params &p, const double run[2], stroke_params::codeset *codeset) {
    const font_metrics &metrics = codeset->characters->metrics;
    const text_style &style = p.style;
    stroke_table &table = codeset->table;
    const double factor = size_factor(style);
    // The units are in model lengths, while the table entries below also have the device scale. A
    // height of 10 over a nominal 20 gives 0.5, and so does a width factor of 0.8 over a cell
    // width of 16.
    table.unit_height = style.height / metrics.nominal_height * factor;
    table.unit_width =
        metrics.square_units ? table.unit_height : style.height / metrics.cell_width * style.width_factor * factor;

    table.width_x = table.unit_width * run[0] * p.scale_x;
    table.width_y = table.unit_width * run[1] * p.scale_y;
    table.height_x = table.unit_height * p.up[0] * p.scale_x;
    table.height_y = table.unit_height * p.up[1] * p.scale_y;
    // Covers each coordinate a character can have, so placing a point needs no multiplication.
    // Rows below the baseline get negative heights: with a baseline of 4, y 0 is -4 units.
    for (int i = 0; i < font_grid; ++i) {
        const int above = i - metrics.baseline;
        table.from_x[i] = device_pair{static_cast<float>(i * table.width_x), static_cast<float>(i * table.width_y)};
        table.from_y[i] =
            device_pair{static_cast<float>(above * table.height_x), static_cast<float>(above * table.height_y)};
    }
}

// The style must be set before. Directions and device scale come first, because build_table reads
// them from the set.
void build_stroke_tables(stroke_params *p) {
    constexpr double degree = std::numbers::pi / 180;
    const text_style &style = p->style;
    const double cosine = std::cos(style.rotation_angle * degree), sine = std::sin(style.rotation_angle * degree);
    // A mirrored text runs against its baseline, so its lean is turned round as well and still
    // points the way it runs.
    const double lean = std::tan((style.mirrored ? -style.slant_angle : style.slant_angle) * degree);
    p->along[0] = cosine;
    p->along[1] = sine;
    p->up[0] = cosine * lean - sine;
    p->up[1] = sine * lean + cosine;
    set_device(p);

    // Mirrored texts run backwards.
    const double run[2] = {style.mirrored ? -cosine : cosine, style.mirrored ? -sine : sine};
    p->substitute_slot = default_stroke_params().style.slot;
    for (int i = 0; i < font_codesets; ++i) {
        p->own[i].characters = font_in_slot(style.slot).codesets[i];
        p->substitute[i].characters = font_in_slot(p->substitute_slot).codesets[i];
        if (p->own[i].characters) build_table(*p, run, &p->own[i]);
        if (p->substitute_slot != style.slot && p->substitute[i].characters) build_table(*p, run, &p->substitute[i]);
    }

    // The blank is measured through the finished tables, hence after the loop. Without codeset 0
    // the string height and the pitch keep their old values.
    placed_character blank;
    if (!p->own[0].characters || !text_characters(*p, L" ").next(&blank)) return;
    const font_metrics &metrics = blank.codeset->characters->metrics;
    p->string_height = (metrics.cell_height - metrics.top_margin - metrics.baseline) * blank.codeset->table.unit_height;
    p->pitch = blank.advance * blank.codeset->table.unit_width;
}

// The two sets

stroke_params &default_stroke_params() {
    static stroke_params parameters;
    return parameters;
}

text_style style_of_text(const text *record, int interface_mode, bool may_mirror) {
    const text_style &defaults = default_stroke_params().style;
    text_style style;
    get_actual_font_id(record->font_id, &style.slot);
    style.height = record->height;
    style.width_factor = record->width_factor < 1e-9 ? defaults.width_factor : record->width_factor;
    style.rotation_angle = record->rotation_angle;
    style.slant_angle = record->slant_angle;
    style.interface_mode = interface_mode;
    style.keeps_size = record->flags & text_zoom_invariant || window_in_use.keeps_size;
    style.mirrored = may_mirror && record->flags & text_mirrored;
    // This height is a mark for the default one. keeps_size is taken along with it, since the
    // default height is used without the scaling below.
    if (std::fabs(record->height - text_default_height) < 1e-9) {
        style.height = defaults.height;
        style.keeps_size = defaults.keeps_size;
    } else if (style.keeps_size) {
        // size_factor divides by the same product unless the window ignores the zoom: 5 at zoom 2
        // and scale 4 becomes 40 here and 5 again in the tables.
        style.height *= interface_mode ? window_in_use.zoom_scale : window_in_use.zoom_scale * window_in_use.scale;
    }
    return style;
}

// The answer is shared: the next text with another style overwrites it.
stroke_params *choose_stroke_params_for(const text_style &style) {
    static stroke_params others;
    stroke_params &defaults = default_stroke_params();
    if (same_style(style, defaults.style)) return &defaults;
    // The substitute's tables belong to the set too, so a new default font makes it stale even for
    // an equal style.
    if (others_fit_window && same_style(style, others.style) && others.substitute_slot == defaults.style.slot)
        return &others;
    others.style = style;
    build_stroke_tables(&others);
    others_fit_window = true;
    return &others;
}

stroke_params *choose_stroke_params(const text *record, int interface_mode, bool may_mirror) {
    return choose_stroke_params_for(style_of_text(record, interface_mode, may_mirror));
}

// Characters

// The codeset of a character, which loses what only tells its code set.
static int codeset_of(wchar_t *code, bool is_symbol) {
    constexpr int mask = 0x8080, masks[] = {0, 0x8080, 0x0080, 0x8000};
    // Asked once, on the first call; a later change of language has no effect here.
    static const bool is_russian = get_language() == language_russian;
    if (*code < 0x80) return is_symbol ? symbol_codeset : 0;

    // Such a code keeps its low byte: 0xDCB1 becomes 0xB1, which the masks put into codeset 2.
    if (*code >= 0xDC80 && *code <= 0xDCFF) // a byte that means nothing in the user's locale
        *code &= 0xFF;
    else
        wc32towc16(code);
    if (is_symbol) return symbol_codeset;
    if (is_russian) return *code >> 7 & 1;
    // The place in masks is the codeset: 0xB0A1 has both high bits and gives 1, 0xB021 gives 3.
    // The four entries are all that the mask can leave, so the search always succeeds.
    return static_cast<int>(std::ranges::find(masks, *code & mask) - masks);
}

bool text_characters::next_of_any(placed_character *out) {
    constexpr wchar_t to_symbols = 1, from_symbols = 2;
    // The switch lasts over later calls, until the opposite code comes.
    for (; *next_code == to_symbols || *next_code == from_symbols; ++next_code)
        symbols = *next_code == to_symbols;
    // The end is not stepped over, so further calls answer false again.
    if (!*next_code) return false;

    wchar_t code = *next_code++;
    const int codeset = codeset_of(&code, symbols);
    const stroke_params::codeset &own = parameters.own[codeset], &substitute = parameters.substitute[codeset];
    out->codeset = &own;
    out->shape = own.characters ? own.characters->find(code) : nullptr;
    const bool is_covered = own.characters && own.characters->covers(code);
    // Only codes outside the font's range go to the default font. A gap within the range stays a
    // gap.
    if (!is_covered && substitute.characters && parameters.substitute_slot != parameters.style.slot) {
        out->shape = substitute.characters->find(code);
        // If the substitute has no shape either, the font's own codeset remains, and its metrics
        // size the gap.
        if (out->shape) out->codeset = &substitute;
    }
    if (out->shape) {
        out->advance = out->shape->advance;
        return true;
    }
    // A codeset that the font lacks borrows the measures of codeset 0, which must be there. A cell
    // width of 16 with a spacing of 4 then advances by 20.
    if (!own.characters) out->codeset = &parameters.own[0];
    const font_metrics &metrics = out->codeset->characters->metrics;
    out->advance = metrics.cell_width + metrics.char_spacing;
    return true;
}
