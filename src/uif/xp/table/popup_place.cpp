/*
 * Works out how many characters an editor gets and where its corner goes, by integer arithmetic on
 * sizes that the caller passes in. room_for_text turns pixels into an upper bound of the kind that
 * size_for_text takes as its room.
 */
#include "uif/xp/table/popup_place.h"

#include "uif/xp/table/text_lines.h"

#include <algorithm>

text_size room_for_text(int width, int height, int character_width, int character_height) {
    constexpr int frame = 8;
    return {std::max((width - frame) / character_width - 10, 1), std::max((height - frame) / character_height - 1, 1)};
}

text_size size_for_text(std::wstring_view text, text_size room, int least_rows) {
    constexpr int most_columns = 72, most_rows = 40, free_columns = 8;
    int longest = 0;
    for_each_line(text, [&](std::wstring_view line) { longest = std::max(longest, static_cast<int>(line.size())); });
    // A line of 200 characters in a room of 30 columns gives 30 + 8 = 38. least_rows is applied
    // last, so it wins over the room.
    return {std::min({longest, most_columns, room.columns}) + free_columns,
            std::max(std::min({line_count(text), most_rows, room.rows}), least_rows)};
}

static int place(int begin, int size, int room) {
    constexpr int free = 4;
    // The lower bound wins: in a room of 100, a size of 30 wanted at 90 moves back to 66, but one
    // of 120 stands at 4 and runs over the far edge.
    return std::max(std::min(begin, room - size - free), free);
}

xp_point xp_place_over_cell(const xp_box &cell, int width, int height, int table_width, int table_height) {
    return {static_cast<short>(place(cell.x, width, table_width)),
            static_cast<short>(place(cell.y + (cell.height - height) / 2, height, table_height))};
}
