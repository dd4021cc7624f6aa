/*
 * Works out where the header menu and the horizontal menus lie in the top row, and puts them on
 * the device there. The header is laid out as a whole by setup_header_menu, the horizontal row
 * menu by menu as each is mapped, beginning anew with a frame menu. map_top_menu relies on what is
 * stored, so the header must be set up, and the y coordinate and right end be given, before it
 * runs. Items are placed from 0 within their row; only the row's position places them on the
 * screen.
 */
#include "graphics/menus/top_rows.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/menus/access.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_types.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace {

struct top_row {
    row_outline position; // its height is that of an item
    std::vector<row_outline> items;
};

int wants_header, header_is_left_aligned = 1, header_number = -1;
top_row header;

// The values from here on last from one horizontal menu to the next, so that each continues where
// the one before ended.
int horizontal_allowed;
double right_end; // of the horizontal row
double item_width, next_x;
bool has_menu;
top_row horizontal;

int get_position(const top_row &row, row_outline *out) {
    *out = row.position;
    return 1;
}

int get_item(const top_row &row, int index, row_outline *item) {
    const bool found = index >= 0 && index < static_cast<int>(row.items.size());
    *item = found ? row.items[index] : row_outline{};
    return found;
}

double total_height(double *item_height) {
    const menu_constants menus = get_default_menu_cons();
    if (item_height) *item_height = menus.item_height;
    return menus.item_height + menus.margin + menus.title_height;
}

double space_between_items() {
    // Rounding up keeps at least one pixel between items, however low they are.
    return round_x_to_int_pixel(get_default_menu_cons().item_height / 10, to_pixel::up);
}
double space_between_menus() {
    return 3 * space_between_items();
}

// Lays the row out again for some menus with so many items in all, up to its right end.
void start_horizontal_row(int total_items, int menus) {
    const menu_constants constants = get_default_menu_cons();
    // For 5 items in 2 menus there are 3 gaps between items and 1 between menus, which is worth 3
    // more: 6 small gaps and two margins.
    const double spaces =
        space_between_items() * (total_items - menus) + space_between_menus() * (menus - 1) + 2 * constants.margin;
    // This is the width left for each item if the row began at 0. The maximum avoids a division by
    // zero for a row without items.
    const double room = (right_end - spaces) / std::max(total_items, 1);
    // Many items make each one narrower than usual. Rounding down keeps their sum within the room.
    item_width = round_x_to_int_pixel(std::min(constants.item_width, room), to_pixel::down);
    const double width = total_items * item_width + spaces;
    horizontal.position.x = right_end - width;
    // The margins are left out here, and map_top_menu adds them again for the whole outline.
    horizontal.position.width = width - 2 * constants.margin;
    horizontal.position.height = constants.item_height;
    next_x = 0;
    has_menu = false;
}

// The items of one more menu in the row.
void setup_horiz_menu(const menu_to_map &shown) {
    // The totals of the frame menu have to cover the menus that follow it, as the item width and
    // the start of the row are fixed here for all of them.
    if (is_frame_menu_type(shown.type)) start_horizontal_row(shown.total_items, shown.total_menus);
    double x = next_x + (has_menu ? space_between_menus() : 0);
    // Only the items of the latest menu are kept, so indexes into the horizontal row count from
    // that menu's first item.
    horizontal.items.clear();
    for (int i = 0; i < shown.rows; i++) {
        horizontal.items.push_back({x, 0, item_width, horizontal.position.height});
        // next_x is the end of an item without a gap, so the next menu adds only the wide one.
        // With width 20 and a gap of 2, two items start at 0 and 22, and the next menu at 42 + 6 =
        // 48. A menu without rows changes nothing.
        next_x = x + item_width;
        x = next_x + space_between_items();
        has_menu = true;
    }
}

bool fits_on_screen(int items, double pitch, double gap) {
    // The last item has no gap behind it, so one is taken off. The test uses the row's y
    // coordinate, which must be set by then.
    const double right = 2 * get_default_menu_cons().margin + items * pitch - gap;
    return items <= most_mapped_rows && is_in_screen(right, header.position.y);
}

} // namespace

int main_header_menu() {
    return wants_header;
}

int set_main_header_menu(int on) {
    // The wish can only change while get_kov_init_status answers 0. The answer is `on` even when
    // it was ignored.
    if (!get_kov_init_status()) wants_header = on;
    return on;
}

int header_menu_number() {
    return header_number;
}

int set_header_menu_left_aligned(int on) {
    return header_is_left_aligned = on;
}

int setup_header_menu(const wchar_t *menu) {
    if (is_menu_open(header_number)) return 0;
    // The number is cleared at once, so that each early return below leaves no header menu. The
    // previous one is needed for the reversal further down.
    const int number = find_menu_(menu), previous = std::exchange(header_number, -1);
    if (!wants_header || number < 0) return 0;
    const menu_constants constants = get_default_menu_cons();
    const double gap = round_x_to_int_pixel(constants.item_height / 4, to_pixel::nearest);
    // The gap is taken off the width and added again in the pitch, so that the columns are about
    // as far apart as a menu with its margins is wide. With item width 20, margin 1, gap 2 and
    // pixels of size 1, the width is 20 and the pitch 22.
    const double width =
        round_x_to_int_pixel(constants.item_width + 2 * constants.margin + 0.1 - gap, to_pixel::nearest);
    const double pitch = width + gap;
    const int count = screen_menu_items_number(number);
    if (!fits_on_screen(count, pitch, gap)) {
        std::fprintf(stderr, "Cannot fit the header menu to the screen.\n");
        wants_header = 0;
        return 0;
    }
    header_number = number;
    header.position.x = 0;
    if (!header_is_left_aligned) {
        double column_start, ignored;
        get_menu_stand_column_start(&column_start, &ignored);
        // This centres the last item over the column of the menu stand, with the others to its
        // left. A row too long for that starts at 0.
        header.position.x = std::max(0.0, column_start - (width - constants.item_width) / 2 - pitch * (count - 1));
        // Reversing twice would restore the old order, so a menu that was the header before is
        // left as it is.
        if (number != previous) menu_reverse_items(number);
    }
    header.items.clear();
    for (int i = 0; i < count; i++)
        header.items.push_back({i * pitch, 0, width, constants.item_height});
    header.position.width = count * pitch - gap;
    header.position.height = constants.item_height;
    return 1;
}

int get_header_menu_position(row_outline *row) {
    *row = {};
    // The outlines of an earlier header menu may still be stored, so the number decides whether
    // there is one.
    return header_number >= 0 && get_position(header, row);
}

int get_header_item_outline(int index, row_outline *item) {
    *item = {};
    return header_number >= 0 && get_item(header, index, item);
}

int get_horiz_menu_position(row_outline *row) {
    return get_position(horizontal, row);
}

int get_horiz_item_outline(int index, row_outline *item) {
    return get_item(horizontal, index, item);
}

double get_header_menu_total_height(double *item_height) {
    return total_height(item_height);
}
double get_horiz_menu_total_height(double *item_height) {
    return total_height(item_height);
}
double get_top_menu_total_height(double *item_height) {
    return total_height(item_height);
}

int top_menu_used() {
    return wants_header || horizontal_allowed;
}

void set_top_menu_y_coord(double y) {
    header.position.y = horizontal.position.y = y;
}
void set_horiz_menu_right_x_coord(double x) {
    right_end = x;
}

int horiz_menu_allowed() {
    return horizontal_allowed;
}

int set_horiz_menu_allowed(int on) {
    return std::exchange(horizontal_allowed, on);
}

int horiz_menu_allowed_for_type(unsigned type) {
    // A frame menu would lay the row out again under the menus that are already in it, so it has
    // to wait until none is mapped. Other types may join the row.
    return horizontal_allowed && !(is_frame_menu_type(type) && last_horiz_menu_mapped() >= 0);
}

// A menu that is being made is in the command path, and isn't mapped yet.
int last_horiz_menu_mapped() {
    return find_last_menu_on_screen_(
        [](const open_menu &open) { return open.mapped && is_horizontal_menu_type(open.type); });
}

int map_top_menu(const menu_to_map &shown) {
    const bool is_header = is_header_menu_type(shown.type);
    if (!is_header) setup_horiz_menu(shown);
    const top_row &row = is_header ? header : horizontal;
    const row_outline &position = row.position;
    menu_place place{
        {position.y, position.x, position.width + 2 * get_default_menu_cons().margin, total_height(nullptr)},
        position.width,
        position.height,
        0,
        row.items};
    // `place` has its own copy of the rows, so cutting it to the rows shown leaves the stored
    // header whole.
    place.rows.resize(std::min<std::size_t>(place.rows.size(), shown.rows));
    const int refused = put_on_device(shown, place);
    if (refused) {
        kov_printf("Horizontal menu creation failed\n");
        crash();
    }
    return refused;
}
