// Help: short texts in the main window, and pages in the documentation browser.
#pragma once
#include "uif/callbacks.h"

// --- application/help.cpp ---

// The pointer enters a component, leaves it, or its text shall show again.
namespace help_display {
enum : int { enter = 0, leave = 1, again = 2 };
}
void _uif_display_help_text(uif_component *component, int kind);
uif_callback_function uif_arm_cb, uif_disarm_cb; // show the text while a button is pressed; data1 is the button

void _uif_load_std_help(uif_component *button); // lets it show the page of its window's HelpKey

// Ask the browser for the page of a help key, or for "search" or "help". 0 when it doesn't show it.
int uif_display_lumidex_help(const wchar_t *key);
int uif_display_lumidex_mode(const char *mode);
