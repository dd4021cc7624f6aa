// Codes and values that a program notes in the trail while the verbose mode is on. When the trail is replayed they are
// compared with what comes out then. Both calls answer their first argument.
#pragma once
#include "base/format_args.h"

int check_trl_error_(int code, int expected, const char *format, format_args arguments); // format: may be null
int check_trl_value_(int value, const char *format, format_args arguments);
template <class... Arguments>
int check_trl_error(int code, int expected, const char *format, const Arguments &...arguments) {
    return check_trl_error_(code, expected, format, {format_arg(arguments)...});
}
template <class... Arguments> int check_trl_value(int value, const char *format, const Arguments &...arguments) {
    return check_trl_value_(value, format, {format_arg(arguments)...});
}

void cur_mode_trail_error(); // trail_error in the current run mode
