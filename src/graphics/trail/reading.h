// Reading a trail that is replayed. graphics/trail.h has the calls for everybody.
#pragma once

// The file that is read, by its full name.
void set_trl_input_file_name(const wchar_t *name);
const wchar_t *get_trl_input_file_name();

void trl_on_close_input(int (*function)()); // called when a trail ends; null for none
void set_in_user_pick();                    // the next line is the place for a pick of the user

void trail_skip_entries(const char *text);  // lines that are this text
int trl_says_create();                      // takes the line of trl_put_create: 1 when it was there
bool trl_take_comment(const wchar_t *text); // whether it stands in front of the next line. Each one is taken once
int trl_breakpoint();
