// Each benchmark stands beside what people would pick instead. Both run in the same process, and the report
// gives our time as a multiple of the peer's, next to the multiple we aim for.
#pragma once
#include <benchmark/benchmark.h>

using work_function = void (*)(benchmark::State &state);

// Registers one comparison; call it through a static variable. at_most is the ratio aimed for.
int compare(const char *work, work_function ours, const char *peer, work_function theirs, double at_most);

// For work that other processes do in part. The functions measure their iterations themselves, with timed_everywhere.
int compare_processes(const char *work, work_function ours, const char *peer, work_function theirs, double at_most);

double cpu_seconds(); // of this process, and of all that it has waited for

template <class Work> void timed_everywhere(benchmark::State &state, Work work) {
    for (auto _ : state) {
        const double start = cpu_seconds();
        work();
        state.SetIterationTime(cpu_seconds() - start);
    }
}
