#include "graphics/menus/commands/command_stack.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/menus/lookup.h"

#include <optional>
#include <string>
#include <vector>

namespace {

constexpr std::size_t most_commands = 100;

std::vector<std::wstring> commands; // the last one is the next to run
std::wstring last_user_command;
std::optional<std::string> narrow_user_command; // the same, once somebody has asked for it
int exit_flag;

} // namespace

int push_command_on_stack_ws(const wchar_t *command, int remember) {
    std::wstring pushed(command, wcsnlen(command, longest_menu_command));
    if (remember) {
        last_user_command = pushed;
        narrow_user_command.reset();
    }
    if (commands.size() >= most_commands) {
        kov_printf("command_stack overflow \n");
        return 0;
    }
    commands.push_back(std::move(pushed));
    return 1;
}

int push_command_on_stack(const char *command, int remember) {
    return push_command_on_stack_ws(to_wide(command).c_str(), remember);
}

int push_menu_command_on_stack(const char *item, const char *menu, int remember) {
    const std::wstring command = full_command_from_menu_item(to_wide(item).c_str(), to_wide(menu ? menu : "").c_str());
    return push_command_on_stack_ws(command.c_str(), remember);
}

int kovmenu_push_command(const char *item) {
    return find_menu_of_item(item, nullptr) < 0 ? 0 : push_command_on_stack(item, 0);
}

int kovmenu_push_menu_command(const char *item, const char *menu) {
    if (!menu || !*menu) return kovmenu_push_command(item);
    const bool is_there = find_active_menu_item_(to_wide(menu).c_str(), to_wide(item).c_str(), nullptr, nullptr);
    return is_there ? push_menu_command_on_stack(item, menu, 0) : 0;
}

std::wstring take_command() {
    if (commands.empty()) return {};
    std::wstring next = std::move(commands.back());
    commands.pop_back();
    return next;
}

int pop_command_from_stack_ws(wchar_t (&command)[longest_menu_command + 1]) {
    if (commands.empty()) return 0;
    return store_text<wchar_t>(command, take_command());
}

int pop_command_from_stack(char (&command)[256]) {
    if (commands.empty()) return 0;
    cut_text<char>(command, to_narrow(take_command().c_str()));
    return 1;
}

int kovmenu_clear_top_command() {
    if (commands.empty()) return 0;
    commands.pop_back();
    return 1;
}

int how_many_command_on_stack() {
    return static_cast<int>(commands.size()) - 1;
}

const wchar_t *what_is_next_full_command() {
    return commands.empty() ? L"" : commands.back().c_str();
}

const wchar_t *what_is_next_command_ws() {
    static std::wstring item;
    return (item = menu_item_from_full_command(what_is_next_full_command()).item).c_str();
}

const char *what_is_next_command() {
    static std::string item;
    if (commands.empty()) return "";
    return (item = to_narrow(what_is_next_command_ws())).c_str();
}

const wchar_t *get_last_user_command_ws() {
    return last_user_command.c_str();
}

const char *get_last_user_command() {
    if (!narrow_user_command) narrow_user_command = to_narrow(last_user_command.c_str());
    return narrow_user_command->c_str();
}

int kovmenu_dump_cmd_stack() {
    kov_printf("_sp_command is %d\n", how_many_command_on_stack());
    for (std::size_t i = 0; i < commands.size(); i++)
        kov_printf("_command_stack[%d] is <%ws>\n", static_cast<int>(i), commands[i].c_str());
    return 1;
}

int kovexit_() {
    return exit_flag;
}

int set_kov_exit_flag(int on) {
    return exit_flag = on;
}
