// The row of standard buttons at the bottom of a popup: Ok, Apply, Cancel and Help.
#pragma once
#include "uif/xp/windows/popup.h"

// The row shows when any of the buttons does. The cancel button exists in any case.
Widget xp_create_popup_buttons(xp_popup *popup, Widget main_layout, uif_attr *attributes, int n);

// Spreads those that show evenly over the row, all as wide as the widest.
void xp_lay_out_popup_buttons(xp_popup *popup);
