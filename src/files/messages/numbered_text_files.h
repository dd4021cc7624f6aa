// Message files that people write. Each message is a comment behind the definition of its tag:
//
//     /*MESSAGE_INCLUDE 1 99 */
//     /* MESSAGE_START */
//     #define NO_SUCH_PAGE 12 /* There is no page %0ws. */
//     /* MESSAGE_END */
#pragma once
#include "files/messages/numbered_catalogue.h"

#include <string>
#include <vector>

// Whether the file begins as one, and the range that it declares.
bool read_text_file_range(std::FILE *stream, int *first, int *last);

// What a file holds: the texts one after the other, each with its terminator, and where each of them begins.
struct text_file_data {
    std::wstring texts;
    std::vector<mstg_slot> messages;
};
text_file_data msg_get_text_file_data(std::FILE *stream, const wchar_t *file_name);

// Sets the sizes of the bank's table and pool. 0 when there are no messages, or some that lie outside of its range.
int msg_get_text_file_size(const text_file_data &data, mstg_bank *bank);

// The next line that is not empty, and the next record: the lines up to the one that ends a comment. Both are valid
// until the next call, and null at the end of the file.
wchar_t *mstg_fgetws(std::FILE *stream);
wchar_t *mstg_fget_message(std::FILE *stream);

// Cuts the comment from the line and returns its text in the current language as a new block; null when there is none.
wchar_t *mstg_extract_comment(wchar_t *line);
wchar_t *mstg_make_wcopy(const wchar_t *text);

int mstg_set_include_escape(int flag);  // a backslash at the end of a line continues it; off at start
int mstg_set_keep_delim_pref(int flag); // comments keep their "/*" and "*/"; off at start
