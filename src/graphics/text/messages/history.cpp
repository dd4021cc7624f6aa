/*
 * Keeps the latest messages, newest first, with the two scroll positions from which the window's
 * rows are picked. Appending a line sets both positions back to 0 and works out their limits anew.
 */
#include "graphics/text/messages/history.h"

#include <algorithm>
#include <cmath>

bool scrolled::move(int step) {
    const int before = by;
    by = std::clamp(by + step, 0, most);
    return by != before;
}

// With most 40, by 10 and a fraction of 0.5, the step is 20 - 10 = 10.
int scrolled::step_to(double fraction) const {
    return static_cast<int>(std::round(most * std::clamp(fraction, 0.0, 1.0) - by));
}

void message_history::begin(int visible_rows, int visible_columns) {
    lines.clear();
    rows = std::clamp(visible_rows, 0, most_lines);
    columns = visible_columns;
    back = sideways = {};
}

void message_history::append(const message_line &line) {
    if (line.text.empty() || !rows) return;
    lines.push_front(line);
    if (lines.size() > most_lines) lines.pop_back();
    int longest = 0;
    for (const message_line &kept : lines)
        longest = std::max({longest, static_cast<int>(kept.text.size()), kept.columns});
    // With 5 rows, 10 kept lines can be scrolled by 9, until the oldest is in the lowest row; 100
    // lines by 95, which still fills the rows.
    back = {0, std::min(most_lines - rows, static_cast<int>(lines.size()) - 1)};
    sideways = {0, std::max(0, longest - columns)};
}

const message_line *message_history::row(int index) const {
    static const message_line nothing;
    if (index < 0 || index >= rows) return nullptr;
    const std::size_t place = index + back.by;
    return place < lines.size() ? &lines[place] : &nothing;
}

const message_line *message_history::newest() const {
    return lines.empty() ? nullptr : &lines.front();
}
