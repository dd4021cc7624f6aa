// Message files that people write. Each message is a comment behind the definition of its tag:
//
//     /*MESSAGE_INCLUDE 1 99 */
//     /* MESSAGE_START */
//     #define NO_SUCH_PAGE 12 /* There is no page %0ws. */
//     /* MESSAGE_END */
#pragma once
#include "files/messages/message_banks.h"

// Whether the file begins as one, and the range that it declares.
bool read_text_file_range(std::FILE *stream, int *first, int *last);

// The two passes over a file: what it holds, then the texts themselves. They return 0 when the bank can't take it.
int msg_get_text_file_size(std::FILE *stream, mstg_bank *bank);
int msg_get_text_file_data(std::FILE *stream, mstg_bank *bank);

// The next line that is not empty, and the next record: the lines up to the one that ends a comment. Both are valid
// until the next call, and null at the end of the file.
wchar_t *mstg_fgetws(std::FILE *stream);
wchar_t *mstg_fget_message(std::FILE *stream);

// Cuts the comment from the line and returns its text in the current language as a new block; null when there is none.
wchar_t *mstg_extract_comment(wchar_t *line);
wchar_t *mstg_make_wcopy(const wchar_t *text);

int mstg_set_include_escape(int flag);  // a backslash at the end of a line continues it; off at start
int mstg_set_keep_delim_pref(int flag); // comments keep their "/*" and "*/"; off at start
