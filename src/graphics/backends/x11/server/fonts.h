// The fonts of windows. There is one for each role and for each code set of the text that is shown.
#pragma once
#include "graphics/backends/x_device.h"

enum font_role {
    text_font, // of graphics windows
    title_font,
    menu_font,
    used_font_role_count,
    alternate_font = used_font_role_count, // + a role: the name for when that role's font can't be loaded
    font_role_count = 2 * used_font_role_count,
};
constexpr int code_set_count = 4;

using font_row = XFontStruct *const *; // by code set

// A role or code set that doesn't exist gets the first one. Setting it answers 0.
int x_set_window_font(int role, int code_set, XFontStruct *font);
XFontStruct *x_get_window_font(int role, int code_set);
Font x_get_window_font_id(int role, int code_set);
font_row x_get_all_cs_fonts(int role);

// The names, which depend on the server.
const char *get_window_font_name(int role, int code_set); // "", with a message, for no such role
int set_window_font_name(int role, int code_set, const char *name);

// The first of the two that isn't empty and can be loaded; null, with a message, for none. Nobody frees it: it is kept
// for the next one who asks. The second call has one name and no message.
XFontStruct *x_load_font(Display *display, const char *name, const char *alternate);
XFontStruct *x_find_font(Display *display, const char *name);
XFontStruct *x_loaded_font(Font id); // null for one that was loaded elsewhere

// Where texts are Unicode: the font that has this character from 0x80 up in the size of the given one, which is of code
// set 0. Null when that one has it itself, or the server has no such fonts. They are loaded when they are needed.
XFontStruct *x_unicode_font(XFontStruct *plain, wchar_t character);

// The size of a character in pixels. Outputs may be null.
int x_get_font_params(int role, int code_set, int *width, int *height, int *gap);
