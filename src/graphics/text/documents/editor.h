// Lets the user change documents in their windows, line by line.
#pragma once
#include <cstdint>
#include <span>

// What an application may refuse. Its function gets the line as the user has it, and answers 0 to refuse.
enum class edit_step {
    begin_typing = 1,
    store_line = 2,
    delete_character = 3,
    delete_line = 4,
    cut = 5,
    leave_line = 6
};
struct edit_callback {
    edit_step step;
    int (*function)(int document, const wchar_t *text, std::intptr_t data);
    std::intptr_t data;
};

constexpr int edit_finished = 0, edit_abandoned = 26;
int txttool_edit(int document, std::span<const edit_callback> callbacks);

// Edits a file in a window of its own, and saves it under this name when the user finishes; the window stays until that
// has succeeded, or the user gives up. 0 when the file can't be edited.
int koveditor(const wchar_t *file, const wchar_t *save_name, std::span<const edit_callback> callbacks = {});
