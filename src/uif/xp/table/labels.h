// The headers above the columns, and the labels beside the rows.
#pragma once
#include "uif/xp/table/table.h"

// Of a justification.
inline unsigned char xp_alignment_of(int kind) {
    if (kind == justification::center) return XmALIGNMENT_CENTER;
    return kind == justification::right ? XmALIGNMENT_END : XmALIGNMENT_BEGINNING;
}

Widget xp_create_table_label(const xp_table *table, Widget board); // not managed
void xp_place_header(const xp_table *table, Widget label, int column, int first_x);
void xp_place_row_label(const xp_table *table, Widget label, int row);
