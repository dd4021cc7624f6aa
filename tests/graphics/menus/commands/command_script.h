// Menus whose items write down that they ran, and a user who gives one command after the other.
#pragma once
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menu_binding.h"
#include "graphics/menus/menu_table.h"
#include "graphics/menus/records.h"

#include <deque>

// A test fills commands, opens a menu and compares the log. The menu code asks next_command for
// input, which moves one command to the command stack per call. Both lists are static because the
// callbacks are plain functions, so SetUp has to empty them.
class CommandScript : public MenuTest {
protected:
    void SetUp() override {
        MenuTest::SetUp();
        commands.clear();
        log.clear();
        set_get_command_func(next_command);
        set_current_cmd(input_command::typed);
    }
    void TearDown() override {
        set_get_command_func(nullptr);
        // next_command raises this flag when it runs out of commands; left on, it would end the
        // session of the next test, too.
        set_kov_exit_flag(0);
        kovmenu_no_exit(0);
        return_exit_value();
        MenuTest::TearDown();
    }

    static inline std::deque<std::wstring> commands;
    static inline std::vector<std::string> log;

    // Behind the last command, the session ends.
    static int next_command(int *state) {
        *state = input_command::typed;
        if (commands.empty()) return set_kov_exit_flag(1);
        push_command_on_stack_ws(commands.front().c_str(), 1);
        commands.pop_front();
        return 0;
    }

    // Actions. Words stand in the log.
    static int write(std::intptr_t word, std::intptr_t answer, std::intptr_t, std::intptr_t, std::intptr_t,
                     std::intptr_t) {
        log.push_back(reinterpret_cast<const char *>(word));
        // The index given to bind comes back as the answer of the action.
        return static_cast<int>(answer);
    }
    static int leave(std::intptr_t, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
        return kovmenu_exit_action_up2(0, value, 0, 0, 0, 0);
    }
    static int open(std::intptr_t menu, std::intptr_t type, std::intptr_t, std::intptr_t, std::intptr_t,
                    std::intptr_t) {
        const char *name = reinterpret_cast<const char *>(menu);
        log.push_back(std::string("open ") + name);
        kovmenu_make(static_cast<int>(type), name);
        // The menu runs inside this action, so whatever its items log stands between the "open"
        // and "left" lines.
        log.push_back(std::string("left ") + name + " with " + std::to_string(kovmenu_action(name)));
        return 0;
    }

    static std::intptr_t word(const char *text) { return reinterpret_cast<std::intptr_t>(text); }
    static void bind(const char *menu, const char *item, menu_action function, std::intptr_t data = 0,
                     std::intptr_t index = 0) {
        // A failed ASSERT_EQ leaves bind only; the caller goes on with its next item.
        ASSERT_EQ(kovmenu_on_button(menu, item, function, data, index), 1) << item;
    }

    // A menu that "#" leaves, whose items write down their names.
    static int make_writing_menu(const char *name, std::vector<const char *> items) {
        std::vector<const wchar_t *> keys;
        // A deque doesn't move its strings when it grows. In a vector, the pointers already in
        // keys could dangle.
        std::deque<std::wstring> texts;
        for (const char *item : items)
            keys.push_back(texts.emplace_back(to_wide(item)).c_str());
        const int menu = make_menu(name, keys);
        // An action bound to the menu's own name is the one that "#" runs.
        bind(name, name, leave);
        // The log action keeps the pointer to the item, not a copy, so the texts must outlive the
        // menu.
        for (const char *item : items)
            bind(name, item, write, word(item));
        return menu;
    }
};
