#include "uif/xp/windows/arrangement.h"

#include <algorithm>

static constexpr int step = 20; // of diagonals
static constexpr int gap = 4;   // around icons

xp_spot xp_new_windows::place(xp_size window, xp_size view) {
    const auto reaches_out = [&](xp_spot at) {
        return at.x + window.width >= view.width || at.y + window.height >= view.height;
    };
    if (reaches_out(next)) {
        if (reaches_out(diagonal)) {
            next = diagonal = {step, step};
        } else {
            next = diagonal;
            diagonal.x += step;
        }
    }
    const xp_spot place = next;
    next = {next.x + step, next.y + step};
    return place;
}

std::vector<xp_spot> xp_cascade(const std::vector<xp_size> &windows, xp_size view, int icon_box_height) {
    std::vector<xp_spot> places;
    const int top = icon_box_height + step;
    int column = step;
    xp_spot next{column, top};
    for (const xp_size &window : windows) {
        if (next.x + window.width > view.width || next.y + window.height > view.height) {
            column += step;
            next = {column, top};
        }
        places.push_back(next);
        next = {next.x + step, next.y + step};
    }
    return places;
}

void _calc_tile_paras(int windows, int *columns, int *rows) {
    *columns = *rows = 0;
    if (windows <= 0) return;
    int side = 1; // of the largest square that they fill
    while ((side + 1) * (side + 1) <= windows)
        side++;
    *columns = side * (side + 1) <= windows ? side + 1 : side;
    *rows = side;
}

std::vector<xp_geometry> xp_tile(int windows, xp_size view, int icon_box_height) {
    constexpr int least = 10;
    int columns, rows;
    _calc_tile_paras(windows, &columns, &rows);
    if (columns == 0) return {};

    std::vector<xp_geometry> places;
    const int top = icon_box_height + gap, with_one_more = windows - columns * rows;
    const int width = std::max(view.width / columns, least);
    for (int column = 0; column < columns; column++) {
        const int in_column = column < columns - with_one_more ? rows : rows + 1;
        const int height = std::max((view.height - top) / in_column, least);
        for (int row = 0; row < in_column; row++)
            places.push_back({column * width, top + row * height, width, height});
    }
    return places;
}

// The last slot of a row may grow up to the edge of the view.
static bool fits(const std::vector<xp_icon_slot> &slots, std::size_t i, xp_size icon, int view_width) {
    const bool ends_row = i + 1 == slots.size() || slots[i + 1].y != slots[i].y;
    if (ends_row) return icon.width <= view_width - slots[i].x - gap;
    return icon.width <= slots[i].width && icon.height <= slots[i].height;
}

static xp_spot behind_last_slot(const std::vector<xp_icon_slot> &slots, xp_size icon, int view_width) {
    constexpr xp_spot first{gap, 36};
    if (slots.empty()) return first;
    const xp_icon_slot &last = slots.back();
    const int x = last.x + last.width + gap;
    if (icon.width <= view_width - gap - x) return {x, last.y};
    return {gap, last.y + icon.height + gap};
}

int xp_take_icon_slot(std::vector<xp_icon_slot> &slots, int title_width, int image_width, int height, int view_width) {
    const xp_size icon{std::max(title_width, image_width), height};
    for (std::size_t i = 0; i < slots.size(); i++) {
        if (slots[i].used || !fits(slots, i, icon, view_width)) continue;
        slots[i].used = true;
        slots[i].width = std::max(slots[i].width, icon.width);
        return static_cast<int>(i);
    }
    const xp_spot place = behind_last_slot(slots, icon, view_width);
    const int title_inset = std::max(0, (image_width - title_width) / 2);
    slots.push_back({true, place.x + title_inset, place.y, icon.width, icon.height});
    return static_cast<int>(slots.size()) - 1;
}
