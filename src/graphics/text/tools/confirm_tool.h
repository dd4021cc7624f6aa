// A question in a window of its own, with a box for each of up to four choices. The user picks one, types it or its
// beginning, or presses return for the default. There is one such window at a time.
#pragma once
#include <span>

struct window_ref;

// Question and choices are looked up in the message catalogue. The default counts from 1, and is below 1 for none. The
// answer counts from 1, too; -1 when the window can't be opened or nobody can answer.
int confirm_tool(const char *question, std::span<const char *const> choices, int default_choice);

// The same, and when there is no answer the fallback's, which gets the question. It may be null.
int kovconfirm(const char *question, std::span<const char *const> choices, int default_choice,
               int (*fallback)(const char *question));

// What a pick in the window types, with its carriage return; null outside the boxes and for other windows.
const wchar_t *select_from_confirm_window(window_ref *window, double x, double y);
