// The dialogs for bookmarks: the list of them, the form in which one is made or changed, and the names of the files
// that keep them. While the form is open, a rectangle can be drawn on the page, which the bookmark marks.
#pragma once
#include "uif/callbacks.h"

void lmx_bookmarks();
void lmx_save_bookmarks_file();
void lmx_load_bookmarks_file();

// Asks whether to save the changed bookmarks, or else to go on without that. Who answers neither, with Cancel, Escape
// or the button in the window's frame, is asked again the next time.
void ask_to_save_bookmarks(int question, uif_callback_fn go_on);
bool asks_to_save_bookmarks();  // it is open, without an answer
void close_bookmark_question(); // for go_on
