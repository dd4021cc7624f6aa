// Writes the lines of a data file. They are gathered in its buffer, and a write that fails only shows when the file is
// closed. A line that readers can't take, because it is too long or has a newline in it, is not written and counts as
// such a failure. Without a buffer nothing is written: hooks get such a handle when records are compared.
#pragma once
#include <initializer_list>
#include <string_view>

struct ugc_file;

// "level text" and "level id text". They return the number of characters, -1 when the line could not be taken.
int ugc_puts(ugc_file *file, const char *text, int level);
int ugc_puts_simple(ugc_file *file, int id, const char *text, int level);

int ugc_comment(ugc_file *file, const char *text);    // behind a "#"
int ugc_field_name(ugc_file *file, const char *text); // behind a "@"
int put_line(ugc_file *file, std::initializer_list<std::string_view> parts);

// For what is no whole line.
void ugc_append_text(ugc_file *file, std::string_view text);
int ugc_write_buffer(ugc_file *file, const void *bytes, int count); // 0 when count is not above 0

void ugc_flush_buffer(ugc_file *file);

// For whoever finds a value that can't be stored: closing the file will answer so.
void ugc_fail(ugc_file *file);
