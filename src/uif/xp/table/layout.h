// Where everything in a table stands.
#pragma once
#include "uif/xp/table/table.h"

constexpr int cell_margin = 2; // around the texts of cells and labels

// Brings what has changed to the screen, once the table is there.
void xp_table_update(xp_table *table);
