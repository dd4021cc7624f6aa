// The text of a field to which a dialog or a key has led the user: it shows as selected, and what he types or pastes
// first takes its place, also when the program has set another text by then. Other keys and clicks keep it.
#pragma once
#include "uif/xp/app/motif.h"

void xp_prepare_replacement(Widget field);
void xp_offer_replacement(Widget widget); // does nothing for what isn't a prepared field
void xp_keep_text();                      // the offer is over

// While one lives, the program changes what the field holds. Motif loses track of highlights meanwhile.
class xp_replacement_pause {
public:
    explicit xp_replacement_pause(Widget field);
    ~xp_replacement_pause();
    xp_replacement_pause(const xp_replacement_pause &) = delete;
    xp_replacement_pause &operator=(const xp_replacement_pause &) = delete;

private:
    Widget offered; // null for none
};
