// The text of a field to which a dialog has given the focus: it shows as selected, and what the user types first takes
// its place, also when the program has set another text by then. Other keys and clicks keep it.
#pragma once
#include "uif/xp/app/motif.h"

void xp_prepare_replacement(Widget field);
void xp_offer_replacement(Widget widget); // does nothing for what isn't a prepared field
void xp_keep_text();                      // the offer is over
