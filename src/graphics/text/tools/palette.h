// The window of symbols that can be picked in place of keys. tools.h has the calls that make and delete it.
#pragma once

struct window_ref;

// The symbol under a point, as texts hold it; null for none, and for other windows. Valid until the next call.
const wchar_t *select_from_palette_window(window_ref *window, double x, double y);
