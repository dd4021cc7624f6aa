// How vzu calls refuse what makes no sense.
#pragma once
#include "base/diagnostics.h"
#include "files/vzu/vzu_status.h"

template <class... Arguments>
int report_misuse(const char *function, const char *format, const Arguments &...arguments) {
    dbg_crash_msg(function, format, arguments...);
    return vzu_misuse;
}
