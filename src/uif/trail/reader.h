// Reads trails event by event. Comments are skipped; directives, such as "$step_mode", are obeyed.
#pragma once
#include "uif/trail/trail_event.h"

#include <cstdio>

// The file that is replayed. Whoever opens a trail closes the one before.
namespace trail_input {

// What a file turned out to be.
enum opening { ready, older_version, other_application, unusable };
opening open(const wchar_t *name, const char *application, int version);

enum line_kind { end_of_file, read_error, malformed, event_line, data_line, block_begin, block_end };
line_kind next_line(std::wstring &line);           // without its newline
void push_back(line_kind kind, std::wstring line); // next_line gives it once more

bool next_raw_line(std::wstring &line); // comments too
bool is_readable();                     // false after an error
void close();

int line_number();       // of the last line that was read; -1 when no file is open
int event_line_number(); // of the last event; likewise
void begin_event();      // the line that was read last begins one

struct versions {
    int trail = -1, number = -1;
};
versions get_versions(); // of the last file that was opened

} // namespace trail_input

// 1 with the event, 0 at the end of the file, -1 when it can't be read, -2 when a line makes no sense.
int uif_trl_get_command(uif_trl_event &event);

// Takes a name in quotes, in which two quotes stand for one, off the begin of a line. False when there is none.
bool take_trail_name(std::string_view &line, std::string &name);
