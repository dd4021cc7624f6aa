// The trail: a text file of all that the user does, a line for each input at the moment when it is used. Replayed, its
// lines take the place of the input; whoever uses one writes it again, so each replay writes a whole new trail.
//
// Lines that begin with '~' are events of dialogs. The application writes them, with trl_putw, and gets them back in a
// replay, with the '~' and the end, by what it has bound as toolkit_process_dlg_trl_event (named_functions.h).
//
// The sources stand in trail/.
#pragma once

struct KovFile;

// A line with its end. A longer one is read back as two.
using trail_line = wchar_t[256];
using narrow_trail_line = char[1024];

// --- writing; writing.cpp ---
// Lines are given with their ends, comments without.

int trl_open_output();         // ends the program when the file can't be made
int trl_enable_output(int on); // answers the setting before
void trl_put(const char *line);
void trl_putw(const wchar_t *line);
void trl_comment(const char *text);
void trl_comment_ws(const wchar_t *text);

// A command when there is one, else a pick.
void kov_put_trail(const double *point, const char *command, int button);

// --- reading; reading.cpp ---
// The answer is the line, or null when the trail has ended. Looking leaves the line where it is.

int trl_open_input(const wchar_t *file); // 0 when it can't be read, which was said
int trl_close_input();
wchar_t *trl_getw(trail_line &line);
char *trl_get(narrow_trail_line &line);
wchar_t *trl_look_ws(trail_line &line);
char *trl_look(narrow_trail_line &line);
int trl_input_line_number();

// --- replaying; replay.cpp ---

bool trl_tells_all_changes(); // of the window, also those by commands, as old trails do
int decode_trail_data(double *x, double *y, char letter, int *event);
int push_trail_command_string(const char *line, int *event);
int execute_trail(int kind); // 2: a training file

// The name has no version, for the highest one is replayed, and may lack its ".txt", or the ".txa" of a training file.
// With a directory, there must also be a file without version. "trail" is refused everywhere: the trail that is written
// has this name. Any other name ends the replay that runs. 1, or 0 with a message.
int execute_trail_low(int kind, const wchar_t *file);

int executing_train_file();
int cleanup_train_input_mode();
int set_trail_single_step(int on);
int get_trail_single_step();
int set_trail_delay(int code, const wchar_t *seconds); // before each line; answers the code
void exec_delay();
void set_trl_ignore_flag();
void unset_trl_ignore_flag();

// --- texts of the user; writing.cpp ---
// They have no line ends; they may begin like any other line of the trail. length includes the 0 at the end.
void trl_put_text(const wchar_t *text);
wchar_t *trl_get_text(wchar_t *out, int length);

// --- files that the user has edited; edit_blocks.cpp ---
// What they hold is part of the trail. Getting one changes the file, unless the trail has none here.
int put_trl_vzo_edit(KovFile *file);
int get_trl_vzo_edit(KovFile *file);

// --- faults; checks.cpp ---
// Says that the trail doesn't fit what the program asks for, and ends it unless it is to go on.
void trail_error(int run_mode);

// --- lessons; training.cpp, comment_actions.cpp, training_checks.cpp, training_text.cpp ---
// Training files teach users: comments in them are actions, such as showing a text and waiting for the right pick.

void init_trl_sp_functions();
int execute_trl_comment_action(); // runs what comments have asked for; 0 ends the trail
int trl_stop();                   // 0 when the user wants no more of it
int get_train_input_graphic_mode();
int train_set_typefile_params(int count, const wchar_t *const *words); // the place of its text window; 0 resets it
