// Texts in two languages: the English one, a bar and the translation, as in "Open|Öffnen". A bar that belongs to the
// text is written "\|". The translation may stand in single quotes, which keep blanks at its ends.
#pragma once

enum bar_side {
    before_bar = 0,
    after_bar = 1,      // the whole text when it has no bar
    only_after_bar = 2, // null when it has no bar
    whole_text = 3,     // as it stands, with its bar
};

// The side in a new block, which the caller releases with relmem.
wchar_t *kov_get_after_bar_low(const wchar_t *text, int side);
wchar_t *kov_get_after_bar(const wchar_t *text); // the preferred side

int kov_set_vbar_pref(int side); // after_bar at start
int kov_get_vbar_pref();
