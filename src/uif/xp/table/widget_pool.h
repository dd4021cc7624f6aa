// Widgets for what can be seen of a table. What scrolls out of view gives its widget to what comes in, so a table needs
// as many as its window has room for, however large it is.
#pragma once
#include "uif/class_data.h"
#include "uif/xp/app/motif.h"

#include <functional>
#include <map>
#include <vector>

// The cells from the first to the last row and column; none when a last one is smaller.
struct cell_area {
    int first_row = 0, last_row = -1, first_column = 0, last_column = -1;
    bool has(cell_place cell) const {
        return cell.row >= first_row && cell.row <= last_row && cell.column >= first_column &&
               cell.column <= last_column;
    }
    bool operator==(const cell_area &) const = default;
};

class widget_pool {
public:
    std::function<Widget()> make; // one that is neither managed nor mapped

    // Gives widgets to these cells and to no others. Place is called for each cell that got another widget, or with
    // anew for all; the widget shows afterwards.
    void show(const cell_area &area, bool anew, const std::function<void(Widget, cell_place)> &place);

    const std::map<cell_place, Widget> &shown() const { return widgets; }
    Widget find(cell_place cell) const; // null when it isn't shown

private:
    Widget take_spare();

    std::map<cell_place, Widget> widgets;
    std::vector<Widget> spare; // all managed, and not mapped
};
