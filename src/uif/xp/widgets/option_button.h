// The button of an option menu: the choice, and beside it a glyph that stands for the list.
#pragma once
#include "uif/xp/widgets/option_menu.h"

void XpOptUtilCreateOptBtn(xp_option_menu *menu, XmFontList fonts);
void XpOptUtilDrawOptionBtn(const xp_option_menu &menu);

// Makes room for the widest choice and for some columns of text.
void XpOptUtilResizeBtn(const xp_option_menu &menu, int columns);

int xp_option_glyph_area(const xp_option_menu &menu); // the width of the cell with its shadows
