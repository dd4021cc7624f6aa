// Rows of Motif's lists, which count from 0 here.
#pragma once
#include "uif/xp/app/motif.h"

// The character that a key types, by which the rows of a list can be found; 0 for none. A blank selects, so it finds
// nothing, and neither do keys with Control or Alt.
wchar_t xp_typed_character(const XEvent &event);

// Scrolls to a row and selects it. Nothing is reported.
void XpOptUtilScrollListSelection(Widget list, int row);
