/*
 * Finds items and view positions on an axis by binary search in its edges, of which there is one
 * more than items. Steps and pages turn one position or item into the next; axis_window then picks
 * the part of a long axis that a window covers.
 */
#include "uif/xp/table/axis.h"

#include <algorithm>
#include <utility>

int table_axis::first_edge_from(int position) const {
    const auto edge = std::ranges::lower_bound(edges, position);
    return std::min(static_cast<int>(edge - edges.begin()), count());
}

int table_axis::at(int position) const {
    // With edges 0, 11, 32 position 11 finds edge 2 and gives item 1; position 40 is clamped from
    // 2 to 1. Without items both bounds are -1.
    const auto behind = std::ranges::upper_bound(edges, position);
    return std::clamp(static_cast<int>(behind - edges.begin()) - 1, std::min(0, count() - 1), count() - 1);
}

int table_axis::step_forward(int position, int line) const {
    const int item = at(position);
    if (item < 0) return 0;
    if (line > 0) {
        const int next_line = start(item) + ((position - start(item)) / line + 1) * line;
        if (next_line < edges[item + 1]) return next_line;
    }
    return end(item);
}

int table_axis::step_back(int position, int line) const {
    // Looking one pixel before the position makes a view at the start of an item step into the one
    // before it.
    const int item = at(position - 1);
    if (item < 0 || position <= 0) return 0;
    if (line <= 0) return start(item);
    return start(item) + (position - start(item) - 1) / line * line;
}

int table_axis::page_forward(int position, int view) const {
    if (count() == 0) return 0;
    int item = std::max(first_edge_from(position + view) - 1, 0);
    // With edges 0, 10, 20, 30 a view of 25 at 0 ends in item 2, so the next page begins with item
    // 1, the last whole one. An item that fills the view is passed by its end.
    if (item > 0 && position < start(item - 1)) item--;
    return position < start(item) ? start(item) : end(item);
}

int table_axis::page_back(int position, int view) const {
    const int current = first_edge_from(position);
    int item = current < count() ? std::min(first_edge_from(end(current) - view + 1), current) : current;
    if (item == current && item > 0 && start(item) >= position) item--;
    return start(item);
}

int table_axis::item_after_page(int item, int view) const {
    const int last_pixel = start(item) + view - 1, found = at(last_pixel);
    const bool is_whole = last_pixel >= end(found) - 1;
    return std::min(std::max(is_whole ? found : found - 1, item + 1), count() - 1);
}

int table_axis::item_before_page(int item, int view) const {
    const int first_pixel = end(item) - view, found = at(first_pixel);
    const bool is_whole = first_pixel <= start(found);
    return std::max(std::min(is_whole ? found : found + 1, item - 1), 0);
}

int table_axis::position_to_show(int item, int position, int view) const {
    const int at_begin = start(item), at_end = end(item) - (view - border);
    if (at_begin < position && at_end < position) return at_begin;
    return std::max(at_end, position);
}

bool axis_window::cover(int low, int high, int view_low, int view_high) {
    const axis_window before = *this;
    const int view = view_high - view_low;
    // For a view from 20000 to 20500 on an axis of 40000, the origin becomes (40500 - 15750) / 2 =
    // 12375. It stays there until the view leaves 12375 to 28125, so small scrolls don't move the
    // window.
    if (high - low <= std::max(largest, view + 1))
        *this = {low, high - low};
    else if (view > largest)
        *this = {view_low, view};
    else if (origin > view_low || origin + size < view_high)
        *this = {std::clamp((view_low + view_high - largest) / 2, 0, high - largest), largest};
    // X has no windows of size 0, which an empty axis would ask for.
    size = std::max(size, 1);
    return origin != before.origin || size != before.size;
}
