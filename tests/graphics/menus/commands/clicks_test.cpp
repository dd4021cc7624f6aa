/*
 * Checks how mouse buttons on menu rows turn into commands, and how the pointer's way over the
 * rows runs browse actions. The fixture opens MAIN and above it VIEW, so a row {0, 1} is the first
 * item of VIEW in slot 1. A click goes through click_item to the window's process_click function,
 * and its command is then read from the command stack. What actions and the help function do is
 * gathered in one shared list.
 */
#include "graphics/input.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/commands/browse_actions.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/records.h"

#include "graphics/commands.h"

using testing::ElementsAre;

namespace {

// At file level because the functions that write to it are plain function pointers and know no
// fixture.
std::vector<std::string> seen;

// The first word is the address of a text, so that text has to live until the action runs;
// literals do.
int see(std::intptr_t word, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    seen.push_back(reinterpret_cast<const char *>(word));
    return 0;
}

class MenuClicks : public MenuScreen {
protected:
    MenuClicks() {
        seen.clear();
        get_current_window_address()->functions.process_click = click;
        make_menu("MAIN", {L"VIEW", L"FILE"});
        make_menu("VIEW", {L"ZOOM", L"VIEW", L"#"});
        open("MAIN");
        open("VIEW");
        set_current_cmd(input_command::waiting);
    }
    // These settings belong to the process and would reach the next test.
    ~MenuClicks() override {
        set_key_buffer(1);
        set_right_button_func(nullptr);
        kovmenu_no_exit(0);
    }

    // As devices do it.
    static int click(graph_window *, int button, const menu_row *row, int *answer) {
        switch (button) {
        case 1:
            return click_left_button(*row, answer);
        case 2:
            return click_right_button(*row);
        default:
            return 0;
        }
    }
    static std::wstring command_of(const menu_row &row, int button) {
        // The button reaches click() by way of the key buffer, as click_item takes no button here.
        set_key_buffer(button);
        set_current_menu_num(row.slot);
        set_current_menu_item(row.row);
        set_current_cmd(input_command::waiting);
        const int taken = click_item(row, 0);
        const std::wstring command = what_is_next_full_command();
        EXPECT_EQ(taken, !command.empty());
        EXPECT_EQ(get_current_cmd(), taken ? input_command::typed : input_command::waiting);
        // A command left on the stack would be taken for the result of the next click.
        kovmenu_clear_top_command();
        return command;
    }
};

} // namespace

TEST_F(MenuClicks, BecomeCommands) {
    EXPECT_EQ(command_of({0, 1}, 1), L"ZOOM");
    EXPECT_EQ(command_of({1, 0}, 1), L"FILE");
    EXPECT_EQ(command_of({0, 0}, 1), L"VIEW@MAIN") << "the newest menu has a VIEW, too";
    EXPECT_STREQ(get_last_user_command_ws(), L"VIEW@MAIN");
    EXPECT_EQ(command_of({2, 1}, 1), L"#@VIEW") << "\"#\" alone leaves the menu";
    EXPECT_EQ(command_of({5, 0}, 1), L"");
    // Button 4 falls into the default branch of click(), which gives no command.
    EXPECT_EQ(command_of({0, 1}, 4), L"");

    set_right_button_func([](const menu_row &row) { seen.push_back("help for row " + std::to_string(row.row)); });
    EXPECT_EQ(command_of({1, 1}, 2), L"");
    EXPECT_THAT(seen, ElementsAre("help for row 1"));

    kovmenu_make_item_inaccessible("VIEW", "ZOOM");
    EXPECT_EQ(command_of({0, 1}, 1), L"");
    // The item can still be chosen, so the 0 comes from the state of the input alone.
    set_current_cmd(input_command::pick);
    EXPECT_EQ(click_item({1, 1}, 1), 0) << "nobody waits";
}

TEST_F(MenuClicks, PointerRunsBrowseActions) {
    const auto word = [](const char *text) { return reinterpret_cast<std::intptr_t>(text); };
    EXPECT_EQ(kovmenu_load_item_enter_action("VIEW", "ZOOM", see, {word("in"), 0, 0, 0, 0, 0}), 0);
    EXPECT_EQ(kovmenu_load_item_exit_action("VIEW", "ZOOM", see, {word("out"), 2, 0, 4, 0, 0}), 0);
    EXPECT_EQ(kovmenu_load_item_exit_action("VIEW", "NONE", see, {}), 4);
    browse_action action;
    kovmenu_get_item_exit_action("VIEW", "ZOOM", &action);
    // The 4 stands behind a zero word and isn't counted.
    EXPECT_EQ(action.count, 2);
    enter_menu_item({0, 1});
    enter_menu_item({1, 1});
    EXPECT_THAT(seen, ElementsAre()) << "they are switched off";
    EXPECT_EQ(kovmenu_browse_action_set("VIEW", 1), 0);
    enter_menu_item({0, 1});
    // Entering the same row again doesn't run its action a second time.
    enter_menu_item({0, 1});
    enter_menu_item({1, 1});
    EXPECT_THAT(seen, ElementsAre("in", "out"));
    EXPECT_EQ(get_current_menu_item(), 1);
    exit_menu_item({1, 1});
    EXPECT_EQ(get_current_menu_item(), -1);
    // While interrupts are ignored, entering a row leaves the current item at -1.
    set_ignore_interrupts(1);
    enter_menu_item({0, 1});
    set_ignore_interrupts(0);
    EXPECT_EQ(get_current_menu_item(), -1);
}
