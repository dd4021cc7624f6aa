// Texts on the screen. Characters of different code sets have different fonts: each call takes the fonts of a role, and
// changes from one to the other inside a text.
#pragma once
#include "graphics/backends/x11/server/fonts.h"

#include <string>
#include <string_view>

// The character 3 changes the colour of a message: it isn't drawn, and neither is the one behind it.
void x_draw_string(Display *display, Drawable drawable, GC gc, font_row fonts, int x, int y, const wchar_t *text);
void x_get_text_outline(font_row fonts, const wchar_t *text, int *width, int *height); // in pixels

// The device functions.
int x11_get_text_outline(graph_window *window, const wchar_t *text, double *width, double *height);
int x11_get_text_outline_for_font(graph_window *window, int font, const wchar_t *text, double *width, double *height);

// The form in which X takes texts of code set 0, whatever the locale, for fonts, titles and selections. What has no
// byte there becomes a question mark.
std::string x_latin_text(std::wstring_view text);
std::wstring x_wide_text(std::string_view latin);

// Other programs exchange their selections in UTF-8, too. What the language has no letter for becomes a question mark.
std::string x_utf8_text(std::wstring_view text);
std::wstring x_text_of_utf8(std::string_view utf8);

// Two bytes for each character, as fonts of the other code sets want them.
std::vector<XChar2b> wctoxch2b(std::wstring_view text);
