// The messages before the current one, and which of them the message window shows: it can be scrolled back to older
// ones, and sideways along long ones.
#pragma once
#include <deque>
#include <string>

struct message_line {
    std::wstring text;
    bool has_colors = false;
    int columns = 0; // that it takes of the window, where these are more than its characters
};

// How far the window is scrolled in one direction: from 0 to most.
struct scrolled {
    int by = 0, most = 0;

    double fraction() const { return most > 0 ? static_cast<double>(by) / most : 0; }
    bool move(int step);                // false at the end
    int step_to(double fraction) const; // to the nearest place
};

class message_history {
public:
    static constexpr int most_lines = 100;

    // Forgets everything. The window has so many rows for these lines, and columns; without rows nothing is kept.
    void begin(int rows, int columns);

    void append(const message_line &line); // an empty one is not kept; shows the newest lines from their beginning

    // Row 0 is the lowest. Null where the window has no such row, an empty line where there is no message.
    const message_line *row(int index) const;
    const message_line *newest() const; // null without one

    scrolled back, sideways;

private:
    std::deque<message_line> lines; // the newest first
    int rows = 0, columns = 0;
};
