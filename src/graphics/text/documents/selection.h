// What the user has selected with the mouse while a document is edited. It reaches the editor as a key: a click puts
// the cursor there, a range can be cut and inserted again.
#pragma once
#include "graphics/text/documents/windows.h"

namespace selection_key {
constexpr int click = 999, range = 1000;
}

struct text_selection {
    text_place start, end;            // the end is behind the last character; line -1 for nothing
    std::vector<std::wstring> copied; // the last range, also after it was cut
};
text_selection &get_text_selection();

// Whether the user sees a range of the document as marked: the editor cuts it, and the window draws it so.
bool is_marked(const text_window &shown);

// The immediate pick function of a window: a press begins a selection, letting the button go ends it.
int select_in_text(graph_window *window, const double *point, int button, int pressed);

// Copies what was selected, and makes it part of the trail, where a replay finds it. False when there is nothing that
// fits the document.
bool record_selection(text_document &document, int key);

// Lets the user pick a line while no document is edited: 0, '@' when something else than a pick came, or 2 when the
// trail has no line here.
int select_txt_tool_line(int document, int *line);
