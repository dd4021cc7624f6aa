// Labels of menu entries with a mark in front of them.
#pragma once
#include "uif/xp/app/motif.h"

// The underlined text is the mnemonic, or null. The first call is for a button that is to be made in the menu, the
// second for one that is there. 0 when no font is known. The button that gets the pixmap frees it.
Pixmap XpCreateMarkButtonPixmap(Widget menu, XmFontList fonts, const wchar_t *text, const wchar_t *underlined, int kind,
                                int marked);
Pixmap XpRedrawMarkBtnPixmap(Widget button, const wchar_t *text, const wchar_t *underlined, int kind, int marked);

// Where the texts behind the marks begin; 0 until there is one.
int XpGetMarkMargin();
