// Settings of the process that the calls of graphics/toolkit.h don't hand out. Where a comment says nothing else,
// setters answer the new value.
#pragma once
#include "math/math_types.h"

// Texts. The pitch is that of the device's font in pixels, whatever the window scales its texts by.
double get_default_char_height();
double get_device_char_pitch();
double set_dwg_txt_width(double width);
double get_dwg_txt_width();
double set_text_hgt_factor(double factor);

// Numbers as users read them.
int set_default_dec_places(int places);
int set_meas_sig_figures(int figures);
int set_dim_denominator(int denominator); // answers the one before
int get_dim_denominator();

// What the configuration has chosen.
int get_used_graph_config(); // 1 when it named a type of graphics that there is
int set_used_graph_config(int value);
void set_config_term_cmd(const wchar_t *command); // 79 characters
void put_preferred_editor_name(const char *name); // 31 characters

int set_allow_picture_flag(int value);
int is_kovr_machine(int code);
int set_exit_status(int status); // 0 leaves an earlier one
int get_exit_status();

// These are decided once: by the configuration, or else by the first question.
int set_quorsel_daemon(int on); // whether the table editor runs in the background
int get_quorsel_daemon();
int reset_quorsel_daemon();
int enable_dialogs(int on);

// Dialogs.
int dialog_init(const wchar_t *application, int *argument_count, char **arguments); // -1 without dialogs
int enable_dialog_stepping(int on);
int get_flyout_time(); // -1 when it isn't set, as the next one
int get_flyout_reset_time();
int put_flyout_time(int time);
int put_flyout_reset_time(int time);
const char *dialog_set_def_display_name(const char *name);
const char *dialog_get_def_display_name(); // null without one
int set_use_file_open_utility(int on);     // answers the setting before
int get_file_open_utility_flag();

// Reading numbers out of a text. The second takes all digits, points, blanks and, when the flag is set, signs from the
// position on, and answers how many characters that were; the number may be null.
void skip_wblanks(const wchar_t **position);
int get_next_double_from_wstr(const wchar_t **position, double *number, int with_signs);
