// Runs shell commands: under csh, or under sh on machines without it. The shell gets the command as it stands, so a
// name that is put into one goes through shell_quote first.
#pragma once
#include "base/format_args.h"

#include <string>

enum shell_command_mode { run_and_wait = 1, run_in_background = 2 };

// Returns the status as waitpid gives it (0 in the background), or -1 when no shell could be started, the format is
// wrong, or the command is longer than 511 characters.
int kov_exec_command_(int mode, const char *format, format_args args);

// For up to 2046 characters. Returns 0 when the command ran and 100 when it could not. exit_code, which may be null, is
// -1 when there was no command to run, and stays 0 in the background and when a signal ended the shell.
int kov_system_call_(int *exit_code, int mode, const char *format, format_args args);

// Runs and waits. Without further arguments the text is the command itself and no format.
int dcl_com_(const char *format, format_args args);

template <class... Arguments> int kov_exec_command(int mode, const char *format, const Arguments &...args) {
    return kov_exec_command_(mode, format, {format_arg(args)...});
}
template <class... Arguments>
int kov_system_call(int *exit_code, int mode, const char *format, const Arguments &...args) {
    return kov_system_call_(exit_code, mode, format, {format_arg(args)...});
}
template <class... Arguments> int dcl_com(const char *format, const Arguments &...args) {
    return dcl_com_(format, {format_arg(args)...});
}
template <class... Arguments> int kov_spawn_for_version_check(const char *format, const Arguments &...args) {
    return kov_exec_command_(run_and_wait, format, {format_arg(args)...});
}

// The text as one word of a command, whatever characters it holds.
std::string shell_quote(const char *text);

// Called before and after each command, the second one with its status.
using shell_hook = int (*)(int);
shell_hook set_dcl_com_start_func(shell_hook function);
shell_hook set_dcl_com_end_func(shell_hook function);
int dcl_com_start_func(int value);
int dcl_com_end_func(int status);

// Splits at blanks. The words are copied to buffer; words receives pointers to them and a null at the end. 0, or -1
// when there is no room for all of them.
int split_command_words(const char *text, char *buffer, int size, char **words, int most_words);

// Logical names and symbols have no meaning on this platform.
template <class Value> Value tran_log_name(Value value) {
    return value;
}
inline int kov_putsym() {
    return 0;
}
