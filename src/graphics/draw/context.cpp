#include "graphics/draw/context.h"

#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <utility>

namespace {

// Three things differ at times: the current value, the one that the device was sent last, and whether the device still
// has that.
template <class Value> struct attribute {
    Value current = -1, sent = -1;
    bool is_valid = false, is_pending = true;

    bool is(Value value) const { return is_valid && current == value; }
    Value change(Value value) { // without telling the device
        is_pending = value != sent;
        return std::exchange(current, value);
    }
    void was_sent(Value value) {
        current = sent = value;
        is_valid = true;
        is_pending = false;
    }
    void invalidate() {
        is_valid = false;
        is_pending = true;
    }
    void forget_sent() {
        sent = -1;
        is_pending = true;
    }
    bool waits() const { return is_pending && current >= 0; }
};

struct override_value {
    int value = -1, saved = -1;

    bool is_set() const { return value >= 0; }
};

struct {
    attribute<int> color, text_color, line_style;
    attribute<double> line_width;
    int draw_mode = draw_modes::copy;
    int display_mode = 0;
    bool display_mode_was_sent = false;
    int color_before_erasing = -1, text_color_before_erasing = -1;
    override_value color_override, text_color_override, draw_mode_override;
    int dash_mask = 0; // of the line style that was sent
    int veto = 0;
    int notifies = 1;
} context;

// The cell of a hook stays where it is, whatever is registered later.
template <class Value> void notify(const char *name, const hook_function *&cell, Value value) {
    context.veto = 0;
    if (!cell) cell = kovdev_notify_func_ptr(name, nullptr);
    if (context.notifies && cell && *cell) context.veto = hook_as<int(Value)>(*cell)(value);
}

// While things are erased, everything is drawn in the colour of the background.
int color_to_use(int color) {
    return context.draw_mode == draw_modes::erase ? color_background : color;
}

} // namespace

// Colours.

int get_color() {
    return context.color_override.is_set() ? context.color_override.value : context.color.current;
}
int get_color_() {
    return get_color();
}

int set_color(int color) {
    return context.color.is(color) ? color : set_color_(get_current_window_address(), color);
}

int set_color_(window_ref *window, int color) {
    static const hook_function *hook;
    if (context.color_override.is_set()) return context.color_override.value;
    notify("graphics_set_color", hook, color);
    if (context.color.is(color)) return color;
    const int used = color_to_use(color), old = context.color.current;
    if (context.color.is_valid) {
        kov_dl_record_item(window, dl_color, &used);
        context.color.change(used);
    } else {
        indep_set_color(window, used);
    }
    return old;
}

void indep_set_color(window_ref *window, int color) {
    context.color.was_sent(color);
    kov_dl_record_item(window, dl_color, &color);
    if (!context.veto) draw_on_device<&graph_fns::set_color>(drawing_window(window), color);
}

int is_valid_color(int color) {
    return is_true_color(color) || (color >= 0 && color < base_color_count);
}

int set_override_color(int color) {
    context.color_override.saved = get_color();
    set_color(color);
    return std::exchange(context.color_override.value, color);
}
int reset_override_color() {
    context.color_override.value = -1;
    return set_color(context.color_override.saved);
}
int get_override_color() {
    return context.color_override.value;
}
int override_color_is_set() {
    return context.color_override.is_set();
}

int get_text_color() {
    return context.text_color.current;
}
int get_text_color_() {
    return context.text_color.current;
}
int text_color_in_use() {
    return context.text_color.current < 0 ? int{color_letter} : context.text_color.current;
}

int set_text_color(int color) {
    return context.text_color.is(color) ? color : set_text_color_(get_current_window_address(), color);
}

int set_text_color_(window_ref *window, int color) {
    if (context.text_color_override.is_set()) return context.text_color_override.value;
    if (context.text_color.is(color)) return color;
    const int used = color_to_use(color), old = context.text_color.current;
    if (context.text_color.is_valid) {
        kov_dl_record_item(window, dl_textcolor, &used);
        context.text_color.change(used);
    } else {
        indep_set_text_color(window, used);
    }
    return old;
}

void indep_set_text_color(window_ref *window, int color) {
    context.text_color.was_sent(color);
    kov_dl_record_item(window, dl_textcolor, &color);
    draw_on_device<&graph_fns::set_text_color>(drawing_window(window), color);
}

int set_override_text_color(int color) {
    context.text_color_override.saved = get_text_color();
    set_text_color(color);
    return std::exchange(context.text_color_override.value, color);
}
int reset_override_text_color() {
    context.text_color_override.value = -1;
    return set_text_color(context.text_color_override.saved);
}
int get_override_text_color() {
    return context.text_color_override.value;
}
int override_text_color_is_set() {
    return context.text_color_override.is_set();
}

// Modes.

int get_draw_mode() {
    return context.draw_mode;
}
int draw_mode(int mode) {
    return draw_mode_(get_current_window_address(), mode);
}

// Things are erased in the colour of the background. Devices see to that by themselves, but what is only recorded needs
// it, too.
static void use_colors_of_mode(window_ref *window, bool erases) {
    const int color = erases ? int{color_background} : context.color_before_erasing;
    if (!context.color.is(color)) set_color_(window, color);
    set_text_color_(window, erases ? int{color_background} : context.text_color_before_erasing);
}

int draw_mode_(window_ref *window, int mode) {
    const int old = std::exchange(context.draw_mode, mode);
    const bool erases = mode == draw_modes::erase, has_erased = old == draw_modes::erase;
    if (erases && !has_erased) { // before the first colours, things are drawn in these two
        context.color_before_erasing = context.color.current < 0 ? int{color_geometry} : context.color.current;
        context.text_color_before_erasing = text_color_in_use();
    }
    kov_dl_record_item(window, dl_drawmode, &mode);
    invalidate_color();
    const int overriding = context.draw_mode_override.value;
    draw_on_device<&graph_fns::draw_mode>(drawing_window(window), overriding == -1 ? mode : overriding);
    if (erases != has_erased) use_colors_of_mode(window, erases);
    return old;
}

int set_override_drawmode(int mode) {
    context.draw_mode_override.saved = context.draw_mode;
    draw_mode(mode);
    return std::exchange(context.draw_mode_override.value, mode);
}
int reset_override_drawmode() {
    context.draw_mode_override.value = -1;
    return draw_mode(context.draw_mode_override.saved);
}

int kov_get_disp_mode() {
    return context.display_mode;
}
int kov_set_disp_mode(int mode) {
    if (mode == context.display_mode && context.display_mode_was_sent) return mode;
    graph_window *const window = get_current_window_address();
    invalidate_color();
    kov_dl_record_item(window, dl_disp_mode, &mode);
    draw_on_device<&graph_fns::set_disp_mode>(window, mode);
    context.display_mode_was_sent = draws_on_device(window);
    return std::exchange(context.display_mode, mode);
}

// Line styles.

int get_line_type() {
    return context.line_style.current;
}
int get_line_style() {
    return context.line_style.current;
}
int kov_get_line_style() {
    return context.line_style.current;
}
int set_line_type(int style) {
    return set_line_style(style, nullptr);
}
int kov_set_line_style(int style, linestyle *info) {
    return set_line_style(style, info);
}

int set_line_style(int style, linestyle *info) {
    static const hook_function *hook;
    notify("graphics_set_line_style", hook, style);
    const int old = context.line_style.current;
    const linestyle *const record = get_linestyle_structure(style);
    if (!record) return old;
    if (context.line_style.is(style)) {
        if (info) copy_linestyle_info(record, info);
    } else if (context.line_style.is_valid) {
        kov_dl_record_item(get_current_window_address(), dl_linetype, &record->id);
        context.line_style.change(style);
    } else {
        set_line_style_(get_current_window_address(), style, info);
    }
    return old;
}

// The device gets the dashes in pixels. Those of DOTFONT don't grow when the window zooms.
void set_line_style_(window_ref *ref, int style, linestyle *info) {
    graph_window *const window = drawing_window(ref);
    const linestyle *const record = get_linestyle_structure(style);
    if (!record || !window) return;
    kov_dl_record_item(window, dl_linetype, &record->id);

    const double *const matrix = record->id == DOTFONT ? window->pixel : window->pan_zoom_pixel;
    const double scale = matrix[0] * (record->apply_scale ? window->line_style_scale : 1);
    double dashes[most_dashes];
    linestyle in_pixels = *record;
    in_pixels.dash_count = std::clamp(record->dash_count, 0, most_dashes);
    in_pixels.dash_offset *= scale;
    in_pixels.dashes = in_pixels.dash_count ? dashes : nullptr;
    std::transform(record->dashes, record->dashes + in_pixels.dash_count, dashes,
                   [scale](double length) { return length * scale; });
    if (!context.veto) draw_on_device<&graph_fns::set_gc_value>(window, 2, &in_pixels, nullptr);

    if (info) copy_linestyle_info(record, info);
    context.dash_mask = record->adaptive_mask;
    context.line_style.was_sent(style);
}

solid_lines::solid_lines(graph_window *window) : style(context.line_style.current) {
    set_line_style_(window, SOLIDFONT, nullptr);
    context.dash_mask = 0; // whatever somebody has made of that style
}
solid_lines::~solid_lines() {
    context.line_style.change(style);
}

// Line widths.

double get_line_width() {
    return context.line_width.current;
}
double kov_get_line_width() {
    return context.line_width.current;
}

double kov_set_line_width(double width) {
    static const hook_function *hook;
    notify("graphics_set_line_width", hook, width);
    const double old = context.line_width.current;
    if (context.line_width.is(width)) return old;
    if (context.line_width.is_valid) {
        kov_dl_record_item(get_current_window_address(), dl_linewidth, &width);
        context.line_width.change(width);
    } else {
        set_line_width(get_current_window_address(), width);
    }
    return old;
}

void set_line_width(window_ref *ref, double width) {
    graph_window *const window = drawing_window(ref);
    if (!window) return;
    context.line_width.was_sent(width);
    kov_dl_record_item(window, dl_linewidth, &width);
    const double *const matrix = window->pan_zoom_pixel;
    const line_width_record record = {.width = width * matrix[0],
                                      .end = {width * matrix[0] + matrix[12], matrix[13], matrix[14]},
                                      .start = {matrix[12], matrix[13], matrix[14]}};
    if (!context.veto) draw_on_device<&graph_fns::set_gc_value>(window, 3, nullptr, &record);
}

// What waits.

void send_color(graph_window *window) {
    if (context.color.waits()) indep_set_color(window, context.color.current);
}
void send_text_color(graph_window *window) {
    if (context.text_color.waits()) indep_set_text_color(window, context.text_color.current);
}

int send_line_attributes(graph_window *window) {
    send_color(window);
    if (context.line_style.waits()) set_line_style_(window, context.line_style.current, nullptr);
    if (context.line_width.waits()) set_line_width(window, context.line_width.current);
    return context.dash_mask;
}

void dl_record_gcontext_changes(window_ref *window) {
    send_color(drawing_window(window));
    send_text_color(drawing_window(window));
    send_line_attributes(drawing_window(window));
}

void invalidate_gc_attributes() {
    invalidate_color();
    invalidate_line_style();
    context.line_width.invalidate();
}
void invalidate_line_style() {
    context.line_style.invalidate();
}
void invalidate_color() {
    context.color.invalidate();
    context.text_color.invalidate();
}
void resend_sizes_of_lines() {
    const linestyle *const style = get_linestyle_structure(context.line_style.sent);
    if (style && style->dash_count > 0) context.line_style.forget_sent();
    if (context.line_width.sent > 0) context.line_width.forget_sent();
}
void invalidate_disp_mode() {
    context.display_mode_was_sent = false;
}

kept_attributes::kept_attributes()
    : color(get_color()), text_color(get_text_color()), style(get_line_style()), width(get_line_width()),
      mode(get_draw_mode()), display_mode(kov_get_disp_mode()), color_before_erasing(context.color_before_erasing),
      text_color_before_erasing(context.text_color_before_erasing) {
    invalidate_gc_attributes();
}
kept_attributes::~kept_attributes() {
    invalidate_gc_attributes();
    draw_mode(mode);
    kov_set_disp_mode(display_mode);
    if (color >= 0) set_color(color); // they may not have been set yet
    if (text_color >= 0) set_text_color(text_color);
    if (style >= 0) set_line_type(style);
    if (width >= 0) kov_set_line_width(width);
    context.color_before_erasing = color_before_erasing;
    context.text_color_before_erasing = text_color_before_erasing;
}

int get_notify_active() {
    return context.notifies;
}
int set_notify_active(int on) {
    return std::exchange(context.notifies, on);
}
void forget_veto() {
    context.veto = 0;
}

// Clipping. A window clips while one of the two switches is on.

int get_clipping() {
    return get_2d_clip_status();
}
int set_clipping(int on) {
    enable_clipping(on == 1 ? 1 : get_z_clip_status());
    return set_2d_clip(on);
}
int set_z_clipping(int on) {
    enable_clipping(on == 1 ? 1 : get_2d_clip_status());
    return set_z_clip(on);
}
int enable_clipping(int on) {
    return std::exchange(get_current_window_address()->clips, on);
}
