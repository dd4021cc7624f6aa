/*
 * Keeps a list of wishes, one for each pair of menu and item, and carries them out through
 * change_menu. The calls for programs record a wish and try it at once; an unknown or open menu is
 * no failure then, since the wish stays for make_run_time_menu_change. A wish notes at its first
 * trial whether the item was in the menu already, which decides later what can be added or taken
 * back. Actions hold the index of their definition, so definitions are only added or changed, and
 * never removed or moved to another place.
 */
#include "graphics/menus/user_items.h"

#include "base/formatter.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/system/shell_commands.h"
#include "graphics/commands.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/records.h"
#include "graphics/menus/removal.h"
#include "graphics/trail.h"

namespace {

constexpr std::size_t longest_sequence = 255;

// These are bits, so that one wish can hold both.
enum { sticky_attribute = 1, default_attribute = 2 };
enum item_origin { not_examined, was_not_in_menu, was_in_menu };
// Only not_possible makes the calls for programs fail. The two codes about the menu mean that the
// wish has to wait.
enum change_result { is_changed = 0, no_such_menu = 4, menu_is_open = 91, not_possible = 100 };

struct user_item_def {
    std::wstring menu, item;
    std::wstring help = L"User defined action";
    std::wstring sequence;
    int origin = not_examined;
    int kind = only_attributes;
    // `given` tells which attributes the user has spoken about, `values` what was said: given 3
    // and values 1 mean sticky, and expressly not the default.
    int given = 0, values = 0; // attributes
};

std::vector<user_item_def> definitions; // the actions of items know them by their index

int find_definition(const std::wstring &menu, const std::wstring &item) {
    for (std::size_t i = 0; i < definitions.size(); i++)
        if (is_same_key(definitions[i].menu.c_str(), menu.c_str()) &&
            is_same_key(definitions[i].item.c_str(), item.c_str()))
            return static_cast<int>(i);
    return -1;
}

int find_or_add_definition(const std::wstring &menu, const std::wstring &item) {
    const int known = find_definition(menu, item);
    if (known >= 0) return known;
    user_item_def added;
    added.menu = menu;
    added.item = item;
    // Growth may move the definitions, so references to them must be taken after this call and not
    // kept across it.
    definitions.push_back(added);
    return static_cast<int>(definitions.size()) - 1;
}

// In a replay the trail carries the commands themselves.
int run_sequence(std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    trail_line line;
    // Pushing the sequence as well would run its commands twice. When the trail has no line left,
    // the sequence is pushed after all.
    if (get_input_mode() == input_modes::trail && trl_look_ws(line)) return 0;
    if (!push_kbd_command_sequence(definitions[index].sequence.c_str())) proc_kbd_cmd_stack_overflow(0);
    return 0;
}

int run_shell_command(std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return dcl_com(to_narrow(definitions[index].sequence.c_str()).c_str());
}

int refuse_shell_command(std::intptr_t index, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                         std::intptr_t) {
    kov_printf("Not allowed to add EXECBUTTON in menu %ws\n", definitions[index].menu.c_str());
    return 0;
}

// An exec button that the program has allowed stays so when the wishes are applied again.
int add_item(int menu, int definition) {
    const user_item_def &wanted = definitions[definition];
    // The action is the only record of the permission, so it has to be read before the item is
    // bound anew below.
    const int known = find_item_in_menu_num(menu, wanted.item.c_str());
    const bool is_allowed =
        known >= 0 && get_kov_menu_item(menu, known)->actions.main_action.function == run_shell_command;

    // Each list ends with a null pointer.
    const wchar_t *keys[] = {wanted.item.c_str(), nullptr}, *helps[] = {wanted.help.c_str(), nullptr};
    if (!add_items_from_strings(menu, keys, helps, nullptr)) return not_possible;
    const int index = find_item_in_menu_num(menu, wanted.item.c_str());
    if (index < 0) return not_possible;
    const menu_action shell_action = is_allowed ? run_shell_command : refuse_shell_command;
    // The definition's index goes along with the action, which finds its sequence or command by
    // it.
    kovmenu_on_button_ws(wanted.menu.c_str(), wanted.item.c_str(),
                         wanted.kind == exec_button ? shell_action : run_sequence, definition, 0);
    if (wanted.kind == item_to_add) set_priority_of_menu_item(menu, index, asynchronous_priority);
    return is_changed;
}

int remove_item(int menu, const user_item_def &wanted) {
    const int index = find_item_in_menu_num(menu, wanted.item.c_str());
    return menu_remove_item_(menu, index) ? is_changed : not_possible;
}

int change_item(int menu, int definition, int mode) {
    const user_item_def &wanted = definitions[definition];
    // This is the state at the first trial and not the present one. An item that an earlier trial
    // added therefore still counts as new, and can be applied again.
    const bool was_there = wanted.origin == was_in_menu;
    switch (wanted.kind) {
    case item_to_add:
    case exec_button:
        if (mode == undo_user_items) return remove_item(menu, wanted);
        return was_there ? not_possible : add_item(menu, definition);
    case item_to_remove:
        if (mode == apply_user_items) return remove_item(menu, wanted);
        return was_there ? is_changed : not_possible; // it comes back when the menu is read again
    }
    return is_changed;
}

void set_attributes(int menu, const user_item_def &wanted, int mode) {
    const int index = find_item_in_menu_num(menu, wanted.item.c_str());
    // Taking back an item that was added removes it, attributes and all, so only wishes for mere
    // attributes need the opposite value.
    const bool is_undone = mode == undo_user_items && wanted.kind == only_attributes;
    const bool is_sticky = wanted.values & sticky_attribute;
    // A wish for sticky gives on when applied (true != false) and off when undone (true != true).
    // A wish for not sticky gives off and on.
    if (wanted.given & sticky_attribute) set_stickiness_of_menu_item(menu, index, is_sticky != is_undone);
    // The bit must be set in both: a default that was given and later withdrawn has it in `given`
    // alone.
    if (wanted.given & wanted.values & default_attribute)
        set_kov_menu_default_item(menu, is_undone ? nullptr : wanted.item.c_str());
}

int change_menu(int definition, int mode) {
    user_item_def &wanted = definitions[definition];
    const int menu = find_menu_(wanted.menu.c_str());
    if (menu < 0) return no_such_menu;
    if (is_menu_open(menu)) {
        // An open menu isn't touched, only marked, so that the wishes can be applied once it is
        // left.
        set_menu_changed_status(menu, 1);
        return menu_is_open;
    }
    // This is asked just once. After the wish has been applied the answer would describe its own
    // effect.
    if (wanted.origin == not_examined)
        wanted.origin = find_item_in_menu_num(menu, wanted.item.c_str()) < 0 ? was_not_in_menu : was_in_menu;
    // A change that failed ends here, before attributes are set for an item that may not be there.
    if (const int code = change_item(menu, definition, mode)) return code;
    // Attributes follow where the item is to exist: for added items when applying (true == true),
    // for removed ones when undoing (false == false), and for mere attributes in both modes.
    if (wanted.kind == only_attributes || (wanted.kind != item_to_remove) == (mode == apply_user_items))
        set_attributes(menu, wanted, mode);
    return is_changed;
}

int define_and_apply(const char *menu, const char *item, const wchar_t *help, const wchar_t *sequence, int kind) {
    if (!menu || !item) return 0;
    const int definition =
        add_user_item_def(item_name_to_ws(menu).c_str(), item_name_to_ws(item).c_str(), help, sequence, kind);
    // A negative index means that the sequence was too long, and then nothing is tried.
    return definition >= 0 && change_menu(definition, apply_user_items) != not_possible;
}

int set_attribute(const std::wstring &menu, const std::wstring &item, int attribute, int on) {
    const int definition = find_or_add_definition(menu, item);
    user_item_def &wanted = definitions[definition];
    // The kind isn't touched, so an item that is to be added or removed keeps that wish when an
    // attribute joins it.
    wanted.given |= attribute;
    // Switching the default off in values 3 leaves 1, so the sticky bit survives.
    wanted.values = on ? wanted.values | attribute : wanted.values & ~attribute;
    return change_menu(definition, apply_user_items) != not_possible;
}

user_item_def *find_default(const wchar_t *menu) {
    for (user_item_def &wanted : definitions)
        if (is_same_key(wanted.menu.c_str(), menu) && (wanted.given & wanted.values & default_attribute))
            return &wanted;
    return nullptr;
}

} // namespace

int add_user_item_def(const wchar_t *menu, const wchar_t *item, const wchar_t *help, const wchar_t *sequence,
                      int kind) {
    // This comes before the definition is made, so a refused sequence leaves no wish behind and no
    // old one changed. 255 characters pass, 256 don't.
    if (sequence && std::wcslen(sequence) > longest_sequence) return -1;
    const int definition = find_or_add_definition(menu, item);
    user_item_def &wanted = definitions[definition];
    // A null text sets the standard help again, even where an earlier wish had its own. Attributes
    // and origin of an earlier wish stay.
    wanted.help = help ? help : user_item_def().help;
    wanted.sequence = sequence ? sequence : L"";
    wanted.kind = kind;
    return definition;
}

int make_run_time_menu_change(const wchar_t *menu, int mode) {
    const int number = find_menu_(menu);
    // An open menu is turned away here, before change_menu could mark it as changed.
    if (number < 0 || is_menu_open(number)) return -1;
    int count = 0;
    for (std::size_t i = 0; i < definitions.size(); i++)
        if (is_same_key(definitions[i].menu.c_str(), menu))
            count += change_menu(static_cast<int>(i), mode) == is_changed;
    return count;
}

const wchar_t *get_default_item_from_array(const wchar_t *menu) {
    const user_item_def *wanted = find_default(menu);
    // The text belongs to the definition, so it should be used before another wish is added or
    // changed.
    return wanted ? wanted->item.c_str() : nullptr;
}

int kovmenu_load_execbutton(const char *menu) {
    const int number = find_menu_named(menu);
    if (number < 0) return -1;
    int count = 0;
    for (std::size_t i = 0; i < definitions.size(); i++) {
        const user_item_def &wanted = definitions[i];
        if (wanted.kind != exec_button || !is_same_key(wanted.menu.c_str(), key_text_of_menu(number))) continue;
        // Binding run_shell_command is also what add_item looks for later, so the permission
        // outlasts a new application of the wishes.
        count += kovmenu_on_button_ws(wanted.menu.c_str(), wanted.item.c_str(), run_shell_command, i, 0);
    }
    return count;
}

int kovmenu_add_user_item(const char *menu, const char *item, const wchar_t *help, const wchar_t *commands) {
    return define_and_apply(menu, item, help, commands, item_to_add);
}

int kovmenu_delete_item(const char *menu, const char *item) {
    // The null texts also clear the sequence of an earlier wish for this item, as the two share
    // one definition.
    return define_and_apply(menu, item, nullptr, nullptr, item_to_remove);
}

int kovmenu_exec_user_item(const char *menu, const char *item, const wchar_t *help, const wchar_t *shell_command) {
    return define_and_apply(menu, item, help, shell_command, exec_button);
}

int kovmenu_set_item_sticky(const char *menu, const char *item, int on) {
    return menu && item ? set_attribute(item_name_to_ws(menu), item_name_to_ws(item), sticky_attribute, on) : 0;
}

int kovmenu_set_default_item(const char *menu, const char *item) {
    if (!menu) return 0;
    const std::wstring name = item_name_to_ws(menu);
    // The earlier default has to give way first, since find_default takes the first match and
    // would go on finding the older wish. It also has to happen before set_attribute, which may
    // move the definitions and leave `before` dangling.
    if (user_item_def *before = find_default(name.c_str())) before->values &= ~default_attribute;
    return set_attribute(name, item ? item_name_to_ws(item) : L"", default_attribute, 1);
}
