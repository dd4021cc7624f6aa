// Which items of a list a selection means.
#pragma once
#include "uif/class_data.h"

int item_of_name(const ListData &list, const wchar_t *name); // -1 for none

// Selects what the record names, and fills in its other half. What names no item is reported and left out. 0 when the
// record is refused.
int ListSetSelections(ListData *list, list_selection *selection, bool replayed);
