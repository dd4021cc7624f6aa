// The texts of a lesson. They stand in a file of their own, in blocks with numbers:
//
//     #begin 3
//     Pick the upper corner.
//     #end
//
// They are shown in a window that stays open, or among the messages.
#pragma once
#include "files/messages/message_arguments.h"

#include <string>
#include <vector>

std::wstring find_training_file(const wchar_t *name); // its full name, empty when there is none

// Actions of comments.
int open_training_text(int count, const wchar_t *const *words);
int show_training_text(int count, const wchar_t *const *words);
int trl_user_prompt(int count, const wchar_t *const *words);
int use_training_window(int, const wchar_t *const *);
int use_message_window(int, const wchar_t *const *);

std::wstring train_get_text_block_line(int block); // its first line; what is wrong is said
void close_training_text();                        // with what was read of it

// The window. While it waits, the user pages through all that was shown.

struct training_window_place {
    double x = 0, y = -101;
    int rows = 24, columns = 80;
};
training_window_place get_training_window_place();

enum class training_display { write, wait };

// 1 when the user has read it, 0 when he closed the window, -1 when he wants to leave.
int kov_train_typearray(const std::vector<std::wstring> &lines, training_display mode);
int print_wait_train_messages(const wchar_t *text); // -1 for a null one, too
int train_wait_msg_put_(const char *key, format_args args);
template <class... Arguments> int train_wait_msg_put(const char *key, const Arguments &...args) {
    return train_wait_msg_put_(key, {message_arg(args)...});
}
bool user_leaves_lesson(); // asks once more

// Show a text there, and as a message. -1 for null, else 0.
int train_msg_display_ws(const wchar_t *text, int replace);
int train_msg_put(const char *key);

bool training_text_window_is_open();
bool training_text_is_shown();
int train_close_process(int value); // closes it; answers its argument
