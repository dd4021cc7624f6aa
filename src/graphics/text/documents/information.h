// Information windows: files and lines in which the user pages with a few keys. tools.h has the usual calls, and says
// what they answer. Either the call waits until the window is closed, or the window stays, and takes the keys that
// reach it; of these there are at most four.
#pragma once
#include "graphics/text/documents/windows.h"

int typefile_blocking(const wchar_t *file); // waits, whatever is usual
int kov_typefile(const wchar_t *file, int version);
int kov_typearray(const text_line *lines, int count, const text_display &display);

int get_typefile_blocking(); // whether calls wait; after it was asked for the first time, that stays so

// What a key does: 1 when it has closed the window.
int type_process_char(text_window &shown, int key);
