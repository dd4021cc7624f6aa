// Reads the trail that is replayed. Comments are skipped; directives, such as "$step_mode", are obeyed.
#pragma once
#include "uif/trail/trail_event.h"

// Opens a trail in place of the one before, and answers what it turned out to be.
namespace trail_opening {
enum : int { ready = 1, unusable = -1, older_version = -3, other_application = -4 };
}
int uif_trl_start_input(const wchar_t *name, const char *application, int version);
int configured_trail_version(); // as it was given to the last opening: that of the trails that this program writes

// 1 with the next event, 0 at the end of the file, -2 when a line makes no sense.
int uif_trl_get_command(uif_trl_event *event);
int uif_trl_get_line_number(); // where the last event began; -1 when no file is open

// --- for the other parts that read lines of the file ---

struct trail_line {
    enum kinds { end_of_file, malformed, comment, event, data, block_begin, block_end };
    kinds kind = end_of_file;
    std::string_view text; // without its newline, and ends in a NUL; valid until the next line is read
};
trail_line next_trail_event(); // the line with which the next event begins; at the end it closes the file
trail_line next_trail_line();  // no comment
void push_back_trail_line();   // the next call answers the last line once more

bool next_line_of_header(std::string *line); // whatever stands there; closes the file when there is none
