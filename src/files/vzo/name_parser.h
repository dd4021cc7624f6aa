// Fills records from names in any notation: "/usr/a.prt.3", "..\a.prt", "[usr.model]a.prt;3", "host:/usr/a.prt",
// "\\host\C$\usr\a.prt", and the neutral "/////host///device/usr/a.prt.3". A name that can't be parsed gives
// VZO_E_INVALID_INPUT and leaves the record partly filled.
#pragma once
#include "files/vzo/kov_file.h"

// The usual way: puts in the values of environment variables ($HOME/a.prt), parses, and finds out whether the name is
// a directory, an object file of a known type or a plain file. Names have at most 255 characters.
int vzo_parse_to_kov_file(KovFile *rec, const char *text);

// The name of a directory, with or without a '/' at its end; empty for the current one. It need not exist.
bool parse_directory(const wchar_t *name, KovFile *directory);

// Only parses: the record stays unclassified unless the text itself shows what it is.
int parse_to_vzo(KovFile *rec, const char *text);

// Only classifies; for unclassified records.
int vzo_to_standard_form(KovFile *rec);

// Whether text is a version: digits without a leading 0, "-" in front allowed, within 16 bits.
bool is_vers_string(const char *text);

// Parses with parse_to_vzo and returns the parts that are asked for; any of them may be null.
int vzo_parse_to_components(const wchar_t *wtext, wide_destination whost, wide_destination wdevice,
                            wide_destination wpath, wide_destination wname, wide_destination wext, int *version);
