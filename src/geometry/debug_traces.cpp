/*
 * Reports trouble under a name when the current run mode is among those given, and otherwise just
 * hands the name back.
 */
#include "geometry/debug_traces.h"
#include "base/diagnostics.h"

#include <algorithm>
#include <iterator>

static bool shows_hex;

const char *gen_debug(const char *name, const int *run_modes, int count, ...) {
    if (std::find(run_modes, run_modes + count, get_run_mode()) == run_modes + count) return name;
    return dbg_print_info(name, "an error has occured");
}

template <int... run_modes> static const char *debug_in(const char *name) {
    // Listing the modes as template arguments keeps the array and its count in step; at least one
    // is needed, as an array can't be empty.
    constexpr int all[] = {run_modes...};
    return gen_debug(name, all, std::size(all));
}

const char *path_debug(const char *name) {
    return debug_in<trace_paths>(name);
}
const char *cbl_debug(const char *name) {
    return debug_in<trace_cables>(name);
}
const char *rcbl_debug(const char *name) {
    return debug_in<trace_ribbon_cables, trace_paths, trace_cables>(name);
}
const char *sket_debug(const char *name) {
    return debug_in<trace_sketches>(name);
}

int dbg_ptrs_in_hex() {
    // The run mode wins: dbg_dont_use_hex has no effect on the answer while it is set.
    return shows_hex || get_run_mode() == hexadecimal_addresses;
}
void dbg_use_hex() {
    shows_hex = true;
}
void dbg_dont_use_hex() {
    shows_hex = false;
}
