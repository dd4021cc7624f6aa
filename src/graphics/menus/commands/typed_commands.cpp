#include "graphics/menus/commands/typed_commands.h"

#include "base/system_info.h"
#include "files/search/wide_texts.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menus/access.h"
#include "graphics/menus/commands/key_sequences.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <climits>
#include <utility>

namespace {

constexpr std::size_t longest_line = 78;
constexpr wchar_t backspace = 8, enter = 13, escape = 27, erase = 127, complete = 296;

std::wstring key_line; // what was typed, as keys
int runs_abbreviations, shows_native_texts;

bool is_erasing(wchar_t key) {
    return key == backspace || key == erase;
}

void erase_last(std::wstring *line) {
    if (!line->empty()) line->pop_back();
    while (!line->empty() && is_special_key(line->back()))
        line->pop_back();
}

// What of it is to be seen, and found in menus. Keys without a letter stand there, too, but are none.
std::wstring text_of_keys(const std::wstring &keys) {
    constexpr wchar_t no_letter = 0xFFFD;
    std::wstring text;
    for (const wchar_t key : keys) {
        const wchar_t letter = letter_of_key(key);
        text += letter ? letter : no_letter;
    }
    return text;
}

void ring_bell() {
    if (bell_able()) ring_terminal_bell(1);
}

const wchar_t *typed_text_of(int menu, int item) {
    return shows_native_texts ? user_string_of_menu_item_ws(menu, item) : key_text_of_menu_item(menu, item);
}

// What a line means: each completion key turns the text before it into the first item that begins with it.
struct typed_line {
    std::wstring keys;
    bool is_entered = false, is_completed = false;
};
typed_line read_line(const std::wstring &line) {
    typed_line read;
    for (std::size_t i = 0; i < line.size(); i++) {
        if (line[i] == enter) {
            read.is_entered = true;
            break;
        }
        if (line[i] != complete) {
            read.keys += line[i];
            continue;
        }
        const typed_item found = find_typed_item(text_of_keys(read.keys), false);
        if (found.count > 0) {
            read.keys = keys_of_text(typed_text_of(found.menu, found.item));
            read.is_completed = true;
        } else if (i + 1 == line.size()) {
            ring_bell();
        }
    }
    return read;
}

// A key, or a word, that stands for a sequence of commands.
bool run_mapkey(const std::wstring &keys) {
    const wchar_t *commands = find_mapkey(upper_case(keys));
    if (!commands) return is_function_key(keys[0]);
    key_line.clear();
    if (push_kbd_command_sequence(commands))
        process_next_buffered_command();
    else
        proc_kbd_cmd_stack_overflow(0);
    return true;
}

// Whether the line is used up.
bool act_on_key_line() {
    std::wstring pattern = text_of_keys(key_line);
    scroll_menus_by_pattern(pattern.data()); // cuts it at a tab
    key_line.resize(std::wcslen(pattern.c_str()));
    const typed_line line = read_line(key_line);
    const std::wstring text = text_of_keys(line.keys);
    const bool has_function_key = !text.empty() && is_function_key(line.keys[0]);
    if (!has_function_key) msg_putwstr(text.c_str(), 1, 1);
    if (text.empty()) return line.is_entered;
    if (!line.is_entered && run_mapkey(line.keys)) return true;
    if (!line.is_entered && !runs_abbreviations) return false;
    const typed_item found = find_typed_item(text, line.is_entered);
    if (found.count != 1) return line.is_entered;
    key_line.clear(); // what runs now may wait for keys itself
    push_item_command(found.menu, found.item);
    return true;
}

} // namespace

int locate_string_in_menu(const wchar_t *text, int exact, int menu, int first_item, int *found) {
    const int length = exact ? INT_MAX : static_cast<int>(std::wcslen(text));
    int count = 0;
    for (int i = first_item; i < items_count_of_menu(menu); i++) {
        if (!visible_of_menu_item(menu, i) || !is_same_key(typed_text_of(menu, i), text, length)) continue;
        if (count++ == 0 && found) *found = i;
    }
    return count;
}

typed_item find_typed_item(const std::wstring &text, bool exact) {
    typed_item typed;
    for (int slot = number_active_menus(); slot >= 0 && typed.count < 2; slot--) {
        const int menu = index_of_active_menu(slot);
        int item;
        const int count = locate_string_in_menu(text.c_str(), exact, menu, 0, &item);
        if (count > 0 && typed.count == 0) typed.menu = menu, typed.item = item;
        typed.count += count;
    }
    return typed;
}

void run_typed_item(const std::wstring &text) {
    const typed_item found = find_typed_item(text, true);
    if (found.count > 0) push_item_command(found.menu, found.item);
}

int push_item_command(int menu, int item) {
    if (!accessible_of_menu_item(menu, item)) return 0;
    push_command_on_stack_ws(menu_item_to_cur_command(menu, item).c_str(), 1);
    if (priority_of_menu_item(menu, item) == asynchronous_priority)
        process_async_command(input_command::typed);
    else if (call_nlo_hook(0, item) && call_dcm_hook())
        set_current_cmd(input_command::typed);
    else
        kovmenu_no_exit(0);
    return 1;
}

int process_kbd_buffer(const wchar_t *typed, std::wstring *line) {
    constexpr wchar_t never_stored[] = {512, 513, escape, 0};
    std::wstring edited = *line;
    for (; *typed; typed++) {
        if (is_erasing(*typed))
            erase_last(&edited);
        else if (!std::wcschr(never_stored, *typed) && (*typed != complete || !edited.ends_with(complete)))
            edited += *typed;
    }
    if (edited.size() > longest_line) {
        ring_bell();
        return 0;
    }
    *line = std::move(edited);
    return 1;
}

int process_keyboard_function(const wchar_t *typed) {
    if (!process_kbd_buffer(typed, &key_line) || !act_on_key_line()) return 0;
    reset_select_kbd_data(0);
    return 1;
}

int reset_select_kbd_data_() {
    key_line.clear();
    graph_window *const window = get_current_window_address();
    if (!window) return 0;
    const busy_device busy(window);
    return bound::dep_reset_select_kbd_data();
}

int reset_select_kbd_data(int value) {
    msg_clear();
    reset_select_kbd_data_();
    return value;
}

int set_kbd_cmd_abbreviation(int on) {
    return runs_abbreviations = on;
}

int kbd_macros_in_native_language(int on) {
    return std::exchange(shows_native_texts, on);
}
