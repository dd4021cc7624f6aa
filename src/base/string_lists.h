// Growable arrays of owned strings: xtext of narrow ones, xwtext of wide ones. An absent list is a null variable.
#pragma once
#include "base/text_destination.h"

// Inserts a new copy of s at index, or at the end for -1.
char ***xtext_insert(char ***parr, int index, const char *s);
wchar_t ***xwtext_insert(wchar_t ***parr, int index, const wchar_t *s);

// For sorted lists. 1 when inserted, 0 when an equal string was there.
int xtext_sorted_insert(char ***parr, const char *s);
int xwtext_sorted_insert(wchar_t ***parr, const wchar_t *s);
int xtext_bin_search(char **arr, const char *s, int *index); // index: of the match or of its place
int xwtext_bin_search(wchar_t **arr, const wchar_t *s, int *index);

int xtext_lin_search(char **arr, const char *s); // the index, -1 when absent
int xwtext_lin_search(wchar_t **arr, const wchar_t *s);
void xtext_sort(char **arr);
void xwtext_sort(wchar_t **arr);
char **xtext_copy(char **arr);
wchar_t **xwtext_copy(wchar_t **arr);
void xtext_print(char **arr);
void xwtext_print(wchar_t **arr);

// Words between blanks, and back: each string from index from on is followed by sep, while the whole stays below size.
// last receives the index of the last string joined; 1 when none is left.
char **xtext_from_string(const char *s);
wchar_t **xwtext_from_string(const wchar_t *s);
int xtext_to_string(char **arr, int from, const char *sep, int size, char *dst, int *last);
int xwtext_to_string(wchar_t **arr, int from, const wchar_t *sep, int size, wchar_t *dst, int *last);

void xtext_to_xwtext(char **arr, wchar_t ***warr);
