/*
 * These tests cover what users may change in a menu: added, deleted, sticky and default items,
 * buttons that run a command, and the statistics of what was picked. A wish is filed under the
 * menu's name and works whether the menu exists yet or not. While a menu is open its items stay as
 * they are, until make_run_time_menu_change applies the wishes or undoes them.
 */
#include "graphics/menus/user_items.h"

#include "graphics/menu_binding.h"
#include "graphics/menus/commands/statistics.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/records.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

using testing::ElementsAre;

namespace {

// Wishes are kept for good, so that each test has menus of its own.
using UserMenuItems = MenuTest;

// An action gets its own data and index as the first two arguments; the other four are zero here.
int call(const action &bound) {
    return bound.function(bound.data, bound.index, 0, 0, 0, 0);
}

// Only its address matters: a test compares it to see that a binding is still there.
int do_nothing(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 0;
}

} // namespace

TEST_F(UserMenuItems, WishesWaitForTheirMenu) {
    // All five wishes come before make_menu, so they can only be stored here. The default is set
    // twice and the later one, Save, holds; Quit is deleted anyway.
    EXPECT_EQ(kovmenu_add_user_item("U1", "Mine", L"Saves all", L"#SAVE;#ALL"), 1);
    EXPECT_EQ(kovmenu_delete_item("U1", "Quit"), 1);
    EXPECT_EQ(kovmenu_set_item_sticky("U1", "Save", 1), 1);
    EXPECT_EQ(kovmenu_set_default_item("U1", "Quit"), 1);
    EXPECT_EQ(kovmenu_set_default_item("U1", "Save"), 1);
    const int menu = make_menu("U1", {L"Save", L"Quit"});
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE", L"MINE"));
    EXPECT_EQ(stickiness_of_menu_item(menu, 0), 1);
    EXPECT_STREQ(get_kov_menu_default_item(menu), L"SAVE");
    EXPECT_STREQ(get_default_item_from_array(L"u1"), L"Save");
    EXPECT_EQ(priority_of_menu_item(menu, 1), asynchronous_priority);
    EXPECT_EQ(kovmenu_add_user_item("U1", "Save", nullptr, L""), 0) << "the menu has such an item";
}

TEST_F(UserMenuItems, OpenMenuChangesWhenItIsLeft) {
    const int menu = make_menu("U2", {L"Save"});
    kovmenu_on_button("U2", "#HEAD", do_nothing, 0, 0);
    kovmenu_make(0, "U2");
    EXPECT_EQ(kovmenu_add_user_item("U2", "Mine", nullptr, L"#SAVE"), 1);
    // The wish was accepted with 1, yet the open menu still shows its old items and is only marked
    // as changed.
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE"));
    EXPECT_EQ(get_menu_changed_status(menu), 1);
    clean_command_path_until(menu);
    EXPECT_EQ(make_run_time_menu_change(L"U2", apply_user_items), 1);
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE", L"MINE"));
    EXPECT_EQ(get_kov_menu_head(menu)->function, do_nothing) << "a new item takes away what the program has bound";
    EXPECT_EQ(make_run_time_menu_change(L"U2", undo_user_items), 1);
    EXPECT_THAT(keys_of(menu), ElementsAre(L"SAVE"));
}

TEST_F(UserMenuItems, ExecButtonsRunOnlyWhereTheProgramAllowsThem) {
    const temporary_directory directory;
    const int menu = make_menu("U3", {L"Save"});
    kovmenu_exec_user_item("U3", "List", nullptr, L"echo 100% > ran");
    kovmenu_add_user_item("U3", "Mine", nullptr, L"#SAVE");
    // Save is item 0, so item 1 is List. The reference is read again after the change below, and
    // so sees the action as it is then.
    const action &bound = get_kov_menu_item(menu, 1)->actions.main_action;
    EXPECT_EQ(printed_by([&] { call(bound); }), "Not allowed to add EXECBUTTON in menu U3\n");
    EXPECT_EQ(kovmenu_load_execbutton("U3"), 1);
    make_run_time_menu_change(L"U3", apply_user_items);
    call(bound);
    // The percent sign must reach the shell as it is, not as the start of a format.
    EXPECT_EQ(read_file("ran"), "100%\n");
    EXPECT_EQ(kovmenu_load_execbutton("U4"), -1);
}

TEST_F(UserMenuItems, StatisticsListWhatWasPicked) {
    const temporary_directory directory;
    set_menu_statistics_filename((directory / "picked.txt").wstring().c_str());
    write_statistics(0);
    EXPECT_EQ(read_file("picked.txt"), "    PICKED BUTTONS\n");

    static const wchar_t *const values[] = {L"red", L"blue", nullptr};
    const int long_menu = make_menu("A MENU WITH A LONG NAME", {L"Save", L"Quit"});
    const int list = kovmenu_create_list_menu("LIST", values, nullptr, nullptr, nullptr, same_action_menu);
    incr_statistics_of_menu_item(long_menu, 1);
    incr_statistics_of_menu_item(long_menu, 1);
    // Three calls but a count of 2: the index -1 isn't counted.
    incr_statistics_of_menu_item(long_menu, -1);
    incr_statistics_of_menu_item(list, 0);
    write_statistics(0);
    // The heading stands there once, so the file is written anew each time. LIST is padded to 20
    // characters, while the name of 23 isn't cut and runs straight into QUIT.
    EXPECT_EQ(read_file("picked.txt"), "    PICKED BUTTONS\n"
                                       " A MENU WITH A LONG NAMEQUIT                2\n"
                                       " LIST                red                 1\n");
    set_menu_statistics_filename(L"");
}

TEST_F(UserMenuItems, StatisticsTellOfAFullDisk) {
    // This device can be opened but refuses what is written, so the error shows only after a
    // successful open.
    set_menu_statistics_filename(L"/dev/full");
    EXPECT_EQ(printed_by([] { write_statistics(0); }), "Cannot write the menu statistics to /dev/full.\n");
    set_menu_statistics_filename(L"");
}
