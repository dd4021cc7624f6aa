// What the user does in a table with the keyboard and the mouse.
#pragma once
#include "uif/xp/table/table.h"

void xp_add_table_keys(xp_table *table);
void xp_add_table_mouse(xp_table *table, Widget view);

// A range that the user selects with the mouse is given up, or stays as it is. Nothing happens when that's in another
// table.
void xp_cancel_drag(xp_table *table);
void xp_end_drag(const xp_table *table);
void xp_forget_clicks(const xp_table *table); // it goes

// The third button, or a key, opens the editor of a cell when the application allows it.
void xp_press_for_editor(xp_table *table, XEvent *event);
void xp_edit_cell(xp_table *table, cell_place cell, const XEvent &event);

// The actions that the translation tables of this room name.
using xp_action = void(Widget widget, XEvent *event, String *parameters, Cardinal *count);
xp_action XpTableTraversalAction; // up, down, left, right; Up, Down, Left, Right by a page; begin
xp_action XpTableKeypressAction;  // its parameters stand in keyboard.cpp
xp_action XpTableFocusInOut;
xp_action XpTablePopupPress, XpTablePopupRelease;
xp_action XpTableUpDownNavAction, XpTableLeftRightNavAction; // from the editors of the edit area
xp_action XpTableToggleLeft, XpTableOptionBtnCancel;
xp_action XpTableTextPopupCancel, dummy_tab;
