// Traces of the geometry, which only certain run modes turn on; and how addresses are shown in them.
#pragma once

// Tells that something went wrong under this name, when the run mode is one of count; further arguments are ignored.
// All of them return the name.
const char *gen_debug(const char *name, const int *run_modes, int count, ...);
const char *path_debug(const char *name);
const char *cbl_debug(const char *name);  // cables
const char *rcbl_debug(const char *name); // ribbon cables; also where one of the two above tells something
const char *sket_debug(const char *name); // sketches

int dbg_ptrs_in_hex(); // whether addresses shall be hexadecimal: 1 after the next call, and always in one run mode
void dbg_use_hex();
void dbg_dont_use_hex();
