// The dialog "Select Window", which lists all client windows. The entry "More" of the menu Window opens it.
#pragma once
#include "uif/types.h"

#include <string>

void add_window_list(uif_component *menu); // unless the menu has the entry

std::wstring client_window_title(const uif_component *client); // empty for none
