// Which component of a window has the keyboard focus at first, and which button the Return key presses. Which client
// window has the focus is decided in xp/windows/window_stack.h.
#pragma once
#include "uif/types.h"

// A component that has just got its widget: can it take the focus, and does its file give it a part in its window?
void uif_set_creation_focus(uif_component *component);

// Lets the Return key in a text or a list of a popup press a button, before the popup shows.
void uif_set_return_button(uif_component *input);
