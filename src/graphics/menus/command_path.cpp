/*
 * Keeps the path of open menus, oldest first, with the state of each. Levels are positions in it,
 * from 0 to num_of_commands_menu, which is -1 when the path is empty. Menus are added at the end
 * and removed from there, and nearly all other calls find an entry by its menu number through
 * level_of. A menu that isn't open gives a neutral answer when read and ignores what is stored.
 */
#include "graphics/menus/command_path.h"

#include "graphics/menus/menu_types.h"
#include "graphics/menus/stack.h"

#include <algorithm>

namespace {

std::vector<open_menu> path;

// Searches from the newest entry down, so if a menu is on the path twice, its latest entry is the
// one that is read and changed.
int level_of(int menu) {
    for (int level = num_of_commands_menu(); level >= 0; level--)
        if (path[level].menu == menu) return level;
    return -1;
}

// A member of a menu's entry, or what is said of menus that aren't open.
template <class Value> Value value_in(int menu, Value open_menu::*member, std::type_identity_t<Value> otherwise) {
    const open_menu *open = get_open_menu(menu);
    return open ? open->*member : otherwise;
}
template <class Value> void store_in(int menu, Value open_menu::*member, std::type_identity_t<Value> value) {
    if (open_menu *open = get_open_menu(menu)) open->*member = value;
}

} // namespace

open_menu *get_open_menu(int menu) {
    return get_command_level(level_of(menu));
}

// The pointer leads into the vector, so don't keep it while menus are added or removed: growth can
// move all entries.
open_menu *get_command_level(int level) {
    return level >= 0 && level <= num_of_commands_menu() ? &path[level] : nullptr;
}

// Answers 0 and adds nothing once most_open_menus entries are there.
int add_menu_command(int menu, unsigned type) {
    if (path.size() >= most_open_menus) return 0;
    open_menu opened;
    opened.menu = menu;
    opened.type = type;
    path.push_back(std::move(opened));
    return 1;
}

// The menu itself goes as well. With 5 entries and the menu at level 2, levels 0 and 1 remain and
// the answer is 1. For a menu that isn't open the path stays as it is.
int clean_command_path_until(int menu) {
    const int level = level_of(menu);
    if (level < 0) return num_of_commands_menu();
    // Those above it that are off the screen went there later than all others, and so are on top of the menu stack.
    const auto is_pushed = [](const open_menu &above) { return !above.on_screen; };
    clear__menus_(static_cast<int>(std::count_if(path.begin() + level + 1, path.end(), is_pushed)));
    path.resize(level);
    return num_of_commands_menu();
}

// The first entry is kept, so this can't empty the path.
void clean_last_command_entry() {
    if (path.size() > 1) path.pop_back();
}

int num_of_commands_menu() {
    return static_cast<int>(path.size()) - 1;
}

int find_last_commands_menu() {
    return command_path_menu_id(num_of_commands_menu());
}

int command_path_menu_id(int level) {
    const open_menu *open = get_command_level(level);
    return open ? open->menu : -1;
}

// When there is no such level, the caller's variables keep their old values.
int get_command_ids(int *menu, int *item, int level) {
    const open_menu *open = get_command_level(level);
    if (!open) return 0;
    if (menu) *menu = open->menu;
    if (item) *item = open->item;
    return 1;
}

int find_menu_in_command_path(int menu, int *item, int *on_screen) {
    const int level = level_of(menu);
    if (level < 0) return -1;
    if (item) *item = path[level].item;
    if (on_screen) *on_screen = path[level].on_screen;
    return level;
}

// Goes down past auxiliary menus to the one they belong to. A menu that isn't auxiliary is its own
// answer.
int find_main_menu_for_menu(int menu, unsigned *type) {
    for (int level = level_of(menu); level >= 0; level--) {
        if (is_auxiliary_menu_type(path[level].type)) continue;
        if (type) *type = path[level].type;
        return path[level].menu;
    }
    return -1;
}

// A negative column accepts every column, and a negative below_menu starts at the newest entry.
// Otherwise the search begins just under that menu: at level 3 it starts with 2. If below_menu
// isn't open, the start is -2 and nothing is found.
int find_last_mapped_menu(int column, int below_menu) {
    const int newest = below_menu < 0 ? num_of_commands_menu() : level_of(below_menu) - 1;
    for (int level = newest; level >= 0; level--) {
        const open_menu &open = path[level];
        if (open.on_screen && open.mapped && (column < 0 || open.column == column)) return open.menu;
    }
    return -1;
}

int find_first_unmapped_menu() {
    for (const open_menu &open : path)
        if (open.on_screen && !open.mapped) return open.menu;
    return -1;
}

int find_last_menu_on_screen_(bool (*accepts)(const open_menu &open)) {
    for (int level = num_of_commands_menu(); level >= 0; level--)
        if (path[level].on_screen && accepts(path[level])) return path[level].menu;
    return -1;
}

// A menu that isn't open has level -1 and so counts as below each one that is.
int is_menu_below_menu(int menu, int other) {
    return level_of(menu) < level_of(other);
}

// Counts how often the menu changes along the path, so entries in a row of the same menu count
// once: menus 4, 4, 7 with chosen items give 1 for level 2.
int get_menu_level(int level) {
    int changes = 0, menu = command_path_menu_id(0);
    for (int i = 1; i <= level && i <= num_of_commands_menu(); i++) {
        // Entries without a chosen item are passed over, except the newest, where the choice may
        // still be to come.
        if (path[i].item < 0 && i != num_of_commands_menu()) continue;
        changes += path[i].menu != menu;
        menu = path[i].menu;
    }
    return changes;
}

void mark_menu_on_screen(int menu, int on_screen) {
    store_in(menu, &open_menu::on_screen, on_screen);
}

void makr_menu_mapped(int menu, int mapped) {
    store_in(menu, &open_menu::mapped, mapped);
}

int is_menu_mapped(int menu) {
    return value_in(menu, &open_menu::mapped, 0);
}

void mark_menu_column(int menu, int column) {
    store_in(menu, &open_menu::column, column);
}

int get_menu_column(int menu) {
    return value_in(menu, &open_menu::column, -1);
}

unsigned find_menu_type(int menu) {
    return value_in(menu, &open_menu::type, 0);
}

void set_menu_type(int menu, unsigned type) {
    store_in(menu, &open_menu::type, type);
}

int get_menu_default_mark(int menu) {
    return value_in(menu, &open_menu::default_mark, 0);
}

void set_menu_default_mark(int menu, int mark) {
    store_in(menu, &open_menu::default_mark, mark);
}

// Here -1 tells a menu that isn't open from one whose status is 0.
int get_menu_changed_status(int menu) {
    return value_in(menu, &open_menu::changed_status, -1);
}

void set_menu_changed_status(int menu, int status) {
    store_in(menu, &open_menu::changed_status, status);
}

int num_active_items(int menu) {
    return value_in(menu, &open_menu::rows, 0);
}

void set_num_active_items_in(int menu, int rows) {
    store_in(menu, &open_menu::rows, rows);
}

int get_total_menus_and_items(int menu, int *menus, int *items) {
    const open_menu *open = get_open_menu(menu);
    if (!open) return 0;
    if (menus) *menus = open->total_menus;
    if (items) *items = open->total_items;
    return 1;
}

void set_total_menus_and_items(int menu, int menus, int items) {
    store_in(menu, &open_menu::total_menus, menus);
    store_in(menu, &open_menu::total_items, items);
}

// Null for an empty text too, unlike the texts of menus and items, so callers must test it.
const wchar_t *kovmenu_get_info_string(int menu) {
    const open_menu *open = get_open_menu(menu);
    return open && !open->information.empty() ? open->information.c_str() : nullptr;
}

// Buttons are numbered 0 to 2. The action can be changed through the pointer, which leads into the
// path's entry and lasts no longer than that.
action *get_mouse_button_action(int menu, int button) {
    open_menu *open = get_open_menu(menu);
    return open && button >= 0 && button < 3 ? &open->button_actions[button] : nullptr;
}
