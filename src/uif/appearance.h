// The colours and fonts of components, which come from the defaults file.
#pragma once
#include "uif/xp_types.h"

// --- colours; resources/colors.cpp ---

// A colour is the number of its name in the framework's table, -1 for none. The table takes new names until the colours
// are allocated, which start-up does when the display is open and the defaults are read.
void _uif_initialize_colors();
void _uif_color_allocate();
int *_uif_color_get_dependent_data(int color); // its pixel; null when it has none

// What the defaults say for attribute::default_color to window_color; default_color where they say nothing.
void _uif_color_res_type(int color_resource, int *foreground, int *background);
void _uif_setup_component_colors(uif_component *component);

// --- fonts; resources/fonts.cpp ---

// Font lists belong to the framework. Null when there is none of that name, or the attributes leave it to the toolkit.
XmFontList _uif_get_font_by_name(const wchar_t *name);
XmFontList _uif_extract_font_list(int font_resource, const uif_attr *attributes, int n);
const wchar_t *_uifGetDefFontFromDatabase(int font_resource); // the name that the defaults give; null for none
void _uif_setup_component_fonts(uif_component *component);
void PrintBestFonts(); // on standard output
