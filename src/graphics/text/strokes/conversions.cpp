/*
 * Texts are converted here between the entity and the record that applications draw from. On the
 * way out, heights and thicknesses go through the application's scaling functions, and the height
 * is then multiplied by the zoom if the text keeps its size; kov_text_to_text divides by the same
 * factors to come back. Windows that show plain texts skip the application's scaling in both
 * directions. scaled_text applies the scaling to an entity in place for a while, and the remaining
 * functions fill new records or replace strings.
 */
#include "graphics/text/strokes/conversions.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "geometry/entity.h"
#include "graphics/named_functions.h"
#include "graphics/text/strokes/defaults.h"
#include "graphics/text/strokes/layout.h"
#include "graphics/text/strokes/parameters.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <cmath>

constexpr int entity_of_unknown_text = 2048; // what hooks get for the id when there is no entity

// New records

text *init_text_format_info(text *record) {
    record->format_info = -1;
    return record;
}

int init_text(entity *next, int type, int id, const wchar_t *characters, unsigned flags, const vector position,
              std::intptr_t value_a, text **record, const int *id_pair, int value_b) {
    // Memory is allocated only for a null pointer; otherwise the caller's record is filled again
    // where it is.
    if (!*record) *record = getmem_records<text>();
    init_text_(next, type, id, characters, flags, position, value_a, *record, id_pair, value_b);
    return 0;
}

text *init_text_default(text *record) {
    init_text_(nullptr, 0, 0, L"", 0, nullptr, 0, record, nullptr, -1);
    return record;
}

wchar_t *attach_spec_chars(wide_destination characters, wchar_t symbol) {
    const std::wstring with_symbol = std::wstring(characters.text) + L'\1' + symbol + L'\2';
    // The symbol takes three characters and the end of the string one more. With room for 10, a
    // text of 6 becomes 9 and fits; one of 7 would become 10 and is left as it was. The answer is
    // the same pointer in both cases.
    if (with_symbol.size() < characters.room) store_text(characters, with_symbol);
    return characters.text;
}

// A text that is too long was made by a program that has lost track of it.
static void copy_characters(const char *function, const wchar_t *from, wchar_t (&to)[text_longest + 1]) {
    // Cutting comes first, so the destination holds a terminated text even when run mode 0 lets an
    // overlong one pass without a message. A text of exactly text_longest characters isn't too
    // long.
    cut_text(wide_destination(to), from);
    if (std::wcslen(from) <= text_longest || get_run_mode() == 0) return;
    kov_printf("%s: text too long! \n", function);
    crash();
}

// What applications make of heights and widths

static bool is_default_height(double height) {
    // The default height is a mark and not a size to be scaled; the tolerance lets it be
    // recognised after calculations with rounding.
    return std::fabs(height - text_default_height) < 1e-9;
}

// Windows of this kind show texts as they are: they hold boxes with symbols to choose from.
static bool shows_plain_texts(window_ref *window) {
    constexpr int palette = 3;
    const graph_window *drawing = drawing_window(window);
    return drawing && drawing->kind == palette;
}

double scaled_text_height(window_ref *window, const text *record) {
    if (shows_plain_texts(window)) return record->height;
    // This value remains if the application's function leaves its output alone.
    double height = get_string_height();
    bound::scale_text_hgt(record->height, &height, record->id);
    return height;
}

static double scaled_thickness(window_ref *window, const text *record) {
    if (shows_plain_texts(window)) return record->thickness;
    double thickness = 0;
    bound::scale_text_thickness(record->thickness, &thickness, record->id);
    return thickness;
}

static double usual_width_factor(const text *record) {
    // The default of the window is set first, so it holds unless the application's function writes
    // another.
    double factor = get_def_text_width_factor();
    bound::get_text_width_factor(&factor, record->id);
    return factor;
}

// The old values are saved by the initialisers before the body overwrites the record. The record
// must outlive this object, and changes made to these three fields meanwhile are lost when the
// destructor writes the old values back. With two objects on one record, the later one has to go
// first, and its scaling comes on top of the other's.
scaled_text::scaled_text(window_ref *window, text *record)
    : record(record), height(record->height), thickness(record->thickness), width_factor(record->width_factor) {
    record->height = scaled_text_height(window, record);
    record->thickness = scaled_thickness(window, record);
    // A width factor of 0 or more is the text's own and stays; a negative one means unset.
    if (width_factor < 0) record->width_factor = usual_width_factor(record);
}
scaled_text::~scaled_text() {
    record->height = height;
    record->thickness = thickness;
    record->width_factor = width_factor;
}

// Between the records

// How much larger than in the model a text is drawn that keeps its size.
static double drawn_size(window_ref *window) {
    if (!text_is_zoom_invariant(window)) return 1;
    const double zoom = get_window_zoom_scale_(window);
    // With a zoom of 2 and a window scale of 3 the factor is 6, but in interface mode it is 2.
    return default_interface_mode() ? zoom : zoom * get_this_window_scale(window);
}

static void convert_text(window_ref *window, text *record, kov_text *out, bool is_played) {
    *out = {};
    out->font_id = record->font_id;
    copy_vector(record->position, out->position);
    out->height = record->height;
    out->thickness = record->thickness;
    // The default height is tested first, so it is replaced by the window's string height and
    // doesn't reach the application's function, also for played texts. The thickness then stays as
    // recorded.
    if (is_default_height(record->height)) {
        out->height = get_string_height();
    } else if (!is_played) {
        // For played texts this step is left out, and their recorded height and thickness are used
        // as they are.
        out->height = scaled_text_height(window, record);
        out->thickness = scaled_thickness(window, record);
    }
    // The zoom applies to the height alone, after scaling: a height of 2 that the application
    // triples is drawn as 12 at a factor of 2.
    out->height *= drawn_size(window);
    out->rotation_angle = record->rotation_angle;
    out->slant_angle = record->slant_angle;
    // Here 0 counts as unset too, while scaled_text replaces only negative factors.
    out->width_factor = record->width_factor < 1e-9 ? usual_width_factor(record) : record->width_factor;
    out->mirrored = (record->flags & text_mirrored) != 0;
    copy_characters("text_to_kov_text", record->text, out->text);

    out->underline = (record->flags & text_underlined) != 0;
    if (!out->underline) return;
    // The underline has to fit the text as it will be drawn, so the layout works on a copy with
    // the converted sizes, and the caller's entity keeps its own.
    text drawn = *record;
    drawn.height = out->height;
    drawn.thickness = out->thickness;
    drawn.width_factor = out->width_factor;
    stroke_params *parameters = choose_stroke_params(&drawn, default_interface_mode(), true);
    get_stroke_text_underline(lay_out_text(drawn.text, drawn.position, parameters, false), out->underline_start,
                              out->underline_end);
}

void text_to_kov_text(window_ref *window, text *record, kov_text *out) {
    convert_text(window, record, out, false);
}
void dl_text_to_kov_text(window_ref *window, text *record, kov_text *out) {
    convert_text(window, record, out, true);
}

void kov_text_to_text(window_ref *window, const kov_text *record, text *out) {
    // This has to come first: it sets up the whole entity, and the lines below replace single
    // fields.
    init_text_(nullptr, 0, 0, record->text, 0, record->position, 0, out, nullptr, -1);
    out->font_id = record->font_id;
    out->height = record->height;
    out->thickness = record->thickness;
    if (!shows_plain_texts(window)) {
        // The factors are found by scaling 1, which reverses the scaling only if it is
        // proportional. A drawn height of 12 with a factor of 3 and a zoom of 2 becomes 2 again.
        // If a factor comes back as 0, its division is skipped.
        double height_of_1 = 1, thickness_of_1 = 1;
        bound::scale_text_hgt(1, &height_of_1, entity_of_unknown_text);
        bound::scale_text_thickness(1, &thickness_of_1, entity_of_unknown_text);
        if (height_of_1 != 0) out->height /= height_of_1;
        if (thickness_of_1 != 0) out->thickness /= thickness_of_1;
    }
    out->height /= drawn_size(window);
    out->rotation_angle = record->rotation_angle;
    out->width_factor = record->width_factor;
    out->slant_angle = record->slant_angle;
    // The flags are built from these two properties alone. The ends of the underline aren't
    // carried over, since convert_text calculates them anew.
    out->flags = (record->underline ? text_underlined : 0) | (record->mirrored ? text_mirrored : 0);
}

void kov_text_init(window_ref *window, kov_text *out, const vector position, const wchar_t *characters) {
    *out = {};
    out->font_id = get_def_text_font();
    copy_vector(position, out->position);
    // The character height of the window is taken without asking the application, and only the
    // zoom is applied. Thickness, underline and mirroring stay zero from the clearing above.
    out->height = get_char_height() * drawn_size(window);
    out->rotation_angle = get_def_text_rot_angle();
    out->slant_angle = get_def_text_slant_angle();
    out->width_factor = get_def_text_width_factor();
    copy_characters("kov_text_init", characters, out->text);
}

// The values are taken as given, with no scaling or zoom, so the caller passes sizes as they are
// to be drawn.
void kov_text_from_values(kov_text *out, double x, double y, const wchar_t *characters, double height, double rotation,
                          double slant, double width_factor, double thickness, int font_id, int mirrored) {
    *out = {};
    out->font_id = font_id;
    put_3d_vector(x, y, 0, out->position);
    out->height = height;
    out->rotation_angle = rotation;
    out->slant_angle = slant;
    out->width_factor = width_factor;
    out->thickness = thickness;
    out->mirrored = mirrored;
    copy_characters("kov_text_from_values", characters, out->text);
}

void save_db_string(wchar_t **holder, const wchar_t *characters) {
    // The copy is made before the old string is released, so the new text may be part of the old
    // one. The holder owns the copy afterwards.
    wchar_t *copy = mknewwstr(characters);
    relmem(holder);
    *holder = copy;
}
