// Writes an item into the list that is recorded, with the arguments of kov_dl_record_item.
#pragma once
#include "graphics/display_lists.h"

void record_item_of_kind(dl_item_kind kind, const void *first, const void *second, const void *third,
                         const void *fourth);
