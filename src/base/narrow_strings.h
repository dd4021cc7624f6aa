// Helpers on narrow strings. Only ASCII letters are folded. What goes into an array never runs over it.
#pragma once
#include "base/format_args.h"
#include "base/text_destination.h"

// Case. Copies may be made in place; kov_cnvrt_to_upper returns the end of src, convert_to_lower its result.
constexpr int uppercase(int ch) {
    return ch >= 'a' && ch <= 'z' ? ch - 'a' + 'A' : ch;
}
constexpr int lowercase(int ch) {
    return ch >= 'A' && ch <= 'Z' ? ch - 'A' + 'a' : ch;
}
const char *kov_cnvrt_to_upper(const char *src, char *dst);
char *convert_to_lower(const char *src, char *dst);

// Comparisons without regard to case: the difference of the first folded characters that differ.
int u_strcmp(const char *a, const char *b);
int upper_strncmp(const char *a, const char *b, int n);

int searchstr(const char *s, const char *sub);      // the index, -1 when absent
int blankpad(char *s, int size);                    // to size - 1 characters; 0 when s is empty or not shorter
char *trunc_ctrl_chars(const char *src, char *dst); // copies all but control characters
void strip_cr(char *s);                             // cuts at the first newline
char *s_strip(char *s);                             // without white space at both ends; the result points into s

// Copies when s fits size characters with its terminator and returns 0; else stores "" and returns 1.
int strcpy_limit(const char *s, int size, char *dst);

char *quick_strcat(char **p, const char *s); // no terminator; p moves on

// New blocks, to be released with relmem. A format that fails makes an empty string.
char *mknewstr(const char *s);
char *mkstring_(const char *fmt, format_args args);
char *strcatv_(narrow_destination dst, const char *fmt, format_args args);

template <class... Arguments> char *mkstring(const char *fmt, const Arguments &...args) {
    return mkstring_(fmt, {format_arg(args)...});
}
// Appends formatted text to dst.
template <class... Arguments> char *strcatv(narrow_destination dst, const char *fmt, const Arguments &...args) {
    return strcatv_(dst, fmt, {format_arg(args)...});
}

// In an array of n strings, some of which may be null. exact regards case. The index, -1 when absent.
int is_str_in_str_array(const char *const *array, int n, const char *s, int exact);
