/*
 * A text on its way to the screen is offered around first. xdisplay_string lets the list of
 * collected texts take it, then a display function of the application, and draws it through the
 * graphics interface or as strokes when both answer 0. Collected texts are kept as text entities,
 * with heights from strings divided by the application's scale. kovgr_put_text goes another way:
 * it draws with attributes that the application has set, or else those of the default style, and
 * offers the text to nobody. The list, its switch and these attributes are shared by all callers.
 */
#include "graphics/text/strokes/capture.h"

#include "base/text_conversions.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/text/strokes/conversions.h"
#include "graphics/text/strokes/defaults.h"
#include "graphics/text/strokes/drawing.h"
#include "graphics/text/strokes/layout.h"
#include "graphics/text/strokes/parameters.h"
#include "graphics/toolkit.h"
#include "graphics/windows.h"
#include "math/vectors.h"

#include <optional>
#include <utility>

constexpr int text_entity_type = 6;
constexpr int entity_of_unknown_text = 2048;

// Collecting texts

static std::deque<captured_text> captured;
// Both capture functions check this themselves, so a caller can offer a text without asking first
// and go by the answer.
static int captures;

int capturing_text() {
    return captures;
}
int set_text_capture(int on) {
    return std::exchange(captures, on);
}
const std::deque<captured_text> &get_captured_text() {
    return captured;
}
void clear_captured_text() {
    captured.clear();
}

// The result is 1 if the call leaves its output alone. With a height of 1 this gives the factor by
// which the capture functions divide.
static double height_for_applications(double height) {
    double out = 1;
    bound::scale_text_hgt(height, &out, entity_of_unknown_text);
    return out;
}

int capture_text(const text *record, int how) {
    if (!captures) return 0;
    captured_text &taken = captured.emplace_back(*record, how, get_text_color());
    // The copy would otherwise still point to the neighbours of its entity, and these may be gone
    // while the list lives on.
    taken.record.next = taken.record.prev = nullptr;
    // An unset height is replaced by what the application makes of it, divided by its factor: if
    // unset gives 6 and 1 gives 2, the record gets 3. With a factor of 0 it gets 1.
    if (record->height == text_value_unset) {
        const double unit = height_for_applications(1);
        taken.record.height = unit != 0 ? height_for_applications(text_value_unset) / unit : 1;
    }
    return 1;
}

// Slant and font aren't kept. They are parameters so that xdisplay_string can offer a text here
// and to kov_user_text_display with the same arguments.
int capture_text_string(const vector position, const wchar_t *characters, double height, double rotation, double,
                        double width_factor, int, int how) {
    if (!captures) return 0;
    text &record = captured.emplace_back(text{}, how, get_text_color()).record;
    record.value_b = -1;
    bound::set_text_model(&record, 0);
    record.type = text_entity_type;
    cut_text(wide_destination(record.text), characters);
    copy_vector(position, record.position);
    // Scaling the record by the same factor later gives the drawn height again: with a factor of
    // 2, a height of 5 is stored as 2.5. A factor of 0 leaves the height as it came.
    const double unit = height_for_applications(1);
    record.height = unit != 0 ? height / unit : height;
    record.rotation_angle = rotation;
    record.width_factor = width_factor;
    return 1;
}

// Applications that draw texts themselves

int kov_user_text_display(const vector position, const wchar_t *characters, double height, double rotation,
                          double slant, double width_factor, int font_id, int how) {
    using attribute_function = int(const text_attributes *, double height, double rotation);
    using display_function = int(const double *position, const wchar_t *characters, int drawing_mode, double height,
                                 double rotation, double slant, double width_factor, int slot);
    if (in_user_graphic_display()) return 0;
    int slot;
    get_actual_font_id(font_id, &slot);
    // The notice goes out before a display function is looked up, so it is sent even when there is
    // none and the text is drawn by xdisplay_string.
    if (const hook_function *tell = kovdev_notify_func_ptr("graphics_set_text_attribute", "begin"); tell && *tell) {
        // The values stand in the order of the struct's fields, with the width factor before the
        // angles, unlike the parameters above.
        const text_attributes attributes{slot, height, width_factor, rotation, slant};
        hook_as<attribute_function> (*tell)(&attributes, height, rotation);
    }
    hook_function *display = nullptr;
    if (!get_user_display_func(text_entity_type, 1, &display) || !display || !*display) return 0;
    int colors[2];
    // The display function may change the colors; they are put back so that later drawing isn't
    // affected.
    save_user_set_param(colors);
    const int drawn = hook_as<display_function>(*display)(position, characters, get_user_drawing_mode(how), height,
                                                          rotation, slant, width_factor, slot);
    restore_user_set_param(colors);
    return drawn;
}

// The lookup takes 0 here and 1 for the display function. The argument comes back unchanged,
// whether or not a function was called.
int kov_user_text_display_end(int value) {
    hook_function *done = nullptr;
    if (get_user_display_func(text_entity_type, 0, &done) && done && *done) (*done)();
    return value;
}

void xdisplay_string(const vector position, const wchar_t *characters, int how) {
    kov_text record;
    kov_text_init(current_text_window().window, &record, position, characters);
    const auto offer = [&](auto take) {
        return take(position, characters, record.height, record.rotation_angle, record.slant_angle, record.width_factor,
                    record.font_id, how);
    };
    // The order counts, as the first taker ends the search: a collected text doesn't reach the
    // application, and a text taken by either skips the drawing and the end call below.
    if (offer(capture_text_string) || offer(kov_user_text_display)) return;
    if (default_interface_mode())
        bound::kovintf_text(&record);
    else if (stroke_string(position, characters, how, 0) == text_without_font)
        msg_put("Text font file not found.");
    kov_user_text_display_end(0);
}

// Texts of applications

static std::optional<text_attributes> attributes_of_user;

// The attributes are copied, so the caller's struct may go away after the call.
void kov_set_text_attributes(const text_attributes *attributes) {
    if (attributes)
        attributes_of_user = *attributes;
    else
        attributes_of_user.reset();
}

int kov_get_text_attributes(text_attributes *out) {
    if (!out) return 0;
    const text_style &style = default_stroke_params().style;
    *out = attributes_of_user.value_or(
        text_attributes{style.slot, style.height, style.width_factor, style.rotation_angle, style.slant_angle});
    return 1;
}

void kovgr_put_text(const vector position, const wchar_t *characters) {
    text_attributes attributes;
    kov_get_text_attributes(&attributes);
    // The text is put into the plane z = 0, whatever z the caller gives.
    const vector in_plane{position[0], position[1], 0};
    const int how = get_draw_mode() == draw_modes::invert ? text_drawing::background : text_drawing::normal;
    xdisplay_text_from_params(characters, in_plane, attributes, how);
}

int xdisplay_text_from_params(const wchar_t *characters, const vector position, const text_attributes &attributes,
                              int how) {
    const stroke_font &font = font_in_slot(attributes.slot);
    if (!font.is_loaded()) return font_not_found;
    // This is a copy, so the attributes set below don't change the default style for other texts.
    text_style style = default_stroke_params().style;
    if (style.interface_mode) {
        const int reference = next_font_ref_id(); // which the application can ask about meanwhile
        // The interface gets the font by a reference number, not by its slot. The number has to
        // stay assigned until kovintf_text is done, hence the release after it.
        assign_font_ref_id(font.name.c_str(), reference);
        kov_text record;
        kov_text_from_values(&record, position[0], position[1], characters, attributes.height,
                             attributes.rotation_angle, attributes.slant_angle, attributes.width_factor, 0, reference,
                             0);
        bound::kovintf_text(&record);
        release_font_ref_id(font.name.c_str(), reference);
        return 0;
    }
    style.slot = attributes.slot;
    style.height = attributes.height;
    style.width_factor = attributes.width_factor;
    style.rotation_angle = attributes.rotation_angle;
    style.slant_angle = attributes.slant_angle;
    draw_stroke_text(lay_out_text(characters, position, choose_stroke_params_for(style), false), how);
    return 0;
}

int kovgr_get_font_id(const wchar_t *index_name) {
    int slot;
    // The slot is read only after font_ok, as it has no value of its own before the call.
    return get_font_actual_id(index_name, &slot) == font_ok ? slot : -1;
}

int kovgr_get_font_name(int slot, wchar_t *name) {
    const stroke_font &font = font_in_slot(slot);
    store_text(wide_destination(name, 81), font.name);
    return font.is_loaded();
}

int kovgr_get_default_font_id() {
    return get_def_font_actual_id();
}
