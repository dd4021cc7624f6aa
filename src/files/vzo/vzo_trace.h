// What the operations on records say of themselves in run mode 9998.
#pragma once
#include "base/diagnostics.h"
#include "base/formatter.h"

template <class... Arguments> void vzo_trace(const char *fmt, const Arguments &...args) {
    if (get_run_mode() == 9998) kov_printf(fmt, args...);
}
