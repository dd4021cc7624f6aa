// How the user changes what the cells hold: in the edit area above the table, which always shows the current cell, and
// in editors that open over a cell.
#pragma once
#include "uif/xp/table/table.h"

// --- edit_area.cpp ---

bool XpTableEditable(const xp_table &table, int column);
bool XpTableMulti(const xp_table &table, cell_place cell); // may its text have several lines

// The edit area. It is there as long as something can be edited.
void XpTableInvokeEditArea(xp_table *table); // shows or hides it
void XpTableSetText(xp_table *table);        // lets it show the current cell as it is now

// Keys in the cells that go there.
void xp_enter_editor(xp_table *table, cell_place cell);
void xp_type_in_editor(xp_table *table, cell_place cell, const XEvent &event);
void xp_paste_in_editor(xp_table *table, cell_place cell);

// What all editors share. The changes are reported; they answer as the calls of reports.h.
bool xp_change_choice(xp_table *table, cell_place cell, int choice);
bool xp_change_text(xp_table *table, cell_place cell, const std::wstring &text);
std::wstring xp_text_in(Widget text);
xp_option_menu *xp_create_option_editor(xp_table *table, Widget parent, std::function<void()> closed);

// --- popup_editors.cpp ---

// The editor that opens over a cell, which has to show.
void xp_open_editor(xp_table *table, cell_place cell, const XEvent &event);
void xp_close_editor(const xp_table *table); // without a change
