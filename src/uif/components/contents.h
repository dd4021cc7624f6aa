// What the user has put into a popup goes when the popup closes, unless its file says SaveContents.
#pragma once
#include "uif/types.h"

void uif_reset_comp_contents_to_dflt(uif_component *component);
