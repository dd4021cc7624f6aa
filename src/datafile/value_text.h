// Values as the texts that data files hold, and back. Floats have two forms: the hexadecimal one keeps the bytes of the
// value in a short text (1.0 is "3FF"), but for the last bit, which may be lost; the decimal one is for people ("1.").
#pragma once
#include "base/text_destination.h"

enum ugc_float_form { ugc_decimal_floats = 0, ugc_hexadecimal_floats = 1 };
int ugc_set_floating_format(int form); // of the file under way; returns the old one

constexpr int ugc_number_room = 64; // takes the text of every value but strings

// Writes the value at that address, whose kind is in the flags. The text needs ugc_number_room at least; longer strings
// are cut. 1, or 0 for a record, which has no text.
int ugc_format(narrow_destination text, int flags, const void *value);

// Whether it is a string that reads "NULL", by which files say that there is none.
bool reads_as_none(int flags, const void *value);

// Stores the value of a text; null is no value, which clears strings and pointers and leaves numbers alone. A string
// inside the record is cut to its room. 0 when nothing was stored.
int ugc_assign(const char *text, int flags, void *destination, int string_room = 0);

// The hexadecimal form. Writing answers the end of the text; reading answers 0 for a text with a ".", which is decimal.
char *ugc_ieee_format_double(double value, char *text);
char *ugc_ieee_format_float(double value, char *text);
int ugc_ieee_unformat_double(const char *text, double *destination);
int ugc_ieee_unformat_float(const char *text, float *destination);
