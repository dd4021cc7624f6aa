// Patterns for names, the test whether a name is valid, and renaming by example.
#pragma once
#include "base/text_destination.h"

// "*", "?", "[a-z]", "[!a-z]" and "{one,two}"; a backslash takes the next character as it is. With dotflag, wildcards
// don't match a leading dot. The first fitting alternative of {} is final: there is no way back to a later one.
int kov_glob_match(const wchar_t *pattern, const wchar_t *ws, int dotflag);
int kov_glob_match_ascii(const char *pattern, const char *s, int dotflag);
int kov_is_glob_pattern(const wchar_t *ws);

// Only "*" and "?". match_user_filter answers 1 when either argument is null.
int match_user_filter(const char *s, const char *pattern);
int string_match(const char *s, const char *pattern);
int filter_has_wildcards(const char *s);
int string_is_pattern(const char *s);

// Names hold letters, digits, "_" and "-", and don't begin with "-". invalid_name_idx gives the index of the first
// wrong character, or the length of a valid name.
int invalid_name_idx(const wchar_t *ws);
int invalid_string(const wchar_t *ws);
int is_valid_wc(wchar_t ch);
int is_valid_char(char ch);

// While on, names may also hold "*", "?", "$" and a closing part in angle brackets.
int enable_wild_card(int value = 1);
int disable_wild_card(int value = 0);

// pattern "*.old", template "*.new" and source "doc.old" give "doc.new". 0 when the source does not fit.
int template_string_convert(const wchar_t *pattern, const wchar_t *name_template, const wchar_t *source,
                            wide_destination out);
