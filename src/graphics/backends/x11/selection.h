// Texts that the user selects in the message window and in text windows, and pastes from other programs.
#pragma once
#include "graphics/backends/x_device.h"

// Selects from this pixel on, until the button is released; false at once in a window without such texts.
bool xwn_cut(graph_window *window, double x, double y);
void xwn_paste(graph_window *window); // asks for it; it comes as an event
void xwn_clear_hilited_text();
const char *xwn_get_cut_buffer(); // what was selected last, as X takes it; null before

// What other programs ask and answer. The second types the text, and is false for what is no text.
void x_answer_selection_request(const XSelectionRequestEvent &request);
bool x_read_pasted_text(const XSelectionEvent &answer);
