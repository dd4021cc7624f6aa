/*
 * Turns the state of a menu row into colours and hands the row to the device, and redraws rows
 * after their highlight, colour or position changes. Drawing goes from display_one_menu_item
 * through colours_of to put_menu_item, which sends scroll rows another way. Setters write to the
 * item tables first and draw afterwards, because colours_of reads those tables again. Names are
 * looked up to menu numbers, and numbers to the slot and row that drawing needs. Scrolling fills
 * the table that maps rows to items anew and then draws the rows of the slot.
 */
#include "graphics/menus/display.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "graphics/input.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_device.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/table.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int greyed = 6;      // a colour
constexpr int marks_items = 1; // a highlight type

// What a row is like. Where buttons have edges, these are lit from above, or from below when they are pressed.
enum row_state { plain_row, row_under_pointer, highlighted_row };
struct state_colours {
    int text, background, face, light, dark;
};
// Indexed by row_state, so the entries must keep the order of that enum.
constexpr state_colours flat_colours[] = {{0, 3, 3, -1, -1}, {3, 0, 0, -1, -1}, {0, 1, 1, -1, -1}};
// In the same order. The pressed look comes from swapping the edges: 15 and 16 under the pointer
// become 16 and 15 on a highlighted row.
constexpr state_colours button_colours[] = {{0, 3, 3, -1, -1}, {0, 3, 17, 15, 16}, {0, 3, 1, 16, 15}};

// A highlight wins over the pointer, unless the menu marks its items: then the mark alone shows
// the highlight, and the row is coloured like one that is not highlighted.
row_state state_of(const menu_row &row, bool is_highlighted, bool has_mark) {
    const menu_row &current = get_current_menu();
    if (is_highlighted && !has_mark) return highlighted_row; // wherever the pointer is
    return current.row == row.row && current.slot == row.slot ? row_under_pointer : plain_row;
}

row_colours colours_of(const menu_row &row) {
    const bool is_accessible = s_m_item_accessible(row.slot, row.row);
    const bool is_highlighted = s_m_item_highlight(row.slot, row.row);
    const bool has_mark = highlight_type_of_menu(index_of_active_menu(row.slot)) == marks_items;
    // What an item that can't be picked looks like. An accessible one replaces this as a whole, so
    // the pointer changes nothing on a greyed row.
    state_colours state = {is_titled_compound_menu_type(get_qel_menu_type(row.slot)) ? 3 : 0, greyed, greyed, -1, -1};
    if (is_accessible) {
        const auto &states = button_display_mode() ? button_colours : flat_colours;
        state = states[state_of(row, is_highlighted, has_mark)];
    }
    const int colour = s_m_item_color(row.slot, row.row);
    // A mark has the text colour when its item is highlighted and the face colour otherwise: 0 or
    // 3 on a plain row. A negative swatch passes unchanged even for a greyed item, so that one
    // without a swatch doesn't get a grey one.
    return {
        .text = state.text,
        .background = state.background,
        .mark = !has_mark        ? -1
                : is_highlighted ? state.text
                                 : state.face,
        .swatch = is_accessible || colour < 0 ? colour : greyed,
        .face = state.face,
        .light = state.light,
        .dark = state.dark,
    };
}

void put_scroll_item(const menu_row &row, bool up, const row_colours &colours) {
    const menu_constants menus = get_default_menu_cons();
    const double x = menus.item_width / 2, y = menus.item_height / 2;
    // The sign of the tip turns the arrow over. With an item_height of 0.6, y is 0.3: upwards the
    // base lies at 0.15 and the tip at 0.45, downwards the base at 0.45 and the tip at 0.15.
    const double side = menus.item_width / 20, tip = up ? menus.item_height / 4 : -menus.item_height / 4;
    const double upward[][2] = {{x - side, y - tip}, {x, y + tip}, {x + side, y - tip}};
    // Not in the order of the list above, so that both triangles are walked round in the same
    // direction. The upward order with a negative tip would run the other way.
    const double downward[][2] = {{x - side, y - tip}, {x + side, y - tip}, {x, y + tip}};
    call_menu_device<&graph_fns::put_scroll_menu_item>(&row, up ? upward : downward, colours.text, colours.background,
                                                       colours.face, colours.light, colours.dark);
}

// Highlighting.

int set_highlight(int slot, int row, int on) {
    // The slot is the answer also when nothing was changed, so callers can't tell from it whether
    // the item was accessible.
    if (slot < 0 || !s_m_item_accessible(slot, row)) return slot;
    set_s_m_item_highlight(slot, row, on);
    display_one_menu_item({row, slot});
    return slot;
}

int set_highlight_in_menu(int menu, int index, int on) {
    const int slot = find_active_of_menu_num(menu);
    if (slot < 0) return 0;
    const int row = find_row_of_menu_item(menu, index);
    // An item that is scrolled out of view has no row to draw. Its flag is then stored by menu and
    // index, under the same condition of access, and shows when the item is drawn again.
    if (row >= 0)
        set_highlight(slot, row, on);
    else if (accessible_of_menu_item(menu, index))
        set_highlight_of_menu_item(menu, index, on);
    // Says that the menu has a slot, not that the item took the highlight.
    return 1;
}

int set_highlight_by_name(const wchar_t *menu, const wchar_t *item, int on) {
    if (!menu || !item) return 0;
    const int number = find_menu_(menu), index = find_item_in_menu_num(number, item);
    return index >= 0 && set_highlight_in_menu(number, index, on);
}

// Other than a highlight, a colour is stored for menus off the screen and for items that can't be
// picked too. Drawing is left out when there is no slot or row.
int set_colour(int menu, int index, int colour) {
    if (index < 0) return 0;
    set_color_of_menu_item(menu, index, colour);
    const int slot = find_active_of_menu_num(menu), row = find_row_of_menu_item(menu, index);
    if (slot >= 0 && row >= 0) display_one_menu_item({row, slot});
    return 1;
}

int scroll_by_half(int menu, int direction) {
    const int rows = num_active_items(menu);
    if (rows <= 0) return 0;
    // Half of the rows but one, and at least one place: 11 rows move by 5, and 2 rows by 1 where
    // the division gives 0.
    _scroll_menu_num_(menu, direction * std::max((rows - 1) / 2, 1));
    return 1;
}

} // namespace

void put_menu_item(const menu_row &row, const row_colours &colours) {
    const ignored_interrupts ignored;
    row_content content;
    decode_menu_item(index_of_active_menu(row.slot), row.row, &content);
    // A scroll row is an arrow without text, so its mark and swatch are dropped. The index tells
    // which way the arrow points.
    if (content.kind == scroll_row) return put_scroll_item(row, content.index == scroll_up_item, colours);
    call_menu_device<&graph_fns::put_menu_item>(&row, colours.text, colours.background, colours.mark, colours.swatch,
                                                colours.face, colours.light, colours.dark);
}

void display_one_menu_item(const menu_row &row) {
    // Setters may call this without asking first: without a device, or for a row that doesn't
    // exist, nothing is drawn.
    if (menus_have_device() && s_m_item_exists(row.slot, row.row)) put_menu_item(row, colours_of(row));
}

int kovmenu_highlight(const char *menu, const char *item) {
    // Names are tested before they are widened. The widened temporaries live until the end of the
    // whole expression, so their pointers hold during the call.
    return menu && item && kovmenu_highlight_ws(to_wide(menu).c_str(), to_wide(item).c_str());
}
int kovmenu_dehighlight(const char *menu, const char *item) {
    return menu && item && kovmenu_dehighlight_ws(to_wide(menu).c_str(), to_wide(item).c_str());
}
int kovmenu_highlight_ws(const wchar_t *menu, const wchar_t *item) {
    return set_highlight_by_name(menu, item, 1);
}
int kovmenu_dehighlight_ws(const wchar_t *menu, const wchar_t *item) {
    return set_highlight_by_name(menu, item, 0);
}
int highlight_item_in_menu(int menu, int index) {
    return set_highlight_in_menu(menu, index, 1);
}
int dehighlight_item_in_menu(int menu, int index) {
    return set_highlight_in_menu(menu, index, 0);
}
int s_m_highlight_item(int slot, int row) {
    return set_highlight(slot, row, 1);
}
int s_m_dehighlight_item(int slot, int row) {
    return set_highlight(slot, row, 0);
}

int kovmenu_set_highlight_type(const char *menu, int type) {
    const int number = find_menu_named(menu);
    // colours_of asks for the type whenever it draws. A change while the menu is shown would leave
    // rows of both kinds side by side until the rest is drawn.
    if (number < 0 || find_active_of_menu_num(number) >= 0) return 0;
    set_highlight_type_of_menu(number, type);
    return 1;
}

int kovmenu_set_item_color(const char *menu, const char *item, int colour) {
    return item && kovmenu_set_item_color_ws(menu, to_wide(item).c_str(), colour);
}

int kovmenu_set_item_color_ws(const char *menu, const wchar_t *item, int colour) {
    const int number = find_menu_named(menu);
    return item && set_colour(number, find_item_in_menu_num(number, item), colour);
}

int menu_reset_colors(int menu) {
    // Written straight to the table, since set_colour would draw the rows one by one. A single
    // redraw follows.
    for (int i = 0; i < items_count_of_menu(menu); i++)
        set_color_of_menu_item(menu, i, -1);
    display_menu_items(menu);
    return 1;
}

int _scroll_menu_num_(int menu, int delta) {
    const int slot = find_active_of_menu_num(menu);
    // The same answer as for a menu that stands at its first item.
    if (slot < 0) return 0;
    const int last = visible_items_count_of_menu(menu) - 1;
    // Positions count visible items. With 20 of them and the first row at 5, a delta of 3 leads to
    // 2, -3 to 8, and 7 stops at 0. The inner max keeps the upper bound from falling below 0 in a
    // menu without visible items, for which std::clamp would be undefined.
    fill_items_mapping_table(menu, std::clamp(first_regular_item_in(menu) - delta, 0, std::max(last, 0)));
    // The table gives rows other items now, so the whole slot is drawn.
    for (int row = 0; row < get_menu_items(slot); row++)
        display_one_menu_item({row, slot});
    return first_regular_item_in(menu);
}

int menu_scroll_half_up(int menu) {
    return scroll_by_half(menu, 1);
}
int menu_scroll_half_down(int menu) {
    return scroll_by_half(menu, -1);
}
int menu_scroll_half_menu_up(std::intptr_t, std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t,
                             std::intptr_t) {
    return menu_scroll_half_up(static_cast<int>(menu));
}
int menu_scroll_half_menu_down(std::intptr_t, std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t,
                               std::intptr_t) {
    return menu_scroll_half_down(static_cast<int>(menu));
}

int kovmenu_set_select_scroll(const char *menu, int on) {
    return menu && kovmenu_set_select_scroll_ws(to_wide(menu).c_str(), on);
}

int kovmenu_set_select_scroll_ws(const wchar_t *menu, int on) {
    const int number = find_menu_(menu);
    if (number < 0) return 0;
    set_select_scroll_of_menu(number, on);
    return 1;
}

int scroll_menus_by_pattern(wchar_t *text) {
    wchar_t *const tab = std::wcschr(text, L'\t');
    // Text without a tab scrolls nothing and stays whole; with one, the caller's own buffer is
    // cut.
    if (!tab) return 0;
    *tab = 0;
    int moved = 0;
    // number_active_menus() is itself the top slot, so the loop includes it.
    for (int slot = number_active_menus(); slot >= 0; slot--) {
        const int menu = index_of_active_menu(slot);
        // The call stands on the right of |=, so the remaining menus scroll even after one has
        // moved.
        if (select_scroll_of_menu(menu)) moved |= scroll_one_menu_by_pattern(menu, text);
    }
    return moved;
}

// The item that is found gets the second row: the first one scrolls the menu.
int scroll_one_menu_by_pattern(int menu, const wchar_t *pattern) {
    int item = -1;
    if (!get_open_menu(menu) || !locate_string_in_menu(pattern, 0, menu, 0, &item)) return 0;
    const int found = visible_index_of_menu_item(menu, item), position = first_regular_item_in(menu);
    if (found < 0 || position < 0) return 0;
    // Makes found - 1 the new first position. From position 5 with the item at 12, the delta is -6
    // and the first row gets 11. An item at 0 is held there by the clamp and stands in the first
    // row. The comparison turns the new position into whether anything moved.
    return _scroll_menu_num_(menu, position + 1 - found) != position;
}

// When a code has several buttons set, the first test that fits decides: left before middle before
// right.
int mouse_button_num(int code) {
    if (code & pick_code::left) return 0;
    if (code & pick_code::middle) return 1;
    return code & pick_code::right ? 2 : -1;
}

int string_mouse_button_num(const char *name) {
    // The place in this list is the answer, so the order must agree with mouse_button_num.
    constexpr const char *names[] = {"LEFT_BUTTON", "MIDDLE_BUTTON", "RIGHT_BUTTON"};
    const auto found = std::ranges::find_if(names, [name](const char *known) { return !u_strcmp(known, name); });
    return found == std::end(names) ? -1 : static_cast<int>(found - names);
}

int process_mouse_pick(const double *point, int button) {
    // The action is looked up for the menu in the top slot.
    const int menu = index_of_active_menu(number_active_menus()), number = mouse_button_num(button);
    const action *const bound = get_mouse_button_action(menu, number);
    if (!bound || !bound->kind || !bound->function) return 0;
    const auto where = reinterpret_cast<std::intptr_t>(point);
    // Actions come in two shapes. With an id, the function gets id and value first, then the
    // addresses of the point and of the button; without one, it gets the address of the point and
    // the button itself. The button's address is that of a parameter and holds only during the
    // call.
    if (bound->id)
        bound->function(bound->id, bound->value, where, reinterpret_cast<std::intptr_t>(&button), 0, 0);
    else
        bound->function(where, button, 0, 0, 0, 0);
    return 1;
}
