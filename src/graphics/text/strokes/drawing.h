// Draws texts that are laid out into the current window.
#pragma once
#include "geometry/entity.h"
#include "graphics/stroke_text.h"

// With their own parameters, or the window's. 0, or 9 without a font; the last one has said so then.
constexpr int text_without_font = 9;
int draw_stroke_text(const stroke_text_entry &layout, int how);
int stroke_string(const vector position, const wchar_t *characters, int how, int mirrored);

struct string_style { // values that make no readable text stand for the window's
    int font_id = 0;
    double height = -1, rotation_angle = 0, slant_angle = 0, width_factor = -1, thickness = 0;
    int underline = 0, mirrored = 0;
};
int stroke_string_from_parms(const wchar_t *characters, const vector position, const string_style &style, int how);

// Texts that would be lower than this many pixels are drawn as their boxes. Answers the height before; negative heights
// change nothing.
double set_min_stroke_height(double height);
