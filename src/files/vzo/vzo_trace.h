// What the operations on records say of themselves while their run mode is on.
#pragma once
#include "base/diagnostics.h"
#include "base/formatter.h"

template <class... Arguments> void vzo_trace(const char *fmt, const Arguments &...args) {
    if (get_run_mode() == trace_vzo) kov_printf(fmt, args...);
}
