/*
 * Moves menus between the active ones and a stack of menu and column pairs. Pushing takes the
 * newest menu off the screen and notes its column; popping makes it anew there from what the menu
 * itself still knows. The plain calls move a menu with its auxiliary ones, the others a single
 * menu, and all end in the same two steps. Each move exchanges the menu's clean-up as well, with
 * traps disabled, so that an error can't strike halfway.
 */
#include "graphics/menus/stack.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/trap_stack.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/cascading.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/making.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/rows.h"

#include <utility>

namespace {

constexpr std::size_t most_pushed_menus = 99;

struct menu_stack_entry {
    int menu, column;
};
std::vector<menu_stack_entry> pushed;
int push_pop_disabled = 0;

void exit_menu(const trap_word (&)[trap_cleanup_words]) {
    trp_exit_menu();
}

bool is_auxiliary(int menu) {
    return is_auxiliary_menu_type(find_menu_type(menu));
}

// Active menus are numbered from 1, so their count is also the index of the newest.
int top_menu() {
    return index_of_active_menu(number_active_menus());
}

// How many menus go together, from the newest on.
int size_of_top_group() {
    // Each auxiliary menu at the end adds the one before it: with a main menu, another and two
    // auxiliary ones on that, the size grows from 1 to 3 and stops at the second menu.
    int size = 1;
    while (size < number_active_menus() && is_auxiliary(index_of_active_menu(number_active_menus() + 1 - size)))
        size++;
    return size;
}

void push_top_menu() {
    // The column is read first, while the menu is still active.
    const int menu = top_menu(), column = get_menu_column(menu);
    delete_menu(0);
    pushed.push_back({menu, column});
    add_menu_cleanup(menu);
    makr_menu_mapped(menu, 0);
    mark_menu_on_screen(menu, 0);
    // This comes last because a new layout may use the stack itself, and must find this menu
    // already there and marked as off the screen.
    release_menu_screen_place(menu, column); // may lay out its column again, which pushes and pops
}

int push_menus(int count) {
    if (push_pop_disabled) return menu_push_refused;
    if (number_active_menus() < 1) return no_menu_to_push;
    // All menus of the group are tested before the first one moves, so a refused push leaves
    // everything as it was.
    for (int i = 0; i < count; i++)
        if (kovmenu_is_plchldr(index_of_active_menu(number_active_menus() - i))) return menu_push_refused;
    // With 98 on the stack, a group of two is refused as a whole.
    if (pushed.size() + count > most_pushed_menus) return menu_stack_is_full;
    trp_run_disabled([&] {
        for (int i = 0; i < count; i++)
            push_top_menu();
    });
    return 0;
}

int pop_top_entry() {
    if (push_pop_disabled) return menu_push_refused;
    if (pushed.empty()) return stack_is_empty;
    // The pair is copied, since pop_back below destroys the entry.
    const auto [menu, column] = pushed.back();
    // A menu may only come back beneath the one that it hangs from.
    if (!is_menu_below_menu(top_menu(), menu)) {
        if (get_run_mode()) kov_printf("W: pop_menu: invalid call .\n");
        return menu_push_refused;
    }
    int answer = 0;
    trp_run_disabled([&, menu = menu, column = column] {
        drop_menu_cleanup(menu);
        pushed.pop_back();
        int menus = 0, items = 0;
        get_total_menus_and_items(menu, &menus, &items);
        const int slot = _kovmenu_make_(column, find_menu_type(menu), key_text_of_menu(menu), items,
                                        num_active_items(menu), first_regular_item_in(menu), menus, -1);
        if (slot >= 0) {
            mark_menu_on_screen(menu, 1);
            return;
        }
        // When the menu can't be made, its entry and clean-up are put back, and the stack is as
        // before.
        pushed.push_back({menu, column}); // until the screen has room for it
        add_menu_cleanup(menu);
        answer = menu_push_refused;
    });
    return answer;
}

void drop_entries(std::size_t count) {
    for (; count > 0 && !pushed.empty(); count--) {
        drop_menu_cleanup(pushed.back().menu);
        pushed.pop_back();
    }
}

} // namespace

int push_menu() {
    return push_menus(size_of_top_group());
}

int push_one_menu() {
    return push_menus(1);
}

int pop_menu() {
    const int answer = pop_top_entry();
    // A group is pushed from its newest menu on, so its main menu lies on top and returns first,
    // then the auxiliary ones. If one of those fails the rest stay on the stack, and the answer is
    // still that of the main menu.
    while (!answer && !pushed.empty() && is_auxiliary(pushed.back().menu))
        if (pop_top_entry()) break;
    return answer;
}

int pop_one_menu() {
    return pop_top_entry();
}

int kovmenu_push() {
    return push_menu() == 0;
}

int kovmenu_pop() {
    return pop_menu() == 0;
}

// Counts groups, not menus: a menu with two auxiliary ones adds 1.
int push_all_menus() {
    int count = 0;
    while (!push_menu())
        count++;
    return count;
}

int try_push_menus() {
    return push_all_menus();
}

int push_all_menus_in_column() {
    const int column = get_menu_column(top_menu());
    int count = 0;
    while (get_menu_column(top_menu()) == column && !push_menu())
        count++;
    return count;
}

int pop__menus(int times) {
    for (int i = 0; i < times && !pop_menu(); i++) {
    }
    return times;
}

int kovmenu_stack_size() {
    return static_cast<int>(pushed.size());
}

int set_menu_push_pop_disabled(int on) {
    return std::exchange(push_pop_disabled, on);
}

int clear_menu_stack_until(int menu) {
    if (push_pop_disabled) return 0;
    for (std::size_t above = 0; above < pushed.size(); above++) {
        const int candidate = pushed[pushed.size() - 1 - above].menu;
        // Below the top entry only auxiliary menus still belong to the group; any other starts the
        // next one and ends the search. With M, a and b from the top down, asking for a drops M
        // and a and leaves b.
        if (above > 0 && !is_auxiliary(candidate)) return 0;
        if (candidate != menu) continue;
        drop_entries(above + 1);
        return 1;
    }
    return 0;
}

int clear__menus_(int count) {
    // A negative count must become 0 here: as an unsigned number it would be huge and empty the
    // stack.
    drop_entries(count > 0 ? count : 0);
    return count;
}

void add_menu_cleanup(int menu) {
    trp_add_cleanup(exit_menu, menu);
}

// Finds the clean-up by the same function and menu that add_menu_cleanup gave, so the two must
// stay alike.
void drop_menu_cleanup(int menu) {
    trp_rm_cleanup_of(exit_menu, menu);
}
