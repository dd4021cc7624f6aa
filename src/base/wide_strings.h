// Helpers on wide strings. Only ASCII letters are folded. What goes into an array never runs over it.
#pragma once
#include "base/format_args.h"
#include "base/narrow_strings.h"
#include "base/text_destination.h"

// Case. Copies may be made in place.
constexpr wchar_t wuppercase(wchar_t ch) {
    return uppercase(ch);
}
constexpr wchar_t wlowercase(wchar_t ch) {
    return lowercase(ch);
}
wchar_t *wcnvrt_to_upper(const wchar_t *src, wchar_t *dst);
wchar_t *wcnvrt_to_lower(const wchar_t *src, wchar_t *dst);

// Comparisons without regard to case, and with narrow strings.
int wu_strcmp(const wchar_t *a, const wchar_t *b);
int wu_strncmp(const wchar_t *a, const wchar_t *b, int n);
int wu_strcmp_s(const wchar_t *ws, const char *s);
int wstrcmp_s(const wchar_t *ws, const char *s);
int wstrncmp_s(const wchar_t *ws, const char *s, int n);
wchar_t *wstrcat_s(wide_destination wdst, const char *s);

// White space and quotes.
int blankstr(const wchar_t *ws); // 1 when null or nothing but blanks and tabs
wchar_t *extract_string(wchar_t *ws);
wchar_t *remove_trailing_whitespace(wchar_t *ws);
void wstrip_cr(wchar_t *ws); // cuts at the last newline
int is_quote(wchar_t ch);
wchar_t *strip_quotes(const wchar_t *ws, wide_destination out);

// Searches and replacements. kov_index: -2 when absent, -1 when sub is empty. searchwstr: -1 when absent.
int searchwstr(const wchar_t *ws, const wchar_t *sub);
int kov_index(const wchar_t *ws, const wchar_t *sub);
int ws_index(const wchar_t *ws, const wchar_t *sub); // 1 also when ws ends with a beginning of sub
wchar_t *wstrtok_replace(wide_destination out, const wchar_t *ws, const wchar_t *token, const wchar_t *repl);
wchar_t *wstrtok_replace_all(wide_destination out, const wchar_t *ws, const wchar_t *token, const wchar_t *repl);
wchar_t *ws_sub_wc(const wchar_t *src, wchar_t *dst, wchar_t from, wchar_t to);
char *replace_non_ascii_chars(char *dst, const wchar_t *ws, char ch);

// Copy or convert when the result fits size characters with its terminator and return 0; else store "" and return 1.
int wstrcpy_limit(const wchar_t *ws, int size, wchar_t *wdst);
int wstrtos_limit(const wchar_t *ws, int size, char *dst);
int strtows_limit(const char *s, int size, wchar_t *wdst);
int wstrcat_limit(wchar_t *wdst, const wchar_t *ws, int size); // appends what fits; 1 when that was not all

wchar_t *quick_wstrcat(wchar_t **p, const wchar_t *ws); // no terminator; p moves on

// New blocks, to be released with relmem. A format that fails makes an empty string.
wchar_t *mknewwstr(const wchar_t *ws);
wchar_t *mkwstring_(const char *fmt, format_args args);
template <class... Arguments> wchar_t *mkwstring(const char *fmt, const Arguments &...args) {
    return mkwstring_(fmt, {format_arg(args)...});
}

// In arrays of n strings, some of which may be null. exact regards case. The index, -1 when absent.
int is_wstring_in_wstring_array(const wchar_t *const *array, int n, const wchar_t *ws, int exact);
int search_wstring_in_wstring_array(const wchar_t *const *array, int n, int from, const wchar_t *ws, int exact);
int compare_wstring_arrays(const wchar_t *const *a, const wchar_t *const *b, int n);
