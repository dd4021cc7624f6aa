// Letters as they are typed where texts are Unicode. X knows which keys type them, and composes them of several keys:
// an accent that waits for its letter, or those behind the compose key.
#pragma once
#include "graphics/backends/x_device.h"

// Whether a pressed key only began or continued a letter, which comes as an event of its own.
bool x_composes_letter(XKeyEvent *event);

// What a key types, pressed or released; 0 for nothing, and always where texts aren't Unicode.
wchar_t x_typed_letter(const XKeyEvent &event);

void x_forget_letters(); // before the display is closed
