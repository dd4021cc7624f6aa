/*
 * Checks where the binding calls put a function and its data, and what they replace. Each test
 * makes a small menu, binds by the names of menu and item, and then reads the actions in the menu
 * itself. The functions bound here are never run, only compared. A binding returns 1 if it found
 * its place and 0 if not.
 */
#include "graphics/menu_binding.h"
#include "graphics/menus/records.h"

#include "base/function_registry.h"
#include "graphics/menus/menu_table.h"

namespace {

using MenuBinding = MenuTest;

int first(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 1;
}
// Returns something else than first(), so the two stay different functions with different
// addresses.
int second(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 2;
}

} // namespace

TEST_F(MenuBinding, NamesOfItemsSayWhatIsBound) {
    const int menu = make_menu("MAIN", {L"A", L"B"});
    const auto bound = [menu](const action &where) { return std::pair(where.function, where.data); };
    const std::pair<menu_action, std::intptr_t> none;
    const struct {
        const char *name;
        // A reference, so it shows what a binding writes after the table was made.
        const action &where;
    } cases[] = {
        {"main", get_kov_menu_title(menu)->actions.main_action},
        {"a", get_kov_menu_item(menu, 0)->actions.main_action},
        {"#HEAD", *get_kov_menu_head(menu)},
        {"#TAIL", *get_kov_menu_tail(menu)},
        {"#S^MAIN", get_kov_menu_internal_item(menu, scroll_up_item)->actions.main_action},
    };
    // Counts up, so each place gets a number of its own, from 1 for the title to 5 for the scroll
    // item, and one binding can't pass for another.
    std::intptr_t data = 0;
    for (const auto &[name, where] : cases) {
        EXPECT_EQ(kovmenu_on_button("MAIN", name, first, ++data, 0), 1) << name;
        EXPECT_EQ(bound(where), std::pair(menu_action{first}, data)) << name;
    }
    EXPECT_EQ(bound(get_kov_menu_item(menu, 1)->actions.main_action), none);
    for (const char *name : {"C", "#ALL"})
        EXPECT_EQ(kovmenu_on_button("MAIN", name, first, 0, 0), 0) << name;
    EXPECT_EQ(kovmenu_on_button("NONE", "A", first, 0, 0), 0);
}

TEST_F(MenuBinding, ItemHasOnePreFunctionOfItsOwnAndOneForEachForeignOne) {
    const int menu = make_menu("MAIN", {L"A"});
    // Refers to the list in the menu, so its size and entries below are those after the calls.
    const auto &pre_functions = get_kov_menu_item(menu, 0)->actions.pre_functions;
    EXPECT_EQ(kovmenu_load_pre_func_ext("MAIN", "A", 5, 1), 0) << "nobody can call it";
    EXPECT_EQ(kovmenu_load_action_ext("MAIN", "A", 5, 1), 0);
    kov_rebind("kovmenu_call_foreign_func", first);
    // The second function takes the place of the first, and the foreign one with id 5 is replaced
    // by its later call, from value 1 to 3. With id 7 that makes three entries.
    kovmenu_load_pre_func("MAIN", "A", first, 0, 0);
    kovmenu_load_pre_func("MAIN", "A", second, 0, 0);
    kovmenu_load_pre_func_ext("MAIN", "A", 5, 1);
    kovmenu_load_pre_func_ext("MAIN", "A", 7, 2);
    kovmenu_load_pre_func_ext("MAIN", "A", 5, 3);
    ASSERT_EQ(pre_functions.size(), 3u);
    EXPECT_EQ(pre_functions[0].function, second);
    EXPECT_EQ(pre_functions[1].value, 3);

    kovmenu_on_head("MAIN", "A", first, 0, 0);
    kovmenu_on_tail("MAIN", "A", first, 0, 0);

    // Otherwise it would be called with the words of the foreign function.
    EXPECT_EQ(kovmenu_load_action_ext("MAIN", "A", 5, 1), 1);
    // An ordinary function takes over from the foreign one, so its id must go back to 0.
    kovmenu_on_button("MAIN", "A", first, 0, 0);
    const action_set &actions = get_kov_menu_item(menu, 0)->actions;
    EXPECT_EQ(actions.main_action.id, 0);
    EXPECT_FALSE(actions.item_head_action.function || actions.item_tail_action.function)
        << "they went with the old one";
    // The registry outlives the test, and others expect that nobody can call foreign functions.
    kov_rebind("kovmenu_call_foreign_func", nullptr);
}
