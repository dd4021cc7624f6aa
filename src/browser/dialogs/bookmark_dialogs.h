// The dialogs for bookmarks: the list of them, the form in which one is made or changed, and the names of the files
// that keep them. While the form is open, a rectangle can be drawn on the page, which the bookmark marks.
#pragma once

void lmx_bookmarks();
void lmx_save_bookmarks_file();
void lmx_load_bookmarks_file();
