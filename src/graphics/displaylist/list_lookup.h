// Finds the lists of a view, for whoever works on the lists themselves.
// The source is view_lists.cpp.
#pragma once
#include "graphics/displaylist/tokens.h"
#include "graphics/view_lists.h"

// The first one is the view of the current window's current viewport for null. A view that doesn't exist has no lists.
view *view_or_current(view *shown);
kov_dl *find_list(view *shown, int id, std::intptr_t owner);
bool may_be_seen(disp_list *list, const double *since_recorded); // in the window, from its outline
void remove_entry(view *shown, int index);                       // the last view that shows its list releases it

// A complex entry names its list by the address, or looks it up; attached lists keep the owner in the entry itself.
bool is_looked_up(const dl_complex_entry_data &entry);
std::intptr_t owner_of_complex_entry(const dl_complex_entry_data &entry);
disp_list *list_of_complex_entry(const dl_complex_entry_data &entry); // null when it is gone
