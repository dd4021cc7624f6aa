// The table of named colours, as far as the readers of text files fill it.
#pragma once
#include "uif/class_data.h"

#include <array>

using uif_rgb = std::array<int, 3>; // red, green and blue in percent

namespace color_kind {
enum : int { name = 3, rgb = 4 };
}

int _uif_color_id(const wchar_t *name);                                // -1 when unknown
int _uif_color_add(int kind, const wchar_t *name, const uif_rgb &rgb); // -1, with a warning, when it is refused

int _uif_color_process_rgb(const wchar_t *text, uif_rgb *rgb); // "#100050000"; 0 when it is none

// Sets the first of the pair for "foreground", the second for "background". 0, with a warning, when it is neither.
int _uif_process_color_definition(const wchar_t *keyword, const wchar_t *value, number_pair *colors);
