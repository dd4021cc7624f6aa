// Text drawn with strokes: each character is a few polylines of a font, so texts turn, slant and zoom with the model.
// The message window, the help window and text windows draw with the fonts of the window system instead.
//
// Texts are drawn in the current window, and what they don't say themselves comes from its text_params. Angles are in
// degrees. Characters are wide text of at most 80; between the codes 1 and 2 they stand for symbols.
//
// The sources stand in text/strokes/.
#pragma once
#include "graphics/window_parts.h"
#include "math/math_types.h"

struct sketched_text;
struct stroke_params;
struct text; // geometry/entity.h
struct text_ref_list;
struct window_ref;

// How a text is drawn.
namespace text_drawing {
constexpr int normal = 8;
constexpr int erase = 0x10;
constexpr int background = 0x40; // in draw mode 0, and without clearing what is behind it
} // namespace text_drawing

// A text that says everything about itself, for applications that draw texts on their own.
struct kov_text {
    int font_id;
    vector position; // the start of the baseline
    double height;   // as it is drawn, zoom included
    double rotation_angle, slant_angle;
    double width_factor;
    double thickness;
    vector underline_start, underline_end; // zeros without an underline
    int underline;
    wchar_t text[81];
    int mirrored;
};

// Where a text lies. The corners begin at the bottom left and run counter-clockwise.
struct stroke_text_entry {
    vector origin;
    double box_height, cap_height;
    vector corners[4];
    vector end; // where the next text would begin
    vector baseline[2];
    vector top_line[2];
    vector background[4]; // what is cleared behind it
    double thickness;
    const wchar_t *codes; // belong to the text
    int check;            // 1 when `culled` is wanted
    int culled;           // 1 when nothing of it is in the window
    int key;              // tells whether the text has changed since; 0 never fits
    stroke_params *parameters;
};

// --- fonts; fonts.cpp ---
// 0, or -1 when there is no font and so no text; what went wrong is printed.
int load_std_fonts();

// Sketched texts bring a font of their own: their font id means it from the first call to the second, which takes the
// name that the first has stored (81 characters). The first answers 0, else that font was not loaded.
int load_skettxt_font(const sketched_text *sketch, wchar_t *saved_name);
int restore_font_after_skettxt(const sketched_text *sketch, const wchar_t *saved_name);

// --- settings; defaults.cpp ---
// Whether a window draws its texts with strokes, and whether these keep their size when the window is zoomed.
int stroke_use(window_ref *window);
int text_is_zoom_invariant(window_ref *window);

// The default parameters. A new window gets them with the first call; after its zoom or size has changed, and when it
// is entered, the second adapts the tables from which texts are drawn. The third also says how the window treats pan
// and zoom (zoom_mode), for display lists that play with another one.
void set_default_text_params(window_ref *window);
void update_stroke_text_tables(window_ref *window);
void dl_update_stroke_text_tables(window_ref *window, int zoom_mode);
int set_def_text_intf_mode(int mode); // answers the mode before
void get_default_text_params(int *slot, double *height, double *rotation, double *slant, double *width_factor,
                             int *interface_mode); // addresses may be null

// --- drawing; drawing.cpp, capture.cpp ---
// Strings take the default parameters, at a position in view coordinates. The second is for display lists that play
// with another zoom_mode than the window has; 0, or 9 without a font.
void xdisplay_string(const vector position, const wchar_t *characters, int how);
int dl_stroke_string(const vector position, const wchar_t *characters, int how, int mirrored, int ignores_zoom);

// Text entities. While a display list is recorded the first only records the text; the list then plays it with the
// second, with the layout that was recorded.
void stroke_text_entity(text *record, int how);
void pre_calc_stroke_text_entity(text *record, stroke_text_entry *layout, int how);

// --- places and sizes; layout.cpp, measures.cpp ---
// Where a text lies, from the cache of the current window: valid until the next call. interface_mode is that of the
// default parameters.
stroke_text_entry *check_set_stroke_text_params(text *record, int interface_mode, int may_mirror);

// Sizes, in model units. Each address may be null; top is the distance from the baseline to the line above the text.
double get_string_length(const wchar_t *characters);
double get_string_height();
double get_stroke_char_pitch();
int get_text_entity_params(text *record, double *top, double *pitch, double *cap_height, double *length);

// The strokes of a text as polylines: growable arrays of points, in one of strokes for each character, in one of all
// characters. The collector may be null at first, and is freed with or without the outermost array. 0, or 9 without a
// font.
using text_strokes = vector ***;
int get_text_strokes(text *record, text_strokes *collector);
void put_text_strokes(window_ref *window, const text_strokes *collector);
void free_text_strokes(text_strokes *collector, int outer_array_too);

// --- texts on their way to applications and exports; capture.cpp, conversions.cpp ---
// capture_text answers 1 when texts are collected at the moment, and kov_user_text_display not 0 when the application
// has drawn the text; both times nothing is left to be drawn. Once a text that was offered to the application is done,
// kov_user_text_display_end tells it so.
int capture_text(const text *record, int how);
int kov_user_text_display(const vector position, const wchar_t *characters, double height, double rotation,
                          double slant, double width_factor, int font_id, int how);
int kov_user_text_display_end(int value);

void kov_text_from_values(kov_text *out, double x, double y, const wchar_t *characters, double height, double rotation,
                          double slant, double width_factor, double thickness, int font_id, int mirrored);
void text_to_kov_text(window_ref *window, text *record, kov_text *out);
void dl_text_to_kov_text(window_ref *window, text *record, kov_text *out); // for a display list that is played

// --- texts that are kept; layout.cpp, conversions.cpp ---
// The texts that a window has laid out; null is none.
void release_text_ref_list(text_ref_list *list);

// Keeps a copy of a text in place of the one that the holder had.
void save_db_string(wchar_t **holder, const wchar_t *characters);
