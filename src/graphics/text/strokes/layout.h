// Where texts lie: the box of each text, its baseline, and the end of it, where the next one would begin. The layouts
// of text entities are kept with their window, for as long as nothing changes that they depend on.
#pragma once
#include "graphics/stroke_text.h"

// A text at a place. Its characters stay the caller's. With deepest, the line above the text counts from the lowest
// baseline among its codesets.
stroke_text_entry lay_out_text(const wchar_t *codes, const vector origin, stroke_params *parameters, bool deepest);

bool is_out_of_window(const stroke_text_entry &layout);

void make_text_ref_list(graph_window *window); // for the layouts of its texts, unless it has one
void invalidate_stroked_text(); // all layouts of the current window are made anew when they are next needed

// 3 and two zero vectors for a text without length.
int get_stroke_text_underline(const stroke_text_entry &layout, vector start, vector end);

double get_stroke_char_spacing(); // 0, since the pitch has it already
