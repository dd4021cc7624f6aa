// The document window, a window of its own beside the main one. There may be several; the current one shows the current
// volume, and the others what they showed before.
#pragma once
#include "uif/callbacks.h"

#include <string>

const char *get_volume_window_name();
int has_document_window();

// Shows something of the current volume in the document window, and makes one when there is none. show is called as
// soon as the canvas can be drawn into, which may be later. With is_help the buttons are those for a help volume. 0
// when there can't be a window.
using show_function = void (*)();
int open_document_window(const std::wstring &title, show_function show, int is_help = 0);

// The same for a place in the volume; -1 is where the volume begins.
int open_document(int y = -1);

// What Close does in the window that opens next, in place of closing it.
void set_close_function(uif_callback_fn close);

uif_callback_function graphics_exit; // closes the window whose button was pressed, or leaves help
int window_mode();                   // does the window show documents, other than help
