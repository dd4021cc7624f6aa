// Reads a data file line by line. Each line belongs to a level, and whoever reads a record asks for the lines of its
// level: those of deeper levels are skipped, and one of a higher level stays for others.
#pragma once
#include "datafile/data_file.h"

#include <functional>
#include <string_view>

// What reading has come to: 0, or 99 when something was damaged. Opening a file resets it, and hooks may set it.
constexpr int ugc_damaged = 99;
int set_ugc_file_read_status(int status);
int get_ugc_file_read_status();

// The next line of exactly that level, without the level: a name or its number, and the value; of a row the values
// alone. Null when the next line is of a higher level, at the end of the body, and when the line is damaged.
char *ugc_gets(ugc_file *file, ugc_line &text, int level);

// The same without a copy: the text lies in the file's handle until the next line is taken.
char *ugc_take_line(ugc_file *file, int level);

// Calls see(level, text) with the lines behind the one taken last, rows left out, until it answers false. All of them
// can still be taken.
void look_ahead(ugc_file *file, const std::function<bool(int level, const char *text)> &see);

// What stands before the first blank, and behind it; "" without one.
std::string_view name_of_line(const char *text);
char *value_of_line(char *text);
char *ugc_getsvalue(ugc_line &value, char *text);

// The whole number that a text begins with; -1 when there is none, or one that makes no sense.
int leading_number(const char *text, const char **end = nullptr);

// For those who open files. They read line after line until one belongs to the body, and make it the pending one.
bool ugc_read_line(ugc_file *file); // false at the end of the file
bool ends_body(const char *line);
void ugc_accept_line(ugc_file *file);

// The names that were declared right before the pending line hold from there on: the line taken last may use their
// numbers for others.
void accept_names(ugc_file *file);
