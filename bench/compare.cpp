/*
 * Keeps the list of comparisons, runs the benchmarks and prints a table of ratios. compare and
 * compare_processes are called while static variables are initialised; they note the pair and
 * register both functions under names that main later uses to find their times. best_times passes
 * the runs on to the console and keeps the shortest time for each name. main then divides our best
 * time by the peer's.
 */
#include "compare.h"

#include <algorithm>
#include <cstdio>
#include <malloc.h>
#include <map>
#include <string>
#include <sys/resource.h>
#include <vector>

namespace {

struct comparison {
    std::string work, peer;
    double at_most;
};

std::vector<comparison> &comparisons() {
    // A local static exists from its first use on. The callers run during static initialisation,
    // where the order between source files isn't fixed, so a plain global might not be constructed
    // yet.
    static std::vector<comparison> all;
    return all;
}

// Keeps the best time of each benchmark: interference of other programs only ever adds to it.
class best_times : public benchmark::ConsoleReporter {
public:
    void ReportRuns(const std::vector<Run> &runs) override {
        ConsoleReporter::ReportRuns(runs);
        for (const Run &run : runs) {
            // Leaves out failed runs and the mean, median and deviation that the library adds for
            // repetitions.
            if (run.run_type != Run::RT_Iteration || run.error_occurred) continue;
            const bool is_timed_by_itself = !run.run_name.time_type.empty();
            const double time = is_timed_by_itself ? run.GetAdjustedRealTime() : run.GetAdjustedCPUTime();
            // function_name is the registered name without suffixes such as "/manual_time", so
            // main can look it up as it was given. try_emplace leaves an existing entry alone; the
            // next line then takes the smaller time.
            auto [place, is_new] = best.try_emplace(run.run_name.function_name, time);
            place->second = std::min(place->second, time);
        }
    }
    std::map<std::string, double> best;
};

} // namespace

int compare(const char *work, work_function ours, const char *peer, work_function theirs, double at_most) {
    comparisons().push_back({work, peer, at_most});
    benchmark::RegisterBenchmark(work, ours);
    // main puts this name together again from work and peer, so the separator must be the same in
    // both places.
    benchmark::RegisterBenchmark((std::string(work) + " | " + peer).c_str(), theirs);
    return 0;
}

int compare_processes(const char *work, work_function ours, const char *peer, work_function theirs, double at_most) {
    comparisons().push_back({work, peer, at_most});
    benchmark::RegisterBenchmark(work, ours)->UseManualTime();
    benchmark::RegisterBenchmark((std::string(work) + " | " + peer).c_str(), theirs)->UseManualTime();
    return 0;
}

double cpu_seconds() {
    double seconds = 0;
    // User and system time of the process and of its waited-for children are added up. 2 s and
    // 500,000 µs count as 2.5.
    for (const int whose : {RUSAGE_SELF, RUSAGE_CHILDREN}) {
        rusage usage;
        getrusage(whose, &usage);
        for (const timeval &time : {usage.ru_utime, usage.ru_stime})
            seconds += static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    }
    return seconds;
}

// Memory that was freed stays with the process. Otherwise the work that frees the end of the heap gets its memory anew
// from the system each time, and what it is compared with finds it there.
static void keep_freed_memory() {
    constexpr int all = 1 << 30;
    mallopt(M_TRIM_THRESHOLD, all);
    mallopt(M_MMAP_THRESHOLD, all);
}

int main(int argc, char **argv) {
    keep_freed_memory();
    std::vector<char *> arguments(argv, argv + argc);
    std::string repetitions = "--benchmark_repetitions=5", interleaving = "--benchmark_enable_random_interleaving=true";
    // The defaults go right after the program's name, ahead of the user's arguments, so that an
    // option given on the command line is read later and wins. The vector holds pointers into the
    // two strings, which must outlive it.
    arguments.insert(arguments.begin() + 1, {repetitions.data(), interleaving.data()});
    int count = static_cast<int>(arguments.size());
    benchmark::Initialize(&count, arguments.data());

    best_times report;
    benchmark::RunSpecifiedBenchmarks(&report);

    std::printf("\n%-50s %-24s %8s %8s\n", "work", "against", "ratio", "at most");
    for (const comparison &c : comparisons()) {
        auto ours = report.best.find(c.work), theirs = report.best.find(c.work + " | " + c.peer);
        // A filter on the command line can leave out one side, and a failed run has no time. Such
        // a pair gets no row.
        if (ours == report.best.end() || theirs == report.best.end()) continue;
        // Below 1 we are faster: 3 ms against 2 ms prints 1.50. The aim is printed beside it, and
        // main doesn't judge the two.
        std::printf("%-50s %-24s %8.2f %8.2f\n", c.work.c_str(), c.peer.c_str(), ours->second / theirs->second,
                    c.at_most);
    }
}
