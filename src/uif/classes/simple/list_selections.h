// Which items of a list a selection means.
#pragma once
#include "uif/class_data.h"

#include <optional>

int item_of_name(const ListData &list, const wchar_t *name); // -1 for none

// The positions of the items that a record names; its other half is filled in. What names no item is reported and left
// out, and so is all but the last where a list allows one selection. Nothing for a record that says nothing.
std::optional<std::vector<int>> items_to_select(ListData &list, const list_selection &selection, bool replayed);

// Selects them. 0 when the record or the widget refuses.
int ListSetSelections(ListData *list, list_selection *selection, bool replayed);
