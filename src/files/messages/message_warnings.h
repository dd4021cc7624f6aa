// How the numbered catalogue reports trouble: on standard error from debug level 1 on. From level 2 on, the first
// warning ends the process.
#pragma once
#include "base/format_args.h"

int mstg_set_debug_level(int level);
int mstg_get_debug_level();

const char *mstg_warning_(const char *fmt, format_args args);
template <class... Arguments> const char *mstg_warning(const char *fmt, const Arguments &...args) {
    return mstg_warning_(fmt, {format_arg(args)...});
}
