// Time-stamped lines on streams that are chosen for each application module (0 to 3) and debug level (0 to 2).
#pragma once
#include "base/format_args.h"

#include <cstdio>

enum log_action {
    log_status_only,
    log_set_stream,
    log_enable_level,
    log_enable_module,
    log_disable_level,
    log_disable_module,
};

// Changes the table and writes a status block to stream, which must be given in any case. Needed before any logging.
int kov_log_status_update(int action, int module, int level, std::FILE *stream, const char *caller, const char *data);

int kov_should_log(int module, int level, std::FILE **out_stream);
int kov_log_(std::FILE *stream, const char *tag, const char *fmt, format_args args);
int kov_log_if_required_(int module, int level, const char *tag, const char *fmt, format_args args);

template <class... Arguments>
int kov_log(std::FILE *stream, const char *tag, const char *fmt, const Arguments &...args) {
    return kov_log_(stream, tag, fmt, {format_arg(args)...});
}
template <class... Arguments>
int kov_log_if_required(int module, int level, const char *tag, const char *fmt, const Arguments &...args) {
    return kov_log_if_required_(module, level, tag, fmt, {format_arg(args)...});
}

// Stand where a log is not wanted.
template <class... Arguments> int dummy_kov_debug_log_t(const Arguments &...) {
    return 1;
}
inline int dummy_kov_debug_log_f() {
    return 0;
}
