// What happens to texts before they are drawn: they can be collected instead, or applications draw them. And how
// applications draw texts with attributes of their own.
#pragma once
#include "geometry/entity.h"
#include "graphics/stroke_text.h"

#include <deque>

// Collecting texts. They stay there, also after collecting has ended, until they are cleared.
struct captured_text {
    text record;
    int how; // a text_drawing
    int color;
};
int capturing_text();
int set_text_capture(int on); // answers the switch before
int capture_text_string(const vector position, const wchar_t *characters, double height, double rotation, double slant,
                        double width_factor, int font_id, int how); // 1 when it was taken
const std::deque<captured_text> &get_captured_text();
void clear_captured_text();

// Attributes for applications. The slot is that of a loaded font.
struct text_attributes {
    int slot;
    double height, width_factor, rotation_angle, slant_angle;
};
void kov_set_text_attributes(const text_attributes *attributes); // null: those of the window again
int kov_get_text_attributes(text_attributes *out);
void kovgr_put_text(const vector position, const wchar_t *characters);
int xdisplay_text_from_params(const wchar_t *characters, const vector position, const text_attributes &attributes,
                              int how); // 0, or 4 for a slot without a font

int kovgr_get_font_id(const wchar_t *index_name); // -1 when it isn't loaded
int kovgr_get_font_name(int slot, wchar_t *name); // 81 characters; 0 and no name for an empty slot
int kovgr_get_default_font_id();
