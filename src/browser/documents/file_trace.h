// In run mode 1999, everything that looks at the disk says so on standard error, with its number.
#pragma once
#include "base/diagnostics.h"
#include "base/formatter.h"

#include <string>

inline void trace_file_operation(const char *call, const std::string &arguments) {
    static int count;
    if (get_run_mode() == trace_documentation)
        kov_fprintf(stderr, "%s(%s) operation %d\n", call, arguments.c_str(), ++count);
}
