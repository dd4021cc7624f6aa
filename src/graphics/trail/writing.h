// Writing the trail. graphics/trail.h has the calls for everybody.
#pragma once

int trl_close_output(); // 1, or 0 when there was none or something was lost
int trl_set_buffered_io(int on);
void trl_report_error(); // once, until all is written
void set_user_trail_dir(const wchar_t *directory); // of trails that are made from now on
int write_trl_comment_file(const wchar_t *file);   // each line of it as a comment; 0 when it can't be read
int kov_put_com_trail(const wchar_t *command);     // 0 for an empty one
void trl_put_create();                             // something was made
