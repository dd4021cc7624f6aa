// A button that shows a choice, with the list that opens from it. Components of the class OptionButton are such a menu,
// and so are the editors of option cells in tables.
#pragma once
#include "uif/class_data.h"
#include "uif/xp/app/motif.h"

#include <functional>

struct xp_option_menu {
    uif_component *component;                    // gives the colours
    std::function<OptionButtonData *()> options; // what the user can choose from now; null for nothing
    std::function<void(int row)> choose;         // the user has chosen, and the list is closed
    std::function<void()> closed = nullptr;      // the list is closed, whether something was chosen or not

    Widget form = nullptr, button = nullptr, list = nullptr;
    Widget label = nullptr; // null for none
    int shadow = 0;         // around the choice, and around the glyph beside it
    int widest_choice = 0;  // in pixels
    bool posted = false;    // is the list open
    Time posted_at = 0;
    bool awaits_pointer = false; // the mouse went down on the button, and is to go on in the list
    bool scrolls = false;        // the mouse went down on the scroll bar, which has it until it comes up
};

// Makes the widgets, all managed but the form around them. They carry the menu in XmNuserData, and the form takes it
// along when it goes.
void XpOptUtilCreateMenu(xp_option_menu *menu, Widget parent, XmFontList fonts, int visible_items);

// The keys that open the list, for buttons in which the arrows alone do something else.
inline constexpr char xp_option_menu_keys[] = "a <Key>osfDown: ArmAndActivate()\n"
                                              "m <Key>osfDown: ArmAndActivate()\n"
                                              "a <Key>osfUp: ArmAndActivate()\n"
                                              "m <Key>osfUp: ArmAndActivate()";

// Shows the options and the selected one, after either has changed.
void XpOptUtilUpdateOptions(xp_option_menu *menu);

// --- the list; option_list.cpp ---

// Opens the list with a row highlighted, -1 for that of the selected option. The event is what the user did, null for
// nothing.
void XpOptUtilPostMenu(xp_option_menu *menu, const XEvent *event, int row);
void XpOptUtilUnpostMenu(xp_option_menu *menu);
