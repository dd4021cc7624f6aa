// The document window, a window of its own beside the main one, which shows the current volume.
#pragma once
#include "browser/documents/volume.h"
#include "browser/view/canvas.h"
#include "uif/callbacks.h"

#include <string>

const char *get_volume_window_name();
int has_document_window();
void raise_document_window();

// Makes a volume of the list the current one. 0 after a message that says what is wrong with it; the one before then
// stays.
int load_listed_volume(int volume);

// Shows something of the current volume in the document window, and makes one when there is none. show is called as
// soon as the canvas can be drawn into, which may be later. With is_help the buttons are those for a help volume. 0
// when there can't be a window.
using show_function = void (*)();
int open_document_window(const std::wstring &title, show_function show, int is_help = 0);

// The same for a place in the volume; -1 is where the volume begins.
int open_document(int y = -1);

// The current volume and what the document window shows of it with its marks, to come back to all that. The path is
// empty without a volume.
struct shown_place {
    volume_source volume;
    int has_window = 0; // else the volume only is the current one
    int page_height = 0, y = -1;
    std::string page; // its image file
    mark_layers marks;
};
shown_place get_shown_place();
int return_to_place(const shown_place &place); // 0 after a message that says why the volume can't be read

// Reads the current volume again after its file has changed. The document window stays at the page that it shows.
void reload_document();

// What Close does in the window that opens next, in place of close_document.
void set_close_function(uif_callback_fn close);

void close_document(); // closes the window, or leaves help

// Who gets what the mouse does on the canvas: whoever has asked last, but the lines of the contents and the index come
// first on their pages only. The events are a mask of graphics_kind; without a function nothing is wanted any more.
namespace mouse_user {
enum : int { hot_lines, rubber_band, count };
}
void set_mouse_function(int user, uif_callback_fn function, int events = 0);
