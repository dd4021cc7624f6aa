// Menus as data. In the names of menus and items "#" stands for a blank, as in menu files.
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/trap_stack.h"
#include "graphics/commands.h"
#include "graphics/host/commands.h"
#include "graphics/input.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/commands/statistics.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/modes.h"
#include "graphics/menus/records.h"
#include "graphics/menus/removal.h"
#include "graphics/menus/stack.h"
#include "graphics/menus/table.h"

#include <deque>

namespace {

// cleanstr changes the text in place, so it works on a copy. Converting from c_str() takes the
// text up to its first null, even if cleaning made it shorter than the string's size.
std::string name_of(host_line &line) {
    std::wstring name = to_wide(line.word().c_str());
    cleanstr(name.data());
    return to_narrow(name.c_str());
}

// What is left of a line, as texts that live as long as the program.
const wchar_t *const *names_of(host_line &line) {
    // Adding at the end of a deque doesn't move the texts already in it, so pointers to their
    // characters stay good. In a vector, short texts would move with their strings and leave the
    // pointers dangling. Nothing is ever taken out.
    static std::deque<std::wstring> texts;
    static std::deque<std::vector<const wchar_t *>> lists;
    std::vector<const wchar_t *> &names = lists.emplace_back();
    while (!line.ended())
        names.push_back(texts.emplace_back(to_wide(name_of(line).c_str())).c_str());
    // The null ends the list for the calls that take it; a line with no words left gives a list of
    // just that null.
    names.push_back(nullptr);
    return names.data();
}

// Prints one line for the menu and one for each item, numbered from 0. An unknown menu is refused
// first, since the other calls take its number.
void show_menu(host_line &line) {
    const int menu = find_menu_named(name_of(line).c_str());
    if (menu < 0) throw host_error("no such menu");
    kov_printf("menu %d %ws \"%ws\" mode %d, %ws\n", menu, key_text_of_menu(menu), title_of_menu(menu),
               mode_of_menu(menu), menu_item_shorthelp(*get_kov_menu_title(menu)));
    // This may be null, in which case no item is marked as the default.
    const wchar_t *standard = get_kov_menu_default_item(menu);
    for (int i = 0; i < items_count_of_menu(menu); i++) {
        const item &shown = *get_kov_menu_item(menu, i);
        // Only what differs from a plain item is named: one that is visible and accessible, with
        // no other mark, shows just its number, name, text and help. One that is hidden and sticky
        // gets " hidden sticky" between text and help.
        kov_printf("  %d %ws \"%ws\"%s%s%s%s%s%s, %ws\n", i, menu_item_string_ws(shown), menu_item_text_ws(shown),
                   shown.visible ? "" : " hidden", shown.accessible ? "" : " greyed", shown.active ? " active" : "",
                   shown.stickiness ? " sticky" : "", shown.priority ? " at once" : "",
                   standard && !std::wcscmp(standard, menu_item_string_ws(shown)) ? " default" : "",
                   menu_item_shorthelp(shown));
    }
}

// The index is the last argument given to kovmenu_on_button in "say_item". It arrives here as the
// second one, and the first is unused.
int say_item(std::intptr_t, std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    kov_printf("item %ld\n", static_cast<long>(index));
    return 0;
}

// What items do in a menu that runs.

int open_menu_of(std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    // The item carries the menu's number, and the name is fetched when the item is chosen. It is
    // copied into a string, as it is needed again after the menu was left.
    const std::string name = to_narrow(key_text_of_menu(static_cast<int>(menu)));
    kovmenu_make(0, name.c_str());
    kov_printf("%s opened\n", name.c_str());
    // The line is printed once kovmenu_action has returned, so what the items of the menu print
    // stands between "opened" and "left with".
    kov_printf("%s left with %d\n", name.c_str(), kovmenu_action(name.c_str()));
    return 0;
}

// Bound to an item by "picking_item". When no pick comes, the command that came instead is shown.
// Either way the answer is 0.
int ask_for_pick(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    vector point;
    int button;
    if (kovmenu_get_pick(point, &button, pick_code::buttons))
        kov_printf("picked %.6g %.6g with %d\n", point[0], point[1], button);
    else
        kov_printf("no pick, but %s\n", what_is_next_command());
    return 0;
}

// The first argument is the address of a string that bind_command stored. An error in that line is
// thrown as a host_error through the menu code that called the item.
int run_command_of_item(std::intptr_t line, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    run_host_line(*reinterpret_cast<const std::string *>(line));
    return 0;
}

void bind_command(host_line &line) {
    // Items hold the address of their command for as long as they exist. The deque lives to the
    // end of the program and doesn't move its strings, so these addresses stay good, even when an
    // item is bound again.
    static std::deque<std::string> commands;
    // The three are read in this order: two names, then the rest of the line as it stands.
    // "command_item main a#b color 3" binds "color 3"; the "#" is replaced in the names only.
    const std::string menu = name_of(line), item = name_of(line), &command = commands.emplace_back(line.rest());
    const auto address = reinterpret_cast<std::intptr_t>(&command);
    kov_printf("%d\n", kovmenu_on_button(menu.c_str(), item.c_str(), run_command_of_item, address, 0));
}

// Menus that can't be left end in an error.
void run_menu(host_line &line) {
    // The menu is looked up outside the trap, so a wrong name is an ordinary host_error. Inside
    // it, the menu runs through the same function that items use to open one.
    const int menu = find_menu_named(name_of(line).c_str());
    if (menu < 0) throw host_error("no such menu");
    if (trp_run(trap_memory_error, [menu] { open_menu_of(menu, 0, 0, 0, 0, 0); })) trp_rm_trap();
}

// Each of these takes a menu and an item, and prints what the call answers.
template <int (*call)(const char *menu, const char *item)> void with_item(host_line &line) {
    // The call is a template argument, not a captured value, so each use is a plain function that
    // fits the pointer in host_command. The names are read in separate declarators to keep their
    // order.
    const std::string menu = name_of(line), item = name_of(line);
    kov_printf("%d\n", call(menu.c_str(), item.c_str()));
}
template <int (*call)(const char *menu, const char *item, int value)> void with_item_and_value(host_line &line) {
    // Both names are read before the argument list, which then takes just one word from the line.
    // So the value is the third word, whatever order the arguments are evaluated in.
    const std::string menu = name_of(line), item = name_of(line);
    kov_printf("%d\n", call(menu.c_str(), item.c_str(), line.integer()));
}
template <int (*call)(const char *menu, const char *item, const wchar_t *help, const wchar_t *action)>
void with_item_and_action(host_line &line) {
    // All that follows the two names is the action, blanks included. No help text is given.
    const std::string menu = name_of(line), item = name_of(line);
    kov_printf("%d\n", call(menu.c_str(), item.c_str(), nullptr, to_wide(line.rest().c_str()).c_str()));
}

const host_commands menus{
    {"menu_file", "MENU FILE",
     [](host_line &line) {
         // The menu's name is cleaned, but the file's name is passed on as written, so a "#" in it
         // stays.
         const std::string menu = name_of(line);
         kov_printf("%d\n", kovmenu_create(menu.c_str(), line.word().c_str()));
     }},
    {"menu_items", "MENU ITEM...",
     [](host_line &line) {
         // The menu has to be taken off the line first, because names_of uses up everything that
         // is left.
         const std::string menu = name_of(line);
         kov_printf("%d\n", kovmenu_create_from_strings(menu.c_str(), names_of(line), nullptr, nullptr, nullptr));
     }},
    {"menu_values", "MENU VALUE...",
     [](host_line &line) {
         const std::string menu = name_of(line);
         kov_printf("%d\n", kovmenu_create_list_menu(menu.c_str(), names_of(line), nullptr, nullptr, nullptr,
                                                     same_action_menu));
     }},
    {"expand_menu", "MENU FILE",
     [](host_line &line) {
         const std::string menu = name_of(line);
         kov_printf("%d\n", kovmenu_expand(menu.c_str(), line.word().c_str()));
     }},
    {"show_menu", "MENU", show_menu},
    {"menu_mode", "MENU MODE",
     [](host_line &line) {
         const std::string menu = name_of(line);
         kov_printf("%d\n", kovmenu_set_mode(menu.c_str(), line.integer()));
     }},
    {"say_item", "MENU ITEM INDEX",
     [](host_line &line) {
         const std::string menu = name_of(line), item = name_of(line);
         kov_printf("%d\n", kovmenu_on_button(menu.c_str(), item.c_str(), say_item, 0, line.integer()));
     }},
    {"opening_item", "MENU ITEM OPENED_MENU",
     [](host_line &line) {
         const std::string menu = name_of(line), item = name_of(line);
         // The number is looked up when the item is bound, not when it is chosen, so the menu to
         // open must be made before this line.
         const int opened = find_menu_named(name_of(line).c_str());
         kov_printf("%d\n", kovmenu_on_button(menu.c_str(), item.c_str(), open_menu_of, opened, 0));
     }},
    {"leaving_item", "MENU ITEM EXIT_VALUE",
     [](host_line &line) {
         // The exit value goes in the same place as the index of "say_item", as the second
         // argument of the bound function.
         const std::string menu = name_of(line), item = name_of(line);
         kov_printf("%d\n", kovmenu_on_button(menu.c_str(), item.c_str(), kovmenu_exit_action_up2, 0, line.integer()));
     }},
    {"picking_item", "MENU ITEM",
     [](host_line &line) {
         const std::string menu = name_of(line), item = name_of(line);
         kov_printf("%d\n", kovmenu_on_button(menu.c_str(), item.c_str(), ask_for_pick, 0, 0));
     }},
    {"command_item", "MENU ITEM COMMAND", bind_command}, // of the host
    {"run_menu", "MENU", run_menu},                      // with the lines of the script behind it
    {"map_key", "KEY COMMANDS",
     [](host_line &line) {
         // The line names the key first, but the call takes it last, so it is read ahead of the
         // rest.
         const std::wstring key = to_wide(line.word().c_str());
         kov_printf("%d\n", map_cmds_to_keys(to_wide(line.rest().c_str()).c_str(), key.c_str()));
     }},
    {"show_item", "MENU ITEM 0|1", with_item_and_value<kovmenu_set_item_visible>},
    {"move_item", "MENU ITEM PLACE", with_item_and_value<kovmenu_set_item_location>},
    {"item_priority", "MENU ITEM PRIORITY", with_item_and_value<kovmenu_priority>},
    {"sticky_item", "MENU ITEM 0|1", with_item_and_value<kovmenu_set_item_sticky>},
    {"default_item", "MENU ITEM", with_item<kovmenu_set_default_item>},
    {"remove_item", "MENU ITEM", with_item<kovmenu_remove_item>},
    {"remove_for_good", "MENU ITEM", with_item<kovmenu_remove_permanent>},
    {"user_item", "MENU ITEM COMMANDS", with_item_and_action<kovmenu_add_user_item>},
    {"exec_button", "MENU ITEM COMMAND", with_item_and_action<kovmenu_exec_user_item>},
    {"push_menu", "", [](host_line &) { kov_printf("%d\n", push_menu()); }},
    {"pop_menu", "", [](host_line &) { kov_printf("%d\n", pop_menu()); }},
    {"next_state", "MENU",
     [](host_line &line) {
         const std::string menu = name_of(line);
         kovmenu_next_toggle_item(menu.c_str());
         // The item is asked for after the step to the next one, so the new state is printed. With
         // none, an empty line still shows that the command ran.
         const char *item = kovmenu_get_toggle_item(menu.c_str());
         kov_printf("%s\n", item ? item : "");
     }},
    {"menu_statistics", "FILE",
     [](host_line &line) {
         // The name has to be set first, as write_statistics isn't told where to write.
         set_menu_statistics_filename(to_wide(line.word().c_str()).c_str());
         write_statistics(0);
     }},
};

} // namespace
