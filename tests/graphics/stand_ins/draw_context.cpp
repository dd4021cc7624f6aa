// Stands in for whoever brings the calls of graphics/draw_context.h.
#include "graphics/draw_context.h"

#include <utility>

// One state for the whole program. The calls that take a window ignore it, so a colour set for one
// window is also read for every other.
static struct {
    int color = 2, text_color = 2, mode = draw_modes::copy, display_mode = 0, line_style = 0, notifies = 1;
    double line_width = 0;
} context;

// Reads the same field as get_color_, so both forms always agree.
[[gnu::weak]] int get_color() {
    return context.color;
}
[[gnu::weak]] int get_color_() {
    return context.color;
}
// Gives back the colour it replaces, so a caller can restore it. From the start, set_color(5)
// gives 2, and set_color(2) then gives 5.
[[gnu::weak]] int set_color(int color) {
    return std::exchange(context.color, color);
}
[[gnu::weak]] int set_color_(window_ref *, int color) {
    return std::exchange(context.color, color);
}
// Accepts every number, negative ones too, and the setters store them unchecked.
[[gnu::weak]] int is_valid_color(int) {
    return 1;
}
// The override is not kept. The getter goes on answering -1 and override_color_is_set 0, and
// drawing keeps the plain colour.
[[gnu::weak]] int set_override_color(int) {
    return 0;
}
[[gnu::weak]] int reset_override_color() {
    return 0;
}
[[gnu::weak]] int get_override_color() {
    return -1;
}
[[gnu::weak]] int override_color_is_set() {
    return 0;
}
[[gnu::weak]] int get_text_color() {
    return context.text_color;
}
[[gnu::weak]] int get_text_color_() {
    return context.text_color;
}
// Text has a field of its own, so changing it leaves the line colour alone.
[[gnu::weak]] int set_text_color(int color) {
    return std::exchange(context.text_color, color);
}
[[gnu::weak]] int set_text_color_(window_ref *, int color) {
    return std::exchange(context.text_color, color);
}
// Dropped like the override for lines, so get_text_color remains the one that counts.
[[gnu::weak]] int set_override_text_color(int) {
    return 0;
}
[[gnu::weak]] int reset_override_text_color() {
    return 0;
}
[[gnu::weak]] int get_override_text_color() {
    return -1;
}
[[gnu::weak]] int override_text_color_is_set() {
    return 0;
}
[[gnu::weak]] int get_draw_mode() {
    return context.mode;
}
// The mode before the change comes back, to be put in place again after drawing.
[[gnu::weak]] int draw_mode(int mode) {
    return std::exchange(context.mode, mode);
}
[[gnu::weak]] int draw_mode_(window_ref *, int mode) {
    return std::exchange(context.mode, mode);
}
// Does not touch the mode, and the -1 is not a mode to restore.
[[gnu::weak]] int set_override_drawmode(int) {
    return -1;
}
// No override was ever stored, so the mode in force is simply the current one.
[[gnu::weak]] int reset_override_drawmode() {
    return context.mode;
}
[[gnu::weak]] int kov_get_disp_mode() {
    return context.display_mode;
}
[[gnu::weak]] int kov_set_disp_mode(int mode) {
    return std::exchange(context.display_mode, mode);
}
// Type and style share one field. All three getters see what any of the setters wrote.
[[gnu::weak]] int get_line_type() {
    return context.line_style;
}
[[gnu::weak]] int get_line_style() {
    return context.line_style;
}
[[gnu::weak]] int kov_get_line_style() {
    return context.line_style;
}
[[gnu::weak]] int set_line_type(int style) {
    return std::exchange(context.line_style, style);
}
// Only the number is kept. The linestyle behind the pointer is neither read nor written.
[[gnu::weak]] int set_line_style(int style, linestyle *) {
    return std::exchange(context.line_style, style);
}
[[gnu::weak]] int kov_set_line_style(int style, linestyle *) {
    return std::exchange(context.line_style, style);
}
[[gnu::weak]] double get_line_width() {
    return context.line_width;
}
[[gnu::weak]] double kov_get_line_width() {
    return context.line_width;
}
// Hands back the old width, while set_line_width below changes the same field without an answer.
[[gnu::weak]] double kov_set_line_width(double width) {
    return std::exchange(context.line_width, width);
}
// Unlike set_color it returns nothing, so a caller who wants to restore the colour must read it
// beforehand.
[[gnu::weak]] void indep_set_color(window_ref *, int color) {
    context.color = color;
}
[[gnu::weak]] void indep_set_text_color(window_ref *, int color) {
    context.text_color = color;
}
[[gnu::weak]] void set_line_style_(window_ref *, int style, linestyle *) {
    context.line_style = style;
}
[[gnu::weak]] void set_line_width(window_ref *, double width) {
    context.line_width = width;
}
// The fields above are the only state, with no cached copy to invalidate or record.
[[gnu::weak]] void dl_record_gcontext_changes(window_ref *) {}
[[gnu::weak]] void invalidate_gc_attributes() {}
[[gnu::weak]] void invalidate_color() {}
[[gnu::weak]] void invalidate_disp_mode() {}
[[gnu::weak]] int get_notify_active() {
    return context.notifies;
}
// Starts as 1, and the old value comes back so that notices can be silenced for a while and then
// restored.
[[gnu::weak]] int set_notify_active(int on) {
    return std::exchange(context.notifies, on);
}
// Always 0, since none of the clipping setters below stores its argument.
[[gnu::weak]] int get_clipping() {
    return 0;
}
[[gnu::weak]] int set_clipping(int) {
    return 0;
}
[[gnu::weak]] int set_z_clipping(int) {
    return 0;
}
[[gnu::weak]] int enable_clipping(int) {
    return 0;
}
