// Everything that the framework has to report. The environment's UIF_DEBUG_LEVEL decides what is shown on standard
// error: 0 nothing, 1 warnings and errors, 2 all. 3 also stops the program at the first error, 4 at the first warning.
#pragma once
#include "base/format_args.h"

namespace warning_type {
enum : int {
    message = 0,
    warning = 1,
    error = 2,       // this and the next one also end the replay of a trail, but at level 0
    trail_error = 3, // never stops the program
    trace = 4,       // shown as it is
};
}

int uif_warning_args(int type, const char *format, format_args args);
void uif_output(const char *prefix, const char *format, format_args args); // a line of its own; prefix may be null

// The format is one of the core's (base/formatter.h). Answers the type.
template <class... Arguments> int uif_warning(int type, const char *format, const Arguments &...args) {
    return uif_warning_args(type, format, {format_arg(args)...});
}

int uif_get_debug_level(); // as the environment has it now; uif_warning keeps the level that it found first
void uif_crash();          // "Serious internal error": ends with status 2
