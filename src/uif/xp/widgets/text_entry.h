// What the widgets have in common in which the user types: text areas, panels and the text editors of tables.
#pragma once
#include "uif/xp/app/arguments.h"

#include <span>

// What the attributes say about the text itself, without its form and label.
xp_arguments xp_text_arguments(uif_component *component, std::span<uif_attr> attributes);

// Fills the form with the text and the label for which the attributes ask; null when they don't.
Widget xp_label_text(Widget form, Widget text, const uif_component *component, std::span<uif_attr> attributes);

// Gives the text the keys that Motif doesn't know or gets wrong, and those of conflicting short-cuts as long as it has
// the focus.
void xp_prepare_typing(Widget text);
void xp_prepare_text(Widget text); // and lets a click make the window around it current

// While one lives, the program itself sets texts: no callback reports that as a change of the user.
class xp_text_change {
public:
    xp_text_change();
    ~xp_text_change();
    xp_text_change(const xp_text_change &) = delete;
    xp_text_change &operator=(const xp_text_change &) = delete;
    static bool is_under_way();
};
