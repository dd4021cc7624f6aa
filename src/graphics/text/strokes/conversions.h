// The two records of a text: the entity `text`, and `kov_text` for applications that draw texts on their own.
#pragma once
#include "base/text_destination.h"
#include "geometry/entity.h"
#include "graphics/stroke_text.h"

// New records. The first is allocated when the pointer is null. The second has all that the caller doesn't give unset.
int init_text(entity *next, int type, int id, const wchar_t *characters, unsigned flags, const vector position,
              std::intptr_t value_a, text **record, const int *id_pair, int value_b);
text *init_text_default(text *record);
text *init_text_format_info(text *record);

void kov_text_init(window_ref *window, kov_text *out, const vector position, const wchar_t *characters);
void kov_text_to_text(window_ref *window, const kov_text *record, text *out);

// Appends a symbol to a text; answers it. Nothing is appended when there is no room for all of it.
wchar_t *attach_spec_chars(wide_destination characters, wchar_t symbol);

// A text entity with the height, thickness and width that the application wants, for as long as this object lives.
class scaled_text {
public:
    scaled_text(window_ref *window, text *record);
    ~scaled_text();
    scaled_text(const scaled_text &) = delete;

private:
    text *record;
    double height, thickness, width_factor;
};
double scaled_text_height(window_ref *window, const text *record); // what it would have
