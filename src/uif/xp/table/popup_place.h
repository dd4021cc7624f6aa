// How large an editor is that opens over a cell, and where it stands in the table. Nothing here asks the display.
#pragma once
#include "uif/xp/app/widget_calls.h"

#include <string_view>

struct text_size {
    int columns, rows;
};
text_size room_for_text(int width, int height, int character_width, int character_height);
text_size size_for_text(std::wstring_view text, text_size room, int least_rows);

// All in pixels of the table. The editor covers the cell, but stays inside the table.
xp_point xp_place_over_cell(const xp_box &cell, int width, int height, int table_width, int table_height);
