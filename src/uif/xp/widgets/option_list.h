// The list of an option menu, in a window of its own that takes all input as long as it is open.
#pragma once
#include "uif/xp/app/widget_calls.h"
#include "uif/xp/widgets/option_menu.h"

void XpOptUtilCreatePopupList(xp_option_menu *menu, int visible_items);

// Where the list goes: below the button's face, above it where the screen ends, else as far down as it fits.
xp_point xp_place_option_list(const xp_box &face, int width, int height, int screen_width, int screen_height);

// The row to which a key moves: u up, d down, h to the first, e to the last, + and - by a page.
int xp_option_row_after(const OptionButtonData &options, char move);
