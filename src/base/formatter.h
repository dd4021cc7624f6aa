// The formatted output of the whole system. It takes the usual conversions (d i o u x c f e g s, with l), "%ws" for
// wide strings, and "%pd" and "%pf" for paths, whose separators it turns into the system's. All of these take narrow
// and wide text alike; "%ws" never cuts a character. A format longer than 500 characters, an unknown conversion, and
// one that does not fit its argument fail the whole call.
#pragma once
#include "base/format_args.h"
#include "base/text_destination.h"

#include <cstdio>

// Without a destination, the result is valid until the next call of the family. Null on failure; the destination is
// then as it was.
char *kov_vsprintf(narrow_destination dst, const char *fmt, format_args args);
int kov_vwsprintf(wide_destination dst, const char *fmt, format_args args);
int kov_vfprintf(std::FILE *stream, const char *fmt, format_args args);

int kov_fputs(const char *text, std::FILE *stream); // the length written, -1 on failure

template <class... Arguments> char *kov_sprintf(narrow_destination dst, const char *fmt, const Arguments &...args) {
    return kov_vsprintf(dst, fmt, {format_arg(args)...});
}

// Returns the number of wide characters, 0 on failure.
template <class... Arguments> int kov_wsprintf(wide_destination dst, const char *fmt, const Arguments &...args) {
    return kov_vwsprintf(dst, fmt, {format_arg(args)...});
}

// These two return the number of bytes written, 0 on failure.
template <class... Arguments> int kov_printf(const char *fmt, const Arguments &...args) {
    return kov_vfprintf(stdout, fmt, {format_arg(args)...});
}
template <class... Arguments> int kov_fprintf(std::FILE *stream, const char *fmt, const Arguments &...args) {
    return kov_vfprintf(stream, fmt, {format_arg(args)...});
}

// The formatter always uses the growable arrays of the core, whatever is offered here.
template <class Function> Function set_xar_bindings(Function function) {
    return function;
}
