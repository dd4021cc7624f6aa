/*
 * Runs the loop that takes commands and carries out the items of open menus. A test makes menus
 * whose items write to a log, fills the queue of commands, opens the first menu and starts the
 * loop, then compares the log with what should have run. Commands come from that queue or from the
 * stack of pushed ones, and "#" stands for the title, which leaves a menu. When the queue is empty
 * the session ends, so a loop that doesn't stop by itself leaves its menus then.
 */
#include "graphics/menus/commands/action_loop.h"

#include "base/trap_stack.h"
#include "graphics/input.h"
#include "graphics/menus/commands/action_lookup.h"
#include "graphics/menus/commands/command_script.h"
#include "graphics/menus/commands/current_items.h"
#include "graphics/menus/commands/running.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/modes.h"
#include "graphics/trail.h"
#include "support/captured_output.h"

using testing::ElementsAre;

namespace {

class MenuActionLoop : public CommandScript {
protected:
    // An item that waits for the user, as sticky items must do to be repeated. It logs its word
    // when the wait is over.
    static int wait_for_pick(std::intptr_t word, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                             std::intptr_t) {
        set_kov_exit_flag(1); // ends the wait at once
        graphic_pick pick;
        mousexy(&pick, nullptr, 0);
        // Cleared before the item returns, or the loop would take the session to be over.
        set_kov_exit_flag(0);
        return write(word, 0, 0, 0, 0, 0);
    }
};

} // namespace

TEST_F(MenuActionLoop, NestsWithItsMenus) {
    make_writing_menu("MAIN", {"VIEW", "FILE", "REPAINT"});
    make_writing_menu("VIEW", {"ZOOM", "DONE"});
    bind("MAIN", "VIEW", open, word("VIEW"));
    // The 5 is the value VIEW is left with, and the log shows it. By its title it is left with 0.
    bind("VIEW", "DONE", leave, 0, 5);
    kovmenu_make(0, "MAIN");
    // Items are found whatever their case, and FILE and REPAINT belong to the menu below, so VIEW
    // is left before they run. The last "#" leaves MAIN, so UNUSED is never taken.
    commands = {L"VIEW", L"ZOOM", L"DONE", L"VIEW", L"#", L"VIEW", L"file", L"VIEW", L"REPAINT@MAIN", L"#", L"UNUSED"};
    EXPECT_EQ(kovmenu_action("MAIN"), 0);
    EXPECT_THAT(log, ElementsAre("open VIEW", "ZOOM", "left VIEW with 5", // an item
                                 "open VIEW", "left VIEW with 0",         // the title
                                 "open VIEW", "left VIEW with 0", "FILE", // a command of the menu below
                                 "open VIEW", "left VIEW with 0", "REPAINT"));
    // An empty stack is -1 here, for menus as for commands, as 0 is the index of the first entry.
    EXPECT_EQ(number_active_menus(), -1);
    EXPECT_EQ(how_many_command_on_stack(), -1);
    EXPECT_EQ(commands.size(), 1u);
}

TEST_F(MenuActionLoop, LeavesAllMenusAtTheEndOfTheSession) {
    make_writing_menu("MAIN", {"VIEW"});
    make_writing_menu("VIEW", {"ZOOM"});
    bind("MAIN", "VIEW", open, word("VIEW"));
    kovmenu_make(0, "MAIN");
    // After this one command the queue is empty while VIEW is open, so both menus have to be left
    // without a "#".
    commands = {L"VIEW"};
    kovmenu_action("MAIN");
    EXPECT_THAT(log, ElementsAre("open VIEW", "left VIEW with 0"));
    EXPECT_EQ(number_active_menus(), -1);
}

// A menu whose exit action doesn't leave it must not hold the program.
TEST_F(MenuActionLoop, GivesUpMenusThatStay) {
    make_writing_menu("MAIN", {"VIEW"});
    // The title only writes a word. The log shows five tries to leave the menu before the error is
    // raised that the trap catches.
    bind("MAIN", "MAIN", write, word("stays"));
    kovmenu_make(0, "MAIN");
    printed_by([] {
        EXPECT_EQ(trp_run(trap_memory_error, [] { kovmenu_action("MAIN"); }), 1);
        trp_rm_trap();
    });
    EXPECT_EQ(log.size(), 5u);
}

TEST_F(MenuActionLoop, RunsAllActionsOfAnItemInTheirOrder) {
    const int menu = make_writing_menu("MAIN", {"VIEW", "PLAIN"});
    bind("MAIN", "#HEAD", write, word("menu's head"));
    bind("MAIN", "#TAIL", write, word("menu's tail"));
    kovmenu_load_pre_func("MAIN", "VIEW", write, word("before"), 0);
    kovmenu_on_head("MAIN", "VIEW", write, word("head"), 0);
    kovmenu_on_tail("MAIN", "VIEW", write, word("tail"), 0);
    kovmenu_load_post_func("MAIN", "VIEW", write, word("after"), 0);
    // There is no binding call for it in this test, so the second action is set in the item
    // itself. It runs right after the main one.
    action &second = get_kov_menu_item(menu, 0)->actions.second_action;
    second.function = write;
    second.data = word("second");
    kovmenu_make(0, "MAIN");
    commands = {L"VIEW", L"PLAIN", L"#"};
    kovmenu_action("MAIN");
    // The head and tail of VIEW stand in for those of the menu. PLAIN has none of its own and gets
    // the menu's.
    EXPECT_THAT(
        log, ElementsAre("before", "head", "VIEW", "second", "tail", "after", "menu's head", "PLAIN", "menu's tail"));

    log.clear();
    // Differs from the first binding in its last number, 1 instead of 0, and replaces it. With it
    // nothing else of VIEW runs, neither the action nor its head, tail or post function.
    kovmenu_load_pre_func("MAIN", "VIEW", write, word("refused"), 1);
    kovmenu_make(0, "MAIN");
    commands = {L"VIEW", L"#"};
    kovmenu_action("MAIN");
    EXPECT_THAT(log, ElementsAre("refused"));
}

// What an item does may make its menu again, and look at other values of a list.
TEST_F(MenuActionLoop, RunsWhatAnItemWasBoundToWhenItWasPicked) {
    static const wchar_t *const values[] = {L"A", L"B", L"C", nullptr};
    // In a list menu the action gets the index of the value as its second argument, so B gives 1
    // and C gives 2.
    const auto pick_value = [](std::intptr_t, std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t,
                               std::intptr_t) {
        log.push_back(std::to_string(index));
        return 0;
    };
    kovmenu_create_list_menu("LIST", values, nullptr, nullptr, nullptr, same_action_menu);
    bind("LIST", "LIST", leave);
    bind("LIST", "#ALL", pick_value);
    kovmenu_make(0, "LIST");
    commands = {L"B", L"C", L"#"};
    kovmenu_action("LIST");
    EXPECT_THAT(log, ElementsAre("1", "2"));

    make_writing_menu("MAIN", {"AGAIN"});
    bind("MAIN", "AGAIN", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        // The new MAIN takes the place of the one whose item is running, and its AGAIN has no
        // tail. The tail bound before must run all the same, as it belonged to the item when it
        // was picked.
        make_writing_menu("MAIN", {"AGAIN"});
        return 0;
    });
    kovmenu_on_tail("MAIN", "AGAIN", write, word("tail"), 0);
    kovmenu_make(0, "MAIN");
    commands = {L"AGAIN", L"#"};
    log.clear();
    kovmenu_action("MAIN");
    EXPECT_THAT(log, ElementsAre("tail"));
}

TEST_F(MenuActionLoop, LeavesItemsAloneThatDoNothing) {
    const int menu = make_menu("MAIN", {L"A"});
    // The title needs an action here, so that "#" ends the loop and the one message printed is
    // that about A.
    bind("MAIN", "MAIN", leave);
    kovmenu_make(0, "MAIN");
    commands = {L"A", L"#"};
    EXPECT_EQ(printed_by([] { kovmenu_action("MAIN"); }), "can not find action for command A \n");
    EXPECT_EQ(highlight_of_menu_item(menu, 0), 0);
}

TEST_F(MenuActionLoop, EndsWhenItsCallerSaysSo) {
    make_writing_menu("MAIN", {"A", "B", "C"});
    kovmenu_make(0, "MAIN");
    // Asked after an item has run, and any result but 0 ends the loop. After A (item 0) it goes
    // on, after B (item 1) it stops, and C stays in the queue.
    const auto ends = [](int menu, int item) { return int(menu == find_menu_(L"MAIN") && item == 1); };
    commands = {L"A", L"B", L"C"};
    EXPECT_EQ(kovmenu_action_until("MAIN", ends), no_exit_value);
    EXPECT_THAT(log, ElementsAre("A", "B"));
    EXPECT_STREQ(kovmenu_prev_command_in("MAIN"), "A");
    commands = {L"#"};
    // The title counts as an item below 0. Without a name the loop goes on in the menu that is
    // open.
    EXPECT_EQ(kovmenu_action_until(nullptr, [](int, int item) { return int(item < 0); }), 0);
    EXPECT_EQ(how_many_command_on_stack(), -1) << "exactly one \"#\" is dropped";
}

TEST_F(MenuActionLoop, HandsItsExitValueOutOnce) {
    make_writing_menu("MAIN", {"A", "B"});
    bind("MAIN", "A", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        // B must still be on the stack after the loop has ended with 12, since the loop that is
        // being left may not take it.
        push_command_on_stack("B", 0); // waits for the loops outside
        return kovmenu_exit_action(12);
    });
    bind("MAIN", "MAIN", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        return kovmenu_exit_up();
    });
    kovmenu_make(0, "MAIN");
    commands = {L"A"};
    EXPECT_EQ(kovmenu_action("MAIN"), 12);
    // The value was handed out by kovmenu_action() already, so a second question finds none.
    EXPECT_EQ(return_exit_value(), no_exit_value);
    EXPECT_STREQ(what_is_next_command(), "B");
}

TEST_F(MenuActionLoop, LeavesOneMenuByAnExitActionBehindADialog) {
    make_writing_menu("MAIN", {"VIEW", "FILE"});
    make_writing_menu("VIEW", {"DONE"});
    bind("MAIN", "VIEW", open, word("VIEW"));
    bind("VIEW", "DONE", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        // What ended the last wait must not decide how many menus are left: VIEW goes, and FILE
        // still runs in MAIN.
        set_current_cmd(input_command::dialog); // its last wait was ended by one
        return kovmenu_exit_action(0);
    });
    kovmenu_make(0, "MAIN");
    commands = {L"VIEW", L"DONE", L"FILE"};
    kovmenu_action("MAIN");
    EXPECT_THAT(log, ElementsAre("open VIEW", "left VIEW with 0", "FILE"));
}

// What users want of a menu is kept for the next one of that name.
TEST_F(MenuActionLoop, OffersDefaultItemsOnceAndStickyOnesAgain) {
    const int menu = make_writing_menu("WISHES", {"A", "B", "C"});
    bind("WISHES", "A", wait_for_pick, word("A"));
    bind("WISHES", "C", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        // An item that writes its answer to the trail itself.
        trl_put("an answer\n");
        log.push_back("C");
        return 0;
    });
    kovmenu_set_default_item("WISHES", "B");
    kovmenu_set_item_sticky("WISHES", "A", 1);
    kovmenu_set_item_sticky("WISHES", "C", 1); // during which nobody could pick another one
    kovmenu_make(0, "WISHES");
    commands = {L"C", L"A"};
    // A is sticky and waits for a pick, so it would be repeated without end. Five entries are
    // enough to see it three times.
    const auto ends = [](int, int) { return int(log.size() == 5); };
    kovmenu_action_until("WISHES", ends);
    // The default item B comes before the first command. C is sticky too but runs once, as it
    // didn't wait for a pick.
    EXPECT_THAT(log, ElementsAre("B", "C", "A", "A", "A"));

    kovmenu_exit_up();
    kovmenu_make(0, "WISHES");
    log.clear();
    commands = {L"C"};
    // In a replay the default item must come from its line in the trail alone, or it would run
    // twice.
    set_input_mode(input_modes::trail);
    kovmenu_action_until("WISHES", [](int, int) { return 1; });
    set_input_mode(input_modes::interactive);
    EXPECT_THAT(log, ElementsAre("C")) << "the trail has a line for the default item";
    // B has run once in both rounds together.
    EXPECT_EQ(statistics_of_menu_item(menu, 1), 1);
}

// A sticky item that nobody waited in would hold the program.
TEST_F(MenuActionLoop, RepeatsNoItemBecauseAnotherOneHasWaited) {
    make_writing_menu("MAIN", {"A", "B"});
    bind("MAIN", "A", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        // B is set from within A, and the wait that follows belongs to A. B is sticky, but it has
        // not waited itself, so it is not run again.
        kovmenu_set_item("MAIN", "B");
        return wait_for_pick(word("A"), 0, 0, 0, 0, 0);
    });
    menu_set_item_sticky("MAIN", "B", 1);
    kovmenu_priority("MAIN", "B", immediate_priority);
    kovmenu_make(0, "MAIN");
    commands = {L"A"};
    // The log reaches five entries only if something is repeated. Otherwise the loop ends because
    // the queue is empty.
    kovmenu_action_until("MAIN", [](int, int) { return int(log.size() == 5); });
    EXPECT_THAT(log, ElementsAre("A"));
}

TEST_F(MenuActionLoop, LetsItemsRestThatAreDone) {
    const int menu = make_writing_menu("MAIN", {"A", "B"});
    kovmenu_make(0, "MAIN");
    commands = {L"A"};
    kovmenu_action_until("MAIN", [](int menu, int item) {
        // The question comes while A is still highlighted. The highlight goes out after it, which
        // the last line checks.
        if (item == 0) log.push_back(highlight_of_menu_item(menu, item) ? "runs" : "rests");
        return 0;
    });
    EXPECT_THAT(log, ElementsAre("A", "runs"));
    EXPECT_EQ(highlight_of_menu_item(menu, 0), 0);
}

TEST_F(MenuActionLoop, OffersNothingWhenAllMenusAreToBeLeft) {
    make_writing_menu("MAIN", {"BOTH"});
    for (const char *name : {"LOWER", "UPPER"})
        make_writing_menu(name, {"A"});
    kovmenu_set_default_item("LOWER", "A");
    bind("MAIN", "BOTH", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        // Both menus are opened by one item, UPPER above LOWER. As the queue is then empty, all
        // are left, and LOWER becomes the newest menu for a moment.
        return kovmenu_make(0, "LOWER") + kovmenu_make(0, "UPPER");
    });
    kovmenu_make(0, "MAIN");
    commands = {L"BOTH"};
    printed_by([] { kovmenu_action("MAIN"); });
    EXPECT_EQ(number_active_menus(), -1);
    // The default item of LOWER must not have been put on the stack while the menu was on its way
    // out.
    EXPECT_EQ(how_many_command_on_stack(), -1);
}

// The names of files may hold what separates an item from its menu.
TEST_F(MenuActionLoop, FindsItemsWithSeparatorsInTheirNames) {
    static const wchar_t *const files[] = {L"a@b.txt", L"/x@y", L"README", L"readme", nullptr};
    const auto pick_value = [](std::intptr_t, std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t,
                               std::intptr_t) {
        log.push_back(std::to_string(index));
        return 0;
    };
    kovmenu_create_list_menu("FILES", files, nullptr, nullptr, nullptr, same_action_menu);
    bind("FILES", "FILES", leave);
    bind("FILES", "#ALL", pick_value);
    kovmenu_make(0, "FILES");
    commands = {L"a@b.txt", L"/x@y", L"readme", L"README@FILES", L"#"};
    kovmenu_action("FILES");
    EXPECT_THAT(log, ElementsAre("0", "1", "3", "2"));
}

// An unknown command leaves the menu, and says so.
TEST_F(MenuActionLoop, ReportsWhatNoMenuHas) {
    // MAIN has no action for its title here. So the loop reports the unknown command first, and
    // then that it leaves the menu by kovmenu_exit_up().
    make_writing_menu("MAIN", {"A"});
    kovmenu_make(0, "MAIN");
    commands = {L"NOBODY'S"};
    EXPECT_EQ(printed_by([] { kovmenu_action("MAIN"); }), "W-command NOBODY'S not on screen \n"
                                                          "can not find MAIN exit_action : execute kovmenu_exit_up \n");
    EXPECT_EQ(number_active_menus(), -1);
}

TEST_F(MenuActionLoop, StopsAtItemsThatNeverLeave) {
    make_writing_menu("MAIN", {"A"});
    make_writing_menu("VIEW", {"B"});
    // A belongs to MAIN, so VIEW would have to be left first, but its title only writes a word.
    // The loop must give up and name the command it was looking for.
    bind("VIEW", "VIEW", write, word("stays"));
    kovmenu_make(0, "MAIN");
    kovmenu_make(0, "VIEW");
    commands = {L"A"};
    const std::string printed = printed_by([] { kovmenu_action("VIEW"); });
    EXPECT_THAT(printed, testing::HasSubstr("W- Exit action loop on command A\n"));
}

TEST_F(MenuActionLoop, TakesNoCommandForOneThatRanBefore) {
    push_command_on_stack("DELETE", 0);
    EXPECT_EQ(get_a_command(), L"DELETE");
    // With the stack empty and no function to ask, there is no command. The answer must be empty
    // and not DELETE again, though that is still known as the previous command.
    set_get_command_func(nullptr);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(get_a_command(), L""); }), " error in get a command \n");
    EXPECT_STREQ(what_is_previous_command(), L"DELETE");
}

TEST_F(MenuActionLoop, BeginsNoCommandWhenTheSessionEndsMeanwhile) {
    set_get_command_func([](int *) {
        // The command is pushed and the session ends in the same call. The end counts more, so the
        // pushed command isn't begun.
        push_command_on_stack("DELETE", 0);
        return set_kov_exit_flag(1);
    });
    EXPECT_EQ(get_a_command(), L"");
}

// Which menu may answer a command that the newest menu doesn't have.
TEST_F(MenuActionLoop, AsksMenusBelowTheNewestOne) {
    // Where the command is looked up: in the loop itself, inside an item that runs at once, or
    // inside one that has allowed a second such item.
    enum place { in_loop, in_immediate_item, with_second_allowed };
    // leaves_menu means that no item was found and the newest menu has to go. runs_as_current
    // means an ordinary item of the lower menu, and runs one that interrupts.
    enum answer { leaves_menu, runs_as_current, runs };
    // An ordinary item below is reached only through an auxiliary menu. Items of the other
    // priorities are reached from the loop whatever the newest menu is. Inside an immediate item
    // they are not, save for the second immediate one after it was allowed.
    static const struct {
        int priority;
        unsigned newest_menu;
        place where;
        answer expected;
    } cases[] = {
        {ordinary_priority, menu_type::main, in_loop, leaves_menu},
        {ordinary_priority, menu_type::auxiliary, in_loop, runs_as_current},
        {ordinary_priority, menu_type::auxiliary, in_immediate_item, runs_as_current},
        {immediate_priority, menu_type::main, in_loop, runs},
        {immediate_priority, menu_type::auxiliary, in_loop, runs},
        {immediate_priority, menu_type::main, in_immediate_item, leaves_menu},
        {immediate_priority, menu_type::main, with_second_allowed, leaves_menu},
        {asynchronous_priority, menu_type::main, in_loop, runs},
        {immediate_toggle_priority, menu_type::main, in_loop, runs},
        {second_immediate_priority, menu_type::main, in_loop, runs},
        {second_immediate_priority, menu_type::main, in_immediate_item, leaves_menu},
        {second_immediate_priority, menu_type::main, with_second_allowed, runs},
    };
    // Static, so that the functions below can write to it without a capture. With a capture they
    // couldn't be bound as plain functions.
    static found_action found;
    const auto look_up = [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        found = find_action_for_command(L"SOUGHT");
        return 0;
    };
    const auto allow_second = [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                 std::intptr_t) { return kovmenu_action_2nd_imm_ok(); };
    for (const auto &one : cases) {
        SCOPED_TRACE(&one - cases);
        make_writing_menu("MAIN", {"SOUGHT"});
        make_writing_menu("NEWEST", {"NOW", "LOOK"});
        kovmenu_priority("MAIN", "SOUGHT", one.priority);
        kovmenu_priority("NEWEST", "NOW", immediate_priority);
        bind("NEWEST", "NOW", look_up);
        bind("NEWEST", "LOOK", look_up);
        // NOW then allows the second item instead of looking up, and leaves the look-up to LOOK,
        // the next command in the queue.
        if (one.where == with_second_allowed) bind("NEWEST", "NOW", allow_second);
        kovmenu_make(0, "MAIN");
        kovmenu_make(one.newest_menu, "NEWEST");
        const int menu = find_menu_(L"MAIN");
        if (one.where == in_loop) {
            // Called directly, as no item is running in this case.
            look_up(0, 0, 0, 0, 0, 0);
        } else {
            commands = {L"LOOK", L"#"};
            push_command_on_stack("NOW", 0);
            EXPECT_EQ(kovmenu_immediate(), 1);
        }
        // When nothing is found the item is below 0, and the menu named is the newest one, which
        // is to be left.
        const bool is_left = found.item < 0;
        EXPECT_EQ(is_left, one.expected == leaves_menu);
        EXPECT_EQ(found.is_ordinary, one.expected == runs_as_current);
        EXPECT_EQ(found.menu, is_left ? find_menu_(L"NEWEST") : menu);
        // The next case makes menus of the same names, so those of this one are removed within the
        // test.
        MenuTest::TearDown();
        kovmenu_no_exit(0);
    }
}

TEST_F(MenuActionLoop, ItemsThatRunAtOnceGiveTheirMenuBack) {
    const int menu = make_writing_menu("MAIN", {"A", "NOW", "TOGGLE"});
    kovmenu_priority("MAIN", "NOW", immediate_priority);
    kovmenu_priority("MAIN", "TOGGLE", immediate_toggle_priority);
    bind("MAIN", "#HEAD", write, word("head"));
    kovmenu_make(0, "MAIN");
    commands = {L"A", L"NOW"};
    kovmenu_action_until("MAIN", [](int, int item) { return int(item == 1); });
    // The menu's head runs for A but not for NOW, which runs at once. A also stays the current
    // item, and NOW keeps no highlight.
    EXPECT_THAT(log, ElementsAre("head", "A", "NOW"));
    EXPECT_EQ(get_open_menu(menu)->item, 0);
    EXPECT_EQ(highlight_of_menu_item(menu, 1), 0);

    set_set_of_menu_item(menu, 2, 1);
    push_command_on_stack("TOGGLE", 0);
    EXPECT_EQ(kovmenu_immediate(), 1);
    EXPECT_EQ(kovmenu_is_item_active("MAIN", "TOGGLE"), 1);
    // A is an ordinary item, so kovmenu_immediate() refuses it with 0 and leaves it to the loop.
    push_command_on_stack("A", 0);
    EXPECT_EQ(kovmenu_immediate(), 0);

    // An error leaves nothing locked.
    bind("MAIN", "NOW", [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        return trp_execute(trap_write_error);
    });
    push_command_on_stack("NOW", 0);
    // The error jumps out of the running item, so the immediate mode has to be ended on that way
    // too, or no such item could run again.
    trp_run(trap_write_error, [] { kovmenu_immediate(); });
    trp_rm_trap();
    EXPECT_EQ(is_immediate_menu_mode(), 0);
}

TEST_F(MenuActionLoop, KeepsTheStateOfSetsAndMarks) {
    make_writing_menu("COLOURS", {"RED", "GREEN", "BLUE"});
    const int menu = find_menu_(L"COLOURS");
    kovmenu_set_data_mode("COLOURS", 1);
    kovmenu_make(0, "COLOURS");
    commands = {L"RED", L"BLUE", L"RED", L"GREEN"};
    // In this mode several items can be active, and picking one again switches it off. RED was
    // picked twice, so GREEN and BLUE remain, listed in the order of the menu and not of the
    // picks.
    kovmenu_action_until("COLOURS", [](int, int) { return int(log.size() == 4); });
    const char *const *active = kovmenu_active_items("COLOURS");
    ASSERT_TRUE(active);
    EXPECT_STREQ(active[0], "GREEN");
    EXPECT_STREQ(active[1], "BLUE");
    EXPECT_EQ(active[2], nullptr);
    EXPECT_EQ(highlight_of_menu_item(menu, 0), 0);
    EXPECT_EQ(highlight_of_menu_item(menu, 2), 1);
    kovmenu_reset_item("COLOURS", nullptr);
    // A menu with nothing active gives a list that starts with its null end, while an unknown menu
    // gives no list at all.
    EXPECT_EQ(kovmenu_active_items("COLOURS")[0], nullptr);
    EXPECT_EQ(kovmenu_active_items("NONE"), nullptr);

    make_writing_menu("SIDE", {"LEFT", "RIGHT"}); // of which one is active
    // Both items are in set 1, so making RIGHT active switches LEFT off.
    for (int item : {0, 1})
        set_set_of_menu_item(find_menu_(L"SIDE"), item, 1);
    kovmenu_make(0, "SIDE");
    kovmenu_set_item("SIDE", "LEFT");
    update_command_path(find_menu_(L"SIDE"), 1);
    EXPECT_EQ(kovmenu_is_item_active("SIDE", "LEFT"), 0);
    EXPECT_EQ(kovmenu_is_item_active("SIDE", "RIGHT"), 1);
}
