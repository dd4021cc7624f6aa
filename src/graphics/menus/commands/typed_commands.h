// Menu commands that users type. Escape completes them to the first item that begins so, also while a command waits for
// a pick: it doesn't end the wait.
#pragma once
#include <string>

// An item of the menus on the screen that a text names; the newest menu goes first.
struct typed_item {
    int count = 0;            // how many there are, 2 for more
    int menu = -1, item = -1; // the first one
};
typed_item find_typed_item(const std::wstring &text, bool exact);

void run_typed_item(const std::wstring &text); // whose text is exactly this; others are passed over
int push_item_command(int menu, int item);     // as if the item had been picked: 0 when it can't be

// Edits a line of at most 78 characters. 0 when the new ones have no room, which the bell says.
int process_kbd_buffer(const wchar_t *typed, std::wstring *line);
