/*
 * Lays out a full column again so that a new menu fits, and undoes this when that menu goes.
 * check_menu_screen_place records the column with its holder, and release_menu_screen_place later
 * finds it by the same pair. In between, get_forced_cascading answers a direction for the column.
 */
#include "graphics/menus/cascading.h"

#include "base/scanner.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_device.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/stack.h"

#include <algorithm>
#include <map>

namespace {

int cascading_level = -2;
int direction = cascades_right;

// A column that was laid out again: for which menu, and from how many menus on.
struct full_column {
    int holder, count;
};
std::map<int, full_column> full_columns;

int resolve(int column) {
    return column == current_column ? get_current_menu_column() : column;
}

// With 5 menus, level 3 moves 5 - 3 + 1 = 3 of them and level -2 moves 1. The oldest is never
// moved, and the inner max keeps the upper bound from falling below 0 in an empty column.
int menus_to_move(int in_column) {
    const int wanted = cascading_level > 0 ? in_column - cascading_level + 1 : -cascading_level - 1;
    return std::clamp(wanted, 0, std::max(in_column - 1, 0));
}

// Takes the newest menus off the screen and puts them back, each where it belongs now.
void redisplay_menus(int count) {
    if (count < 1) return;
    // The size is taken before pushing, so that only menus pushed here come back and older ones
    // stay on the stack.
    const int override = menu_set_reset_override(1), size = kovmenu_stack_size();
    for (int i = 0; i < count && !push_menu(); i++) {
    }
    while (kovmenu_stack_size() > size && !pop_one_menu()) {
    }
    menu_set_reset_override(override);
}

} // namespace

void init_forced_cascading() {
    direction = get_forced_cascading_dir();
    // Columns are forgotten only when no menu is open, as open ones may still hold them.
    if (num_of_commands_menu() < 0) full_columns.clear();
}

int set_forced_cascading_level(int level) {
    return cascading_level = level;
}

int set_config_cascading_level(const wchar_t *value) {
    int level;
    if (kov_wsscanf(value, "%d", &level) != 1) return 100;
    set_forced_cascading_level(level);
    return 0;
}

// A column already laid out again is refused until its holder gives it up.
int forced_cascading_possible(int column) {
    return cascading_level && menus_have_device() && !get_user_menu_cascading() &&
           !full_columns.contains(resolve(column));
}

int get_forced_cascading(int column) {
    return full_columns.contains(resolve(column)) ? direction : no_cascading;
}

int check_menu_screen_place(int menu, unsigned type, int rows, int menus, int column) {
    // Resolved at once, since the record must keep a real column even when another becomes
    // current.
    column = resolve(column);
    if (!is_frame_menu_type(type) || is_top_menu_type(type) || !forced_cascading_possible(column)) return 0;
    const double height = calc_menu_frame_size(type, rows, menus).height;
    if (new_menu_left_upper_corner(column, type).y - height >= lowest_frame) return 0;
    const int count = menus_to_move(num_main_menus_in_column(column));
    // Stored before the menus return, so that the column already counts as full while they are
    // placed.
    full_columns[column] = {menu, count};
    redisplay_menus(count);
    return 1;
}

void forget_menu_screen_place(int menu) {
    std::erase_if(full_columns, [menu](const auto &full) { return full.second.holder == menu; });
}

int release_menu_screen_place(int menu, int column) {
    const auto full = full_columns.find(resolve(column));
    if (full == full_columns.end() || full->second.holder != menu) return 0;
    const int count = full->second.count;
    // The count is copied first because erasing ends the iterator, and the column must be free
    // again before its menus are put back.
    full_columns.erase(full);
    redisplay_menus(count);
    return 1;
}
