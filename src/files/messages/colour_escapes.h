// Colours in the lines of the message window: an escape character and the digit of a colour turn it on for what
// follows.
#pragma once
#include "base/text_destination.h"

constexpr wchar_t color_escape = 3;
constexpr int color_escape_length = 2;

int get_message_text_color();

wchar_t *put_color_escape_seq(wchar_t *out, int colour); // returns the place behind it
int is_color_escape_seq(const wchar_t *ws, int *colour, const wchar_t **next);
int sring_has_escape_seq(const wchar_t *ws);
wchar_t *clean_string_from_escape_seq(const wchar_t *ws, wide_destination out);

// Makes blanks of tabs and ideographic blanks, and ends the line at its first newline.
wchar_t *get_rid_of_special_characters(wchar_t *line);
