// Conversions ask the C library each time: the zone's offset changes in the middle of a day, so nothing about a day can
// be kept.
#include "base/time_records.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "base/plain_output.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <iterator>
#include <sys/times.h>
#include <unistd.h>

namespace {

constexpr int no_zone = 9999;
constexpr const char *month_names[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                       "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};

int current_time_offset;

// Fields beyond their range carry over. -1 when the seconds can't be counted.
std::int64_t seconds_as_gmt(std::tm tm) {
    return timegm(&tm);
}

// Days since 1970; months count from 0.
std::int64_t day_number(int year, int month, int day) {
    std::tm date = {};
    date.tm_year = year - 1900;
    date.tm_mon = month;
    date.tm_mday = day;
    return seconds_as_gmt(date) / 86400;
}

std::tm local_time(std::time_t seconds) {
    std::tm tm = {};
    localtime_r(&seconds, &tm);
    return tm;
}
std::tm gmt_time(std::time_t seconds) {
    std::tm tm = {};
    gmtime_r(&seconds, &tm);
    return tm;
}

int minutes_west(const std::tm &local, std::int64_t seconds) {
    return static_cast<int>((seconds - seconds_as_gmt(local)) / 60);
}

ptime to_ptime(const std::tm &tm, bool is_local) {
    return {tm.tm_sec, tm.tm_min, tm.tm_hour, tm.tm_mday, tm.tm_mon, tm.tm_year, is_local};
}

std::tm to_tm(const ptime &time) {
    std::tm tm = {};
    tm.tm_sec = time.seconds;
    tm.tm_min = time.minutes;
    tm.tm_hour = time.hours;
    tm.tm_mday = time.day;
    tm.tm_mon = time.month;
    tm.tm_year = time.year;
    tm.tm_isdst = -1;
    return tm;
}

std::int64_t seconds_of(const ptime &time) {
    std::tm tm = to_tm(time);
    return time.tm_is_local ? kovs_mktime(&tm) : kovs_timegm(&tm);
}

// The first day counts as having no zone, since elsewhere it may still be 1969.
bool is_convertible(const ptime &time) {
    return time.year > 70 || (time.year == 70 && (time.month > 0 || time.day > 1));
}

ptime *current_time(ptime *out, bool is_local) {
    static ptime results[2];
    const std::time_t now = std::time(nullptr) + current_time_offset;
    if (now <= 0) return nullptr;
    if (!out) out = &results[is_local];
    *out = to_ptime(is_local ? local_time(now) : gmt_time(now), is_local);
    return out;
}

ptime in_gmt(const ptime &time) {
    ptime converted = time;
    ptime_convert_to_gmt(&time, &converted);
    return converted;
}

// "Mar" for 2.
std::array<char, 4> short_month_name(int month) {
    const char *name = get_month_str(month + 1);
    return {name[0], static_cast<char>(lowercase(name[1])), static_cast<char>(lowercase(name[2])), '\0'};
}

// The processor time of this process in clock ticks; -1 on failure.
std::int64_t ticks_used() {
    tms used;
    if (times(&used) == static_cast<clock_t>(-1)) return -1;
    return std::int64_t{used.tms_utime} + used.tms_stime;
}

} // namespace

ptime *ptime_current_gmt(ptime *out) {
    return current_time(out, false);
}
ptime *ptime_current_local(ptime *out) {
    return current_time(out, true);
}
int ptime_set_offset(int seconds) {
    current_time_offset = seconds;
    return 0;
}

ptime *kovr_gmtime(ptime *out, std::int64_t seconds) {
    if (out) *out = to_ptime(gmt_time(seconds), false);
    return out;
}

int ptime_copy(const ptime *src, ptime *dst) {
    *dst = *src;
    return 1;
}

int ptime_convert(int kind, const ptime *src, ptime *dst) {
    if (!src || !dst || (kind != ptime_local && kind != ptime_gmt)) return 0;
    const bool to_local = kind == ptime_local;
    if (!is_convertible(*src) || (src->tm_is_local != 0) == to_local) {
        *dst = *src;
        dst->tm_is_local = to_local;
        return 1;
    }
    const std::int64_t seconds = seconds_of(*src);
    if (seconds < 0) return 0;
    *dst = to_ptime(to_local ? local_time(seconds) : gmt_time(seconds), to_local);
    return 1;
}
int ptime_convert_to_local(const ptime *src, ptime *dst) {
    return ptime_convert(ptime_local, src, dst);
}
int ptime_convert_to_gmt(const ptime *src, ptime *dst) {
    return ptime_convert(ptime_gmt, src, dst);
}

int ptime_compare(const ptime *a, const ptime *b) {
    if (!a || !b) {
        dbg_crash_msg("ptime_compare", "bad parameters");
        return 0;
    }
    const bool same_kind = !a->tm_is_local == !b->tm_is_local;
    const ptime first = same_kind ? *a : in_gmt(*a), second = same_kind ? *b : in_gmt(*b);
    if (!first.tm_is_local != !second.tm_is_local) {
        dbg_crash_msg("ptime_compare", "tm_is_local should be the same for time1 and time2");
        return 0;
    }
    constexpr std::int32_t ptime::*by_weight[] = {&ptime::year,  &ptime::month,   &ptime::day,
                                                  &ptime::hours, &ptime::minutes, &ptime::seconds};
    for (auto field : by_weight)
        if (first.*field != second.*field) return first.*field - second.*field;
    return 0;
}

std::int64_t ptime_diff(const ptime *a, const ptime *b) {
    return a && b ? seconds_of(*a) - seconds_of(*b) : 0;
}

std::int64_t kovs_mktime_(const std::tm *tm) {
    return tm->tm_year < 70 ? 0 : seconds_as_gmt(*tm);
}

std::int64_t kovs_timegm(std::tm *tm) {
    if (!tm) return -1;
    tm->tm_isdst = 0;
    return seconds_as_gmt(*tm);
}

// The clock's reading decides. The daylight-saving flag only tells the two halves of a repeated hour apart.
std::int64_t kovs_mktime(std::tm *tm) {
    if (!tm) return 0;
    std::tm normal = *tm;
    std::time_t seconds = std::mktime(&normal);
    if (normal.tm_isdst != tm->tm_isdst && tm->tm_isdst >= 0) {
        normal = *tm;
        normal.tm_isdst = -1;
        seconds = std::mktime(&normal);
    }
    tm->tm_isdst = normal.tm_isdst;
    return seconds;
}

std::tm *kovs_gmtime(const std::int64_t *seconds) {
    return std::gmtime(seconds);
}

std::int64_t kovs_difftime(std::int64_t a, std::int64_t b) {
    return a - b;
}

std::int64_t set_isdst(std::tm *tm, int local) {
    if (!tm) return 0;
    const std::int64_t seconds = kovs_mktime(tm);
    const std::tm complete = local ? local_time(seconds) : gmt_time(seconds);
    tm->tm_wday = complete.tm_wday;
    tm->tm_yday = complete.tm_yday;
    tm->tm_isdst = complete.tm_isdst;
    return seconds;
}

int tm_is_leap_year(int year) {
    return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
}

int tm_get_yday(int year, int month, int day) {
    return static_cast<int>(day_number(year, month, day) - day_number(year, 0, 1));
}

int tm_get_local_tm(kov_tm *out, std::int64_t *pseconds) {
    tzset();
    const std::int64_t seconds = pseconds && *pseconds ? *pseconds : std::time(nullptr);
    if (!out || seconds == 0) return 0;
    const std::tm tm = local_time(seconds);
    if (pseconds) *pseconds = seconds;
    return tm_to_kov_tm(&tm, out);
}

int tm_to_kov_tm(const std::tm *tm, kov_tm *out) {
    if (!tm || !out) return 0;
    std::tm local = *tm;
    const int zone = minutes_west(*tm, kovs_mktime(&local));
    *out = {
        static_cast<std::int8_t>(tm->tm_sec),   static_cast<std::int8_t>(tm->tm_min),
        static_cast<std::int8_t>(tm->tm_hour),  static_cast<std::int8_t>(tm->tm_mday),
        static_cast<std::int8_t>(tm->tm_mon),   static_cast<std::int8_t>(tm->tm_isdst),
        static_cast<std::int16_t>(tm->tm_year), static_cast<std::int16_t>(zone),
    };
    return 1;
}

int kov_tm_to_tm(const kov_tm *kt, std::tm *tm) {
    if (!kt || !tm) return 0;
    *tm = {};
    tm->tm_sec = kt->seconds;
    tm->tm_min = kt->minutes;
    tm->tm_hour = kt->hours;
    tm->tm_mday = kt->day;
    tm->tm_mon = kt->month;
    tm->tm_year = kt->year;
    tm->tm_isdst = kt->is_dst;
    tm->tm_wday = tm->tm_yday = -1;
    return 1;
}

std::int64_t kov_mktime(const kov_tm *kt) {
    std::tm tm;
    return kov_tm_to_tm(kt, &tm) ? std::mktime(&tm) : 0;
}

int tm_get_real_time(const kov_tm *src, int, kov_tm *dst) {
    if (!src || !dst) return 0;
    *dst = *src;
    return 1;
}

std::int64_t kov_tm_seconds(const kov_tm *kt) {
    std::tm tm;
    if (!kov_tm_to_tm(kt, &tm)) return 0;
    return seconds_as_gmt(tm) + (kt->zone == no_zone ? 0 : kt->zone * 60);
}

int kov_tm_to_string(const kov_tm *kt, char *buffer) {
    if (!kt || !buffer) return 0;
    kov_sprintf(buffer, "%d-%s-%2.2d %2.2d:%2.2d:%2.2d", kt->day, short_month_name(kt->month).data(), kt->year,
                kt->hours, kt->minutes, kt->seconds);
    return 0;
}

// From 2000 on the year has three digits.
int string_to_kov_tm(const char *text, kov_tm *kt) {
    int day, year, hours, minutes, seconds;
    char month_name[4];
    if (!text || !kt) return 0;
    if (std::sscanf(text, "%2d-%3s-%3d %2d:%2d:%2d", &day, month_name, &year, &hours, &minutes, &seconds) != 6)
        return 0;
    const int month = get_month_int(month_name);
    if (month == 0) return 0;
    *kt = {
        static_cast<std::int8_t>(seconds),   static_cast<std::int8_t>(minutes),
        static_cast<std::int8_t>(hours),     static_cast<std::int8_t>(day),
        static_cast<std::int8_t>(month - 1), -1,
        static_cast<std::int16_t>(year),     no_zone,
    };
    return 1;
}

wchar_t *date_second_string(wchar_t *wbuf) {
    const std::tm now = local_time(std::time(nullptr));
    kov_wsprintf(wbuf, "%2d-%s-%2.2d %2.2d:%2.2d:%2.2d", now.tm_mday, short_month_name(now.tm_mon).data(),
                 now.tm_year % 100, now.tm_hour, now.tm_min, now.tm_sec);
    return wbuf;
}

wchar_t *date_second_string_short(wchar_t *wbuf) {
    const std::tm now = local_time(std::time(nullptr));
    kov_wsprintf(wbuf, "%2.2d%2.2d%2.2d.%2.2d%2.2d%2.2d", now.tm_year % 100, now.tm_mon + 1, now.tm_mday, now.tm_hour,
                 now.tm_min, now.tm_sec);
    return wbuf;
}

// As few letters as tell the months apart; a misspelt rest does no harm.
int get_month_int(char *name) {
    if (!name) return 0;
    kov_cnvrt_to_upper(name, name);
    const char second = *name ? name[1] : '\0', third = second ? name[2] : '\0';
    switch (*name) {
    case 'A':
        return second == 'P' ? 4 : 8;
    case 'D':
        return 12;
    case 'F':
        return 2;
    case 'J':
        return second == 'A' ? 1 : third == 'N' ? 6 : 7;
    case 'M':
        return third == 'R' ? 3 : 5;
    case 'N':
        return 11;
    case 'O':
        return 10;
    case 'S':
        return 9;
    }
    return 0;
}

const char *get_month_str(int n) {
    return n >= 1 && n <= 12 ? month_names[n - 1] : "???";
}

int qel_delay(int tenths) {
    constexpr int longest = 30;
    if (tenths < 0) return -1;
    if (tenths > longest && get_run_mode() != 0) plain_printf("qel_delay: More than a 3 second delay requested.\n");
    if (is_unattended_run()) return 0;
    const auto wait = static_cast<std::int64_t>(std::min(tenths, longest) * sysconf(_SC_CLK_TCK) / 10.0 + 0.5);
    const std::int64_t start = ticks_used();
    for (std::int64_t now = start; now - start < wait; now = ticks_used())
        if (now < 0) return -1;
    return 0;
}

int qel_sleep(int n) {
    return n;
}

int kov_gettimeofday(timeval *tv, void *tz) {
    return gettimeofday(tv, tz);
}

int kov_get_random_num() {
    timeval now;
    kov_gettimeofday(&now, nullptr);
    return static_cast<int>(now.tv_sec % 100000 * 4096 + now.tv_usec % 100000);
}

int kov_get_time_zone() {
    const std::time_t now = std::time(nullptr);
    return minutes_west(local_time(now), now);
}
