/*
 * Computes the boxes of texts from their height, length and rotation, and gets boxes and strokes
 * for sketched texts. A sketched text is measured through a copy of its label, moved to the
 * sketch's position, while a font_of_sketch object keeps its font loaded. That object must
 * therefore be made before the label is measured and live until the result is there.
 */
#include "entity_display/text_outlines.h"

#include "graphics/messages.h"
#include "math/outlines.h"
#include "math/transforms.h"

#include <algorithm>
#include <cmath>
#include <cwctype>
#include <numbers>

namespace {

// An empty text counts as blank too.
bool is_blank(const wchar_t *characters) {
    return std::all_of(characters, characters + std::wcslen(characters), [](wchar_t c) { return std::iswspace(c); });
}

// The font of a sketched text, until the end of this object.
class font_of_sketch {
public:
    // The sketch must have a label, since the message for a failed load reads its font number;
    // both users test for that first.
    explicit font_of_sketch(const sketched_text *sketch) : sketch(sketch), code(load_skettxt_font(sketch, saved)) {
        if (code) load_aux_font_msg(sketch->font_name, sketch->label->font_id, code);
    }
    ~font_of_sketch() {
        // After a failed load there is nothing to restore. Copying is forbidden because each copy
        // would restore the font again.
        if (!code) restore_font_after_skettxt(sketch, saved);
    }
    font_of_sketch(const font_of_sketch &) = delete;

    bool is_loaded() const { return !code; }

private:
    const sketched_text *sketch;
    wchar_t saved[81];
    int code;
};

text label_at_its_place(const sketched_text *sketch) {
    text label = *sketch->label;
    copy_vector(sketch->position, label.position);
    return label;
}

} // namespace

int get_text_entity_outline(text *record, outline box, const double *transform) {
    if (is_blank(record->text)) return ent_no_outline;
    double height = 0, length = 0;
    get_text_entity_params(record, &height, nullptr, nullptr, &length);
    const double angle = record->rotation_angle * std::numbers::pi / 180, along = std::cos(angle), up = std::sin(angle);
    const double corners[4][2] = {{0, 0}, {0, height}, {length, 0}, {length, height}};
    for (int i = 0; i < 4; ++i) {
        const auto [x, y] = corners[i];
        // The corner is turned about the text's position: at 90 degrees, the corner (10, 2) of a
        // text 10 long and 2 high lands at (-2, 10) from it.
        vector corner = {record->position[0] + x * along - y * up, record->position[1] + x * up + y * along,
                         record->position[2]};
        trfxpnt(transform, corner, corner);
        update_box(box, corner, i == 0);
    }
    return ent_ok;
}

int get_text_array_outline(int count, text *records, outline box, const double *transform,
                           int (*filter)(const text *)) {
    int found = 0;
    for (int i = 0; i < count; ++i) {
        // Each text needs a box of its own, because get_text_entity_outline starts its box anew
        // and would discard the earlier texts.
        outline own;
        if ((filter && !filter(&records[i])) || get_text_entity_outline(&records[i], own, transform)) continue;
        // Only the first text that counts starts the common box. When none does, the caller's box
        // is left untouched.
        update_outline(box, own, !found++);
    }
    return found ? ent_ok : ent_no_outline;
}

int sketched_text_outline(const sketched_text *sketch, outline box) {
    // The position is always part of the box, so even when the answer is that there is no outline,
    // the box holds this one point.
    update_box(box, sketch->position, 1);
    if (!sketch->label) return ent_no_outline;
    const font_of_sketch font(sketch);
    text label = label_at_its_place(sketch);
    outline own;
    if (const int code = get_text_entity_outline(&label, own, nullptr)) return code;
    update_outline(box, own, 0);
    return ent_ok;
}

int get_sketched_text_strokes(const sketched_text *sketch, text_strokes *strokes) {
    if (!sketch->label) return ent_font_missing;
    const font_of_sketch font(sketch);
    if (!font.is_loaded()) return ent_font_missing;
    text label = label_at_its_place(sketch);
    // The strokes are made before the destructor of font puts the former font back. Any failure
    // here is reported as a missing font.
    return get_text_strokes(&label, strokes) ? ent_font_missing : ent_ok;
}

void load_aux_font_msg(const wchar_t *font_name, int font_id, int code) {
    if (code == -1) msg_put("The .fnt file in %0w was not found.", font_name);
    if (code == 4) msg_put("Font index file %0w was not found.", font_name);
    if (code == 65) msg_put("There is no room for font %0d", font_id);
}
