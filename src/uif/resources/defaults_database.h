// The defaults of all classes while the defaults file and the system file fill them.
#pragma once
#include "uif/defaults.h"

// How much a line counts that is about a window system, and about the maker of its server (null for any); -1 when it is
// not about this one.
int uifSetDfltPriority(const wchar_t *window_system, const wchar_t *vendor);

// Takes the attribute's value over. A default of higher priority takes the place of a lower one; the first of equals
// stays, with a warning.
void uifAddDfltToDatabase(int class_id, uif_attr attribute, int priority);

// Appends copies of the defaults whose id the list lacks.
void uifDefaultsResMergeOntoHigh(uif_attr **list, std::span<const uif_default> defaults);
