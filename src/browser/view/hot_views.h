// The pages of the contents and of the index, on which lines lead to other pages. The first click selects the lines
// under a heading, which are marked; the next one on any of them goes to its page.
#pragma once

// 1, or 0 with a message when the volume has none.
int display_contents();
int display_index();

// In the document window, whichever way these pages come into view.
void take_clicks_on_lines();
