// The drawing context: the one set of attributes with which everything is drawn, in all windows: colour, text colour,
// draw mode, display mode, line style and line width.
//
// Setting an attribute that the device has already had costs nothing: the change waits until something is drawn with
// it. Setters answer the old value. Those with an underscore take the window, the others work on the current one.
// The source is draw/context.cpp.
#pragma once

struct linestyle;
struct window_ref;

// Colours: indices of the colour map, or words with red, green and blue (colours.h). While an override is set, colours
// can't be changed, and get_color answers it; overrides don't nest.
int get_color();
int get_color_();
int set_color(int color);
int set_color_(window_ref *window, int color);
int is_valid_color(int color);
int set_override_color(int color);
int reset_override_color();
int get_override_color(); // -1 for none
int override_color_is_set();

int get_text_color();
int get_text_color_();
int text_color_in_use(); // also while nobody has chosen one: then it is that of the device's own texts
int set_text_color(int color);
int set_text_color_(window_ref *window, int color);
int set_override_text_color(int color);
int reset_override_text_color();
int get_override_text_color();
int override_text_color_is_set();

// How pixels are put. The erasing mode draws everything in the colour of the background.
namespace draw_modes {
constexpr int invert = 0; // drawing twice restores what was there
constexpr int copy = 1;
constexpr int erase = 3;
} // namespace draw_modes
int get_draw_mode();
int draw_mode(int mode);
int draw_mode_(window_ref *window, int mode);
int set_override_drawmode(int mode);
int reset_override_drawmode();

// Not 0: what is drawn is dimmed or shaded, whatever its colour.
int kov_get_disp_mode();
int kov_set_disp_mode(int mode);

// Line styles, by their reference ids (line_styles.h). The current style is copied to info, which may be null.
int get_line_type();
int get_line_style();
int kov_get_line_style();
int set_line_type(int style);
int set_line_style(int style, linestyle *info);
int kov_set_line_style(int style, linestyle *info);

// Line widths, in model units; 0 for the thinnest line.
double get_line_width();
double kov_get_line_width();
double kov_set_line_width(double width);

// These send an attribute to the device at once.
void indep_set_color(window_ref *window, int color);
void indep_set_text_color(window_ref *window, int color);
void set_line_style_(window_ref *window, int style, linestyle *info);
void set_line_width(window_ref *window, double width);
void dl_record_gcontext_changes(window_ref *window); // all that wait

// The device may no longer have what it was sent: the next setting of each attribute, or of both colours, or of the
// display mode, is sent again.
void invalidate_gc_attributes();
void invalidate_color();
void invalidate_disp_mode();
void resend_sizes_of_lines(); // the window has zoomed: widths and dashes have others in pixels

// All attributes come back at the end of this object. Meanwhile the device is sent what is set, whatever it has.
class kept_attributes {
public:
    kept_attributes();
    ~kept_attributes();
    kept_attributes(const kept_attributes &) = delete;

private:
    const int color, text_color, style;
    const double width;
    const int mode, display_mode;
    const int color_before_erasing, text_color_before_erasing;
};

// Whether the functions that applications register for changes of attributes are called.
int get_notify_active();
int set_notify_active(int on);

// Clipping of the current window to a rectangle or to boundaries, and to z planes. clip.h holds what is clipped to.
int get_clipping();
int set_clipping(int on);
int set_z_clipping(int on);

// Whether drawing calls of the current window clip at all. Who draws what is clipped already turns it off meanwhile.
int enable_clipping(int on);
