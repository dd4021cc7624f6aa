// How texts are drawn, turned into tables: how far each unit of a font's grid reaches on the device, already turned,
// slanted, mirrored and scaled. Placing a point of a character then takes two look-ups and no multiplication.
//
// There are two sets of tables. One holds what the current window's defaults say, the other what the last text said
// that differs from them; so a picture with many texts of one kind makes its tables once.
#pragma once
#include "graphics/text/strokes/fonts.h"

struct graph_window;
struct text;

// The window that texts are drawn in. Its scale is that against the base window, and of its zoom.
struct stroke_window {
    graph_window *window = nullptr;
    double scale = 1, zoom_scale = 1;
    bool keeps_size = false;   // texts don't grow with the model
    bool ignores_zoom = false; // of its matrices, only the pixel matrix counts
};
const stroke_window &current_text_window();
void set_current_text_window(const stroke_window &window);

struct text_style {
    int slot = 0;
    double height = 0;
    double width_factor = 0;
    double rotation_angle = 0, slant_angle = 0; // in degrees
    int interface_mode = 0;                     // not 0: points stay in model coordinates
    bool keeps_size = false;
    bool mirrored = false;
};
bool same_style(const text_style &a, const text_style &b); // but for differences that nobody sees

using device_pair = float __attribute__((vector_size(8))); // x and y, added at once

// Of one codeset: where each unit of width and of height leads on the device. Pixels need no doubles.
struct stroke_table {
    device_pair from_x[font_grid], from_y[font_grid]; // y counts from the baseline
    double width_x, width_y, height_x, height_y;      // the steps of one unit
    double unit_width, unit_height;                   // the same lengths in the model
};

struct stroke_params {
    text_style style;
    double along[2], up[2]; // in the model: the way of the baseline, and that of an upright stroke of unit height
    double scale_x = 1, scale_y = 1, offset_x = 0, offset_y = 0; // from the model to the device
    double string_height = 0, pitch = 0;                         // of a blank, in model units

    // The font's own codesets, then those of the default font, from which come the codes beyond them.
    struct codeset {
        std::shared_ptr<const font_characters> characters; // null when it isn't loaded
        stroke_table table;
    };
    codeset own[font_codesets], substitute[font_codesets];
    int substitute_slot = 0;

    void to_device(const double *point, double *out) const {
        out[0] = point[0] * scale_x + offset_x;
        out[1] = point[1] * scale_y + offset_y;
    }
};
void build_stroke_tables(stroke_params *parameters);

stroke_params &default_stroke_params();
inline int default_interface_mode() {
    return default_stroke_params().style.interface_mode;
}

// The set with which a text is drawn: the defaults when they fit, else the other one, which is made to fit.
stroke_params *choose_stroke_params(const text *record, int interface_mode, bool may_mirror);
stroke_params *choose_stroke_params_for(const text_style &style);
text_style style_of_text(const text *record, int interface_mode, bool may_mirror);

// One character of a text after the other. The codes 1 and 2, which turn to the symbols and back, are no characters.
struct placed_character {
    const stroke_params::codeset *codeset;
    const glyph *shape; // null: there is no such character, only its room
    int advance;        // in units of the grid
};
class text_characters {
public:
    text_characters(const stroke_params &parameters, const wchar_t *codes) : parameters(parameters), next_code(codes) {}
    bool next(placed_character *out) {
        const stroke_params::codeset &letters = parameters.own[0];
        const bool is_letter = *next_code >= L' ' && *next_code < 0x80 && !symbols;
        const glyph *shape = is_letter && letters.characters ? letters.characters->find(*next_code) : nullptr;
        if (!shape) return next_of_any(out);
        *out = {&letters, shape, shape->advance};
        ++next_code;
        return true;
    }

private:
    bool next_of_any(placed_character *out);

    const stroke_params &parameters;
    const wchar_t *next_code;
    bool symbols = false;
};
