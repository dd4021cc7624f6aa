// Copies of texts, and what of a text the user gets to see. All results are new blocks, which the caller releases with
// relmem, unless it is said otherwise.
#pragma once
#include "base/text_codec.h"

#include <cstddef>
#include <string>

// Null for null.
wchar_t *uif_alloc_copy_wstr(const wchar_t *text);
char *copy_of_s(const char *text);
wchar_t *copy_of_ws_n(const wchar_t *text, int n); // of the first n characters
inline wchar_t *copy_of_ws(const wchar_t *text) {
    return uif_alloc_copy_wstr(text);
}
inline wchar_t *uif_make_wcopy(const wchar_t *text) {
    return uif_alloc_copy_wstr(text);
}
inline char *uif_make_scopy(const char *text) {
    return copy_of_s(text);
}
char *narrow_copy(const wchar_t *text);
wchar_t *wide_copy(const char *text);

// A growable array of copies; null when there are none.
wchar_t **uif_alloc_copy_wlist(const wchar_t *const *texts, int count);

// A copy that is cut, with a warning, to maximum - 1 characters (0 for no limit) and at the first newline, unless
// newlines are allowed. Null makes an empty text.
wchar_t *_uif_alloc_check_wstr(const wchar_t *text, int maximum, int newline_allowed);

// The side of a bilingual text ("Open|Oeffnen") that the user sees, with its letters also when it was written in
// Latin-1. A text that lacks its translation is an error.
wchar_t *kovuif_get_after_bar(const wchar_t *text);
int kovuif_set_vbar_pref(int side); // a bar_side of files/messages/bilingual_text.h; after_bar at start
int kovuif_get_vbar_pref();

// Looks for a name as it stands, and then with letters: one that was written before UTF-8 has bytes where the texts of
// resource files have letters, while names of files have the bytes themselves. find(name) answers -1 for none.
template <class Find> int find_by_name(std::wstring name, const Find &find) {
    const int found = find(name);
    if (found >= 0) return found;
    restore_letters(name.data());
    return find(name);
}

// What the system file translates a text to; else the text itself. Both stay where they are.
const wchar_t *uif_xlate_wstr(const wchar_t *text);
int uif_add_xlation(const wchar_t *text, const wchar_t *translation); // 0, with a warning, when it has one

// Is the whole text a number? The number at its begin is stored in any case.
int watof_chk(const wchar_t *text, double *out);
int watoi_chk(const wchar_t *text, int *out);
