// Alters messages visibly, so that a test shows which texts of a window do not come from the catalogue.
#pragma once
#include "base/text_destination.h"

// "Open the file" becomes "Openmay ethay ilefay ", and with mark_mode set "opeN thE filE ". Returns 1.
int ws_to_piglatin_ws(wide_destination out, const wchar_t *text, int mark_mode);

int set_pig_vowel(int ch); // h, m or w, which follows words that begin with a vowel; 26 for any other
