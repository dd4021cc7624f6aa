// Where windows and icons stand in the client area. Nothing here asks the display; view is what can be seen of the
// area.
#pragma once
#include "uif/xp/windows/geometry.h"

#include <vector>

// New windows go down a diagonal from the upper left corner. One that would reach out of view begins the next diagonal,
// 20 pixels further to the right.
class xp_new_windows {
public:
    xp_spot place(xp_size window, xp_size view);

private:
    xp_spot next{20, 20}, diagonal{40, 20};
};

// The same for windows that are there already, below the icons; the result is in their order.
std::vector<xp_spot> xp_cascade(const std::vector<xp_size> &windows, xp_size view, int icon_box_height);

// Fills the view below the icons with windows in columns. The last columns hold one window more than the others where
// they don't come out even.
std::vector<xp_geometry> xp_tile(int windows, xp_size view, int icon_box_height);
void _calc_tile_paras(int windows, int *columns, int *rows); // rows of the first columns

// Icons stand in rows along the top. A slot stays with its icon while the window is open.
struct xp_icon_slot {
    bool used;
    int x, y; // of the title
    int width, height;
};
// The index of the slot that an icon gets: a free one that is large enough, or a new one at the end.
int xp_take_icon_slot(std::vector<xp_icon_slot> &slots, int title_width, int image_width, int height, int view_width);
