// Sequences of commands and texts that take the place of what a user types (commands.h has the calls of others). Their
// elements are separated by semicolons:
//
//     #ITEM     the item of a menu on the screen
//     %KEY      the sequence that is bound to this key
//     ~event    for a dialog, which gets it with the "~"
//     other     a line of text, as an answer to a question
//
// A sequence that is begun inside another one comes first.
#pragma once
#include <string>

int pop_kbd_command_sequence(std::wstring *rest); // drops the newest one; 0 without one. The address may be null
int reset_kbd_command_buffer(int value);          // drops them all; answers its argument
const wchar_t *get_cur_command_buffer();          // what is still to come of the newest one, null without one
int load_kbd_buffer(const wchar_t *commands);     // 0, 99 for a sequence that is too long, 78 when there are too many

// What a key, or a typed word, is bound to; null for nothing. Both are made of keys (messages.h), so that no letter is
// taken for a function key. The second is empty for a name that begins like a function key's, but is none.
const wchar_t *find_mapkey(const std::wstring &keys);
std::wstring mapkey_from_name(const std::wstring &name);

constexpr wchar_t first_function_key = 280, last_function_key = 300;
constexpr bool is_function_key(wchar_t key) {
    return key >= first_function_key && key <= last_function_key;
}
