// Which menu a cascade button opens: the live one that has the name of its ReferenceEntity.
#pragma once
#include "uif/types.h"

#include <string>

std::string referenced_menu(const uif_component *cascade); // its name; empty for none
void refer_to_menu(uif_component *cascade, const char *name);
uif_component *menu_of(const uif_component *cascade); // null until it was made

// The button that opens a menu, somewhere in the menu bar that shows; null for none.
uif_component *cascade_that_opens(const uif_component *menu);

// The menu of a standard cascade, made when it isn't there: that which the cascade names, else that with its own name.
uif_component *_uif_cascademenu_create(uif_component *cascade);
