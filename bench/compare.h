// Each benchmark stands beside what people would pick instead. Both run in the same process, and the report
// gives our time as a multiple of the peer's, next to the multiple we aim for.
#pragma once
#include <benchmark/benchmark.h>

using work_function = void (*)(benchmark::State &state);

// Registers one comparison; call it through a static variable. at_most is the ratio aimed for.
int compare(const char *work, work_function ours, const char *peer, work_function theirs, double at_most);
