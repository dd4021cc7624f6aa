// The scroll bars of the message window and of text windows: two arrows, and between them a bubble that shows how far
// the lines are scrolled. Each bar has a window of its own, so that picks find it.
#pragma once
#include "graphics/window_parts.h"

namespace scroll_bar_kind {
constexpr char vertical = 'f', horizontal = 'e';
}

// Makes the bar in this box of the window, or takes the one that the window has. The function is called by picks: it
// gets the window and a step or a fraction. Null when there can be no window for it.
using scroll_bar_function = decltype(msg_scroll_bar::picked);
msg_scroll_bar *init_msg_scroll_bar(graph_window *window, const vector lower_left, const vector upper_right, char kind,
                                    scroll_bar_function picked);

// Draws the bubble at a place from 0 to 1, unless it stands there. A place below 0 is the start, and always drawn. 0
// without a bar.
int display_msg_bubble(msg_scroll_bar *bar, double place);

// The point is one of the bar's window. What the bar's function answers, and 0 beside the bar.
int msg_scrollbar_pick(graph_window *window, const msg_scroll_bar *bar, const vector point);
