// Configuration files: an option a line, its keyword and its value. A keyword or value that begins with a quote loses
// it; a line whose keyword begins with "!" is a comment.
#pragma once
#include "base/text_destination.h"

#include <cstdio>

// Reads the files of the toolkit: the system's file and the user's one from the installation, then the user's from the
// home directory and the current one. What the system's file sets is final. Errors are reported when the flag is set.
int configuration_file(int report);

// Reads one file for a table of options: 0, 4 when there is no such table or file, 100 when a line was in error.
int exe_configfile(int table, const wchar_t *file, int report);

// The names of the system's file, the user's, and the one for declarations, up to 32 characters each. Null leaves one
// alone.
void configuration_file_set(const wchar_t *system, const wchar_t *user, const wchar_t *declarations);
void configuration_file_get(wide_destination system, wide_destination user, wide_destination declarations);

// Lines, as other readers may have them, too.

constexpr int longest_config_line = 255;
using config_line = wchar_t[longest_config_line + 1];

// With its newline, unless the line is longer: what has no room is lost. False at the end of the file.
bool read_config_line(std::FILE *stream, config_line &line);

enum { line_has_both = 1, line_has_keyword = 2, line_is_empty = 3 };
int get_key_val(const wchar_t *line, wide_destination keyword, wide_destination value);
int is_tab_format(wchar_t ch); // not 0 for one of the quotes

// Looks up the keyword of a line in a list that ends with null: 0 and its index, 4 for comments and empty lines, 100
// after a message, to standard output when the stream is null.
int parse_keyword(std::FILE *messages, const wchar_t *line, int line_number, const wchar_t *file,
                  wide_destination value, wide_destination keyword, const char *const *keywords, int *index);
int match_keyword(const wchar_t *word, const char *const *keywords); // -1 when it isn't there

// Ends the reading of files in which there were errors: the user has to read the messages first. Others just get the
// summary, with this end.
void report_file_errors(const char *summary, const char *end);
