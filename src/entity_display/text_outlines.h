// The boxes of texts, and sketched texts, which bring a font of their own.
#pragma once
#include "geometry/entity.h"
#include "graphics/stroke_text.h"

// 0, or 72 when there is nothing to be seen. The transform may be null. The second counts the texts that the filter,
// which may be null, answers not 0 for.
int get_text_entity_outline(text *record, outline box, const double *transform);
int get_text_array_outline(int count, text *records, outline box, const double *transform, int (*filter)(const text *));

int sketched_text_outline(const sketched_text *sketch, outline box);
int get_sketched_text_strokes(const sketched_text *sketch, text_strokes *strokes); // 0, or 206 without its font
void load_aux_font_msg(const wchar_t *font_name, int font_id, int code);           // tells the user what is wrong
