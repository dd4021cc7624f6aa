/*
 * Keeps the selected cells in a list, in the order they came, and beside it a flat array through
 * which has needs one lookup. remove just zeroes a cell's place, so the list can hold stale
 * entries until cells() packs it; a count below the list's size shows that there are some.
 * range_selection works on top of this: begin copies the selection, and extend changes the cells
 * in which the old and the new rectangle differ.
 */
#include "uif/xp/table/selection.h"

#include <algorithm>

// --- cells ---

bool table_selection::has(cell_place cell) const {
    // A row or column of -1 takes slot 0 of its direction: with 3 columns, {1, 2} has index 2 * 4
    // + 3 = 11. A column beyond the width would run into the slots of the next row, hence its own
    // check.
    const std::size_t index = index_of(cell);
    return cell.column < columns && index < places.size() && places[index] > 0;
}

bool table_selection::covers(cell_place cell) const {
    return count > 0 && (has(cell) || has({cell.row, -1}) || has({-1, cell.column}));
}

void table_selection::add(cell_place cell) {
    if (has(cell)) return;
    // Indexes depend on columns, so a greater width means building all anew from a copy. clear has
    // to run while the old indexes still hold. Doubling keeps this rare: column 4 with 4 columns
    // gives 8.
    if (cell.column >= columns) {
        const table_cells all = cells();
        clear();
        places.clear();
        columns = std::max(cell.column + 1, 2 * columns);
        replace(all);
    }
    const std::size_t index = index_of(cell);
    if (index >= places.size()) places.resize(index + 1);
    order.push_back(cell);
    places[index] = static_cast<int>(order.size());
    count++;
}

void table_selection::remove(cell_place cell) {
    if (!has(cell)) return;
    places[index_of(cell)] = 0;
    count--;
}

void table_selection::clear() {
    for (const cell_place &cell : order)
        places[index_of(cell)] = 0;
    order.clear();
    count = 0;
}

// The argument must not be order itself, which clear empties first.
void table_selection::replace(const table_cells &cells) {
    clear();
    for (const cell_place &cell : cells)
        add(cell);
}

const table_cells &table_selection::cells() {
    // A cell that was removed and added again is in order twice, and its place names the later
    // entry: A, B, A with A's place at 3 becomes B, A.
    if (count != static_cast<int>(order.size())) {
        table_cells left;
        for (std::size_t i = 0; i < order.size(); i++)
            if (places[index_of(order[i])] == static_cast<int>(i) + 1) left.push_back(order[i]);
        replace(left);
    }
    return order;
}

constexpr int gone = -2; // with its row or column

// With at 2 and count -3, numbers 2 to 4 are gone and 5 becomes 2. The -1 of whole rows and
// columns is below at and stays.
static int moved(int number, int at, int count) {
    if (number < at) return number;
    return number < at - count ? gone : number + count;
}

void table_selection::rows_changed(int row, int count) {
    table_cells all = cells();
    for (cell_place &cell : all)
        cell.row = moved(cell.row, row, count);
    std::erase_if(all, [](const cell_place &cell) { return cell.row == gone; });
    replace(all);
}

void table_selection::columns_changed(int column, int count) {
    table_cells all = cells();
    for (cell_place &cell : all)
        cell.column = moved(cell.column, column, count);
    std::erase_if(all, [](const cell_place &cell) { return cell.column == gone; });
    replace(all);
}

// --- ranges ---

namespace {
struct rectangle {
    rectangle(cell_place a, cell_place b)
        : left(std::min(a.column, b.column)), right(std::max(a.column, b.column)), top(std::min(a.row, b.row)),
          bottom(std::max(a.row, b.row)) {}
    int left, right, top, bottom;
};

template <class Work> void for_each_outside(const rectangle &hole, const rectangle &all, Work work) {
    for (int row = all.top; row <= all.bottom; row++) {
        const bool has_hole = row >= hole.top && row <= hole.bottom;
        for (int column = all.left; column <= all.right; column++) {
            // Jumps to the hole's last column; the loop's own step then leaves the hole.
            if (has_hole && column >= hole.left && column <= hole.right)
                column = hole.right;
            else
                work(cell_place{row, column});
        }
    }
}
} // namespace

void range_selection::begin(const table_selection &selection, cell_place from, bool select) {
    anchor = from;
    last = {};
    selects = select;
    before = selection;
}

void range_selection::extend(table_selection *selection, cell_place to) {
    constexpr cell_place none;
    if (anchor == none || to == last) return;
    const rectangle wanted(anchor, to);
    if (last == none) {
        for_each_outside({none, none}, wanted, [&](cell_place cell) { selection->set(cell, selects); });
    } else {
        const rectangle old(anchor, last);
        for_each_outside(old, wanted, [&](cell_place cell) { selection->set(cell, selects); });
        // With the anchor at {1, 1}, going from {3, 3} to {2, 4} sets column 4 in rows 1 and 2,
        // then gives columns 1 to 3 of row 3 their earlier state.
        for_each_outside(wanted, old, [&](cell_place cell) { selection->set(cell, before.has(cell)); });
    }
    last = to;
}
