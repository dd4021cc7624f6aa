// How values stand in the framework's text files: parts of a line, which the calls cut out of it as they go. They
// report what is wrong as warnings that name the line.
#pragma once
#include "uif/types.h"

// While this is set, a backslash at the end of a line stays in the text, with the newline behind it, and counts as a
// blank; and "\n" stays as it is. Otherwise "\n" in a word becomes a newline. Answers the flag.
int _uif_set_include_escape(int flag);
int _uif_get_include_escape();

// The text before the delimiter, but for delimiters between double quotes. Null when it is missing; the second then
// takes the rest of the text.
wchar_t *uif_get_delimited_wstr(wchar_t **cursor, wchar_t delimiter);
wchar_t *text_up_to(wchar_t **cursor, wchar_t delimiter);

// "10, 20" and "2, right". 1, or 0 when there is none.
int uif_get_int_pair(wchar_t **cursor, int *first, int *second);
int uif_get_justication_pair(wchar_t **cursor, int *number, int *justification);

// The value of an attribute from its text, which may be cut up. 0 when it has none.
int uif_cvt_ws_to_arg_val(wchar_t *text, int id, int value_type, uif_word *value);

// Counts the words that are taken from a line.
void ResetTokenNum();
void IncrTokenNum();
int GetTokenNum();
