/*
 * Checks the stack that commands wait on: the newest comes off first, long texts are cut, a full
 * stack refuses more, and commands for menu items are taken only while their menu is open.
 */
#include "graphics/menus/commands/command_stack.h"

#include "graphics/menus/commands/command_script.h"
#include "support/captured_output.h"

using MenuCommandStack = CommandScript;

TEST_F(MenuCommandStack, HandsOutTheNewestCommandFirst) {
    for (const char *command : {"A", "b@menu", "/c@d"})
        EXPECT_EQ(push_command_on_stack(command, 0), 1);
    EXPECT_STREQ(what_is_next_command(), "/c@d");
    EXPECT_EQ(take_command(), L"/c@d");
    // The look ahead drops "@menu", but a command with a leading slash is shown whole, and popping
    // gives the full text in both cases.
    EXPECT_STREQ(what_is_next_command(), "b");
    char command[256];
    EXPECT_EQ(pop_command_from_stack(command), 1);
    EXPECT_STREQ(command, "b@menu");
    EXPECT_EQ(kovmenu_clear_top_command(), 1);
    EXPECT_EQ(pop_command_from_stack(command), 0);
    EXPECT_STREQ(what_is_next_full_command(), L"");
}

TEST_F(MenuCommandStack, KeepsTheWholeOfWhatTheUserSaid) {
    push_command_on_stack_ws(std::wstring(90, L'X').c_str(), 1);
    EXPECT_EQ(take_command(), std::wstring(80, L'X'));
    EXPECT_EQ(get_last_user_command_ws(), std::wstring(80, L'X'));
    // The stack holds 99, so the last of these 100 is already refused. "B" is refused as well, yet
    // it is remembered as the user's last command.
    for (int i = 0; i < 100; i++)
        push_command_on_stack("A", 0);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(push_command_on_stack("B", 1), 0); }), "command_stack overflow \n");
    EXPECT_EQ(how_many_command_on_stack(), 99);
    EXPECT_STREQ(get_last_user_command(), "B");
}

TEST_F(MenuCommandStack, TakesItemsThatAreOnTheScreen) {
    make_writing_menu("MAIN", {"A"});
    // MAIN exists but isn't open yet.
    EXPECT_EQ(kovmenu_push_command("A"), 0);
    kovmenu_make(0, "MAIN");
    EXPECT_EQ(kovmenu_push_command("A"), 1);
    EXPECT_EQ(kovmenu_push_menu_command("A", "MAIN"), 1);
    EXPECT_STREQ(what_is_next_full_command(), L"A@MAIN");
    EXPECT_EQ(kovmenu_push_menu_command("A", "VIEW"), 0);
    EXPECT_EQ(kovmenu_push_menu_command("B", "MAIN"), 0);
    EXPECT_EQ(how_many_command_on_stack(), 1);
}
