#include "uif/xp/table/selection.h"

#include <algorithm>

// --- pairs ---

bool table_selection::has(number_pair pair) const {
    const std::size_t place = place_of(pair);
    return pair.first <= columns && place < places.size() && places[place] > 0;
}

bool table_selection::covers(number_pair cell) const {
    return count > 0 && (has(cell) || has({0, cell.second}) || has({cell.first, 0}));
}

void table_selection::add(number_pair pair) {
    if (has(pair)) return;
    if (pair.first > columns) {
        const table_cells all = pairs();
        clear();
        places.clear();
        columns = std::max(pair.first, 2 * columns);
        replace(all);
    }
    const std::size_t place = place_of(pair);
    if (place >= places.size()) places.resize(place + 1);
    order.push_back(pair);
    places[place] = static_cast<int>(order.size());
    count++;
}

void table_selection::remove(number_pair pair) {
    if (!has(pair)) return;
    places[place_of(pair)] = 0;
    count--;
}

void table_selection::clear() {
    for (const number_pair &pair : order)
        places[place_of(pair)] = 0;
    order.clear();
    count = 0;
}

void table_selection::replace(const table_cells &pairs) {
    clear();
    for (const number_pair &pair : pairs)
        add(pair);
}

const table_cells &table_selection::pairs() {
    if (count != static_cast<int>(order.size())) {
        table_cells left;
        for (std::size_t i = 0; i < order.size(); i++)
            if (places[place_of(order[i])] == static_cast<int>(i) + 1) left.push_back(order[i]);
        replace(left);
    }
    return order;
}

// What has gone with its row or column becomes -1.
static int moved(int number, int at, int count) {
    if (number < at || number == 0) return number;
    return number < at - count ? -1 : number + count;
}

void table_selection::rows_changed(int row, int count) {
    table_cells all = pairs();
    for (number_pair &pair : all)
        pair.second = moved(pair.second, row, count);
    std::erase_if(all, [](const number_pair &pair) { return pair.second < 0; });
    replace(all);
}

void table_selection::columns_changed(int column, int count) {
    table_cells all = pairs();
    for (number_pair &pair : all)
        pair.first = moved(pair.first, column, count);
    std::erase_if(all, [](const number_pair &pair) { return pair.first < 0; });
    replace(all);
}

// --- ranges ---

namespace {
struct rectangle {
    rectangle(number_pair a, number_pair b)
        : left(std::min(a.first, b.first)), right(std::max(a.first, b.first)), top(std::min(a.second, b.second)),
          bottom(std::max(a.second, b.second)) {}
    int left, right, top, bottom;
};

template <class Work> void for_each_outside(const rectangle &hole, const rectangle &all, Work work) {
    for (int row = all.top; row <= all.bottom; row++) {
        const bool has_hole = row >= hole.top && row <= hole.bottom;
        for (int column = all.left; column <= all.right; column++) {
            if (has_hole && column >= hole.left && column <= hole.right)
                column = hole.right;
            else
                work(number_pair{column, row});
        }
    }
}
} // namespace

void range_selection::begin(const table_selection &selection, number_pair from, bool select) {
    anchor = from;
    last = {-1, -1};
    selects = select;
    before = selection;
}

void range_selection::extend(table_selection *selection, number_pair to) {
    if (anchor.first < 0 || to == last) return;
    const rectangle wanted(anchor, to);
    if (last.first < 0) {
        for_each_outside({{-1, -1}, {-1, -1}}, wanted, [&](number_pair pair) { selection->set(pair, selects); });
    } else {
        const rectangle old(anchor, last);
        for_each_outside(old, wanted, [&](number_pair pair) { selection->set(pair, selects); });
        for_each_outside(wanted, old, [&](number_pair pair) { selection->set(pair, before.has(pair)); });
    }
    last = to;
}
