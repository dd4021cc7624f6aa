// Stands in for whoever brings the calls of graphics/stroke_text.h.
#include "graphics/stroke_text.h"
#include "base/memory_blocks.h"
#include "base/wide_strings.h"
#include "geometry/entity.h"

#include <cwchar>

// Gives stroke text fixed measures in place of real fonts: every character is 8 wide and 10 high,
// whatever the text record or font says. The length and entity calls derive their answers from
// get_stroke_char_pitch and get_string_height, so replacing either of those changes the others
// too. Drawing, stroke extraction and capture do nothing and report 0, while a few calls do fill
// in the records or strings they are given.
[[gnu::weak]] int load_std_fonts() {
    return 0;
}
[[gnu::weak]] int load_skettxt_font(const sketched_text *, wchar_t *saved_name) {
    *saved_name = 0;
    return 0;
}
[[gnu::weak]] int restore_font_after_skettxt(const sketched_text *, const wchar_t *) {
    return 0;
}
[[gnu::weak]] int stroke_use(window_ref *) {
    return 1;
}
[[gnu::weak]] int text_is_zoom_invariant(window_ref *) {
    return 0;
}
[[gnu::weak]] void set_default_text_params(window_ref *) {}
[[gnu::weak]] void update_stroke_text_tables(window_ref *) {}
[[gnu::weak]] void dl_update_stroke_text_tables(window_ref *, int) {}
[[gnu::weak]] int set_def_text_intf_mode(int) {
    return 0;
}
// Each output pointer may be null, in which case that value is skipped. The height comes from
// get_string_height, so it agrees with what the measuring calls report.
[[gnu::weak]] void get_default_text_params(int *slot, double *height, double *rotation, double *slant,
                                           double *width_factor, int *interface_mode) {
    if (slot) *slot = 0;
    if (height) *height = get_string_height();
    if (rotation) *rotation = 0;
    if (slant) *slant = 0;
    if (width_factor) *width_factor = 0.8;
    if (interface_mode) *interface_mode = 0;
}
[[gnu::weak]] void xdisplay_string(const vector, const wchar_t *, int) {}
[[gnu::weak]] int dl_stroke_string(const vector, const wchar_t *, int, int, int) {
    return 0;
}
[[gnu::weak]] void stroke_text_entity(text *, int) {}
[[gnu::weak]] void pre_calc_stroke_text_entity(text *, stroke_text_entry *, int) {}
[[gnu::weak]] stroke_text_entry *check_set_stroke_text_params(text *record, int, int) {
    // One static entry serves every call, so the returned pointer is good only until the next call
    // overwrites it. Callers must not free it, nor hold two results at once.
    static stroke_text_entry entry;
    // Clearing first keeps values from the previous record out of the fields that are not set
    // below.
    entry = {};
    copy_vector(record->position, entry.origin);
    entry.codes = record->text;
    return &entry;
}
[[gnu::weak]] double get_string_length(const wchar_t *characters) {
    // Length is the character count times the pitch, with no gap taken off after the last
    // character: 5 characters give 5 * 8 = 40, and an empty string gives 0. The string must be
    // terminated and not null.
    return static_cast<double>(std::wcslen(characters)) * get_stroke_char_pitch();
}
[[gnu::weak]] double get_string_height() {
    return 10;
}
[[gnu::weak]] double get_stroke_char_pitch() {
    return 8;
}
// The outputs are optional one by one, but record is read whenever length is wanted. A record with
// the text "abc" gives a top and cap height of 10, a pitch of 8 and a length of 24.
[[gnu::weak]] int get_text_entity_params(text *record, double *top, double *pitch, double *cap_height, double *length) {
    const double pitch_of_all = get_stroke_char_pitch();
    if (top) *top = get_string_height();
    if (pitch) *pitch = pitch_of_all;
    if (cap_height) *cap_height = get_string_height();
    if (length) *length = get_string_length(record->text);
    return 0;
}
// The strokes record is not written, so a caller must not read results from it after the 0.
[[gnu::weak]] int get_text_strokes(text *, text_strokes *) {
    return 0;
}
[[gnu::weak]] void put_text_strokes(window_ref *, const text_strokes *) {}
[[gnu::weak]] void free_text_strokes(text_strokes *, int) {}
[[gnu::weak]] int capture_text(const text *, int) {
    return 0;
}
[[gnu::weak]] int kov_user_text_display(const vector, const wchar_t *, double, double, double, double, int, int) {
    return 0;
}
[[gnu::weak]] int kov_user_text_display_end(int value) {
    return value;
}
[[gnu::weak]] void kov_text_from_values(kov_text *out, double x, double y, const wchar_t *characters, double height,
                                        double rotation, double slant, double width_factor, double thickness,
                                        int font_id, int mirrored) {
    *out = {};
    // Only x and y are given; any further coordinate keeps the zero from the clearing above.
    out->position[0] = x;
    out->position[1] = y;
    // Copies at most text_longest characters and cuts a longer text there; a shorter one is padded
    // with zeros up to that count.
    std::wcsncpy(out->text, characters, text_longest);
    out->height = height;
    out->rotation_angle = rotation;
    out->slant_angle = slant;
    out->width_factor = width_factor;
    out->thickness = thickness;
    out->font_id = font_id;
    out->mirrored = mirrored;
}
// Neither this call nor its dl_ twin writes the kov_text, so the caller's contents survive.
[[gnu::weak]] void text_to_kov_text(window_ref *, text *, kov_text *) {}
[[gnu::weak]] void dl_text_to_kov_text(window_ref *, text *, kov_text *) {}
[[gnu::weak]] void release_text_ref_list(text_ref_list *) {}
[[gnu::weak]] void save_db_string(wchar_t **holder, const wchar_t *characters) {
    // relmem is handed the old string before characters is read, so characters must not point into
    // the string that holder already refers to.
    relmem(holder);
    *holder = mknewwstr(characters);
}
