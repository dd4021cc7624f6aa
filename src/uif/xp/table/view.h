// Which part of a table can be seen.
#pragma once
#include "uif/xp/table/table.h"

// Shows the part of the table at which the view stands. Cells that were there before keep their widgets; anew places
// and draws them as well.
void xp_table_show_view(xp_table *table, bool anew);

void xp_table_scroll(xp_table *table, int x, int y);        // as far as there is something to see
void XpTableShowEditCell(xp_table *table, cell_place cell); // moves the view only when it must

bool xp_read_view_size(xp_table *table); // true when it is another one
void xp_add_table_scrolling(xp_table *table);
