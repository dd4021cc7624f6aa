// What the user does in a table with the keyboard and the mouse.
#pragma once
#include "uif/xp/table/table.h"

// An action that the translation tables of this room name.
using xp_action = void(Widget widget, XEvent *event, String *parameters, Cardinal *count);

// --- keyboard.cpp ---

void xp_add_table_keys(xp_table *table);

xp_action XpTableTraversalAction; // up, down, left, right; Up, Down, Left, Right by a page; begin
xp_action XpTableKeypressAction;  // its parameters stand there
xp_action XpTableFocusInOut;

// --- mouse.cpp ---

void xp_add_table_mouse(xp_table *table, Widget view);
xp_action XpTablePopupPress;

// A range that the user selects with the mouse is given up, or stays as it is. Nothing happens when that's in another
// table.
void xp_cancel_drag(xp_table *table);
void xp_end_drag(const xp_table *table);
void xp_forget_clicks(const xp_table *table); // it goes

// The third button, or a key, opens the editor of a cell when the application allows it.
void xp_press_for_editor(xp_table *table, XEvent *event);
void xp_edit_cell(xp_table *table, cell_place cell, const XEvent &event);

// --- actions of the edit area; edit_area.cpp ---

xp_action XpTableUpDownNavAction, XpTableLeftRightNavAction;
xp_action XpTableOptionBtnCancel;

// --- check_toggle.cpp ---

xp_action XpTableToggleLeft;

// --- actions of the editors that open over a cell; popup_editors.cpp ---

xp_action XpTablePopupRelease, XpTableTextPopupCancel, dummy_tab;
