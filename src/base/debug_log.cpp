/*
 * Keeps a table that says which modules and levels may log and to which stream, and writes stamped
 * lines. kov_log_status_update changes the table and marks it as set up; until then kov_should_log
 * refuses. kov_log_if_required_ asks kov_should_log for permission and a stream, then hands the
 * line to kov_log_, which itself checks no level. A null stream stays null in the table and
 * becomes standard error when it is used.
 */
#include "base/debug_log.h"

#include "base/formatter.h"
#include "base/host_services.h"

#include <algorithm>
#include <cstdint>
#include <ctime>
#include <span>

namespace {

struct log_level {
    bool is_enabled;
    std::FILE *stream; // null stands for standard error
};

constexpr int module_count = 4, level_count = 3;
// Static storage starts as zeros: all levels off, with null streams.
log_level modules[module_count][level_count];
bool has_table;

std::FILE *stream_or_error(std::FILE *stream) {
    return stream ? stream : stderr;
}

// Empty when there is no such module or level.
std::span<log_level> levels_of(int module) {
    if (module < 0 || module >= module_count) return {};
    return modules[module];
}
std::span<log_level> one_level(int module, int level) {
    const std::span<log_level> levels = levels_of(module);
    if (levels.empty() || level < 0 || level >= level_count) return {};
    return levels.subspan(level, 1);
}

// An empty span, from a module or level out of range, makes this a no-op.
void set_levels(std::span<log_level> levels, bool is_enabled, std::FILE *stream) {
    std::ranges::fill(levels, log_level{is_enabled, stream});
}

void change_table(int action, int module, int level, std::FILE *stream) {
    const std::span<log_level> one = one_level(module, level), all = levels_of(module);
    // log_status_only and unknown actions match no case and leave the table alone. The two module
    // actions ignore level.
    switch (action) {
    case log_set_stream:
        if (!one.empty()) one[0].stream = stream;
        break;
    case log_enable_level:
        return set_levels(one, true, stream);
    case log_enable_module:
        return set_levels(all, true, stream);
    case log_disable_level:
        return set_levels(one, false, nullptr);
    case log_disable_module:
        return set_levels(all, false, nullptr);
    }
}

bool warn_without_table(const char *advice) {
    if (!has_table) std::fprintf(stderr, "DEBUG UTILITY NOT INITIALIZED:%s", advice);
    return !has_table;
}

// The two numbers before each line come from the halves of the clock's nanoseconds. They order the lines of a log and
// are no seconds and microseconds.
struct time_stamp {
    int first, second;
};
time_stamp stamp_now() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    const std::uint64_t nanoseconds = now.tv_sec * std::uint64_t{1'000'000'000} + now.tv_nsec;
    // Five seconds, 5000000000 ns, are 1 * 2^32 + 705032704, which gives the numbers 1 and 705032.
    const auto upper = static_cast<std::int32_t>(nanoseconds >> 32), lower = static_cast<std::int32_t>(nanoseconds);
    return {upper + lower / 1'000'000'000, lower / 1000};
}

} // namespace

int kov_log_status_update(int action, int module, int level, std::FILE *stream, const char *caller, const char *data) {
    // Set before the action is looked at, so even log_status_only counts as the first call.
    has_table = true;
    change_table(action, module, level, stream);
    std::fputs("LOGGING STAT\n", stdout);
    stream = stream_or_error(stream);
    std::fprintf(stream, "\nAction     : %d\nApp Module : %d\nDbg Level  : %d\nCaller     : %s\nData       : %s\n\n",
                 action, module, level, caller ? caller : "", data ? data : "");
    std::fflush(stream);
    return 1;
}

int kov_should_log(int module, int level, std::FILE **out_stream) {
    if (warn_without_table(" first call kov_log_status_update()\n")) return 0;
    const std::span<log_level> one = one_level(module, level);
    if (one.empty() || !one[0].is_enabled) return 0;
    // Written on success alone; after a 0 the caller's stream is as it was.
    if (out_stream) *out_stream = stream_or_error(one[0].stream);
    return 1;
}

int kov_log_(std::FILE *stream, const char *tag, const char *fmt, format_args args) {
    warn_without_table("first call kov_log_status_update()\n");
    char host[65] = "";
    get_hostname(host, sizeof host);
    const time_stamp stamp = stamp_now();
    const char *text = kov_vsprintf(nullptr, fmt, args);
    stream = stream_or_error(stream);
    // A format that fails is logged as it stands, without its arguments.
    std::fprintf(stream, "%-9d %6d > %s - %d < %s: %s\n", stamp.first, stamp.second, host, kov_getpid(), tag,
                 text ? text : fmt);
    // Hands the line to the system at once, so that it survives a crash right after.
    std::fflush(stream);
    return 1;
}

// Returns 1 whether or not a line was written.
int kov_log_if_required_(int module, int level, const char *tag, const char *fmt, format_args args) {
    warn_without_table(" first call kov_log_status_update()\n");
    std::FILE *stream;
    if (kov_should_log(module, level, &stream)) kov_log_(stream, tag, fmt, args);
    return 1;
}
